#include "platform/win32/window/Window.h"

#include "platform/app/Application.h"
#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"

#include <SDL_video.h>

#include <algorithm>
#include <cmath>

namespace {

SDL_Window* sWindow = nullptr;
bool sHasSize = false; // not yet while only a temporary, hidden window was asked for

// A window on a desktop needs room for its frame; the picture is scaled to whatever it gets. Where at least twice
// the size fits, the pixels are very small, and the window grows. Whole numbers keep the picture sharp.
void FitDesktop(int& width, int& height, int display) {
    constexpr double Share = 0.9;
    SDL_Rect desktop{};
    if (SDL_GetDisplayUsableBounds(display, &desktop) != 0)
        return;
    const double fitting = std::min(Share * desktop.w / width, Share * desktop.h / height);
    const double scale = fitting < 1 ? fitting : std::floor(fitting);
    width = static_cast<int>(width * scale);
    height = static_cast<int>(height * scale);
}

SDL_Window* CreateWin(int width, int height, int display, uint32_t flags) {
    const int native = PLX::PLX_Display::EmuToNative(display);
    const int centred = SDL_WINDOWPOS_CENTERED_DISPLAY(native);
    const bool givesSize = width > 0 && height > 0 && !sHasSize;
    if (givesSize)
        FitDesktop(width, height, native);

    if (!sWindow) {
        flags |= SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE;
        if (PLX::PLX_GetDesktopFullScreen())
            flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
        sWindow = PLX::SDL::Internal::CreateWindow(nullptr, centred, centred, width, height, flags);
    } else if (givesSize) {
        PLX::PLX_OnUIThread([&] {
            SDL_SetWindowSize(sWindow, width, height);
            SDL_SetWindowPosition(sWindow, centred, centred);
        });
    }
    if (!sWindow)
        return nullptr;
    sHasSize |= givesSize;
    if (!(flags & SDL_WINDOW_HIDDEN))
        PLX::SDL::Internal::ShowWindow(sWindow);
    return sWindow;
}

} // namespace

SDL_Window* PLX::PLX_Window::Create(int width, int height, bool highDpi, int display) {
    return CreateWin(width, height, display, highDpi ? SDL_WINDOW_ALLOW_HIGHDPI : 0);
}

SDL_Window* PLX::PLX_Window::CreateTemp(int display) {
    // The window may stay for good, so it is made with all that Create's needs.
    return CreateWin(0, 0, display, SDL_WINDOW_HIDDEN | SDL_WINDOW_ALLOW_HIGHDPI);
}

void PLX::PLX_Window::Destroy(SDL_Window* window) {}

void PLX::PLX_Window::Raise(SDL_Window* window) {
    SDL::Internal::RaiseWindow(window);
}

SDL_Window* PLX::PLX_Window::GetMain() {
    return HWND_Mac::GetMain();
}
