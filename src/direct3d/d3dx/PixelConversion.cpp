/*
 * Converts images to and from 32-bit words that hold red in the top byte, then green, blue and
 * alpha. ConvertTo8888 reads formats with plain bit fields through the Layouts table, palette and
 * half-float formats through their own functions, and leaves the rest to the block decoder.
 * ConvertFrom8888 writes a smaller set of formats. Both use tightly packed rows for their results
 * and return nothing for a format they can't handle.
 */
#include "direct3d/d3dx/PixelConversion.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "direct3d/d3dx/BlockCompression.h"
#include "direct3d/resources/Formats.h"

namespace {

// Each channel must be at most 255, or it would spill into its neighbour.
constexpr uint32_t Pack(uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha) {
    return red << 24 | green << 16 | blue << 8 | alpha;
}

// The bits of a pixel that hold a channel.
struct Field {
    uint8_t shift = 0;
    uint8_t bits = 0;

    // Returns the channel as 8 bits. Fewer bits are shifted to the top without being repeated; a single bit
    // gives 0 or 255.
    uint32_t Read(uint32_t pixel, uint32_t absent) const {
        if (bits == 0)
            return absent;
        const uint32_t value = pixel >> shift & ((1u << bits) - 1);
        if (bits == 1)
            return value * 255;
        // A 10-bit 1023 becomes 1023 >> 2 = 255, but a 5-bit 31 becomes 31 << 3 = 248, so full
        // intensity falls short of 255.
        return bits > 8 ? value >> (bits - 8) : value << (8 - bits);
    }
    // Keeps the top bits: 255 in the field {10, 5} becomes 31 << 10. Takes values up to 255 and
    // fields of up to 8 bits; an empty field gives 0.
    uint32_t Write(uint32_t value) const { return value >> (8 - bits) << shift; }
};

struct Layout {
    D3DFORMAT format;
    Field red, green, blue, alpha;
};

// Each pair is the shift and width of a channel. One left empty is absent from the pixel, and
// FromLayout picks its value.
constexpr Layout Layouts[] = {
    {D3DFMT_A8R8G8B8, {16, 8}, {8, 8}, {0, 8}, {24, 8}},
    {D3DFMT_X8R8G8B8, {16, 8}, {8, 8}, {0, 8}, {24, 8}}, // Callers may rely on the fourth byte.
    {D3DFMT_A8B8G8R8, {0, 8}, {8, 8}, {16, 8}, {24, 8}},
    {D3DFMT_X8B8G8R8, {0, 8}, {8, 8}, {16, 8}},
    {D3DFMT_R8G8B8, {16, 8}, {8, 8}, {0, 8}},
    {D3DFMT_R5G6B5, {11, 5}, {5, 6}, {0, 5}},
    {D3DFMT_X1R5G5B5, {10, 5}, {5, 5}, {0, 5}},
    {D3DFMT_A1R5G5B5, {10, 5}, {5, 5}, {0, 5}, {15, 1}},
    {D3DFMT_A4R4G4B4, {8, 4}, {4, 4}, {0, 4}, {12, 4}},
    {D3DFMT_X4R4G4B4, {8, 4}, {4, 4}, {0, 4}},
    {D3DFMT_R3G3B2, {5, 3}, {2, 3}, {0, 2}},
    {D3DFMT_A8R3G3B2, {5, 3}, {2, 3}, {0, 2}, {8, 8}},
    {D3DFMT_A2B10G10R10, {0, 10}, {10, 10}, {20, 10}, {30, 2}},
    {D3DFMT_A2R10G10B10, {20, 10}, {10, 10}, {0, 10}, {30, 2}},
    {D3DFMT_A8, {}, {}, {}, {0, 8}},
};

const Layout* FindLayout(D3DFORMAT format) {
    const auto found = std::ranges::find(Layouts, format, &Layout::format);
    return found == std::end(Layouts) ? nullptr : found;
}

template <typename ToWord>
std::vector<uint32_t> ConvertPixels(D3DFORMAT format, const D3DLOCKED_RECT& source, ImageSize size,
                                    ToWord toWord) {
    const size_t pixelSize = D3DUtils::GetD3DFORMATBytesPerPixel(format);
    std::vector<uint32_t> words(size_t{size.width} * size.height);
    uint32_t* word = words.data();
    for (size_t y = 0; y < size.height; ++y) {
        const BYTE* data = static_cast<const BYTE*>(source.pBits) + y * source.Pitch;
        for (UINT x = 0; x < size.width; ++x, data += pixelSize) {
            uint32_t pixel = 0;
            // Puts the first byte lowest, so 0x34, 0x12 becomes 0x1234. Going byte by byte also
            // serves 3-byte pixels and rows at odd addresses.
            for (size_t i = 0; i < pixelSize; ++i)
                pixel |= uint32_t{data[i]} << 8 * i;
            *word++ = toWord(pixel);
        }
    }
    return words;
}

// Absent colours count as 0 and absent alpha as opaque, so an A8 pixel becomes black with its own
// alpha.
uint32_t FromLayout(const Layout& layout, uint32_t pixel) {
    return Pack(layout.red.Read(pixel, 0), layout.green.Read(pixel, 0), layout.blue.Read(pixel, 0),
                layout.alpha.Read(pixel, 255));
}

uint32_t FromPaletteEntry(const PALETTEENTRY& entry, uint32_t alpha) {
    return Pack(entry.peRed, entry.peGreen, entry.peBlue, alpha);
}

uint32_t FromG16R16F(uint32_t pixel) {
    const auto toByte = [](uint32_t half) {
        const float value = D3DUtils::HalfToFloat(static_cast<uint16_t>(half)) * 255;
        // Clamped before the cast, because converting a float outside the integer's range is
        // undefined. The fraction is cut off: 0.5 gives 127.
        return static_cast<uint32_t>(std::clamp(value, 0.0F, 255.0F));
    };
    return Pack(toByte(pixel & 0xFFFF), toByte(pixel >> 16), 0, 255);
}

std::optional<std::vector<uint32_t>> DecodeBlocks(D3DFORMAT format, const D3DLOCKED_RECT& source,
                                                  ImageSize size) {
    const auto pixels = DecompressDXTnTo8888(format, static_cast<const BYTE*>(source.pBits), size.width,
                                             size.height, source.Pitch);
    if (!pixels)
        return std::nullopt;
    const D3DLOCKED_RECT decoded = {static_cast<INT>(size.width * 4), const_cast<BYTE*>(pixels->data())};
    // A8B8G8R8 is in the layout table, so this call can't come back to DecodeBlocks.
    return ConvertTo8888(D3DFMT_A8B8G8R8, nullptr, decoded, size);
}

} // namespace

