/*
 * Runs a creature's queued orders to approach, keep away, turn, stroll and follow, one short step
 * per call. A handler that needs more time pushes its own action to the front of the AI queue with
 * updated parameters, then pushes the wait and move that must run before it, so the last one
 * pushed runs first. It then reports completion, and the new copy carries the order on. Turning
 * works differently: it stays in progress and keeps its state in its own node. Progress such as
 * remaining tries or halved distances therefore lives in the node parameters, whose order must
 * match the enum in each handler.
 */
#include "core/base/CExoBase.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"
#include "game/world/paths/CPathEngine.h"

#include <algorithm>

namespace {

constexpr int32_t NoAnimation = -1;

// Null for an object that isn't there, or that stands nowhere.
CGameObject* FindPlaced(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object && object->GetCGameObject_Positional() ? object : nullptr;
}

// Whatever was pushed to the front before this call runs only once the wait is over.
void WaitNext(CCreature& creature, uint16_t group, float seconds) {
    creature.m_pAI->AddActionToFront(ActionId::Wait, group, seconds, CGameObject_AI::NoSignalLimit);
}

// The caller has queued its own check, which runs again after these.
void StepAway(CCreature& creature, uint16_t group, const Vector& from, float distance, int32_t mode,
              int32_t animation) {
    // A refuge at the very distance would never count as far enough.
    constexpr float Margin = 0.1f;
    // For a distance of 5 this asks for a refuge 5.1 away, because the callers accept only
    // distances strictly greater than 5.
    const Vector position = creature.GetPosition();
    const Vector refuge = creature.GetArea()->ComputeAwayVector(creature.GetId(), position, from,
                                                                distance + Margin, creature.m_fPersonalSpace);
    // With no better place to go, only the wait is queued, and the caller's check then tries
    // again.
    if (refuge != position)
        creature.AddMoveToPointActionToFront(group, refuge, {}, static_cast<MoveMode>(mode), 0, 0, animation);
    creature.AddPathfindingWaitActionToFront(group);
}

// Only the newest order to keep away from an object holds.
void CancelOrdersToAvoid(CGameObject_AI& ai, CObjectId object) {
    // The group ids are collected first so that nothing is cancelled while the loop is still
    // walking the queue.
    std::vector<uint16_t> groups;
    for (const CAIActionNode& queued : ai.GetActions()) {
        if (queued.m_nActionId == ActionId::CheckMoveAwayFromObject && queued.GetObjectID(0) == object)
            groups.push_back(queued.m_nGroupId);
    }
    for (const uint16_t group : groups)
        ai.CancelAction(group);
}

void ForceAnimation(const CCreature& creature) {
    if (Gob* body = creature.GetBodyModel())
        body->ForceSingleFrameAnimate();
}

// `firstFrame` is the index of the node's parameter that tells whether the turn has still to begin.
ActionResult TurnTo(CCreature& creature, const Vector& point, TurnDirection turn, CAIActionNode& node,
                    int firstFrame) {
    // A way this short gives no usable direction, so the creature counts as facing the point
    // already. Height is left out, since only the heading matters.
    constexpr float ShortestWay = 0.0001f;
    const Vector way{point.x - creature.GetPosition().x, point.y - creature.GetPosition().y, 0};
    if (magnitude(way) < ShortestWay)
        return ACTION_COMPLETE;
    // The first call starts the turn and clears the flag in the node, and later calls only wait
    // for the turning status to end. A node queued with zero here would never start a turn.
    if (node.GetInteger(firstFrame) != 0) {
        if (creature.SetOrientation(way, false, turn, CCreature::SmallTurn))
            ForceAnimation(creature);
        node.SetInteger(firstFrame, 0);
        // A creature without a model has no updates that would end the turn.
        return creature.GetBodyModel() ? ACTION_IN_PROGRESS : ACTION_COMPLETE;
    }
    if (!creature.GetStatus(Status::Turning))
        return ACTION_COMPLETE;
    if (creature.m_nTurnAnimation != AnimationId::None)
        ForceAnimation(creature);
    return ACTION_IN_PROGRESS;
}

// A point in the square around the centre, or as far towards it as the creature can go straight.
std::optional<Vector> DrawStroll(CCreature& creature, const CArea& area, const Vector& centre, int radius) {
    // Offsets are whole units, drawn separately for x and y. With a radius of 10, a draw from 0 to
    // 20 becomes -10 to 10.
    constexpr float Shortening = 0.75f, ShortestStroll = 0.5f;
    const auto draw = [&] {
        return static_cast<float>(static_cast<int>(g_pExoBase->Random(2 * radius + 1)) - radius);
    };
    const Vector position = creature.GetPosition();
    Vector goal = centre;
    goal.x += draw();
    goal.y += draw();
    // Each failed try pulls the goal a quarter of the way back: 8 units away, then 6, then 4.5,
    // until less than 0.5 is left. The first goal is tested however near it is. An infinite goal
    // would never shrink, hence the finiteness test.
    do {
        if (const float height = area.ComputeHeight(goal); height != NoHeight) {
            goal.z = height;
            if (area.GetPathEngine().IsLineWalkable(position, goal, &creature.GetPathInfo(), false))
                return goal;
        }
        goal = position + (goal - position) * Shortening;
    } while (std::isfinite(magnitude(goal)) && magnitude(goal - position) >= ShortestStroll);
    return std::nullopt;
}

// Both follow actions share this parameter order, so either node can be copied into the other
// action.
enum FollowParameter { Leader, FollowMode, FollowDistance, FollowCarried };

// The distance is copied as it was asked, so a zero stays zero and gets its default anew in each
// round.
void QueueFollowAction(CCreature& creature, ActionId action, const CAIActionNode& node) {
    creature.m_pAI->AddActionToFront(action, NewActionGroup, node.GetObjectID(Leader),
                                     node.GetInteger(FollowMode), node.GetFloat(FollowDistance),
                                     node.GetInteger(FollowCarried));
}

} // namespace

