/*
 * Builds the upright rectangle around the fighters, one step per frame. GetCameraRectangle chooses
 * a framing by the owner's targets, and the framing places the two edge points. RepositionEdge
 * turns these into the corners of the base, which glide on from the previous rectangle, and
 * RaiseTop then lifts the upper two by m_fHeight. Edge points, height and corners last from frame
 * to frame, so the order of these steps matters. The owner's m_bReset puts edge points and corners
 * in place without gliding.
 */
#include "game/cameras/CCombatMoveCamera.h"

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/cameras/CCameraCombat.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

// An edge point stays where it is until its target is further away than this.
constexpr float EdgeTolerance = 0.5625f;
constexpr float TightEdgeTolerance = 0.0625f;

// Only ApproachHeight keeps to this. The default height and FitHeight can go above it.
constexpr float TallestRectangle = 2.5f;
constexpr float LargestHeightStep = 0.15f;
// Applied after the step is clamped, so that the height usually changes by at most 0.15 * 0.25 =
// 0.0375 in a frame.
constexpr float HeightRate = 0.25f;

// The shares of their way that corners go in a frame.
constexpr float SlowRate = 0.05f;
constexpr float NewTargetRate = 0.1f;
constexpr float UsualRate = 0.25f;
constexpr float FastRate = 0.5f;

Vector HookOnGround(CGameObject* object) {
    return CCombatMoveCamera::GetCameraHookPosition(object, true);
}

CZypObject* BodyOf(CGameObject* object) {
    return object && object->GetAnimBase() ? object->GetAnimBase()->GetModel() : nullptr;
}

// Needs an object, while BodyOf takes null. Anything but a creature with an appearance counts as 0
// high.
float HeightOf(CGameObject* object) {
    const CCreature* creature = object->AsCCreature();
    return creature && creature->m_pAppearance ? creature->m_pAppearance->GetHeight() : 0;
}

// How high the top of the object's head is above its feet now.
float HaloHeight(CGameObject* object) {
    Vector halo;
    const bool hasHalo = BodyOf(object) && BodyOf(object)->GetPartPosition("halohook", &halo, nullptr);
    return hasHalo ? halo.z - object->GetPosition().z : HeightOf(object);
}

bool IsDeadOrDying(CGameObject* object) {
    return object->AsCCreature() && object->AsCCreature()->IsDeadOrDying();
}

// DraggedAfter leaves the edge exactly at the tolerance. The small margin keeps rounding from
// counting it as beyond again in the next frame.
bool IsBeyond(const Vector& edge, const Vector& target, float tolerance) {
    return magnitude(target - edge) > tolerance + 0.0001f;
}

// Pulls the edge just near enough: from 0 towards a target at 1, with a tolerance of 0.5625, it
// gets to 0.4375. An edge that is already nearer would be pushed away, so IsBeyond has to be asked
// first.
Vector DraggedAfter(const Vector& edge, const Vector& target, float tolerance) {
    return target + normalize(edge - target) * tolerance;
}

} // namespace

// The result has length 1, whatever the length of `v`.
Vector CCameraCombat::Rotate2D(const Vector& v, float degrees) {
    return normalize(Quaternion(zaxis, DegToRad(degrees)) * v);
}

bool CCameraCombat::LineIntersect2D(const Vector& p1, const Vector& d1, const Vector& p2, const Vector& d2,
                                    Vector& out) {
    // Both lines are endless. Parallel ones, or a direction of zero, cross at 0 and leave `out` as
    // it was. Otherwise the line from (0, 0) along x and the one through (2, -1) along y meet at
    // (2, 0), and `out` keeps its own z.
    const float crossing = cross_z(d1, d2);
    if (crossing == 0)
        return false;
    const Vector point = p1 + d1 * (cross_z(p2 - p1, d2) / crossing);
    out = {point.x, point.y, out.z};
    return true;
}

