#include "game/combat/projectiles/CProjectileBehavior.h"

#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"

float CProjectileBehavior::GetCurrentSpeed(float seconds) const {
    const CCreature* source = FindCreature(m_projectile.m_oidSource);
    const float factor = source && !source->GetStatus(Status::Debilitated)
                             ? source->m_fTimeFactor
                             : ActiveArea()->GetScene()->GetEnvironmentSpeed();
    return m_fSpeed * factor * seconds;
}
