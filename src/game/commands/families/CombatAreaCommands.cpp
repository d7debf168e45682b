// Combat areas and their rewards.

#include "game/commands/families/Families.h"

void AddCombatAreaCommands(CommandTable& table) {
    table.AddUnbuilt({872}, "ExecuteCommandSetCombatAreaActive");
    table.AddUnbuilt({883}, "ExecuteCommandGetIsCombatAreaActive");
    table.AddUnbuilt({875}, "ExecuteCommandAddCombatAreaParticipant");
    table.AddUnbuilt({876}, "ExecuteCommandRemoveCombatAreaParticipant");
    table.AddUnbuilt({921}, "ExecuteCommandRemoveFromAllCombatAreas");
    table.AddUnbuilt({882}, "ExecuteCommandGetCombatAreaTotalParticipants");
    table.AddUnbuilt({881}, "ExecuteCommandGetCombatAreaParticipantByIndex");
    table.AddUnbuilt({885}, "ExecuteCommandGetCombatAreaParticipantByTag");
    table.AddUnbuilt({939}, "ExecuteCommandGetCurrentCombatArea");
    table.AddUnbuilt({884}, "ExecuteCommandGetIsObjectInCombatArea");
    table.AddUnbuilt({892}, "ExecuteCommandGetIsLastParticipantInCombatArea");
    table.AddUnbuilt({890}, "ExecuteCommandSetCombatAreaCombatOverride");
    table.AddUnbuilt({880}, "ExecuteCommandSetCombatAreaCutsceneMode");
    table.AddUnbuilt({873}, "ExecuteCommandSetCombatAreaEnterable");
    table.AddUnbuilt({874}, "ExecuteCommandSetCombatAreaExitable");
    table.AddUnbuilt({879}, "ExecuteCommandSetCombatAreaInvulnerable");
    table.AddUnbuilt({1001}, "ExecuteCommandSubCombatEnd");
    table.AddUnbuilt({1052}, "ExecuteCommandSetDoNotEnterCombatAreas");
    table.AddUnbuilt({877}, "ExecuteCommandAddCombatAreaTeam");
    table.AddUnbuilt({878}, "ExecuteCommandRemoveCombatAreaTeam");
    table.AddUnbuilt({959, 960, 961, 962, 963, 964, 965, 966, 967, 968}, "ExecuteCommandGetRandomReward");
    table.AddUnbuilt({969, 970, 971, 972, 973, 974, 975, 976, 977, 978}, "ExecuteCommandSetRandomReward");
    table.AddUnbuilt({981, 982}, "ExecuteCommandCreateRandomReward");
    table.AddUnbuilt({763}, "ExecuteCommandSetCombatTimerOn");
    table.AddUnbuilt({765}, "ExecuteCommandGetCombatTimerOn");
    table.AddUnbuilt({761}, "ExecuteCommandSetCombatTimerCurrent");
    table.AddUnbuilt({762}, "ExecuteCommandSetCombatTimerFinish");
    table.AddUnbuilt({764}, "ExecuteCommandGetCombatTimerCurrent");
    table.AddUnbuilt({759}, "ExecuteCommandSetCombatCounter");
    table.AddUnbuilt({869}, "ExecuteCommandSetCombatCounterOn");
    table.AddUnbuilt({760}, "ExecuteCommandGetCombatCounter");
}
