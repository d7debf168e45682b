// Screen effects, lighting, materials and rooms.

#include "game/commands/families/Families.h"

void AddLookCommands(CommandTable& table) {
    table.AddUnbuilt({290}, "ExecuteCommandEnableDepthOfField");
    table.AddUnbuilt({291}, "ExecuteCommandSetDepthOfField");
    table.AddUnbuilt({1026}, "ExecuteCommandSetSepiaEffect");
    table.AddUnbuilt({922, 923}, "ExecuteCommandSpeedBlur");
    table.AddUnbuilt({1000}, "ExecuteCommandToggleNoise");
    table.AddUnbuilt({999}, "ExecuteCommandSetNoiseTexture");
    table.AddUnbuilt({1024}, "ExecuteCommandToggleDistortion");
    table.AddUnbuilt({905}, "ExecuteCommandLoadAMPFile");
    table.AddUnbuilt({958}, "ExecuteCommandAnimateBrightening");
    table.AddUnbuilt({906}, "ExecuteCommandClearAMPSettings");
    table.AddUnbuilt({736}, "ExecuteCommandFadeScreen");
    table.AddUnbuilt({979}, "ExecuteCommandFadeObjectAlpha");
    table.AddUnbuilt({158}, "ExecuteCommandSetFloatingTextAlpha");
    table.AddUnbuilt({1006}, "ExecuteCommandSetCreatureIllumination");
    table.AddUnbuilt({1007}, "ExecuteCommandRestoreCreatureIllumination");
    table.AddUnbuilt({903}, "ExecuteCommandSetCreatureFullShadow");
    table.AddUnbuilt({902}, "ExecuteCommandSetCreatureHalfShadow");
    table.AddUnbuilt({904}, "ExecuteCommandSetAllCreaturesHalfShadow");
    table.AddUnbuilt({956}, "ExecuteCommandOverrideBodyMaterial");
    table.AddUnbuilt({957}, "ExecuteCommandOverrideHeadMaterial");
    table.AddUnbuilt({84}, "ExecuteCommandSetCreatureMaterial");
    table.AddUnbuilt({93}, "ExecuteCommandRestoreCreatureMaterial");
    table.AddUnbuilt({932}, "ExecuteCommandSetDecalTint");
    table.AddUnbuilt({544}, "ExecuteCommandSetPlaceableIllumination");
    table.AddUnbuilt({545}, "ExecuteCommandGetPlaceableIllumination");
    table.AddUnbuilt({1027}, "ExecuteCommandSetFogOfWarExplored");
    table.AddUnbuilt({502}, "ExecuteCommandGetRoom");
    table.AddUnbuilt({1040}, "ExecuteCommandSaveVisibilityGraph");
    table.AddUnbuilt({1041}, "ExecuteCommandRestoreVisibilityGraph");
    table.AddUnbuilt({1042}, "ExecuteCommandPreloadRoom");
    table.AddUnbuilt({1043}, "ExecuteCommandUnloadRoom");
}
