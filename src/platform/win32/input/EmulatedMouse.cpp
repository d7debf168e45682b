/*
 * Keeps the position of an emulated mouse in logical and physical screen coordinates and decides
 * when SDL's relative mode is on. In relative mode the noted position is the real one and Follow
 * adds up the motion; otherwise it follows the system's pointer. The public operations run on the
 * UI thread, which owns the clip rectangle and the two flags, while a mutex guards the positions
 * for readers on other threads. Changes of clip or capture end in UpdateMouseMode, which compares
 * the wanted mode with the current one.
 */
#include "platform/win32/input/EmulatedMouse.h"

#include "platform/app/Application.h"
#include "platform/app/Cursors.h"
#include "platform/app/Sdl.h"
#include "platform/win32/window/Messages.h"
#include "platform/win32/window/Window.h"

#include <SDL.h>

#include <algorithm>

namespace {

std::mutex sMouseMutex; // guards the two positions
POINT sMouseLogical{};  // in logical screen coordinates
POINT sMousePhysical{}; // in physical screen coordinates

// These belong to the UI thread.
SDL_Rect sMouseClipRect{}; // in logical screen coordinates
bool sClipMouse = false;   // the program asked for a rectangle of its own
bool sCaptureMouse = false;

// ConvertCoord works in place, so this takes a copy and leaves the caller's point alone.
POINT Convert(const HWND_Mac& window, POINT point, HWND_Mac::Space from, HWND_Mac::Space to) {
    window.ConvertCoord(point.x, point.y, from, to);
    return point;
}

bool ClipMouse(POINT& point) {
    const POINT before = point;
    // The last column inside is x + w - 1: a rectangle at 100 with a width of 640 allows 100 to
    // 739. The lower bound is applied last and wins for an empty rectangle, so before the first
    // clip is set each point lands on 0, 0.
    point.x = std::max(std::min(point.x, sMouseClipRect.x + sMouseClipRect.w - 1), sMouseClipRect.x);
    point.y = std::max(std::min(point.y, sMouseClipRect.y + sMouseClipRect.h - 1), sMouseClipRect.y);
    return point.x != before.x || point.y != before.y;
}

// The window may have shrunk or moved since the point was noted. Outside of it, the pointer would be in another
// program's window.
void WarpInto(const HWND_Mac& window, POINT point) {
    // The point is in client coordinates. In a window 800 wide, an x of 900 becomes 799; a width
    // of zero gives 0.
    int width = 0, height = 0;
    SDL_GetWindowSize(window.window, &width, &height);
    PLX::SDL::Internal::WarpMouseInWindow(window.window, std::max(std::min(point.x, width - 1), 0),
                                          std::max(std::min(point.y, height - 1), 0));
}

// Queues a motion of zero, which produces the message with the new position.
void PushMotion(SDL_Window* window) {
    // The coordinates stay zero too, which suits relative mode alone: outside of it, Follow would
    // take them for a position.
    SDL_Event event{};
    event.motion.type = SDL_MOUSEMOTION;
    event.motion.windowID = SDL_GetWindowID(window);
    event.motion.state = PLX::SDL::Internal::GetMouseState(nullptr, nullptr);
    SDL_PushEvent(&event);
}

} // namespace

POINT EmulatedMouse::LogicalPosition() {
    std::lock_guard lock(sMouseMutex);
    return sMouseLogical;
}

void EmulatedMouse::Follow(const HWND_Mac& window, const SDL_MouseMotionEvent& motion) {
    std::lock_guard lock(sMouseMutex);
    // Relative mode has no pointer position to go by, so the steps are added up. The clip
    // rectangle is read below, which ties this function to the UI thread.
    if (SDL_GetRelativeMouseMode()) {
        sMousePhysical.x += motion.xrel;
        sMousePhysical.y += motion.yrel;
    } else {
        sMousePhysical =
            Convert(window, {motion.x, motion.y}, HWND_Mac::PhysicalClient, HWND_Mac::PhysicalScreen);
    }
    sMouseLogical = Convert(window, sMousePhysical, HWND_Mac::PhysicalScreen, HWND_Mac::LogicalScreen);
    // Brings the physical position back to the edge as well. Otherwise relative motion would pile
    // up outside, and a mouse pushed 300 pixels too far would have to come back 300 before it
    // moved again.
    if (ClipMouse(sMouseLogical))
        sMousePhysical = Convert(window, sMouseLogical, HWND_Mac::LogicalScreen, HWND_Mac::PhysicalScreen);
}

