#pragma once

// The keyboard and the mouse, as they stood at the last poll.
//
// They are fed by an event handler of their own, since DirectInput's keyboard never has a state here and its
// mouse moves only while a button is held. A press that is over before the next poll is still seen by that
// poll.

#include <array>
#include <bitset>
#include <cstdint>

union SDL_Event;

// Indexed by DirectInput's key codes.
using KeyStates = std::array<uint8_t, 256>;
inline constexpr uint8_t KeyDown = 0x80;

struct MouseState {
    int x = 0; // the motion since the poll before, y downwards
    int y = 0;
    int wheel = 0;
    std::array<uint8_t, 4> buttons{}; // left, right, middle, fourth
};

inline KeyStates g_KeyState{};
// Null while no KeysAndMouse exists.
inline const MouseState* g_MouseState = nullptr;

class KeysAndMouse {
public:
    KeysAndMouse();
    ~KeysAndMouse();
    KeysAndMouse(const KeysAndMouse&) = delete;
    KeysAndMouse& operator=(const KeysAndMouse&) = delete;

    void Poll();

    // For a code of InputSettings.
    bool IsDown(uint32_t code) const { return code < CodeCount && m_polled[code]; }
    bool WasJustPressed(uint32_t code) const { return IsDown(code) && !m_polledBefore[code]; }
    // A finger on the screen holds the pointer's first button, but presses none of the player's bindings.
    bool IsPointerTouched() const { return m_polled[TouchCode]; }
    const MouseState& Mouse() const { return m_mouse; }
    const KeyStates& PreviousKeys() const { return m_previousKeys; }

private:
    static constexpr uint32_t TouchCode = 260, CodeCount = 261;

    static bool HandleEvent(const SDL_Event& event, void* self);
    void Handle(const SDL_Event& event);
    void Change(uint32_t code, bool down);

    std::bitset<CodeCount> m_down, m_pressedSincePoll, m_polled, m_polledBefore;
    std::bitset<CodeCount> m_waiting; // that the next poll leaves out
    MouseState m_motionSincePoll;
    MouseState m_mouse;
    KeyStates m_previousKeys{};
};
