/*
 * Fills the smaller levels of a texture by halving each level into the next with the box filter.
 * D3DXFilterTexture picks the texture type, FilterFaces checks the format once for all faces, and
 * FilterFace walks down the levels of one face. Levels must be made from large to small, since
 * each one is the source of the next.
 */
#include "direct3d/d3dx/PixelConversion.h"
#include "direct3d/d3dx/SurfaceLock.h"

namespace {

// 0 for formats whose levels can't be made here.
UINT GetBytesPerPixel(D3DFORMAT format) {
    // Each of these formats has components of one byte, which is what the box filter averages.
    switch (format) {
    case D3DFMT_A8R8G8B8:
    case D3DFMT_X8R8G8B8:
        return 4;
    case D3DFMT_R8G8B8:
        return 3;
    case D3DFMT_V8U8:
        return 2;
    case D3DFMT_A8:
    case D3DFMT_L8:
        return 1;
    default:
        return 0;
    }
}

bool IsDXT(D3DFORMAT format) {
    return format == D3DFMT_DXT1 || format == D3DFMT_DXT3 || format == D3DFMT_DXT5;
}

// The surface lives as long as the texture.
IDirect3DSurface9* GetLevel(IDirect3DTexture9* texture, int, UINT level) {
    IDirect3DSurface9* surface = nullptr;
    if (SUCCEEDED(texture->GetSurfaceLevel(level, &surface)))
        surface->Release();
    return surface;
}

// Takes the same arguments as the overload for plain textures, which ignores the face, so that
// FilterFace can call either.
IDirect3DSurface9* GetLevel(IDirect3DCubeTexture9* texture, int face, UINT level) {
    IDirect3DSurface9* surface = nullptr;
    if (SUCCEEDED(texture->GetCubeMapSurface(static_cast<D3DCUBEMAP_FACES>(face), level, &surface)))
        surface->Release();
    return surface;
}

template <class Texture>
HRESULT FilterFace(Texture* texture, int face, UINT sourceLevel, UINT bytesPerPixel) {
    // With 4 levels and sourceLevel 1, this writes levels 2 and 3. When the source is the last
    // level there is nothing to do and the result is S_OK.
    for (UINT level = sourceLevel; level + 1 < texture->GetLevelCount(); ++level) {
        IDirect3DSurface9* source = GetLevel(texture, face, level);
        IDirect3DSurface9* destination = GetLevel(texture, face, level + 1);
        D3DSURFACE_DESC desc;
        if (!source || !destination || FAILED(source->GetDesc(&desc)))
            return D3DERR_INVALIDCALL;
        // Both locks end with each round, so a level is unlocked as destination before the next
        // round locks it as source.
        const SurfaceLock from(source, nullptr, D3DLOCK_READONLY);
        const SurfaceLock to(destination, nullptr, 0);
        if (FAILED(from.result) || FAILED(to.result))
            return FAILED(from.result) ? from.result : to.result;
        // Expects the size of the source level. From 8 by 2 the levels become 4 by 1, then 2 by 1.
        PLXBoxFilter8BitCmp(bytesPerPixel, from.image, to.image, {desc.Width, desc.Height});
    }
    return S_OK;
}

template <class Texture>
HRESULT FilterFaces(Texture* texture, int faceCount, UINT sourceLevel) {
    D3DSURFACE_DESC desc;
    // Also rejects a sourceLevel that the texture doesn't have.
    if (const HRESULT result = texture->GetLevelDesc(sourceLevel, &desc); FAILED(result))
        return result;
    // OpenGL makes the smaller levels of compressed images when the first is uploaded.
    if (IsDXT(desc.Format) && faceCount == 1)
        return S_OK;
    // Compressed cube textures arrive here too and fail, as their formats have no size per pixel.
    const UINT bytesPerPixel = GetBytesPerPixel(desc.Format);
    if (bytesPerPixel == 0)
        return D3DERR_INVALIDCALL;
    HRESULT result = S_OK;
    // Stops at the first face that fails; faces done before it keep their new levels.
    for (int face = 0; face < faceCount && SUCCEEDED(result); ++face)
        result = FilterFace(texture, face, sourceLevel, bytesPerPixel);
    return result;
}

} // namespace

// The palette and the filter are ignored: levels are made by the box filter whatever the caller
// asks for.
HRESULT D3DXFilterTexture(IDirect3DBaseTexture9* texture, const PALETTEENTRY*, UINT sourceLevel, DWORD) {
    if (!texture)
        return D3DERR_INVALIDCALL;
    if (sourceLevel == D3DX_DEFAULT)
        sourceLevel = 0;
    switch (texture->GetType()) {
    case D3DRTYPE_TEXTURE:
        return FilterFaces(static_cast<IDirect3DTexture9*>(texture), 1, sourceLevel);
    case D3DRTYPE_CUBETEXTURE:
        return FilterFaces(static_cast<IDirect3DCubeTexture9*>(texture), 6, sourceLevel);
    default:
        return D3DERR_INVALIDCALL;
    }
}
