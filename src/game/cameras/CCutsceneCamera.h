#pragma once

// The camera of cut-scenes and conversations, which scripts steer.
//
// Every command acts at once when its time is 0 or less. Otherwise it runs on a channel of its own, beside
// the other channels, and may hold the owner's conversation until it ends. With `accelerate` it speeds up for
// half of its time and slows down for the rest. Distances are in metres, angles in degrees, times in seconds.

#include "core/math/Quaternion.h"
#include "game/cameras/CBehaviourCamera.h"
#include "game/cameras/CCutsceneCommandQueue.h"
#include "game/cameras/DialogShots.h"
#include "game/cameras/SightLine.h"
#include "game/world/CObjectId.h"

class CConversation;
class CGameObject;
class CZypCamera;

namespace CameraChannel {
enum : uint32_t {
    Truck = 0x1,
    Dolly = 0x2,
    Boom = 0x4,
    Pan = 0x8,
    Tilt = 0x10,
    Bank = 0x20,
    Zoom = 0x40,
    TargetPosition = 0x80,
    TargetObject = 0x100,
    MoveToPosition = 0x200,
    MoveToObject = 0x400,
    SetZoom = 0x800,
    Orientation = 0x1000,
    Orbit = 0x2000,
    All = 0x3FFF,
};
}

// How the camera turns to a target. Any other number turns both angles, without a roll.
enum class TargetMode : int { LookAt = 0, YawOnly = 1, PitchOnly = 2 };

class CCutsceneCamera : public CBehaviourCamera {
public:
    // The owner is the object whose conversation the cut-scene is.
    CCutsceneCamera(CZypObject* camera, CObjectId owner);
    ~CCutsceneCamera() override;

    void Reset(CZypObject* camera, CObjectId owner);
    int Control(float dt) override;
    // Ends all channels, drops the queued waypoints, and lets the conversation go on.
    void Stop();

    // Moving. The functions that take an object return false when it has no position.
    void MoveToPosition(const Vector& point, float stopShort, float time, bool hold, bool accelerate);
    bool MoveToObject(CObjectId object, float stopShort, float time, bool hold, bool accelerate);
    void Truck(float distance, float time, bool hold, bool accelerate);
    void Dolly(float distance, float time, bool hold, bool accelerate);
    void Boom(float distance, float time, bool hold, bool accelerate);
    // The speed is in metres a second.
    void OrbitPosition(const Vector& centre, float speed);
    void OrbitObject(CObjectId object, float speed);
    void StopOrbit();

    // Turning and zooming
    void Pan(float degrees, float time, bool hold, bool aboutCameraUp, bool accelerate);
    void Tilt(float degrees, float time, bool hold, bool accelerate);
    void Bank(float degrees, float time, bool hold, bool accelerate);
    void SetOrientation(const Quaternion& orientation, float time, bool hold);
    // Narrows the view by the amount.
    void Zoom(float amount, float time, bool hold, bool accelerate);
    // -1 or less stands for the angle with which the cut-scene began.
    void SetZoom(float viewAngle, float time, bool hold, bool accelerate);
    // The direction in which the camera looks.
    Vector GetYawPitchRoll() const;

    // The camera keeps facing a target until that is cleared.
    void TargetPosition(const Vector& point, float time, bool hold);
    bool TargetObject(CObjectId object, float time, float heightOffset, TargetMode mode, bool hold);
    bool TargetMidpoint(CObjectId a, CObjectId b, float time, bool hold);
    void ClearTarget(bool lookPointSet);
    // An object's position, or a creature's chest. With two objects, the point between those.
    static Vector GetIdealTargetPosition(CGameObject* a, CGameObject* b, float heightOffset);
    void SetDesiredTargetOrientation(const Vector& point, TargetMode mode);

    // Goes to a camera waypoint, now or after the ones that are queued.
    void LoadCameraWaypoint(CObjectId waypoint, float time, bool queue, bool accelerate);

    // A channel holds the conversation once, however often it asks.
    void SetPauseConversationStateOn(uint32_t channel);
    void SetPauseConversationStateOff(uint32_t channels);

    // Frames the speaker, or with `swap` the listener. An invalid id stands for the conversation's. False
    // when the view was blocked and a safe shot had to be taken instead, or when there is nobody to frame.
    bool DialogShotCamera(DialogShot shot, float raise, bool swap, CObjectId speaker, CObjectId listener,
                          bool useCameraHook, ShotSide forcedSide);
    ShotSide GetDialogSide() const { return m_shots.side; }
    // Null when the owner is gone.
    CGameObject* GetOwner() const;
    // Null too when the owner has none.
    CConversation* GetConversation() const;

