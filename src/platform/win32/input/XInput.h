#pragma once

// XInput: the rumble of up to four controllers.
//
// A controller keeps its number (0 to 3) until it is unplugged; a new one takes the lowest that is free.

#include "platform/win32/WindowsTypes.h"

inline constexpr DWORD ERROR_DEVICE_NOT_CONNECTED = 1167;

struct XINPUT_VIBRATION {
    WORD wLeftMotorSpeed;  // the heavy motor, of low frequency
    WORD wRightMotorSpeed; // the light one, of high frequency
};
static_assert(sizeof(XINPUT_VIBRATION) == 4);

// ERROR_SUCCESS or ERROR_DEVICE_NOT_CONNECTED. Any thread may call it. The motors keep their speeds until the
// next call; those of some controllers rest after a minute. A controller without motors takes every request.
DWORD XInputSetState(DWORD userIndex, XINPUT_VIBRATION* vibration);

namespace PLX::XInput {

// Called once each, on the UI thread: before the game starts and after it has ended.
void Init();
void Quit();
// Stops the motors of all controllers.
void StopRumble();

} // namespace PLX::XInput
