/*
 * Hands out device contexts that are counted by reference and deleted with the last one; each owns
 * a 32-bit bitmap without pixels, in the window's logical size.
 */
#include "platform/win32/user/Gdi.h"

#include "platform/app/Sdl.h"
#include "platform/win32/Handles.h"
#include "platform/win32/window/Window.h"

#include <SDL_video.h>

HDC GetDC(HWND window) {
    const HDC context = (HWND_Mac::IsListed(window) ? window : GetDesktopWindow())->GetDC();
    ++context->references;
    return context;
}

int ReleaseDC(HWND window, HDC context) {
    if (!context)
        return 0;
    if (--context->references == 0)
        delete context;
    return 1;
}

BOOL SetDeviceGammaRamp(HDC context, LPVOID ramp) {
    if (!context || !ramp) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    return context->window != nullptr;
}

HDC_Mac::HDC_Mac(HWND itsWindow)
    : window(itsWindow ? itsWindow : GetDesktopWindow()) {
    const BITMAPINFO info{{
        .biSize = sizeof(BITMAPINFOHEADER),
        .biWidth = window->logicalWidth,
        .biHeight = window->logicalHeight,
        .biPlanes = 1,
        .biBitCount = 32,
    }};
    (new HBITMAP_Mac(info, 0, false, false))->SelectObject(this);
    // From here on SelectObject refuses, so the bitmap made above stays until the destructor.
    creating = false;
}

HDC_Mac::~HDC_Mac() {
    // Kept in a local, since UnselectObject clears `bitmap` before the reference can be released.
    HBITMAP_Mac* selected = bitmap;
    selected->UnselectObject(this);
    selected->Release();
}