// Completes once the object is in use range. Otherwise it queues a wait, a move and a further
// check with one try less, all in the same group.
ActionResult CCreature::AIActionCheckMoveToObjectRadius(CAIActionNode& node) {
    enum { Object, Mode, Approach, UseDistance, Carried, Ignored, Tries, Animation };
    constexpr int32_t UsualTries = 5;
    constexpr float ShortestDistance = 0.5f;

    const CObjectId id = node.GetObjectID(Object);
    Vector usePoint{};
    float ownUseDistance = 0;
    if (IsDeadOrDying() || !GetArea() || !GetUseRange(id, usePoint, ownUseDistance))
        return ACTION_FAILED;
    float approach = node.GetFloat(Approach), useDistance = node.GetFloat(UseDistance);
    // Only the excess over the creature's own use distance is passed: 3 asked with 2 of its own
    // gives 1.
    bool arrived = GetIsInUseRange(id, useDistance - ownUseDistance);
    if (const CCreature* other = FindCreature(id)) {
        // Halved distances are carried into the next check, so this also ends a blocked approach:
        // 2 becomes 1, 0.5, then 0.25, which fails here.
        if (approach < ShortestDistance || useDistance < ShortestDistance)
            return ACTION_FAILED;
        // Coming nearer gets the creature round whatever stands between the two.
        if (!HasLineOfSightTo(other->GetPosition())) {
            approach /= 2;
            useDistance /= 2;
            arrived = false;
        }
    }
    if (arrived)
        return ACTION_COMPLETE;

    // A node without a count starts at 5, which allows five moves. The sixth check cancels the
    // whole group, including anything else queued in it. Arrival is tested earlier, so a
    // successful last move still counts.
    const int32_t tries = node.GetInteger(Tries, UsualTries);
    if (tries <= 0) {
        m_pAI->CancelAction(node.m_nGroupId);
        return ACTION_FAILED;
    }
    // A creature that takes no move orders completes without a new check, which ends the approach.
    if (TakesMoveOrders()) {
        const int32_t mode = node.GetInteger(Mode), animation = node.GetInteger(Animation, NoAnimation);
        m_pAI->AddActionToFront(node.m_nActionId, node.m_nGroupId, id, mode, approach, useDistance,
                                node.GetInteger(Carried), node.GetInteger(Ignored), tries - 1, animation);
        AddMoveToPointActionToFront(node.m_nGroupId, usePoint, id, static_cast<MoveMode>(mode), approach, 0,
                                    animation);
        AddPathfindingWaitActionToFront(node.m_nGroupId);
    }
    return ACTION_COMPLETE;
}

