#pragma once

// One frame's input for one receiver: an array of records, indexed by the actions of the receiver's input
// class.

#include <cstdint>

// The value of a button's record. A two-way direction has the same values with the sign of its direction.
enum ActionState : int32_t {
    ACTION_UP = 0,
    ACTION_PRESSED = 1,
    ACTION_RELEASED = 2,
    ACTION_HELD = 3,
    ACTION_FLIPPED_TO_POSITIVE = 4, // a direction that went from one side to the other within a frame
    ACTION_FLIPPED_TO_NEGATIVE = 5,
};

struct CActionTrigger {
    static constexpr int32_t FullFlick = 32767;

    union {
        int32_t m_nValue = ACTION_UP;
        float m_fValue; // of an axis
    };
    // Set while an axis is pushed the same way for the second time in quick succession. The reader clears it.
    int32_t m_nTapCount = 0;
    // How far that push went, with the sign of the axis.
    int32_t m_nFlick = 0;
};

// In the two classes of play, movement axes run from -1 to 1, positive to the right and forwards. Camera axes
// are scaled by the look speed, and positive to the right and downwards.
namespace CombatAction {
enum : int {
    Block = 0,
    CameraY = 1,
    CameraX = 2,
    Chi = 3,
    Focus = 11,
    FreeCamera = 12,
    Heal = 13,
    SecondAttack = 14,
    MoveY = 15,
    Pause = 16,
    FirstAttack = 17,
    MoveX = 19,
    StyleDown = 20,
    StyleLeft = 21,
    StyleRight = 23,
    StyleUp = 24,
    NextTarget = 25,
    PreviousTarget = 26,
    FirstStyleSlot = 28, // of ten
    Count = 43,
};
}

namespace ExplorationAction {
enum : int {
    Use = 0,
    CameraX = 2,
    CameraY = 3,
    Look = 6,
    Heal = 7,
    Gesture = 9,
    MoveY = 10,
    Pause = 11,
    Evade = 13,
    NextSelection = 14,
    PreviousSelection = 15,
    MoveX = 17,
    Focus = 18,
    Map = 19,
    StyleDown = 20,
    StyleLeft = 21,
    StyleRight = 22,
    StyleUp = 23,
    FirstStyleKey = 24, // of ten
    WalkToggle = 34,
    AmuletPage = 35,
    FollowersPage = 36,
    JournalPage = 37,
    MapKey = 38,
    Count = 41,
};
}

// The four axes are two-way directions, positive to the right and upwards. The wheel's records hold its
// steps.
namespace GuiAction {
enum : int {
    PrimaryButton = 0,
    MiddleButton = 1,
    SecondaryButton = 2,
    WheelUp = 3,
    WheelDown = 4,
    Accept = 5,
    Back = 6,
    MenuBack = 7,
    Black = 8,
    Start = 9,
    White = 10,
    Delete = 11,
    Alternate = 12,
    Horizontal = 15,
    RightHorizontal = 16,
    LeftTrigger = 20,
    RightTrigger = 24,
    Vertical = 27,
    RightVertical = 28,
    Count = 29,
};
}

// The axes run from -1 to 1, positive to the right and upwards.
namespace MinigameAction {
enum : int {
    Fire = 0,
    Bomb = 1,
    PreviousSpecial = 3,
    Pause = 4,
    NextSpecial = 6,
    Special = 7,
    Options = 9,
    MoveX = 10,
    MoveY = 11,
    Count = 13,
};
}
