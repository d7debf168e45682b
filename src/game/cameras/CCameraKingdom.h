#pragma once

// The camera of exploration. It stands behind the player, springs after every move, and comes nearer where a wall or a
// placeable would hide him. Where there is too little room for that, it looks through the wall. While the game is
// paused, or the player's orbit toggle is on, the camera's axis moves it around the player.

#include "game/cameras/CBehaviourCamera.h"
#include "game/cameras/SightLine.h"

class CCameraParameters;
struct CActionTrigger;

class CCameraKingdom : public CFollowingCamera {
public:
    enum class AutoTurn { None = 0, TowardSelection = 1, BehindPlayer = 2 };

    CCameraKingdom(CZypObject* camera, CZypObject* followed, float distance, float height);
    ~CCameraKingdom() override;

    void Reset();
    void Activate(const CCameraParameters* parameters, CZypObject* camera, CZypObject* followed, bool reset);
    // Another camera takes over, which sees all walls.
    void Leave();
    // With a wall at the player's back, the camera stands behind that wall, and nothing is drawn that is nearer to
    // it than the player.
    void LookPastWalls();
    int Control(float dt) override;
    // Puts the camera behind the player at once.
    void ResetPosition() override { SetDefaultCamPosition(); }
    void SetDefaultCamPosition();
    // At once, from wherever it has been put.
    void ComeBeforeWall();

    // The records are those of exploring or of fighting, whichever class has the input.
    void HandleInput(float forward, float side, const CActionTrigger* records, float dt);
    void OrbitCam(float yawInput);
    void FinishOrbitCam(float degrees);
    // An idle player's camera turns behind the player.
    void SetIdle(bool idle);

    // Where the camera wants to be, coming from this position.
    Vector GetCameraPosition(const Vector& cameraPosition, bool behindFacing);
    float GetDesiredCameraHeight(bool useDistanceModel);
    float GetCameraGroundHeight(const Vector& point);
    SightBlocker CameraHitCheck(const Vector& from, const Vector& to, Vector& hit) const;
    void PointToTarget();

    float m_fTargetOffset = 0;
    Vector m_vPivot{}; // the point that the camera looks at
    bool m_bGroundFollow = true;
    float m_fDefaultHeight;
    float m_fDefaultDistance;
    float m_fPitch;            // in degrees; 90 is level
    float m_fFollowOption = 0; // from 0, which swings behind the player at once, to 10
    float m_fVerticalInput = 0;
    float m_fPreviousVerticalInput = 0;
    float m_fOrbitRamp = 1; // the frames over which an orbit runs out
    float m_fOrbitYaw = 0;
    float m_fBaseGroundHeight = 0;
    float m_fLastGroundHeight = 0;
    bool m_bOrbiting = false;
    AutoTurn m_nAutoTurn = AutoTurn::None; // any input ends it
    Vector m_vOrbitPosition{};

private:
    void UpdatePivot();
    float GetStandingHeight();
    Vector ClipCamera(const Vector& wanted) const;
    void SetNearClip(float distance);
    float SteerAutoTurn();

    bool m_inputWasHandled = false;
};
