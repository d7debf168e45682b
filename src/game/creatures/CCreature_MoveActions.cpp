/*
 * Carries out orders to walk to a point, from queueing to arrival. An order travels as the
 * parameters of an action node, and AIActionMoveToPoint unpacks it anew on each run: it settles
 * the point, follows a target that has moved, plans a path if the stored one leads elsewhere, and
 * then walks a step. The path stays in the creature between runs, so planning is the exception.
 * Arrival and failure pass through EndMove, which may queue another try or a jump. Actions added
 * to the front run in reverse order of adding, which the helpers rely on.
 */
#include "core/base/CExoBase.h"
#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CForcedAction.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CWorldTimer.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/commands/CScriptEvent.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/paths/CGrid.h"
#include "game/world/paths/CPathEngine.h"

#include <ranges>

namespace {

// Keeps the two lowest bits, so a mode from a node lies between 0 and 3 and can index the four
// gaits; 6 would become 2.
constexpr int MoveModeMask = 3;
// A follower keeps to cheaper cells than this.
constexpr unsigned FollowerCostLimit = 200;

// The parameters of ActionId::MoveToPoint.
struct MoveOrder {
    // These are positions in the node, and Node has to list its values in the same order. The
    // point fills the first three. The group isn't among them, as the node carries it itself.
    enum Parameter { X, Y, Z, Target, Mode, Arrival, ForcedDelay, Animation, PathCostLimit };

    // The animation and the path limit may be missing from a node and then read as -1. For the
    // animation, that means the gait of the mode.
    static MoveOrder Of(const CAIActionNode& node) {
        return {.group = node.m_nGroupId,
                .point = node.GetVector(X),
                .target = node.GetObjectID(Target),
                .mode = static_cast<MoveMode>(node.GetInteger(Mode) & MoveModeMask),
                .arrival = node.GetFloat(Arrival),
                .forcedDelay = node.GetFloat(ForcedDelay),
                .animation = node.GetInteger(Animation, -1),
                .pathCostLimit = node.GetInteger(PathCostLimit, -1)};
    }

    CAIActionNode Node() const {
        return {ActionId::MoveToPoint,
                group,
                point,
                target,
                static_cast<int32_t>(mode) & MoveModeMask,
                arrival,
                forcedDelay,
                animation,
                pathCostLimit};
    }

    // Height counts too, so a point straight above is not reached. An arrival of 0.5 allows a
    // squared distance of 0.25.
    bool IsReachedFrom(const Vector& position) const {
        return magnitudesqr(point - position) <= arrival * arrival;
    }

