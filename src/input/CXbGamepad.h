#pragma once

// Turns keys, the mouse, touches and controllers into the state of one game pad.

#include "input/PadState.h"

class Controllers;
class InputSettings;
class KeysAndMouse;

class CXbGamepad {
public:
    // In play the keys do what the player has bound them to. In menus they have their usual meanings,
    // whatever the bindings say, and the mouse only points.
    enum class Keys { Play, Menus };

    CXbGamepad(const InputSettings& settings, const KeysAndMouse& keys, const Controllers& controllers)
        : m_settings(settings)
        , m_keys(keys)
        , m_controllers(controllers) {}

    // The controller with the number `leftOut` belongs to a second player.
    PadState GetState(Keys keys, int leftOut = -1) const;

    bool IsDown(int keyAction) const;
    bool WasJustPressed(int keyAction) const;

private:
    PadState FromBindings() const;
    PadState FromMenuKeys() const;
    PadState FromPointer() const;

    const InputSettings& m_settings;
    const KeysAndMouse& m_keys;
    const Controllers& m_controllers;
};
