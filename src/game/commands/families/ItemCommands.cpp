// Items, stores, doors and other placeables.

#include "game/commands/families/Families.h"

void AddItemCommands(CommandTable& table) {
    table.AddUnbuilt({174, 175}, "ExecuteCommandCreateDestroyItem");
    table.AddUnbuilt({176}, "ExecuteCommandTransferItem");
    table.AddUnbuilt({339, 340}, "ExecuteCommandGetItem");
    table.AddUnbuilt({475}, "ExecuteCommandGetItemCount");
    table.AddUnbuilt({30}, "ExecuteCommandIsItemPossessedBy");
    table.AddUnbuilt({419}, "ExecuteCommandGetItemAquired");
    table.AddUnbuilt({381, 387}, "ExecuteCommandGetItemPrice");
    table.AddUnbuilt({379, 380}, "ExecuteCommandSetItemPrice");
    table.AddUnbuilt({378}, "ExecuteCommandOpenStore");
    table.AddUnbuilt({261}, "ExecuteCommandAcquireHenchmanStore");
    table.AddUnbuilt({337, 546}, "ExecuteCommandGetIsDoorActionPossible");
    table.AddUnbuilt({443}, "ExecuteCommandGetIsOpen");
    table.AddUnbuilt({325}, "ExecuteCommandGetLocked");
    table.AddUnbuilt({324}, "ExecuteCommandSetLocked");
    table.AddUnbuilt({537, 538}, "ExecuteCommandGetLockInfo");
    table.AddUnbuilt({336}, "ExecuteCommandGetBlockingDoor");
    table.AddUnbuilt({330}, "ExecuteCommandGetLastUsedBy");
    table.AddUnbuilt({376}, "ExecuteCommandGetLastOpenedBy");
    table.AddUnbuilt({349}, "ExecuteCommandGetLastLockedBy");
    table.AddUnbuilt({350}, "ExecuteCommandGetLastUnLockedBy");
    table.AddUnbuilt({347}, "ExecuteCommandGetLastDisarmed");
    table.AddUnbuilt({15}, "ExecuteCommandArtPlaceableCanUse");
    table.AddUnbuilt({29}, "ExecuteCommandArtPlaceableUse");
    table.AddUnbuilt({31, 32}, "ExecuteCommandArtPlaceableGetUse");
    table.AddUnbuilt({33}, "ExecuteCommandArtPlaceableGetState");
    table.AddUnbuilt({126}, "ExecuteCommandArtPlaceableGetPreviousState");
    table.AddUnbuilt({928}, "ExecuteCommandGetArtPlaceableTransparent");
    table.AddUnbuilt({929}, "ExecuteCommandSetArtPlaceableTransparent");
    table.AddUnbuilt({260}, "ExecuteCommandGetOwner");
}
