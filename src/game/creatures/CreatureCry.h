#pragma once

// The entries of a sound set that a creature plays by itself: rows of RulesTable::SoundSets.

namespace CreatureCry {
enum : int {
    Attack = 1,
    BattleCry = 2,
    Dying = 3,
    Hit = 4,
    ChiPower = 7,
    Healing = 10,
    LowHealth = 11,
    KnockedBack = 13,
    Effort = 14,
    Taunt = 17,
    Laugh = 21,

    // The follower says these of the player.
    PlayerIsWeak = 22,
    PlayerHasFallen = 24,
    FightBegins = 25,
    OwnKill = 26, // of the follower's
    PlayersFeat = 27,

    // And the player these.
    Resisted = 28,
    Triumph = 30,
};
}
