#pragma once

// A request to the animation system, and the record that the system keeps of one that it has played.
//
// The system must exist before the first one is made.

#include "game/animation/AnimationId.h"
#include "game/world/CObjectId.h"

class CGameObject;

// All modes read the same table.
enum class eAnimationMode : int32_t { First = 0, Second = 1, Third = 2, Default = 3 };

namespace RequestFlag {
enum : uint32_t {
    Forced = 0x1, // no running animation blocks it
    NoTransition = 0x2,
    NoModification = 0x4,
    NotKept = 0x8,
    NoAutomaticSync = 0x10,
    Sync = 0x20,   // starts at the phase of the current animation
    Twitch = 0x40, // plays one of the current animation's twitches instead
    NoReturn = 0x80,

    // The system sets these.
    Measure = 0x40000,
    DoNotPlay = 0x80000,
    IsTransition = 0x100000,
    IsReturn = 0x200000,
    IsTimedTwitch = 0x1000000,

    // What a request hands on to the transition or twitch that is played for it.
    Inherited = NotKept | Measure | DoNotPlay,
};
}

class CAnimation {
public:
    // A blank record, which blocks nothing.
    CAnimation() = default;
    CAnimation(AnimationId id, CObjectId object, eAnimationMode mode = eAnimationMode::Default);

    bool Has(uint32_t flags) const { return (m_nFlags & flags) != 0; }

    // Counts a kept record's twitch timer down, and plays the twitch. True when the timer is no longer
    // needed.
    bool Update(float dt);

    CObjectId m_oidObject;
    AnimationId m_nAnimationId = AnimationId::Walk;
    float m_fPlaySpeed = 1;
    int32_t m_nEngineFlags = 0; // AnimFlag
    float m_fStartTime = 0;
    float m_fBlendTime = -1; // negative for the table's
    eAnimationMode m_eMode = eAnimationMode::Default;
    uint32_t m_nFlags = 0;     // RequestFlag
    float m_fTwitchTimer = -1; // in seconds; negative for none
    // A request is blocked when its second set of bits meets the first set of the current animation.
    int32_t m_nTypeBits = 0;
    int32_t m_nBlockedBy = 0;
    AnimationId m_nReturnAnimation = AnimationId::Pause; // follows an animation that doesn't loop

private:
    bool PlayTwitch(CGameObject& object);
};
