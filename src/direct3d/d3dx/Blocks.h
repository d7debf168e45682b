#pragma once

// The blocks of DXT images: 4 by 4 pixels each, rows from the top down. Pixels 0 to 3 of a row start at its
// lowest bits.

#include <cstdint>

#include "direct3d/d3d9types.h"

struct DXTColBlock {
    uint16_t colors[2]; // Red in the upper 5 bits, then green in 6 and blue in 5.
    uint8_t rows[4];    // Two bits a pixel: a colour, or a mixture of both.
};

// DXT2 and DXT3: four bits a pixel.
struct DXTAlphaBlockExplicit {
    uint16_t rows[4];
};

// DXT4 and DXT5: three bits a pixel choose an alpha or a mixture of both.
struct DXTAlphaBlock3BitLinear {
    uint8_t alphas[2];
    uint8_t indices[6];
};
static_assert(sizeof(DXTColBlock) == 8 && sizeof(DXTAlphaBlockExplicit) == 8 &&
              sizeof(DXTAlphaBlock3BitLinear) == 8);

constexpr unsigned BlockSize(D3DFORMAT format) {
    return format == D3DFMT_DXT1 ? 8 : 16;
}
