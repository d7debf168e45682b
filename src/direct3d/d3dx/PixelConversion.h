#pragma once

// Pixels from one format into another, and images from one size into another.
//
// The intermediate form of a pixel is a word with red in its highest byte, then green, blue and alpha.
// Surfaces hold Direct3D's own layouts, so A8R8G8B8 pixels are rotated by 8 bits. Intermediate images have no
// padding between their rows.

#include <optional>
#include <vector>

#include "direct3d/d3dx9.h"

struct ImageSize {
    UINT width;
    UINT height;

    bool operator==(const ImageSize&) const = default;
};

// Both give nothing when the format can't be converted. Palettes have 256 entries.
std::optional<std::vector<uint32_t>> ConvertTo8888(D3DFORMAT format, const PALETTEENTRY* palette,
                                                   const D3DLOCKED_RECT& source, ImageSize size);
std::optional<std::vector<BYTE>> ConvertFrom8888(D3DFORMAT format, const std::vector<uint32_t>& words,
                                                 ImageSize size);

// Palettes come with the paletted formats and with no others. There are no colour keys.
HRESULT PLXCopyBits(const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination, ImageSize sourceSize,
                    ImageSize destSize, D3DFORMAT sourceFormat, D3DFORMAT destFormat,
                    const PALETTEENTRY* sourcePalette, const PALETTEENTRY* destPalette, DWORD filter,
                    D3DCOLOR colorKey);

// For pixels of 8-bit components, whatever they mean. D3DX_FILTER_NONE takes the upper left corner and leaves
// the rest 0. D3DX_FILTER_BOX needs an image of exactly half the size, the smoother filters 3 or 4 bytes.
void PLXScaleImage_8BitCmp(UINT bytesPerPixel, DWORD filter, const D3DLOCKED_RECT& source,
                           const D3DLOCKED_RECT& destination, ImageSize sourceSize, ImageSize destSize);
// Halves the image: each pixel is the average of 2 by 2, rounded down.
void PLXBoxFilter8BitCmp(UINT bytesPerPixel, const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination,
                         ImageSize sourceSize);
