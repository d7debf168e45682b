// The cut-scene's camera.

#include "game/commands/families/Families.h"

void AddCameraCommands(CommandTable& table) {
    table.AddUnbuilt({190}, "ExecuteCommandCutsceneTruck");
    table.AddUnbuilt({191}, "ExecuteCommandCutsceneDolly");
    table.AddUnbuilt({192}, "ExecuteCommandCutsceneBoom");
    table.AddUnbuilt({193}, "ExecuteCommandCutscenePan");
    table.AddUnbuilt({194}, "ExecuteCommandCutsceneTilt");
    table.AddUnbuilt({201}, "ExecuteCommandCutsceneRoll");
    table.AddUnbuilt({210}, "ExecuteCommandCutsceneZoom");
    table.AddUnbuilt({242}, "ExecuteCommandCutsceneSetZoom");
    table.AddUnbuilt({185}, "ExecuteCommandCutsceneMoveToPosition");
    table.AddUnbuilt({186}, "ExecuteCommandCutsceneMoveToObject");
    table.AddUnbuilt({183}, "ExecuteCommandCutsceneTargetPosition");
    table.AddUnbuilt({184}, "ExecuteCommandCutsceneTargetObject");
    table.AddUnbuilt({323}, "ExecuteCommandCutsceneTargetMidpoint");
    table.AddUnbuilt({187}, "ExecuteCommandCutsceneOrbitPosition");
    table.AddUnbuilt({188}, "ExecuteCommandCutsceneOrbitObject");
    table.AddUnbuilt({245}, "ExecuteCommandCutsceneSetOrientation");
    table.AddUnbuilt({221}, "ExecuteCommandCutsceneStopOrbit");
    table.AddUnbuilt({238}, "ExecuteCommandCutsceneStop");
    table.AddUnbuilt({211}, "ExecuteCommandCutsceneClearTarget");
    table.AddUnbuilt({246}, "ExecuteCommandCutsceneLoadWaypoint");
    table.AddUnbuilt({359}, "ExecuteCommandCutsceneWaypointOrientation");
    table.AddUnbuilt({253}, "ExecuteCommandCutsceneCameraAnimation");
    table.AddUnbuilt({356, 357}, "ExecuteCommandCutsceneGetPositionOrientation");
    table.AddUnbuilt({352}, "ExecuteCommandCutsceneGetDialogSide");
    table.AddUnbuilt({354, 355}, "ExecuteCommandCutsceneGetSpeakerListener");
    table.AddUnbuilt({34, 35}, "ExecuteCommandGetCameraTag");
    table.AddUnbuilt({257, 342}, "ExecuteCommandCutsceneDialogShot");
    table.AddUnbuilt({348}, "ExecuteCommandSetDialogShotConstraint");
    table.AddUnbuilt({955}, "ExecuteCommandResetCamera");
    table.AddUnbuilt({45}, "ExecuteCommandSetCameraLocation");
    table.AddUnbuilt({310}, "ExecuteCommandSetLockCamera");
    table.AddUnbuilt({915}, "ExecuteCommandGetInitialCombatCameraAngle");
    table.AddUnbuilt({916}, "ExecuteCommandSetInitialCombatCameraAngle");
    table.AddUnbuilt({567}, "ExecuteCommandSetIgnoreCombatEndTransition");
    table.AddUnbuilt({504}, "ExecuteCommandSetCutSceneCameraMode");
}
