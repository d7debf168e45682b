#pragma once

// The crusts that moves and blocks show, by their rows, and the two usual ways to show one.

#include "game/creatures/CCreature.h"
#include "game/effects/visual/CCrustEffect.h"

namespace CombatCrust {
enum : int {
    Block = 141,
    Unblockable = 142,
    UnblockableEffect = 174,
    NoChi = 180,
    NoFocus = 181,
    Slam = 182,
    BlockHit = 183,
    LargeBlockHit = 189,
    LargeBlock = 190,
    LargeSlam = 191,
    FirstEyeGlow = 250,
    SecondEyeGlow = 251,
};
}

inline bool HasCrust(const CCreature& creature, int row) {
    return static_cast<bool>(CCrustEffect::IsEffectActive(creature.GetId(), row, true));
}

// It lasts until it is finished.
inline void StartCrust(const CCreature& creature, int row, EffectLodability lodability) {
    CCrustEffect::Create(row, creature.GetId(), lodability, CCrustEffect::UNTIL_FINISHED);
}

// It plays once, unless it is playing already.
inline void FlashCrust(const CCreature& creature, int row) {
    if (!HasCrust(creature, row))
        CCrustEffect::Create(row, creature.GetId(), EffectLodability::Lodable, CCrustEffect::DURATION_OF_ANIMATION);
}

inline void FinishCrust(const CCreature& creature, int row) {
    CCrustEffect::Finish(creature.GetId(), row, false);
}
