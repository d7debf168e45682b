/*
 * Flies the projectiles, and grows the blast that a barrel leaves. Launch resets the state of a
 * shot, and Fly carries it on by dt: some kinds add a step to where they are, while ground rockets
 * and bombs work out their place from a start and the time since. Kinds that run out, land or
 * climb too high end themselves with Kill. Shields don't fly but stay with their owner, and have
 * to clear the ship's m_pShield before they go.
 */
#include "game/minigame/objects/Projectiles.h"

#include "core/base/CExoDebug.h"
#include "core/math/Plane.h"
#include "engine/objects/CZypPart.h"
#include "engine/objects/ObjectFlags.h"
#include "engine/scene/CZypCamera.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/objects/Steering.h"
#include "game/world/rooms/RoomSet.h"
#include "platform/win32/runtime/Runtime.h"

#include <algorithm>

namespace {

// Where the line through two points has this height.
Vector PointAtHeight(const Vector& first, const Vector& second, float height) {
    return planelineintersection(zaxis, -height, first, second);
}

} // namespace

void CMGAirRocket::Fly(float dt) {
    Move(m_vDirection * (m_fSpeed * dt) + Scrolled(m_bCompensateScroll ? dt : 0));
}

// --- Homing projectiles.

void CMGHomingProjectile::Launch() {
    m_pTarget = nullptr;
    m_fLifeTime = m_pParams->m_fParamA;
    m_vDirection = yaxis;
}

void CMGHomingProjectile::FindTarget() {
    // An enemy's shot accepts every ship, invisible ones included, and takes the nearest.
    if (m_eSide == MGSide::Enemy)
        m_pTarget = Nearest(g_pMiniGame->Ships(), GetPosition(), [](const CMGObject&) { return true; });
    else
        m_pTarget = g_pMiniGame->m_ObjManager.FindFoe(GetPosition());
}

void CMGHomingProjectile::Fly(float dt) {
    constexpr float Agility = 5;
    // A target that has gone inactive is replaced within the same frame. If none is found, the
    // shot levels out on its last heading.
    if (!m_pTarget || m_pTarget->m_eState == MGSTATE_INACTIVE)
        FindTarget();
    const Vector desired = m_pTarget ? m_pTarget->GetPosition() - GetPosition() : Level(m_vDirection);
    // With B at 2 and a dt of 0.05 the share is 0.5, half of the angle that is left. The upper
    // bound keeps a long frame from turning past the target.
    const float share = std::clamp(dt * Agility * m_pParams->m_fParamB, 0.0f, 1.0f);
    const Quaternion turned = slerp(pointto(normalize(m_vDirection)), pointto(normalize(desired)), share);
    // The rotation takes the z axis to the heading, so turning zaxis gives the heading back. The
    // 90 degrees of pitch below concern the model alone.
    m_vDirection = turned * zaxis;
    SetOrientation(turned * YawPitchRoll(0, 90, 0));
    Move(m_vDirection * (m_fSpeed * dt) + Scrolled(dt));

    m_fLifeTime -= dt;
    if (m_fLifeTime <= 0)
        Kill();
}

// --- Ground rockets.

void CMGGroundRocket::Launch() {
    m_bSkimming = false;
    m_fPhaseTime = 0;
    m_vStart = GetPosition();
    // The scroll of one second serves as a velocity, so the rocket begins by drifting with the
    // screen.
    m_vVelocity = Scrolled(1);
}

void CMGGroundRocket::Fly(float dt) {
    m_fPhaseTime += dt;
    m_bSkimming ? Skim() : Drop();
}

void CMGGroundRocket::Drop() {
    constexpr float SkimmingClearance = 2;
    const float time = m_fPhaseTime;
    // Worked out from the start of the phase, so the length of the frames doesn't alter the fall:
    // with B at 20 it has dropped 20 * 0.25 / 2 = 2.5 after half a second.
    const Vector position = m_vStart + m_vVelocity * time - zaxis * (m_pParams->m_fParamB * time * time / 2);
    SetPosition(position);
    m_fClearance = position.z - g_pMiniGame->ComputeHeight(position);
    if (m_fClearance < SkimmingClearance) {
        // Skim measures from a new start and a new clock; with the old clock the rocket would leap
        // ahead. The clearance just measured stays as it is, and Skim holds it over the ground.
        m_bSkimming = true;
        m_vStart = position;
        m_fPhaseTime = 0;
        PlayOnce("start");
    }
}

void CMGGroundRocket::Skim() {
    constexpr float Ceiling = 40;
    Vector position = m_vStart + yaxis * (m_pParams->m_fParamA * m_fPhaseTime * m_fPhaseTime / 2);
    position.z = g_pMiniGame->ComputeHeight(position) + m_fClearance;
    SetPosition(position);
    if (position.z > Ceiling)
        Kill();
}

