/*
 * Keeps the emulated window's logical size, the real SDL window and the GL viewport in step, and
 * converts points between them. ConfigureLogical takes a requested mode over, switches the SDL
 * window and calls UpdateGlBackBufferSize. That refreshes the scales and the picture's origin
 * through UpdateL2P, and the drawn area through UpdatePresented; both centre the picture with
 * FitPicture. ConvertCoord relies on the scales and the origin, so it needs an UpdateL2P after
 * each change of size.
 */
#include "platform/win32/window/Window.h"

#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/EventPause.h"

#include <SDL_video.h>

#include <algorithm>

namespace {

int RoundHalfAwayFromZero(double value) {
    return static_cast<int>(value > 0 ? value + 0.5 : value - 0.5);
}

// Takes a new size over; 0 keeps the old one.
bool Change(int& size, int wanted) {
    if (wanted <= 0 || wanted == size)
        return false;
    size = wanted;
    return true;
}

} // namespace

void HWND_Mac::ConfigureLogical(bool wantFullScreen, int width, int height, int wantDisplay) {
    const EventPause pause;
    if (!window)
        return;

    // Read before the sizes are taken over. A first configuration goes on even when nothing
    // changed, but it sends no message at the end.
    const bool wasUnset = logicalWidth == 0 || logicalHeight == 0;
    const bool otherDisplay = wantDisplay != -1 && wantDisplay != display;
    bool changed = fullScreen != wantFullScreen;
    fullScreen = wantFullScreen;
    changed |= Change(logicalWidth, width);
    changed |= Change(logicalHeight, height);
    changed |= otherDisplay;
    if (!changed && !wasUnset)
        return;

    if (otherDisplay) {
        // CenterWindow leaves a full-screen window alone, so full screen has to end before the
        // move to the other display.
        PLX::SDL::Internal::SetWindowFullscreen(window, 0);
        CenterWindow(wantDisplay);
        UpdateDisplay();
    }
    // The player decides what fills the screen, and without a change of the display's mode.
    PLX::SDL::Internal::SetWindowFullscreen(
        window, PLX::PLX_GetDesktopFullScreen() ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    // Comes after the switch of full screen, because it reads the window's new size.
    UpdateGlBackBufferSize();
    if (changed)
        ClipCursor(nullptr);
    if (!wasUnset) {
        // The message carries a pointer to this local, so it is sent at once; in a queue it would
        // outlive the data.
        WINDOWPOS position = Position();
        SendMsg(WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&position));
    }
}

void HWND_Mac::CenterWindow(int wantDisplay) {
    // SDL_WINDOW_FULLSCREEN_DESKTOP contains this bit too, so both kinds of full screen are
    // caught.
    if (!window || (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN))
        return;
    const int native = wantDisplay == -1 ? 0 : PLX::PLX_Display::EmuToNative(wantDisplay);
    const int centred = SDL_WINDOWPOS_CENTERED_DISPLAY(native);
    PLX::SDL::Internal::SetWindowPosition(window, centred, centred);
}

HWND_Mac::Area HWND_Mac::FitPicture(int width, int height) const {
    const double pictureWidth = backBufferWidth ? backBufferWidth : logicalWidth;
    const double pictureHeight = backBufferHeight ? backBufferHeight : logicalHeight;
    if (pictureWidth <= 0 || pictureHeight <= 0)
        return {0, 0, width, height};
    // The smaller ratio lets the whole picture fit. For 800x600 in 1920x1080 it is min(2.4, 1.8) =
    // 1.8, which gives 1440x1080 with bars of 240 at the left and right.
    const double scale = std::min(width / pictureWidth, height / pictureHeight);
    const int barWidth = static_cast<int>((width - pictureWidth * scale) / 2);
    const int barHeight = static_cast<int>((height - pictureHeight * scale) / 2);
    // The size is what the truncated bars leave over, so both bars are equal and nothing is lost
    // to rounding.
    return {barWidth, barHeight, width - 2 * barWidth, height - 2 * barHeight};
}

void HWND_Mac::UpdateL2P() {
    if (!window)
        return;
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    const Area picture = FitPicture(width, height);
    // With a size of zero the old scales stay, which avoids a division by zero here and in
    // ConvertCoord.
    if (picture.width > 0 && picture.height > 0 && logicalWidth > 0 && logicalHeight > 0) {
        scaleX = static_cast<double>(logicalWidth) / picture.width;
        scaleY = static_cast<double>(logicalHeight) / picture.height;
        pictureOrigin = {picture.x, picture.y};
    }
}

bool HWND_Mac::UpdatePresented() {
    presented = {};
    if (!window || SDL_GL_GetCurrentWindow() != window || !SDL_GL_GetCurrentContext())
        return false;
    // Drawable pixels can outnumber window units on a high-DPI display, so the picture is fitted a
    // second time, apart from UpdateL2P.
    PLX::SDL::Internal::GLGetDrawableSize(window, &drawableWidth, &drawableHeight);
    presented = FitPicture(drawableWidth, drawableHeight);
    return true;
}

void HWND_Mac::UpdateGlBackBufferSize() {
    UpdateL2P();
    if (!UpdatePresented())
        return;
    glViewport(0, 0, backBufferWidth ? backBufferWidth : logicalWidth,
               backBufferHeight ? backBufferHeight : logicalHeight);
}

void HWND_Mac::PS2PC(int& x, int& y) const {
    if (!window)
        return;
    int left = 0, top = 0;
    SDL_GetWindowPosition(window, &left, &top);
    x -= left;
    y -= top;
}

void HWND_Mac::PC2PS(int& x, int& y) const {
    if (!window)
        return;
    int left = 0, top = 0;
    SDL_GetWindowPosition(window, &left, &top);
    x += left;
    y += top;
}

// The spaces form a chain: logical screen, logical client, physical client, physical screen. Each
// turn moves the point one link towards the target, so going from end to end takes three turns.
void HWND_Mac::ConvertCoord(int& x, int& y, Space from, Space to) const {
    int left = 0, top = 0; // of the display
    while (from != to) {
        switch (from) {
        case LogicalScreen:
            PLX::PLX_Display::GetCurrentPosition(left, top, display);
            x -= left;
            y -= top;
            from = LogicalClient;
            break;
        case LogicalClient:
            if (to == LogicalScreen) {
                PLX::PLX_Display::GetCurrentPosition(left, top, display);
                x += left;
                y += top;
                from = LogicalScreen;
            } else {
                // With 800x600 shown at 1440x1080 and a bar of 240, logical x 400 becomes 400 /
                // (800 / 1440) + 240 = 960.
                x = RoundHalfAwayFromZero(x / scaleX) + pictureOrigin.x;
                y = RoundHalfAwayFromZero(y / scaleY) + pictureOrigin.y;
                from = PhysicalClient;
            }
            break;
        case PhysicalScreen:
            PS2PC(x, y);
            from = PhysicalClient;
            break;
        case PhysicalClient:
            if (to == PhysicalScreen) {
                PC2PS(x, y);
                from = PhysicalScreen;
            } else {
                // Nothing is clamped: in the same layout x 0 lies on the left bar and becomes
                // -133.
                x = RoundHalfAwayFromZero((x - pictureOrigin.x) * scaleX);
                y = RoundHalfAwayFromZero((y - pictureOrigin.y) * scaleY);
                from = LogicalClient;
            }
            break;
        }
    }
}