// The palette is read only for P8 and A8P8 and must not be null then; PLXCopyBits checks that
// beforehand.
std::optional<std::vector<uint32_t>> ConvertTo8888(D3DFORMAT format, const PALETTEENTRY* palette,
                                                   const D3DLOCKED_RECT& source, ImageSize size) {
    if (const Layout* layout = FindLayout(format))
        return ConvertPixels(format, source, size,
                             [=](uint32_t pixel) { return FromLayout(*layout, pixel); });
    switch (format) {
    case D3DFMT_P8:
        return ConvertPixels(format, source, size, [=](uint32_t pixel) {
            // P8 has no alpha of its own, so the flags byte of the palette entry supplies it.
            return FromPaletteEntry(palette[pixel], palette[pixel].peFlags);
        });
    case D3DFMT_A8P8:
        return ConvertPixels(format, source, size, [=](uint32_t pixel) {
            // The low byte is the index and the high one alpha: 0x80FF means entry 255 with alpha
            // 128.
            return FromPaletteEntry(palette[pixel & 0xFF], pixel >> 8);
        });
    case D3DFMT_G16R16F:
        return ConvertPixels(format, source, size, FromG16R16F);
    default:
        return DecodeBlocks(format, source, size);
    }
}

namespace {

template <typename Pixel, typename FromWord>
std::vector<BYTE> ConvertWords(const std::vector<uint32_t>& words, FromWord fromWord) {
    std::vector<BYTE> pixels(words.size() * sizeof(Pixel));
    for (size_t i = 0; i < words.size(); ++i) {
        const auto pixel = static_cast<Pixel>(fromWord(words[i]));
        // The byte vector holds the pixels back to back, and copying avoids writing through a cast
        // pointer.
        std::memcpy(&pixels[i * sizeof pixel], &pixel, sizeof pixel);
    }
    return pixels;
}

uint32_t ToA8R8G8B8(uint32_t word) {
    // Moves alpha from the bottom to the top: 0x11223344 becomes 0x44112233.
    return std::rotr(word, 8);
}

// The lost bits are cut off.
uint32_t ToA1R5G5B5(uint32_t word) {
    // Alpha keeps only its top bit, so 128 and above give 1 and 127 gives 0.
    const Layout& layout = *FindLayout(D3DFMT_A1R5G5B5);
    return layout.red.Write(word >> 24) | layout.green.Write(word >> 16 & 0xFF) |
           layout.blue.Write(word >> 8 & 0xFF) | layout.alpha.Write(word & 0xFF);
}

// Red and green as signed bytes.
uint32_t ToV8U8(uint32_t word) {
    // Red goes to the low byte and green to the high one. Flipping the top bit of each subtracts
    // 128: 0 becomes -128, 128 becomes 0 and 255 becomes 127.
    return (word >> 24 | (word >> 8 & 0xFF00)) ^ 0x8080;
}

std::vector<BYTE> EncodeBlocks(D3DFORMAT format, const std::vector<uint32_t>& words, ImageSize size) {
    std::vector<BYTE> pixels = ConvertWords<uint32_t>(words, ToA8R8G8B8);
    std::vector<BYTE> blocks(D3DUtils::GetD3DFORMATSize(format, size.width, size.height, 1));
    // The size of an image one pixel high serves as the distance between rows of blocks.
    const auto pitch = static_cast<INT>(D3DUtils::GetD3DFORMATSize(format, size.width, 1, 1));
    Compress8888ToDXTn(format, {static_cast<INT>(size.width * 4), pixels.data()}, {pitch, blocks.data()},
                       size.width, size.height, true);
    return blocks;
}

} // namespace

std::optional<std::vector<BYTE>> ConvertFrom8888(D3DFORMAT format, const std::vector<uint32_t>& words,
                                                 ImageSize size) {
    switch (format) {
    case D3DFMT_A8R8G8B8:
    case D3DFMT_X8R8G8B8:
        return ConvertWords<uint32_t>(words, ToA8R8G8B8);
    // Both share one conversion, so the unused bit of X1R5G5B5 receives the alpha bit as well.
    case D3DFMT_X1R5G5B5:
    case D3DFMT_A1R5G5B5:
        return ConvertWords<uint16_t>(words, ToA1R5G5B5);
    case D3DFMT_V8U8:
        return ConvertWords<uint16_t>(words, ToV8U8);
    case D3DFMT_DXT1:
    case D3DFMT_DXT3:
    case D3DFMT_DXT5:
        return EncodeBlocks(format, words, size);
    default:
        return std::nullopt;
    }
}
