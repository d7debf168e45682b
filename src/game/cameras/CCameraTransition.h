#pragma once

// Carries the main camera from where it stands to where the next camera wants it. The transition manager
// hands over to that camera once this one has stopped.

#include "game/cameras/CBehaviourCamera.h"

class CBezierTrack;
class CCameraParameters;

class CCameraTransition : public CFollowingCamera {
public:
    enum class BlendMode : int { Linear = 0, SineOut = 1, QuadraticIn = 2, SquareRootOut = 3 };

    CCameraTransition(CZypObject* camera, CZypObject* followed);

    // Without parameters the camera jumps. Without a followed object it keeps looking at `previousLook`.
    void Activate(const Vector& destination, const CCameraParameters* parameters, const Vector& previousLook,
                  CZypObject* camera, CZypObject* followed);
    void Deactivate();
    // Before Activate: the blend ends in the player's eyes.
    void SetTransitionToHeadCam(bool on) { m_bHeadCamera = on; }
    int Control(float dt) override;

    // Advances the time, and gives the share of the whole move that belongs to this step.
    float GetBlendFactor(float dt);
    void PointToTarget(float dt);

    const CCameraParameters* m_pParameters = nullptr;
    Vector m_vDestination{};
    bool m_bTransitioning = false;
    BlendMode m_nBlendMode = BlendMode::SineOut;
    float m_fElapsed = 0;
    float m_fDuration = 0.3f;
    Vector m_vMove{};
    Vector m_vLookDelta{}; // how far the look target shifts over the blend
    Vector m_vLookTarget{};
    float m_fTargetOffset = 0;
    bool m_bHeadCamera = false;
    CBezierTrack* m_pTrack = nullptr;

private:
    void ChooseBlend();
    void JumpTo(const Vector& destination);
    // Takes the destination along with the player.
    void MoveDestination(const Vector& look);
    // Whether the blend must run to its end before the next camera takes over.
    bool MustArrive() const;
    Vector GetLookPoint() const;
    void Advance(float dt, const Vector& look);

    Vector m_vLastLook{}; // what the camera looked at a frame ago
};
