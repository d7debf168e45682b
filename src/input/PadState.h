#pragma once

// The game pad that the game is played with. Controllers, keys, the mouse and touches all act on this one.

#include <cstdint>

namespace PadButton {
enum : uint64_t {
    DpadUp = 0x1,
    DpadDown = 0x2,
    DpadLeft = 0x4,
    DpadRight = 0x8,
    Start = 0x10,
    Back = 0x20,
    LeftThumb = 0x40,
    RightThumb = 0x80,

    // Only keys press these.
    Walk = 0x100,
    Amulet = 0x800,
    FirstStyle = 0x8000, // of ten, each the double of the one before
    Followers = 0x2000000,
    Journal = 0x4000000,
    Map = 0x8000000,
    QuickLoad = 0x10000000,
    QuickSave = 0x20000000,

    A = 1ull << 32,
    B = 1ull << 33,
    X = 1ull << 34,
    Y = 1ull << 35,
    Black = 1ull << 36,
    White = 1ull << 37,
    LeftTrigger = 1ull << 38,
    RightTrigger = 1ull << 39,

    // The pointer's own buttons, and the steps of its wheel.
    PrimaryPointer = 1ull << 40,
    MiddlePointer = 1ull << 41,
    SecondaryPointer = 1ull << 42,
};

inline constexpr int StyleCount = 10;
} // namespace PadButton

// From -1 to 1, positive to the right and upwards.
struct Stick {
    float x = 0;
    float y = 0;
};

struct PadState {
    bool IsDown(uint64_t anyOf) const { return buttons & anyOf; }
    // Adds what another device does. Of two sticks the one that is pushed farther counts.
    void Merge(const PadState& other);

    uint64_t buttons = 0;
    Stick left;
    Stick right;
    // What the mouse or a dragging finger adds to the right stick in this frame. It has no limit.
    Stick drag;
    int wheel = 0; // steps, positive away from the player
};
