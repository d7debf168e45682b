/*
 * Answers questions about system settings with fixed values, and questions about displays and
 * their modes from PLX_Display. A change of display settings is handed to a single window's
 * ConfigureLogical, so it fails when no window can be found.
 */
#include "platform/win32/user/User.h"

#include "platform/app/Displays.h"
#include "platform/win32/window/Window.h"

#include <SDL_rect.h>
#include <SDL_video.h>

namespace {

// Display settings name no window, so this picks the one that they most likely mean.
HWND FindConfiguredWindow() {
    // The window that this thread's GL context draws into comes first, then the one with the key
    // focus, then the one with the mouse. The result can still be null.
    if (const HWND drawnInto = HWND_Mac::FromSdlWindow(SDL_GL_GetCurrentWindow()))
        return drawnInto;
    const HWND focus = HWND_Mac::GetKeyFocus();
    return focus ? focus : HWND_Mac::GetMouseFocus();
}

// Writes a whole int, so the caller's storage must have room for one even when the setting is a
// yes or no.
BOOL Answer(PVOID value, int answer) {
    if (!value)
        return FALSE;
    *static_cast<int*>(value) = answer;
    return TRUE;
}

BOOL AnswerWorkArea(PVOID value) {
    if (!value)
        return FALSE;
    SDL_Rect bounds{};
    // The work area is the full bounds of display 0. RECT holds edges, so a display at x 1920 that
    // is 1280 wide gets 3200 as its right edge.
    PLX::PLX_Display::GetCurrentBounds(bounds, 0);
    *static_cast<RECT*>(value) = {bounds.x, bounds.y, bounds.x + bounds.w, bounds.y + bounds.h};
    return TRUE;
}

} // namespace

BOOL SystemParametersInfoA(UINT action, UINT parameter, PVOID value, UINT flags) {
    switch (action) {
    case SPI_GETSCREENSAVETIMEOUT:
    case SPI_GETSCREENSAVERRUNNING:
        return Answer(value, 0);
    case SPI_GETSCREENSAVEACTIVE:
    case SPI_GETFONTSMOOTHING:
        return Answer(value, 1);
    case SPI_GETWHEELSCROLLLINES:
        return Answer(value, 3);
    case SPI_GETWORKAREA:
        return AnswerWorkArea(value);
    case SPI_SETSCREENSAVETIMEOUT:
    case SPI_SETSCREENSAVEACTIVE:
    case SPI_SETFONTSMOOTHING:
    case SPI_SETMOUSETRAILS:
    case SPI_GETMOUSETRAILS:
    case SPI_GETCURSORSHADOW:
    case SPI_SETCURSORSHADOW:
    case SPI_GETMOUSESONAR:
    case SPI_SETMOUSESONAR:
    case SPI_SETFOREGROUNDLOCKTIMEOUT:
        return TRUE; // accepted, without an effect
    default:
        return FALSE;
    }
}

LONG ChangeDisplaySettingsA(const DEVMODEA* mode, DWORD flags) {
    const HWND window = FindConfiguredWindow();
    if (!window)
        return DISP_CHANGE_FAILED;
    // The flags must match exactly: CDS_FULLSCREEN needs a mode, from which just the width and
    // height are read, and 0 passes no size at all. Any other combination fails.
    if (flags == CDS_FULLSCREEN && mode)
        window->ConfigureLogical(true, mode->dmPelsWidth, mode->dmPelsHeight, -1);
    else if (flags == 0)
        window->ConfigureLogical(false, 0, 0, -1);
    else
        return DISP_CHANGE_FAILED;
    return DISP_CHANGE_SUCCESSFUL;
}

BOOL EnumDisplaySettingsA(LPCSTR deviceName, DWORD modeNumber, DEVMODEA* mode) {
    // No name means display 0. A negative number from FromName is refused by the range check
    // below.
    const int display = deviceName ? PLX::PLX_Display::FromName(deviceName) : 0;
    if (!mode || display < 0 || display >= PLX::PLX_Display::GetCount())
        return FALSE;

    PLX::PLX_DisplayMode found;
    // The two special numbers are huge as a DWORD, so they are tested before the comparison with
    // the mode count. With three modes, 0 to 2 are found and 3 returns FALSE, which ends a
    // caller's enumeration.
    if (modeNumber == ENUM_REGISTRY_SETTINGS)
        PLX::PLX_Display::GetDefaultMode(found, display);
    else if (modeNumber == ENUM_CURRENT_SETTINGS)
        PLX::PLX_Display::GetCurrentMode(found, display);
    else if (modeNumber < static_cast<DWORD>(PLX::PLX_Display::GetModeCount(display)))
        PLX::PLX_Display::GetMode(found, static_cast<int>(modeNumber), display);
    else
        return FALSE;

    // dmFields tells the caller which members hold an answer; members not assigned here keep what
    // they had.
    mode->dmFields =
        DM_BITSPERPEL | DM_PELSWIDTH | DM_PELSHEIGHT | DM_DISPLAYFREQUENCY | DM_DISPLAYFIXEDOUTPUT;
    mode->dmBitsPerPel = found.BitDepth();
    mode->dmPelsWidth = found.width;
    mode->dmPelsHeight = found.height;
    mode->dmDisplayFlags = 0;
    mode->dmDisplayFrequency = found.refreshRate;
    mode->dmDisplayFixedOutput = 0;
    return TRUE;
}

HMONITOR PLX::PLX_ToHMONITOR(int display) {
    // The high bit keeps the handle of display 0 from being null: 0 becomes 0x40000000 and 1
    // becomes 0x40000001.
    return reinterpret_cast<HMONITOR>(static_cast<uintptr_t>(display | 0x40000000));
}