// --- Bombs.

void CMGBomb::Launch() {
    m_bAimed = false;
    m_fFlightTime = 0;
    m_vStart = GetPosition();
    m_vCameraPos = g_pMiniGame->GetCamera().GetPosition();
}

// Follows the line from the camera through a point B ahead of the owner down to LowestGround, and
// takes the place where the walkmesh cuts it. Without an owner that has a model, the bomb's start
// stands in.
void CMGBomb::ComputeHitPoint() {
    constexpr float LowestGround = -5, Lift = 0.5f;
    const Vector from = m_pOwner && m_pOwner->GetModel() ? m_pOwner->GetPosition() : m_vStart;
    const Vector aim = from + yaxis * m_pParams->m_fParamB;
    const Vector end = PointAtHeight(m_vCameraPos, aim, LowestGround);
    m_vHitPoint = {};
    if (g_pMiniGame->GetRooms().ClearLineOfSight(aim, end, &m_vHitPoint))
        CExoDebug::Warning(__LINE__, __FILE__, "CMGBomb::ComputeHitPoint(): No intersection with walkmesh");
    m_vHitPoint.z += Lift;
}

void CMGBomb::ShowReticle() {
    if (!m_ReticleResRef.IsValid() || !m_pOwner || !m_pOwner->IsPlayerShip())
        return;
    m_pReticle.reset(NewCZypObject(m_ReticleResRef.GetResRefStr(), ""));
    if (!m_pReticle)
        return;
    m_pReticle->SetObjectScale(m_fReticleScale, true);
    m_pReticle->SetPosition(static_cast<CMGPlayerShip*>(m_pOwner)->GetReticlePosition());
    m_pReticle->AttachToScene(&g_pMiniGame->GetScene(), AttachFlag::All);
}

void CMGBomb::Fly(float dt) {
    constexpr float BurstHeight = 1;
    // The owner is only known after the spawn.
    if (!std::exchange(m_bAimed, true)) {
        ComputeHitPoint();
        ShowReticle();
    }
    if (m_pReticle)
        m_pReticle->SetPosition(
            PointAtHeight(g_pMiniGame->GetCamera().GetPosition(), m_vHitPoint, g_pMiniGame->m_fFlightHeight));

    // The bomb starts at twice its speed and slows down towards it.
    m_fFlightTime += dt;
    // With A at 10 the bomb has gone 15 after 1 second and 37.5 after 3.
    const float distance = (1 / (m_fFlightTime + 1) + 1) * m_fFlightTime * m_pParams->m_fParamA;
    const Vector position = m_vStart + normalize(m_vHitPoint - m_vStart) * distance;
    SetPosition(position);
    // The ground is measured below the bomb itself, so higher ground on the way bursts it before
    // the hit point.
    if (position.z - g_pMiniGame->ComputeHeight(position) < BurstHeight)
        Kill();
}

void CMGBomb::Deactivate() {
    // The slot can be used again, and the mark must not outlast this flight.
    m_pReticle.reset();
    CMGProjectile::Deactivate();
}

// --- Flak.

void CMGFlak::Fly(float dt) {
    constexpr float Overshoot = 5;
    Move(m_vDirection * (m_fSpeed * dt));
    if (GetPosition().z > g_pMiniGame->m_fFlightHeight + Overshoot)
        Kill();
}

// --- Barrels.

void CMGBarrel::Launch() {
    m_fTime = 0;
    m_vAnchor = GetPosition();
    m_bFlashOn = false;
    SelectGoalDir();
}

void CMGBarrel::SelectGoalDir() {
    constexpr int MiddleOfRandomRange = 16383;
    const auto draw = [] { return static_cast<float>(rand_wincompatible() - MiddleOfRandomRange); };
    // Subtracting the middle lets each axis take either sign, so the drift can go any way in the
    // plane.
    m_vGoalDir = normalize(Vector{draw(), draw(), 0});
}

void CMGBarrel::Blink() {
    m_bFlashOn = !m_bFlashOn;
    if (m_bFlashOn)
        m_pModel->SetLocalMaterial(FlashMaterial);
    else
        m_pModel->DeleteLocalMaterial();
}

void CMGBarrel::Fly(float dt) {
    constexpr float WarningShare = 0.75f, WanderRadius = 5.5f;
    constexpr float PitchRate = 17, RollRate = 11; // degrees a second
    const float fuse = m_pParams->m_fParamA;
    m_fTime += dt;
    // With A at 4 the barrel blinks from 3 seconds on, switching every frame, and bursts after 4.
    if (m_fTime > fuse) {
        g_pMiniGame->m_ObjManager.AddShockWave(GetPosition(), m_eSide, m_eElement);
        return Kill();
    }
    if (m_fTime > WarningShare * fuse)
        Blink();
    SetOrientation(YawPitchRoll(0, PitchRate * m_fTime, RollRate * m_fTime));
    if (magnitude(GetPosition() - m_vAnchor) > WanderRadius)
        SelectGoalDir();
    Move(m_vGoalDir * (m_fSpeed * dt) + Scrolled(dt) / 2);
}

