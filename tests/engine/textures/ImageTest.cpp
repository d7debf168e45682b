/*
 * Checks the picture code against values worked out by hand, from TGA files and per-pixel
 * operations to untwiddling, level layout and normal maps. The TGA tests go through real files, so
 * a BaseLibrary has to exist before the first read or write. The others pass small byte vectors
 * straight to the functions. Where Counting fills them, a result names the source byte it came
 * from.
 */
#include "engine/textures/images/Image.h"

#include "core/math/Vector.h"
#include "engine/textures/device/StoredLevels.h"
#include "engine/textures/images/NormalMaps.h"
#include "engine/textures/images/Twiddling.h"
#include "kit/formats/Texture.h"
#include "support/BaseLibrary.h"
#include "support/DamagedFiles.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

PixelBytes Counting(size_t size) {
    PixelBytes bytes(size);
    std::iota(bytes.begin(), bytes.end(), 0);
    return bytes;
}

// Takes ownership of the array that the reader returns and copies it. A refused file gives
// nullopt, which differs from an empty picture.
std::optional<PixelBytes> ReadFile(const char* path) {
    int32_t width = 0, height = 0, bytes = 0;
    const std::unique_ptr<uint8_t[]> pixels(ImageReadTGA(path, &width, &height, &bytes));
    return pixels ? std::optional(PixelBytes(pixels.get(), pixels.get() + size_t(width) * height * bytes))
                  : std::nullopt;
}

} // namespace

TEST(Tga, IsWrittenBottomRowFirstAndReadInTheOrderOfTheFile) {
    BaseLibrary base;
    ImageWriteTGA("four.tga", 2, 2, 3, Counting(12).data());
    // The second row, 6 to 11, is stored first and each triple is reversed, so 6, 7, 8 becomes 8,
    // 7, 6. The length of 12 is given because the text holds a zero byte.
    const kit::Image expected{2, 2, 24, kit::ToBytes({"\10\7\6\13\12\11\2\1\0\5\4\3", 12})};
    EXPECT_EQ(ReadWholeFile(base.data / "four.tga"), kit::ToText(kit::WriteTga(expected)));
    EXPECT_EQ(ReadFile("four"), (PixelBytes{6, 7, 8, 9, 10, 11, 0, 1, 2, 3, 4, 5}));
}

TEST(Tga, RefusesWhatItCannotReadWhole) {
    BaseLibrary base;
    const kit::Image image = kit::PlainImage(4, 4, 0xFF102030);
    const std::string good = kit::ToText(kit::WriteTga(image));
    // The size of the third is 0 in 32 bits.
    for (const std::string& file : {good.substr(0, 10), good.substr(0, good.size() - 1),
                                    std::string(good).replace(12, 4, {"\0\x80\0\x80", 4}),
                                    std::string(good).replace(12, 4, "\xFF\xFF\xFF\xFF"),
                                    kit::ToText(kit::WriteTga(image, true)) + good}) {
        base.data.Write("bad.tga", file);
        EXPECT_EQ(ReadFile("bad.tga"), std::nullopt);
    }
    ForEachDamagedCopy(kit::ToBytes(good), [&](std::span<const std::byte> copy) {
        base.data.Write("bad.tga", copy);
        // A damaged copy may still be readable, but its pixels must not take more bytes than the
        // file has.
        EXPECT_LE(ReadFile("bad.tga").value_or(PixelBytes()).size(), copy.size());
    });
}

