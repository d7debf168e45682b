/*
 * Emulates the Win32 pointer on top of the application's own cursor. The current cursor and the
 * show count are thread variables, while the real pointer is shared. SetCursor_Win32 and
 * ShowCursor_Win32 compare IsShown before and after a change, and touch the real pointer only when
 * the answer differs. Lending the pointer to the desktop overrides this until it is taken back.
 */
#include "platform/win32/user/User.h"

#include "platform/app/Cursors.h"
#include "platform/app/Displays.h"
#include "platform/win32/threads/ThreadStorage.h"
#include "platform/win32/window/Messages.h"

#include <SDL_rect.h>

namespace {

ThreadVariable<HCURSOR> sCurrentCursor{nullptr};
ThreadVariable<int> sShowCount{0};
ThreadVariable<bool> sArrowPending{true}; // the arrow is made when the cursor is first asked for

bool sShowD3DCursor = false;
bool sPointerIsLent = false;

// A null cursor hides the pointer just as a negative count does.
bool IsShown() {
    return sShowCount.Get() >= 0 && GetCursor_Win32();
}

void ShowSystemCursor(bool show) {
    PLX::Cursor::Show(show);
    MSG_Mac::UpdateMouseMode();
}

} // namespace

HCURSOR LoadCursorA(HINSTANCE instance, LPCSTR name) {
    return nullptr;
}

HICON LoadIconA(HINSTANCE instance, LPCSTR name) {
    // The handle is just the name, since the real window takes its icon from a picture of the game.
    return const_cast<char*>(name);
}

HCURSOR GetCursor_Win32() {
    if (sArrowPending.Get()) {
        // This flag, not a null cursor, marks the arrow as still to be made, so a program that
        // sets a null cursor doesn't get the arrow back.
        sArrowPending.Get() = false;
        sCurrentCursor.Get() = PLX::Cursor::Create(IDC_ARROW);
    }
    return sCurrentCursor.Get();
}

HCURSOR SetCursor_Win32(HCURSOR cursor) {
    // Asking for the previous cursor first also settles the pending arrow, which would otherwise
    // replace the new cursor later.
    const HCURSOR previous = GetCursor_Win32();
    if (cursor == previous)
        return previous;
    const bool wasShown = IsShown();
    sCurrentCursor.Get() = cursor;
    if (cursor)
        cursor->Activate();
    if (IsShown() != wasShown)
        ShowSystemCursor(!wasShown);
    return previous;
}

int ShowCursor_Win32(BOOL show) {
    const bool wasShown = IsShown();
    // From 0, one hide gives -1 and hides the pointer, and a second gives -2 and changes nothing.
    // Two shows are then needed to reach 0 and bring it back.
    const int count = sShowCount.Get() += show ? 1 : -1;
    if (IsShown() != wasShown)
        ShowSystemCursor(!wasShown);
    return count;
}

bool PLX::PLX_ShowD3DCursor(bool show) {
    if (sShowD3DCursor == show)
        return show;
    sShowD3DCursor = show;
    if (const HCURSOR cursor = GetCursor_Win32())
        cursor->Activate();
    ShowSystemCursor(IsShown());
    // Both returns give the state before the call; after a change that is the opposite of show.
    return !show;
}

// A window that gains the focus as it opens keeps the pointer as it is, since nothing was lent.
void PLX::PLX_LendPointer(bool toDesktop) {
    if (toDesktop || sPointerIsLent)
        PLX::Cursor::Show(toDesktop || IsShown());
    sPointerIsLent = toDesktop;
    MSG_Mac::UpdateMouseMode();
}

BOOL SetCursorPos(int x, int y) {
    return MSG_Mac::SetMouseLogicalScreenPosition(x, y);
}

BOOL GetCursorPos(POINT* point) {
    if (!point)
        return FALSE;
    MSG_Mac::GetMouseLogicalScreenPosition(point->x, point->y);
    return TRUE;
}

BOOL ClipCursor(const RECT* rect) {
    SDL_Rect clip{};
    PLX::PLX_Display::GetCurrentVirtualBounds(clip);
    if (rect) {
        // SDL wants a size where RECT has edges. With bounds of 1920 by 1080 at the origin, the
        // edges 1800, 1000, 2000, 1200 become 200 by 200 and are cut to 120 by 80. A rectangle
        // wholly outside leaves the full bounds in force.
        const SDL_Rect wanted{rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top};
        SDL_Rect common;
        if (SDL_IntersectRect(&clip, &wanted, &common))
            clip = common;
    }
    MSG_Mac::SetMouseLogicalScreenClip(clip, rect == nullptr);
    return TRUE;
}
