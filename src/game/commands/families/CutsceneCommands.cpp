// Cut-scenes, with their props and stunts.

#include "game/commands/families/Families.h"

void AddCutsceneCommands(CommandTable& table) {
    table.AddUnbuilt({181}, "ExecuteCommandStartCutscene");
    table.AddUnbuilt({182}, "ExecuteCommandEndCutscene");
    table.AddUnbuilt({120}, "ExecuteCommandGetInCutsceneMode");
    table.AddUnbuilt({115}, "ExecuteCommandGetCutsceneFromScriptCommand");
    table.AddUnbuilt({332}, "ExecuteCommandCutsceneEnableAllTriggers");
    table.AddUnbuilt({363}, "ExecuteCommandCutsceneWaitOnSoundReady");
    table.AddUnbuilt({431}, "ExecuteCommandStartCutsceneAudio");
    table.AddUnbuilt({990}, "ExecuteCommandCleanCutsceneMoveQueue");
    table.AddUnbuilt({166}, "ExecuteCommandCutscenePropLoad");
    table.AddUnbuilt({169}, "ExecuteCommandCutscenePropUnload");
    table.AddUnbuilt({172}, "ExecuteCommandCutscenePropAttach");
    table.AddUnbuilt({177}, "ExecuteCommandCutscenePropDetach");
    table.AddUnbuilt({178}, "ExecuteCommandCutscenePropSetPosition");
    table.AddUnbuilt({179}, "ExecuteCommandCutscenePropSetOrientation");
    table.AddUnbuilt({180}, "ExecuteCommandCutscenePropPlayAnimation");
    table.AddUnbuilt({256}, "ExecuteCommandCutsceneStuntAnimation");
    table.AddUnbuilt({258}, "ExecuteCommandCutsceneSetStuntPosition");
    table.AddUnbuilt({259}, "ExecuteCommandCutsceneSetStuntOrientation");
    table.AddUnbuilt({293}, "ExecuteCommandCutsceneForceAnimation");
    table.AddUnbuilt({362}, "ExecuteCommandCutsceneAnimScale");
    table.AddUnbuilt({353}, "ExecuteCommandCutsceneGetObjectAnim");
    table.AddUnbuilt({351}, "ExecuteCommandCutsceneGetObjectHeight");
    table.AddUnbuilt({333}, "ExecuteCommandCutsceneLoadRim");
    table.AddUnbuilt({334}, "ExecuteCommandCutsceneUnloadRim");
    table.AddUnbuilt({189}, "ExecuteCommandCutscenePlayAnimation");
    table.AddUnbuilt({224}, "ExecuteCommandCutsceneResetZoomOnConversation");
    table.AddUnbuilt({146}, "ExecuteCommandSetLookAtObject");
    table.AddUnbuilt({164}, "ExecuteCommandEnableOrientationChanges");
}
