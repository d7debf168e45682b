#pragma once

// The rows of the table of crusts that a creature puts on by itself.

#include "game/effects/visual/CCrustEffect.h"

namespace CreatureCrust {
enum : int {
    Healing = 10,
    ChiGlow = 16,
    SlideDust = 78,
    PlotGiver = 124,
    Block = 141,
    Unblockable = 142,
    UnblockableEffect = 174,
    TravelGiver = 179,
    OutOfChi = 180,
    OutOfFocus = 181,
    Slam = 182,
    BlockHit = 183,
    BossResists = 185,
    LargeBlockHit = 189,
    LargeBlock = 190,
    LargeSlam = 191,
    LargeBossResists = 192,
    FirstEyeGlow = 250,
    SecondEyeGlow = 251,
};

// The crust stays until it is finished.
inline CrustId Start(int row, CObjectId owner, EffectLodability lodability = EffectLodability::Lodable) {
    return CCrustEffect::Create(row, owner, lodability, CCrustEffect::UntilFinished);
}

// A crust that is coming to its end doesn't count.
inline bool IsRunning(int row, CObjectId owner) {
    return static_cast<bool>(CCrustEffect::IsEffectActive(owner, row, true));
}

// The crust plays once, unless it is playing already.
inline void Flash(int row, CObjectId owner) {
    if (!IsRunning(row, owner))
        CCrustEffect::Create(row, owner, EffectLodability::Lodable, CCrustEffect::DurationOfAnimation);
}

inline void Finish(int row, CObjectId owner) {
    CCrustEffect::Finish(owner, row, false);
}

inline void StartHealing(CObjectId owner) {
    constexpr int LongestMilliseconds = 0xFFFF;
    CCrustEffect::Create(Healing, owner, EffectLodability::Unset, LongestMilliseconds);
}
} // namespace CreatureCrust
