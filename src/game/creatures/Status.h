#pragma once

// The passing conditions of a creature. Tables of effects hold these numbers, and may set others too. Where a
// status has a value, the comment tells it.

#include "game/creatures/Stat.h"

#include <cstdint>

enum class Status : uint16_t {
    None = 0,
    Debilitated = 1, // the effect's row
    Confused = 2,    // stands in ready stance 2; a hit ends the confusion
    HealingWithChi = 5,
    ReactingToDamage = 6,
    KnockedBack = 7,
    Dying = 8,
    Dead = 9,

    // An effect of damage over time drains this stat. Each has the effect's row.
    LosingHealth = 11,
    LosingChi = 12,
    LosingFocus = 13,
    LosingDrunk = 14,

    UntilCombatEnds = 15, // has no meaning in the code but that the end of a fight clears it
    SwitchingStyle = 16,
    Blocking = 17,
    FocusMode = 18,

    // The three ways to put chi into an attack: by levels, by charging, or as a lasting power.
    ChiLevel1 = 19,
    ChiLevel2 = 20,
    ChiLevel3 = 21,
    ChargingChi = 22,
    ChiPowered = 23,

    GettingUp = 24,
    DamageOverTime = 25, // the effect's row
    EffectOverTime = 26, // the effect's row
    Evading = 27,        // one of the values below
    StyleSwitchPending = 28,
    Transforming = 29,      // the new appearance
    UntilPlayerResets = 30, // has no meaning in the code but that it is cleared with the transformations
    AwaitingNewForm = 31,   // the new style, whose switch doesn't finish until the body has changed
    StatBattery = 32,
    ResistsKnockback = 33, // plays the reaction to a hit instead
    ProvokesEvasion = 34,  // opponents that can evade do so
    Armor = 35,            // the effect's row
    Wounded = 36,          // stands in ready stance 1
    Brittle = 39,          // makes no sound of pain, and dies of any loss of health
    EvadeInput = 40,
    RingOut = 41,
    TransformedByStyle = 42,
    Infected = 43, // by a viral effect
    Turning = 44,
    CombatWalkOff = 45,
    ChiFrozen = 46,
    EvadeEffect = 47,
    CombatAnimationQueued = 48,
    StayTransformed = 49,
    Defenceless = 50, // stands in ready stance 3, and can neither block nor evade
    MovingToWait = 51,
    Supporting = 53, // a follower who aids the player; stands in ready stance 4
    StyleLocked = 54,
    CombatCollisionOff = 55,
    DiedInvisibly = 56,
    KilledByDeathEffect = 57,
    DamageOverTimeRunning = 58, // stops turning and the combat AI
    TakingDamage = 59,
    SearchingClosestPosition = 60,
    Unblockable = 61,
    SafeAnimationPending = 62,
    CombatCameraTransition = 63,
    RecentlyDrained = 65, // a timed status, set by a battery's projectile
    FocusRecord = 66,
    TransformApplied = 67, // the row of the transformation
    Stealth = 68,

    // What is left of a shield on this stat. The next number is taken, so DrunkShield has one of its own.
    HealthShield = 69,
    ChiShield = 70,
    FocusShield = 71,

    Transformed = 72,
    TimeStop = 73,
    SubCombatEnding = 74,
    LastQueuedAnimation = 75,
    NoWeaponDrain = 76,
    ReadyStance7 = 77,
    ReadyStance5 = 78, // reacts to hits even while debilitated
    ReadyStance8 = 79,

    // What the screens still have to show of the player.
    StatsChanged = 80,
    RewardsToDisplay = 81,
    AlignmentFell = 82,
    AlignmentRose = 83,
    StyleMappingChanged = 84,

    // These choose the pose of the corpse.
    DeadFront2 = 85,
    DeadFront3 = 86,

    LeavingTemporaryStyle = 87,
    DoNotEnterCombatAreas = 88,
    CombatVFXOverride = 89,
    HarmonicCombo = 90,  // the style
    DamageIncrease = 91, // the bonus
    EvadeDisabled = 92,
    RunningInCombat = 93,
    NoReactionAnimations = 94,
    HitOnHead = 95,
    FormExhausted = 96,    // the stat that ran out
    SwappingFollower = 97, // its leaving doesn't end the fight
    DrunkShield = 98,
};

constexpr Status ShieldOn(Stat stat) {
    switch (stat) {
    case Stat::Health:
        return Status::HealthShield;
    case Stat::Chi:
        return Status::ChiShield;
    case Stat::Focus:
        return Status::FocusShield;
    case Stat::Drunk:
        return Status::DrunkShield;
    default:
        return Status::None;
    }
}

// The values of Status::Evading. Attackers turn after a player who evades lengthways only by chance.
inline constexpr uint32_t EvadingSideways = 0;
inline constexpr uint32_t EvadingLengthways = 1;
inline constexpr uint32_t EvadingInFlight = 2; // from the animation's event "Evade" on

// The value of Status::Debilitated for a creature that is knocked out and stays on the ground.
inline constexpr uint32_t DebilitatedOnGround = 5;

// What holds for a neutral creature in a fight. The combat AI keeps these in a list of its own.
enum class NeutralStatus : uint16_t {
    Relaxed = 1, // the animation of its stance
    Invulnerable = 2,
    NoHitReactions = 3,
    ImmuneToEffects = 4,
    HasEffect = 5, // the id of the effect that its behaviour applied
};
