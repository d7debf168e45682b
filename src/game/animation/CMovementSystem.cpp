/*
 * Takes a CMoveData through one step and writes the outcome back to its object. A record that
 * checks its position only goes straight to the search for a reachable place. For the others the
 * object's own rules come first, then facing and velocity are turned and limited, the new position
 * is worked out, and the same search corrects it against walls. The search tests a line on the
 * area and slides the end of that line along the edges it meets. For the player it also compares
 * the step with the last slide, which the player object keeps from step to step, and stops a
 * movement that swings back and forth.
 */
#include "game/animation/CMovementSystem.h"

#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CMoveData.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CTargetingSystem.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"

#include <algorithm>

namespace {

// Counts the line tests. The end that the fifth pass computes is not tested any more, so at most
// four slides can lead to a place.
constexpr int MostSlides = 5;
// Added to the personal space, so that the new end lies a little beyond the distance at which the
// same edge would be met again.
constexpr float WallClearance = 0.01f;
// Short enough to test the starting point itself, yet not a line of zero length.
constexpr Vector StuckProbe{0.001f, 0, 0};
constexpr float SafeSearchRange = 1000;

// A player jitters when the movement turns by more than the first angle while the wish turns by no more than
// the second.
constexpr float ReversalAngle = DegToRad(135);
constexpr float SameWishAngle = DegToRad(90);
constexpr float ShortestMovement = 0.01f;

// In this area the body stays as it is during the second battle, which a script announces.
constexpr int SecondBattleArea = 58;

// The ground and the obstacles as one mover meets them.
class Terrain {
public:
    // Keeps references, so it must not outlive the record, and needs an area. Move turns away a
    // record without one.
    explicit Terrain(const CMoveData& move)
        : m_move(move)
        , m_area(*move.m_pArea) {}

    // The two switches exclude each other: driving ground for the player's mask, else the other
    // ground unless the mask is Blocking_None, where both are off.
    float HeightAt(const Vector& point) const {
        const int mask = m_move.GetNonBlockingMaterialMask();
        const bool driving = mask == Blocking_NoneWhileDriving;
        return m_area.ComputeHeight(point, !driving && mask != Blocking_None, driving);
    }

    // The point on the ground, or at the given height where there is none. That height also chooses among
    // floors.
    Vector OnGround(Vector point, float height) const {
        point.z = height;
        if (const float ground = HeightAt(point); ground != NoHeight)
            point.z = ground;
        return point;
    }

    Vector FindStart() const {
        Vector start = m_move.m_vPosition;
        start.z = HeightAt(start);
        Vector safe;
        // A mover with no ground beneath it starts its line from a safe place nearby instead, up
        // to SafeSearchRange away.
        if (start.z == NoHeight &&
            m_area.ComputeSafeLocation(start, SafeSearchRange, m_move.m_pPathInfo, 0, &safe))
            return safe;
        return start;
    }

    LineResult Test(const Vector& from, const Vector& to, CWalkHitInfo& hit) const {
        // The hit record carries input as well as the result, so the mask and the trigger switch
        // must be set after the reset and before the test.
        hit = {};
        hit.m_nBlockingMask = m_move.GetBlockingMaterialMask();
        hit.m_bTestTriggers = m_move.GetTestTriggers();
        return m_area.TestDirectLine(from, to, m_move.m_fPersonalSpace, m_move.m_fLineTestHeight, &hit,
                                     m_move.m_oidObject);
    }

