// What scripts tell the cut-scene camera to do.

#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/cameras/CCameraWaypoint.h"
#include "game/cameras/CCutsceneCamera.h"
#include "sound/CExoSound.h"

namespace {

// In metres, added to the position of creatures only; other objects are aimed at or approached at
// their own position.
constexpr float ChestHeight = 1.5f;

// Null for an object that is gone or has no position.
CGameObject* FindPlaced(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object && object->GetCGameObject_Positional() ? object : nullptr;
}

// An empty result keeps "no position" apart from a real point at the origin, which lets
// MoveToObject return false instead of sending the camera there.
std::optional<Vector> IdealPointOf(CGameObject* object) {
    if (!object || !object->GetCGameObject_Positional())
        return std::nullopt;
    return object->GetPosition() + zaxis * (object->AsCCreature() ? ChestHeight : 0);
}

} // namespace

// --- Moving

void CCutsceneCamera::StartTranslation(Translation& translation, uint32_t channel, const Vector& destination,
                                       float stopShort, float time, bool hold, bool accelerate) {
    // Written as a negation so that a time that is not a number also acts at once, rather than
    // starting a ramp that could not end.
    if (!(time > 0)) {
        m_pObject->SetPosition(destination);
        return;
    }
    const Vector way = destination - m_pObject->GetPosition();
    translation.direction = way / magnitude(way);
    // Direction and length are both measured once, from where the camera stands now. A point 5
    // metres away with a stopShort of 1 gives an amount of 4; a stopShort beyond the distance
    // makes the amount negative, which points away from the destination.
    translation.ramp.Start(magnitude(way) - stopShort, time, accelerate);
    StartChannel(channel, hold);
}

void CCutsceneCamera::MoveToPosition(const Vector& point, float stopShort, float time, bool hold,
                                     bool accelerate) {
    StartTranslation(m_move, CameraChannel::MoveToPosition, point, stopShort, time, hold, accelerate);
}

bool CCutsceneCamera::MoveToObject(CObjectId object, float stopShort, float time, bool hold,
                                   bool accelerate) {
    // The object's place is read only here, so the move heads for where the object stood at the
    // start even if it walks on. When there is no point, no channel starts and a running move is
    // left alone.
    const std::optional<Vector> point = IdealPointOf(FindObject(object));
    if (point)
        StartTranslation(m_move, CameraChannel::MoveToObject, *point, stopShort, time, hold, accelerate);
    return point.has_value();
}

void CCutsceneCamera::Truck(float distance, float time, bool hold, bool accelerate) {
    // The way follows the camera's own x axis, so a banked camera also rises or sinks. A negative
    // distance puts the destination on the other side.
    const Vector destination =
        m_pObject->GetPosition() + normalize(m_pObject->GetOrientation() * xaxis) * distance;
    StartTranslation(m_truck, CameraChannel::Truck, destination, 0, time, hold, accelerate);
}

void CCutsceneCamera::Dolly(float distance, float time, bool hold, bool accelerate) {
    // The look direction includes the pitch: a camera that looks down loses height as it dollies
    // in.
    const Vector destination = m_pObject->GetPosition() + normalize(GetCamera()->GetLookDir()) * distance;
    StartTranslation(m_dolly, CameraChannel::Dolly, destination, 0, time, hold, accelerate);
}

void CCutsceneCamera::Boom(float distance, float time, bool hold, bool accelerate) {
    // Straight up in the world, however the camera is tilted or banked.
    StartTranslation(m_boom, CameraChannel::Boom, m_pObject->GetPosition() + zaxis * distance, 0, time, hold,
                     accelerate);
}

void CCutsceneCamera::OrbitPosition(const Vector& centre, float speed) {
    m_vOrbitCentre = centre;
    m_fOrbitSpeed = speed;
    // An orbit takes no time argument, so there is no end for which the conversation could be
    // held.
    StartChannel(CameraChannel::Orbit, false);
}

void CCutsceneCamera::OrbitObject(CObjectId object, float speed) {
    const CGameObject* centre = FindPlaced(object);
    if (!centre)
        return;
    // Making the object the target is what sets this apart from OrbitPosition, which leaves the
    // present target as it is. An object without a position changes neither the target nor a
    // running orbit.
    SetTarget(object, {}, 0, TargetMode::LookAt);
    OrbitPosition(centre->GetPosition(), speed);
}

