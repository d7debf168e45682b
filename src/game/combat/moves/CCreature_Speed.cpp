// How fast a creature moves, and how fast its time runs.

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"

#include <algorithm>

namespace {

// The greatest speed in a fight, against the speed of the style's combat walk.
constexpr float CombatWalkHeadroom = 1.3f;

// A player who keeps going forward in a fight breaks into a run.
float SpeedWithForwardRun(CPlayerCreature& player, float walk, float run) {
    const float share = player.GetCombatForwardRunOverrideFactor();
    const bool ran = player.GetStatus(Status::RunningInCombat);
    player.SetStatus(Status::RunningInCombat, share > 0);
    if (ran && share <= 0)
        player.ReorientToCombatTarget(nullptr, true, false);
    return std::max(walk * CombatWalkHeadroom, walk + share * (run - walk));
}

} // namespace

bool CCreature::GetUseCombatWalk() {
    return IsInCombatMode() && !GetStatus(Status::CombatWalkOff) && GetNeutralCombatWalk();
}

float CCreature::GetMaxMovementSpeed(bool allowRunModifiers) {
    if (!m_pAppearance)
        return 0;
    float speed = m_pAppearance->m_fMaxSpeed;
    if (GetStatus(Status::Transformed) || GetUseCombatWalk()) {
        const CStyleGroup* group = FindStyleGroup(GetCurrentStyle());
        const float walk = group ? group->m_fMoveSpeed : 0;
        speed =
            IsPlayer() ? SpeedWithForwardRun(*AsCPlayerCreature(), walk, speed) : walk * CombatWalkHeadroom;
    } else if (allowRunModifiers && GetStatus(Status::FocusMode)) {
        speed *= CCREATURE_SUPERRUN_MULTIPLIER;
    } else if (allowRunModifiers && GetHealthRatio() < LowHealthRatio) {
        speed = m_pAppearance->m_fDriveAnimRun;
    }
    return speed * m_fTimeFactor;
}

void CCreature::SetTimeFactorOverall(float factor) {
    m_fTimeFactor *= factor;
    const std::vector<Gob*> models = GetModels();
    const float base = models.empty() ? 0 : models.front()->GetBaseAnimationSpeed();
    for (Gob* model : models)
        model->SetAnimationSpeed(base > 0 ? m_fTimeFactor / base : m_fTimeFactor);
}

void CCreature::SetTimeFactorProjectiles(float factor) {
    for (CGameObject* object : Objects().GetAll(ObjectType::Projectile)) {
        CProjectile& projectile = *object->AsCProjectile();
        if (projectile.m_oidSource != GetId())
            continue;
        // One that was fired while time ran slowly has nothing to make up for when it runs on.
        projectile.m_fTimeFactor = std::min(projectile.m_fTimeFactor * factor, 1.0f);
        if (Gob* model = projectile.GetModel())
            model->SetAnimationSpeed(projectile.m_fTimeFactor);
    }
}
