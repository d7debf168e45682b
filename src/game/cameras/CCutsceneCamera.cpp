// The cut-scene camera's channels, its frame, and its holds on the conversation.

#include "game/cameras/CCutsceneCamera.h"

#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/cameras/Pointer.h"
#include "game/campaign/CCampaign.h"
#include "game/world/CArea.h"

#include <algorithm>
#include <bit>

namespace {

// The two share one target and one timer, and so they end together.
constexpr uint32_t TargetChannels = CameraChannel::TargetPosition | CameraChannel::TargetObject;

CGameObject_AI* AIOf(CGameObject* object) {
    return object ? object->GetCGameObject_AI() : nullptr;
}

} // namespace

// Replaces the whole ramp: what an earlier one had left to do is dropped.
void CCutsceneCamera::Ramp::Start(float amount, float time, bool accelerate) {
    *this = {amount, time, 0, accelerate};
}

// Needs a duration above 0. The steps add up to `total` even if the last frame goes past the end,
// because the time is clamped.
float CCutsceneCamera::Ramp::Step(float dt) {
    const auto done = [&] {
        const float t = std::min(elapsed / duration, 1.0f);
        // Speeds up over the first half and slows down over the second: a quarter of the time
        // gives 0.125 of the way, half gives 0.5 and three quarters 0.875.
        return !accelerates ? t : t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
    };
    const float before = done();
    elapsed += dt;
    return total * (done() - before);
}

CCutsceneCamera::CCutsceneCamera(CZypObject* camera, CObjectId owner)
    : CBehaviourCamera(camera, CameraType::Cutscene)
    , m_vSavedPosition(camera->GetPosition())
    , m_qSavedOrientation(camera->GetOrientation()) {
    Reset(camera, owner);
}

CCutsceneCamera::~CCutsceneCamera() {
    // GetCamera goes through m_pObject, so the view angle is given back only while there is a
    // camera.
    if (m_pObject)
        GetCamera()->SetViewAngle(m_fDefaultViewAngle);
}

void CCutsceneCamera::Reset(CZypObject* camera, CObjectId owner) {
    // Must come before the new owner is set: the holds are released on the conversation of whoever
    // m_oidOwner names at that moment.
    Stop();
    m_pObject = camera;
    m_oidOwner = owner;
    // A talk inside a cut-scene begins with whatever zoom that has.
    m_fDefaultViewAngle =
        IsCutsceneRunning() ? Campaign()->GetViewAngleBeforeCutscene() : GetCamera()->GetViewAngle();
    m_shots = {};
    m_nCameraMode = 0;
}

CZypCamera* CCutsceneCamera::GetCamera() const {
    return m_pObject->AsCZypCamera();
}

// Looked up by its id each time, so callers have to expect null.
CGameObject* CCutsceneCamera::GetOwner() const {
    return FindObject(m_oidOwner);
}

CConversation* CCutsceneCamera::GetConversation() const {
    const CGameObject_AI* ai = AIOf(GetOwner());
    return ai ? ai->GetConversation() : nullptr;
}

// --- Channels

void CCutsceneCamera::StartChannel(uint32_t channel, bool hold) {
    m_nActiveChannels |= channel;
    if (hold)
        SetPauseConversationStateOn(channel);
}

// Takes a mask of one or more channels. Their holds go with them, so that an ended channel doesn't
// keep the conversation waiting.
void CCutsceneCamera::EndChannels(uint32_t channels) {
    m_nActiveChannels &= ~channels;
    SetPauseConversationStateOff(channels);
}

void CCutsceneCamera::Stop() {
    m_commandQueue = {};
    EndMoves();
}

// The next queued waypoint begins with this too, and so the queue stays.
void CCutsceneCamera::EndMoves() {
    EndChannels(CameraChannel::All);
    ClearTarget(false);
}

