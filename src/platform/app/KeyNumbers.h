#pragma once

// What each key means on a US keyboard, in the numbers of SDL, Windows and DirectInput.

#include <array>
#include <cstdint>

namespace PLX::SDL {

// Marks a key that shares its virtual key with another, primary one, such as the Return of the numeric pad.
inline constexpr uint16_t Secondary = 0x8000;

struct KeyNumbers {
    int scancode;
    int keycode;          // 0 where the US layout gives none.
    uint16_t winScancode; // Only where the scancode table has it wrong, else 0.
    uint16_t virtualKey;
    uint8_t directInputKey;
};

extern const std::array<KeyNumbers, 240> Keys;

// SDL scancodes by Windows scancode (set 1), without the extended ones.
extern const std::array<uint16_t, 128> WindowsScancodes;

// Virtual keys without a meaning on Windows, in ascending order.
extern const std::array<uint8_t, 84> UndefinedVirtualKeys;

} // namespace PLX::SDL
