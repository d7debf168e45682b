#pragma once

// The game's window, which the engine owns, and the tick that keeps it alive. Main thread only.

#include "core/base/List.h"
#include "engine/FrameGlobals.h"
#include "engine/backend/CZyphra.h"

// Opens a window of the global screen size and starts the engine in it. Null after an error box.
HWND ZypCreateWindow(char const* title, int, LRESULT (*procedure)(HWND, UINT, WPARAM, LPARAM));
// Shuts the engine down and destroys the window.
BOOL ZypCloseWindow();
LRESULT ZypWndProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// Once per frame: measures the frame rate and handles the window's messages. 0 when the game is to end.
int ZypWindowUp();
void CalcFPSDeltaT();
void DoTimeTriggers();
void DoBindings();
void unbindall();

// A key that is watched.
struct Binding {
    uint8_t key = 0; // A virtual-key code.
    int32_t repeats = 0;
    int32_t held = 0;
};

struct TimeTrigger {
    float due = 0; // On the scale of GlobalTime.
};

inline HWND hWnd = nullptr;
inline HDC hDC = nullptr;
inline HINSTANCE g_hInstance = nullptr;
inline char const* g_pWindowTitle = nullptr;
inline CZyphra* g_pLiteZyphra = nullptr;
inline int32_t zyplite = 0;        // The window is up.
inline HWND zyplitehwnd = nullptr; // A window from outside, whose owner handles the messages.

inline int32_t WindowActive = 1;
inline int32_t entertext = 0; // The player is typing, so keys aren't watched.
inline int32_t MouseX = VirtualScreenWidth / 2;
inline int32_t MouseY = VirtualScreenHeight / 2;
inline int32_t MouseLeft = 0;
inline int32_t MouseRight = 0;

inline float FPS = 30;
inline float GlobalTime = 0; // The sum of all frame times, in seconds.

// Both lists own their entries.
inline List<Binding*> bindings;
inline List<TimeTrigger*> timetriggers;
inline int32_t BindingActivated = 0;