void CCutsceneCamera::ClearTarget(bool lookPointSet) {
    EndChannels(TargetChannels);
    m_fTurnDuration = m_fTurnElapsed = 0;
    m_oidTarget = m_oidSecondTarget = CObjectId();
    m_fTargetHeightOffset = 0;
    m_nTargetMode = TargetMode::LookAt;
    m_bLookPointSet = lookPointSet;
}

void CCutsceneCamera::SetPauseConversationStateOn(uint32_t channel) {
    if (!GetOwner())
        return;
    // A channel that is started again gives up its old hold first, and so counts only once.
    SetPauseConversationStateOff(channel);
    if (CGameObject_AI* ai = AIOf(GetOwner()); ai && ai->m_oidConversationOwner == m_oidOwner)
        ++ai->m_nConversationWaitCount;
    m_nPauseHolds |= channel;
}

void CCutsceneCamera::SetPauseConversationStateOff(uint32_t channels) {
    // One for each channel that really held: releasing three channels of which two hold gives 2.
    // Releasing again gives 0 and changes nothing.
    const int released = std::popcount(m_nPauseHolds & channels);
    m_nPauseHolds &= ~channels;
    if (CGameObject_AI* ai = released > 0 ? AIOf(GetOwner()) : nullptr)
        ai->m_nConversationWaitCount = std::max(ai->m_nConversationWaitCount - released, 0);
}

// --- The frame

int CCutsceneCamera::Control(float dt) {
    // While this panel is up the channels' time stands still, and the shake of the last frame
    // stays on the camera.
    if (!m_pObject || IsAnyPanelUp({Panel::InputPanic}))
        return 0;
    if (!Campaign()->IsInCutscene())
        HidePointerInPlayUnlessUp(
            {Panel::Confirmation, Panel::InGameLoop, Panel::StyleSelectQuick, Panel::MGSpecialSelect});
    // Everything up to AddShake works on the pose without the shake. Otherwise the shake would get
    // into the moves and build up.
    RemoveShake();
    UpdatePosition(dt);
    UpdateSceneFocus();
    UpdateRotations(dt);
    UpdateTurns(dt);
    if (const float zoom = StepChannel(m_zoom, CameraChannel::Zoom | CameraChannel::SetZoom, dt); zoom != 0)
        GetCamera()->SetViewAngle(GetCamera()->GetViewAngle() + zoom);
    // Runs after the channels' steps, so a channel that ended in this frame is no longer active
    // when the queue is updated.
    m_commandQueue.Update(*this);
    UpdateShake(dt);
    AddShake();
    return 0;
}

// What the channel does in this frame. It ends with its ramp.
float CCutsceneCamera::StepChannel(Ramp& ramp, uint32_t channels, float dt) {
    if (!(m_nActiveChannels & channels))
        return 0;
    // The step is taken before the end is tested, so the last part of the ramp still reaches the
    // camera. Channels in one mask share the ramp and end together.
    const float step = ramp.Step(dt);
    if (ramp.HasEnded())
        EndChannels(channels);
    return step;
}

void CCutsceneCamera::UpdatePosition(float dt) {
    const auto step = [&](Translation& translation, uint32_t channels) {
        return translation.direction * StepChannel(translation.ramp, channels, dt);
    };
    Vector position = m_pObject->GetPosition();
    // The speed is measured along the circle: at a radius of 4, a speed of 2 turns the camera by
    // 0.5 radians per second. Height and radius stay the same. There is no ramp here, so the orbit
    // goes on until its channel is ended.
    if (m_nActiveChannels & CameraChannel::Orbit) {
        const Vector arm = position - m_vOrbitCentre;
        // Right above or below the centre there is no circle to follow, and the division would be
        // by zero.
        if (const float radius = std::hypot(arm.x, arm.y); radius > 0)
            position = m_vOrbitCentre + Quaternion(zaxis, -m_fOrbitSpeed * dt / radius) * arm;
    }
    position += step(m_move, CameraChannel::MoveToPosition | CameraChannel::MoveToObject);
    position += step(m_truck, CameraChannel::Truck);
    position += step(m_dolly, CameraChannel::Dolly);
    position += step(m_boom, CameraChannel::Boom);
    m_pObject->SetPosition(position);
}