TEST(ImageOperations, GiveTheKnownValues) {
    PixelBytes pixels{64, 255};
    // Gamma 2 takes the root: sqrt(64 / 255) * 255 is 127.7, cut to 127.
    ImageGammaCorrect(2, 1, 1, pixels.data(), 2);
    EXPECT_EQ(pixels, (PixelBytes{127, 255}));

    pixels = {200, 0, 0, 51};
    EXPECT_FLOAT_EQ(ImageGetAlphaMean(pixels.data(), 1, 1, 4), 0.2f);
    // The alpha of 51 / 255 = 0.2 blends the pixel over green: 200 * 0.2 = 40 and 255 * 0.8 = 204.
    ImageFillAlpha(pixels.data(), 1, 1, 4, {0, 1, 0});
    EXPECT_EQ(pixels, (PixelBytes{40, 204, 0, 255}));

    pixels = {160, 0, 0, 0, 0, 0, 0, 0, 0};
    // The picture wraps, so x = 2.5 lies halfway between columns 2 and 0: 160 * 0.5 * 0.75 = 60.
    EXPECT_EQ(ImageInterpolate(pixels.data(), 2.5f, 0.25f, 3, 3), 60);
    ImageLowpassLowQualityBlur2(pixels.data(), 3, 3);
    EXPECT_EQ(pixels, (PixelBytes{80, 20, 20, 20, 0, 0, 20, 0, 0}));
}

TEST(Twiddling, FollowsTheMortonOrder) {
    const PixelBytes data = Counting(128);
    // The bits of x and y alternate with x lowest, so x = 2, y = 1 reads source byte 6.
    EXPECT_EQ(PVR_ConvertTwiddledToBMP8(4, 4, data, false),
              (PixelBytes{0, 1, 4, 5, 2, 3, 6, 7, 8, 9, 12, 13, 10, 11, 14, 15}));
    EXPECT_EQ(PVR_ConvertTwiddledToBMP8(8, 4, data, false)[4], 16);
    EXPECT_EQ(PVR_ConvertTwiddledToBMP16(1, 4, data, false), Counting(8));
    EXPECT_EQ(PVR_ConvertTwiddledToBMP8(8, 2, data, true)[0], 4);
    EXPECT_EQ(mipmapOffset(4, 4, 2), 42u);
    EXPECT_TRUE(PVR_ConvertTwiddledToBMP8(3, 4, data, false).empty());
    EXPECT_TRUE(PVR_ConvertTwiddledToBMP32(8, 8, data, false).empty());

    PixelBytes large(2048 * 2048);
    // Bit 21 of the source index is bit 10 of y, which leads to row 1024, column 0.
    large[1 << 21] = 1;
    EXPECT_EQ(PVR_ConvertTwiddledToBMP8(2048, 2048, large, false)[1024 * 2048], 1);
}

TEST(StoredLevels, CellsBeginAtMultiplesOf128Bytes) {
    EXPECT_EQ(GetContactSheetOffset(5, 64, 64, 4, 1, false), 5u * 16384);
    EXPECT_EQ(GetContactSheetOffset(1, 10, 10, 3, 1, false), 384u);
    // With 0 for the levels the whole chain counts: 256 + 64 + 16 + 8 + 4 = 348, rounded up to
    // 384.
    EXPECT_EQ(GetContactSheetOffset(1, 16, 4, 4, 0, false), 384u);
    EXPECT_EQ(GetContactSheetOffset(2, 16, 16, 4, 0, true), 768u);
    EXPECT_EQ(ZypTextureSizeofDXTXImage(16, 8, 8, 0, false), 64u + 16 + 8 + 8 + 8);
}

TEST(NormalMaps, LeanAwayFromTheSlopeAndAreAveragedAsDirections) {
    const PixelBytes heights{255, 0, 255, 255};
    const PixelBytes normals = convertHeightFieldToNormalMap(heights.data(), 2, 2, 2, 2, 1);
    EXPECT_EQ(PixelBytes(normals.begin(), normals.begin() + 8),
              (PixelBytes{217, 38, 128, 255, 201, 201, 54, 255}));

    PixelBytes ridges;
    for (int i = 0; i < 16 * 16; ++i)
        ridges.insert(ridges.end(), {217, uint8_t(i % 2 ? 37 : 217), 127, 255});
    const PixelBytes halved = downSampleNormalMap(ridges, 16, 16, 8, 8);
    // The slopes in y cancel out and x is stretched back to full length. The alpha of 180 is about
    // 0.707 * 255, the length of the mean before that.
    EXPECT_EQ(PixelBytes(halved.end() - 4, halved.end()), (PixelBytes{255, 128, 128, 180}));
}
