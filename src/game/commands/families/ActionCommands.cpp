// Orders that go into the queue of the running object.

#include "game/ai/CGameObject_AI.h"
#include "game/commands/families/Families.h"

namespace {

template <ActionId Exchange>
void ExecuteCommandActionExchangeItem(CommandCall& call, CObjectId other, const CExoString& item) {
    if (CGameObject_AI* ai = call.CommandableAI())
        ai->AddAction(Exchange, ACTION_GROUP_NEW, item, other);
}

void ExecuteCommandClearAllActions(CommandCall& call) {
    if (CGameObject_AI* ai = call.SelfAI()) {
        ai->ClearAllActions();
        ai->SetLockOrientationToObject({});
    }
}

} // namespace

void AddActionCommands(CommandTable& table) {
    table.AddUnbuilt({21, 382}, "ExecuteCommandActionMoveToPoint");
    table.AddUnbuilt({22, 383}, "ExecuteCommandActionMoveToObject");
    table.AddUnbuilt({360}, "ExecuteCommandActionMoveAwayFromLocation");
    table.AddUnbuilt({23}, "ExecuteCommandActionMoveAwayFromObject");
    table.AddUnbuilt({20}, "ExecuteCommandActionRandomWalk");
    table.AddUnbuilt({167}, "ExecuteCommandActionFollowCreature");
    table.AddUnbuilt({214, 313}, "ExecuteCommandActionJumpToPoint");
    table.AddUnbuilt({196, 385}, "ExecuteCommandActionJumpToObject");
    table.AddUnbuilt({160}, "ExecuteCommandActionSetFacing");
    table.AddUnbuilt({43}, "ExecuteCommandActionOpenDoor");
    table.AddUnbuilt({44}, "ExecuteCommandActionCloseDoor");
    table.AddUnbuilt({483, 484}, "ExecuteCommandActionLockActions");
    table.AddUnbuilt({338, 547}, "ExecuteCommandDoDoorAction");
    table.Add(135, ExecuteCommandActionExchangeItem<ActionId::GiveItem>);
    table.Add(136, ExecuteCommandActionExchangeItem<ActionId::TakeItem>);
    table.AddUnbuilt({40, 300, 1033}, "ExecuteCommandActionPlayAnimation");
    table.AddUnbuilt({202}, "ExecuteCommandActionWait");
    table.Add(9, ExecuteCommandClearAllActions);
    table.AddUnbuilt({522}, "ExecuteCommandGetCurrentAction");
}
