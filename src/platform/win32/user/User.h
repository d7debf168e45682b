#pragma once

// Message boxes, the mouse cursor, the state of keys, and the display's modes and settings.

#include "platform/win32/WindowsTypes.h"

#include <string>

// Answers which button was pressed (ID...), or 0 when there was no box or it was closed without one. The
// texts of A are in the ANSI code page, those of U in UTF-8.
int MessageBoxA(HWND window, LPCSTR text, LPCSTR caption, UINT type);
int MessageBoxU(const char* text, const char* caption, UINT type);

// Resources are named by a text or by a number in its place.
inline LPCSTR MAKEINTRESOURCEA(WORD number) {
    return reinterpret_cast<LPCSTR>(uintptr_t{number});
}

// There are no cursors among the program's resources, so this gives none.
HCURSOR LoadCursorA(HINSTANCE instance, LPCSTR name);
HICON LoadIconA(HINSTANCE instance, LPCSTR name);

// The thread's cursor shows while its counter is 0 or more.
HCURSOR GetCursor_Win32();
HCURSOR SetCursor_Win32(HCURSOR cursor);
int ShowCursor_Win32(BOOL show);

namespace PLX {
bool PLX_ShowD3DCursor(bool show);
// The pointer shows and moves freely while another window has the focus, whatever the game wants.
void PLX_LendPointer(bool toDesktop);
HMONITOR PLX_ToHMONITOR(int display);
} // namespace PLX

// Positions and rectangles are in logical screen coordinates. Null clips to the whole screen.
BOOL SetCursorPos(int x, int y);
BOOL GetCursorPos(POINT* point);
BOOL ClipCursor(const RECT* rect);

SHORT GetAsyncKeyState(int virtualKey);
std::string GetKeyNameTextU(LONG lParam);
int GetKeyNameTextW(LONG lParam, LPWSTR buffer, int size);

struct DEVMODEA {
    BYTE dmDeviceName[32];
    WORD dmSpecVersion;
    WORD dmDriverVersion;
    WORD dmSize;
    WORD dmDriverExtra;
    DWORD dmFields;
    POINT dmPosition;
    DWORD dmDisplayOrientation;
    DWORD dmDisplayFixedOutput;
    SHORT dmColor;
    SHORT dmDuplex;
    SHORT dmYResolution;
    SHORT dmTTOption;
    SHORT dmCollate;
    BYTE dmFormName[32];
    WORD dmLogPixels;
    DWORD dmBitsPerPel;
    DWORD dmPelsWidth;
    DWORD dmPelsHeight;
    DWORD dmDisplayFlags;
    DWORD dmDisplayFrequency;
    DWORD dmICMMethod;
    DWORD dmICMIntent;
    DWORD dmMediaType;
    DWORD dmDitherType;
    DWORD dmReserved1;
    DWORD dmReserved2;
    DWORD dmPanningWidth;
    DWORD dmPanningHeight;
};
static_assert(sizeof(DEVMODEA) == 156);

BOOL SystemParametersInfoA(UINT action, UINT parameter, PVOID value, UINT flags);
LONG ChangeDisplaySettingsA(const DEVMODEA* mode, DWORD flags);
BOOL EnumDisplaySettingsA(LPCSTR deviceName, DWORD modeNumber, DEVMODEA* mode);

inline constexpr UINT MB_OK = 0x0000;
inline constexpr UINT MB_OKCANCEL = 0x0001;
inline constexpr UINT MB_ABORTRETRYIGNORE = 0x0002;
inline constexpr UINT MB_YESNOCANCEL = 0x0003;
inline constexpr UINT MB_YESNO = 0x0004;
inline constexpr UINT MB_RETRYCANCEL = 0x0005;
inline constexpr UINT MB_CANCELTRYCONTINUE = 0x0006;
inline constexpr UINT MB_ICONERROR = 0x0010;
inline constexpr UINT MB_ICONQUESTION = 0x0020;
inline constexpr UINT MB_ICONWARNING = 0x0030;
inline constexpr UINT MB_ICONEXCLAMATION = MB_ICONWARNING;
inline constexpr UINT MB_ICONINFORMATION = 0x0040;
inline constexpr UINT MB_DEFBUTTON1 = 0x0000;
inline constexpr UINT MB_DEFBUTTON2 = 0x0100;
inline constexpr UINT MB_DEFBUTTON3 = 0x0200;
inline constexpr UINT MB_DEFBUTTON4 = 0x0300;
inline constexpr UINT MB_SYSTEMMODAL = 0x1000;
inline constexpr UINT MB_HELP = 0x4000;

