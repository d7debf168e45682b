/*
 * Holds what the camera behaviours share: the lookup of the one that drives the main camera, a
 * timed shake, a spring step and the tie to a followed object. Shake only stores its times;
 * UpdateShake counts them down and leaves the angles in two fields, which nothing here applies to
 * the camera. The spring keeps its speed in m_vVelocity from call to call.
 */
#include "game/cameras/CBehaviourCamera.h"

#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/cameras/CCamTransitionManager.h"
#include "platform/win32/runtime/Runtime.h"

#include <algorithm>

namespace {

constexpr float ShakePeriod = 30; // in milliseconds
constexpr float ShakeAmplitude = 40 * RadiansPerDegree;

// Each axis takes part in a frame's shake by chance.
float ShakeOrRest(float amplitude) {
    return rand_wincompatible() % 2 ? -amplitude : 0;
}

} // namespace

CBehaviourCamera* CurrentCameraBehavior() {
    CZypBehavior* behavior = MainCamera() ? MainCamera()->GetBehavior(BehaviorType::Any) : nullptr;
    // Camera types are numbered from Plain upward. A lower number is some other behaviour, for
    // which the cast below would be wrong.
    const bool isCamera = behavior && behavior->GetType() >= static_cast<int>(CameraType::Plain);
    return isCamera ? static_cast<CBehaviourCamera*>(behavior) : nullptr;
}

CameraType CurrentCameraType() {
    CBehaviourCamera* behavior = CurrentCameraBehavior();
    return behavior ? static_cast<CameraType>(behavior->GetType()) : CameraType::None;
}

CBehaviourCamera::~CBehaviourCamera() {
    // The manager holds this object in a unique_ptr, and has to let go of it or it would delete it
    // a second time.
    if (m_pTransitionManager)
        m_pTransitionManager->CleanCameraPointer(m_type);
}

void CBehaviourCamera::Shake(int type, int delayMs, int durationMs) {
    m_nShakeType = type;
    m_nShakeDelay = delayMs;
    m_nShakeTimeLeft = durationMs;
}

void CBehaviourCamera::UpdateShake(float dt) {
    if (m_nShakeTimeLeft <= 0) {
        m_fShakeYaw = m_fShakePitch = 0;
        return;
    }
    if (m_nShakeDelay < 0)
        return;
    int milliseconds = FloatToInt(dt * 1000);
    if (m_nShakeDelay > milliseconds) {
        m_nShakeDelay -= milliseconds;
        return;
    }
    // What the delay leaves of the frame already counts as shaking: a delay of 10 in a frame of 16
    // takes 6 off the time left.
    milliseconds -= std::exchange(m_nShakeDelay, 0);
    if (m_nShakeTimeLeft <= milliseconds) {
        Shake(0, 0, 0);
        m_fShakeYaw = m_fShakePitch = 0;
        return;
    }
    const float amplitude =
        ShakeAmplitude * std::sin(2 * HalfTurn * static_cast<float>(m_nShakeTimeLeft) / ShakePeriod);
    m_fShakeYaw = ShakeOrRest(amplitude);
    m_fShakePitch = ShakeOrRest(amplitude);
    m_nShakeTimeLeft -= milliseconds;
}

Vector CBehaviourCamera::InterpolatePosition(float dt, const Vector& wanted, float stiffness, float damping) {
    return InterpolatePosition(dt, m_pObject->GetPosition(), wanted, stiffness, damping);
}

Vector CBehaviourCamera::InterpolatePosition(float dt, const Vector& from, const Vector& wanted,
                                             float stiffness, float damping) {
    const float step = std::min(dt, LongestStep);
    // The speed is renewed before the position uses it, which keeps the spring steadier than
    // moving by the old speed would.
    m_vVelocity += ((wanted - from) * stiffness - m_vVelocity * damping) * step;
    return from + m_vVelocity * step;
}

CFollowingCamera::CFollowingCamera(CZypObject* camera, CZypObject* followed, CameraType type)
    : CBehaviourCamera(camera, type) {
    SetFollowedObject(followed);
}

void CFollowingCamera::SetFollowedObject(CZypObject* followed) {
    // Must come before the pointer changes, or the old object would stay a dependency.
    RemoveDependency(m_pFollowed);
    m_pFollowed = followed;
    if (followed)
        AddDependency(followed);
}

Vector CFollowingCamera::GetHookPosition() const {
    Vector hook = m_pFollowed->GetPosition();
    m_pFollowed->GetPartPosition("camerahook", &hook, nullptr);
    return hook;
}

Vector CFollowingCamera::GetFollowedForward() const {
    return normalize(m_pFollowed->GetOrientation() * yaxis);
}

void CFollowingCamera::FocusSceneOnFollowed() const {
    if (CZypScene* scene = m_pFollowed->GetScene())
        scene->SetSceneFocus(m_pFollowed->GetPosition());
}
