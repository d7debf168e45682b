/*
 * Lists the display modes for the game, reports the size and scale of the screen and switches the
 * window between full screen and desktop. Init fills the list once, and the mode queries read from
 * it; sizes are asked from SDL on each call. The pixel scale comes from the main window, so Init
 * lists backing modes only if that window already exists.
 */
#include "platform/app/Displays.h"

#include "platform/app/Application.h"
#include "platform/app/Preferences.h"
#include "platform/app/Sdl.h"
#include "platform/host/Identity.h"
#include "platform/win32/window/Window.h"

#include <SDL_video.h>

#include <cmath>
#include <cstdio>
#include <optional>
#include <set>
#include <tuple>

namespace PLX {

namespace {
// Indexed by display, then by mode. Empty until Init has run; until then GetCount gives 0 and the
// queries with at() throw.
std::vector<std::vector<PLX_DisplayMode>> sModes;

PLX_DisplayMode FromSdl(const SDL_DisplayMode& mode, int display) {
    return {mode.w, mode.h, mode.refresh_rate, mode.format, display, false};
}

bool IsPortrait(const SDL_DisplayMode& mode) {
    return mode.w < mode.h;
}
} // namespace

// This also decides which modes are duplicates in the set that Init builds. The format takes no
// part, so of two modes that differ only in it the first one stays. The area is computed in 64
// bits to keep large sizes from overflowing.
bool PLX_DisplayMode::operator<(const PLX_DisplayMode& other) const {
    const auto rank = [](const PLX_DisplayMode& mode) {
        return std::tuple(int64_t{mode.width} * mode.height, mode.width, mode.height, mode.backing,
                          mode.refreshRate);
    };
    return rank(*this) < rank(other);
}

void PLX_Display::Init() {
    SDL_DisplayMode desktop{};
    SDL_GetDesktopDisplayMode(0, &desktop);
    const double scale = GetBackingScale(0);

    std::set<PLX_DisplayMode> modes;
    const int count = SDL::Internal::GetNumDisplayModes(0);
    for (int index = 0; index < count; ++index) {
        SDL_DisplayMode mode{};
        // Modes turned the other way than the desktop are left out. A square one counts as
        // landscape, and so does the zeroed desktop mode if SDL couldn't give it.
        if (SDL_GetDisplayMode(0, index, &mode) != 0 || IsPortrait(mode) != IsPortrait(desktop))
            continue;
        PLX_DisplayMode record = FromSdl(mode, 0);
        modes.insert(record);
        // On a scaled screen each mode is listed twice: at scale 2, 1440 x 900 points also gives
        // 2880 x 1800 pixels, marked as backing.
        if (scale > 1) {
            record.width = static_cast<int>(std::lround(mode.w * scale));
            record.height = static_cast<int>(std::lround(mode.h * scale));
            record.backing = true;
            modes.insert(record);
        }
    }
    sModes.assign(1, {modes.begin(), modes.end()});
    Tovan::Tovan_AppIOS::Inst().UpdateDisplayModes(0, sModes[0]);
}

int PLX_Display::GetCount() {
    return static_cast<int>(sModes.size());
}

int PLX_Display::GetModeCount(int display) {
    return static_cast<int>(sModes.at(display).size());
}

void PLX_Display::GetMode(PLX_DisplayMode& mode, int index, int display) {
    mode = sModes.at(display).at(index);
}

int PLX_Display::GetDefaultMode(PLX_DisplayMode& mode, int display) {
    SDL_DisplayMode desktop{};
    const int result = SDL_GetDesktopDisplayMode(display, &desktop);
    mode = FromSdl(desktop, display);
    return result;
}

int PLX_Display::GetCurrentMode(PLX_DisplayMode& mode, int display) {
    SDL_DisplayMode current{};
    const int result = SDL_GetCurrentDisplayMode(display, &current);
    mode = FromSdl(current, display);
    // Format and refresh rate are SDL's, but the size is the one the game believes in, which a
    // full-screen window may replace.
    SDL_Rect bounds{};
    GetCurrentBounds(bounds, display);
    mode.width = bounds.w;
    mode.height = bounds.h;
    return result;
}

int PLX_Display::GetDefaultSize(int& width, int& height, int display) {
    PLX_DisplayMode mode;
    const int result = GetDefaultMode(mode, display);
    width = mode.width;
    height = mode.height;
    return result;
}

int PLX_Display::GetBackingDefaultSize(int& width, int& height, int display) {
    const int result = GetDefaultSize(width, height, display);
    const double scale = GetBackingScale(display);
    width = static_cast<int>(width * scale);
    height = static_cast<int>(height * scale);
    return result;
}

// The desktop mode doesn't give the scale, so it is taken from the window: drawable pixels per point.
double PLX_Display::GetBackingScale(int) {
    SDL_Window* const window = PLX_Window::GetMain();
    if (!window)
        return 1;
    int points = 0;
    int pixels = 0;
    SDL_GetWindowSize(window, &points, nullptr);
    SDL::Internal::GLGetDrawableSize(window, &pixels, nullptr);
    // A window 1280 points wide with 2560 drawable pixels has scale 2. The display passed in plays
    // no part.
    return points > 0 && pixels > 0 ? static_cast<double>(pixels) / points : 1;
}

int PLX_Display::GetCurrentBounds(SDL_Rect& rect, int display) {
    const int result = SDL::Internal::GetDisplayBounds(display, &rect);
    rect.x = rect.y = 0;
    // The first full-screen window on this display wins, provided that its SDL window exists.
    for (const HWND_Mac* window : HWND_Mac::smHWNDs) {
        if (window->fullScreen && window->window && window->display == display) {
            rect.w = window->logicalWidth;
            rect.h = window->logicalHeight;
            break;
        }
    }
    return result;
}

int PLX_Display::GetCurrentPosition(int& x, int& y, int display) {
    SDL_Rect bounds{};
    const int result = GetCurrentBounds(bounds, display);
    x = bounds.x;
    y = bounds.y;
    return result;
}

void PLX_Display::GetCurrentVirtualBounds(SDL_Rect& rect) {
    // SDL_UnionRect ignores an empty rectangle, so this start adds nothing. As all bounds begin at
    // 0, 0, the union is the largest width by the largest height.
    rect = {};
    for (int display = 0; display < GetCount(); ++display) {
        SDL_Rect bounds{};
        GetCurrentBounds(bounds, display);
        const SDL_Rect before = rect;
        SDL_UnionRect(&before, &bounds, &rect);
    }
}

int PLX_Display::FromName(const char* name) {
    int display = 0;
    // %i also reads hexadecimal: "Disp#0x2" gives 2. The number isn't checked against the list.
    return std::sscanf(name, "Disp#%i", &display) == 1 ? display : 0;
}

// The window's last move. For a full screen SDL itself names the monitor on which that began, even if it is off
// by now.
static std::optional<SDL_Point> sLastMove;

void PLX_NoteWindowMove(int x, int y) {
    sLastMove = {x, y};
}

// The desktop puts the window back to where it was, even if no monitor shows that place any more. The full screen
// has then moved to one that is on.
static void LeaveFullScreen(SDL_Window* window) {
    SDL_Rect screen{}, place{};
    // The size must be read before full screen ends, as afterwards the window reports its desktop
    // size.
    SDL_GetWindowSize(window, &screen.w, &screen.h);
    SDL_SetWindowFullscreen(window, 0);
    if (!sLastMove)
        return;
    screen.x = sLastMove->x;
    screen.y = sLastMove->y;
    // Lets SDL take in the window's new place before it is compared with the old screen. The last
    // move was copied above, since a move reported from here on may replace it.
    SDL_PumpEvents();
    SDL_GetWindowPosition(window, &place.x, &place.y);
    SDL_GetWindowSize(window, &place.w, &place.h);
    // Centres the window on that screen if no part of it lies there. For 1920 x 1080 at 1920, 0 a
    // window of 1024 x 768 goes to 2368, 156.
    if (!SDL_HasIntersection(&place, &screen))
        SDL_SetWindowPosition(window, screen.x + (screen.w - place.w) / 2,
                              screen.y + (screen.h - place.h) / 2);
}

static bool& DesktopFullScreen() {
    // The preference is read on the first call only. Later changes go through the returned
    // reference and last as long as the process.
    static bool fullScreen = PLX_GetPrefBool(Host::PreferenceFullScreen, false);
    return fullScreen;
}

bool PLX_GetDesktopFullScreen() {
    return DesktopFullScreen();
}

void PLX_SetDesktopFullScreen(bool fullScreen) {
    // Stored even without a window, so that PLX_GetDesktopFullScreen already gives the new value.
    DesktopFullScreen() = fullScreen;
    SDL_Window* const window = PLX_Window::GetMain();
    if (window && fullScreen)
        SDL::Internal::SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
    else if (window)
        PLX_OnUIThread([=] { LeaveFullScreen(window); });
}

void PLX_AllowScreenSaver(bool allow) {
    PLX_OnUIThread(allow ? SDL_EnableScreenSaver : SDL_DisableScreenSaver);
}

} // namespace PLX
