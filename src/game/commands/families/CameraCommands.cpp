// The cut-scene's camera, and the little that scripts can tell the other cameras.

#include "core/base/FormatText.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraWaypoint.h"
#include "game/cameras/CCutsceneCamera.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/families/Families.h"
#include "game/conversation/CConversation.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"

namespace {

using OptionalFlag = std::optional<bool>;

// Null outside cut-scene mode.
CCutsceneCamera* CutsceneCamera() {
    // The gate for most commands below: a handler that gets null does nothing or returns a default
    // value. The campaign is used without a test of its own, so this relies on one being there
    // whenever a cut-scene runs. Null can also come from the campaign itself, so callers test the
    // result and not the mode.
    return IsCutsceneRunning() ? Campaign()->GetCutsceneCameraBehavior() : nullptr;
}

// --- Moves from where the camera is

template <auto Move>
void ExecuteCommandCutsceneMove(float amount, float seconds, bool wait, OptionalFlag smooth) {
    // The table names the camera's method as the template argument, so one body serves all moves
    // that take an amount, a time and the two flags. A method with other parameters doesn't fit
    // and needs its own handler, as Pan does. A missing smooth flag counts as false.
    if (CCutsceneCamera* camera = CutsceneCamera())
        (camera->*Move)(amount, seconds, wait, smooth.value_or(false));
}

void ExecuteCommandCutscenePan(float degrees, float seconds, bool wait, OptionalFlag smooth) {
    // Pan takes one more flag than the other moves. Scripts have no say in it, so it is fixed
    // here.
    constexpr bool AboutCameraUp = false;
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->Pan(degrees, seconds, wait, AboutCameraUp, smooth.value_or(false));
}

// --- Moves to a place

void ExecuteCommandCutsceneMoveToPosition(const Vector& point, float stopShort, float seconds, bool wait,
                                          OptionalFlag smooth) {
    // The point is passed on as it is, with stopShort beside it for the camera to apply. Nothing
    // is worked out here.
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->MoveToPosition(point, stopShort, seconds, wait, smooth.value_or(false));
}

void ExecuteCommandCutsceneMoveToObject(CObjectId target, float stopShort, float seconds, bool wait,
                                        OptionalFlag smooth) {
    // Passes the id and not a position, so finding the object is up to the camera.
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->MoveToObject(target, stopShort, seconds, wait, smooth.value_or(false));
}

void ExecuteCommandCutsceneLoadWaypoint(CObjectId waypoint, float seconds, OptionalFlag queued,
                                        OptionalFlag smooth) {
    // An invalid id ends the command before the camera is asked for. Without the optional flags
    // the waypoint is neither queued nor smoothed.
    if (CCutsceneCamera* camera = waypoint.IsValid() ? CutsceneCamera() : nullptr)
        camera->LoadCameraWaypoint(waypoint, seconds, queued.value_or(false), smooth.value_or(false));
}

void ExecuteCommandCutsceneOrbitPosition(const Vector& centre, float speed) {
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->OrbitPosition(centre, speed);
}

void ExecuteCommandCutsceneOrbitObject(CObjectId centre, float speed) {
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->OrbitObject(centre, speed);
}

void ExecuteCommandCutsceneStopOrbit() {
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->StopOrbit();
}

void ExecuteCommandCutsceneStop() {
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->Stop();
}

void ExecuteCommandCutsceneCameraAnimation(const CExoString& model, const CExoString& animation,
                                           float viewAngle, bool loop, bool wait) {
    // Goes to the campaign and not to the camera behavior, so it tests the mode itself instead of
    // calling CutsceneCamera.
    if (IsCutsceneRunning())
        Campaign()->CutsceneCameraAnimation(model, animation, viewAngle, loop, wait);
}

// --- Aiming

void ExecuteCommandCutsceneTargetPosition(const Vector& point, float seconds, bool wait) {
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->TargetPosition(point, seconds, wait);
}

// The short form has only the wait flag after the time.
void ExecuteCommandCutsceneTargetObject(CommandCall& call, CObjectId target, float seconds) {
    // These values stand when the script uses the short form: no offset, and a plain look at the
    // target.
    float heightOffset = 0;
    TargetMode mode = TargetMode::LookAt;
    bool wait = false;
    // Target and time are already taken when the handler starts, so the count covers only what
    // follows them. One argument left means just the wait flag, and three mean height, mode and
    // wait. They are taken in the script's order, so the two calls inside can't be swapped.
    if (call.ArgumentsLeft() != 1) {
        call.Take(heightOffset);
        call.Take(mode);
    }
    call.Take(wait);
    // A failed read would leave some values at their defaults, so the camera is then not touched
    // at all.
    if (CCutsceneCamera* camera = call.HasFailed() ? nullptr : CutsceneCamera())
        camera->TargetObject(target, seconds, heightOffset, mode, wait);
}

void ExecuteCommandCutsceneTargetMidpoint(CObjectId first, CObjectId second, float seconds, bool wait) {
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->TargetMidpoint(first, second, seconds, wait);
}

void ExecuteCommandCutsceneSetOrientation(const Vector& direction, float seconds, bool wait) {
    // The script gives a direction to look in, not a point to look at. It is turned into an
    // orientation with the z axis as up.
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->SetOrientation(CZypCamera::GetLookAtOrientation(direction, zaxis), seconds, wait);
}

void ExecuteCommandCutsceneClearTarget() {
    if (CCutsceneCamera* camera = CutsceneCamera())
        camera->ClearTarget(false);
}

// --- Asking

enum PoseCommand { GetPosition = 356, GetOrientation = 357 };

// Serves two commands. The enumerators are the command numbers themselves, used both in the table
// and in the comparison with the number of the call.
Vector ExecuteCommandCutsceneGetPositionOrientation(CommandCall& call) {
    const CCutsceneCamera* camera = CutsceneCamera();
    if (!camera)
        return {};
    // The position is read from the main camera, but the angles come from the cut-scene's
    // behavior, as yaw, pitch and roll and not as a direction.
    return call.Number() == GetPosition ? MainCamera()->GetPosition() : camera->GetYawPitchRoll();
}

Vector ExecuteCommandCutsceneWaypointOrientation(CGameObject* waypoint) {
    // The object must be a camera waypoint. Anything else gives the same default vector as calling
    // this outside a cut-scene.
    return IsCutsceneRunning() && waypoint && waypoint->AsCCameraWaypoint() ? waypoint->GetOrientation()
                                                                            : Vector{};
}

// --- Shots of a dialogue

enum ShotCommand { TakeShot = 257, TryShot = 342 };

void ExecuteCommandCutsceneDialogShot(CommandCall& call, ShotType type, ShotSize size, ShotFraming framing,
                                      float raise, bool ofListener, std::optional<CObjectId> speaker,
                                      std::optional<CObjectId> listener, OptionalFlag useCameraHook,
                                      std::optional<ShotSide> side) {
    // Both commands take the shot in the same way, and differ only in whether the script hears how
    // it went.
    CCutsceneCamera* camera = CutsceneCamera();
    // Without a camera the right side isn't evaluated and the answer is false. Participants left
    // out become empty ids, and a side left out is passed as undecided.
    const bool wasClear =
        camera && camera->DialogShotCamera({type, size, framing}, raise, ofListener,
                                           speaker.value_or(CObjectId()), listener.value_or(CObjectId()),
                                           useCameraHook.value_or(false), side.value_or(ShotSide::Undecided));
    // Only 342 has a result. For 257 nothing may be given back, since the script doesn't expect a
    // value.
    if (call.Number() == TryShot)
        call.Give(wasClear);
}

int32_t ExecuteCommandCutsceneGetDialogSide() {
    const CCutsceneCamera* camera = CutsceneCamera();
    // Undecided also stands for having no cut-scene camera, so a script can't tell the two apart.
    return static_cast<int32_t>(camera ? camera->GetDialogSide() : ShotSide::Undecided);
}

enum PartCommand { GetSpeaker = 354, GetListener = 355 };

CObjectId ExecuteCommandCutsceneGetSpeakerListener(CommandCall& call) {
    const CCutsceneCamera* camera = CutsceneCamera();
    // The conversation is the one the camera is showing, whatever object runs the script.
    const CConversation* conversation = camera ? camera->GetConversation() : nullptr;
    if (!conversation)
        return {};
    return call.Number() == GetSpeaker ? conversation->m_oidSpeaker : conversation->m_oidListener;
}

enum TagCommand { TagOfEntry = 34, TagOfReplies = 35 };

CExoString ExecuteCommandGetCameraTag(CommandCall& call) {
    // Goes through the running object's own conversation and not the camera's, so it also answers
    // outside a cut-scene.
    const CConversation* conversation = call.SelfAI() ? call.SelfAI()->GetConversation() : nullptr;
    const ConversationEntry* entry = conversation ? conversation->GetCurrentEntry() : nullptr;
    if (!entry)
        return {};
    // Number 34 reads the tag for the entry, 35 the one for the replies to it. Both sit in the
    // same current entry.
    return call.Number() == TagOfEntry ? entry->cameraEntry : entry->cameraReplies;
}

void ExecuteCommandSetDialogShotConstraint(int32_t mask) {
    // The cast keeps the bits as they are: a script's -1 becomes a mask with all 32 bits set. A
    // campaign is enough here, and no cut-scene need be running.
    if (Campaign())
        Campaign()->m_nDialogShotConstraint = static_cast<uint32_t>(mask);
}

// --- During play

void ExecuteCommandResetCamera() {
    if (CBehaviourCamera* behavior = CurrentCameraBehavior())
        behavior->ResetPosition();
}

// The last parameter has no name because its value is ignored. It is still listed so that a script
// may pass it.
void ExecuteCommandSetCameraLocation(CommandCall& call, float yaw, std::optional<float> distance,
                                     std::optional<float> pitch, std::optional<int32_t>) {
    // Scripts pass -1 for a value to be left alone, which also means that a yaw, distance or pitch
    // of exactly -1 can't be set.
    constexpr float Unchanged = -1;
    // A script's facing counts from +x, and the camera's yaw from +y.
    constexpr float QuarterTurn = 90;
    CZypCamera* camera = MainCamera();
    if (!call.HasSelf() || !camera)
        return;
    // The test comes before the quarter turn is taken off, since -1 is a mark and not an angle. A
    // facing of 90, along +y, is sent as yaw 0, and a facing of 0 as yaw -90.
    if (yaw != Unchanged)
        camera->BehaviorMessage(FormatText("yaw %f", yaw - QuarterTurn).CStr());
    // A missing distance and a given -1 both end up as Unchanged, so the optional is read only
    // when it holds a value. The pitch below works the same way.
    if (distance.value_or(Unchanged) != Unchanged)
        camera->BehaviorMessage(FormatText("dist %f", *distance).CStr());
    if (pitch.value_or(Unchanged) != Unchanged)
        camera->BehaviorMessage(FormatText("pitch %f", *pitch).CStr());
}

void ExecuteCommandSetLockCamera(bool locked) {
    // The manager is tested along with the player because the lock is stored in it.
    if (!Player() || !Player()->m_pCamTransitionManager)
        return;
    Player()->m_pCamTransitionManager->m_bLocked = locked;
    // A cut-scene that ended meanwhile has left its camera behind.
    if (!locked && !IsCutsceneRunning() && CurrentCameraType() == CameraType::Cutscene)
        Player()->RestoreDefRoomCameraBehavior();
}

void ExecuteCommandSetCutSceneCameraMode(int32_t mode) {
    // The cast to CCutsceneCamera is valid only because the type was just compared. This goes by
    // the camera in use and not by the mode, so it also works on a cut-scene camera that is still
    // in place afterwards.
    if (CurrentCameraType() == CameraType::Cutscene)
        static_cast<CCutsceneCamera*>(CurrentCameraBehavior())->m_nCameraMode = mode;
}

float ExecuteCommandGetInitialCombatCameraAngle(CTrigger* trigger) {
    constexpr float WithoutCombatArea = 45;
    // No trigger, and a trigger without a combat area, both lead to the fixed angle.
    const CCombatAreaInfo* area = trigger ? trigger->GetCombatAreaInfo() : nullptr;
    return area ? area->m_fInitialCameraAngle : WithoutCombatArea;
}

bool ExecuteCommandSetInitialCombatCameraAngle(CTrigger* trigger, float angle) {
    CCombatAreaInfo* area = trigger ? trigger->GetCombatAreaInfo() : nullptr;
    if (area)
        area->m_fInitialCameraAngle = angle;
    // Tells the script whether there was a combat area to store the angle in.
    return area != nullptr;
}

void ExecuteCommandSetIgnoreCombatEndTransition(bool ignore) {
    if (Player())
        Player()->m_bIgnoreCombatEndTransition = ignore;
}

} // namespace

