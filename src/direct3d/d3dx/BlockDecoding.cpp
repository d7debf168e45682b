// Decodes four pixels at a time with 128-bit vectors, which every supported processor has.

#include <algorithm>
#include <cstring>

#include "direct3d/d3dx/BlockCompression.h"
#include "direct3d/d3dx/Blocks.h"

namespace {

// A pixel whose bytes are red, green, blue and alpha in memory.
using Color8888 = uint32_t;

typedef Color8888 Row __attribute__((vector_size(16)));  // Four pixels.
typedef uint16_t Lanes __attribute__((vector_size(16))); // The channels of two pixels, or one of two rows.
typedef uint8_t Bytes __attribute__((vector_size(8)));

// Only the alpha byte is set: it comes last in memory and so is the highest on little-endian
// processors. DecodeWithAlpha uses the inverse to cut alpha off.
constexpr Color8888 Opaque = 0xFF000000;
// Alpha is 0, but the colour bytes are 40, 96 and 40, so a clear pixel isn't black where alpha is
// ignored.
constexpr Color8888 Transparent = 40 | 96 << 8 | 40 << 16;

template <typename T>
T Load(const BYTE* data) {
    // Copied, because data needn't be aligned for T.
    T value;
    std::memcpy(&value, data, sizeof value);
    return value;
}

struct BlockColors {
    Color8888 colors[4];

