/*
 * Opens the game window, starts the engine in it, and turns window messages into the globals that
 * the rest of the engine reads. ZypCreateWindow registers the window class, takes or opens a
 * window and initializes the engine; a failed start goes through ZypCloseWindow, so both ways out
 * undo the work in one order. ZypWndProc keeps WindowActive, MouseLeft and MouseRight up to date,
 * and ends the game by posting a quit message for the frame tick to find.
 */
#include "engine/backend/ZyphraWindow.h"

#include "engine/Hooks.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/backend/Zyphra.h"
#include "engine/text/ConsoleText.h"
#include "platform/app/Displays.h"
#include "platform/win32/windows.h"

namespace {

constexpr WORD IconNumber = 101;
constexpr uint8_t ColorDepth = 32;
constexpr uint32_t RefreshRate = 60;
// Bit 29 of lParam. WM_SYSKEYDOWN also arrives without Alt, when no window has the keyboard focus,
// and then the bit is 0.
constexpr LPARAM AltIsHeld = 1 << 29;

HWND Fail(char const* message) {
    MessageBoxA(nullptr, message, "Error", MB_OK);
    return nullptr;
}

bool RegisterWindowClass(WNDPROC procedure) {
    // g_hInstance doubles as the mark that the class is registered. It is set only after success,
    // so a failed attempt can be repeated, while a later window keeps the first procedure.
    if (g_hInstance)
        return true;
    const HINSTANCE instance = GetModuleHandleA(nullptr);
    // The members left out are zero. Without a class cursor, the cursor has to be set on mouse
    // moves, which ZypWndProc does.
    const WNDCLASSA windowClass{.style = CS_OWNDC,
                                .lpfnWndProc = procedure,
                                .hInstance = instance,
                                .hIcon = LoadIconA(instance, MAKEINTRESOURCEA(IconNumber)),
                                .lpszClassName = "MorvDirect3D"};
    if (!RegisterClassA(&windowClass))
        return false;
    g_hInstance = instance;
    return true;
}

HWND OpenWindow() {
    const DWORD frame = RenderSystem::r_settings.m_bWindowed ? WS_OVERLAPPEDWINDOW : WS_POPUP;
    return CreateWindowExW(0, L"MorvDirect3D", L"Brelvandor", frame | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, 0, 0,
                           g_nScreenWidth, g_nScreenHeight, nullptr, nullptr, g_hInstance, nullptr);
}

void OnActivate(bool active) {
    WindowActive = active;
    if (!active) {
        RenderSystem::Log("zyplite NULL #1!!!\n");
        // An inactive game must let the cursor go, or it would stay confined while another program
        // is in front.
        ClipCursor(nullptr);
    } else if (D3DRender::bInD3dScene) {
        RenderSystem::Log("zyplite SET #1!!!\n");
        const RECT screen{0, 0, RenderSystem::r_settings.m_nWidth, RenderSystem::r_settings.m_nHeight};
        if (!ClipCursor(&screen))
            RenderSystem::Log("Unable to clip rect: (%i)\n", static_cast<int>(GetLastError()));
    }
}

void OnPaint(HWND window) {
    PAINTSTRUCT paint{};
    // BeginPaint marks the window as painted. Without it Windows would keep producing WM_PAINT,
    // and a loop that empties the message queue would never finish.
    BeginPaint(window, &paint);
    EndPaint(window, &paint);
}

// The mouse is captured while either button is held.
void OnButton(HWND window, int32_t& button, bool down) {
    // The reference is to MouseLeft or MouseRight, so it is written before the test below. With
    // both held, releasing the left leaves MouseRight at 1 and the capture stays.
    button = down;
    if (down)
        SetCapture(window);
    else if (!MouseLeft && !MouseRight)
        ReleaseCapture();
}

// The next scene resets the device, which keeps every texture and pool.
void SwitchFullScreen() {
    PLX::PLX_SetDesktopFullScreen(!PLX::PLX_GetDesktopFullScreen());
    RenderSystem::RequestReset();
}

} // namespace

HWND ZypCreateWindow(char const* title, int, WNDPROC procedure) {
    g_pWindowTitle = title;
    if (!RegisterWindowClass(procedure))
        return Fail("RegisterClass() failed:  Cannot register window class.");
    hWnd = zyplitehwnd ? zyplitehwnd : OpenWindow();
    if (!hWnd)
        return Fail("CreateWindow() failed:  Cannot create a window.");

    g_pLiteZyphra = NewCZyphra();
    const bool started = g_pLiteZyphra->Initialize(hWnd, hWnd, g_nScreenWidth, g_nScreenHeight, ColorDepth,
                                                   RefreshRate, 0, ColorDepth, ColorDepth);
    // This comes before the check of started, because ZypCloseWindow releases the DC on either
    // path.
    hDC = GetDC(hWnd);
    if (!started) {
        ZypCloseWindow();
        return Fail("CreateDevice() failed:  Cannot start the graphics device.");
    }
    zyplite = 1;
    return hWnd;
}

BOOL ZypCloseWindow() {
    unbindall();
    ZypStringsFree();
    ZypFreeFont();
    zyplite = 0;
    DestroyCZyphra();
    g_pLiteZyphra = nullptr;
    ReleaseDC(hWnd, std::exchange(hDC, nullptr));
    // DestroyWindow sends WM_DESTROY before it returns, so by then the globals are already null.
    return DestroyWindow(std::exchange(hWnd, nullptr));
}

LRESULT ZypWndProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCLBUTTONDOWN:
        // Other presses on the frame go to DefWindowProcA, which moves and resizes the window.
        if (wParam != HTCLOSE)
            break;
        [[fallthrough]];
    case WM_CLOSE:
    case WM_DESTROY:
        // WM_CLOSE isn't passed on, since the default would destroy the window here. It stands
        // until ZypCloseWindow.
        PostQuitMessage(0);
        return 0;
    case WM_SIZE:
    case WM_CHAR:
        return 0;
    case WM_ACTIVATE:
        if (g_pLiteZyphra)
            OnActivate(wParam != WA_INACTIVE);
        return 0;
    case WM_PAINT:
        OnPaint(window);
        return 0;
    case WM_SYSKEYDOWN:
        // Other Alt combinations reach DefWindowProcA, so Alt+F4 still closes the game.
        if (!g_pLiteZyphra || wParam != VK_RETURN || !(lParam & AltIsHeld))
            break;
        SwitchFullScreen();
        return 0;
    case WM_MOUSEMOVE:
        g_engineHooks.setCursor();
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
        OnButton(window, MouseLeft, message == WM_LBUTTONDOWN);
        return 0;
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP:
        OnButton(window, MouseRight, message == WM_RBUTTONDOWN);
        return 0;
    }
    return DefWindowProcA(window, message, wParam, lParam);
}
