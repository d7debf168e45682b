// Making device textures and writing texels into their levels.

#include "engine/backend/D3DRender.h"
#include "engine/textures/device/StoredLevels.h"
#include "engine/textures/device/TextureSlots.h"

#include <cstring>

using namespace Zyphra;

namespace {

// FormatRGB, FormatAlpha and FormatABGR are rewritten as four bytes per texel; other formats are
// copied as they are. For a compressed format the row is a row of blocks, and StoredLevelSize with
// a height of 1 gives its bytes.
void CopyRow(const uint8_t* from, uint8_t* to, int width, ZyphraTextureFormats format) {
    const auto widen = [&](auto texel) {
        // The source advances by its own unit, 3 bytes for RGB and 1 for alpha, while the target
        // always advances by 4. The texel lambdas hold `from` by reference, so each call sees the
        // advanced pointer.
        for (int x = 0, step = UnitSize(format); x < width; ++x, from += step, to += 4)
            std::memcpy(to, texel().data(), 4);
    };
    using Texel = std::array<uint8_t, 4>;
    if (format == FormatRGB)
        widen([&] { return Texel{from[0], from[1], from[2], 255}; });
    else if (format == FormatAlpha)
        widen([&] { return Texel{from[0], from[0], from[0], from[0]}; });
    else if (format == FormatABGR)
        widen([&] { return Texel{from[2], from[1], from[0], from[3]}; });
    else
        std::memcpy(to, from, StoredLevelSize(width, 1, format));
}

// The surface's own description decides how many rows are copied and how wide they are, so rows
// that are too short for it are refused before anything is written.
bool WriteSurface(IDirect3DSurface9* surface, std::span<const uint8_t> rows, ZyphraTextureFormats format) {
    D3DSURFACE_DESC level;
    D3DLOCKED_RECT locked;
    // Locking comes last, so that a refusal leaves no lock behind to be undone.
    if (!surface || FAILED(surface->GetDesc(&level)) ||
        rows.size() < StoredLevelSize(level.Width, level.Height, format) ||
        FAILED(surface->LockRect(&locked, nullptr, 0)))
        return false;
    D3DRender::CopyTextureToTextureMemory(rows.data(), &locked, level.Width, level.Height, format);
    return SUCCEEDED(surface->UnlockRect());
}

} // namespace

void D3DRender::CopyTextureToTextureMemory(const void* source, D3DLOCKED_RECT* locked, int width, int height,
                                           ZyphraTextureFormats format) {
    // Source rows lie without gaps, but the device may pad its own, so the target advances by the
    // locked pitch instead. In blocks, a height of 6 gives (6 + 3) / 4 = 2 rows.
    const size_t pitch = StoredLevelSize(width, 1, format);
    const size_t rows = IsCompressedFormat(format) ? (height + 3) / 4 : height;
    for (size_t row = 0; row < rows; ++row)
        CopyRow(static_cast<const uint8_t*>(source) + row * pitch,
                static_cast<uint8_t*>(locked->pBits) + row * locked->Pitch, width, format);
}

D3DFORMAT DeviceFormat(ZyphraTextureFormats format) {
    // One-byte alpha is stored as ARGB, which is why CopyRow spreads that byte over four.
    return textureFormatTranslationTable[format == FormatAlpha ? FormatARGB : format];
}

Held<IDirect3DTexture9> NewDeviceTexture(int width, int height, bool oneLevel, ZyphraTextureFormats format) {
    Held<IDirect3DTexture9> texture;
    // Zero levels make Direct3D allocate the full mip chain. The result is seen in the returned
    // pointer, which callers must test for null.
    D3DRender::cm_lpd3dDevice->CreateTexture(width, height, oneLevel ? 1 : 0, 0, DeviceFormat(format),
                                             D3DPOOL_MANAGED, Into(texture), nullptr);
    return texture;
}

bool WriteLevel(IDirect3DTexture9& texture, int level, std::span<const uint8_t> rows,
                ZyphraTextureFormats format) {
    Held<IDirect3DSurface9> surface;
    texture.GetSurfaceLevel(level, Into(surface));
    return WriteSurface(surface.get(), rows, format);
}

bool WriteLevel(IDirect3DCubeTexture9& cube, int face, int level, std::span<const uint8_t> rows,
                ZyphraTextureFormats format) {
    Held<IDirect3DSurface9> surface;
    cube.GetCubeMapSurface(static_cast<D3DCUBEMAP_FACES>(face), level, Into(surface));
    return WriteSurface(surface.get(), rows, format);
}