inline constexpr int IDOK = 1;
inline constexpr int IDCANCEL = 2;
inline constexpr int IDABORT = 3;
inline constexpr int IDRETRY = 4;
inline constexpr int IDIGNORE = 5;
inline constexpr int IDYES = 6;
inline constexpr int IDNO = 7;
inline constexpr int IDTRYAGAIN = 10;
inline constexpr int IDCONTINUE = 11;

inline constexpr int VK_LBUTTON = 0x01;
inline constexpr int VK_RBUTTON = 0x02;
inline constexpr int VK_MBUTTON = 0x04;
inline constexpr int VK_XBUTTON1 = 0x05;
inline constexpr int VK_XBUTTON2 = 0x06;
inline constexpr int VK_BACK = 0x08;
inline constexpr int VK_TAB = 0x09;
inline constexpr int VK_RETURN = 0x0D;
inline constexpr int VK_SHIFT = 0x10;
inline constexpr int VK_CONTROL = 0x11;
inline constexpr int VK_MENU = 0x12;
inline constexpr int VK_CAPITAL = 0x14;
inline constexpr int VK_ESCAPE = 0x1B;
inline constexpr int VK_SPACE = 0x20;
inline constexpr int VK_PRIOR = 0x21;
inline constexpr int VK_NEXT = 0x22;
inline constexpr int VK_END = 0x23;
inline constexpr int VK_HOME = 0x24;
inline constexpr int VK_LEFT = 0x25;
inline constexpr int VK_UP = 0x26;
inline constexpr int VK_RIGHT = 0x27;
inline constexpr int VK_DOWN = 0x28;
inline constexpr int VK_INSERT = 0x2D;
inline constexpr int VK_DELETE = 0x2E;
inline constexpr int VK_F1 = 0x70;
inline constexpr int VK_F12 = 0x7B;
inline constexpr int VK_NUMLOCK = 0x90;

// Which fields of a DEVMODEA are filled.
inline constexpr DWORD DM_BITSPERPEL = 0x00040000;
inline constexpr DWORD DM_PELSWIDTH = 0x00080000;
inline constexpr DWORD DM_PELSHEIGHT = 0x00100000;
inline constexpr DWORD DM_DISPLAYFREQUENCY = 0x00400000;
inline constexpr DWORD DM_DISPLAYFIXEDOUTPUT = 0x20000000;

inline constexpr DWORD CDS_TEST = 0x00000002;
inline constexpr DWORD CDS_FULLSCREEN = 0x00000004;
inline constexpr LONG DISP_CHANGE_SUCCESSFUL = 0;
inline constexpr LONG DISP_CHANGE_FAILED = -1;
inline constexpr DWORD ENUM_CURRENT_SETTINGS = 0xFFFFFFFF;
inline constexpr DWORD ENUM_REGISTRY_SETTINGS = 0xFFFFFFFE;

inline constexpr UINT SPI_GETSCREENSAVETIMEOUT = 14;
inline constexpr UINT SPI_SETSCREENSAVETIMEOUT = 15;
inline constexpr UINT SPI_GETSCREENSAVEACTIVE = 16;
inline constexpr UINT SPI_SETSCREENSAVEACTIVE = 17;
inline constexpr UINT SPI_GETWORKAREA = 48;
inline constexpr UINT SPI_GETFONTSMOOTHING = 74;
inline constexpr UINT SPI_SETFONTSMOOTHING = 75;
inline constexpr UINT SPI_SETMOUSETRAILS = 93;
inline constexpr UINT SPI_GETMOUSETRAILS = 94;
inline constexpr UINT SPI_GETWHEELSCROLLLINES = 104;
inline constexpr UINT SPI_GETSCREENSAVERRUNNING = 114;
inline constexpr UINT SPI_GETCURSORSHADOW = 0x101A;
inline constexpr UINT SPI_SETCURSORSHADOW = 0x101B;
inline constexpr UINT SPI_GETMOUSESONAR = 0x101C;
inline constexpr UINT SPI_SETMOUSESONAR = 0x101D;
inline constexpr UINT SPI_SETFOREGROUNDLOCKTIMEOUT = 0x2001;
