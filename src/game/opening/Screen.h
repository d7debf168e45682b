#pragma once

// The game's window and the Direct3D device that draws into it, always as many pixels as the player sees.

#include "direct3d/Held.h"
#include "direct3d/d3d9.h"
#include "platform/win32/window/Window.h"

class Screen {
public:
    // Without a device when there is no OpenGL ES to draw with.
    Screen(const char* title, WNDPROC procedure);
    ~Screen();
    Screen(const Screen&) = delete;
    Screen& operator=(const Screen&) = delete;

    // Follows the window's size. True when it is a new one, for which things have to be made anew.
    bool Fit();

    IDirect3DDevice9* Device() const { return m_device.get(); }
    HWND Window() const { return m_window; }
    int Width() const { return static_cast<int>(m_parameters.BackBufferWidth); }
    int Height() const { return static_cast<int>(m_parameters.BackBufferHeight); }

private:
    HWND m_window;
    Held<IDirect3D9> m_direct3D;
    Held<IDirect3DDevice9> m_device;
    D3DPRESENT_PARAMETERS m_parameters{};
};
