#pragma once

// The platform's wrapper around SDL: start and end, the OpenGL ES context, the key maps, and the calls that
// SDL allows on the UI thread only.
//
// Scancodes, system cursors and the like are given as plain numbers here, so that this header needs none of
// SDL's.

#include <cstdint>

struct SDL_Cursor;
struct SDL_Rect;
struct SDL_Window;

namespace PLX::SDL {

// Called once each, on the UI thread. A failure of Init is fatal.
void Init();
void Quit();

// An OpenGL ES 2.0 context for the window, or null. Depth and stencil bits count when the window is created:
// CreateWindow asks for 24 and 8.
void* CreateGlContext(SDL_Window* window, int depthBits, int stencilBits, int = 0, bool = false);
// Counts the contexts created so far. When it changes, objects of the earlier context are gone.
unsigned GetGlContextCount();
bool GetUseCoreProfile();
// Whether the game is an X11 program on a Wayland desktop.
bool IsXWayland();

// Between SDL scancodes (0 to 511), Windows scancodes (bit 8 = extended) and DirectInput key codes; 0 = none.
int ScancodeToWinScancode(int scancode);
int WinScancodeToScancode(int winScancode);
int ScancodeToDirectInputKey(int scancode);

// Between Windows virtual keys (0 to 255) and SDL keycodes of the player's keyboard layout; 0 = none.
int WinVirtualKeyToKeycode(int virtualKey);
int KeycodeToWinVirtualKey(int keycode);
// The left and right modifiers become the general ones.
int UnsideWinVirtualKey(int virtualKey);

// What the player's keyboard layout has on the key with this DirectInput code, as an SDL keycode; 0 = none.
int DirectInputKeyToKeycode(int key);
// The DirectInput code of the key that has this on a US keyboard; 0 = none.
int UsKeycodeToDirectInputKey(int keycode);

// Follows a change of the keyboard layout.
void UpdateKeyMap();

// SDL's functions of the same names, callable from any thread: the caller waits until the UI thread has run
// them.
namespace Internal {

SDL_Window* CreateWindow(const char* title, int x, int y, int width, int height, uint32_t flags);
void ShowWindow(SDL_Window* window);
int GetWindowDisplayIndex(SDL_Window* window);
void SetWindowPosition(SDL_Window* window, int x, int y);
int SetWindowFullscreen(SDL_Window* window, uint32_t flags);
void RaiseWindow(SDL_Window* window);
void SetWindowTitle(SDL_Window* window, const char* title);
int GetDisplayBounds(int display, SDL_Rect* rect);
int GetNumDisplayModes(int display);
void WarpMouseInWindow(SDL_Window* window, int x, int y);
SDL_Cursor* CreateSystemCursor(int id);
int ShowCursor(int toggle);
void SetCursor(SDL_Cursor* cursor);
void GLGetDrawableSize(SDL_Window* window, int* width, int* height);
int SetRelativeMouseMode(bool enabled);

// These three may be asked anywhere and never wait.
int GetModState();
uint32_t GetMouseState(int* x, int* y);
// One byte a scancode, 1 while the key is down; *count becomes 512.
const uint8_t* GetKeyboardState(int* count);

} // namespace Internal
} // namespace PLX::SDL
