// The player and the followers.

#include "game/Game.h"
#include "game/commands/families/Families.h"
#include "game/player/CPlayerCreature.h"

namespace {

const CGameObject* ExecuteCommandGetPlayer() {
    return Player();
}

} // namespace

void AddPlayerCommands(CommandTable& table) {
    table.Add(548, ExecuteCommandGetPlayer);
    table.AddUnbuilt({217}, "ExecuteCommandGetIsPC");
    table.AddUnbuilt({395}, "ExecuteCommandGetXP");
    table.AddUnbuilt({394}, "ExecuteCommandSetXP");
    table.AddUnbuilt({393}, "ExecuteCommandGiveXPToPlayer");
    table.AddUnbuilt({418}, "ExecuteCommandGetGold");
    table.AddUnbuilt({322}, "ExecuteCommandGiveGoldToPlayer");
    table.AddUnbuilt({444}, "ExecuteCommandTakeGoldFromPlayer");
    table.AddUnbuilt({139}, "ExecuteCommandGetAbilityScore");
    table.AddUnbuilt({341, 343}, "ExecuteCommandGetClassInformation");
    table.AddUnbuilt({1049, 1050}, "ExecuteCommandGetUnspentPoints");
    table.AddUnbuilt({157}, "ExecuteCommandGetGemInAmulet");
    table.AddUnbuilt({125}, "ExecuteCommandGetGoodEvilValue");
    table.AddUnbuilt({124}, "ExecuteCommandSetGoodEvilValue");
    table.AddUnbuilt({992}, "ExecuteCommandGetPCAlignment");
    table.AddUnbuilt({993}, "ExecuteCommandSetPCAlignment");
    table.AddUnbuilt({326}, "ExecuteCommandGetSelectedHenchman");
    table.AddUnbuilt({331}, "ExecuteCommandGetSelectedHenchmanSubtype");
    table.AddUnbuilt({327}, "ExecuteCommandSetSelectedHenchman");
    table.AddUnbuilt({321}, "ExecuteCommandLockCurrentHenchman");
    table.AddUnbuilt({309}, "ExecuteCommandActivateHenchman");
    table.AddUnbuilt({311}, "ExecuteCommandDeactivateHenchman");
    table.AddUnbuilt({306}, "ExecuteCommandGetHenchmanAvailable");
    table.AddUnbuilt({308}, "ExecuteCommandGetHenchmanState");
    table.AddUnbuilt({307}, "ExecuteCommandSetHenchmanState");
    table.AddUnbuilt({315}, "ExecuteCommandGetHenchmanLevel");
    table.AddUnbuilt({312}, "ExecuteCommandSetHenchmanLevel");
    table.AddUnbuilt({1045}, "ExecuteCommandSetHenchmanFollowPlayer");
    table.AddUnbuilt({292}, "ExecuteCommandSetHenchmanLockStrRef");
    table.AddUnbuilt({1019}, "ExecuteCommandSetHenchmanPortraitType");
    table.AddUnbuilt({299}, "ExecuteCommandSetHenchmanAppearance");
    table.AddUnbuilt({1054}, "ExecuteCommandTransformHenchman");
    table.AddUnbuilt({297}, "ExecuteCommandPolymorphPlayerToHenchman");
}
