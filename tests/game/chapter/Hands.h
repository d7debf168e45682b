#pragma once

// The controls of walking and fighting by what they do, on one kind of device with its usual bindings. Keys
// and Mouse both stand for the keys together with the mouse. The game sees each change in the next frame.

#include "tests/game/support/ScreenDriver.h"

#include <bitset>

// Outside a fight, Strike uses what is selected. Block together with a direction evades.
enum class Button {
    Strike,
    Block,
    Heavy,
    Focus,
    Chi,
    Heal,
    PreviousTarget,
    NextTarget,
    Menu,
    SecondStyle,
    Count
};

class Hands {
public:
    Hands(GameBench& game, Device device)
        : m_game(game)
        , m_device(device) {}

    // Each from -1 to 1, until the next call. Keys know only the eight directions.
    void Move(float forward, float right);
    // To the left by that many degrees, or as far as the device turns in a frame. A stick turns on until the
    // next call.
    void Turn(float degrees);
    void Hold(Button button, bool down);
    // Runs the frames that it needs, and one more after the release.
    void Press(Button button);
    void LetGo();

private:
    void MoveByKeys(float forward, float right);
    void MoveByFinger(float forward, float right);
    void TurnByFinger(float degrees);

    GameBench& m_game;
    Device m_device;
    std::bitset<static_cast<size_t>(Button::Count)> m_held;
    std::bitset<4> m_directionKeys;
    bool m_stickTouched = false;
};
