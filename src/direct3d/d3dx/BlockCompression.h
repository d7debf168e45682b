#pragma once

// Images in blocks of 4 by 4 pixels (DXT1 to DXT5). Decoded pixels are the bytes red, green, blue, alpha,
// without padding between the rows.

#include <optional>
#include <vector>

#include "direct3d/d3dx9.h"

// The pitch is that of a row of blocks, 0 for one without padding. Nothing for DXT4 and formats without
// blocks.
std::optional<std::vector<BYTE>> DecompressDXTnTo8888(D3DFORMAT format, const BYTE* blocks, UINT width,
                                                      UINT height, UINT pitch);

// Writes DXT1, DXT3 or DXT5. Takes pixels as they stand in A8R8G8B8 surfaces. Without alpha DXT1 has no clear
// pixels.
void Compress8888ToDXTn(D3DFORMAT format, const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination,
                        UINT width, UINT height, bool hasAlpha);
