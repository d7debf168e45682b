#pragma once

// The base of the behaviours that move the main camera. By itself it leaves the camera where it is.
//
// The engine calls Control once a frame while a behaviour is the camera's. The cameras of the player belong
// to the transition manager, never to the engine.

#include "core/math/Vector.h"
#include "engine/animation/CZypBehavior.h"
#include "engine/objects/CZypObject.h"
#include "game/cameras/CameraType.h"

class CCamTransitionManager;

class CBehaviourCamera : public CZypBehavior {
public:
    explicit CBehaviourCamera(CZypObject* camera, CameraType type = CameraType::Plain)
        : CZypBehavior(camera)
        , m_type(type) {}
    ~CBehaviourCamera() override;

    int GetType() override { return static_cast<int>(m_type); }
    virtual void ResetPosition() {}

    // All three 0 stop a shake. A negative delay holds it back.
    void Shake(int type, int delayMs, int durationMs);
    virtual void UpdateShake(float dt);

    // One step of a damped spring that pulls the camera to the wanted position. The caller moves the camera.
    Vector InterpolatePosition(float dt, const Vector& wanted, float stiffness, float damping);
    Vector InterpolatePosition(float dt, const Vector& from, const Vector& wanted, float stiffness,
                               float damping);

    int m_nShakeType = 0;
    int m_nShakeDelay = 0;    // in milliseconds
    int m_nShakeTimeLeft = 0; // in milliseconds
    float m_fShakePitch = 0;  // in degrees
    float m_fShakeYaw = 0;
    CCamTransitionManager* m_pTransitionManager = nullptr;
    Vector m_vVelocity{};

protected:
    // A longer frame would make the spring swing up.
    static constexpr float LongestStep = 0.05f;
    // The pitch, in degrees, of a camera that looks at the horizon.
    static constexpr float LevelPitch = 90;

private:
    CameraType m_type;
};

// A camera that follows a model: the player's body, or one in the scene of a panel.
class CFollowingCamera : public CBehaviourCamera {
public:
    CFollowingCamera(CZypObject* camera, CZypObject* followed, CameraType type);

    // The model is animated before the camera, which so never lags a frame behind.
    void SetFollowedObject(CZypObject* followed);
    CZypObject* GetFollowedObject() const { return m_pFollowed; }

protected:
    // These three need a followed object.
    Vector GetHookPosition() const;
    Vector GetFollowedForward() const;
    void FocusSceneOnFollowed() const;

    SafePointer<CZypObject> m_pFollowed;
};

// The behaviour that drives the main camera now, or null.
CBehaviourCamera* CurrentCameraBehavior();
