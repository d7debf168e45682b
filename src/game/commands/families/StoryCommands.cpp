// The campaign: quests, areas and saves.

#include "game/commands/families/Families.h"

void AddStoryCommands(CommandTable& table) {
    table.AddUnbuilt({743, 1028}, "ExecuteCommandLoadTaskGroup");
    table.AddUnbuilt({749}, "ExecuteCommandSetTaskComplete");
    table.AddUnbuilt({744}, "ExecuteCommandGetTaskComplete");
    table.AddUnbuilt({901}, "ExecuteCommandGetTaskGroupActive");
    table.AddUnbuilt({745}, "ExecuteCommandGetTaskGroupComplete");
    table.AddUnbuilt({787}, "ExecuteCommandGetQuestActive");
    table.AddUnbuilt({789}, "ExecuteCommandGetQuestComplete");
    table.AddUnbuilt({790}, "ExecuteCommandGetQuestFailed");
    table.AddUnbuilt({786}, "ExecuteCommandSetQuestActive");
    table.AddUnbuilt({757}, "ExecuteCommandFailQuest");
    table.AddUnbuilt({1038}, "ExecuteCommandRemoveQuest");
    table.AddUnbuilt({788}, "ExecuteCommandCompleteQuest");
    table.AddUnbuilt({384}, "ExecuteCommandGetJournalQuestExperience");
    table.AddUnbuilt({509}, "ExecuteCommandStartNewArea");
    table.AddUnbuilt({203}, "ExecuteCommandSetAreaTransitionMovie");
    table.AddUnbuilt({753}, "ExecuteCommandGetAreaState");
    table.AddUnbuilt({754}, "ExecuteCommandSetAreaState");
    table.AddUnbuilt({134}, "ExecuteCommandGetTagOfAreaFrom");
    table.AddUnbuilt({195}, "ExecuteCommandGetLoadedFromAreaTransition");
    table.AddUnbuilt({296}, "ExecuteCommandGetLastWorldMapDestination");
    table.AddUnbuilt({197}, "ExecuteCommandGetWaypointByTag");
    table.AddUnbuilt({198}, "ExecuteCommandGetWaypointByTrigger");
    table.AddUnbuilt({403}, "ExecuteCommandExploreArea");
    table.AddUnbuilt({1032}, "ExecuteCommandRemoveFogOfWarFromArea");
    table.AddUnbuilt({1035}, "ExecuteCommandAllowQuickTravel");
    table.AddUnbuilt({996}, "ExecuteCommandGetChapter");
    table.AddUnbuilt({997}, "ExecuteCommandSetChapter");
    table.AddUnbuilt({513}, "ExecuteCommandGetGameDifficulty");
    table.AddUnbuilt({83}, "ExecuteCommandGetGoreSetting");
    table.AddUnbuilt({81}, "ExecuteCommandGetIsSpeedLoadMode");
    table.AddUnbuilt({751}, "ExecuteCommandGetIsLiveContentAvailable");
    table.AddUnbuilt({931}, "ExecuteCommandSetGameSpeed");
    table.AddUnbuilt({1057}, "ExecuteCommandSetIsInPOPBattle2");
    table.AddUnbuilt({1022}, "ExecuteCommandGetPlotGiver");
    table.AddUnbuilt({1023}, "ExecuteCommandSetPlotGiver");
    table.AddUnbuilt({335}, "ExecuteCommandSetTravelGiver");
    table.AddUnbuilt({1029}, "ExecuteCommandAddKnownRecipe");
    table.AddUnbuilt({938}, "ExecuteCommandSetRomanceIndex");
    table.AddUnbuilt({512, 514}, "ExecuteCommandDoAutoSavePlotPoint");
    table.AddUnbuilt({319}, "ExecuteCommandSaveCombatRetry");
    table.AddUnbuilt({1058}, "ExecuteCommandCreateMorvMasterSave");
    table.AddUnbuilt({1048}, "ExecuteCommandHaveSaveGames");
    table.AddUnbuilt({564}, "ExecuteCommandEndGame");
    table.AddUnbuilt({147}, "ExecuteCommandStartMinigame");
    table.AddUnbuilt({229}, "ExecuteCommandUnlockMGGroup");
    table.AddUnbuilt({155}, "ExecuteCommandGetMGStats");
}