    uint32_t m_nActiveChannels = 0; // CameraChannel
    uint32_t m_nPauseHolds = 0;
    int m_nCameraMode = 0; // set by scripts, for which the camera only keeps it

private:
    // A change that is spread over a time.
    struct Ramp {
        void Start(float amount, float time, bool accelerate);
        // The part of the amount that belongs to this frame.
        float Step(float dt);
        bool HasEnded() const { return elapsed >= duration; }

        float total = 0;
        float duration = 0;
        float elapsed = 0;
        bool accelerates = false;
    };
    struct Translation {
        Ramp ramp;
        Vector direction{};
    };
    struct ShotRequest {
        float raise;
        bool swap;
        bool useCameraHook;
        ShotSide forcedSide;
    };
    // What the dialogue shots remember from one to the next.
    struct ShotMemory {
        int32_t seed = 15221;
        CObjectId lastSubject, lastOther;
        CObjectId axisFirst, axisSecond; // the pair on one side of which the camera stays
        Vector lineOfAction{};
        DialogShot lastShot;
        bool lastFramedListener = false;
        int repeatCount = 0;
        ShotSide side = ShotSide::Undecided;
        bool takingFallback = false;
    };

    void StartChannel(uint32_t channel, bool hold);
    void EndChannels(uint32_t channels);
    void EndMoves();
    void StartTranslation(Translation& translation, uint32_t channel, const Vector& destination,
                          float stopShort, float time, bool hold, bool accelerate);
    void StartZoom(uint32_t channel, float change, float time, bool hold, bool accelerate);
    void StartTurn(uint32_t channel, float time, bool hold);
    void SetTarget(CObjectId first, CObjectId second, float heightOffset, TargetMode mode);
    void Aim(uint32_t channel, const Vector& point, float time, bool hold);
    void TurnBy(const Quaternion& turn);

    float StepChannel(Ramp& ramp, uint32_t channels, float dt);
    float StepTurn(float dt);
    void UpdatePosition(float dt);
    void UpdateSceneFocus();
    void UpdateRotations(float dt);
    void UpdateTurns(float dt);
    void AddShake();
    void RemoveShake();

    void SetPseudoRandomParametersAlternate(DialogShot& shot, CGameObject& speaker, CGameObject& listener,
                                            bool useCameraHook);
    bool TakeShot(DialogShot shot, const ShotRequest& request, CGameObject& speaker, CGameObject& listener);
    bool MayReuseLastShot(const DialogShot& shot, CObjectId subject, bool framesListener) const;
    void StartLineOfAction(CGameObject& subject, CGameObject& other);
    Vector GetLineOfAction() const;
    Vector PlaceShot(const DialogShot& shot, CGameObject& subject, const ShotRequest& request);
    void TakeFallbackShot(CObjectId speaker, CObjectId listener);
    static bool ValidateShot(const Vector& camera, CGameObject& subject, CGameObject& other, ShotType type);
    static SightBlocker CameraHitCheck(const Vector& from, const Vector& to, CGameObject& subject,
                                       CGameObject& other);

    CZypCamera* GetCamera() const;

    CObjectId m_oidOwner;
    float m_fDefaultViewAngle = 0;
    CCutsceneCommandQueue m_commandQueue;

    Translation m_move, m_truck, m_dolly, m_boom;
    Ramp m_pan, m_tilt, m_bank, m_zoom;
    bool m_bPanAboutCameraUp = true;
    bool m_bShaken = false;
    float m_fOrbitSpeed = 0;
    Vector m_vOrbitCentre{};

    CObjectId m_oidTarget, m_oidSecondTarget;
    Vector m_vTargetPoint{};
    float m_fTargetHeightOffset = 0;
    TargetMode m_nTargetMode = TargetMode::LookAt;
    Quaternion m_qStartOrientation, m_qTargetOrientation;
    float m_fTurnDuration = 0;
    float m_fTurnElapsed = 0;
    Vector m_vLookPoint{}; // the scene's focus
    bool m_bLookPointSet = false;

    ShotMemory m_shots;
    Vector m_vSavedPosition{}; // of the last dialogue shot
    Quaternion m_qSavedOrientation;
};