// Has no limit on tries: it repeats until the creature is farther away than the distance, or until
// it dies or has no area.
ActionResult CCreature::AIActionCheckMoveAwayFromLocation(CAIActionNode& node) {
    // The point fills parameters 0 to 2, so the mode comes at 3.
    enum { Point = 0, Mode = 3, Distance, Carried, Animation };
    if (IsDeadOrDying() || !GetArea())
        return ACTION_FAILED;
    const Vector point = node.GetVector(Point);
    const float distance = node.GetFloat(Distance);
    if (magnitude(GetPosition() - point) > distance)
        return ACTION_COMPLETE;

    const int32_t mode = node.GetInteger(Mode), animation = node.GetInteger(Animation, NoAnimation);
    // The check must be pushed before the step away, or it would run ahead of the move it is meant
    // to judge.
    m_pAI->AddActionToFront(node.m_nActionId, node.m_nGroupId, point, mode, distance,
                            node.GetInteger(Carried), animation);
    StepAway(*this, node.m_nGroupId, point, distance, mode, animation);
    return ACTION_COMPLETE;
}

ActionResult CCreature::AIActionCheckMoveAwayFromObject(CAIActionNode& node) {
    enum { Object, Mode, Distance, Tries, Animation };
    const CGameObject* object = FindPlaced(node.GetObjectID(Object));
    if (IsDeadOrDying() || !object)
        return ACTION_FAILED;
    // This has to come before the new check is queued further down, which would otherwise be
    // cancelled too.
    CancelOrdersToAvoid(*m_pAI, object->GetId());
    const float distance = node.GetFloat(Distance);
    const int32_t tries = node.GetInteger(Tries);
    // Being in another area counts as far enough. Running out of tries also completes, whereas the
    // approach to an object fails.
    if (!GetArea() || object->GetArea() != GetArea() ||
        magnitude(GetPosition() - object->GetPosition()) > distance || tries <= 0)
        return ACTION_COMPLETE;

    const int32_t mode = node.GetInteger(Mode), animation = node.GetInteger(Animation, NoAnimation);
    m_pAI->AddActionToFront(node.m_nActionId, node.m_nGroupId, object->GetId(), mode, distance, tries - 1,
                            animation);
    // The object's position is read anew in each round, so the refuge takes account of an object
    // that moves.
    StepAway(*this, node.m_nGroupId, object->GetPosition(), distance, mode, animation);
    return ACTION_COMPLETE;
}

// The turn aims at where the object stood on the first call; later calls do not aim again if it
// moves.
ActionResult CCreature::AIActionSetFacing(CAIActionNode& node) {
    enum { Object, Turn, FirstFrame };
    const CGameObject* object = FindPlaced(node.GetObjectID(Object));
    if (IsDeadOrDying() || !object || object->GetArea() != GetArea())
        return ACTION_FAILED;
    return TurnTo(*this, object->GetPosition(), static_cast<TurnDirection>(node.GetInteger(Turn)), node,
                  FirstFrame);
}

// Unlike facing an object, this needs no area, and it always turns the shortest way.
ActionResult CCreature::AIActionChangeFacingPoint(CAIActionNode& node) {
    enum { Point = 0, FirstFrame = 3 };
    if (IsDeadOrDying())
        return ACTION_FAILED;
    return TurnTo(*this, node.GetVector(Point), TurnDirection::Shortest, node, FirstFrame);
}

