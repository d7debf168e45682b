#pragma once

// A creature's way to the animation system. It also chooses the gait that suits the creature's speed.
//
// The flags are the engine's (AnimFlag, in engine/animation/AnimRun.h).

#include "game/animation/AnimationId.h"
#include "game/animation/MoveDirection.h"

class CAnimation;
class CCreature;
class CExoString;

// A creature sprints from this multiple of the speed at which it starts to run.
inline constexpr float CCREATURE_SUPERRUN_MULTIPLIER = 1.5f;
// Ends the name of the animation that leads from a move to the next.
inline constexpr const char* TransitionEnding = "tran";

class CAnimationController {
public:
    void Init(CCreature* creature);

    // True when it plays. A pattern gives its transition time, request flags and return animation.
    bool SetAnimation(AnimationId id, float speed = 1, int engineFlags = 0, float startTime = 0,
                      const CAnimation* pattern = nullptr);

    // `animSpeed` gets the creature's speed at which that animation plays at its own pace, or 0 for standing.
    AnimationId GetAnimationBySpeed(MoveDirection direction, float& animSpeed) const;
    // A new gait goes on at the phase of the old one. False when nothing had to change.
    bool PlayAnimationBySpeed(MoveDirection direction, int engineFlags);

    // Plays on the body and the head, past the animation system.
    bool PlayAnimationControlled(const CExoString& name, float speed, int engineFlags, float startTime,
                                 float transition);

    CCreature* m_pCreature = nullptr;
    AnimationId m_nCurrentAnimation = AnimationId::None; // the last one that was played

private:
    AnimationId GetForwardGait(float speed, float& animSpeed) const;
    float GetCurrentPhase() const;
};
