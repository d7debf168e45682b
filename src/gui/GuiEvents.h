#pragma once

// The events that panels and controls receive, and how to read their values.
//
// A value is a long: an ActionState (input/CActionTrigger.h) from a key or button, the same with a sign from
// a direction, or the address of the pointer record from the pointer. It never fits into an int.

#include <cstdint>

// Up to 28 the numbers are those of the GUI's input actions.
enum class GuiEvent : int32_t {
    PrimaryButton = 0,
    MiddleButton = 1,
    SecondaryButton = 2,
    WheelUp = 3,
    WheelDown = 4,
    Accept = 5,
    Back = 6,
    MenuBack = 7,
    Black = 8,
    AlternateAccept = 9,
    White = 10,
    Delete = 11,
    Alternate = 12,
    Down = 13,
    RightStickDown = 14,
    HorizontalAxis = 15, // An axis keeps its own number only when it flips within a frame.
    RightHorizontalAxis = 16,
    Left = 18,
    RightStickLeft = 19,
    LeftTrigger = 20,
    Right = 22,
    RightStickRight = 23,
    RightTrigger = 24,
    Up = 25,
    RightStickUp = 26,
    VerticalAxis = 27,
    RightVerticalAxis = 28,

    FocusIn = 29,
    FocusOut = 30,

    // These carry PointerValue().
    MouseMove = 33,
    Wheel = 34,
    LeftButtonDown = 35,
    LeftButtonUp = 36,
    RightButtonDown = 37,
    RightButtonUp = 38,
    MiddleButtonDown = 39,
    MiddleButtonUp = 40,
    Click = 41,
    DoubleClick = 42,

    StepUp = 43,
    StepDown = 44,
    ValueChanged = 45, // This carries the new value.
    PageUp = 46,
    PageDown = 47,
};

// The rows of the table "guisounds".
enum class GuiSound : int8_t {
    None = -1,
    Accept = 0,
    Back = 1,
    Pause = 3,
    Move = 4,
    Refused = 6,
    StyleOption = 9,
    Menu = 11,
    VolumeChange = 12,
    Heal = 13,
    UnequipGem = 14,
    EquipGem = 15,
    Money = 16,
};

// Whether a change of the focus or of a panel is heard.
enum GuiSoundChoice : bool { Silently = false, WithSound = true };

// The address of CGuiManager::m_MouseInfo.
long PointerValue();

// The value of the events that the GUI itself makes up, such as FocusIn.
inline constexpr long GuiPress = 1;

// A key or button has just gone down, or the pointer has acted.
inline bool IsPress(long value) {
    return value == GuiPress || value == PointerValue();
}

// A direction has just been pushed.
constexpr bool IsStep(long value) {
    return value == GuiPress || value == -GuiPress;
}

// Anything but a direction to the left or downwards: a press, a hold, a release or the pointer.
constexpr bool IsPositive(long value) {
    constexpr long LeastNumber = -256;
    return value > 0 || value < LeastNumber;
}

constexpr bool IsPointerAction(GuiEvent id) {
    return id >= GuiEvent::PrimaryButton && id <= GuiEvent::WheelDown;
}

// What the pointer itself does, without the clicks that follow from it.
constexpr bool IsRawPointerEvent(GuiEvent id) {
    return id >= GuiEvent::MouseMove && id <= GuiEvent::MiddleButtonUp;
}

constexpr bool IsPointerEvent(GuiEvent id) {
    return id >= GuiEvent::MouseMove && id <= GuiEvent::DoubleClick;
}