    bool IsStuckAt(const Vector& point) const {
        CWalkHitInfo hit;
        return Test(point, point + StuckProbe, hit) != Line_Free;
    }

private:
    const CMoveData& m_move;
    const CArea& m_area;
};

// The place where a free line toward the target ends, after sliding along what is in the way.
std::optional<Vector> Slide(const CMoveData& move, const Vector& target, bool& slid) {
    // Gives no place when something other than an edge is in the way or the passes run out. The
    // flag is only ever set, never cleared, so the caller must pass it as false, and it can be
    // true although no place was found.
    const Terrain terrain(move);
    const float clearance = move.m_fPersonalSpace + WallClearance;
    Vector start = terrain.FindStart(), end = target;
    bool stuck = false;
    for (int pass = 0; pass < MostSlides; ++pass) {
        CWalkHitInfo hit;
        const LineResult result = terrain.Test(start, end, hit);
        // The height of the start picks the floor, so that on ground with several levels the end
        // stays on the mover's own.
        if (result == Line_Free)
            return terrain.OnGround(end, start.z);
        // The slide below needs an edge with a normal. Any other obstacle ends the search.
        if (hit.m_eKind != WalkHitKind::Edge)
            break;

        // Flattened, so that a slanting normal cannot push the end up or down. The height comes
        // from the ground afterwards.
        const Vector normal = normalize(Vector{hit.m_vNormal.x, hit.m_vNormal.y, 0});
        // Takes away the part of the way that leads through the edge. With the normal (-1, 0), a
        // hit at (5, 2) and the end at (6, 4), the dot product is -1 and the end becomes (5, 4).
        const Vector alongEdge = end - normal * dot(end - hit.m_vHitPoint, normal);
        // Asked once, for the original start. A start that touches an obstacle would block every
        // later line too, so it is moved clear of the edge on each pass. A free start stays where
        // it is.
        if (pass == 0)
            stuck = terrain.IsStuckAt(start);
        if (stuck)
            start = terrain.OnGround(hit.m_vHitPoint + normal * clearance, start.z);
        // Moves the end off the edge again. In the example above, a personal space of 0.5 gives a
        // clearance of 0.51 and the end (4.49, 4). After a corner the distance is just
        // WallClearance.
        end = terrain.OnGround(alongEdge + normal * (result == Line_Corner ? WallClearance : clearance),
                               start.z);
        slid = true;
    }
    return std::nullopt;
}

// Whether the movement has reversed since the last slide although the player still wants the same.
bool IsJittering(const CPlayerCreature& player, const Vector& movement, const Vector& wish) {
    bool undefined = false;
    // A turn of up to 135 degrees since the last slide is ordinary steering and ends the check.
    if (radiandifference(player.GetJitterPreviousMovement(), movement, &undefined, ShortestMovement) <=
        ReversalAngle)
        return false;
    const Vector along = normalize(movement);
    // Both wishes are reduced to their part along the movement, so they point either the same way
    // or opposite ways. For a movement along x, the wishes (0.2, 0.9) and (0.5, 0.8) become 0.2
    // and 0.5, a turn of 0: the player wants the same. With -0.5 the turn is 180, a real change of
    // mind.
    const float wishTurn = radiandifference(along * dot(wish, along),
                                            along * dot(player.GetJitterPreviousDesiredMovement(), along),
                                            &undefined, ShortestMovement);
    // An angle that cannot be measured does not count as jitter.
    return !undefined && wishTurn <= SameWishAngle;
}

// The player's facing is the camera's heading. The body turns from that to where the stick points.
Vector GetBodyFacing(const CMoveDataCreature& move) {
    constexpr float DeadZone = CMoveDataCreature::StickDeadZone;
    const Vector& stick = move.m_vStickInput;
    float yaw = Yaw(move.m_vDesiredOrientation);
    if (std::abs(stick.y) >= DeadZone) {
        // Takes stick.y as the cosine of the angle from straight ahead, which holds for a stick
        // direction of length 1. The clamp keeps a rounding error from making acos fail.
        const float offAhead = std::acos(std::clamp(stick.y, -1.0f, 1.0f)) * DegreesPerRadian;
        // Yaw grows counterclockwise, so a stick to the right lowers it: (0.71, 0.71) turns the
        // body about 45 degrees to the right. Straight back, (0, -1), turns it by 180 in combat,
        // while outside combat the body keeps the heading and walks backwards.
        if (stick.x >= DeadZone)
            yaw -= offAhead;
        else if (stick.x <= -DeadZone || move.m_pCreature->IsInCombatMode())
            yaw += offAhead;
    }
    return YawPitchRoll(yaw, Pitch(move.m_vDesiredOrientation), 0) * yaxis;
}

void TurnPlayersBody(const CMoveDataCreature& move) {
    CPlayerCreature* player = move.GetPlayer();
    if (!player || !player->m_pAnimBase || IsCutsceneRunning())
        return;
    const bool inSecondBattle =
        Campaign()->GetActiveAreaNumber() == SecondBattleArea && App().m_nIsInPOPBattle2;
    // Here the body must not follow the stick. In side view areas CMoveDataCreature::AdjustByStick
    // relies on that when it keeps steps aside and back.
    if (move.m_nMoveMode == CMoveData::Mode::Combat &&
        !player->m_TargetingSystem->GetMainCombatTarget().IsValid() && (IsInSideViewArea() || inSecondBattle))
        return;
    player->m_pAnimBase->SetOrientation(GetBodyFacing(move));
}

} // namespace

