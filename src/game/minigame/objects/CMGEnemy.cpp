/*
 * Gives the craft of the timeline their common life: two weapon timers that fire volleys, an
 * engine sound that follows the craft, and the rewards and effects of its death. Spawn or Enlist
 * must come before all else, because the row is kept as a pointer and read without a check. Kinds
 * with their own way of firing replace FirePrimary and FireSecondary and build on Fire,
 * GetHookDirection and Release.
 */
#include "game/minigame/objects/CMGEnemy.h"

#include "engine/scene/CZypCamera.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/objects/Steering.h"
#include "sound/CExoSound.h"

#include <algorithm>

bool CMGEnemy::Spawn(const CMGEnemyParams& enemy, const Vector& position, float speed, MGPowerUpType powerUp) {
    if (!CMGObject::Spawn(enemy.m_sModel, position, speed, enemy.m_nHitPoints, enemy.m_nCollisionDamage,
                          enemy.IsFriendly() ? MGSide::Player : MGSide::Enemy, enemy.m_eElement))
        return false;
    Enlist(enemy, powerUp);
    m_pModel->SetObjectScale(enemy.m_fModelScale, true);
    g_pExoSound->Play3DCue(&m_EngineCue, enemy.m_sEngineSound, position);
    return true;
}

// Both timers start at 0, so the first volley comes after a full delay.
void CMGEnemy::Enlist(const CMGEnemyParams& enemy, MGPowerUpType powerUp) {
    m_pParams = &enemy;
    m_nPowerUp = powerUp;
    m_fPrimaryTimer = m_fSecondaryTimer = 0;
}

void CMGEnemy::Update(float dt) {
    m_fPrimaryTimer += dt;
    m_fSecondaryTimer += dt;
    if (IsDue(CMGWeaponId::Primary, m_fPrimaryTimer))
        FirePrimary();
    if (IsDue(CMGWeaponId::Secondary, m_fSecondaryTimer))
        FireSecondary();
    UpdateEngineSound();
    CMGObject::Update(dt);
}

// A timer that is due starts again.
bool CMGEnemy::IsDue(CMGWeaponId set, float& timer) const {
    const CMGWeaponParams* weapon = g_pMiniGame->m_ObjManager.WeaponRow(GetWeapon(set));
    if (!IsAlive() || !weapon || timer < weapon->m_fFireDelay)
        return false;
    timer = 0;
    return true;
}

// The sound stops beyond 200 units from the camera and starts again when the craft is back within
// them.
void CMGEnemy::UpdateEngineSound() {
    constexpr float Earshot = 200;
    if (!IsAlive() || m_pParams->m_sEngineSound.IsEmpty())
        return;
    const Vector position = GetPosition();
    if (magnitude(position - g_pMiniGame->GetCamera().GetPosition()) > Earshot)
        m_EngineCue.Stop(true);
    else if (!m_EngineCue.IsPlaying())
        g_pExoSound->Play3DCue(&m_EngineCue, m_pParams->m_sEngineSound, position);
    m_EngineCue.SetPosition(position);
}

void CMGEnemy::Deactivate() {
    m_EngineCue.Stop(true);
    CMGObject::Deactivate();
}

bool CMGEnemy::TakeDamage(int damage) {
    // A craft that is already dead must not pay its points and power-up a second time.
    if (!IsAlive())
        return false;
    // Taken before the base class can end the craft, since the power-up, the sound and the
    // explosion are all placed here.
    const Vector position = GetPosition();
    // False as long as the craft survives the hit. What follows happens once, at its death.
    if (!CMGObject::TakeDamage(damage))
        return false;

    CMGObjManager& objects = g_pMiniGame->m_ObjManager;
    g_pMiniGame->AddAllegiancePoints(m_pParams->m_nAllegiance);
    if (m_nPowerUp != MGPowerUpType::None)
        objects.AddPowerUp(position, m_nPowerUp);
    g_pExoSound->Play3DOneShotCue(m_pParams->m_sDeathSound, position);
    m_EngineCue.Stop(true);
    objects.AddExplosion(m_pParams->m_sExplosion, position, this);
    if (GetModelName() == CResRef(SiegeModel))
        g_pMiniGame->StartSiegeBlast();
    return true;
}

int CMGEnemy::GetWeapon(CMGWeaponId set) const {
    return set == CMGWeaponId::Primary ? m_pParams->m_nPrimaryWeapon : m_pParams->m_nSecondaryWeapon;
}

