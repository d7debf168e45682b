#pragma once

// Windows and their classes.
//
// A window has two sizes. The logical one is the resolution that the game believes it has; the physical one
// is what the player gives the system's window, in points. The picture keeps its shape there, with bars beside
// or above it, and the logical area covers the picture. Every window that is shown shares the process's single
// SDL window, which lives until the end.
//
// Windows are made, changed and destroyed on the UI thread.

#include "platform/win32/window/MessageLoop.h"

#include <string>
#include <vector>

struct SDL_Window;

struct WNDCLASSA {
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra;
    int cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HBRUSH hbrBackground;
    LPCSTR lpszMenuName;
    LPCSTR lpszClassName;
};

struct WNDCLASSEXA {
    UINT cbSize;
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra;
    int cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HBRUSH hbrBackground;
    LPCSTR lpszMenuName;
    LPCSTR lpszClassName;
    HICON hIconSm;
};

struct WINDOWINFO {
    DWORD cbSize;
    RECT rcWindow;
    RECT rcClient;
    DWORD dwStyle;
    DWORD dwExStyle;
    DWORD dwWindowStatus;
    UINT cxWindowBorders;
    UINT cyWindowBorders;
    ATOM atomWindowType;
    WORD wCreatorVersion;
};

struct WINDOWPOS {
    HWND hwnd;
    HWND hwndInsertAfter;
    int x;
    int y;
    int cx;
    int cy;
    UINT flags;
};

struct PAINTSTRUCT {
    HDC hdc;
    BOOL fErase;
    RECT rcPaint;
    BOOL fRestore;
    BOOL fIncUpdate;
    BYTE rgbReserved[32];
};
static_assert(sizeof(WNDCLASSA) == 72 && sizeof(WNDCLASSEXA) == 80);
static_assert(sizeof(WINDOWINFO) == 60 && sizeof(PAINTSTRUCT) == 72 && sizeof(WINDOWPOS) == 40);

class HWND_Mac {
public:
    // Logical coordinates are the game's, physical ones SDL's points. Screen coordinates add the place of the
    // display (logical) or of the window (physical).
    enum Space { LogicalScreen, LogicalClient, PhysicalScreen, PhysicalClient };

    struct Area {
        int x = 0;
        int y = 0;
        int width = 0;
        int height = 0;
    };

    // Without an SDL window this is the desktop.
    HWND_Mac(SDL_Window* sdlWindow, const WNDCLASSEXA* windowClass, bool isUnicode, int width, int height);
    ~HWND_Mac();
    HWND_Mac(const HWND_Mac&) = delete;
    HWND_Mac& operator=(const HWND_Mac&) = delete;

    // Sets the logical size. A width or height of 0 and a display of -1 keep what there is.
    void ConfigureLogical(bool fullScreen, int width, int height, int display);
    void UpdateL2P();

    // Reads the size of what GL draws into and where the back buffer goes in it; to be called when either
    // changed.
    void UpdateGlBackBufferSize();

    void ConvertCoord(int& x, int& y, Space from, Space to) const;
    void PS2PC(int& x, int& y) const;
    void PC2PS(int& x, int& y) const;

    void UpdateDisplay();
    void OnMove();
    // The player or the system gave the SDL window another size.
    void OnResize();
    void CenterWindow(int display);
    void UpdateTitle();

    bool SetKeyFocus();
    static HWND_Mac* GetKeyFocus();
    static HWND_Mac* GetMouseFocus();
    static HWND_Mac* FromWinID(DWORD windowId);
    static HWND_Mac* FromSdlWindow(SDL_Window* sdlWindow);
    static SDL_Window* GetMain();

    // Whether the value is one of the living windows.
    static bool IsListed(const HWND_Mac* window);

    HDC_Mac* GetDC();

    LONG_PTR SetWindowLong_(bool isUnicode, int index, LONG_PTR value, int size);
    LONG_PTR GetWindowLong_(int index, int size) const;

    LRESULT SendMsg(UINT message, WPARAM wParam, LPARAM lParam);
    BOOL SendNotifyMsg(UINT message, WPARAM wParam, LPARAM lParam);

    static std::vector<HWND_Mac*> smHWNDs; // in the order of their making

    SDL_Window* window = nullptr;
    double scaleX = 1.0; // logical units in a point
    double scaleY = 1.0;
    POINT pictureOrigin{}; // in points, where the bars end
    int logicalWidth = 0;
    int logicalHeight = 0;
    int display = 0;
    std::string title; // UTF-8
    LONG_PTR windowProcedure = 0;
    LONG_PTR instance = 0;
    LONG_PTR parent = 0;
    DWORD style = 0;
    DWORD extendedStyle = 0;
    LONG_PTR userData = 0;
    LONG_PTR id = 0;
    std::vector<BYTE> extraBytes;
    HDC_Mac* deviceContext = nullptr;
    DWORD ownerThread = 0;
    const WNDCLASSEXA* windowClass = nullptr;

