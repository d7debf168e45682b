#pragma once

#include "direct3d/resources/BaseTexture.h"

class IDirect3DTexture_Mac final : public TextureObject<IDirect3DTexture9, IID_IDirect3DTexture9> {
public:
    IDirect3DTexture_Mac(IDirect3DDevice_Mac* device, DWORD usage, D3DFORMAT format, D3DPOOL pool)
        : TextureObject(device, D3DRTYPE_TEXTURE, usage, format, pool) {}

    // A level count of 0 means a full chain. The device's own buffers are ordinary textures.
    HRESULT PLXCreate(UINT width, UINT height, UINT levels, bool deviceBuffer);

    HRESULT GetSurfaceLevel(UINT level, IDirect3DSurface9** surface) override;
    HRESULT LockRect(UINT level, D3DLOCKED_RECT* locked, const RECT* rect, DWORD flags) override;
    HRESULT UnlockRect(UINT level) override;
    HRESULT AddDirtyRect(const RECT*) override { return S_OK; }
};
