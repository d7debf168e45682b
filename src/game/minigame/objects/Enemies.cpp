/*
 * Moves enemies that chase a ship, enemies that stand and turn, and enemies that fly a curve. Each
 * Update runs CMGEnemy::Update first and goes no further once the enemy is dead. The chaser
 * carries its target and chase state from frame to frame, and turns its heading by a limited
 * angle. The curve flyer prepares its points and arrival times in Spawn, and later looks up its
 * position by the time elapsed.
 */
#include "game/minigame/objects/Enemies.h"

#include "core/base/CExoDebug.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/objects/Steering.h"

#include <algorithm>

namespace {

constexpr Vector DownTheScreen = -yaxis;
constexpr float TurningRate = 180; // degrees a second, of turrets and of banking

} // namespace

// --- Kamikazes.

bool CMGKamikaze::Spawn(const CMGEnemyParams& enemy, const Vector& position, float speed, float turn,
                        float chaseTime, float closeDist, MGPowerUpType powerUp) {
    if (speed == 0)
        CExoDebug::Warning(__LINE__, __FILE__, "CMGKamikaze::Spawn(): The speed is 0.");
    if (!CMGEnemy::Spawn(enemy, position, speed, powerUp))
        return false;
    m_vDirection = DownTheScreen;
    m_pTarget = nullptr;
    m_nChaseState = ChaseState::Seek;
    m_fChaseTime = chaseTime;
    m_fTimer = 0;
    m_fCloseDistSq = closeDist;
    m_fTurnRate = turn * HalfTurn;
    return true;
}

void CMGKamikaze::Update(float dt) {
    CMGEnemy::Update(dt);
    if (!IsAlive())
        return;
    Steer(normalize(Level(ChooseCourse(dt))), dt);
    SetOrientation(YawPitchRoll(Yaw(m_vDirection), 0, 0));
    FlyOn(dt);
}

// Returns a course that is not yet normalized. Seek passes to Chase when a ship is found, Chase to
// Overshoot when the ship is close, and Overshoot to Leave after m_fChaseTime seconds. A target
// that turns invisible sends it back to Seek.
Vector CMGKamikaze::ChooseCourse(float dt) {
    if (m_pTarget && static_cast<CMGPlayerShip*>(m_pTarget)->m_bInvisible) {
        m_pTarget = nullptr;
        m_nChaseState = ChaseState::Seek;
        return DownTheScreen;
    }
    if (m_nChaseState == ChaseState::Seek)
        return Seek();
    if (m_nChaseState == ChaseState::Leave)
        return DownTheScreen;

    // Chase and Overshoot are reached only through a Seek that found a ship, so the target isn't
    // null here.
    const Vector course = m_pTarget->GetPosition() - GetPosition();
    if (m_nChaseState == ChaseState::Overshoot) {
        m_fTimer += dt;
        if (m_fTimer > m_fChaseTime)
            m_nChaseState = ChaseState::Leave;
    } else if (magnitudesqr(course) < m_fCloseDistSq) {
        m_nChaseState = ChaseState::Overshoot;
        m_fTimer = 0;
    }
    return course;
}

// Without a ship in sight it flies off to the right.
Vector CMGKamikaze::Seek() {
    m_pTarget = FindVisibleShip();
    if (!m_pTarget)
        return xaxis;
    Vector min, max;
    m_pTarget->GetModel()->GetBoundingBox(min, max);
    // Half the squared diagonal of the ship's box: a box of 4 by 4 by 2 gives 36 / 2 = 18, so
    // close means within about 4.2.
    m_fCloseDistSq = magnitudesqr(max - min) / 2;
    m_nChaseState = ChaseState::Chase;
    return m_pTarget->GetPosition() - GetPosition();
}

void CMGKamikaze::Steer(const Vector& course, float dt) {
    const float limit = m_fTurnRate * dt;
    // Rounding can push the dot product of two unit vectors past 1, where acos gives NaN, hence
    // the clamp. A course within the limit is taken over whole, so that the heading doesn't swing
    // to and fro across it.
    if (std::acos(std::clamp(dot(m_vDirection, course), -1.0f, 1.0f)) <= limit)
        m_vDirection = course;
    else
        m_vDirection =
            normalize(Level(Quaternion(zaxis, cross_z(m_vDirection, course) < 0 ? -limit : limit) * m_vDirection));
}

// --- Turrets.

void CMGGroundEnemy::Update(float dt) {
    CMGEnemy::Update(dt);
    if (!IsAlive() || GetParams().m_nOrientation == MGOrientation::Fixed)
        return;
    const float target = YawOr(g_pMiniGame->FirstShip().GetPosition() - GetPosition(), m_fYaw);
    const float step = TurningRate * dt;
    // The remainder lies between -180 and 180, which picks the shorter way round: from 350 to 10
    // the difference of -340 becomes 20, and a dt of 0.05 allows 9 degrees of it.
    m_fYaw += std::clamp(std::remainder(target - m_fYaw, FullCircle), -step, step);
    SetOrientation(YawPitchRoll(m_fYaw, 0, 0));
}

bool CMGTurret::Spawn(const CMGEnemyParams& enemy, const Vector& position, float yaw) {
    if (!CMGEnemy::Spawn(enemy, position, 0, MGPowerUpType::None))
        return false;
    m_fYaw = yaw;
    SetOrientation(YawPitchRoll(yaw, 0, 0));
    return true;
}

// --- Flyers on a path.

