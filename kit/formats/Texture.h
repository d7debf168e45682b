#pragma once

// Processed textures (.txb): pictures laid out for the device, with their mip levels, and the text of their
// settings (TXI) behind them.

#include "kit/formats/Image.h"

namespace kit {

enum class TextureFormat {
    Grey,        // 8 bits, from the green channel; the engine shows the value in all four channels
    Colour,      // 24 bits
    ColourAlpha, // 32 bits
    Dxt1,        // without alpha
    Dxt5,
};

struct Texture {
    // One picture, or the cells of a sheet row by row, or the faces of a cube in the order +x, -x, +y, -y,
    // +z, -z, or the slices of a volume. All have one size, whose sides are powers of two except in 24 bits.
    std::vector<Image> pictures;
    TextureFormat format = TextureFormat::ColourAlpha;
    // 0 asks for all, down to one texel. Each is the average of the one before.
    int levels = 1;
    // The cells in a row of a sheet.
    int across = 1;
    enum class Layout { Sheet, Cube, Volume } layout = Layout::Sheet;
    std::string settings{};
};

// The lines of the settings that follow from the layout ("numx", "numy", "cube", "m_bIs3DTexture") are added.
Bytes WriteTexture(const Texture& texture);

// A picture from texels written as 0xAARRGGBB, the row of v = 0 first; and one of a single colour.
Image ImageOf(uint16_t width, uint16_t height, const std::vector<uint32_t>& texels);
Image PlainImage(uint16_t width, uint16_t height, uint32_t colour);

} // namespace kit
