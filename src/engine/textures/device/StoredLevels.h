#pragma once

// How a processed picture lies in memory: cell after cell, or face after face, each at a multiple of 128
// bytes, and within a cell level after level. Levels of 8, 16 and 32 bits are twiddled, those of 24 bits are
// plain rows, and compressed ones are rows of blocks of 4 x 4 texels.

#include "engine/backend/ZyphraEnums.h"
#include "engine/textures/images/Image.h"

inline constexpr int CubeFaceCount = 6;

// Compressed, 4 bytes per pixel mean DXT5 and 3 mean DXT1.
Zyphra::ZyphraTextureFormats FormatOfPixels(int bytesPerPixel, bool compressed);
bool IsCompressedFormat(Zyphra::ZyphraTextureFormats format);
// The bytes of one texel, or of one block.
int UnitSize(Zyphra::ZyphraTextureFormats format);

// The side of a mip level, which is never below 1.
int LevelSide(int side, int level);
// The number of levels down to one texel.
int FullChainLength(int width, int height);
size_t StoredLevelSize(int width, int height, Zyphra::ZyphraTextureFormats format);
size_t AlignedCellSize(size_t size);

// In both, 0 levels mean the full chain.
size_t ZypTextureSizeofDXTXImage(int width, int height, int blockSize, int levels, bool pad);
size_t GetContactSheetOffset(int cell, int width, int height, int bytesPerPixel, int levels, bool compressed);

// The level at the start of `data`, as rows of texels or of blocks. Empty when the data is too short, or is
// twiddled with a side that is no power of two.
PixelBytes ReadStoredLevel(std::span<const uint8_t> data, int width, int height,
                           Zyphra::ZyphraTextureFormats format);
