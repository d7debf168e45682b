/*
 * Spawns projectiles from a weapon row, flies them while they live, and leaves an explosion where
 * one is destroyed.
 */
#include "game/minigame/objects/CMGProjectile.h"

#include "game/minigame/CMiniGame.h"
#include "sound/CExoSound.h"

bool CMGProjectile::Spawn(const CMGWeaponParams& weapon, const Vector& position, MGSide side,
                          CMGElement element) {
    m_pParams = &weapon;
    // A projectile object may be spawned again, so what the last shot left must be cleared.
    m_pOwner = nullptr;
    m_bCompensateScroll = false;
    m_fUnseenTime = 0;
    m_sDeathSound = weapon.m_sDeathSound;
    if (!CMGObject::Spawn(weapon.m_sModel, position, weapon.m_fSpeed, weapon.m_nHitPoints, weapon.m_nDamage,
                          side, element))
        return false;
    m_pModel->SetObjectScale(weapon.m_fModelScale, true);
    g_pExoSound->Play3DOneShotCue(weapon.m_sFireSound, position);
    Launch();
    return true;
}

void CMGProjectile::Update(float dt) {
    // A shot that was fired outside the screen and away from it would keep its slot for good.
    constexpr float LongestUnseen = 10;
    CMGObject::Update(dt);
    if (m_eState == MGSTATE_SPAWNED && (m_fUnseenTime += dt) > LongestUnseen)
        Deactivate();
    // At a time scale of 0.5, a player's shot gets 0.02 for a step of 0.01.
    if (IsAlive())
        Fly(m_eSide == MGSide::Player ? dt / g_pMiniGame->GetTimeScale() : dt);
}

bool CMGProjectile::TakeDamage(int damage) {
    if (!IsAlive())
        return false;
    // The position is read first, because the base may delete the model when the shot is
    // destroyed.
    const Vector position = GetPosition();
    if (!CMGObject::TakeDamage(damage))
        return false;
    g_pMiniGame->m_ObjManager.AddExplosion(m_pParams->m_sExplosion, position, nullptr);
    return true;
}