// Entries with a list in braces share one handler, which finds out from the number of the call
// which command was meant.
void AddCameraCommands(CommandTable& table) {
    table.Add(190, ExecuteCommandCutsceneMove<&CCutsceneCamera::Truck>);
    table.Add(191, ExecuteCommandCutsceneMove<&CCutsceneCamera::Dolly>);
    table.Add(192, ExecuteCommandCutsceneMove<&CCutsceneCamera::Boom>);
    table.Add(193, ExecuteCommandCutscenePan);
    table.Add(194, ExecuteCommandCutsceneMove<&CCutsceneCamera::Tilt>);
    table.Add(201, ExecuteCommandCutsceneMove<&CCutsceneCamera::Bank>);
    table.Add(210, ExecuteCommandCutsceneMove<&CCutsceneCamera::Zoom>);
    table.Add(242, ExecuteCommandCutsceneMove<&CCutsceneCamera::SetZoom>);

    table.Add(185, ExecuteCommandCutsceneMoveToPosition);
    table.Add(186, ExecuteCommandCutsceneMoveToObject);
    table.Add(246, ExecuteCommandCutsceneLoadWaypoint);
    table.Add(187, ExecuteCommandCutsceneOrbitPosition);
    table.Add(188, ExecuteCommandCutsceneOrbitObject);
    table.Add(221, ExecuteCommandCutsceneStopOrbit);
    table.Add(238, ExecuteCommandCutsceneStop);
    table.Add(253, ExecuteCommandCutsceneCameraAnimation);

    table.Add(183, ExecuteCommandCutsceneTargetPosition);
    table.Add(184, ExecuteCommandCutsceneTargetObject);
    table.Add(323, ExecuteCommandCutsceneTargetMidpoint);
    table.Add(245, ExecuteCommandCutsceneSetOrientation);
    table.Add(211, ExecuteCommandCutsceneClearTarget);

    // The enumerators stand here in place of bare numbers, so the table and the handler can't
    // drift apart.
    table.Add({GetPosition, GetOrientation}, ExecuteCommandCutsceneGetPositionOrientation);
    table.Add(359, ExecuteCommandCutsceneWaypointOrientation);

    table.Add({TakeShot, TryShot}, ExecuteCommandCutsceneDialogShot);
    table.Add(352, ExecuteCommandCutsceneGetDialogSide);
    table.Add({GetSpeaker, GetListener}, ExecuteCommandCutsceneGetSpeakerListener);
    table.Add({TagOfEntry, TagOfReplies}, ExecuteCommandGetCameraTag);
    table.Add(348, ExecuteCommandSetDialogShotConstraint);

    table.Add(955, ExecuteCommandResetCamera);
    table.Add(45, ExecuteCommandSetCameraLocation);
    table.Add(310, ExecuteCommandSetLockCamera);
    table.Add(504, ExecuteCommandSetCutSceneCameraMode);
    table.Add(915, ExecuteCommandGetInitialCombatCameraAngle);
    table.Add(916, ExecuteCommandSetInitialCombatCameraAngle);
    table.Add(567, ExecuteCommandSetIgnoreCombatEndTransition);
}