bool CMGWaypointEnemy::Spawn(const CMGEnemyParams& enemy, std::span<const MGPlace> places, MGCurve curve,
                             float speed, MGPowerUpType powerUp) {
    // The test for an empty list must come before front() is read, and the speed later divides the
    // lengths in DoneWaypoints.
    if (places.empty() || speed <= 0 ||
        !CMGEnemy::Spawn(enemy, CMGTimeLine::GeneratePosition(places.front(), 0), speed, powerUp))
        return false;
    m_nCurveType = curve;
    m_points.clear();
    for (const MGPlace place : places)
        m_points.push_back(CMGTimeLine::GeneratePosition(place, 0));

    // The two outer points mirror the neighbours of the ends.
    const size_t last = m_points.size() - 1, inward = std::min<size_t>(last, 1);
    // Taken before the insertion below shifts the indices. With a single waypoint inward is 0, the
    // leg is zero and both outer points fall on the waypoint; the heading then needs the fallback
    // below, as a zero vector has no direction.
    const Vector firstLeg = m_points[inward] - m_points.front();
    m_points.push_back(2 * m_points[last] - m_points[last - inward]);
    m_points.insert(m_points.begin(), m_points.front() - firstLeg);
    DoneWaypoints();

    m_vDirection = firstLeg == Vector{} ? DownTheScreen : normalize(firstLeg);
    m_fElapsed = m_fBank = 0;
    m_vScrollOffset = {};
    m_fLastYaw = Yaw(m_vDirection);
    SetOrientation(YawPitchRoll(m_fLastYaw, 0, 0));
    return true;
}

// Adds up 12 chords for each segment and divides by the speed, so a segment of length 30 at speed
// 10 takes 3 seconds. The two zeros stand for the extra point in front and the first waypoint,
// which keeps the indices in step with m_points.
void CMGWaypointEnemy::DoneWaypoints() {
    constexpr int Samples = 12;
    m_times = {0, 0};
    Vector before = m_points[1];
    for (size_t segment = 1; segment + 2 < m_points.size(); ++segment) {
        float length = 0;
        for (int i = 0; i <= Samples; ++i) {
            const Vector sample = PointOfSegment(segment, static_cast<float>(i) / Samples);
            length += magnitude(Level(sample - std::exchange(before, sample)));
        }
        m_times.push_back(m_times.back() + length / m_fSpeed);
    }
}

// Both sets of weights sum to 1. Catmull-Rom passes through the waypoints, while the B-spline only
// passes near the inner ones; the mirrored outer points still make it start and end exactly on the
// end waypoints.
std::array<float, 4> CMGWaypointEnemy::Basis(float u) const {
    const float u2 = u * u, u3 = u2 * u;
    if (m_nCurveType == MGCurve::CatmullRom)
        return {(-u3 + 2 * u2 - u) / 2, (3 * u3 - 5 * u2 + 2) / 2, (-3 * u3 + 4 * u2 + u) / 2, (u3 - u2) / 2};
    return {(-u3 + 3 * u2 - 3 * u + 1) / 6, (3 * u3 - 6 * u2 + 4) / 6, (-3 * u3 + 3 * u2 + 3 * u + 1) / 6,
            u3 / 6};
}

Vector CMGWaypointEnemy::PointOfSegment(size_t segment, float u) const {
    Vector point{};
    size_t index = segment - 1;
    for (const float weight : Basis(u))
        point += m_points[index++] * weight;
    return point;
}

// The time lies after the start and not after the arrival at the last waypoint.
Vector CMGWaypointEnemy::GetCurvePoint(float time) const {
    // The two leading zeros guarantee an entry before next. With times 0, 0, 2, 5 and a time of 3,
    // next is entry 3, the share is 1/3 and the segment is 2.
    const auto next = std::ranges::lower_bound(m_times, time);
    const float share = (time - next[-1]) / (next[0] - next[-1]);
    const auto segment = static_cast<size_t>(next - m_times.begin()) - 1;
    return Level(PointOfSegment(segment, share)) + m_vScrollOffset + zaxis * g_pMiniGame->m_fFlightHeight;
}

void CMGWaypointEnemy::Update(float dt) {
    CMGEnemy::Update(dt);
    if (!IsAlive() || dt <= 0)
        return;
    m_fElapsed += dt;
    m_vScrollOffset += Scrolled(dt);
    if (m_fElapsed > m_times.back())
        return FlyOn(dt);

    const Vector position = GetCurvePoint(m_fElapsed);
    // The frame's scroll is taken out, so that the nose follows the curve and not the drift of the
    // screen.
    if (const Vector step = position - GetPosition() - Scrolled(dt); Level(step) != Vector{})
        m_vDirection = normalize(step);
    SetPosition(position);
    Turn(dt);
}

void CMGWaypointEnemy::Turn(float dt) {
    constexpr float BankPerDegreeTurned = -10;
    const float yaw = YawOr(m_vDirection, m_fLastYaw);
    // The remainder keeps a yaw that passes the full circle from counting as a huge turn. A turn
    // of 3 degrees asks for a bank of -30, which is approached at the turning rate.
    const float turned = std::remainder(yaw - std::exchange(m_fLastYaw, yaw), FullCircle);
    if (GetParams().m_nOrientation != MGOrientation::Fixed)
        m_fBank = FollowAngle(m_fBank, turned * BankPerDegreeTurned, TurningRate * dt);
    SetOrientation(YawPitchRoll(yaw, 0, m_fBank));
}
