#pragma once

#include <utility>

#include "direct3d/d3d9.h"

// A surface's pixels for as long as the object lives, or until Unlock.
class SurfaceLock {
public:
    SurfaceLock(IDirect3DSurface9* surface, const RECT* rect, DWORD flags)
        : result(surface->LockRect(&image, rect, flags))
        , m_surface(surface) {}
    ~SurfaceLock() { Unlock(); }
    SurfaceLock(const SurfaceLock&) = delete;
    SurfaceLock& operator=(const SurfaceLock&) = delete;

    // Returns whether the pixels reached the texture. A lock may be held although it reported a failure,
    // namely that of reading back a render target.
    HRESULT Unlock() {
        IDirect3DSurface9* surface = std::exchange(m_surface, nullptr);
        return surface && image.pBits ? surface->UnlockRect() : S_OK;
    }

    D3DLOCKED_RECT image{};
    const HRESULT result;

private:
    IDirect3DSurface9* m_surface;
};