Vector CCombatMoveCamera::GetCameraHookPosition(CGameObject* object, bool positionHeight) {
    if (!object)
        return {};
    Vector hook = object->GetPosition();
    const CCreature* creature = object->AsCCreature();
    if (CZypObject* body =
            creature && creature->m_pAppearance ? creature->m_pAppearance->GetCameraFollowPart() : nullptr)
        body->GetPartPosition("camerahook", &hook, nullptr);
    // The point still follows the animated hook sideways, but no longer its height.
    if (positionHeight)
        hook.z = object->GetPosition().z;
    return hook;
}

// --- The three framings

const CCombatMoveCamera::Rectangle& CCombatMoveCamera::GetCameraRectangle() {
    CGameObject *first = m_owner.GetTarget1(), *second = m_owner.GetTarget2();
    // Remembered before the branches below change m_nBehavior, so that they can tell a change from
    // a state that goes on.
    const bool hadOneTarget = m_nBehavior == CombatCameraBehavior::OneTarget;
    // OneTargetRectFollowPlayer reads this hook without renewing it, so a reset has to.
    if (m_owner.m_bReset)
        m_vOtherHook = HookOnGround(m_owner.GetOtherTarget());
    if (m_bFollowPlayer && !hadOneTarget) {
        OneTargetRectFollowPlayer(m_owner.GetPlayerTarget());
    } else if (!first || !second) {
        m_nBehavior = CombatCameraBehavior::OneTarget;
        if (!hadOneTarget)
            m_owner.SetBehaviorParameters(false);
        // With no target at all this passes null, and the framing returns with the rectangle of
        // the last frame.
        OneTargetRect(first ? first : second);
    } else if (IsDeadOrDying(first) || IsDeadOrDying(second)) {
        // The view stays with the player, and looks towards the place where the opponent was last
        // framed.
        OneTargetRectFollowPlayer(m_owner.GetPlayerTarget());
    } else {
        if (hadOneTarget)
            m_owner.SetCombatCameraBehavior(CombatCameraBehavior::Default);
        TwoTargetRect();
    }
    return m_vRect;
}

void CCombatMoveCamera::TwoTargetRect() {
    CPlayerCreature* player = m_owner.GetPlayerTarget();
    if (!player)
        return;
    // Cleared here, and set again only by a step that really moves an edge point. The framings for
    // one target set it whenever they run.
    m_owner.m_bRectangleMoved = false;
    m_vOtherHook = HookOnGround(m_owner.GetOtherTarget());
    if (m_owner.m_bReset)
        SetDefaultEdgesPosition(player, m_owner.GetOtherTarget());
    // The second edge point hasn't moved yet, so the direction "behind" comes from where it stood
    // before.
    MoveFirstEdge(*player);
    if (IsBeyond(m_vEdge2, m_vOtherHook, EdgeTolerance)) {
        m_vEdge2 = DraggedAfter(m_vEdge2, m_vOtherHook, EdgeTolerance);
        m_owner.m_bRectangleMoved = true;
    }
    // This puts all corners on the base again. ApproachHeight relies on that when it reads the
    // second corner, and so RaiseTop has to wait until last.
    RepositionEdge();
    ApproachHeight(*player, LimitHeightForCloseCamera(*player, GetWantedHeight(*player)),
                   m_owner.m_bPushedIn ? 0.1f : 0.3f);
    RaiseTop();
}

void CCombatMoveCamera::OneTargetRect(CGameObject* object) {
    constexpr float LookAhead = 5, FastestSwing = 0.1f;
    if (!BodyOf(object))
        return;
    const Vector hook = HookOnGround(object);
    const Vector ahead = hook + normalize(BodyOf(object)->GetOrientation() * yaxis) * LookAhead;
    // The point ahead swings round only as the object moves. On the first frame it has nowhere to come from.
    m_vEdge2 +=
        (ahead - m_vEdge2) * (m_owner.m_bReset ? 1 : std::min(magnitude(hook - m_vEdge1), FastestSwing));
    // Must follow the swing, which measures how far the hook has come from the old edge point. A
    // move of 0.04 swings the point ahead by 4% of its way, one of 0.5 by no more than 10%, and
    // standing still not at all.
    m_vEdge1 = hook;
    m_owner.m_bRectangleMoved = true;
    if (object->AsCCreature())
        FitHeight(HeightOf(object));
    RepositionEdge();
    RaiseTop();
}

