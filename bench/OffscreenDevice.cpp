/*
 * Gives measurements a Direct3D device on a 64 x 64 pop-up window of the emulated desktop. Desktop
 * and window class are set up once for the process, while each device has its own window and
 * Direct3D object, let go in the reverse order of their making.
 */
#include "bench/OffscreenDevice.h"

#include "pictures/EmulatedDesktop.h"
#include "platform/win32/windows.h"

#include <stdexcept>

static void StartDesktop() {
    static const bool started = [] {
        StartEmulatedDesktop();
        const WNDCLASSA windowClass{.lpfnWndProc = DefWindowProcA, .lpszClassName = "Measurements"};
        RegisterClassA(&windowClass);
        return true;
    }();
    (void)started;
}

OffscreenDevice::OffscreenDevice() {
    StartDesktop();
    m_window =
        CreateWindowExW(0, L"Measurements", L"", WS_POPUP, 0, 0, 64, 64, nullptr, nullptr, nullptr, nullptr);
    m_direct3D = Direct3DCreate9(D3D_SDK_VERSION);
    D3DPRESENT_PARAMETERS parameters{.SwapEffect = D3DSWAPEFFECT_DISCARD, .Windowed = TRUE};
    if (FAILED(m_direct3D->CreateDevice(0, D3DDEVTYPE_HAL, m_window, 0, &parameters, &device)))
        throw std::runtime_error("there is no Direct3D device");
}

OffscreenDevice::~OffscreenDevice() {
    device->Release();
    m_direct3D->Release();
    DestroyWindow(m_window);
}
