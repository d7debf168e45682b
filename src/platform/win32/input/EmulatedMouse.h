#pragma once

// The emulated mouse, for the event translation. The public operations are in Messages.h.

#include "platform/win32/WindowsTypes.h"

struct SDL_MouseMotionEvent;

namespace EmulatedMouse {

// In logical screen coordinates. Any thread may ask.
POINT LogicalPosition();

// Moves the mouse to the position that SDL reports, or by the relative motion in relative mode.
void Follow(const HWND_Mac& window, const SDL_MouseMotionEvent& motion);

} // namespace EmulatedMouse