bool CMovementSystem::Move(CMoveData& move) {
    if (!move.m_pArea)
        return false;
    // Validity is not asked for here. Facing and velocity are passed on unchanged, and the result
    // tells whether a place was found.
    if (move.CheckPositionOnly()) {
        bool reached;
        const Vector position = FindClosestPosition(move, move.m_vTargetPosition, reached);
        move.ApplyNewValuesToObject(position, move.m_vOrientation, move.m_vVelocity);
        return reached;
    }
    return (move.m_bValid || move.m_nMoveFlags & MoveFlag::EvenIfInvalid) && MoveExplore(move);
}

bool CMovementSystem::MoveExplore(CMoveData& move) {
    // Counts as a success although the object has not moved: its turn animation has taken the
    // step.
    if (move.UseOwnRules())
        return true;
    // Looks redundant, but the call is virtual. It lets a creature note that it stands, which
    // resets the player's combat direction and run countdown even if the caller never set a
    // velocity.
    if (move.m_vDesiredVelocity == Vector{})
        move.SetDesiredVelocity({});

    const Vector orientation = ModifyOrientation(move), start = move.m_vPosition;
    Vector velocity = ModifyVelocity(move), position = start;
    // Compares speeds, so slowing down and stopping take effect at once, as does a small gain.
    // With speed 2, acceleration 4 and a step of 0.1, a wish of 5 is met immediately and moves
    // 0.5. A wish of 7 is too far off: without RK4 the speed becomes 2.4 and the way 0.24.
    if (magnitude(move.m_vDesiredVelocity) - magnitude(move.m_vVelocity) <= move.m_fAcceleration)
        position += velocity * move.m_fTimeStep;
    else
        GetResultingPositionAndVelocity(move, normalize(velocity) * move.m_fAcceleration, move.m_vVelocity,
                                        &position, &velocity);

    bool reached = true;
    // Without a change of position there is nothing to search, and the player's memory of the last
    // slide stays as it is.
    if (position != start)
        position = FindClosestPosition(move, position, reached);
    // Passes on the speed really achieved, not the wished one, so a creature stopped by a wall
    // gets 0 and is treated as standing. The time step must not be 0.
    move.ApplyNewValuesToObject(position, orientation, (position - start) / move.m_fTimeStep);
    // Comes last, so the direction of this step was measured against the body's facing before this
    // turn.
    if (const CMoveDataCreature* creatureMove = move.IsCMoveDataCreature())
        TurnPlayersBody(*creatureMove);
    return reached;
}

