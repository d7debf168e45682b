#pragma once

#include <array>
#include <vector>

#include "direct3d/resources/BaseTexture.h"

class IDirect3DSurface_Mac;

class IDirect3DCubeTexture_Mac final
    : public TextureObject<IDirect3DCubeTexture9, IID_IDirect3DCubeTexture9> {
public:
    IDirect3DCubeTexture_Mac(IDirect3DDevice_Mac* device, DWORD usage, D3DFORMAT format, D3DPOOL pool)
        : TextureObject(device, D3DRTYPE_CUBETEXTURE, usage, format, pool) {}
    ~IDirect3DCubeTexture_Mac() override;

    // 0 levels stand for all of them.
    HRESULT PLXCreate(UINT edge, UINT levels);

    HRESULT GetLevelDesc(UINT level, D3DSURFACE_DESC* desc) override;
    HRESULT GetCubeMapSurface(D3DCUBEMAP_FACES face, UINT level, IDirect3DSurface9** surface) override;
    HRESULT LockRect(D3DCUBEMAP_FACES face, UINT level, D3DLOCKED_RECT* locked, const RECT* rect,
                     DWORD flags) override;
    HRESULT UnlockRect(D3DCUBEMAP_FACES face, UINT level) override;
    HRESULT AddDirtyRect(D3DCUBEMAP_FACES, const RECT*) override { return S_OK; }

    void PLXSet_sRGB(bool on) override;

private:
    std::array<std::vector<IDirect3DSurface_Mac*>, 6> m_faces;
};
