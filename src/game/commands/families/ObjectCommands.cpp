// Finding, making and switching objects, and their factions.

#include "game/commands/families/Families.h"

void AddObjectCommands(CommandTable& table) {
    table.AddUnbuilt({200}, "ExecuteCommandGetObjectByTag");
    table.AddUnbuilt({227, 228}, "ExecuteCommandGetNearestObject");
    table.AddUnbuilt({128, 129}, "ExecuteCommandGetObjectInShape");
    table.AddUnbuilt({262, 263}, "ExecuteCommandGetInObject");
    table.AddUnbuilt({106}, "ExecuteCommandGetObjectType");
    table.AddUnbuilt({168}, "ExecuteCommandGetTag");
    table.AddUnbuilt({207}, "ExecuteCommandGetObjectScript");
    table.AddUnbuilt({755}, "ExecuteCommandGetObjectActive");
    table.AddUnbuilt({243}, "ExecuteCommandCreateObject");
    table.AddUnbuilt({241}, "ExecuteCommandDestroyObject");
    table.AddUnbuilt({149}, "ExecuteCommandCreateGroundPile");
    table.AddUnbuilt({756}, "ExecuteCommandSetObjectActive");
    table.AddUnbuilt({287}, "ExecuteCommandSetObjectNoCollide");
    table.AddUnbuilt({1030}, "ExecuteCommandAttachObjectToObject");
    table.AddUnbuilt({1031}, "ExecuteCommandDetachObject");
    table.AddUnbuilt({173, 412}, "ExecuteCommandChangeFaction");
    table.AddUnbuilt({712, 713}, "ExecuteCommandGetFaction");
    table.AddUnbuilt({775}, "ExecuteCommandSetFactionReputation");
    table.AddUnbuilt({150}, "ExecuteCommandDisableHexgrid");
    table.AddUnbuilt({288}, "ExecuteCommandToggleHexGridPatch");
}
