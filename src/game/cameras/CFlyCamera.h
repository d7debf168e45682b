#pragma once

// A free camera for developers. The movement axes and two keys move it, and the camera axes turn it.

#include "game/cameras/CBehaviourCamera.h"

class CFlyCamera : public CFollowingCamera {
public:
    CFlyCamera(CZypObject* camera, CZypObject* followed);

    int Control(float) override { return 1; }
    void HandleInput(float forward, float side, float cameraX, float cameraY, float dt);

    float m_fPitch = 0; // in degrees; 90 is level
    float m_fYaw = 0;

private:
    void TakeAnglesFrom(const Quaternion& orientation);
};
