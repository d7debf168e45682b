/*
 * Ties the game's window objects to the SDL window and back. The constructor stores the object as
 * data on its SDL window, and the lookups by id or by focus read that data, which leads from SDL
 * to the right object. Several objects can share one SDL window, and the last one made then holds
 * the data. smHWNDs lists the living objects, and IsListed checks a handle against it.
 */
#include "platform/win32/window/Window.h"

#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"
#include "platform/win32/threads/Threads.h"
#include "platform/win32/user/Gdi.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/EventPause.h"

#include <SDL_keyboard.h>
#include <SDL_mouse.h>
#include <SDL_video.h>

#include <algorithm>

std::vector<HWND_Mac*> HWND_Mac::smHWNDs;

namespace {

// Under this name an SDL window carries its HWND_Mac.
constexpr char DataKey[] = "H";

} // namespace

HWND_Mac::HWND_Mac(SDL_Window* sdlWindow, const WNDCLASSEXA* itsClass, bool isUnicode, int width, int height)
    : window(sdlWindow)
    , ownerThread(GetCurrentThreadId())
    , windowClass(itsClass)
    , unicode(isUnicode) {
    if (window) {
        SDL_SetWindowData(window, DataKey, this);
        // The display must be known first, as the -1 in the next call keeps the one that is set.
        UpdateDisplay();
        ConfigureLogical(false, width, height, -1);
        title = SDL_GetWindowTitle(window);
        UpdateTitle();
    } else {
        // The desktop takes the default size; the width and height passed in don't count.
        PLX::PLX_Display::GetDefaultSize(logicalWidth, logicalHeight, 0);
    }
    if (windowClass) {
        // Going through SetWindowLong_ turns a null procedure into the default one and a plain
        // address into a handle.
        SetWindowLong_(isUnicode, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(windowClass->lpfnWndProc), 8);
        instance = reinterpret_cast<LONG_PTR>(windowClass->hInstance);
        style = windowClass->style;
        // A negative count would become a huge size_t, so it is taken as 0.
        extraBytes.resize(std::max(windowClass->cbWndExtra, 0));
    }
    smHWNDs.push_back(this);
}

HWND_Mac::~HWND_Mac() {
    // Unlisted first, so that IsListed already refuses the window while the rest is taken down.
    std::erase(smHWNDs, this);
    if (deviceContext) {
        deviceContext->window = nullptr; // others may still hold the context
        ReleaseDC(this, deviceContext);
    }
    // A later window may have put itself on the shared SDL window, and its entry must stay.
    if (FromSdlWindow(window) == this)
        SDL_SetWindowData(window, DataKey, nullptr);
    PLX::PLX_Window::Destroy(window);
}

// Compares the pointer without following it, so it can be asked about a handle whose window is
// gone.
bool HWND_Mac::IsListed(const HWND_Mac* window) {
    return window && std::ranges::find(smHWNDs, window) != smHWNDs.end();
}

HWND_Mac* HWND_Mac::FromSdlWindow(SDL_Window* sdlWindow) {
    return sdlWindow ? static_cast<HWND_Mac*>(SDL_GetWindowData(sdlWindow, DataKey)) : nullptr;
}

HWND_Mac* HWND_Mac::FromWinID(DWORD windowId) {
    return FromSdlWindow(SDL_GetWindowFromID(windowId));
}

HWND_Mac* HWND_Mac::GetKeyFocus() {
    return FromSdlWindow(SDL_GetKeyboardFocus());
}

HWND_Mac* HWND_Mac::GetMouseFocus() {
    return FromSdlWindow(SDL_GetMouseFocus());
}

// The key focus wins, then the mouse focus, then the oldest window with an SDL window, which
// passes over the desktop. Null if there is none.
SDL_Window* HWND_Mac::GetMain() {
    if (const HWND_Mac* focus = GetKeyFocus())
        return focus->window;
    if (const HWND_Mac* focus = GetMouseFocus())
        return focus->window;
    const auto shown = std::ranges::find_if(smHWNDs, [](const HWND_Mac* listed) { return listed->window; });
    return shown != smHWNDs.end() ? (*shown)->window : nullptr;
}

bool HWND_Mac::SetKeyFocus() {
    if (!window)
        return false;
    PLX::PLX_Window::Raise(window);
    // Tells whether the focus is there right after the raise, not whether it was asked for.
    return SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS;
}

HDC_Mac* HWND_Mac::GetDC() {
    if (!deviceContext)
        deviceContext = new HDC_Mac(this);
    return deviceContext;
}

void HWND_Mac::UpdateTitle() {
    if (window)
        PLX::SDL::Internal::SetWindowTitle(window, title.c_str());
}

void HWND_Mac::UpdateDisplay() {
    if (window)
        display = PLX::PLX_Display::NativeToEmu(PLX::SDL::Internal::GetWindowDisplayIndex(window));
}

WINDOWPOS HWND_Mac::Position() const {
    WINDOWPOS position{.cx = logicalWidth, .cy = logicalHeight};
    PLX::PLX_Display::GetCurrentPosition(position.x, position.y, display);
    return position;
}

void HWND_Mac::OnMove() {
    // Comes before Position, which looks up the place of the display that is set here.
    UpdateDisplay();
    WINDOWPOS position = Position();
    SendNotifyMsg(WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&position));
}

void HWND_Mac::OnResize() {
    UpdateL2P();
    UpdatePresented();
}