void CCutsceneCamera::StopOrbit() {
    EndChannels(CameraChannel::Orbit);
}

// --- Turning and zooming

void CCutsceneCamera::TurnBy(const Quaternion& turn) {
    // The turn stands on the left, so it is applied in world axes; turns about the camera's own
    // axes must be converted first, as Tilt and Bank do with LocalYawPitchRoll. Normalizing keeps
    // rounding errors from building up over many turns.
    m_pObject->SetOrientation(normalize(turn * m_pObject->GetOrientation()));
}

// A pan that takes time goes the other way round than one that is made at once.
void CCutsceneCamera::Pan(float degrees, float time, bool hold, bool aboutCameraUp, bool accelerate) {
    if (!(time > 0)) {
        TurnBy(Quaternion(aboutCameraUp ? GetCamera()->GetUpDir() : zaxis, DegToRad(degrees)));
        return;
    }
    // Stored only for a pan that takes time, so an immediate pan doesn't change the axis of one
    // that is still running.
    m_bPanAboutCameraUp = aboutCameraUp;
    m_pan.Start(-degrees, time, accelerate);
    StartChannel(CameraChannel::Pan, hold);
}

void CCutsceneCamera::Tilt(float degrees, float time, bool hold, bool accelerate) {
    if (!(time > 0)) {
        TurnBy(LocalYawPitchRoll(m_pObject->GetOrientation(), 0, degrees, 0));
        return;
    }
    m_tilt.Start(degrees, time, accelerate);
    StartChannel(CameraChannel::Tilt, hold);
}

void CCutsceneCamera::Bank(float degrees, float time, bool hold, bool accelerate) {
    if (!(time > 0)) {
        TurnBy(LocalYawPitchRoll(m_pObject->GetOrientation(), 0, 0, degrees));
        return;
    }
    m_bank.Start(degrees, time, accelerate);
    StartChannel(CameraChannel::Bank, hold);
}

// Zoom and SetZoom have a channel each but share this one ramp, so starting either replaces the
// amount and the time of the other.
void CCutsceneCamera::StartZoom(uint32_t channel, float change, float time, bool hold, bool accelerate) {
    if (!(time > 0)) {
        GetCamera()->SetViewAngle(GetCamera()->GetViewAngle() + change);
        return;
    }
    m_zoom.Start(change, time, accelerate);
    StartChannel(channel, hold);
}

void CCutsceneCamera::Zoom(float amount, float time, bool hold, bool accelerate) {
    StartZoom(CameraChannel::Zoom, -amount, time, hold, accelerate);
}

void CCutsceneCamera::SetZoom(float viewAngle, float time, bool hold, bool accelerate) {
    const float goal = viewAngle <= -1 ? m_fDefaultViewAngle : viewAngle;
    // The goal becomes a change from the present angle: from 55 to 40 degrees is a change of -15.
    StartZoom(CameraChannel::SetZoom, goal - GetCamera()->GetViewAngle(), time, hold, accelerate);
}

Vector CCutsceneCamera::GetYawPitchRoll() const {
    return GetCamera()->GetLookDir();
}

// The caller must have set m_qTargetOrientation. All turns share one start, goal and clock, so a
// new turn replaces the running one and begins from the orientation reached so far.
void CCutsceneCamera::StartTurn(uint32_t channel, float time, bool hold) {
    if (!(time > 0)) {
        m_pObject->SetOrientation(m_qTargetOrientation);
        return;
    }
    m_fTurnDuration = time;
    m_fTurnElapsed = 0;
    m_qStartOrientation = m_pObject->GetOrientation();
    StartChannel(channel, hold);
}

void CCutsceneCamera::SetOrientation(const Quaternion& orientation, float time, bool hold) {
    m_qTargetOrientation = orientation;
    StartTurn(CameraChannel::Orientation, time, hold);
}

// --- Targets

Vector CCutsceneCamera::GetIdealTargetPosition(CGameObject* a, CGameObject* b, float heightOffset) {
    const std::optional<Vector> first = IdealPointOf(a), second = IdealPointOf(b);
    // Without the second object the first one's point is used; without the first the result starts
    // from the origin, even if the second has a position. The height offset comes on top of the
    // chest height, so 0.2 aims 1.7 metres above a creature's position.
    const Vector point = first && second ? (*first + *second) / 2 : first.value_or(Vector{});
    return point + zaxis * heightOffset;
}

