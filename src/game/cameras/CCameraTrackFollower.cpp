/*
 * Moves a camera along a room's track and points it at the followed object. Activate picks the
 * track and returns a starting place without moving the camera there. Control then finds the look
 * point, places the camera from it, and turns the camera last; without a track it does nothing.
 */
#include "game/cameras/CCameraTrackFollower.h"

#include "engine/objects/CZypPart.h"
#include "game/cameras/CCameraParameters.h"

CCameraTrackFollower::CCameraTrackFollower(CZypObject* camera, CZypObject* followed, CZypPart* lookPart)
    : CFollowingCamera(camera, followed, CameraType::Track)
    , m_pLookPart(lookPart) {}

Vector CCameraTrackFollower::Activate(const CCameraParameters* parameters, CZypObject* camera,
                                      CZypObject* followed) {
    if (camera && followed) {
        m_pObject = camera;
        SetFollowedObject(followed);
    }
    m_fLookHeightOffset = 0;
    // The parameters keep ownership of the track, so this pointer dangles once they are destroyed
    // or given another track.
    m_pTrack = parameters ? parameters->m_pBezierTrack.get() : nullptr;
    if (!m_pTrack)
        return {};
    m_pTrack->SetCurrentCurve(0);
    if (m_pTrack->m_bCamStationary == 1 || !m_pObject)
        return m_pTrack->BezierGetPointOnCurve(0, 0);
    Vector start;
    return m_pTrack->ProjectPointToCurve(m_pObject->GetPosition(), start, 1);
}

int CCameraTrackFollower::Control(float dt) {
    if (!m_pTrack || !CZypBehavior::Control(dt))
        return 1;
    if (!m_pFollowed) {
        m_pObject->SetBehavior(nullptr, true);
        return 1;
    }
    m_vLookPoint = GetHookPosition();
    if (Quaternion orientation; m_pLookPart)
        m_pLookPart->GetWorld(m_vLookPoint, orientation);
    if (!m_pTrack->m_bCamStationary)
        m_pObject->SetPosition(GetCameraPointOnTrack(m_vLookPoint, m_pObject->GetPosition()));
    // The camera has its place by now, so only the aim moves onto the curve. The copy keeps the
    // input apart from the output, which is the same member. The height offset follows, or the
    // projection could swallow it.
    if (m_pTrack->m_nCamTargetType)
        m_pTrack->ProjectPointToCurve(Vector(m_vLookPoint), m_vLookPoint, 0);
    m_vLookPoint.z += m_fLookHeightOffset;
    PointToTarget();
    return 1;
}

Vector CCameraTrackFollower::GetCameraPointOnTrack(const Vector& lookPoint, const Vector& position) const {
    Vector look, camera;
    m_pTrack->ProjectPointToTrackLine(lookPoint, look);
    // The path offset is taken off for the projection and added again at the end. On a straight
    // track with the look point at 10 and a target distance of 3, a camera at 4 goes to 7, and one
    // at 16 goes to 13.
    m_pTrack->ProjectPointToTrackLine(position - m_pTrack->m_vCamPathOffset, camera);
    // Zero where both are beyond the same end of the track.
    const Vector toLook = (look - camera) / magnitude(look - camera);

    Vector onLine, onCurve;
    m_pTrack->ProjectPointToTrackLine(look - toLook * m_pTrack->m_fCamTargetDistance, onLine);
    m_pTrack->ProjectPointToCurve(onLine, onCurve, 0);
    return onLine + m_pTrack->m_vCamPathOffset;
}

void CCameraTrackFollower::PointToTarget() {
    if (!m_pFollowed || !m_pObject)
        return;
    const Vector view = normalize(m_vLookPoint - m_pObject->GetPosition());
    m_pObject->SetOrientation(YawPitchRoll(Yaw(view), LevelPitch + Pitch(view), 0));
    FocusSceneOnFollowed();
}
