// Orders that go into the queue of the running object. game/ai/ActionId.h lists the parameters of each.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/commands/CScriptLocation.h"
#include "game/commands/families/Families.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"
#include "game/world/CFSM.h"
#include "game/world/ground/WalkMeshFile.h"

namespace {

// Turns script commands into entries in the action queue of the object that runs the script. A
// typical handler checks that this object can take the order, fills in values the script left out,
// and hands the result to the object's AI at the back or the front of the queue. A failed check
// drops the order without a result or an error. Clearing the queue and asking for the current
// action work at once instead of queueing anything. The function at the end ties command numbers
// to handlers, and template arguments let one handler serve several numbers.
constexpr int32_t AnimationOfGait = -1;
// Goes into both orders to move away, from a location and from an object, so a change here alters
// both.
constexpr int32_t TriesToGetAway = 10;
constexpr int32_t FirstFrame = 1;
constexpr int32_t WithUseAnimation = 1;

using OptionalAnimation = std::optional<int32_t>;

// Back runs after whatever is queued already, Front ahead of it. The names also serve as template
// arguments, which fixes a command's end of the queue in the table below.
enum QueueEnd { Back, Front };

// Opens a new action group for each order. An action that must stay with the one before it can't
// go through here, and is added with LastActionGroup instead. The types of the values are deduced,
// so callers cast enums to int32_t themselves before passing them.
template <class... Values>
void Order(CGameObject_AI& ai, QueueEnd end, ActionId action, Values... values) {
    if (end == Front)
        ai.AddActionToFront(action, NewActionGroup, values...);
    else
        ai.AddAction(action, NewActionGroup, values...);
}

// Null unless the running object is a creature that takes orders.
CCreature* ReadyCreature(const CommandCall& call) {
    // The AI alone isn't enough, because an object that takes orders need not be a creature.
    // Callers go on to use m_pAI after testing only the pointer returned here.
    return call.CommandableAI() ? call.SelfCreature() : nullptr;
}

// The location's area where that exists, and else the creature's.
CGameObject* AreaOf(const CScriptLocation& location, const CCreature& creature) {
    // Null only when the id finds no object and the creature has no area either, so callers still
    // have to test the result.
    CGameObject* area = FindObject(location.m_oidArea);
    return area ? area : creature.GetArea();
}

// --- Moving

void ExecuteCommandActionForceMoveToPoint(CommandCall& call, const CScriptLocation& target, MoveMode mode,
                                          float forceAfter, OptionalAnimation animation) {
    // Asks for the creature directly and not through ReadyCreature, and turns the player away. The
    // empty id and the 0 after the mode stand where a walk to an object passes its target and its
    // range.
    CCreature* self = call.SelfCreature();
    if (self && !self->IsPlayer() && AreaOf(target, *self) && IsInWorld(target.m_vPosition))
        self->AddMoveToPointAction(NewActionGroup, target.m_vPosition, {}, mode, 0, forceAfter,
                                   animation.value_or(AnimationOfGait));
}

void ExecuteCommandActionMoveToPoint(CommandCall& call, const CScriptLocation& target, MoveMode mode,
                                     OptionalAnimation animation) {
    // A forceAfter of 0 is all that sets this apart from the forced command, so both share the
    // same checks.
    ExecuteCommandActionForceMoveToPoint(call, target, mode, 0, animation);
}

// Gives the distance at which the walk ends, or nothing when it isn't ordered.
std::optional<float> OrderMoveToObject(CCreature* self, CGameObject* target, MoveMode mode, float range,
                                       float forceAfter, OptionalAnimation animation) {
    // GetUseRange fills in both values, but only the distance is used: the walk is aimed at the
    // target's position.
    Vector usePoint{};
    float useDistance = 0;
    // The pointers are tested first because the later conditions call through them.
    if (!self || !target || !self->TakesMoveOrders() ||
        !self->GetUseRange(target->GetId(), usePoint, useDistance))
        return std::nullopt;
    // A script can widen the range but not go below the use distance: with a use distance of 2.5,
    // a range of 1 becomes 2.5 and a range of 4 stays 4.
    range = std::max(useDistance, range);
    self->AddMoveToPointAction(NewActionGroup, target->GetPosition(), target->GetId(), mode, range,
                               forceAfter, animation.value_or(AnimationOfGait));
    return range;
}

void ExecuteCommandActionMoveToObject(CommandCall& call, CGameObject* target, MoveMode mode, float range,
                                      OptionalAnimation animation) {
    constexpr int32_t Tries = 5;
    CCreature* self = ReadyCreature(call);
    // The check carries the distance that the walk really got, not the script's range. It goes
    // into LastActionGroup to stay with the walk, so nothing may be queued between the two. A
    // distance comes back only if creature and target both exist, which is why neither is tested
    // again.
    if (const auto reach = OrderMoveToObject(self, target, mode, range, 0, animation))
        self->m_pAI->AddAction(ActionId::CheckMoveToObjectRadius, LastActionGroup, target->GetId(),
                               static_cast<int32_t>(mode), *reach, *reach, 1, 0, Tries,
                               animation.value_or(AnimationOfGait));
}

void ExecuteCommandActionForceMoveToObject(CommandCall& call, CGameObject* target, MoveMode mode, float range,
                                           float forceAfter, OptionalAnimation animation) {
    // Ignores the returned distance, so unlike the plain command this one queues no radius check
    // after the walk.
    OrderMoveToObject(ReadyCreature(call), target, mode, range, forceAfter, animation);
}

void ExecuteCommandActionMoveAwayFromLocation(CommandCall& call, const CScriptLocation& place, MoveMode mode,
                                              float distance, OptionalAnimation animation) {
    CCreature* self = ReadyCreature(call);
    const CArea* area = self ? self->GetArea() : nullptr;
    // There is no falling back to the creature's own area here: a place in another area has no
    // meaningful distance to the creature, so the command ends.
    if (!area || area->GetId() != place.m_oidArea || !IsInWorld(place.m_vPosition))
        return;
    const Vector here = self->GetPosition();
    // Far enough already. With a distance of 10, a creature 12 away gets no order, while one 6
    // away, or exactly 10, goes on.
    if (magnitude(here - place.m_vPosition) > distance)
        return;

    const int32_t gait = animation.value_or(AnimationOfGait);
    const Vector away =
        area->ComputeAwayVector(self->GetId(), here, place.m_vPosition, distance, self->GetPersonalSpace());
    // An unchanged point means there is nowhere to walk to, so the walk is left out. The check
    // below is queued in either case.
    if (away != here)
        self->AddMoveToPointAction(NewActionGroup, away, {}, mode, 0, 0, gait);
    self->m_pAI->AddAction(ActionId::CheckMoveAwayFromLocation, LastActionGroup, place.m_vPosition,
                           static_cast<int32_t>(mode), distance, TriesToGetAway, gait);
}

void ExecuteCommandActionMoveAwayFromObject(CommandCall& call, CGameObject* other, int32_t mode,
                                            float distance, OptionalAnimation animation) {
    // Works out no point to walk to, unlike the command for a location. It queues just the check,
    // with the object's id, and so needs neither area nor position here.
    if (CCreature* self = ReadyCreature(call); self && other)
        Order(*self->m_pAI, Back, ActionId::CheckMoveAwayFromObject, other->GetId(), mode, distance,
              TriesToGetAway, animation.value_or(AnimationOfGait));
}

void ExecuteCommandActionRandomWalk(CommandCall& call, std::optional<int32_t> radius) {
    constexpr int32_t UsualRadius = 7;
    CGameObject_AI* ai = call.CommandableAI();
    CGameObject* self = call.Self();
    // The centre is where the object stands when the command runs, not where actions queued
    // earlier will have taken it. Self is used without a test because an AI was found for it.
    if (ai && self->GetArea() && self->GetCGameObject_Positional())
        Order(*ai, Back, ActionId::RandomWalk, self->GetPosition(), self->GetArea()->GetId(),
              radius.value_or(UsualRadius));
}

void ExecuteCommandActionFollowCreature(CommandCall& call, CObjectId leader, std::optional<float> distance,
                                        std::optional<int32_t> value) {
    if (CCreature* self = ReadyCreature(call))
        for (const ActionId action : {ActionId::FollowCreature, ActionId::CheckFollowCreature})
            Order(*self->m_pAI, Back, action, leader, static_cast<int32_t>(MoveMode::Run),
                  distance.value_or(0), value.value_or(0));
}

template <QueueEnd End>
void ExecuteCommandActionJumpToPoint(CommandCall& call, const CScriptLocation& target, int32_t safely) {
    constexpr float SearchRadius = 20;
    CCreature* self = ReadyCreature(call);
    CGameObject* area = self ? AreaOf(target, *self) : nullptr;
    // AreaOf returns any object that has the location's id, hence the test that it is an area.
    // Only x and y of the orientation go along.
    if (area && area->AsCArea() && IsInWorld(target.m_vPosition))
        Order(*self->m_pAI, End, ActionId::JumpToPoint, target.m_vPosition, target.m_oidArea, safely,
              SearchRadius, target.m_vOrientation.x, target.m_vOrientation.y);
}

template <QueueEnd End>
void ExecuteCommandActionJumpToObject(CommandCall& call, CObjectId target, int32_t safely) {
    // The id is passed on without a lookup here, so a missing target doesn't stop the order from
    // being queued.
    if (CCreature* self = ReadyCreature(call))
        Order(*self->m_pAI, End, ActionId::JumpToObject, target, safely);
}

void ExecuteCommandActionSetFacing(CommandCall& call, CObjectId target, int32_t turn) {
    // Any object with an AI that takes orders can turn, not just a creature.
    if (CGameObject_AI* ai = call.CommandableAI())
        Order(*ai, Back, ActionId::SetFacing, target, turn, FirstFrame);
}

// --- Doors, locks and items

void ExecuteCommandActionOpenDoor(CommandCall& call, CObjectId door) {
    if (CCreature* self = ReadyCreature(call); self && self->GetArea())
        Order(*self->m_pAI, Back, ActionId::OpenDoor, door, WithUseAnimation);
}

void ExecuteCommandActionCloseDoor(CommandCall& call, CObjectId door) {
    if (CCreature* self = ReadyCreature(call); self && self->GetArea())
        Order(*self->m_pAI, Back, ActionId::CloseDoor, door);
}

template <ActionId Change>
void ExecuteCommandActionLockActions(CommandCall& call, CObjectId target) {
    // Opening a lock and locking take the same values, so the template argument is the only
    // difference between the two commands.
    if (CGameObject_AI* ai = call.CommandableAI())
        Order(*ai, Back, Change, target, WithUseAnimation);
}

template <ActionId Action>
void ExecuteCommandDoDoorAction(CommandCall& call, CGameObject* door, int32_t doorAction) {
    // Uses SelfAI, not CommandableAI, so the check that the other door commands make is not
    // applied. Any door action but Open is dropped, and so is an object that isn't a placeable.
    CGameObject_AI* ai = call.SelfAI();
    if (!ai || !door || !door->AsCArtPlaceable() || doorAction != DoorAction::Open)
        return;
    // The two actions differ in their parameters: only OpenDoor has the one for the use animation.
    if (Action == ActionId::OpenDoor)
        Order(*ai, Front, Action, door->GetId(), WithUseAnimation);
    else
        Order(*ai, Front, Action, door->GetId());
}

template <ActionId Exchange>
void ExecuteCommandActionExchangeItem(CommandCall& call, CObjectId other, const CExoString& item) {
    // The action wants the item before the other object, the reverse of the order in which the
    // script gives them.
    if (CGameObject_AI* ai = call.CommandableAI())
        Order(*ai, Back, Exchange, item, other);
}

// --- Animations, waiting, and the queue itself

template <class... Values>
void OrderAnimation(CommandCall& call, QueueEnd end, Values... values) {
    CGameObject_AI* ai = call.CommandableAI();
    const CCreature* creature = call.SelfCreature();
    // GetDead answers for any kind of object. A creature must pass the second test too, which also
    // covers the time while it is still dying.
    if (ai && !call.Self()->GetDead() && !(creature && creature->IsDeadOrDying()))
        Order(*ai, end, ActionId::PlayAnimation, values...);
}

template <QueueEnd End>
void ExecuteCommandActionPlayAnimation(CommandCall& call, int32_t animation, float speed, float seconds) {
    OrderAnimation(call, End, animation, speed, seconds, FirstFrame);
}

void ExecuteCommandActionPlayBlendedAnimation(CommandCall& call, int32_t animation, float speed,
                                              float seconds, float blend, std::optional<int32_t> flags) {
    // The flags are added only if the script gave them, so the action gets either five values or
    // six, and no made-up default.
    if (flags)
        OrderAnimation(call, Front, animation, speed, seconds, FirstFrame, blend, *flags);
    else
        OrderAnimation(call, Front, animation, speed, seconds, FirstFrame, blend);
}

void ExecuteCommandActionWait(CommandCall& call, float seconds, std::optional<int32_t> signals) {
    // An empty optional compares as less than any number, so a missing count, 0 and negative
    // counts all mean no limit, while 3 stays 3.
    if (CGameObject_AI* ai = call.CommandableAI())
        Order(*ai, Back, ActionId::Wait, seconds, signals >= 1 ? *signals : CGameObject_AI::NoSignalLimit);
}

void ExecuteCommandClearAllActions(CommandCall& call) {
    if (CGameObject_AI* ai = call.SelfAI()) {
        ai->ClearAllActions();
        // The empty id releases the object from facing its target, which clearing the queue is not
        // relied on to do.
        ai->SetLockOrientationToObject({});
    }
}

int32_t ExecuteCommandGetCurrentAction(CGameObject_AI* ai) {
    return static_cast<int32_t>(ai ? ai->GetCurrentOrderId() : ActionId::None);
}

} // namespace