    // Takes two bits a pixel.
    Row Decode(uint8_t row) const {
        // Each lane gets the whole byte and tests its own two bits. 0xE4, in bits 11 10 01 00,
        // gives the pixels from left to right the colours 0, 1, 2 and 3.
        const Row numbers = Row{} + row;
        const auto odd = (numbers & Row{1, 4, 16, 64}) != 0;
        const auto upper = (numbers & Row{2, 8, 32, 128}) != 0;
        const Row zero{};
        return upper ? (odd ? zero + colors[3] : zero + colors[2])
                     : (odd ? zero + colors[1] : zero + colors[0]);
    }
};

// Writes two pixels. The conversion keeps only the low byte of each lane, so channels must not
// exceed 255.
void Store(Lanes channels, Color8888* colors) {
    const auto bytes = __builtin_convertvector(channels, Bytes);
    std::memcpy(colors, &bytes, sizeof bytes);
}

BlockColors GetColorBlockColors(const DXTColBlock& block, bool isDXT1) {
    const uint16_t a = block.colors[0], b = block.colors[1];
    // The multiplication shifts each channel to the top of its lane. The low bits stay 0.
    constexpr Lanes ToTop = {1, 1 << 5, 1 << 11, 0, 1, 1 << 5, 1 << 11, 0};
    // Drops the bits of neighbouring channels and clears the alpha lanes, which then get 255. The
    // colour 0xFFFF becomes 248, 252, 248, 255.
    constexpr Lanes Mask = {0xF800, 0xFC00, 0xF800, 0, 0xF800, 0xFC00, 0xF800, 0};
    const Lanes both =
        ((Lanes{a, a, a, a, b, b, b, b} * ToTop & Mask) >> 8) | Lanes{0, 0, 0, 255, 0, 0, 0, 255};
    const Lanes swapped = __builtin_shufflevector(both, both, 4, 5, 6, 7, 0, 1, 2, 3);

    BlockColors result;
    Store(both, result.colors);
    // DXT1 selects its mode by the order of the end colours; equal ones fall into three-colour
    // mode. One vector yields both mixtures, each with two thirds of one end and one third of the
    // other: reds of 248 and 0 give 165 and 82.
    if (!isDXT1 || b < a) {
        Store((both + both + swapped) / 3, result.colors + 2);
    } else {
        // Both halves hold the same average, so this fills colour 3 too, and the clear pixel has
        // to be set afterwards.
        Store((both + swapped) / 2, result.colors + 2);
        result.colors[3] = Transparent;
    }
    return result;
}

// The alphas of two rows. Here too a multiplication shifts each value to the top of its lane.

Lanes DecodeAlphaExplicit(uint16_t a, uint16_t b) {
    // Lane 0 takes the lowest four bits. The factor 0x11 repeats them, which spreads 0 to 15 over
    // 0 to 255: 0xA becomes 0xAA.
    constexpr Lanes ToTop = {1 << 12, 1 << 8, 1 << 4, 1, 1 << 12, 1 << 8, 1 << 4, 1};
    return (Lanes{a, a, a, a, b, b, b, b} * ToTop >> 12) * 0x11;
}

Lanes DecodeAlpha3BitLinear(uint16_t first, uint16_t second, uint32_t numbers) {
    constexpr Lanes ToTop = {1 << 13, 1 << 10, 1 << 7, 1 << 4, 1 << 13, 1 << 10, 1 << 7, 1 << 4};
    // Twelve bits a row. Bits above the lowest 24 are ignored, so DecodeDXT5 needn't mask them.
    const auto a = static_cast<uint16_t>(numbers & 0xFFF), b = static_cast<uint16_t>(numbers >> 12 & 0xFFF);
    const Lanes number = Lanes{a, a, a, a, b, b, b, b} * ToTop >> 13;
    // Wraps to 65535 for number 0. That does no harm, as the return line replaces the results for
    // numbers 0 and 1.
    const Lanes step = number - 1, zero{};
    Lanes mixed;
    if (first > second) {
        // The sum is at most 7 * 255 and fits its lane. Ends of 255 and 0 give 218 for number 2.
        mixed = ((7 - step) * first + step * second) / 7;
    } else {
        mixed = ((5 - step) * first + step * second) / 5;
        // With the ends in this order only 2 to 5 are mixtures; 6 and 7 mean fully clear and fully
        // opaque.
        mixed = number == 6 ? zero : number == 7 ? zero + 255 : mixed;
    }
    return number == 0 ? zero + first : number == 1 ? zero + second : mixed;
}

// Each decoder writes a whole block of pixels; the pitch counts pixels too.
using DecodeBlock = void (*)(const BYTE* data, Color8888* pixels, size_t pitch);

void DecodeDXT1(const BYTE* data, Color8888* pixels, size_t pitch) {
    const auto block = Load<DXTColBlock>(data);
    const BlockColors colors = GetColorBlockColors(block, true);
    for (const uint8_t numbers : block.rows) {
        const Row row = colors.Decode(numbers);
        std::memcpy(pixels, &row, sizeof row);
        pixels += pitch;
    }
}

void DecodeWithAlpha(const DXTColBlock& block, Lanes upperAlphas, Lanes lowerAlphas, Color8888* pixels,
                     size_t pitch) {
    // Blocks with separate alphas have four colours whatever the order of the ends, hence false.
    const BlockColors colors = GetColorBlockColors(block, false);
    const Lanes zero{};
    // Each alpha goes into the highest byte of its pixel.
    const auto first = [=](Lanes alphas) {
        return (Row)__builtin_shufflevector(zero, alphas << 8, 0, 8, 1, 9, 2, 10, 3, 11);
    };
    const auto second = [=](Lanes alphas) {
        return (Row)__builtin_shufflevector(zero, alphas << 8, 4, 12, 5, 13, 6, 14, 7, 15);
    };
    const Row alphas[] = {first(upperAlphas), second(upperAlphas), first(lowerAlphas), second(lowerAlphas)};
    for (int y = 0; y < 4; ++y, pixels += pitch) {
        // The colours come with alpha 255, which must be cleared before the decoded alpha can be
        // merged in.
        const Row row = (colors.Decode(block.rows[y]) & ~Opaque) | alphas[y];
        std::memcpy(pixels, &row, sizeof row);
    }
}

void DecodeDXT3(const BYTE* data, Color8888* pixels, size_t pitch) {
    const auto [rows] = Load<DXTAlphaBlockExplicit>(data);
    DecodeWithAlpha(Load<DXTColBlock>(data + 8), DecodeAlphaExplicit(rows[0], rows[1]),
                    DecodeAlphaExplicit(rows[2], rows[3]), pixels, pitch);
}

void DecodeDXT5(const BYTE* data, Color8888* pixels, size_t pitch) {
    // The two end alphas fill the lowest 16 bits. Of the 48 index bits above them, the lower 24
    // belong to the upper two rows.
    const auto numbers = Load<uint64_t>(data) >> 16;
    DecodeWithAlpha(
        Load<DXTColBlock>(data + 8), DecodeAlpha3BitLinear(data[0], data[1], static_cast<uint32_t>(numbers)),
        DecodeAlpha3BitLinear(data[0], data[1], static_cast<uint32_t>(numbers >> 24)), pixels, pitch);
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
    // Decoders write all 16 pixels, which would run past the image at its right or lower edge, so
    // they go through this copy.
    Color8888 block[16];
    decode(data, block, 4);
    for (UINT y = 0; y < height; ++y)
        std::memcpy(pixels + y * pitch, block + 4 * y, width * sizeof(Color8888));
}

void UnPremultiplyAlpha_8888(std::vector<BYTE>& pixels) {
    for (size_t i = 0; i < pixels.size(); i += 4) {
        const unsigned alpha = pixels[i + 3];
        // Avoids a division by zero; the colour stays as it is.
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

    // Widened before multiplying, so that large images don't overflow 32 bits.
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
    // DXT2 is decoded like DXT3, but its colours are multiplied by alpha, which is undone here
    // once for the whole image.
    if (format == D3DFMT_DXT2)
        UnPremultiplyAlpha_8888(image);
    return image;
}
