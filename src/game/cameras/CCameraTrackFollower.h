#pragma once

// The camera of a room that has a track. It slides along the track at a set distance behind the point that it
// looks at, or stands at the track's start and only turns.

#include "game/cameras/CBehaviourCamera.h"

class CBezierTrack;
class CCameraParameters;
class CZypPart;
struct CActionTrigger;

class CCameraTrackFollower : public CFollowingCamera {
public:
    // The camera looks at the part, or without one at the followed object's "camerahook". The part must
    // belong to the followed object.
    CCameraTrackFollower(CZypObject* camera, CZypObject* followed, CZypPart* lookPart);

    // Gives the place on the track at which the camera should start. Camera and object stay as they were
    // unless both are given. The parameters must outlive their use.
    Vector Activate(const CCameraParameters* parameters, CZypObject* camera, CZypObject* followed);
    int Control(float dt) override;
    // The track camera takes no input.
    void HandleInput(float, float, const CActionTrigger*, float) {}

    // The place on the track at its distance from what the camera looks at, on that side of it on which the
    // camera is.
    Vector GetCameraPointOnTrack(const Vector& lookPoint, const Vector& position) const;
    void PointToTarget();

    Vector m_vLookPoint{};
    float m_fLookHeightOffset = 0; // raises the look point; Activate clears it
    CBezierTrack* m_pTrack = nullptr;

private:
    CZypPart* m_pLookPart;
};
