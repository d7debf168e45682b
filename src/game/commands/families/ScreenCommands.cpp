// Screens, the HUD and score boards.

#include "game/commands/families/Families.h"

void AddScreenCommands(CommandTable& table) {
    table.AddUnbuilt({1025}, "ExecuteCommandShowGuiRing");
    table.AddUnbuilt({943}, "ExecuteCommandShowAmuletGui");
    table.AddUnbuilt({752}, "ExecuteCommandShowWorldMap");
    table.AddUnbuilt({900}, "ExecuteCommandShowChapterScreen");
    table.AddUnbuilt({948}, "ExecuteCommandShowRewardScreen");
    table.AddUnbuilt({208}, "ExecuteCommandShowAreaTransGui");
    table.AddUnbuilt({918}, "ExecuteCommandSplashScreens");
    table.AddUnbuilt({897}, "ExecuteCommandShowScoreBoard");
    table.AddUnbuilt({226}, "ExecuteCommandMGConfirmation");
    table.AddUnbuilt({1012}, "ExecuteCommandSetMiniMapMode");
    table.AddUnbuilt({386}, "ExecuteCommandSetMapPinEnabled");
    table.AddUnbuilt({952}, "ExecuteCommandShowGroundPiles");
    table.AddUnbuilt({127}, "ExecuteCommandExitPlaceableInput");
    table.AddUnbuilt({891}, "ExecuteCommandSetAmuletState");
    table.AddUnbuilt({945}, "ExecuteCommandHint");
    table.AddUnbuilt({947}, "ExecuteCommandShowTutorial");
    table.AddUnbuilt({994}, "ExecuteCommandSetTutorialMode");
    table.AddUnbuilt({998}, "ExecuteCommandGetTutorialMode");
    table.AddUnbuilt({995}, "ExecuteCommandSetMonitoredButton");
    table.AddUnbuilt({917}, "ExecuteCommandSetLoadHintOverride");
    table.AddUnbuilt({920}, "ExecuteCommandSetDeathHintOverride");
    table.AddUnbuilt({377}, "ExecuteCommandDisplayFloatyFeedback");
    table.AddUnbuilt({933}, "ExecuteCommandShowFloaties");
    table.AddUnbuilt({988}, "ExecuteCommandChangeCombatButtonState");
    table.AddUnbuilt({987}, "ExecuteCommandEnableAllCombatButtons");
    table.AddUnbuilt({986}, "ExecuteCommandDisableAllCombatButtons");
    table.AddUnbuilt({569}, "ExecuteCommandResetCombatInput");
    table.AddUnbuilt({936}, "ExecuteCommandUpdateScriptedProgressEntry");
    table.AddUnbuilt({937}, "ExecuteCommandRemoveScriptedProgressEntry");
    table.AddUnbuilt({899}, "ExecuteCommandWriteToScoreBoard");
    table.AddUnbuilt({898}, "ExecuteCommandGetScoreBoardPosition");
    table.AddUnbuilt({934}, "ExecuteCommandClearScoreBoard");
}
