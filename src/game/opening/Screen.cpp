/*
 * Owns the window and its Direct3D device, and keeps the back buffer at the window's drawable
 * size. If the window or Direct3D can't be had, the constructor stops early and Device() stays
 * null, which callers must test before they draw or call Fit.
 */
#include "game/opening/Screen.h"

#include "platform/app/Displays.h"
#include "platform/win32/windows.h"

#include <algorithm>

namespace {

// The window starts in these proportions, and leaves some of the desktop free.
constexpr int FirstWidth = 1280;
constexpr int FirstHeight = 720;

HWND MakeWindow(const char* title, WNDPROC procedure) {
    const WNDCLASSA windowClass{.lpfnWndProc = procedure, .lpszClassName = "Game"};
    RegisterClassA(&windowClass);
    std::wstring wide;
    PLX::StrCopy<wchar_t, char>(wide, title, PLX::Utf8ToWide);
    return CreateWindowExW(0, L"Game", wide.c_str(), WS_POPUP, 0, 0, FirstWidth, FirstHeight, nullptr,
                           nullptr, nullptr, nullptr);
}

} // namespace

Screen::Screen(const char* title, WNDPROC procedure)
    : m_window(MakeWindow(title, procedure))
    , m_direct3D(Direct3DCreate9(D3D_SDK_VERSION)) {
    if (!m_window || !m_direct3D)
        return;
    ShowWindow(m_window, SW_SHOW);
    m_parameters.SwapEffect = D3DSWAPEFFECT_DISCARD;
    m_parameters.Windowed = TRUE;
    m_parameters.PresentationInterval = D3DPRESENT_INTERVAL_ONE;
    // Direct3D may write the sizes it chose into the structure it is given, so it gets a copy. The
    // size in m_parameters thus stays 0 until the first Fit, which therefore reports a change.
    D3DPRESENT_PARAMETERS wanted = m_parameters;
    m_direct3D->CreateDevice(0, D3DDEVTYPE_HAL, m_window, D3DCREATE_HARDWARE_VERTEXPROCESSING, &wanted,
                             Into(m_device));
}

// The device goes before the window that it draws into.
Screen::~Screen() {
    m_device.reset();
    m_direct3D.reset();
    DestroyWindow(m_window);
}

bool Screen::Fit() {
    // At least one pixel, because a size of 0 would ask Direct3D to choose one itself.
    const auto width = static_cast<UINT>(std::max(m_window->drawableWidth, 1));
    const auto height = static_cast<UINT>(std::max(m_window->drawableHeight, 1));
    if (width == m_parameters.BackBufferWidth && height == m_parameters.BackBufferHeight)
        return false;
    m_parameters.BackBufferWidth = width;
    m_parameters.BackBufferHeight = height;
    D3DPRESENT_PARAMETERS wanted = m_parameters;
    m_device->Reset(&wanted);
    return true;
}