CMGObject* CMGEnemy::FindVisibleShip() const {
    return Nearest(g_pMiniGame->Ships(), GetPosition(),
                   [](const CMGPlayerShip& ship) { return !ship.m_bInvisible; });
}

// A shot flies along its hook, starts along its hook and then homes, or goes straight at the aim.
// The first kind needs no target. The homing kind isn't fired without one, though its direction
// doesn't use the aim.
void CMGEnemy::FireVolley(CMGWeaponId set) {
    const int row = GetWeapon(set);
    const CMGWeaponParams& weapon = *g_pMiniGame->m_ObjManager.WeaponRow(row);
    const bool alongHook = weapon.m_eType == MGWeaponType::AlongHook;
    const bool findsItsWay = weapon.m_eType == MGWeaponType::Homing && set == CMGWeaponId::Secondary;
    const Vector position = GetPosition();

    // The aim is where the screen will have carried the ship when the shot arrives.
    Vector aim{};
    if (!alongHook) {
        const CMGObject* target =
            m_eSide == MGSide::Enemy ? FindVisibleShip() : g_pMiniGame->m_ObjManager.FindFoe(position);
        // IsDue has already restarted the timer, so a craft without a target waits a full delay
        // before it tries again.
        if (!target)
            return;
        aim = target->GetPosition();
        // A ship 100 away and a shot of speed 50 give two seconds of scrolling. A speed of 0 would
        // divide by zero.
        if (weapon.m_fSpeed != 0)
            aim += Scrolled(magnitude(aim - position) / weapon.m_fSpeed);
    }

    // Only shots along the hook get the scroll lead here, as the aim already contains the
    // scrolling.
    for (size_t i = 0; i < GetHooks(set).size(); ++i) {
        CMGProjectile* shot = Fire(row, set, i);
        if (!shot || !IsAlive())
            continue;
        CZypPart* hook = GetHooks(set)[i];
        if (alongHook)
            Release(*shot, set, hook, GetHookDirection(set, *hook) + ScrollLead(*shot));
        else if (findsItsWay)
            Release(*shot, set, hook, GetHookDirection(set, *hook));
        else
            Release(*shot, set, hook, normalize(aim - position - LocalPoseOf(*hook).position));
    }
}

// The y axis of a hook is the way it points. Secondary hooks keep their slope, while the direction
// of a primary one goes through Level.
Vector CMGEnemy::GetHookDirection(CMGWeaponId set, const CZypPart& hook) const {
    if (set == CMGWeaponId::Secondary)
        return m_pModel->GetOrientation() * LocalPoseOf(hook).orientation * yaxis;
    Pose world;
    hook.GetWorld(world.position, world.orientation);
    return Level(world.orientation * yaxis);
}

// The direction is later multiplied by the speed, so the scrolling is divided by it here. With a
// scroll of 10 a second and a speed of 50 the lead is 0.2, which gives 10 again.
Vector CMGEnemy::ScrollLead(const CMGObject& shot) {
    return shot.m_fSpeed != 0 ? Scrolled(1 / shot.m_fSpeed) : Vector{};
}

// The model of a secondary shot is turned round when it flies down the screen.
void CMGEnemy::Release(CMGProjectile& shot, CMGWeaponId set, CZypPart* hook, const Vector& direction) {
    const bool primary = set == CMGWeaponId::Primary;
    const float yaw = YawOr(direction, 0) + (!primary && direction.y < 0 ? FullCircle / 2 : 0);
    // With a lead added the direction may be longer than 1, and the arcsine of a value outside -1
    // to 1 is not a number. A z of 0.5 gives a pitch of 30 degrees.
    const float pitch = std::asin(std::clamp(direction.z, -1.0f, 1.0f)) * DegreesPerRadian;
    shot.m_vDirection = direction;
    shot.SetOrientation(YawPitchRoll(yaw, pitch, 0));
    shot.SetOwner(this, primary ? hook : nullptr);
}

// The direction runs from the craft's centre, not from the hook, and has no lead. Turning the
// shot's model is left to the caller.
CMGProjectile* CMGEnemy::FireWeaponAt(int weapon, const CMGObject& target) {
    const Vector direction = normalize(target.GetPosition() - GetPosition());
    CMGProjectile* shot = Fire(weapon, CMGWeaponId::Primary, 0);
    if (shot)
        shot->m_vDirection = direction;
    return shot;
}
