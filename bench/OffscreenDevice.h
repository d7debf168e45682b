#pragma once

#include "direct3d/d3d9.h"

// A Direct3D device with a small window that nobody sees.
class OffscreenDevice {
public:
    OffscreenDevice();
    ~OffscreenDevice();
    OffscreenDevice(const OffscreenDevice&) = delete;
    OffscreenDevice& operator=(const OffscreenDevice&) = delete;

    IDirect3DDevice9* operator->() const { return device; }

    IDirect3DDevice9* device = nullptr;

private:
    HWND m_window;
    IDirect3D9* m_direct3D;
};