ActionResult CCreature::AIActionRandomWalk(CAIActionNode& node) {
    enum { Centre = 0, Area = 3, Radius };
    constexpr float RestSeconds = 3, SleepSeconds = 15;
    constexpr int LargestRadius = 10'000;

    CGameObject* object = FindObject(node.GetObjectID(Area));
    const CArea* area = object ? object->AsCArea() : nullptr;
    if (!area)
        return ACTION_FAILED;
    const Vector centre = node.GetVector(Centre);
    // A negative radius becomes 0, which makes the centre itself the goal. The upper limit keeps
    // the doubled radius in the draw small.
    const int32_t radius = std::clamp(node.GetInteger(Radius), 0, LargestRadius);
    const bool asleep = m_pAI->m_nAILevel < 0;

    // Clearing has to precede the pushes below. Afterwards the queue runs the stroll, the rest and
    // then this action again.
    m_pAI->ClearAllActions();
    m_pAI->AddActionToFront(node.m_nActionId, node.m_nGroupId, centre, area->GetId(), radius);
    WaitNext(*this, node.m_nGroupId, asleep ? SleepSeconds : RestSeconds);
    // A creature with a negative AI level only waits, for 15 seconds instead of 3. One that finds
    // no goal rests and draws again next time.
    if (const std::optional<Vector> goal = asleep ? std::nullopt : DrawStroll(*this, *area, centre, radius))
        AddMoveToPointActionToFront(node.m_nGroupId, *goal);
    return ACTION_COMPLETE;
}

// One round runs a move, a radius check, a one-second rest and then this action again. It ends
// without a successor when the leader is gone or the creature takes no move orders.
ActionResult CCreature::AIActionFollowCreature(CAIActionNode& node) {
    // Nobody comes nearer to another than both bodies allow, and who never arrives jumps at last.
    constexpr float UsualDistance = 2;
    constexpr float RestSeconds = 1, SecondsUntilJump = 15;
    constexpr int32_t Carried = 1;
    const CCreature* leader = FindCreature(node.GetObjectID(Leader));
    if (!leader)
        return ACTION_FAILED;
    if (!TakesMoveOrders())
        return ACTION_COMPLETE;

    // These run in the opposite order. Each round has a group of its own, which its forced move looks for.
    const int32_t mode = node.GetInteger(FollowMode);
    const float asked = node.GetFloat(FollowDistance);
    const float distance = asked > 0 ? asked : UsualDistance;
    // This must be pushed first, as it opens the new group that the three pushes below join. If
    // the radius check runs out of tries, it cancels that group and so this next round as well.
    QueueFollowAction(*this, ActionId::FollowCreature, node);
    WaitNext(*this, LastActionGroup, RestSeconds);
    m_pAI->AddActionToFront(ActionId::CheckMoveToObjectRadius, LastActionGroup, leader->GetId(), mode,
                            distance, distance, Carried);
    AddMoveToPointActionToFront(LastActionGroup, leader->GetPosition(), leader->GetId(),
                                static_cast<MoveMode>(mode), distance, SecondsUntilJump);
    return ACTION_COMPLETE;
}

// Keeps a copy of itself behind the follow action, which runs first. As each follow round queues
// the next one in front, this copy is reached only when following has stopped, and it then starts
// it again.
ActionResult CCreature::AIActionCheckFollowCreature(CAIActionNode& node) {
    // Without a leader, the two actions would queue each other for ever.
    if (!FindCreature(node.GetObjectID(Leader)) || !TakesMoveOrders())
        return ACTION_COMPLETE;
    QueueFollowAction(*this, ActionId::CheckFollowCreature, node);
    QueueFollowAction(*this, ActionId::FollowCreature, node);
    return ACTION_COMPLETE;
}