void CCombatMoveCamera::OneTargetRectFollowPlayer(CGameObject* object) {
    constexpr float LookAhead = 2;
    if (!BodyOf(object))
        return;
    m_vEdge1 = HookOnGround(object);
    // The base has a fixed length before it is turned to the camera's angle, however far away the
    // opponent was.
    m_vEdge2 = m_vEdge1 + normalize(m_vOtherHook - m_vEdge1) * LookAhead;
    m_owner.m_bRectangleMoved = true;
    FitHeight(HaloHeight(object));
    RepositionEdge();
    RaiseTop();
}

// --- The base

void CCombatMoveCamera::SetDefaultEdgesPosition(CGameObject* a, CGameObject* b) {
    // Each edge point lies 1 outside its fighter: for two that stand 3 apart, the edge points are
    // 5 apart.
    const Vector outward = normalize(HookOnGround(a) - HookOnGround(b));
    m_vEdge1 = HookOnGround(a) + outward;
    m_vEdge2 = HookOnGround(b) - outward;
    m_fHeight = std::max(HeightOf(a), HeightOf(b));
    m_owner.m_bRectangleMoved = true;
}

// The first edge point keeps behind the player, or just in front when the camera has no room behind.
void CCombatMoveCamera::MoveFirstEdge(CCreature& player) {
    constexpr float Behind = 0.5f, InFront = 0.4f;
    const bool pushedIn = m_owner.m_bPushedIn;
    const Vector hook = HookOnGround(&player), facing = player.GetOrientation();
    const Vector wanted = hook + (pushedIn ? facing * InFront : normalize(hook - m_vEdge2) * Behind);
    // A pushed-in camera keeps the edge point close to the player, except during a combat move,
    // when the body may go further before the edge follows.
    const bool tight = pushedIn && !CCameraCombat::IsPlayerDoingCombatMove(player.AsCPlayerCreature());
    const float tolerance = tight ? TightEdgeTolerance : EdgeTolerance;
    if (!IsBeyond(m_vEdge1, wanted, tolerance))
        return;
    m_vEdge1 = DraggedAfter(m_vEdge1, wanted, tolerance);
    m_owner.m_bRectangleMoved = true;
}

// The base runs across the line of sight, from the first edge point to where the second one appears.
void CCombatMoveCamera::RepositionEdge() {
    // The upper corners of this copy still have the last frame's height. Only the first and the
    // last corner are read from it.
    const Rectangle previous = m_vRect;
    m_bSide = m_owner.m_fAngle > 0;
    const Vector sight = CCameraCombat::Rotate2D(m_vEdge2 - m_vEdge1, m_owner.m_fAngle);
    Vector nearCorner = m_vEdge1, farCorner = m_vEdge2;
    // The far corner is the second edge point, shifted along the line of sight until it is level
    // with the first. Edge points 4 apart on level ground give a base of 4 at 90 degrees, of 2 at
    // 30 degrees and of 0 when the camera looks along them. Without a crossing it stays on the
    // second edge point.
    if (CCameraCombat::LineIntersect2D(m_vEdge2, sight, m_vEdge1, CCameraCombat::Rotate2D(sight, -90),
                                       farCorner))
        farCorner.z = GetCornerHeight(farCorner);
    const auto place = [&] {
        m_vRect[0] = m_vRect[1] = m_bSide ? nearCorner : farCorner;
        m_vRect[2] = m_vRect[3] = m_bSide ? farCorner : nearCorner;
    };
    // The goal goes into m_vRect first, because the choice of the rates compares it with the
    // previous rectangle. The second call stores the corners after their glide.
    place();
    if (m_owner.m_bReset) {
        m_bTargetsChanged = false;
        m_nTargetsChangedFrames = 0;
        return;
    }
    const Rates rates = GetRectangleUpdateSpeed(previous);
    // Each place in the array glides from its own old value. When m_bSide flips, the near corner
    // therefore starts where the far one was, and the rectangle doesn't turn over in one frame.
    const Vector nearBefore = m_bSide ? previous.front() : previous.back();
    const Vector farBefore = m_bSide ? previous.back() : previous.front();
    nearCorner = nearBefore + (nearCorner - nearBefore) * rates.nearRate;
    farCorner = farBefore + (farCorner - farBefore) * rates.farRate;
    place();
}

