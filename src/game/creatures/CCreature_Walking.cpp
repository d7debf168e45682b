/*
 * Moves a creature along its path, one frame at a time, and answers whether a point is free to
 * stand on and whether an object is near enough to use. WalkUpdateLocation turns gait and frame
 * time into a step, then heads for the front node of m_cPathInfo, or for the final point once no
 * nodes are left. Both kinds of step check the ground ahead, then turn the creature, and move it
 * only when it faces the way. A result other than ACTION_IN_PROGRESS ends the walk and clears the
 * path.
 */
#include "core/base/CExoDebug.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/creatures/Surroundings.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/CRules.h"
#include "game/world/paths/CGrid.h"
#include "game/world/paths/CPathEngine.h"
#include "game/world/triggers/CTrigger.h"

#include <algorithm>

namespace {

// Two creatures may come this much closer than their personal spaces say, as a squared distance.
constexpr float AllowedOverlap = 0.2f;

// Stands in for the personal space when the target is a creature; the margin for triggers is added
// to it instead.
constexpr float CreatureUseDistance = 1.5f;
constexpr float TriggerUseMargin = 0.5f;

// The animation now playing picks one of the appearance's four speeds and scales it, so a change
// of animation changes the pace. Without an appearance the speed is 0.
float SpeedOfGait(CCreature& creature) {
    const CCreatureAppearance* appearance = creature.m_pAppearance.get();
    if (!appearance)
        return 0;
    const CAnimationContainer& animations = g_pRules->m_animations;
    const AnimationId gait = creature.m_cAnimationController->m_nCurrentAnimation;
    const float factor = animations.GetMoveSpeedFactor(gait, &creature);
    switch (animations.GetPriorityType(gait, &creature)) {
    case GaitPriority::Sneaking:
    case GaitPriority::OtherSneaking:
        return appearance->m_fDriveAnimSneak * factor;
    case GaitPriority::Jogging:
    case GaitPriority::OtherJogging:
        return appearance->m_fDriveAnimJog * factor;
    case GaitPriority::Running:
    case GaitPriority::OtherRunning:
        return appearance->m_fDriveAnimRun * factor;
    default:
        return appearance->m_fDriveAnimWalk * factor;
    }
}

uint8_t CostAt(const CGrid& grid, const Vector& point) {
    return grid.GetCost(grid.GetCellAtPoint(point.x, point.y));
}

Vector CentreOfNode(const CCreature& walker, const CArea& area, int cell) {
    Vector centre = area.GetGrid().GetCenterOfCell(cell);
    // The ground is looked up from a point above the cell. If none is found, the walker's height
    // is used, and if that is NoHeight too, the player's.
    centre.z = area.ComputeHeight(area.GetGrid().GetPointAboveCell(cell));
    if (centre.z == NoHeight)
        centre.z = walker.GetPosition().z;
    if (centre.z == NoHeight && Player())
        centre.z = Player()->GetPosition().z;
    return centre;
}

bool MayStepTo(const CCreature& walker, const CGrid& grid, const Vector& point, const Vector& direction) {
    // While the player stands in a blocked cell, no cell stops anybody.
    const CPlayerCreature* player = Player();
    // This skips the test against other creatures as well as the cell costs.
    if (!walker.CheckHexGrid() || (player && CostAt(grid, player->GetPosition()) >= Cost_Blocked))
        return true;
    // A path may graze the corner of a blocked cell.
    uint8_t cost = CostAt(grid, point);
    // The second look is one cell further along the way. The cost stops the step only if that cell
    // is blocked too.
    if (cost >= Cost_Blocked)
        cost = CostAt(grid, point + direction * grid.GetCellSize());
    return cost < Cost_Blocked && walker.SafePoint(point, true);
}

// True once the creature faces the way.
bool TurnToWalk(CCreature& walker, const Vector& direction) {
    if (walker.m_cPathInfo.m_bNoTurn)
        return true;
    // The walk takes over the facing, so a lock on an object is released before the turn.
    if (walker.m_pAI->m_oidLockOrientationToObject.IsValid())
        walker.m_pAI->SetLockOrientationToObject({});
    // While this is false the callers return before moving, so the creature turns on the spot.
    if (walker.SetOrientation(direction, false, TurnDirection::Shortest, CCreature::SmallTurn))
        return true;
    if (Gob* body = walker.GetBodyModel())
        body->ForceSingleFrameAnimate();
    return false;
}

// Only logs; the path stays as it is.
void WarnOfPlayerAtPivot(const CCreature& walker, const Vector& pivot) {
    const CPlayerCreature* player = Player();
    if (!player || walker.IsPlayer())
        return;
    const ActionId action = player->m_pAI->GetCurrentActionId();
    if (magnitude(pivot - player->GetPosition()) <= player->m_fPersonalSpace &&
        action != ActionId::MoveToPoint && action != ActionId::JumpToObject)
        CExoDebug::Warning(__LINE__, __FILE__,
                           "Pivot point on NPC path is within stationary PC's personal space");
}

// Runs after the move, so the way is cleared from the creature's new position to the next node.
// When the last node goes, the following update heads for the final point.
void PassNode(CCreature& walker, CArea& area) {
    std::deque<int>& nodes = walker.m_cPathInfo.m_lstNodes;
    nodes.pop_front();
    if (nodes.empty())
        return;
    const Vector next = CentreOfNode(walker, area, nodes.front());
    WarnOfPlayerAtPivot(walker, next);
    if (!walker.HasFlag(GameObjectFlag::NoCollision))
        area.ClearCreaturesFromPath(&walker, walker.GetPosition(), next, walker.m_fPersonalSpace);
}

// The failure makes WalkUpdateLocation forget the path.
ActionResult Stumble(CCreature& walker) {
    walker.SetPauseAnimation();
    return ACTION_FAILED;
}

ActionResult StepToNode(CCreature& walker, CArea& area, float step) {
    const CGrid& grid = area.GetGrid();
    const int node = walker.m_cPathInfo.m_lstNodes.front();
    const Vector position = walker.GetPosition(), centre = CentreOfNode(walker, area, node);
    const Vector direction = normalize(centre - position);
    Vector next = position + direction * step;
    if (!MayStepTo(walker, grid, next, direction))
        return Stumble(walker);
    if (!TurnToWalk(walker, direction))
        return ACTION_IN_PROGRESS;

    // This looks at the position before the move, so a node is dropped in an update after the one
    // that entered its cell. A step that would leave the cell lands on its centre instead, which
    // keeps the creature from cutting past the pivot.
    const bool reached = grid.CellContainsPoint(node, position.x, position.y);
    if (reached && !grid.CellContainsPoint(node, next.x, next.y))
        next = centre;
    if (!walker.SetPosition(next))
        return Stumble(walker);
    // SetPosition ran since the front node was read, so the list is checked again: pop_front on an
    // empty deque is undefined.
    if (reached && !walker.m_cPathInfo.m_lstNodes.empty())
        PassNode(walker, area);
    return ACTION_IN_PROGRESS;
}

ActionResult StepToFinalPoint(CCreature& walker, const CArea& area, float step) {
    const CPathInfo& path = walker.m_cPathInfo;
    const Vector way = path.m_vFinalPoint - walker.GetPosition();
    // Heights don't count: the ground decides them, and no step could make up a difference.
    if (way.x * way.x + way.y * way.y <= path.m_fArrivalDistanceSquared) {
        // A creature that is knocked back keeps its present animation.
        if (!walker.GetStatus(Status::KnockedBack))
            walker.SetPauseAnimation();
        return ACTION_COMPLETE;
    }
    const Vector direction = normalize(way);
    // Prevents overshooting: with 0.06 left and a step of 0.1 the creature lands on the final
    // point itself, and the next update finds it arrived.
    const bool arrives = std::hypot(way.x, way.y) <= step;
    const Vector next = arrives ? path.m_vFinalPoint : walker.GetPosition() + direction * step;
    if (!MayStepTo(walker, area.GetGrid(), next, direction))
        return Stumble(walker);
    if (!TurnToWalk(walker, direction))
        return ACTION_IN_PROGRESS;
    // A refused move ends the walk as complete here, while on the way to a node it fails.
    return walker.SetPosition(next) ? ACTION_IN_PROGRESS : ACTION_COMPLETE;
}

bool StandsInTheWay(const CCreature& other, const Vector& point, float space, bool countMovers) {
    if (!other.IsActive() || other.GetDead() || other.HasFlag(GameObjectFlag::NoCollision))
        return false;
    // Two spaces of 0.5 give a reach of 1, and 1 - 0.2 = 0.8, so the other blocks within about
    // 0.89. If the spaces add up to less than about 0.45, the limit is negative and nothing
    // blocks.
    const float reach = space + other.m_fPersonalSpace;
    if (magnitudesqr(other.GetPosition() - point) > reach * reach - AllowedOverlap)
        return false;
    const ActionId action = other.m_pAI->GetCurrentActionId();
    // Without countMovers, a creature that is walking or jumping to a point is let through.
    return countMovers || (action != ActionId::MoveToPoint && action != ActionId::JumpToPoint);
}

} // namespace