void MSG_Mac::UpdateMouseMode() {
    PLX::PLX_OnUIThread([] {
        const HWND_Mac* focus = HWND_Mac::GetKeyFocus();
        const bool hiddenAndClipped = sClipMouse && !PLX::Cursor::Visible();
        // XWayland can't hold a pointer that is over another window.
        const bool canHold = !PLX::SDL::IsXWayland() || HWND_Mac::GetMouseFocus() == focus;
        const bool relative = focus && canHold && (hiddenAndClipped || sCaptureMouse);
        // Without a change of mode there must be no warp, as it would move the user's pointer.
        if (relative == (SDL_GetRelativeMouseMode() == SDL_TRUE))
            return;
        PLX::SDL::Internal::SetRelativeMouseMode(relative);
        if (relative || !focus || !canHold)
            return;
        // On leaving relative mode, the system's pointer goes to where the program believes the
        // mouse to be.
        const POINT point =
            Convert(*focus, sMousePhysical, HWND_Mac::PhysicalScreen, HWND_Mac::PhysicalClient);
        WarpInto(*focus, point);
        // Motion still queued dates from before the warp, and Follow would now read it as absolute
        // positions.
        SDL_FlushEvent(SDL_MOUSEMOTION);
    });
}

bool MSG_Mac::SetMouseLogicalScreenPosition(int x, int y) {
    return PLX::PLX_OnUIThread([=] {
        const HWND_Mac* focus = HWND_Mac::GetKeyFocus();
        if (!focus)
            return false;
        POINT point{x, y};
        ClipMouse(point);
        // In relative mode there is no pointer to move, so the noted position is set directly.
        // Otherwise the pointer is warped, and the noted position changes once the motion arrives
        // in Follow.
        if (SDL_GetRelativeMouseMode()) {
            {
                // The inner block releases the lock before the event is pushed, since SDL may run
                // event filters and watchers during that call.
                std::lock_guard lock(sMouseMutex);
                sMouseLogical = point;
                sMousePhysical = Convert(*focus, point, HWND_Mac::LogicalScreen, HWND_Mac::PhysicalScreen);
            }
            PushMotion(focus->window);
        } else {
            point = Convert(*focus, point, HWND_Mac::LogicalScreen, HWND_Mac::PhysicalClient);
            WarpInto(*focus, point);
        }
        return true;
    });
}

void MSG_Mac::GetMouseLogicalScreenPosition(int& x, int& y) {
    const POINT point = PLX::PLX_OnUIThread([] {
        const HWND_Mac* focus = HWND_Mac::GetMouseFocus();
        // Without a window under the pointer, or in relative mode, the noted position is the best
        // answer. Otherwise SDL is asked directly, which can be ahead of the last motion handled.
        if (!focus || SDL_GetRelativeMouseMode())
            return EmulatedMouse::LogicalPosition();
        POINT current{};
        PLX::SDL::Internal::GetMouseState(&current.x, &current.y);
        current = Convert(*focus, current, HWND_Mac::PhysicalClient, HWND_Mac::LogicalScreen);
        ClipMouse(current);
        return current;
    });
    x = point.x;
    y = point.y;
}

void MSG_Mac::SetMouseLogicalScreenClip(const SDL_Rect& clip, bool clipToAll) {
    PLX::PLX_OnUIThread([&] {
        sMouseClipRect = clip;
        // A clip to everything still bounds the position, but doesn't count as a reason for
        // relative mode.
        sClipMouse = !clipToAll;
        {
            std::lock_guard lock(sMouseMutex);
            const HWND_Mac* focus = HWND_Mac::GetKeyFocus();
            // ClipMouse comes first in the condition because it must move the logical position
            // even without a focused window, which is needed just for the conversion.
            if (ClipMouse(sMouseLogical) && focus)
                sMousePhysical =
                    Convert(*focus, sMouseLogical, HWND_Mac::LogicalScreen, HWND_Mac::PhysicalScreen);
        }
        UpdateMouseMode();
    });
}

void MSG_Mac::CaptureMouse(bool capture) {
    PLX::PLX_OnUIThread([=] {
        // A flag and not a counter: the last call decides, however many captures came before.
        sCaptureMouse = capture;
        UpdateMouseMode();
    });
}
