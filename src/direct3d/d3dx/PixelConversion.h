#pragma once

// Pixels from one format into another, and images from one size into another.
//
// On the way every pixel is a word with red in its highest byte, then green, blue and alpha. Surfaces hold
// Direct3D's own layouts, so A8R8G8B8 pixels are turned by 8 bits. Images between the steps have no padding
// between their rows.

#include <optional>
#include <vector>

#include "direct3d/d3dx9.h"

// Nothing when the format can't be converted.
std::optional<std::vector<uint32_t>> ConvertTo8888(D3DFORMAT format, const PALETTEENTRY* palette,
                                                   const D3DLOCKED_RECT& source, UINT width, UINT height);
std::optional<std::vector<BYTE>> ConvertFrom8888(D3DFORMAT format, const D3DLOCKED_RECT& source, UINT width,
                                                 UINT height);

struct ImageSize {
    UINT width;
    UINT height;

    bool operator==(const ImageSize&) const = default;
};

HRESULT PLXCopyBits(const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination, ImageSize sourceSize,
                    ImageSize destSize, D3DFORMAT sourceFormat, D3DFORMAT destFormat,
                    const PALETTEENTRY* sourcePalette, const PALETTEENTRY* destPalette, DWORD filter,
                    D3DCOLOR colorKey);

void PLXScaleImage_8888(DWORD filter, const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination,
                        ImageSize sourceSize, ImageSize destSize);
// For pixels of 8-bit components, whatever they mean.
void PLXScaleImage_8BitCmp(UINT bytesPerPixel, DWORD filter, const D3DLOCKED_RECT& source,
                           const D3DLOCKED_RECT& destination, ImageSize sourceSize, ImageSize destSize);
// Halves the image: each pixel is the average of 2 by 2, rounded down.
void PLXBoxFilter8BitCmp(UINT bytesPerPixel, const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination,
                         ImageSize sourceSize);