float CCombatMoveCamera::GetCornerHeight(const Vector& corner) const {
    constexpr float SameFloor = 1.5f;
    const CGameObject *first = m_owner.GetTarget1(), *second = m_owner.GetTarget2();
    const CPlayerCreature* player = m_owner.GetPlayerTarget();
    // Of two fighters the higher one counts, unless the player is leaping over the other.
    if (first && second && player)
        return player->GetStatus(Status::Evading, EvadingLengthways)
                   ? player->GetPosition().z
                   : std::max(first->GetPosition().z, second->GetPosition().z);
    const std::optional<float> ground = FindGroundUnder(corner);
    // Ground that is 1.5 or more above or below the first target belongs to another floor. The
    // corner then takes the height of the second edge point.
    return ground && first && std::abs(*ground - first->GetPosition().z) < SameFloor ? *ground : m_vEdge2.z;
}

CCombatMoveCamera::Rates CCombatMoveCamera::GetRectangleUpdateSpeed(const Rectangle& previous) {
    if (!m_owner.GetTarget1() || !m_owner.GetTarget2())
        return {FastRate, FastRate};
    Rates rates = m_bFollowPlayer     ? Rates{FastRate, SlowRate}
                  : m_bTargetsChanged ? GetRatesForNewTargets(previous)
                                      : GetRatesForPlayerState();
    // The corners of a short base go at one speed, so that different rates don't stretch or
    // squeeze it.
    if (magnitude(m_vRect.back() - m_vRect.front()) < 1)
        rates.farRate = rates.nearRate;
    return rates;
}

CCombatMoveCamera::Rates CCombatMoveCamera::GetRatesForNewTargets(const Rectangle& previous) {
    constexpr float Settled = 0.05f;
    const float way =
        std::max(magnitude(m_vRect.front() - previous.front()), magnitude(m_vRect.back() - previous.back()));
    // The slower rate lasts until both corners are within 0.05 of their goal or the frames run
    // out. A count of 2 gives two slow frames, and the third is fast and ends the state.
    m_bTargetsChanged = way > Settled && m_nTargetsChangedFrames >= 1;
    m_nTargetsChangedFrames = m_bTargetsChanged ? m_nTargetsChangedFrames - 1 : 0;
    const float rate = m_bTargetsChanged ? NewTargetRate : FastRate;
    return {Player()->GetStatus(Status::Evading) ? FastRate : rate, rate};
}

CCombatMoveCamera::Rates CCombatMoveCamera::GetRatesForPlayerState() const {
    CPlayerCreature* player = Player();
    // Comes before the test for a combat move, so that a lengthways evasion or a knock-back is
    // followed quickly even during one.
    if (player->GetStatus(Status::Evading, EvadingLengthways) || player->GetStatus(Status::KnockedBack))
        return {FastRate, FastRate};
    if (CCameraCombat::IsPlayerDoingCombatMove(player) &&
        (m_owner.m_bPushedIn || !player->GetStatus(Status::LastQueuedAnimation)))
        return {SlowRate, SlowRate};
    return {UsualRate, UsualRate};
}

// --- The height

bool CCombatMoveCamera::GetInStairs() const {
    constexpr float AlongTheLine = 45, Above = 0.1f, Below = -0.4f;
    const CGameObject *first = m_owner.GetTarget1(), *second = m_owner.GetTarget2();
    if (!first || !second || m_owner.m_fAngle >= AlongTheLine)
        return false;
    // How far the player stands above the other, whichever of the two comes first. The limits
    // differ: 0.3 above counts as stairs, 0.3 below doesn't.
    const float rise = (second->GetPosition().z - first->GetPosition().z) * (first == Player() ? -1 : 1);
    return rise > Above || rise < Below;
}