    // The order of these members matters: the functions that add a move fill them by position.
    uint16_t group;
    Vector point;
    CObjectId target;
    MoveMode mode;
    float arrival;
    float forcedDelay; // in seconds; negative once the forced move has been posted
    int32_t animation;
    int32_t pathCostLimit;
};

// Goes through the creature's own method, so the order is dropped if the creature takes none.
void QueueNext(CCreature& creature, const MoveOrder& order) {
    creature.AddMoveToPointActionToFront(order.group, order.point, order.target, order.mode, order.arrival,
                                         order.forcedDelay, order.animation, order.pathCostLimit);
}

// Posts an event that will force the move after the delay, then lets the creature try on foot in
// the meantime. The order is a copy because its delay changes on the way.
void PostForcedMove(CCreature& creature, MoveOrder order) {
    auto action = std::make_unique<CForcedAction>();
    action->m_nActionId = ActionId::MoveToPoint;
    action->m_nGroupId = order.group;
    action->m_oidTargetArea = creature.GetArea()->GetId();
    action->m_vTarget = order.point;
    action->m_oidTargetObject = order.target;
    const CWorldTimer& timer = WorldTimer();
    AIMaster().AddEventDeltaTime(timer.GetCalendarDayFromSeconds(order.forcedDelay),
                                 timer.GetTimeOfDayFromSeconds(order.forcedDelay), creature.GetId(),
                                 creature.GetId(), EVENT_FORCED_ACTION, CAIVariantData(std::move(action)));
    // The sign is the memory that the event was posted. A delay of 30 becomes -30, so the next run
    // doesn't post it again, and EndMove knows from it to keep trying.
    order.forcedDelay = -order.forcedDelay;
    QueueNext(creature, order);
}

int CellOf(const CGrid& grid, const Vector& point) {
    return grid.GetCellAtPoint(point.x, point.y);
}

// A creature that has moved far, compared with what is left of the way, is worth a new path.
void FollowTarget(const CGrid& grid, int source, MoveOrder& order, CAIActionNode& node) {
    constexpr int ShareOfWay = 4;
    const CCreature* target = FindCreature(order.target);
    const int cell = target ? CellOf(grid, target->GetPosition()) : CGrid::NoCell;
    const int destination = CellOf(grid, order.point);
    // Example: the target is 3 away from the old destination. With 10 left to walk, 4 * 3 = 12 is
    // more than 10 and the point moves; with 20 left it stays. Testing for NoCell first also
    // covers a target that is missing or no creature, so the lines below can use it.
    if (cell == CGrid::NoCell ||
        ShareOfWay * grid.EstimateCost(cell, destination) <= grid.EstimateCost(source, destination))
        return;
    order.point = target->GetPosition();
    // The node must learn of the new point as well. Otherwise the next run would unpack the old
    // one, find that the path leads elsewhere and plan again.
    node.SetFloat(MoveOrder::X, order.point.x);
    node.SetFloat(MoveOrder::Y, order.point.y);
    node.SetFloat(MoveOrder::Z, order.point.z);
}

// A path that leads elsewhere is that of a cancelled order, or of a target that has moved.
bool HasPathTo(const CPathInfo& path, const Vector& point) {
    // Height is left out, so a point that differs only in z keeps its path.
    return path.m_bPathExists && path.m_vFinalPoint.x == point.x && path.m_vFinalPoint.y == point.y;
}

// Gathers everyone who can block a way at this moment. The player is added by hand and may be
// null, which the loop skips. The dead, the inactive and those without collision block nobody.
std::vector<PathBody> CreaturesInTheWay() {
    std::vector<CGameObject*> creatures = Objects().GetAll(ObjectType::Creature);
    creatures.push_back(Player());
    std::vector<PathBody> bodies;
    for (const CGameObject* creature : creatures) {
        if (creature && creature->IsActive() && !creature->GetDead() &&
            !creature->HasFlag(GameObjectFlag::NoCollision))
            bodies.push_back({creature->GetId(), creature->GetPosition(), creature->GetPersonalSpace()});
    }
    return bodies;
}

bool PlanPath(CCreature& creature, const CArea& area, int source, int destination, const MoveOrder& order) {
    // Followers are held to the limit only outside cutscenes, where a scene may need them to go
    // anywhere.
    const unsigned costLimit =
        creature.m_bIsHenchman && !IsCutsceneRunning() ? FollowerCostLimit : CPathInfo::NoLimit;
    CPathEngine& engine = area.GetPathEngine();
    CPathInfo& path = creature.GetPathInfo();
    Vector point = order.point;
    // Creatures move, so the engine is given their present places before each search.
    engine.SetCreatures(CreaturesInTheWay());
    // The engine gets a copy of the point, and the order keeps its own. A pathCostLimit of -1
    // turns into the largest unsigned value here.
    return engine.InitPathInfo(source, destination, point, order.target, &path, costLimit,
                               static_cast<unsigned>(order.pathCostLimit)) &&
           engine.FindPath(&path) == CPathEngine::PathFound;
}

// A blocked cell alone is not enough: a step to an ordinary neighbouring cell is still left to the
// path search. Only a farther destination, or a neighbour that can just be entered, calls for
// Unstick.
bool IsStuck(const CCreature& creature, const CGrid& grid, int source, int destination) {
    return creature.CheckHexGrid() && grid.GetCost(source) >= Cost_Blocked &&
           (!grid.IsNeighbour(source, destination) || grid.GetCost(destination) == Cost_EnterOnly);
}

// Of the cells, the walkable one that lies nearest to the point. Nothing when none is walkable.
std::optional<Vector> NearestWalkable(const CArea& area, std::ranges::range auto cells, const Vector& point) {
    const CGrid& grid = area.GetGrid();
    const auto distance = [&](int cell) { return FlatDistance(grid.GetCenterOfCell(cell), point); };
    int best = CGrid::NoCell;
    for (const int cell : cells) {
        // Testing for NoCell first keeps the distance from being asked for a cell that doesn't
        // exist. Among equally near cells the first one stays.
        if (grid.GetCost(cell) <= Cost_Dearest && (best == CGrid::NoCell || distance(cell) < distance(best)))
            best = cell;
    }
    if (best == CGrid::NoCell)
        return std::nullopt;
    Vector centre = grid.GetCenterOfCell(best);
    // The centre of a cell says nothing of the ground there, so the height is looked up
    // separately.
    centre.z = area.ComputeHeight(grid.GetPointAboveCell(best));
    return centre;
}

// Those that no wall cuts off.
std::vector<int> NeighboursOf(const CGrid& grid, int cell) {
    std::vector<int> neighbours;
    for (int direction = 0; direction < CGrid::Directions; ++direction) {
        // The shift binds tighter than the &, so this tests one bit for each direction: direction
        // 2 looks at bit value 4.
        if (grid.GetExits(cell) & 1 << direction)
            neighbours.push_back(grid.GetNeighbourOfCell(cell, direction));
    }
    return neighbours;
}

// Leaves a blocked cell, on foot if that is possible, and then takes the order up again.
ActionResult Unstick(CCreature& creature, const CArea& area, int source, const MoveOrder& order) {
    constexpr float Arrival = 0.25f, Anywhere = 1000;
    constexpr int32_t SafeSearch = 0, StrictPlacement = 1;
    const CGrid& grid = area.GetGrid();
    // Looks for the neighbour nearest to the goal and not to the creature, so that stepping out
    // also brings it forward.
    if (const std::optional<Vector> beside = NearestWalkable(area, NeighboursOf(grid, source), order.point)) {
        MoveOrder out = order;
        out.point = *beside;
        // With a target still set, the short step would be drawn to that target's place instead of
        // the cell beside.
        out.target = {};
        out.arrival = Arrival;
        // The original order goes in first and the step out second, so the step runs first and the
        // order follows it.
        QueueNext(creature, order);
        QueueNext(creature, out);
        return ACTION_COMPLETE;
    }

    // The creature's own place may be safe to stand on, but no path starts there.
    const std::optional<Vector> open =
        NearestWalkable(area, std::views::iota(0, grid.GetCellCount()), creature.GetPosition());
    if (!open)
        return ACTION_FAILED;
    // Queued before the jump, so that it is taken up after landing.
    QueueNext(creature, order);
    creature.m_pAI->AddActionToFront(ActionId::JumpToPoint, NewActionGroup, *open, area.GetId(), SafeSearch,
                                     Anywhere, CCreature::FaceTheJump, CCreature::FaceTheJump,
                                     StrictPlacement);
    return ACTION_COMPLETE;
}

// An animation named in the order wins over the mode. Walking has its own method to choose the
// animation; the others are looked up, so the table must keep the order of MoveMode.
void PlayGait(CCreature& creature, const MoveOrder& order) {
    constexpr AnimationId Gaits[] = {AnimationId::Walk, AnimationId::Run, AnimationId::Sneak,
                                     AnimationId::Jog};
    if (order.animation >= 0)
        creature.SetAnimation(AnimationIdOf(order.animation));
    else if (order.mode == MoveMode::Walk)
        creature.SetWalkAnimation();
    else
        creature.SetAnimation(Gaits[static_cast<int>(order.mode)]);
}

// The forced move is on its way. Until it comes, the creature tries again now and then.
void TryAgainLater(CCreature& creature, MoveOrder order) {
    constexpr uint32_t MostTenthsInCombat = 10, MostTenths = 20;
    constexpr float Tenth = 0.1f, ShortestWait = 0.5f;
    const bool fighting = creature.IsInCombatMode();
    // The random part keeps creatures that failed together from all trying again at once. The
    // longest wait is 10 * 0.1 = 1 second in a fight and 20 * 0.1 + 0.5 = 2.5 seconds outside one.
    const uint32_t tenths = g_pExoBase->Random((fighting ? MostTenthsInCombat : MostTenths) + 1);
    if (const CCreature* target = FindCreature(order.target))
        order.point = target->GetPosition();
    // The target may have come to the creature by itself, and then there is nothing left to try.
    if (order.IsReachedFrom(creature.GetPosition()))
        return;
    // Only the sign is looked at from now on, so the amount no longer matters.
    order.forcedDelay = -1;
    // The order goes in before the wait, so the wait comes first.
    QueueNext(creature, order);
    creature.m_pAI->AddActionToFront(ActionId::Wait, order.group,
                                     static_cast<float>(tenths) * Tenth + (fighting ? 0 : ShortestWait),
                                     CGameObject_AI::NoSignalLimit);
}

// Picks out the moves in a fight that can't simply fail, because the combat AI or a cutscene is
// counting on them.
bool MustArriveInFight(CCreature& creature) {
    return creature.IsInCombatMode() && !creature.GetStatus(Status::MovingToWait) &&
           !creature.GetIsNeutral() &&
           (creature.m_pCombatAI->GetIsMoving(true) || creature.m_nCutsceneMove != CCreature::NoCutsceneMove);
}

void JumpInstead(CCreature& creature, const CArea& area, const MoveOrder& order) {
    constexpr int32_t SafeSearch = 0, StrictPlacement = 0, CheckCombatAreas = 1;
    // Keeps the creature's present facing, whereas Unstick lets it face the way of the jump. The
    // order's own arrival distance goes along with the jump.
    const Vector facing = creature.GetOrientation();
    creature.m_pAI->AddActionToFront(ActionId::JumpToPoint, NewActionGroup, order.point, area.GetId(),
                                     SafeSearch, order.arrival, facing.x, facing.y, StrictPlacement,
                                     CheckCombatAreas);
}

// The creature's script may open a door that is in the way. What the creature walks to is in no way: a script that
// sent it there would hear of it again and again.
void TellWhatBlocks(const CCreature& creature, const CArea& area, const MoveOrder& order) {
    CWalkHitInfo hit;
    // Only a placeable on the straight line to the point is told, and that line need not be the
    // path that was tried.
    if (area.TestDirectLine(creature.GetPosition(), order.point, creature.GetPersonalSpace(),
                            HeightOf(creature), &hit, creature.GetId()) == Line_Placeable &&
        hit.m_oidHitObject != order.target)
        AIMaster().SignalEvent(hit.m_oidHitObject, creature.GetId(), CScriptEvent(ScriptEventType::Blocked));
}

// Common end of a move. The creature is brought to a stand and its path dropped whatever the
// result, so that the next order starts clean. Only then is it decided what follows a failure.
ActionResult EndMove(CCreature& creature, const CArea& area, const MoveOrder& order, ActionResult result) {
    if (result == ACTION_FAILED)
        TellWhatBlocks(creature, area, order);
    creature.m_fWalkSpeed = 0;
    creature.SetPauseAnimation();
    creature.ForgetPath();
    // A forced move that is still to come goes before the jump: the creature keeps trying on foot
    // even in a fight.
    if (result == ACTION_FAILED && order.forcedDelay < 0)
        TryAgainLater(creature, order);
    else if (result == ACTION_FAILED && MustArriveInFight(creature))
        JumpInstead(creature, area, order);
    else
        return result;
    // Another try or a jump has taken over, so this node counts as done and the failure isn't
    // passed on.
    return ACTION_COMPLETE;
}

} // namespace

