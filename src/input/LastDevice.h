#pragma once

// The kind of device that the player used last. Prompts name its keys or buttons, and the touch controls are
// shown only while it is the touch screen.

enum class InputDevice { KeysAndMouse, Controller, Touch };

inline InputDevice g_lastInputDevice = InputDevice::KeysAndMouse;
