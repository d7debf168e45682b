/*
 * A cube texture is made in two steps: the constructor only hands the description to the base
 * class, and PLXCreate then makes the texture and its surfaces, with an HRESULT to report failure.
 */
#pragma once

#include "direct3d/resources/BaseTexture.h"

class IDirect3DCubeTexture_Mac final
    : public TextureObject<IDirect3DCubeTexture9, IID_IDirect3DCubeTexture9> {
public:
    static constexpr UINT FaceCount = 6;

    IDirect3DCubeTexture_Mac(IDirect3DDevice_Mac* device, DWORD usage, D3DFORMAT format, D3DPOOL pool)
        : TextureObject(device, D3DRTYPE_CUBETEXTURE, usage, format, pool) {}

    // A level count of 0 means a full chain.
    HRESULT PLXCreate(UINT edge, UINT levels);

    HRESULT GetCubeMapSurface(D3DCUBEMAP_FACES face, UINT level, IDirect3DSurface9** surface) override;
    HRESULT LockRect(D3DCUBEMAP_FACES face, UINT level, D3DLOCKED_RECT* locked, const RECT* rect,
                     DWORD flags) override;
    HRESULT UnlockRect(D3DCUBEMAP_FACES face, UINT level) override;
    // Accepts the call without recording the rectangle, so it has no influence on later uploads.
    HRESULT AddDirtyRect(D3DCUBEMAP_FACES, const RECT*) override { return S_OK; }
};