CPathInfo& CCreature::GetPathInfo() {
    // The walker's data is a snapshot, renewed by each call; it goes stale once the creature
    // moves.
    m_cPathInfo.m_walker = {GetId(), GetPosition(), m_fPersonalSpace};
    return m_cPathInfo;
}

void CCreature::ForgetPath() {
    // The creature costs belong to the area's path engine, so they are reset only if there is an
    // area. The path itself is cleared either way.
    if (const CArea* area = ActiveArea())
        area->GetPathEngine().ResetCreatureCosts();
    CPathEngine::ClearPathInfo(&m_cPathInfo);
}

ActionResult CCreature::WalkUpdateLocation() {
    // An override of 0 means none, and the gait decides.
    m_fWalkSpeed = m_cPathInfo.m_fSpeedOverride != 0 ? m_cPathInfo.m_fSpeedOverride : SpeedOfGait(*this);
    // A speed of 3 in a frame of 1/30 s with a time factor of 1 gives a step of 0.1.
    const float step = m_fWalkSpeed * SecondsOfStep() * m_fTimeFactor;

    // Stays a failure when no area is active.
    ActionResult result = ACTION_FAILED;
    if (CArea* area = ActiveArea())
        result = m_cPathInfo.m_lstNodes.empty() ? StepToFinalPoint(*this, *area, step)
                                                : StepToNode(*this, *area, step);
    if (result != ACTION_IN_PROGRESS)
        ForgetPath();
    return result;
}