    // The size of the back buffer is the Direct3D device's to set; 0 stands for the logical size.
    DWORD backBufferWidth = 0;
    DWORD backBufferHeight = 0;
    // Both in pixels: what GL draws into, and the part of it that shows the back buffer.
    int drawableWidth = 0;
    int drawableHeight = 0;
    Area presented;

    // Whether the game asked for the full screen. What the player sees is PLX_GetDesktopFullScreen.
    bool fullScreen = false;
    bool beingDestroyed = false;
    bool unicode = false;

private:
    // False while the window isn't the one that GL draws into.
    bool UpdatePresented();
    // The largest centred part of such an area that has the proportions of the back buffer.
    Area FitPicture(int width, int height) const;
    WINDOWPOS Position() const;
    void SetWindowProcedure(bool isUnicode, LONG_PTR value);
};

namespace PLX {

// The single SDL window.
class PLX_Window {
public:
    // Null on failure. Later calls return the same window, whatever the size.
    static SDL_Window* Create(int width, int height, bool highDpi, int display);
    static SDL_Window* CreateTemp(int display);
    static void Destroy(SDL_Window* window);
    static void Raise(SDL_Window* window);
    static SDL_Window* GetMain();
};

} // namespace PLX

// A class is named by its text or by the atom that its registration gave, a value below 0x10000 (as is null).
inline bool IsAtom(const void* className) {
    return reinterpret_cast<uintptr_t>(className) < 0x10000;
}

ATOM RegisterClassA(const WNDCLASSA* windowClass);
ATOM RegisterClassExA(const WNDCLASSEXA* windowClass);
const WNDCLASSEXA* FindWindowClassExA(LPCSTR name);
const WNDCLASSEXA* FindWindowClassExW(LPCWSTR name);
const WNDCLASSEXA* PLXFindWindowClassAtom(uintptr_t atom);

HWND CreateWindowExW(DWORD extendedStyle, LPCWSTR className, LPCWSTR title, DWORD style, int x, int y,
                     int width, int height, HWND parent, HMENU menu, HINSTANCE instance, LPVOID parameter);
BOOL DestroyWindow(HWND window);

BOOL ShowWindow_Win32(HWND window, int command);
BOOL MoveWindow_Win32(HWND window, int x, int y, int width, int height, BOOL repaint);
BOOL SetWindowPos(HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags);
BOOL GetWindowRect(HWND window, RECT* rect);
BOOL GetWindowInfo(HWND window, WINDOWINFO* info);
BOOL AdjustWindowRect(RECT* rect, DWORD style, BOOL menu);
HWND GetDesktopWindow();
HWND FindWindowA(LPCSTR className, LPCSTR title);
HWND SetCapture(HWND window);
BOOL ReleaseCapture();
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);

BOOL SetRect_Win32(RECT* rect, int left, int top, int right, int bottom);
BOOL IntersectRect(RECT* out, const RECT* a, const RECT* b);

LONG_PTR GetWindowLongPtrA(HWND window, int index);
LONG_PTR GetWindowLongPtrW(HWND window, int index);
LONG_PTR SetWindowLongPtrA(HWND window, int index, LONG_PTR value);
LONG_PTR SetWindowLongPtrW(HWND window, int index, LONG_PTR value);

inline constexpr int CW_USEDEFAULT = static_cast<int>(0x80000000);

inline constexpr int GWLP_WNDPROC = -4;
inline constexpr int GWLP_HINSTANCE = -6;
inline constexpr int GWLP_HWNDPARENT = -8;
inline constexpr int GWLP_ID = -12;
inline constexpr int GWL_STYLE = -16;
inline constexpr int GWL_EXSTYLE = -20;
inline constexpr int GWLP_USERDATA = -21;

inline constexpr int SW_HIDE = 0;
inline constexpr int SW_SHOWNORMAL = 1;
inline constexpr int SW_SHOWMINIMIZED = 2;
inline constexpr int SW_SHOWMAXIMIZED = 3;
inline constexpr int SW_SHOWNOACTIVATE = 4;
inline constexpr int SW_SHOW = 5;
inline constexpr int SW_RESTORE = 9;
inline constexpr int SW_SHOWDEFAULT = 10;

inline constexpr UINT SWP_NOSIZE = 0x0001;
inline constexpr UINT SWP_NOMOVE = 0x0002;
inline constexpr UINT SWP_NOZORDER = 0x0004;
inline constexpr UINT SWP_FRAMECHANGED = 0x0020;
inline constexpr UINT SWP_NOCOPYBITS = 0x0100;

inline const HWND HWND_TOP = nullptr;
inline const HWND HWND_TOPMOST = reinterpret_cast<HWND>(intptr_t{-1});
inline const HWND HWND_NOTOPMOST = reinterpret_cast<HWND>(intptr_t{-2});

inline constexpr UINT CS_OWNDC = 0x0020;
inline constexpr DWORD WS_POPUP = 0x80000000;
inline constexpr DWORD WS_CLIPSIBLINGS = 0x04000000;
inline constexpr DWORD WS_CLIPCHILDREN = 0x02000000;
inline constexpr DWORD WS_OVERLAPPEDWINDOW = 0x00CF0000;
inline constexpr DWORD WS_ACTIVECAPTION = 0x0001;