bool CMGShockWave::Spawn(const CMGWeaponParams& weapon, const Vector& position, MGSide side,
                         CMGElement element) {
    if (!CMGObject::Spawn(weapon.m_sModel, position, weapon.m_fSpeed, weapon.m_nHitPoints, weapon.m_nDamage,
                          side, element))
        return false;
    m_fScale = 1;
    m_bDone = false;
    PlayOnce("impact");
    return true;
}

void CMGShockWave::Update(float dt) {
    constexpr float FullScale = 15;
    CMGObject::Update(dt);
    if (!IsAlive())
        return;
    if (m_fScale >= FullScale)
        return Kill();
    // The speed is growth in scale per second: at 28 the blast goes from 1 to 15 in half a second.
    // GetReach returns the same value, so model and reach grow together.
    m_fScale += dt * m_fSpeed;
    m_pModel->SetObjectScale(m_fScale, true);
}

// --- Shields.

void CMGTrackingProjectile::SetOwner(CMGObject* owner, CZypPart* hook) {
    CMGProjectile::SetOwner(owner, hook);
    // The owner must not be null. A shield that rides is fixed to the given hook, or to the root
    // part when there is none; the other kind is moved by Update.
    if (CZypObject* carrier = owner->GetModel(); carrier && RidesOnHook())
        m_pModel->AttachToPart(carrier, hook ? hook : carrier->GetPart("root"), AttachKind::NoOrientation,
                               AttachFlag::All);
}

void CMGTrackingProjectile::Update(float dt) {
    // The shield would otherwise pass to whoever gets the owner's slot next.
    if (m_pOwner && m_pOwner->m_eState == MGSTATE_INACTIVE)
        return Deactivate();
    if (m_pOwner && !RidesOnHook())
        SetPosition(m_pOwner->GetPosition());
    CMGProjectile::Update(dt);
}

bool CMGTrackingProjectile::TakeDamage(int damage) {
    const bool destroyed = CMGProjectile::TakeDamage(damage);
    if (destroyed)
        LeaveOwner();
    return destroyed;
}

void CMGTrackingProjectile::Deactivate() {
    LeaveOwner();
    CMGProjectile::Deactivate();
}

void CMGTrackingProjectile::LeaveOwner() {
    auto* ship = m_pOwner && m_pOwner->IsPlayerShip() ? static_cast<CMGPlayerShip*>(m_pOwner) : nullptr;
    // By now the ship may carry a newer shield, which must stay.
    if (ship && ship->m_pShield == this)
        ship->ResetShield();
}

void CMGTrackingProjectile::FireSideCar(int weapon) {
    // Needs an owner already set. A hook whose shot can't be spawned is passed over.
    for (const CZypPart* hook : GetHooks(CMGWeaponId::Primary)) {
        const Vector position = m_pOwner->GetPosition() + LocalPoseOf(*hook).position;
        if (CMGProjectile* shot = g_pMiniGame->SpawnWeapon(weapon, position, MGSide::Player, CMGElement::None)) {
            shot->m_vDirection = yaxis;
            shot->CompensateScrollSpeed(true);
            shot->SetOwner(m_pOwner, nullptr);
        }
    }
}

// --- Damage over time.

void CMGDamageOverTimeAttack::Launch() {
    m_fElapsed = 0;
    // A full interval to begin with makes the first strike fall right after the delay: with A 2, B
    // 3 and a speed of 0.5, strikes come at about 2, 2.5 and 3 seconds, and the end at 3.5.
    m_fTickTime = m_fSpeed;
    m_nTickCount = 0;
}

void CMGDamageOverTimeAttack::Fly(float dt) {
    Move(Scrolled(dt));
    if (m_fElapsed < m_pParams->m_fParamA) {
        m_fElapsed += dt;
        return;
    }
    m_fTickTime += dt;
    if (m_fTickTime < m_fSpeed)
        return;
    if (m_nTickCount >= FloatToInt(m_pParams->m_fParamB)) {
        // Calls the base directly, because this class's own TakeDamage ignores damage.
        CMGProjectile::TakeDamage(KillDamage);
        return;
    }
    m_fTickTime = 0;
    ++m_nTickCount;
    g_pMiniGame->m_ObjManager.DamageAll(m_pParams->m_nDamage, MGSweep::Screen);
}