// Handlers made from templates appear once for each variant: a jump to a point is 214 at the back
// of the queue and 313 at the front.
void AddActionCommands(CommandTable& table) {
    table.Add(21, ExecuteCommandActionMoveToPoint);
    table.Add(382, ExecuteCommandActionForceMoveToPoint);
    table.Add(22, ExecuteCommandActionMoveToObject);
    table.Add(383, ExecuteCommandActionForceMoveToObject);
    table.Add(360, ExecuteCommandActionMoveAwayFromLocation);
    table.Add(23, ExecuteCommandActionMoveAwayFromObject);
    table.Add(20, ExecuteCommandActionRandomWalk);
    table.Add(167, ExecuteCommandActionFollowCreature);
    table.Add(214, ExecuteCommandActionJumpToPoint<Back>);
    table.Add(313, ExecuteCommandActionJumpToPoint<Front>);
    table.Add(196, ExecuteCommandActionJumpToObject<Back>);
    table.Add(385, ExecuteCommandActionJumpToObject<Front>);
    table.Add(160, ExecuteCommandActionSetFacing);

    table.Add(43, ExecuteCommandActionOpenDoor);
    table.Add(44, ExecuteCommandActionCloseDoor);
    table.Add(483, ExecuteCommandActionLockActions<ActionId::OpenLock>);
    table.Add(484, ExecuteCommandActionLockActions<ActionId::Lock>);
    table.Add(338, ExecuteCommandDoDoorAction<ActionId::OpenDoor>);
    table.Add(547, ExecuteCommandDoDoorAction<ActionId::InteractObject>);
    table.Add(135, ExecuteCommandActionExchangeItem<ActionId::GiveItem>);
    table.Add(136, ExecuteCommandActionExchangeItem<ActionId::TakeItem>);

    table.Add(40, ExecuteCommandActionPlayAnimation<Back>);
    table.Add(300, ExecuteCommandActionPlayAnimation<Front>);
    table.Add(1033, ExecuteCommandActionPlayBlendedAnimation);
    table.Add(202, ExecuteCommandActionWait);
    table.Add(9, ExecuteCommandClearAllActions);
    table.Add(522, ExecuteCommandGetCurrentAction);
}
