#pragma once

// Window messages: the queue of each thread, and the translation of SDL's events into it.
//
// The translation also owns the emulated mouse: its position in the game's own (logical) coordinates, the
// rectangle that it is clipped to, and SDL's relative mouse mode, which follows from clipping, capture and
// the cursor's visibility.

#include "platform/win32/WindowsTypes.h"

#include <deque>
#include <mutex>

union SDL_Event;
struct SDL_Rect;

struct MSG {
    HWND hwnd;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    DWORD time; // milliseconds since the start
    POINT pt;   // the mouse in logical screen coordinates
};
static_assert(sizeof(MSG) == 48);

struct MSG_Mac_t : MSG {
    bool posted; // by PostMessage and its kin, not made from input
};

// May be filled from any thread.
class CWin32MSGQueue {
public:
    void Add(const MSG& message, bool posted);

    // Whether the same message waits already: for the same window, with the same wParam.
    bool Holds(const MSG& message);

    // The next message of the range [min, max], both 0 for all: posted ones first, then input, timers, and
    // the end of the program last, whatever the range. Messages of every window are eligible.
    bool GetNext(MSG* out, HWND window, UINT min, UINT max, bool remove);

    // Null removes every message.
    void Purge(HWND window);

private:
    std::mutex m_mutex;
    std::deque<MSG_Mac_t> m_messages;
};

struct MSG_Mac {
    // Starts the translation; once, before the game's entry point is called.
    static void Init();

    // The event handler that does the translation; true always, so that other handlers see the event too.
    static bool ProcessEvent(const SDL_Event& event, void* userData);

    // Queues a message. A timer message is dropped while an earlier one of the same timer waits.
    static void AddToQueue(MSG& message, DWORD threadId, bool posted);
    static void PurgeHWNDFromQueue(HWND window);

    // Notes that the application was activated or deactivated.
    static void ActivateApp(bool activated);

    // These run on the UI thread; callers on other threads wait for it.
    static void UpdateMouseMode();
    static bool SetMouseLogicalScreenPosition(int x, int y);
    static void GetMouseLogicalScreenPosition(int& x, int& y);
    static void SetMouseLogicalScreenClip(const SDL_Rect& clip, bool clipToAll);
    static void CaptureMouse(bool capture);
};

constexpr LPARAM MAKELPARAM(int low, int high) {
    return static_cast<LPARAM>(static_cast<DWORD>(MAKELONG(static_cast<WORD>(low), static_cast<WORD>(high))));
}

// Sending to this window posts to all of them.
inline const HWND HWND_BROADCAST = reinterpret_cast<HWND>(uintptr_t{0xFFFF});

inline constexpr UINT WM_NULL = 0x0000;
inline constexpr UINT WM_CREATE = 0x0001;
inline constexpr UINT WM_DESTROY = 0x0002;
inline constexpr UINT WM_MOVE = 0x0003;
inline constexpr UINT WM_SIZE = 0x0005;
inline constexpr UINT WM_ACTIVATE = 0x0006;
inline constexpr UINT WM_SETFOCUS = 0x0007;
inline constexpr UINT WM_KILLFOCUS = 0x0008;
inline constexpr UINT WM_PAINT = 0x000F;
inline constexpr UINT WM_CLOSE = 0x0010;
inline constexpr UINT WM_QUIT = 0x0012;
inline constexpr UINT WM_ERASEBKGND = 0x0014;
inline constexpr UINT WM_SHOWWINDOW = 0x0018;
inline constexpr UINT WM_ACTIVATEAPP = 0x001C;
inline constexpr UINT WM_SETCURSOR = 0x0020;
inline constexpr UINT WM_CHARTOITEM = 0x002F;
inline constexpr UINT WM_WINDOWPOSCHANGED = 0x0047;
inline constexpr UINT WM_NCCREATE = 0x0081;
inline constexpr UINT WM_NCLBUTTONDOWN = 0x00A1;
inline constexpr UINT EM_SETPASSWORDCHAR = 0x00CC;
inline constexpr UINT WM_KEYDOWN = 0x0100;
inline constexpr UINT WM_KEYUP = 0x0101;
inline constexpr UINT WM_CHAR = 0x0102;
inline constexpr UINT WM_DEADCHAR = 0x0103;
inline constexpr UINT WM_SYSKEYDOWN = 0x0104;
inline constexpr UINT WM_SYSKEYUP = 0x0105;
inline constexpr UINT WM_SYSCHAR = 0x0106;
inline constexpr UINT WM_SYSDEADCHAR = 0x0107;
inline constexpr UINT WM_COMMAND = 0x0111;
inline constexpr UINT WM_SYSCOMMAND = 0x0112;
inline constexpr UINT WM_TIMER = 0x0113;
inline constexpr UINT WM_MENUCHAR = 0x0120;
inline constexpr UINT WM_MOUSEMOVE = 0x0200;
inline constexpr UINT WM_LBUTTONDOWN = 0x0201;
inline constexpr UINT WM_LBUTTONUP = 0x0202;
inline constexpr UINT WM_LBUTTONDBLCLK = 0x0203;
inline constexpr UINT WM_RBUTTONDOWN = 0x0204;
inline constexpr UINT WM_RBUTTONUP = 0x0205;
inline constexpr UINT WM_RBUTTONDBLCLK = 0x0206;
inline constexpr UINT WM_MBUTTONDOWN = 0x0207;
inline constexpr UINT WM_MBUTTONUP = 0x0208;
inline constexpr UINT WM_MBUTTONDBLCLK = 0x0209;
inline constexpr UINT WM_MOUSEWHEEL = 0x020A;
inline constexpr UINT WM_XBUTTONDOWN = 0x020B;
inline constexpr UINT WM_XBUTTONUP = 0x020C;
inline constexpr UINT WM_XBUTTONDBLCLK = 0x020D;
inline constexpr UINT WM_MOUSEHWHEEL = 0x020E;
inline constexpr UINT WM_MDICREATE = 0x0220;
inline constexpr UINT WM_IME_CHAR = 0x0286;
inline constexpr UINT WM_USER = 0x0400;

inline constexpr WPARAM HTCLOSE = 20;
inline constexpr WPARAM WA_INACTIVE = 0;
inline constexpr WPARAM WA_ACTIVE = 1;
inline constexpr int WHEEL_DELTA = 120;

// Which buttons and modifier keys are down, in the wParam of mouse messages.
inline constexpr DWORD MK_LBUTTON = 0x0001;
inline constexpr DWORD MK_RBUTTON = 0x0002;
inline constexpr DWORD MK_SHIFT = 0x0004;
inline constexpr DWORD MK_CONTROL = 0x0008;
inline constexpr DWORD MK_MBUTTON = 0x0010;
inline constexpr DWORD MK_XBUTTON1 = 0x0020;
inline constexpr DWORD MK_XBUTTON2 = 0x0040;
