#pragma once

// The entries of a sound set that a creature plays by itself: rows of RulesTable::SoundSets.

namespace CreatureCry {
enum : int {
    Attack = 1,
    BattleCry = 2,
    Dying = 3,
    LowHealth = 11,
    Effort = 14,
    Taunt = 17,
    Laugh = 21,

    // The follower says these of the player.
    PlayerIsWeak = 22,
    PlayerHasFallen = 24,
};
}
