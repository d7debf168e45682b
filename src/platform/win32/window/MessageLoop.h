#pragma once

// The message loop as a program drives it, and the calling of window procedures.
//
// Looking for a message also pumps the system's events, so PeekMessage and GetMessage belong on the UI
// thread. Posting is allowed from any thread. Sent messages deliver nothing: a window procedure sees posted
// messages and input only.

#include "platform/win32/window/Messages.h"

using WNDPROC = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);
using TIMERPROC = void (*)(HWND, UINT, UINT_PTR, DWORD);

inline constexpr UINT PM_NOREMOVE = 0;
inline constexpr UINT PM_REMOVE = 1;

BOOL PeekMessageA(MSG* message, HWND window, UINT min, UINT max, UINT flags);
BOOL PeekMessageW(MSG* message, HWND window, UINT min, UINT max, UINT flags);

// Waits until there is a message. FALSE for the one that ends the program.
BOOL GetMessageA(MSG* message, HWND window, UINT min, UINT max);

BOOL TranslateMessage(const MSG* message);
LRESULT DispatchMessageA(const MSG* message);

BOOL PostMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int exitCode);

LRESULT SendMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT SendMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL SendNotifyMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL SendNotifyMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

LRESULT DefWindowProcA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// The procedure is a function, or a handle as GetWindowLongPtr returns it. Characters are converted when a
// handle leads to a procedure of the other kind.
LRESULT CallWindowProcA(LONG_PTR procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT CallWindowProcW(LONG_PTR procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
inline LRESULT CallWindowProcA(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return CallWindowProcA(reinterpret_cast<LONG_PTR>(procedure), window, message, wParam, lParam);
}
inline LRESULT CallWindowProcW(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return CallWindowProcW(reinterpret_cast<LONG_PTR>(procedure), window, message, wParam, lParam);
}

// What a window stores as its procedure: a handle of a slot that holds an ANSI procedure, a wide one, or
// both.
struct WndProcUPP {
    WNDPROC ansi = nullptr;
    WNDPROC wide = nullptr;
};

LONG_PTR PLXGetDefaultWndProc();

// 0 when no slot holds the procedure.
LONG_PTR PLXWndProcUPPToHandle(const WndProcUPP& procedures);

// Null when the value is no handle, but the address of a function.
const WndProcUPP* PLXHandleToWndProcUPP(LONG_PTR value);

// The handle of the slot that holds the procedure, a new one if need be; 0 when the table is full.
LONG_PTR PLXAddWndProcUPP(const WndProcUPP& procedures);

// Converts the character in a message's wParam to its ANSI form; *converted tells whether it holds one.
WPARAM ConvertWPARAM_WtoA(UINT message, WPARAM wParam, bool* converted);

template <class Char>
struct CREATESTRUCT_Mac {
    LPVOID lpCreateParams;
    HINSTANCE hInstance;
    HMENU hMenu;
    HWND hwndParent;
    int cy;
    int cx;
    int y;
    int x;
    LONG style;
    const Char* lpszName;
    const Char* lpszClass;
    DWORD dwExStyle;
};
using CREATESTRUCTA = CREATESTRUCT_Mac<char>;
using CREATESTRUCTW = CREATESTRUCT_Mac<wchar_t>;
static_assert(sizeof(CREATESTRUCTA) == 80 && sizeof(CREATESTRUCTW) == 80);
