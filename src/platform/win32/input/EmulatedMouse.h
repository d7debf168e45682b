#pragma once

// The mouse as the translation of events sees it. The operations for everybody else stand in Messages.h.

#include "platform/win32/WindowsTypes.h"

struct SDL_MouseMotionEvent;

namespace EmulatedMouse {

// In logical screen coordinates. Any thread may ask.
POINT LogicalPosition();

// Moves it to where SDL reports it in the window, or by the motion alone while the mouse is relative.
void Follow(const HWND_Mac& window, const SDL_MouseMotionEvent& motion);

} // namespace EmulatedMouse
