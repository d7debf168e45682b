/*
 * Treats a two-dimensional texture as a container with a single face, number 0, and hands the
 * calls for its levels to the base class.
 */
#include "direct3d/resources/Texture.h"

HRESULT IDirect3DTexture_Mac::PLXCreate(UINT width, UINT height, UINT levels, bool) {
    // The face is made only once the name exists.
    const HRESULT result = CreateName(width, height, levels);
    return FAILED(result) ? result : CreateFace(GL_TEXTURE_2D);
}

HRESULT IDirect3DTexture_Mac::GetSurfaceLevel(UINT level, IDirect3DSurface9** surface) {
    return GiveSurface(0, level, surface);
}

HRESULT IDirect3DTexture_Mac::LockRect(UINT level, D3DLOCKED_RECT* locked, const RECT* rect, DWORD flags) {
    return LockSurface(0, level, locked, rect, flags);
}

HRESULT IDirect3DTexture_Mac::UnlockRect(UINT level) {
    return UnlockSurface(0, level);
}
