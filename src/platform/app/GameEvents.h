#pragma once

// The game's own event filter, which runs before events become Windows messages. It handles touches, keys for
// the on-screen keyboard and controllers that are plugged or unplugged. The flags belong to the UI thread. The
// game's input acts on the second and the third.

union SDL_Event;

extern bool g_FocusLost;               // The application is out of focus.
extern int g_PauseButtonPressedFrames; // Above 0: for so many frames the pause button counts as pressed.
extern bool g_ControllerReset;         // A controller came or went; whoever rescans them clears this.
extern bool g_BackButtonEvent;         // A controller's back button.
extern bool g_YButtonPressedEvent;     // A controller's Y button.

namespace Tovan {

// The event handler that the game registers.
bool AppEvent(const SDL_Event& event, void* userData);

// True passes the event on.
bool PreProcessEvent(const SDL_Event& event);

void ShowVirtualKeyboard(bool show);

} // namespace Tovan