void CCutsceneCamera::SetDesiredTargetOrientation(const Vector& point, TargetMode mode) {
    m_vTargetPoint = point;
    // The present look direction supplies the angle that the mode must not change: the pitch for
    // YawOnly, the yaw for PitchOnly. This only works out the goal; StartTurn does the turning.
    const Vector toPoint = normalize(point - m_pObject->GetPosition()), present = GetCamera()->GetLookDir();
    if (mode == TargetMode::LookAt)
        m_qTargetOrientation = CZypCamera::GetLookAtOrientation(toPoint, zaxis);
    else
        m_qTargetOrientation =
            YawPitchRoll(Yaw(mode == TargetMode::PitchOnly ? present : toPoint),
                         Pitch(mode == TargetMode::YawOnly ? present : toPoint) + LevelPitch, 0);
}

void CCutsceneCamera::SetTarget(CObjectId first, CObjectId second, float heightOffset, TargetMode mode) {
    m_oidTarget = first;
    m_oidSecondTarget = second;
    m_fTargetHeightOffset = heightOffset;
    m_nTargetMode = mode;
}

void CCutsceneCamera::Aim(uint32_t channel, const Vector& point, float time, bool hold) {
    // Reads the mode from the member, so SetTarget has to come before Aim.
    SetDesiredTargetOrientation(point, m_nTargetMode);
    StartTurn(channel, time, hold);
    // With a time of 0 StartTurn has turned the camera and returned without starting the channel.
    // Setting the bit here keeps the target active in that case too.
    m_nActiveChannels |= channel;
    m_vLookPoint = point;
    m_bLookPointSet = true;
}

void CCutsceneCamera::TargetPosition(const Vector& point, float time, bool hold) {
    // Empties both object ids, so that an earlier object target doesn't linger beside the fixed
    // point.
    SetTarget({}, {}, 0, TargetMode::LookAt);
    Aim(CameraChannel::TargetPosition, point, time, hold);
}

bool CCutsceneCamera::TargetObject(CObjectId object, float time, float heightOffset, TargetMode mode,
                                   bool hold) {
    SetTarget(object, {}, heightOffset, mode);
    CGameObject* target = FindPlaced(object);
    if (target)
        Aim(CameraChannel::TargetObject, GetIdealTargetPosition(target, nullptr, heightOffset), time, hold);
    return target != nullptr;
}

bool CCutsceneCamera::TargetMidpoint(CObjectId a, CObjectId b, float time, bool hold) {
    // Both are checked before anything is recorded, so a false result leaves the present target
    // untouched.
    if (!FindPlaced(a) || !FindPlaced(b))
        return false;
    SetTarget(a, b, 0, TargetMode::LookAt);
    Aim(CameraChannel::TargetObject, GetIdealTargetPosition(FindObject(a), FindObject(b), 0), time, hold);
    return true;
}

// --- Waypoints

void CCutsceneCamera::LoadCameraWaypoint(CObjectId waypoint, float time, bool queue, bool accelerate) {
    // A queued waypoint leaves the camera, its moves and the remembered dialogue side as they are
    // for now.
    if (queue) {
        m_commandQueue.Add(waypoint, time);
        return;
    }
    // The next dialogue shot then picks its side from where the camera stands by that time, not
    // from the side of an earlier shot.
    m_shots.side = ShotSide::Undecided;
    CGameObject* object = FindObject(waypoint);
    const CCameraWaypoint* pose = object ? object->AsCCameraWaypoint() : nullptr;
    if (!pose)
        return;
    // Has to come before the moves below, which measure their way and their turn from the camera's
    // present pose.
    RemoveShake();
    EndMoves();
    if (g_pExoSound)
        g_pExoSound->SetCutsceneListenerDistance(pose->m_fMicDistance);
    const Vector facing = normalize(pose->GetOrientation());
    // Move, turn and zoom get the same time on separate channels, so they end together, and none
    // of them holds the conversation.
    MoveToPosition(pose->GetPosition(), 0, time, false, accelerate);
    SetOrientation(YawPitchRoll(Yaw(facing), Pitch(facing) + LevelPitch, 0), time, false);
    // A matching angle needs no zoom. A field of view of -1 or less goes through SetZoom to the
    // angle with which the cut-scene began.
    if (pose->m_fFieldOfView != GetCamera()->GetViewAngle())
        SetZoom(pose->m_fFieldOfView, time, false, accelerate);
}
