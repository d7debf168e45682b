/*
 * Drives the message loop over one queue per thread. Looking for a message first processes the
 * application's events, whose translators may add to the queues, and then searches the calling
 * thread's queue. Dispatching hands the message to the window's procedure, and posting adds to the
 * queue of the thread that owns the window.
 */
#include "platform/win32/window/MessageLoop.h"

#include "platform/app/Application.h"
#include "platform/win32/threads/Threads.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/Window.h"

BOOL PeekMessageW(MSG* message, HWND window, UINT min, UINT max, UINT flags) {
    if (!message)
        return FALSE;
    Tovan::Tovan_AppIOS::Inst().ProcessEvents();
    // Only the remove bit of the flags is passed on; the others have no effect.
    return PLX::GetCurrentThreadMsgQueue()->GetNext(message, window, min, max, flags & PM_REMOVE);
}

BOOL PeekMessageA(MSG* message, HWND window, UINT min, UINT max, UINT flags) {
    if (!PeekMessageW(message, window, min, max, flags))
        return FALSE;
    // Converts the character in the caller's copy, for the messages that ConvertWPARAM_WtoA knows.
    // WM_CHAR passes unchanged.
    message->wParam = ConvertWPARAM_WtoA(message->message, message->wParam, nullptr);
    return TRUE;
}

BOOL GetMessageA(MSG* message, HWND window, UINT min, UINT max) {
    // Polls instead of blocking, because each look also processes the system's events. The sleep
    // keeps an idle loop from using a whole core.
    while (!PeekMessageA(message, window, min, max, PM_REMOVE))
        Sleep(1);
    return message->message != WM_QUIT;
}

// TRUE means that this was a key message, not that a character follows. Apart from backspace,
// characters come from SDL's text events.
BOOL TranslateMessage(const MSG* message) {
    switch (message->message) {
    case WM_KEYDOWN:
        // SDL's text input has no character for this key.
        if (message->wParam == VK_BACK)
            PostMessageA(message->hwnd, WM_CHAR, VK_BACK, message->lParam);
        return TRUE;
    case WM_KEYUP:
    case WM_SYSKEYDOWN:
    case WM_SYSKEYUP:
        return TRUE;
    default:
        return FALSE;
    }
}

LRESULT DispatchMessageA(const MSG* message) {
    // A window can be destroyed while its messages wait, so the handle is looked up in the list
    // before it is dereferenced. Messages without a window end here too.
    if (!message || !HWND_Mac::IsListed(message->hwnd))
        return 0;
    return CallWindowProcA(message->hwnd->windowProcedure, message->hwnd, message->message, message->wParam,
                           message->lParam);
}

BOOL PostMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // A broadcast reaches listed windows that have an SDL window, and is TRUE if there was at
    // least one.
    if (window == HWND_BROADCAST) {
        BOOL taken = FALSE;
        for (HWND_Mac* listed : HWND_Mac::smHWNDs)
            if (listed->window)
                taken |= PostMessageA(listed, message, wParam, lParam);
        return taken;
    }
    // An unlisted handle is never dereferenced. Its message is still queued, with a null window
    // and thread 0, and the call returns TRUE.
    const bool listed = HWND_Mac::IsListed(window);
    MSG entry{.hwnd = listed ? window : nullptr, .message = message, .wParam = wParam, .lParam = lParam};
    MSG_Mac::AddToQueue(entry, listed ? window->ownerThread : 0, true);
    return TRUE;
}

void PostQuitMessage(int exitCode) {
    // Belongs to the calling thread and to no window; GetMessageA returns FALSE on reaching it.
    MSG entry{.message = WM_QUIT};
    MSG_Mac::AddToQueue(entry, GetCurrentThreadId(), true);
}

LRESULT SendMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return 0;
}

LRESULT SendMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return 0;
}

BOOL SendNotifyMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return FALSE;
}

BOOL SendNotifyMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return FALSE;
}

LRESULT HWND_Mac::SendMsg(UINT message, WPARAM wParam, LPARAM lParam) {
    return (unicode ? SendMessageW : SendMessageA)(this, message, wParam, lParam);
}

BOOL HWND_Mac::SendNotifyMsg(UINT message, WPARAM wParam, LPARAM lParam) {
    return (unicode ? SendNotifyMessageW : SendNotifyMessageA)(this, message, wParam, lParam);
}
