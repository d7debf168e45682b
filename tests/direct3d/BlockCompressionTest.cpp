/*
 * Decodes small hand-made compressed blocks and compares the pixels with numbers worked out
 * beforehand. Decode groups the flat bytes of the image by four into pixels, and Join puts an
 * alpha block before a colour block or appends a block to earlier ones. One test takes single
 * blocks through the ways to mix colours and alphas, the other checks which block a pixel comes
 * from when the image ends inside a block.
 */
#include <array>
#include <vector>

#include <gtest/gtest.h>

#include "direct3d/d3dx/BlockCompression.h"

namespace {

using Pixel = std::array<BYTE, 4>;
using Bytes = std::vector<BYTE>;

std::vector<Pixel> Decode(D3DFORMAT format, const Bytes& blocks, UINT width, UINT height) {
    const auto image = DecompressDXTnTo8888(format, blocks.data(), width, height, 0);
    EXPECT_TRUE(image);
    std::vector<Pixel> pixels(image->size() / 4);
    for (size_t i = 0; i < image->size(); ++i)
        pixels[i / 4][i % 4] = (*image)[i];
    return pixels;
}

Bytes Join(Bytes first, const Bytes& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

} // namespace

TEST(BlockDecoding, PixelsFollowTheirIndices) {
    // Colours black and white; each row has the indices 0 to 3.
    const Bytes colors = {0, 0, 0xFF, 0xFF, 0xE4, 0xE4, 0xE4, 0xE4};
    // With the greater colour first, DXT1 mixes in thirds: 2 * 248 / 3 = 165 for index 2 and 248 /
    // 3 = 82 for index 3. With black first, index 2 is the half, 124, and index 3 has alpha 0.
    const Bytes whiteFirst = {0xFF, 0xFF, 0, 0, 0xE4, 0xE4, 0xE4, 0xE4};
    // The low half of a byte comes first, so a row has the alphas 0, 1, 8 and 15, which times 17
    // give 0, 17, 136 and 255. DXT2 divides the colours by them: 82 * 255 / 136 rounds to 154, and
    // 248 at alpha 17 stops at 255.
    const Bytes fourBitAlphas = {0x10, 0xF8, 0x10, 0xF8, 0x10, 0xF8, 0x10, 0xF8};
    // Rows with the indices 0 to 3, 4 to 7 and again.
    const Bytes eightAlphas = {255, 0, 0x88, 0xC6, 0xFA, 0x88, 0xC6, 0xFA};
    // As the first alpha is the smaller one, the mixes go in fifths, 255 / 5 = 51 for index 2, and
    // the indices 6 and 7 mean 0 and 255. In eightAlphas they go in sevenths: 6 * 255 / 7 = 218.
    const Bytes sixAlphas = {0, 255, 0x88, 0xC6, 0xFA, 0x88, 0xC6, 0xFA};
    struct Case {
        const char* name;
        D3DFORMAT format;
        Bytes block;
        std::vector<Pixel> pixels; // The first ones.
    };
    for (const Case& c : {Case{"DXT1 with a transparent colour",
                               D3DFMT_DXT1,
                               colors,
                               {{0, 0, 0, 255}, {248, 252, 248, 255}, {124, 126, 124, 255}, {40, 96, 40, 0}}},
                          {"DXT1 without",
                           D3DFMT_DXT1,
                           whiteFirst,
                           {{248, 252, 248, 255}, {0, 0, 0, 255}, {165, 168, 165, 255}, {82, 84, 82, 255}}},
                          {"DXT3",
                           D3DFMT_DXT3,
                           Join(fourBitAlphas, colors),
                           {{0, 0, 0, 0}, {248, 252, 248, 17}, {82, 84, 82, 136}, {165, 168, 165, 255}}},
                          {"DXT2, alpha taken out of the colours",
                           D3DFMT_DXT2,
                           Join(fourBitAlphas, colors),
                           {{0, 0, 0, 0}, {255, 255, 255, 17}, {154, 158, 154, 136}, {165, 168, 165, 255}}},
                          {"DXT5 with eight alphas",
                           D3DFMT_DXT5,
                           Join(eightAlphas, colors),
                           {{0, 0, 0, 255},
                            {248, 252, 248, 0},
                            {82, 84, 82, 218},
                            {165, 168, 165, 182},
                            {0, 0, 0, 145},
                            {248, 252, 248, 109},
                            {82, 84, 82, 72},
                            {165, 168, 165, 36}}},
                          {"DXT5 with six alphas",
                           D3DFMT_DXT5,
                           Join(sixAlphas, colors),
                           {{0, 0, 0, 0},
                            {248, 252, 248, 255},
                            {82, 84, 82, 51},
                            {165, 168, 165, 102},
                            {0, 0, 0, 153},
                            {248, 252, 248, 204},
                            {82, 84, 82, 0},
                            {165, 168, 165, 255}}}}) {
        SCOPED_TRACE(c.name);
        auto pixels = Decode(c.format, c.block, 4, 4);
        EXPECT_EQ(pixels.size(), 16u);
        pixels.resize(c.pixels.size());
        EXPECT_EQ(pixels, c.pixels);
    }
    EXPECT_FALSE(DecompressDXTnTo8888(D3DFMT_DXT4, colors.data(), 4, 4, 0));
}

TEST(BlockDecoding, ImagesAreWholeUpToTheirLastPixel) {
    // One colour a block: 2 blocks side by side, 2 below each other.
    Bytes blocks;
    // Green starts at bit 5 of the 16-bit colour, so 1 to 4 fit in its low byte.
    for (const BYTE green : {1, 2, 3, 4})
        blocks =
            Join(blocks, {255, 255, 0, 0, 0, 0, 0, 0, static_cast<BYTE>(green << 5), 0, 0, 0, 0, 0, 0, 0});
    for (const auto& [width, height] : {std::pair{5u, 7u}, {8u, 8u}, {7u, 5u}}) {
        const auto pixels = Decode(D3DFMT_DXT5, blocks, width, height);
        ASSERT_EQ(pixels.size(), width * height);
        for (UINT i = 0; i < pixels.size(); ++i) {
            // Six bits of green become eight by a factor of 4. At width 5, pixel 29 is at (4, 5),
            // in the fourth block, so its green is 16.
            const auto green = static_cast<BYTE>(4 * (1 + i % width / 4 + i / width / 4 * 2));
            EXPECT_EQ(pixels[i], (Pixel{0, green, 0, 255})) << i % width << ", " << i / width;
        }
    }
}
