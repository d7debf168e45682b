/*
 * Carries out the game's window calls on HWND_Mac objects. CreateWindowExW finds the class, gets
 * the SDL window and wraps it in a new object, and DestroyWindow undoes this. Most calls in
 * between check the handle with IsListed before they follow it, so a stale one fails instead of
 * being read. Positions given by the game are not applied: only sizes reach ConfigureLogical, and
 * the reported rectangles start at the display's place.
 */
#include "platform/win32/window/Window.h"

#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"
#include "platform/text/Encodings.h"
#include "platform/win32/Handles.h"
#include "platform/win32/window/EventPause.h"

#include <SDL_video.h>

#include <algorithm>
#include <utility>

namespace {

// Marks the desktop, the one window that has neither a class nor a window on the screen.
constexpr DWORD DesktopStyle = 0xA0;

HWND sDesktop = nullptr;
HWND sCapture = nullptr;

const WNDCLASSEXA* FindWindowClass(LPCWSTR name) {
    // An atom isn't a pointer to text, so it must be sorted out before the name is converted.
    if (IsAtom(name))
        return PLXFindWindowClassAtom(reinterpret_cast<uintptr_t>(name));
    std::string ansi;
    PLX::StrCopy<char, wchar_t>(ansi, name, PLX::WideToAnsi);
    return FindWindowClassExA(ansi.c_str());
}

// The screen as the window's game sees it.
RECT LogicalRect(const HWND_Mac& window) {
    // Right and bottom lie just outside the area. A 1280 by 720 window on a display at (1920, 0)
    // gives left 1920, top 0, right 3200, bottom 720.
    RECT rect{};
    PLX::PLX_Display::GetCurrentPosition(rect.left, rect.top, window.display);
    rect.right = rect.left + window.logicalWidth;
    rect.bottom = rect.top + window.logicalHeight;
    return rect;
}

BOOL Resize(HWND window, int width, int height) {
    if (!HWND_Mac::IsListed(window))
        return FALSE;
    // A window in full screen keeps its size, yet the call still reports success.
    if (!window->fullScreen)
        window->ConfigureLogical(false, width, height, -1);
    return TRUE;
}

} // namespace

HWND CreateWindowExW(DWORD extendedStyle, LPCWSTR className, LPCWSTR title, DWORD style, int x, int y,
                     int width, int height, HWND parent, HMENU menu, HINSTANCE instance, LPVOID parameter) {
    const EventPause pause;
    const WNDCLASSEXA* windowClass = FindWindowClass(className);
    // A null name counts as atom 0, which has no class, so the extended style alone tells the
    // desktop from a failed lookup.
    const bool isDesktop = !className && extendedStyle == DesktopStyle;
    if (!windowClass && !isDesktop)
        return nullptr;
    // One default is enough to replace both: a width of CW_USEDEFAULT also discards a height of
    // 600.
    if (width == CW_USEDEFAULT || height == CW_USEDEFAULT)
        PLX::PLX_Display::GetDefaultSize(width, height, 0);

    SDL_Window* sdlWindow = nullptr;
    if (!isDesktop) {
        sdlWindow = PLX::PLX_Window::Create(width, height, true, 0);
        if (!sdlWindow)
            return nullptr;
        // The title must be on the SDL window before the object is made, because the HWND_Mac
        // constructor reads it back from there.
        std::string utf8;
        PLX::StrCopy<char, wchar_t>(utf8, title, PLX::WideToUtf8);
        PLX::SDL::Internal::SetWindowTitle(sdlWindow, utf8.c_str());
    }
    const HWND window = new HWND_Mac(sdlWindow, windowClass, false, width, height);
    MSG_Mac::UpdateMouseMode();
    window->extendedStyle = extendedStyle;
    return window;
}

BOOL DestroyWindow(HWND window) {
    const EventPause pause;
    // The flag turns away a second call for the same window that arrives while the first is still
    // at work.
    if (!HWND_Mac::IsListed(window) || window->beingDestroyed)
        return FALSE;
    window->beingDestroyed = true;
    // Messages go before the object does, so that this thread's queue doesn't keep a handle to
    // freed memory. The mouse mode follows last, when the window is no longer listed.
    MSG_Mac::PurgeHWNDFromQueue(window);
    delete window;
    MSG_Mac::UpdateMouseMode();
    return TRUE;
}