// The player is steered by other means and takes walking orders only while a cutscene runs. Both
// methods that add a move ask this first, and drop the order without a word if the answer is no.
bool CCreature::TakesMoveOrders() const {
    return !IsPlayer() || IsCutsceneRunning();
}

void CCreature::AddMoveToPointAction(uint16_t group, Vector point, CObjectId target, MoveMode mode,
                                     float arrivalDistance, float forcedMoveDelay, int walkAnimation,
                                     int pathCostLimit) {
    if (!TakesMoveOrders())
        return;
    m_pAI->AddAction(
        MoveOrder{group, point, target, mode, arrivalDistance, forcedMoveDelay, walkAnimation, pathCostLimit}
            .Node());
    m_pAI->SetLockOrientationToObject({});
}

void CCreature::AddMoveToPointActionToFront(uint16_t group, Vector point, CObjectId target, MoveMode mode,
                                            float arrivalDistance, float forcedMoveDelay, int walkAnimation,
                                            int pathCostLimit) {
    if (!TakesMoveOrders())
        return;
    m_pAI->AddActionToFront(
        MoveOrder{group, point, target, mode, arrivalDistance, forcedMoveDelay, walkAnimation, pathCostLimit}
            .Node());
    // A creature held facing an object couldn't turn into its way, so the lock is lifted with each
    // new order.
    m_pAI->SetLockOrientationToObject({});
}

