#pragma once

// The rows of the table "animations" that the code asks for by name. Scripts and tables may ask for any other
// row. The animations of a fighting style are numbered in that style's own tables, not here.

#include <cstdint>

enum class AnimationId : int32_t {
    None = -1,

    Walk = 0,
    Run = 4,
    CombatRun = 6,
    Pause = 8, // standing at rest
    Sneak = 12,
    Jog = 28,
    Sprint = 270,

    // Steps that keep the body's facing.
    CombatWalkForward = 2,
    WalkBack = 16,
    WalkLeft = 20,
    WalkRight = 24,
    WalkForwardLeft = 221,
    WalkForwardRight = 222,
    WalkBackLeft = 223,
    WalkBackRight = 224,

    TurnLeft = 38,
    TurnRight = 39,
    TurnWhileRunning = 312,
    TurnIntoRun = 318,
    CombatTurnLeft = 314,
    CombatTurnRight = 315,

    EvadeForward = 244,
    EvadeBack = 245,
    EvadeLeft = 246,
    EvadeRight = 247,
    EvadeWhileExploring = 269,
    EvadeInFocusMode = 271,

    PauseAfterCombat = 32, // follows GetUpAfterCombat
    GetUpAfterCombat = 382,
    GetUpFromDeath = 260,
    GetUp = 313,
    KnockedOut = 98,
    Die = 300,
    BodyBag = 220,
    Collapse = 253,
    CollapseAlternate = 249, // for the one appearance that has no Collapse

    Use = 50, // reaching for a door
    Gesture = 218,
    MakeWay = 353, // of a follower who stands where the player is
    LevelUpSpirit = 278,
    LevelUpMind = 279,
    LevelUpBody = 280,
};

// Saves and templates hold an id in 16 bits, with all of them set for none.
inline constexpr uint16_t NoSavedAnimation = 0xFFFF;

// The id that a table, a script or a save means by this number.
constexpr AnimationId AnimationIdOf(int row) {
    return row < 0 || row == NoSavedAnimation ? AnimationId::None : static_cast<AnimationId>(row);
}
constexpr int RowOf(AnimationId id) {
    return static_cast<int>(id);
}