void CCutsceneCamera::UpdateSceneFocus() {
    CZypScene* scene = m_pObject->GetScene();
    if (!scene)
        return;
    // The look point is moved to the ground for good where a height is found. Without a look point
    // or a visible object, the focus stays where it was.
    if (m_bLookPointSet) {
        const float ground = ActiveArea() ? ActiveArea()->ComputeHeight(m_vLookPoint, 0, 0) : NoHeight;
        if (ground != NoHeight)
            m_vLookPoint.z = ground;
        scene->SetSceneFocus(m_vLookPoint);
    } else if (CZypObject* nearest = scene->GetClosestVisibleObjectToObject(m_pObject)) {
        scene->SetSceneFocus(nearest->GetPosition());
    }
}

void CCutsceneCamera::UpdateRotations(float dt) {
    if (const float degrees = StepChannel(m_pan, CameraChannel::Pan, dt); degrees != 0)
        Pan(degrees, 0, false, m_bPanAboutCameraUp, false);
    if (const float degrees = StepChannel(m_tilt, CameraChannel::Tilt, dt); degrees != 0)
        Tilt(degrees, 0, false, false);
    if (const float degrees = StepChannel(m_bank, CameraChannel::Bank, dt); degrees != 0)
        Bank(degrees, 0, false, false);
}

// Turns the camera toward the target orientation, and gives the share of the turn that is done.
float CCutsceneCamera::StepTurn(float dt) {
    m_fTurnElapsed = std::min(m_fTurnElapsed + dt, m_fTurnDuration);
    // A turn without a duration is done at once.
    const float done = m_fTurnDuration > 0 ? m_fTurnElapsed / m_fTurnDuration : 1;
    // Always blends from the fixed start, so errors don't add up and the target may change on the
    // way. The end is set exactly.
    m_pObject->SetOrientation(done < 1 ? slerp(m_qStartOrientation, m_qTargetOrientation, done)
                                       : m_qTargetOrientation);
    return done;
}

void CCutsceneCamera::UpdateTurns(float dt) {
    if (m_nActiveChannels & CameraChannel::Orientation && StepTurn(dt) >= 1)
        EndChannels(CameraChannel::Orientation);
    if (!(m_nActiveChannels & TargetChannels))
        return;
    CGameObject* target = FindObject(m_oidTarget);
    // Worked out anew in each frame, so that the camera follows a target that moves. Without an
    // object the fixed point counts.
    SetDesiredTargetOrientation(
        target ? GetIdealTargetPosition(target, FindObject(m_oidSecondTarget), m_fTargetHeightOffset)
               : m_vTargetPoint,
        m_nTargetMode);
    // Only the hold ends here, not the channel. The conversation can go on while the camera stays
    // on its target, unlike the plain turn above, which is over.
    if (StepTurn(dt) >= 1)
        SetPauseConversationStateOff(TargetChannels);
}

// The shake lies on the camera from the end of one frame to the start of the next.
void CCutsceneCamera::AddShake() {
    m_bShaken = true;
    Pan(-m_fShakeYaw, 0, false, true, false);
    Tilt(m_fShakePitch, 0, false, false);
}

void CCutsceneCamera::RemoveShake() {
    // Nothing is taken off before the first shake has been added, or twice for the same one.
    if (!std::exchange(m_bShaken, false))
        return;
    // Undoes AddShake in the opposite order, because turns about different axes can't be swapped.
    // Yaw and pitch must still have the values that were added, so UpdateShake may change them
    // only after this.
    Tilt(-m_fShakePitch, 0, false, false);
    Pan(m_fShakeYaw, 0, false, true, false);
}
