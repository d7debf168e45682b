/*
 * Turns the input axes into free flight of the camera object. Each call reads yaw and pitch back
 * from the object's orientation, moves the object, and writes the turned angles back without roll.
 * A pose that something else gave the object is therefore taken up, not overwritten with old
 * angles.
 */
#include "game/cameras/CFlyCamera.h"

#include "game/cameras/Pointer.h"
#include "game/world/ground/FlatGeometry.h"
#include "input/KeysAndMouse.h"

#include <algorithm>

namespace {

constexpr float Speed = 15;
constexpr float TurnRate = 360;
constexpr float FlyingPitchRange = 120;
constexpr float ClimbPerFrame = 0.5f;
// DirectInput's codes of C and B.
constexpr int SinkKey = 0x2E;
constexpr int RiseKey = 0x30;

} // namespace

CFlyCamera::CFlyCamera(CZypObject* camera, CZypObject* followed)
    : CFollowingCamera(camera, followed, CameraType::Fly) {}

void CFlyCamera::HandleInput(float forward, float side, float cameraX, float cameraY, float dt) {
    if (!m_pFollowed || !m_pObject)
        return;
    HidePointerUnlessUp({Panel::InGameLoop});
    const Quaternion orientation = m_pObject->GetOrientation();
    // Has to come first: the sideways direction needs the fresh yaw, and the turn below starts
    // from both angles.
    TakeAnglesFrom(orientation);

    const Vector right = YawPitchRoll(m_fYaw, 0, 0) * xaxis;
    Vector position =
        m_pObject->GetPosition() + (orientation * zaxis * forward + right * side) * (Speed * dt);
    // A fixed step per call, whatever dt is. Sinking wins when both keys are down.
    if (g_KeyState[SinkKey] & KeyDown)
        position.z -= ClimbPerFrame;
    else if (g_KeyState[RiseKey] & KeyDown)
        position.z += ClimbPerFrame;
    m_pObject->SetPosition(position);

    m_fPitch = std::clamp(m_fPitch - cameraY * TurnRate * dt, 0.0f, FlyingPitchRange);
    m_fYaw -= cameraX * TurnRate * dt;
    m_pObject->SetOrientation(YawPitchRoll(m_fYaw, m_fPitch, 0));
}

// Another camera may have left a roll, which is dropped.
void CFlyCamera::TakeAnglesFrom(const Quaternion& orientation) {
    constexpr float LyingOnItsSide = 0.7f;
    const Vector ownRight = orientation * xaxis, ownUp = orientation * yaxis;
    Vector right = FlatDirection(ownRight);
    if (std::abs(ownRight.z) > LyingOnItsSide)
        right = normalize(cross(ownUp, (orientation * zaxis).z < 0 ? -zaxis : zaxis));
    // A level camera has its up axis on z, so atan2(1, 0) gives 90.
    m_fPitch = std::atan2(ownUp.z, dot(cross(zaxis, right), ownUp)) * DegreesPerRadian;
    m_fYaw = std::atan2(right.y, right.x) * DegreesPerRadian;
}
