// The DXT encoder. A block's two end colours start at the ends of the principal axis of its pixels, and are
// then refined by least squares.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <limits>
#include <span>

#include "direct3d/d3dx/BlockCompression.h"
#include "direct3d/d3dx/Blocks.h"

namespace {

struct Color {
    float blue, green, red;

    Color operator+(const Color& other) const {
        return {blue + other.blue, green + other.green, red + other.red};
    }
    Color operator*(float factor) const { return {blue * factor, green * factor, red * factor}; }
    Color operator-(const Color& other) const { return *this + other * -1; }
};

float Dot(const Color& a, const Color& b) {
    return a.blue * b.blue + a.green * b.green + a.red * b.red;
}

struct Pixel {
    Color color;
    BYTE alpha;
};
using Pixels = std::array<Pixel, 16>;

// Where a block reaches over the edge, the image's last pixels are repeated; very small images repeat as a
// whole.
UINT Inside(UINT position, UINT size) {
    return position < size ? position : size < 4 ? position % size : size - 1;
}

Pixels ReadPixels(const D3DLOCKED_RECT& source, UINT left, UINT top, UINT width, UINT height) {
    Pixels pixels;
    for (UINT i = 0; i < pixels.size(); ++i) {
        const BYTE* data = static_cast<const BYTE*>(source.pBits) +
                           size_t{Inside(top + i / 4, height)} * source.Pitch +
                           size_t{Inside(left + i % 4, width)} * 4;
        const std::array<float, 3> color = {static_cast<float>(data[0]), static_cast<float>(data[1]),
                                            static_cast<float>(data[2])};
        pixels[i] = {{color[0], color[1], color[2]}, data[3]};
    }
    return pixels;
}

// Our decoder leaves the low bits of a colour 0, while other decoders repeat the high bits there. These
// quantisation steps suit both, so that what either decodes can be encoded again without change.
constexpr float Step5 = 251.5F / 31;
constexpr float Step6 = 253.5F / 63;

uint16_t Pack565(const Color& color) {
    const auto pack = [](float value, float step, long largest) {
        return std::clamp(std::lround(value / step), 0L, largest);
    };
    return static_cast<uint16_t>(pack(color.red, Step5, 31) << 11 | pack(color.green, Step6, 63) << 5 |
                                 pack(color.blue, Step5, 31));
}

Color Unpack565(uint16_t color) {
    return {static_cast<float>(color & 31) * Step5, static_cast<float>(color >> 5 & 63) * Step6,
            static_cast<float>(color >> 11) * Step5};
}

struct ColorPair {
    Color first, second;
};

// The ends of the line along which the colours differ most.
ColorPair FindEnds(const Pixels& pixels) {
    Color mean{};
    for (const Pixel& pixel : pixels)
        mean = mean + pixel.color * (1.0F / 16);
    std::array<Color, 3> covariance{};
    for (const Pixel& pixel : pixels) {
        const Color offset = pixel.color - mean;
        covariance[0] = covariance[0] + offset * offset.blue;
        covariance[1] = covariance[1] + offset * offset.green;
        covariance[2] = covariance[2] + offset * offset.red;
    }
    Color axis = *std::ranges::max_element(covariance, {}, [](const Color& row) { return Dot(row, row); });
    for (int round = 0; round < 8 && Dot(axis, axis) > 0; ++round) {
        axis = axis * (1 / std::sqrt(Dot(axis, axis)));
        axis = {Dot(covariance[0], axis), Dot(covariance[1], axis), Dot(covariance[2], axis)};
    }
    const auto [lowest, highest] =
        std::ranges::minmax(pixels, {}, [&](const Pixel& pixel) { return Dot(pixel.color, axis); });
    return {highest.color, lowest.color};
}

// The weight of the first colour for each 2-bit index; the second colour has the rest. In three-colour mode
// index 3 is a transparent pixel.
constexpr std::array<float, 4> FourColors = {1, 0, 2.0F / 3, 1.0F / 3};
constexpr std::array<float, 3> ThreeColors = {1, 0, 0.5F};
constexpr unsigned ClearPixel = 3;

struct Fit {
    DXTColBlock block{};
    float error = std::numeric_limits<float>::max();
};

bool IsClear(const Pixel& pixel) {
    return pixel.alpha < 128;
}

// The order of the two end colours selects three-colour or four-colour mode.
Fit FitPixels(const Pixels& pixels, const ColorPair& ends, std::span<const float> weights) {
    const bool hasClearPixels = weights.size() == ThreeColors.size();
    uint16_t first = Pack565(ends.first), second = Pack565(ends.second);
    if (hasClearPixels ? first > second : first < second)
        std::swap(first, second);
    // Two equal end colours always select three-colour mode, in which index 3 is transparent.
    if (first == second)
        weights = weights.first(1);
    Fit fit = {{{first, second}, {}}, 0};
    for (size_t i = 0; i < pixels.size(); ++i) {
        unsigned best = ClearPixel;
        if (!hasClearPixels || !IsClear(pixels[i])) {
            float bestError = std::numeric_limits<float>::max();
            for (unsigned number = 0; number < weights.size(); ++number) {
                const Color mixed =
                    Unpack565(first) * weights[number] + Unpack565(second) * (1 - weights[number]);
                const Color miss = pixels[i].color - mixed;
                if (const float error = Dot(miss, miss); error < bestError) {
                    bestError = error;
                    best = number;
                }
            }
            fit.error += bestError;
        }
        fit.block.rows[i / 4] |= static_cast<uint8_t>(best << 2 * (i % 4));
    }
    return fit;
}

// The end colours that fit the pixels best while each pixel keeps its index.
ColorPair ImproveEnds(const Pixels& pixels, const DXTColBlock& block, std::span<const float> weights) {
    float firstSquare = 0, product = 0, secondSquare = 0;
    Color firstSum{}, secondSum{};
    for (size_t i = 0; i < pixels.size(); ++i) {
        const unsigned number = block.rows[i / 4] >> 2 * (i % 4) & 3;
        if (number >= weights.size())
            continue;
        const float first = weights[number], second = 1 - first;
        firstSquare += first * first;
        product += first * second;
        secondSquare += second * second;
        firstSum = firstSum + pixels[i].color * first;
        secondSum = secondSum + pixels[i].color * second;
    }
    const float determinant = firstSquare * secondSquare - product * product;
    if (determinant < 0.01F)
        return {Unpack565(block.colors[0]), Unpack565(block.colors[1])};
    return {(firstSum * secondSquare - secondSum * product) * (1 / determinant),
            (secondSum * firstSquare - firstSum * product) * (1 / determinant)};
}

DXTColBlock EncodeColors(const Pixels& pixels, std::span<const float> weights) {
    Fit best = FitPixels(pixels, FindEnds(pixels), weights);
    for (int round = 0; round < 2; ++round) {
        const Fit improved = FitPixels(pixels, ImproveEnds(pixels, best.block, weights), weights);
        if (improved.error >= best.error)
            break;
        best = improved;
    }
    return best.block;
}

DXTColBlock EncodeDXT1(Pixels pixels, bool hasAlpha) {
    const auto visible = std::ranges::find_if_not(pixels, IsClear);
    if (!hasAlpha || std::ranges::none_of(pixels, IsClear))
        return EncodeColors(pixels, FourColors);
    if (visible == pixels.end())
        return {{0, 0}, {0xFF, 0xFF, 0xFF, 0xFF}};
    // The colours of clear pixels must not count.
    for (Pixel& pixel : pixels) {
        if (IsClear(pixel))
            pixel.color = visible->color;
    }
    return EncodeColors(pixels, ThreeColors);
}

DXTAlphaBlockExplicit EncodeAlphaExplicit(const Pixels& pixels) {
    DXTAlphaBlockExplicit block{};
    for (size_t i = 0; i < pixels.size(); ++i)
        block.rows[i / 4] |= static_cast<uint16_t>((pixels[i].alpha * 15 + 127) / 255 << 4 * (i % 4));
    return block;
}

DXTAlphaBlock3BitLinear EncodeAlpha3BitLinear(const Pixels& pixels) {
    const auto [lowest, highest] = std::ranges::minmax(pixels, {}, &Pixel::alpha);
    DXTAlphaBlock3BitLinear block = {{highest.alpha, lowest.alpha}, {}};
    const unsigned range = highest.alpha - lowest.alpha;
    if (range == 0)
        return block;
    uint64_t numbers = 0;
    for (size_t i = 0; i < pixels.size(); ++i) {
        // Indices 0 and 1 are the ends; the others interpolate from the highest value down.
        const unsigned step = ((highest.alpha - pixels[i].alpha) * 7 + range / 2) / range;
        const uint64_t number = step == 0 ? 0 : step == 7 ? 1 : step + 1;
        numbers |= number << 3 * i;
    }
    std::memcpy(block.indices, &numbers, sizeof block.indices);
    return block;
}

template <typename Block>
void Store(const Block& block, BYTE* target) {
    std::memcpy(target, &block, sizeof block);
}

} // namespace

void Compress8888ToDXTn(D3DFORMAT format, const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination,
                        UINT width, UINT height, bool hasAlpha) {
    const UINT blockSize = BlockSize(format);
    for (UINT y = 0; y < height; y += 4) {
        BYTE* target = static_cast<BYTE*>(destination.pBits) + size_t{y / 4} * destination.Pitch;
        for (UINT x = 0; x < width; x += 4, target += blockSize) {
            const Pixels pixels = ReadPixels(source, x, y, width, height);
            if (format == D3DFMT_DXT1) {
                Store(EncodeDXT1(pixels, hasAlpha), target);
                continue;
            }
            if (format == D3DFMT_DXT5)
                Store(EncodeAlpha3BitLinear(pixels), target);
            else
                Store(EncodeAlphaExplicit(pixels), target);
            Store(EncodeColors(pixels, FourColors), target + 8);
        }
    }
}
