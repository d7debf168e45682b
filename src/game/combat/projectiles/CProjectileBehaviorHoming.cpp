#include "game/combat/projectiles/CProjectileBehaviorHoming.h"

#include "engine/animation/Random.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/creatures/CCreature.h"

namespace {

constexpr float ArrivalDistance = 0.5f;
constexpr float FullTurn = 2 * HalfTurn;

// The bow.
constexpr float LargestFirstRoll = HalfTurn / 4;
constexpr float FramesOfOneStep = 1;
constexpr float BowSlowdown = 3;
constexpr float RadiusStepDecay = 0.8f;
constexpr float SmallestRadiusStep = 0.05f;

// The tumbling.
constexpr float FliesStraightWithin = 1;
constexpr float WidestTumble = 1;
constexpr float TumbleRadiusStep = 0.1f;
constexpr int DriftBackInward = -5;
constexpr float TumbleAngleStep = DegToRad(10);

int RandomSign() {
    return rand_wincompatible() % 2 != 0 ? 1 : -1;
}

} // namespace

bool CProjectileBehaviorHoming::Update(float seconds) {
    const std::optional<Vector> target = GetTargetPosition();
    if (!target)
        return true;
    if (IsAtTarget(*target)) {
        m_vCurrentPosition = *target;
        return true;
    }
    UpdatePosition(*target, seconds);
    return false;
}

std::optional<Vector> CProjectileBehaviorHoming::GetTargetPosition() const {
    const CCreature* target = FindCreature(m_oidTarget);
    Gob* model = target ? target->GetBodyModel() : nullptr;
    Vector position;
    Quaternion orientation;
    if (!model || !model->GetPartPosition(m_sTargetHook.CStr(), &position, &orientation))
        return std::nullopt;
    return position;
}

bool CProjectileBehaviorHoming::IsAtTarget(const Vector& target) const {
    return fastmag(target - m_vCurrentPosition) <= ArrivalDistance;
}

void CProjectileBehaviorHoming::UpdatePosition(const Vector& target, float seconds) {
    m_projectile.SetOrientation(normalize(target - m_vCurrentPosition));
    StepToward(target, GetCurrentSpeed(seconds));
}

void CProjectileBehaviorHoming::StepToward(const Vector& target, float distance) {
    const Vector way = target - m_vCurrentPosition;
    m_vCurrentPosition += normalize(way) * std::min(distance, magnitude(way));
}

CProjectileBehaviorHomingZot::CProjectileBehaviorHomingZot(CProjectile& projectile, const Vector& start,
                                                           float speed, CObjectId target, CExoString hook)
    : CProjectileBehaviorHoming(projectile, start, speed, target, std::move(hook))
    , m_vCentre(start)
    , m_fRollAngle(RandomBelowOne() * LargestFirstRoll) {
    m_fRollAngle *= static_cast<float>(-RandomSign());
}

bool CProjectileBehaviorHomingZot::IsAtTarget(const Vector& target) const {
    return m_bWild && CProjectileBehaviorHoming::IsAtTarget(target);
}

void CProjectileBehaviorHomingZot::UpdatePosition(const Vector& target, float) {
    if (m_bWild)
        return UpdatePosition_Freaky(target);

    UpdatePosition_Simple(target);
    if (!m_bSettling && m_fRadiusStep <= -FirstRadiusStep) {
        m_bWild = true;
        m_fRollAngle = RandomBelowOne() * FullTurn;
    }
}

Vector CProjectileBehaviorHomingZot::OffsetAround(const Vector& direction) const {
    return normalize(Quaternion(normalize(direction), m_fRollAngle) * zaxis) * m_fRadius;
}

void CProjectileBehaviorHomingZot::UpdatePosition_Simple(const Vector& target) {
    const Vector way = target - m_vCentre;
    if (m_vAxis == Vector{})
        m_vAxis = fastnormalize(way);
    const Vector direction = m_bSettling ? m_vAxis : way / fastmag(way);
    m_vCentre += direction * (GetCurrentSpeed(FramesOfOneStep) / BowSlowdown);
    m_vCurrentPosition = m_vCentre + OffsetAround(direction);

    m_fRadius += m_fRadiusStep;
    m_fRadiusStep = m_bSettling ? m_fRadiusStep * RadiusStepDecay : m_fRadiusStep / RadiusStepDecay;
    if (m_bSettling && m_fRadiusStep <= SmallestRadiusStep) {
        m_fRadiusStep = -m_fRadiusStep;
        m_bSettling = false;
    }
}

void CProjectileBehaviorHomingZot::UpdatePosition_Freaky(const Vector& target) {
    const Vector way = target - m_vCentre;
    const float step = GetCurrentSpeed(FramesOfOneStep);
    if (magnitude(way) < FliesStraightWithin)
        return StepToward(target, step);

    const Vector direction = normalize(way);
    m_vCentre += direction * std::min(step, magnitude(way));
    m_nAngleDrift += RandomSign();
    m_nRadiusDrift += RandomSign();
    DriftRadius();
    DriftAngle();
    m_vCurrentPosition = m_vCentre + OffsetAround(direction);
}

void CProjectileBehaviorHomingZot::DriftRadius() {
    if (m_nRadiusDrift > 0) {
        m_fRadius += TumbleRadiusStep;
        if (m_fRadius > WidestTumble) {
            m_fRadius = WidestTumble;
            m_nRadiusDrift = DriftBackInward;
        }
    } else if (m_nRadiusDrift < 0) {
        m_fRadius -= TumbleRadiusStep;
        // It crosses the line, and goes on outward on the other side.
        if (m_fRadius < 0) {
            m_fRadius = -m_fRadius;
            m_nRadiusDrift = -m_nRadiusDrift;
            m_fRollAngle += HalfTurn;
        }
    }
}

void CProjectileBehaviorHomingZot::DriftAngle() {
    if (m_nAngleDrift != 0)
        m_fRollAngle += m_nAngleDrift > 0 ? TumbleAngleStep : -TumbleAngleStep;
    m_fRollAngle -= std::floor(m_fRollAngle / FullTurn) * FullTurn;
}
