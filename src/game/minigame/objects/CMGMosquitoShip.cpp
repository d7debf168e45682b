/*
 * Turns the player's three fire commands into projectiles. Each command finds its row of the
 * weapon table, does nothing without one, and checks the fire delay or the chi before it launches.
 * All shots go through Launch, which makes the ship their owner, and Shoot adds a heading for the
 * guns. Timers are reset and chi is taken only after the shot, so a refused one costs nothing.
 */
#include "game/minigame/objects/CMGMosquitoShip.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/panels/CPanelMGInGameStats.h"
#include "sound/CExoSound.h"

namespace {

constexpr float RollLimit = 45, RollRate = 180;

const CMGWeaponParams* WeaponRow(int row) {
    return g_pMiniGame->m_ObjManager.WeaponRow(row);
}

} // namespace

CMGMosquitoShip::CMGMosquitoShip()
    : CMGPlayerShip(RollLimit, RollRate) {}

CMGProjectile* CMGMosquitoShip::Launch(int weapon) {
    CMGProjectile* shot = g_pMiniGame->SpawnWeapon(weapon, GetPosition(), MGSide::Player, m_eElement);
    if (shot) {
        shot->m_vDirection = yaxis;
        shot->SetOwner(this, nullptr);
    }
    return shot;
}

CMGProjectile* CMGMosquitoShip::Shoot(int weapon, float yaw) {
    CMGProjectile* shot = Launch(weapon);
    if (shot) {
        const Quaternion heading = YawPitchRoll(yaw, 0, 0);
        shot->m_vDirection = heading * yaxis;
        shot->SetOrientation(heading);
        shot->CompensateScrollSpeed(true);
    }
    return shot;
}

void CMGMosquitoShip::FireAir() {
    constexpr float SpreadAngle = 15;
    const int row = GetPrimaryWeapon();
    const CMGWeaponParams* weapon = WeaponRow(row);
    if (!weapon || m_fPrimaryTimer < weapon->m_fFireDelay)
        return;
    // The middle shot alone resets the timer and is counted, so a spread of three adds one to the
    // shots. If it can't be made, the next call may try again without waiting.
    if (Shoot(row, 0)) {
        m_fPrimaryTimer = 0;
        ++m_nShots;
    }
    if (weapon->m_bSpread) {
        Shoot(row, SpreadAngle);
        Shoot(row, -SpreadAngle);
    }
    // The side car has no delay check here and fires at the pace of the main gun.
    if (m_pShield)
        m_pShield->FireSideCar(m_nSideCarWeapon);
}

void CMGMosquitoShip::FireGround() {
    const CMGWeaponParams* weapon = WeaponRow(GetBombWeapon());
    // Launch stands last because it makes the projectile, which must not happen before the delay
    // is over.
    if (weapon && m_fBombTimer >= weapon->m_fFireDelay && Launch(GetBombWeapon())) {
        m_fBombTimer = 0;
        ++m_nShots;
    }
}

// The point lies ahead by the bomb's second parameter and one unit below the ship. Without a bomb
// it is straight below.
Vector CMGMosquitoShip::GetReticlePosition() const {
    const CMGWeaponParams* bomb = WeaponRow(GetBombWeapon());
    return GetPosition() + Vector{0, bomb ? bomb->m_fParamB : 0, -1};
}

void CMGMosquitoShip::FireSpecial() {
    const int row = m_nCurrentSpecial == NoSpecial ? NoRow : m_aSpecials[m_nCurrentSpecial];
    const CMGWeaponParams* weapon = WeaponRow(row);
    if (!weapon)
        return;
    // Chi equal to the cost is enough: 30 of 30 fires and leaves 0.
    if (m_nChi < weapon->m_nChiCost) {
        if (CPanelMGInGameStats* stats = Gui().m_pMiniGameStats)
            stats->SetChiIsPulsing(true);
        g_pExoSound->Play2DOneShotCue("mg_nochi");
    } else if (UseSpecial(row, *weapon)) {
        m_nChi -= weapon->m_nChiCost;
    }
}

bool CMGMosquitoShip::UseSpecial(int row, const CMGWeaponParams& weapon) {
    switch (weapon.m_eType) {
    case MGWeaponType::LifeDrain:
        // Set before the launch, so that it is already known while the projectile is made.
        g_pMiniGame->m_pFiringShip = this;
        Launch(row);
        break;
    case MGWeaponType::Invisibility:
        SetInvisibility(weapon.m_fParamA);
        g_pExoSound->Play3DOneShotCue(weapon.m_sFireSound, GetPosition());
        break;
    case MGWeaponType::DamageOverTime:
        // Such a weapon has no delay of its own. The column names a companion that goes first.
        if (weapon.m_nFlag)
            Launch(FloatToInt(weapon.m_fFireDelay));
        Launch(row);
        break;
    case MGWeaponType::Tracking:
        // The only refusal: a second shield isn't launched while one is out, and FireSpecial then
        // takes no chi.
        if (m_pShield)
            return false;
        // The cast is unchecked, so a row of this type must produce a CMGTrackingProjectile. Null
        // stays null.
        m_pShield = static_cast<CMGTrackingProjectile*>(Launch(row));
        m_nSideCarWeapon = FloatToInt(weapon.m_fParamB);
        break;
    default:
        Launch(row);
    }
    return true;
}