bool CCreature::CheckHexGrid() const {
    // False only in a cutscene, and only for a creature whose m_bHexGrid is off.
    return m_bHexGrid || !IsCutsceneRunning();
}

bool CCreature::SafePoint(const Vector& point, bool countMovers, CObjectId ignore) const {
    const CArea* area = ActiveArea();
    const int room = area ? area->GetRoomIndex(point) : NoRoom;
    // A point outside every room is refused, whoever stands near it.
    if (room == NoRoom)
        return false;
    const auto blocks = [&](const CCreature* other) {
        return other && other != this && other->GetId() != ignore &&
               StandsInTheWay(*other, point, m_fPersonalSpace, countMovers);
    };
    // The player counts whatever room he is in, other creatures only in the room of the point.
    return !blocks(Player()) &&
           std::ranges::none_of(Objects().GetAll(ObjectType::Creature), [&](CGameObject* other) {
               return other->m_nRoom == room && blocks(other->AsCCreature());
           });
}

bool CCreature::GetUseRange(CObjectId id, Vector& point, float& distance) const {
    CGameObject* object = FindObject(id);
    // On failure neither output has been written.
    if (!object || !object->GetArea() || !object->GetCGameObject_Positional())
        return false;
    point = object->GetPosition();
    distance = m_fPersonalSpace;
    if (object->AsCCreature()) {
        distance = CreatureUseDistance;
    } else if (const CTrigger* trigger = object->AsCTrigger(); trigger && !trigger->GetIsAreaTransition()) {
        // A trigger is measured from the part of it nearest to this creature, not from its
        // position.
        trigger->GetGeometry().CalculateNearestPoint(point, GetPosition());
        distance += TriggerUseMargin;
    } else if (Vector walkTo{}; object->AsCArtPlaceable() && object->GetActionPoint(GetPosition(), walkTo)) {
        point = walkTo;
    }
    return true;
}

bool CCreature::GetIsInUseRange(CObjectId id, float extraRange, bool skipLineOfSight) const {
    // The squared reach is stretched by these, and then gets the slack.
    constexpr float CreatureFactor = 5, ThingFactor = 10, Slack = 0.5f;
    constexpr float Margin = 0.1f;

    CGameObject* object = FindObject(id);
    const CArea* area = GetArea();
    if (!object || !area || object->GetArea() != area)
        return false;
    // For an area transition the creature must stand inside the trigger; range and line of sight
    // play no part.
    if (const CTrigger* trigger = object->AsCTrigger(); trigger && trigger->GetIsAreaTransition())
        return trigger->IsActive() && trigger->GetGeometry().InTrigger(GetPosition());

    Vector point{};
    float distance = 0;
    if (!GetUseRange(id, point, distance))
        return false;
    const Vector way = point - GetPosition();
    const float reach = extraRange + Margin + distance;
    const float factor = object->AsCCreature() ? CreatureFactor : ThingFactor;
    // For a creature and no extra range the reach is 0.1 + 1.5 = 1.6, and 2.56 * 5 + 0.5 = 13.3,
    // so it is in range up to about 3.6. Height is left out. The line of sight is tested last,
    // only for what is near enough.
    return way.x * way.x + way.y * way.y <= reach * reach * factor + Slack &&
           (skipLineOfSight || HasLineOfSightTo(point));
}

bool CCreature::HasLineOfSightTo(const Vector& point) const {
    const Vector eyeHeight = zaxis;
    const CArea* area = GetArea();
    // Both ends are raised alike, so the line doesn't run along the ground.
    return area && area->ClearLineOfSight(GetPosition() + eyeHeight, point + eyeHeight);
}
