/*
 * Gives an object of the scene a lens. Attachment and behaviours go to Gob, and yaw, pitch and
 * distance are read from the follow behaviour that SetFollow installs. Animate first moves a
 * running view angle animation on, and the angle it leaves in m_fViewAngle feeds HalfAngleTangent,
 * from which pixels and directions are converted.
 */
#include "engine/scene/Camera.h"

#include "engine/animation/CZypBehaviorCameraFollow.h"

namespace {

// How far an animation has come when this fraction of its time is over. Nothing for an unknown easing.
std::optional<float> Ease(int easing, float fraction) {
    // With HalfTurn as half a turn in radians, each curve runs from 0 to 1 at its own pace: at
    // half time Linear and InAndOut give 0.5, In about 0.29 and Out about 0.71.
    switch (easing) {
    case Easing_Linear:
        return fraction;
    case Easing_InAndOut:
        return 0.5f * (1 - std::cos(HalfTurn * fraction));
    case Easing_In:
        return 1 - std::cos(HalfTurn * fraction / 2);
    case Easing_Out:
        return std::sin(HalfTurn * fraction / 2);
    }
    return std::nullopt;
}

float FollowValue(const Gob& camera, float (CZypBehaviorCameraFollow::*value)() const) {
    const CZypBehaviorCameraFollow* follow =
        camera.m_behavior ? camera.m_behavior->AsBehaviorCameraFollow() : nullptr;
    return follow ? (follow->*value)() : 0;
}

} // namespace

CZypCamera* NewCZypCamera(const char* name) {
    return new Camera(name);
}

Camera::Camera(const char* name)
    : Gob(name) {
    m_viewVolume.allocate(ViewPlaneCount);
    m_viewVolume.count = ViewPlaneCount;
}

Camera::~Camera() {
    // A frame in stages that is still open must be finished while the camera is whole. After that
    // no global may point at it.
    FinishMultistageRender();
    if (CurrentCamera == this)
        CurrentCamera = nullptr;
    if (g_pLastCamera == this)
        g_pLastCamera = nullptr;
}

void Camera::Render() {
    // A camera is drawn only as an object in another camera's picture, not in its own.
    if (CurrentCamera && CurrentCamera != this)
        Gob::Render();
}

void Camera::Animate(float dt) {
    AdvanceViewAngle(dt);
    Gob::Animate(dt);
}

void Camera::AnimateExternal(float dt) {
    Gob::AnimateExternal(dt);
}

int Camera::AttachToScene(CZypScene* scene, int flags) {
    return Gob::AttachToScene(scene, flags);
}

CZypBehavior* Camera::AttachToObject(CZypObject* target, const char* partName, int kind, int flags) {
    return Gob::AttachToObject(target, partName, kind, flags);
}

CZypBehavior* Camera::AttachToPart(CZypObject* target, CZypPart* part, int kind, int flags) {
    return Gob::AttachToPart(target, part, kind, flags);
}

void Camera::SetBehavior(CZypBehavior* behavior, bool owned) {
    Gob::SetBehavior(behavior, owned);
}

CZypBehavior* Camera::GetBehavior(int type) {
    return Gob::GetBehavior(type);
}

void Camera::BehaviorMessage(const char* message) {
    Gob::BehaviorMessage(message);
}

void Camera::SetPosition(Vector position) {
    m_position = position;
}

void Camera::SetOrientation(Quaternion orientation) {
    // A single NaN would spread to whatever is computed from the orientation, so a default one
    // takes its place.
    const bool broken = IsNan(orientation.w) || IsNan(Vector{orientation.x, orientation.y, orientation.z});
    m_orientation = broken ? Quaternion() : orientation;
}

Vector Camera::GetPosition() {
    return m_position;
}

Quaternion Camera::GetOrientation() {
    return m_orientation;
}

CZypObject* Camera::HitCheck(Vector start, Vector end, Vector* hitPoint) {
    return Gob::HitCheck(start, end, hitPoint, nullptr);
}

void Camera::SetFollow(CZypObject* object) {
    SetBehavior(object ? new CZypBehaviorCameraFollow(this, object) : nullptr, true);
}

float Camera::GetYaw() {
    return FollowValue(*this, &CZypBehaviorCameraFollow::GetYaw);
}

float Camera::GetPitch() {
    return FollowValue(*this, &CZypBehaviorCameraFollow::GetPitch);
}

float Camera::GetDist() {
    return FollowValue(*this, &CZypBehaviorCameraFollow::GetDist);
}

void Camera::SetViewPort(int x, int y, int width, int height) {
    // At least one pixel each way keeps later divisions by width and height valid, and makes
    // HasOwnViewport true from then on.
    m_viewport = {x, y, std::max(width, 1), std::max(height, 1)};
}

void Camera::GetClipDist(float* clipNear, float* clipFar) {
    *clipNear = m_fNearClip;
    *clipFar = m_fFarClip;
}

void Camera::SetClipDist(float clipNear, float clipFar) {
    m_fNearClip = clipNear;
    m_fFarClip = clipFar;
}

void Camera::BeginViewAngleAnimation(float target, float duration, int easing) {
    // The reset puts the angle back to DefaultViewAngle, so the new animation starts from there
    // and not from the angle reached.
    if (m_viewAngleAnimation)
        EndViewAngleAnimation(true);
    m_viewAngleAnimation = ViewAngleAnimation{duration, 0, m_fViewAngle, target, easing};
}

void Camera::EndViewAngleAnimation(bool reset) {
    m_viewAngleAnimation.reset();
    if (reset)
        m_fViewAngle = DefaultViewAngle;
}

void Camera::AdvanceViewAngle(float dt) {
    if (!m_viewAngleAnimation)
        return;
    ViewAngleAnimation& animation = *m_viewAngleAnimation;
    animation.elapsed += dt;
    // Testing the duration first keeps a zero out of the division below. Going from 45 to 25
    // degrees in 2 seconds, linear, 0.5 seconds give 45 * 0.75 + 25 * 0.25 = 40. An unknown easing
    // leaves the angle alone while the time runs on.
    if (animation.elapsed > animation.duration || animation.duration <= 0)
        m_viewAngleAnimation.reset();
    else if (const std::optional<float> progress =
                 Ease(animation.easing, animation.elapsed / animation.duration))
        m_fViewAngle = animation.start * (1 - *progress) + animation.target * *progress;
}

float Camera::HalfAngleTangent() const {
    return std::tan(DegToRad(m_fViewAngle / 2));
}
