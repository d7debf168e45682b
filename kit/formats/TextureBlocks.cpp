/*
 * Compresses blocks of 16 texels by brute force. A colour block takes its two most distant texels
 * as ends, an alpha block its least and greatest alpha. Both then build the palette that a decoder
 * derives from the ends, and a shared search picks the nearest entry for each texel.
 */
#include "kit/formats/TextureBlocks.h"

#include <algorithm>
#include <tuple>

namespace kit {
namespace {

// The squared distance, without alpha; comparing needs no root.
int ColourDistance(const Texel& a, const Texel& b) {
    int sum = 0;
    for (size_t channel = 0; channel < ALPHA; ++channel)
        sum += (a[channel] - b[channel]) * (a[channel] - b[channel]);
    return sum;
}

// Five bits of red, six of green and five of blue.
uint16_t Pack(const Texel& texel) {
    // Half the divisor is added to round: 128 in five bits is (3968 + 127) / 255 = 16.
    const auto scaled = [](int value, int most) { return (value * most + 127) / 255; };
    return scaled(texel[2], 31) << 11 | scaled(texel[1], 63) << 5 | scaled(texel[0], 31);
}

Texel Unpack(uint16_t colour) {
    return {(colour & 31) * 255 / 31, (colour >> 5 & 63) * 255 / 63, (colour >> 11) * 255 / 31, 255};
}

Texel TwoThirds(const Texel& most, const Texel& rest) {
    Texel mixed;
    std::ranges::transform(most, rest, mixed.begin(), [](int a, int b) { return (2 * a + b) / 3; });
    return mixed;
}

// The two colours that lie farthest apart. The greater comes first, which says that no texel is clear.
std::pair<uint16_t, uint16_t> ChooseEnds(const TexelBlock& block) {
    // If all texels have one colour, no pair beats 0 and both ends are texel 0.
    size_t first = 0, second = 0;
    int farthest = 0;
    for (size_t a = 0; a < block.size(); ++a)
        for (size_t b = 0; b < a; ++b)
            if (const int distance = ColourDistance(block[a], block[b]); distance > farthest)
                std::tie(first, second, farthest) = std::tuple(a, b, distance);
    const uint16_t one = Pack(block[first]), other = Pack(block[second]);
    return {std::max(one, other), std::min(one, other)};
}

template <class Palette, class Distance>
uint64_t ChooseIndices(const TexelBlock& block, const Palette& palette, int bits, Distance distance) {
    // Texel 0 takes the lowest bits. Sixteen choices fill 32 bits for colours and 48 for alpha. Of
    // equally near entries the first wins.
    uint64_t indices = 0;
    for (size_t i = 0; i < block.size(); ++i) {
        const auto nearest = std::ranges::min_element(
            palette, {}, [&](const auto& entry) { return distance(entry, block[i]); });
        indices |= static_cast<uint64_t>(nearest - palette.begin()) << i * bits;
    }
    return indices;
}

} // namespace

void WriteColourBlock(ByteWriter& out, const TexelBlock& block) {
    const auto [first, second] = ChooseEnds(block);
    // The ends are unpacked again so that distances are measured to the colours after rounding,
    // not to the original texels.
    const Texel a = Unpack(first), b = Unpack(second);
    out.U16(first).U16(second).U32(
        ChooseIndices(block, std::array{a, b, TwoThirds(a, b), TwoThirds(b, a)}, 2, ColourDistance));
}

void WriteAlphaBlock(ByteWriter& out, const TexelBlock& block) {
    const auto [least, most] =
        std::ranges::minmax(block, {}, [](const Texel& texel) { return texel[ALPHA]; });
    std::array<int, 8> palette{most[ALPHA], least[ALPHA]};
    // From 255 to 0 the steps are 218, 182 and so on downwards. With equal ends the whole palette
    // is one value and each index is 0.
    for (int step = 1; step < 7; ++step)
        palette[step + 1] = ((7 - step) * palette[0] + step * palette[1]) / 7;
    const uint64_t indices = ChooseIndices(
        block, palette, 3, [](int alpha, const Texel& texel) { return std::abs(alpha - texel[ALPHA]); });
    // The 48 bits of indices go out as the low 32, then the high 16.
    out.U8(palette[0]).U8(palette[1]).U32(indices).U16(indices >> 32);
}

} // namespace kit