HWND GetDesktopWindow() {
    // Made at the first request, and again if the desktop was destroyed since. The zero sizes
    // don't matter, as the constructor picks the default size.
    if (!HWND_Mac::IsListed(sDesktop))
        sDesktop = CreateWindowExW(DesktopStyle, nullptr, nullptr, 0, 0, 0, 0, 0, nullptr, nullptr, nullptr,
                                   nullptr);
    return sDesktop;
}

BOOL ShowWindow_Win32(HWND window, int command) {
    if (!HWND_Mac::IsListed(window))
        return FALSE;
    constexpr int Showing[] = {SW_SHOWNORMAL, SW_SHOWMINIMIZED, SW_SHOWMAXIMIZED,
                               SW_SHOW,       SW_RESTORE,       SW_SHOWDEFAULT};
    // The result is the state before the call, so it is read before SetKeyFocus can change it.
    // SW_HIDE and SW_SHOWNOACTIVATE aren't in the list and change nothing.
    const bool wasShown = window->window && (SDL_GetWindowFlags(window->window) & SDL_WINDOW_SHOWN);
    if (std::ranges::find(Showing, command) != std::end(Showing))
        window->SetKeyFocus();
    return wasShown;
}

BOOL MoveWindow_Win32(HWND window, int x, int y, int width, int height, BOOL repaint) {
    return Resize(window, width, height);
}

BOOL SetWindowPos(HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags) {
    // Only the size is acted on. With SWP_NOSIZE the call merely tells whether the window exists.
    return flags & SWP_NOSIZE ? HWND_Mac::IsListed(window) : Resize(window, width, height);
}

BOOL GetWindowRect(HWND window, RECT* rect) {
    if (!HWND_Mac::IsListed(window) || !rect) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    *rect = LogicalRect(*window);
    return TRUE;
}

BOOL GetWindowInfo(HWND window, WINDOWINFO* info) {
    if (!HWND_Mac::IsListed(window) || !info) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    *info = {
        .rcWindow = LogicalRect(*window),
        .rcClient = LogicalRect(*window),
        .dwStyle = window->style,
        .dwExStyle = window->extendedStyle,
        .dwWindowStatus = HWND_Mac::GetKeyFocus() == window ? WS_ACTIVECAPTION : 0,
        .wCreatorVersion = 0x0400,
    };
    return TRUE;
}

BOOL AdjustWindowRect(RECT* rect, DWORD style, BOOL menu) {
    return TRUE; // there is no frame
}

HWND FindWindowA(LPCSTR className, LPCSTR title) {
    return nullptr;
}

HWND SetCapture(HWND window) {
    return std::exchange(sCapture, window);
}

// True only if a window held the capture, so a second call in a row gives FALSE.
BOOL ReleaseCapture() {
    return std::exchange(sCapture, nullptr) != nullptr;
}

HDC BeginPaint(HWND window, PAINTSTRUCT* paint) {
    return nullptr;
}

BOOL EndPaint(HWND window, const PAINTSTRUCT* paint) {
    return TRUE;
}

BOOL SetRect_Win32(RECT* rect, int left, int top, int right, int bottom) {
    *rect = {left, top, right, bottom};
    return TRUE;
}

// The four values are worked out before the assignment, so out may be a or b. From 0, 0, 10, 10
// and 5, 5, 20, 20 comes 5, 5, 10, 10.
BOOL IntersectRect(RECT* out, const RECT* a, const RECT* b) {
    *out = {std::max(a->left, b->left), std::max(a->top, b->top), std::min(a->right, b->right),
            std::min(a->bottom, b->bottom)};
    // Rectangles that only touch don't overlap: with one ending at 10 and the other starting
    // there, left equals right, and the result is all zeros.
    if (out->left < out->right && out->top < out->bottom)
        return TRUE;
    *out = {};
    return FALSE;
}
