#pragma once

// The view from the player's eyes. The player turns with it, and isn't drawn while it is active.

#include "game/cameras/CBehaviourCamera.h"

class CCameraFirstPerson : public CFollowingCamera {
public:
    CCameraFirstPerson(CZypObject* camera, CZypObject* followed);

    // The view starts level.
    void Activate(float yaw);
    void Deactivate();
    int Control(float dt) override;
    void HandleInput(float forward, float side, float cameraX, float cameraY, float dt);

    // The place of the eyes.
    Vector GetPosition();

    float m_fPitch = LevelPitch;
    float m_fYaw = 0;
    float m_fPreviousCameraX = 0;
    float m_fPreviousCameraY = 0;
    bool m_bActive = false;

private:
    Quaternion GetView() const;
};