Vector CMovementSystem::FindClosestPosition(CMoveData& move, const Vector& target, bool& reached) {
    reached = true;
    // Returns before the status and the jitter memory are touched, and takes the target's height
    // as given.
    if (move.m_nMoveFlags & MoveFlag::IgnoreWalkmesh)
        return target;

    bool slid = false;
    const std::optional<Vector> end = Slide(move, target, slid);
    if (CCreature* creature = FindCreature(move.m_oidObject))
        creature->SetStatus(Status::SearchingClosestPosition, slid);

    reached = end.has_value();
    if (CPlayerCreature* player = move.GetPlayer()) {
        const Vector movement = end.value_or(move.m_vPosition) - move.m_vPosition,
                     wish = target - move.m_vPosition;
        if (reached && player->ShouldPreventJitter() && IsJittering(*player, movement, wish)) {
            // Keeps the remembered slide and only raises the count, so that the next step is
            // compared with the same movement again. The refused step leaves the player where he
            // is.
            player->SetJittering(player->GetJitterPreviousMovement(),
                                 player->GetJitterPreviousDesiredMovement(),
                                 player->GetJitterFrameCount() + 1);
            reached = false;
        } else if (reached && slid) {
            // A slide becomes the new reference. A free step or a blocked one clears it below, so
            // only movements along obstacles are compared.
            player->SetJittering(movement, wish, 0);
        } else {
            player->ClearJittering();
        }
    }
    return reached ? *end : move.m_vPosition;
}

Vector CMovementSystem::ModifyOrientation(const CMoveData& move) {
    if (move.m_nMoveFlags & MoveFlag::NoSpinLimit || move.m_vOrientation == move.m_vDesiredOrientation)
        return move.m_vDesiredOrientation;
    // The rate is per second: 360 degrees with a step of 0.05 seconds allow 18 degrees.
    return ApplySpinRate(move.m_vOrientation, move.m_vDesiredOrientation,
                         move.m_fSpinRate * move.m_fTimeStep);
}

Vector CMovementSystem::ModifyVelocity(const CMoveData& move) {
    Vector velocity = move.m_vDesiredVelocity;
    // A zero vector has no heading to turn from or to, so starting and stopping are not held back
    // by the spin rate.
    if (move.m_vVelocity != Vector{} && velocity != Vector{} && !(move.m_nMoveFlags & MoveFlag::NoSpinLimit))
        velocity = ApplySpinRate(move.m_vVelocity, velocity, move.m_fSpinRate * move.m_fTimeStep);
    return magnitude(velocity) > move.m_fMaxMoveSpeed ? normalize(velocity) * move.m_fMaxMoveSpeed : velocity;
}

void CMovementSystem::GetResultingPositionAndVelocity(const CMoveData& move, const Vector& acceleration,
                                                      const Vector& velocity, Vector* position,
                                                      Vector* newVelocity) {
    if (move.m_bUseRK4) {
        ApplyAcceleration_RK4(acceleration, position, newVelocity, move.m_fTimeStep);
        return;
    }
    *newVelocity = velocity + acceleration * move.m_fTimeStep;
    *position += *newVelocity * move.m_fTimeStep;
}

void CMovementSystem::ApplyAcceleration_RK4(const Vector& acceleration, Vector* position, Vector* velocity,
                                            float step) {
    const Vector gain = acceleration * step;
    const Vector k1 = *velocity * step, k2 = k1 * 0.5f + gain, k3 = gain + k2 * 0.5f, k4 = gain + k3;
    *position += k1 / 6 + k2 / 3 + k3 / 3 + k4 / 6;
    *velocity += gain;
}

Vector CMovementSystem::ApplySpinRate(const Vector& from, const Vector& to, float maxDegrees) {
    // A turn within the limit returns the target as it is, length included. A limited one returns
    // a vector of length 1.
    if (maxDegrees >= GetDegreesBetweenVectors(from, to))
        return to;
    // Positive degrees turn counterclockwise about z. Exactly opposite vectors have a cross_z of 0
    // and turn that way too.
    const float degrees = cross_z(from, to) < 0 ? -maxDegrees : maxDegrees;
    return normalize(Quaternion(zaxis, DegToRad(degrees)) * from);
}

float CMovementSystem::GetDegreesBetweenVectors(const Vector& a, const Vector& b) {
    // Rounding can lift the dot product of two unit vectors just above 1, where acos has no
    // result, hence the clamp. The angle lies between 0 and 180 and has no side; callers take that
    // from cross_z.
    return std::acos(std::clamp(dot(normalize(a), normalize(b)), -1.0f, 1.0f)) * DegreesPerRadian;
}
