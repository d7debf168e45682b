/*
 * Puts twiddled pictures back into rows. The three public converters differ only in texel size and
 * share Untwiddle, which skips the smaller levels, checks the length of the data and then looks up
 * each texel's place. Spread supplies the interleaved bits from a table built at compile time.
 */
#include "engine/textures/images/Twiddling.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace {

constexpr unsigned TableBits = 10;

// Entry i holds the bits of i at the even places.
constexpr auto BuildTwiddleTable() {
    std::array<uint32_t, 1 << TableBits> table{};
    // Each entry builds on the one for half its index: entry 3 is entry 1 shifted by two, plus 1,
    // which is 5.
    for (uint32_t i = 1; i < table.size(); ++i)
        table[i] = table[i / 2] << 2 | (i & 1);
    return table;
}
constexpr auto g_nTwiddleTable = BuildTwiddleTable();

// Joins two lookups of ten bits each, so the value must stay below 2^20.
size_t Spread(unsigned value) {
    return g_nTwiddleTable[value % g_nTwiddleTable.size()] | size_t{g_nTwiddleTable[value >> TableBits]}
                                                                 << 2 * TableBits;
}

template <size_t texelSize>
PixelBytes Untwiddle(unsigned width, unsigned height, std::span<const uint8_t> data, bool mipmaps) {
    // This turns away a side of 0 too, since 0 has no bit set.
    if (!std::has_single_bit(width) || !std::has_single_bit(height))
        return {};
    const size_t skipped =
        mipmaps && width > 1 && height > 1 ? mipmapOffset(width / 2, height / 2, texelSize) : 0;
    // Dividing the remaining bytes, rather than multiplying the texel count, keeps the comparison
    // from overflowing.
    if (skipped > data.size() || uint64_t{width} * height > (data.size() - skipped) / texelSize)
        return {};

    const unsigned mask = std::min(width, height) - 1;
    const int shift = std::countr_one(mask);
    PixelBytes rows(size_t{width} * height * texelSize);
    uint8_t* out = rows.data();
    for (unsigned y = 0; y < height; ++y) {
        const size_t oddBits = Spread(y & mask) << 1;
        for (unsigned x = 0; x < width; ++x, out += texelSize) {
            // Only the longer side has bits above the mask, so x | y picks them out and they
            // number the square. In an 8 x 4 picture, x 5 and y 2 give 1 | 8 | 16 = 25, in the
            // second square of 16 texels.
            const size_t index = Spread(x & mask) | oddBits | size_t{(x | y) & ~mask} << shift;
            std::memcpy(out, &data[skipped + index * texelSize], texelSize);
        }
    }
    return rows;
}

} // namespace

PixelBytes PVR_ConvertTwiddledToBMP8(unsigned width, unsigned height, std::span<const uint8_t> data,
                                     bool mipmaps) {
    return Untwiddle<1>(width, height, data, mipmaps);
}

PixelBytes PVR_ConvertTwiddledToBMP16(unsigned width, unsigned height, std::span<const uint8_t> data,
                                      bool mipmaps) {
    return Untwiddle<2>(width, height, data, mipmaps);
}

PixelBytes PVR_ConvertTwiddledToBMP32(unsigned width, unsigned height, std::span<const uint8_t> data,
                                      bool mipmaps) {
    return Untwiddle<4>(width, height, data, mipmaps);
}

size_t mipmapOffset(unsigned width, unsigned height, float bytesPerTexel) {
    // The texel size may be a fraction, and each level is rounded down by itself. At one byte, 4 x
    // 4 gives 16 + 4 + 1 = 21; at half a byte, 8 + 2 + 0 = 10.
    const auto level = static_cast<size_t>(static_cast<float>(width * height) * bytesPerTexel);
    return width <= 1 || height <= 1 ? level : level + mipmapOffset(width / 2, height / 2, bytesPerTexel);
}
