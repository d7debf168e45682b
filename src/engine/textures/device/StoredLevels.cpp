/*
 * Computes where each mip level of a stored picture lies and how large it is, and reads a level
 * out as plain rows. The sizes build on each other: the format gives the bytes of a unit, the
 * sides give the number of texels or blocks, and summed levels, rounded up, give the distance
 * between cells. GetContactSheetOffset finds a cell in this way, and ReadStoredLevel expects data
 * that already starts at the wanted level. Nothing here keeps state, but sizes and offsets must
 * follow the same rules, or readers would land inside a neighbouring level.
 */
#include "engine/textures/device/StoredLevels.h"

#include "engine/textures/images/Twiddling.h"

#include <algorithm>
#include <bit>
#include <limits>

using namespace Zyphra;

namespace {

constexpr size_t CellAlignment = 128;

// Sides are rounded up to whole blocks, so 5 x 2 texels take 2 * 1 blocks, and a level of one
// texel still takes a full block.
size_t BlockCount(int width, int height) {
    return size_t((width + 3) / 4) * ((height + 3) / 4);
}

} // namespace

// Sizes other than 2, 3 and 4 count as one-byte alpha, and two bytes ignore the compressed flag.
ZyphraTextureFormats FormatOfPixels(int bytesPerPixel, bool compressed) {
    switch (bytesPerPixel) {
    case 4:
        return compressed ? FormatDXT5 : FormatARGB;
    case 3:
        return compressed ? FormatDXT1 : FormatRGB;
    case 2:
        return FormatLuminanceAlpha;
    default:
        return FormatAlpha;
    }
}

bool IsCompressedFormat(ZyphraTextureFormats format) {
    return format == FormatDXT1 || format == FormatDXT5;
}

int UnitSize(ZyphraTextureFormats format) {
    // Indexed by the enumeration's values, so the order must match it. The assertion catches a
    // change in the number of formats up to FormatARGB4444, but not a swap.
    constexpr int sizes[] = {4, 3, 2, 1, 4, 1, 2, 8, 16, 2};
    static_assert(std::size(sizes) == FormatARGB4444 + 1);
    return sizes[format];
}

int LevelSide(int side, int level) {
    // Shifting an int by its full width or more is undefined, so such deep levels are answered
    // without a shift.
    return level < std::numeric_limits<int>::digits ? std::max(side >> level, 1) : 1;
}

int FullChainLength(int width, int height) {
    // A longer side of 256 needs 9 bits and has 9 levels, 256 down to 1. Sides of zero or less
    // give 0 levels.
    return std::bit_width(static_cast<unsigned>(std::max({width, height, 0})));
}

size_t StoredLevelSize(int width, int height, ZyphraTextureFormats format) {
    return (IsCompressedFormat(format) ? BlockCount(width, height) : size_t(width) * height) *
           UnitSize(format);
}

size_t AlignedCellSize(size_t size) {
    // 130 bytes become 257 / 128 * 128 = 256, while 128 and 0 stay as they are.
    return (size + CellAlignment - 1) / CellAlignment * CellAlignment;
}

size_t ZypTextureSizeofDXTXImage(int width, int height, int blockSize, int levels, bool pad) {
    const int chain = FullChainLength(width, height);
    size_t size = 0;
    // Levels beyond the chain aren't counted. A full 8 x 8 chain of 8-byte blocks has 4 + 1 + 1 +
    // 1 = 7 blocks, so 56 bytes, or 128 when padded.
    for (int level = 0; level < (levels == 0 ? chain : std::min(levels, chain)); ++level)
        size += BlockCount(LevelSide(width, level), LevelSide(height, level)) * blockSize;
    return pad ? AlignedCellSize(size) : size;
}

size_t GetContactSheetOffset(int cell, int width, int height, int bytesPerPixel, int levels,
                             bool compressed) {
    if (compressed)
        return cell * ZypTextureSizeofDXTXImage(width, height,
                                                UnitSize(bytesPerPixel == 4 ? FormatDXT5 : FormatDXT1),
                                                levels, true);
    size_t size = 0;
    for (int level = 0; level < (levels == 0 ? FullChainLength(width, height) : levels); ++level)
        size += size_t(LevelSide(width, level)) * LevelSide(height, level) * bytesPerPixel;
    // Padding follows the sum of all levels and not each level, so levels within a cell touch each
    // other. One level of 64 x 64 with 2 bytes takes 8192 bytes, and cell 3 starts at 24576.
    return cell * AlignedCellSize(size);
}

PixelBytes ReadStoredLevel(std::span<const uint8_t> data, int width, int height,
                           ZyphraTextureFormats format) {
    // The unit size alone picks the reader: 24-bit texels and compressed blocks, of 3, 8 or 16
    // bytes, reach the default and are copied in stored order.
    switch (UnitSize(format)) {
    case 1:
        return PVR_ConvertTwiddledToBMP8(width, height, data, false);
    case 2:
        return PVR_ConvertTwiddledToBMP16(width, height, data, false);
    case 4:
        return PVR_ConvertTwiddledToBMP32(width, height, data, false);
    default:
        const size_t size = StoredLevelSize(width, height, format);
        return size <= data.size() ? PixelBytes(data.begin(), data.begin() + size) : PixelBytes();
    }
}