void CCreature::AddPathfindingWaitActionToFront(uint16_t group) {
    constexpr float Seconds = 0.3f, SecondsOfPlayer = 0.1f;
    m_pAI->AddActionToFront(ActionId::Wait, group, IsPlayer() ? SecondsOfPlayer : Seconds,
                            CGameObject_AI::NoSignalLimit);
}

ActionResult CCreature::AIActionMoveToPoint(CAIActionNode& node) {
    const CArea* area = GetArea();
    // At least three parameters are needed, or there would be no full point to walk to.
    if (IsDeadOrDying() || node.GetParameterCount() <= MoveOrder::Z || !area)
        return ACTION_FAILED;
    MoveOrder order = MoveOrder::Of(node);
    // A placeable is approached at the spot from which it is used, and at its own position only if
    // it offers none. The choice depends on where the creature stands, so it is made again on each
    // run.
    if (CGameObject* target = FindObject(order.target); target && target->AsCArtPlaceable()) {
        if (!target->GetActionPoint(GetPosition(), order.point))
            order.point = target->GetPosition();
    }
    // Comes before the test for arrival, so a forced move is posted even when the creature is
    // already there. PostForcedMove queues the order again, which is why this node is done.
    if (order.forcedDelay > 0) {
        if (TakesMoveOrders())
            PostForcedMove(*this, order);
        return ACTION_COMPLETE;
    }
    // Needs no grid, so a creature that has arrived succeeds even where there are no cells.
    if (order.IsReachedFrom(GetPosition()))
        return EndMove(*this, *area, order, ACTION_COMPLETE);

    const CGrid& grid = area->GetGrid();
    const int source = CellOf(grid, GetPosition());
    if (source == CGrid::NoCell || CellOf(grid, order.point) == CGrid::NoCell) {
        CExoDebug::Warning(
            __LINE__, __FILE__,
            "CCreature::AIActionMoveToPoint(): Source or destination hex is NULL. Is the grid properly "
            "loaded?");
        return EndMove(*this, *area, order, ACTION_FAILED);
    }
    // Has to come before the path is checked: a point that was moved here no longer matches the
    // path's end, and that is what sets off a new plan.
    FollowTarget(grid, source, order, node);

    if (!HasPathTo(m_cPathInfo, order.point)) {
        const int destination = CellOf(grid, order.point);
        // The old path goes first, so that neither Unstick nor a failed search leaves it behind.
        ForgetPath();
        if (IsStuck(*this, grid, source, destination))
            return Unstick(*this, *area, source, order);
        if (!PlanPath(*this, *area, source, destination, order))
            return EndMove(*this, *area, order, ACTION_FAILED);
    }
    // Takes one step along the path. While it reports progress, the node stays and this method
    // runs again.
    const ActionResult result = WalkUpdateLocation();
    if (result != ACTION_IN_PROGRESS)
        return EndMove(*this, *area, order, result);
    // A turn has its own animation, which the gait would cut short.
    if (m_nTurnAnimation == AnimationId::None)
        PlayGait(*this, order);
    return result;
}
