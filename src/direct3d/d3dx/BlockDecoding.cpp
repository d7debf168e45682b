#include <algorithm>
#include <array>
#include <cstring>

#include "direct3d/d3dx/BlockCompression.h"
#include "direct3d/d3dx/Blocks.h"

namespace {

// A pixel whose bytes are red, green, blue and alpha in memory.
using Color8888 = uint32_t;

constexpr Color8888 Pack(unsigned red, unsigned green, unsigned blue, unsigned alpha) {
    return red | green << 8 | blue << 16 | alpha << 24;
}

constexpr Color8888 Opaque = Pack(0, 0, 0, 255);
constexpr Color8888 Transparent = Pack(40, 96, 40, 0);

struct Channels {
    unsigned red, green, blue;

    // The low bits stay 0.
    explicit constexpr Channels(uint16_t color)
        : red(color >> 8 & 0xF8)
        , green(color >> 3 & 0xFC)
        , blue(color << 3 & 0xF8) {}
};

// Each channel of both, mixed by the function.
template <typename Mix>
constexpr Color8888 Blend(const Channels& a, const Channels& b, Mix mix) {
    return Pack(mix(a.red, b.red), mix(a.green, b.green), mix(a.blue, b.blue), 255);
}

std::array<Color8888, 4> GetColorBlockColors(const DXTColBlock& block, bool isDXT1) {
    const Channels first(block.colors[0]), second(block.colors[1]);
    const auto mostlyFirst = [](unsigned a, unsigned b) { return (2 * a + b) / 3; };
    const auto half = [](unsigned a, unsigned b) { return (a + b) / 2; };
    const auto take = [](unsigned a, unsigned) { return a; };

    std::array<Color8888, 4> colors = {Blend(first, second, take), Blend(second, first, take)};
    if (!isDXT1 || block.colors[1] < block.colors[0]) {
        colors[2] = Blend(first, second, mostlyFirst);
        colors[3] = Blend(second, first, mostlyFirst);
    } else {
        colors[2] = Blend(first, second, half);
        colors[3] = Transparent;
    }
    return colors;
}

// The alphas stand where a pixel has its own.
std::array<Color8888, 8> GetAlphas(const DXTAlphaBlock3BitLinear& block) {
    const unsigned first = block.alphas[0], second = block.alphas[1];
    std::array<Color8888, 8> alphas = {first, second};
    const unsigned steps = first > second ? 7 : 5;
    for (unsigned i = 1; i < steps; ++i)
        alphas[i + 1] = ((steps - i) * first + i * second) / steps;
    if (steps == 5)
        alphas[7] = 255;
    for (Color8888& alpha : alphas)
        alpha <<= 24;
    return alphas;
}

template <typename T>
T Load(const BYTE* data) {
    T value;
    std::memcpy(&value, data, sizeof value);
    return value;
}

// Each decoder writes a whole block of pixels; the pitch counts pixels too.
using DecodeBlock = void (*)(const BYTE* data, Color8888* pixels, size_t pitch);

void DecodeDXT1(const BYTE* data, Color8888* pixels, size_t pitch) {
    const auto block = Load<DXTColBlock>(data);
    const auto colors = GetColorBlockColors(block, true);
    for (const unsigned row : block.rows) {
        for (int x = 0; x < 4; ++x)
            pixels[x] = colors[row >> 2 * x & 3];
        pixels += pitch;
    }
}

void DecodeDXT3(const BYTE* data, Color8888* pixels, size_t pitch) {
    const auto alphas = Load<DXTAlphaBlockExplicit>(data);
    const auto block = Load<DXTColBlock>(data + sizeof alphas);
    const auto colors = GetColorBlockColors(block, false);
    for (int y = 0; y < 4; ++y, pixels += pitch) {
        for (int x = 0; x < 4; ++x) {
            const Color8888 alpha = (alphas.rows[y] >> 4 * x & 0xF) * 0x11;
            pixels[x] = (colors[block.rows[y] >> 2 * x & 3] & ~Opaque) | alpha << 24;
        }
    }
}

void DecodeDXT5(const BYTE* data, Color8888* pixels, size_t pitch) {
    const auto alphas = GetAlphas(Load<DXTAlphaBlock3BitLinear>(data));
    const auto block = Load<DXTColBlock>(data + sizeof(DXTAlphaBlock3BitLinear));
    auto colors = GetColorBlockColors(block, false);
    for (Color8888& color : colors)
        color &= ~Opaque;
    uint64_t alphaIndices = Load<uint64_t>(data) >> 16;
    for (const unsigned row : block.rows) {
        for (int x = 0; x < 4; ++x, alphaIndices >>= 3)
            pixels[x] = colors[row >> 2 * x & 3] | alphas[alphaIndices & 7];
        pixels += pitch;
    }
}

DecodeBlock GetDecoder(D3DFORMAT format) {
    switch (format) {
    case D3DFMT_DXT1:
        return DecodeDXT1;
    case D3DFMT_DXT2:
    case D3DFMT_DXT3:
        return DecodeDXT3;
    case D3DFMT_DXT5:
        return DecodeDXT5;
    default:
        return nullptr;
    }
}

// The part of a block that lies in the image.
void DecodePart(DecodeBlock decode, const BYTE* data, Color8888* pixels, size_t pitch, UINT width,
                UINT height) {
    Color8888 block[16];
    decode(data, block, 4);
    for (UINT y = 0; y < height; ++y)
        std::memcpy(pixels + y * pitch, block + 4 * y, width * sizeof(Color8888));
}

void UnPremultiplyAlpha_8888(std::vector<BYTE>& pixels) {
    for (size_t i = 0; i < pixels.size(); i += 4) {
        const unsigned alpha = pixels[i + 3];
        if (alpha == 0)
            continue;
        for (size_t channel = i; channel < i + 3; ++channel)
            pixels[channel] = static_cast<BYTE>(std::min(pixels[channel] * 256 / alpha, 255u));
    }
}

} // namespace

std::optional<std::vector<BYTE>> DecompressDXTnTo8888(D3DFORMAT format, const BYTE* blocks, UINT width,
                                                      UINT height, UINT pitch) {
    const DecodeBlock decode = GetDecoder(format);
    if (!decode)
        return std::nullopt;
    const UINT blockSize = BlockSize(format);
    if (pitch == 0)
        pitch = (width + 3) / 4 * blockSize;

    std::vector<BYTE> image(size_t{width} * height * sizeof(Color8888));
    for (UINT y = 0; y < height; y += 4, blocks += pitch) {
        auto* pixels = reinterpret_cast<Color8888*>(image.data()) + size_t{y} * width;
        const BYTE* block = blocks;
        for (UINT x = 0; x < width; x += 4, pixels += 4, block += blockSize) {
            if (x + 4 <= width && y + 4 <= height)
                decode(block, pixels, width);
            else
                DecodePart(decode, block, pixels, width, std::min(width - x, 4u), std::min(height - y, 4u));
        }
    }
    if (format == D3DFMT_DXT2)
        UnPremultiplyAlpha_8888(image);
    return image;
}