float CCombatMoveCamera::GetWantedHeight(CCreature& player) const {
    // Both targets must exist, which GetCameraRectangle checks before it chooses this framing.
    CGameObject *first = m_owner.GetTarget1(), *second = m_owner.GetTarget2();
    if (!first->AsCCreature() || !second->AsCCreature())
        return HaloHeight(&player);
    if (!BodyOf(first) || !BodyOf(second))
        return m_fHeight;
    if (m_owner.m_bPushedIn)
        return HaloHeight(&player);
    // The appearance's height decides who is the taller, but the rectangle gets the height of that
    // one's head in its present pose.
    return HaloHeight(HeightOf(first) > HeightOf(second) ? first : second);
}

float CCombatMoveCamera::LimitHeightForCloseCamera(CCreature& player, float wanted) const {
    constexpr float Close = 2, Drop = 0.5f, Clearance = 0.8f, StairClearance = 0.5f;
    const bool closeOrOnStairs =
        m_owner.m_fPlayerDistance <= Close || (m_fHeight - wanted > Drop && GetInStairs());
    if (!closeOrOnStairs || !(m_owner.m_bClipped || m_owner.m_bPushedIn) || m_owner.m_bAngleToBehavior)
        return wanted;
    const bool evades = player.GetStatus(Status::Evading);
    const float lowest = player.GetPersonalSpace() + Clearance +
                         (GetInStairs() && (evades || player.IsMoving()) ? StairClearance : 0);
    const bool thrown =
        evades || player.GetStatus(Status::ReactingToDamage) || player.GetStatus(Status::KnockedBack);
    // The result never lies above the present height, so this limit can't make the rectangle grow.
    // With a personal space of 0.5 and no stairs, `lowest` is 1.3: a wanted height of 1 becomes
    // 1.3 if the rectangle is 1.8 high, and 1.2 if it is 1.2 high. A player who is thrown about
    // gets the same even if more is wanted.
    return wanted < lowest || thrown ? std::min(m_fHeight, lowest) : wanted;
}

void CCombatMoveCamera::ApproachHeight(CCreature& player, float wanted, float deadBand) {
    constexpr float GroundClearance = 0.3f;
    const float difference = std::min(wanted, TallestRectangle) - m_fHeight;
    // Small differences are ignored, so that a head that bobs doesn't move the rectangle.
    if (std::abs(difference) <= deadBand)
        return;
    float step = std::clamp(difference, -LargestHeightStep, LargestHeightStep);
    // A camera that is pushed right up to the player has to come down at once.
    if (difference < 0 && m_owner.m_bPushedIn &&
        (m_owner.m_fPlayerDistance < 1 || player.GetStatus(Status::Evading, EvadingLengthways))) {
        // The second corner is still on the base here, so the height has to be added to find the
        // top.
        const float top = m_vRect[1].z + m_fHeight + difference;
        const std::optional<float> ground = FindGroundUnder(m_vRect[1]);
        step = ground && top < *ground + GroundClearance ? top - (*ground + GroundClearance) : difference;
    }
    // A difference of 1 raises the rectangle by 0.0375. A full step of -1 from the branch above
    // lowers it by 0.25.
    m_fHeight += step * HeightRate;
}

// For a single target the rectangle grows at once, and shrinks slowly.
void CCombatMoveCamera::FitHeight(float height) {
    // For a wanted height of 1.8, a rectangle of 2.5 loses 0.05 per frame until it is no higher
    // than 2.3. Between 1.8 and 2.3 it stays as it is.
    constexpr float Slack = 0.5f, ShrinkStep = 0.05f;
    if (height > m_fHeight)
        m_fHeight = height;
    else if (height < m_fHeight - Slack)
        m_fHeight -= ShrinkStep;
}

// Adds to the corners in place, so it may run only once after each RepositionEdge.
void CCombatMoveCamera::RaiseTop() {
    m_vRect[1].z += m_fHeight;
    m_vRect[2].z += m_fHeight;
}
