// SDL's window, cursor and message-box functions for callers on any thread.

#include "platform/app/Application.h"
#include "platform/app/Sdl.h"
#include "platform/app/SdlMessageBox.h"
#include "platform/text/Encodings.h"

#include <cstdio>
#include <string_view>

#include <SDL_events.h>
#include <SDL_hints.h>
#include <SDL_video.h>

// The x11 driver in a session that sets WAYLAND_DISPLAY means XWayland. SDL names no driver before
// its video part is initialised, and the answer is then false.
bool PLX::SDL::IsXWayland() {
    const char* const driver = SDL_GetCurrentVideoDriver();
    return driver && std::string_view(driver) == "x11" && SDL_getenv("WAYLAND_DISPLAY");
}

namespace PLX::SDL::Internal {

// The lambda can capture the parameters by reference, here and in the wrappers below, because
// PLX_OnUIThread returns only once it has run.
SDL_Window* CreateWindow(const char* title, int x, int y, int width, int height, uint32_t flags) {
    return PLX_OnUIThread([&] { return SDL_CreateWindow(title, x, y, width, height, flags); });
}

void ShowWindow(SDL_Window* window) {
    PLX_OnUIThread([&] { SDL_ShowWindow(window); });
}

int GetWindowDisplayIndex(SDL_Window* window) {
    return PLX_OnUIThread([&] { return SDL_GetWindowDisplayIndex(window); });
}

void SetWindowPosition(SDL_Window* window, int x, int y) {
    PLX_OnUIThread([&] { SDL_SetWindowPosition(window, x, y); });
}

// SDL gives 0 for success and a negative number for failure; flags of 0 return to a window.
int SetWindowFullscreen(SDL_Window* window, uint32_t flags) {
    return PLX_OnUIThread([&] { return SDL_SetWindowFullscreen(window, flags); });
}

void RaiseWindow(SDL_Window* window) {
    PLX_OnUIThread([&] { SDL_RaiseWindow(window); });
}

void SetWindowTitle(SDL_Window* window, const char* title) {
    PLX_OnUIThread([&] { SDL_SetWindowTitle(window, title); });
}

int GetDisplayBounds(int display, SDL_Rect* rect) {
    return PLX_OnUIThread([&] { return SDL_GetDisplayBounds(display, rect); });
}

int GetNumDisplayModes(int display) {
    return PLX_OnUIThread([&] { return SDL_GetNumDisplayModes(display); });
}

void WarpMouseInWindow(SDL_Window* window, int x, int y) {
    PLX_OnUIThread([&] { SDL_WarpMouseInWindow(window, x, y); });
}

SDL_Cursor* CreateSystemCursor(int id) {
    return PLX_OnUIThread([&] { return SDL_CreateSystemCursor(static_cast<SDL_SystemCursor>(id)); });
}

// SDL_QUERY (-1) asks for the state without changing it.
int ShowCursor(int toggle) {
    return PLX_OnUIThread([&] { return SDL_ShowCursor(toggle); });
}

void SetCursor(SDL_Cursor* cursor) {
    PLX_OnUIThread([&] { SDL_SetCursor(cursor); });
}

// The size is in pixels, which can be more than the window's size on a high-density display.
void GLGetDrawableSize(SDL_Window* window, int* width, int* height) {
    PLX_OnUIThread([&] { SDL_GL_GetDrawableSize(window, width, height); });
}

int SetRelativeMouseMode(bool enabled) {
    return PLX_OnUIThread([&] { return SDL_SetRelativeMouseMode(enabled ? SDL_TRUE : SDL_FALSE); });
}

// The text without what isn't valid UTF-8, which some message boxes refuse.
static std::string ValidText(const char* text) {
    std::wstring wide;
    StrCopy(wide, text, Utf8ToWide);
    std::string valid;
    StrCopy(valid, wide, WideToUtf8);
    return valid;
}

// Shows the box with texts that are valid UTF-8 and waits for the answer. Off-screen it prints
// them to stderr instead and returns -1, SDL's value for failure, leaving *buttonId as it was.
int ShowMessageBox(const SDL_MessageBoxData* data, int* buttonId) {
    const std::string title = ValidText(data->title);
    const std::string message = ValidText(data->message);
    // SDL would open the box on the desktop even though the game runs off-screen, and wait there.
    if (const char* driver = SDL_GetHint(SDL_HINT_VIDEODRIVER);
        driver && std::string_view(driver) == "offscreen") {
        std::fprintf(stderr, "%s: %s\n", title.c_str(), message.c_str());
        return -1;
    }
    // A shallow copy, so the caller's struct keeps its own texts. The new pointers refer to the
    // local strings, which outlive the box because the call below waits.
    SDL_MessageBoxData box = *data;
    box.title = title.c_str();
    box.message = message.c_str();
    return PLX_OnUIThread([&] { return SDL_ShowMessageBox(&box, buttonId); });
}

int GetModState() {
    return SDL_GetModState();
}

// Either pointer may be null, as SDL allows; the result is the mask of the pressed buttons.
uint32_t GetMouseState(int* x, int* y) {
    return SDL_GetMouseState(x, y);
}

} // namespace PLX::SDL::Internal
