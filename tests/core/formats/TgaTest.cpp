/*
 * Reads TGA images with ReadTga and compares the pixels with their source. Sampler makes the
 * pictures, the kit or ImageMagick writes them, and Pixels hides where the result lies: plain
 * images stay in the file's bytes, packed ones are unpacked into a buffer of their own. Further
 * tests change or cut the header and packets to see what is refused.
 */
#include "core/formats/CResTGA.h"

#include "kit/formats/Image.h"
#include "platform/ByteReader.h"
#include "support/DamagedFiles.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// Rows with runs, with single pixels, and with both.
kit::Image Sampler(uint8_t bits) {
    // A packet holds at most 128 pixels, so a row of 150 needs more than one.
    kit::Image image{150, 3, bits, {}};
    // The first row repeats one pixel. In the second, neighbours differ by 3, and values above 255
    // wrap around. In the third, x / 7 changes every seven pixels: where it is a multiple of 3 the
    // result is a run of zeros, elsewhere the pixels change from one to the next.
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            for (int channel = 0; channel < bits / 8; ++channel)
                image.pixels.push_back(std::byte(y == 0   ? 40 + channel
                                                 : y == 1 ? x * 3 + channel
                                                          : x / 7 * x % 3));
    return image;
}

// For a plain image the result is a view into `file`, so the file's bytes must outlive it.
std::span<const std::byte> Pixels(const TgaImage& image, std::span<const std::byte> file) {
    return image.unpacked.empty() ? file.subspan(image.pixelOffset, image.pixelSize)
                                  : std::span(image.unpacked);
}

bool HasImageMagick() {
    return std::system("convert -version >/dev/null 2>&1") == 0;
}

} // namespace

TEST(Tga, ReadsPlainAndPackedImages) {
    for (const uint8_t bits : {24, 32})
        for (const bool packed : {false, true}) {
            SCOPED_TRACE(testing::Message() << int(bits) << " bits, packed: " << packed);
            const auto source = Sampler(bits);
            const auto file = kit::WriteTga(source, packed);
            // Packed must be smaller than the bare pixels; plain can't be, as it has a header on
            // top.
            EXPECT_NE(file.size() < source.pixels.size(), !packed);
            const auto image = ReadTga(ByteReader(file));
            ASSERT_TRUE(image);
            EXPECT_EQ(image->width, source.width);
            EXPECT_EQ(image->height, source.height);
            EXPECT_EQ(image->bitsPerPixel, bits);
            EXPECT_TRUE(std::ranges::equal(Pixels(*image, file), source.pixels));
        }
}

TEST(Tga, ReadsImagesOfACommonTool) {
    if (!HasImageMagick())
        GTEST_SKIP() << "ImageMagick is missing";
    TemporaryFolder folder;
    // Both directions: what the kit writes is the same picture to the tool, and what the tool writes is read.
    // All rows of the tool's pictures are the same, so their order doesn't matter.
    folder.Write("kit.tga", kit::WriteTga(Sampler(24), true));
    // The commands are joined by &&, so the first one that fails makes the whole call fail. The
    // raw files use the order blue, green, red, as TGA does. Turning 20x40 and scaling it by three
    // gives 120x60.
    const std::string commands =
        "cd " + folder.Path().string() +
        " && convert kit.tga -auto-orient -flip -depth 8 bgr:kit.raw"
        " && convert -size 20x40 gradient:navy-orange -rotate 90 -scale 300% stripes.png"
        " && convert stripes.png -type TrueColor -compress RLE tool.tga"
        " && convert tool.tga -depth 8 bgr:tool.raw"
        " && convert stripes.png -type Palette -compress None palette.tga";
    ASSERT_EQ(std::system(commands.c_str()), 0);
    EXPECT_TRUE(ReadWholeFile(folder / "kit.raw") == kit::ToText(Sampler(24).pixels));

    const auto packed = kit::ToBytes(ReadWholeFile(folder / "tool.tga"));
    const auto image = ReadTga(ByteReader(packed));
    ASSERT_TRUE(image);
    // Makes sure that the tool really packed the image; otherwise the comparison would only test
    // the plain path.
    EXPECT_FALSE(image->unpacked.empty());
    EXPECT_TRUE(kit::ToText(Pixels(*image, packed)) == ReadWholeFile(folder / "tool.raw"));

    const auto mapped = kit::ToBytes(ReadWholeFile(folder / "palette.tga"));
    const auto palette = ReadTga(ByteReader(mapped));
    ASSERT_TRUE(palette);
    // One byte for each pixel: the image holds indices into its palette, not colours.
    EXPECT_EQ(palette->bitsPerPixel, 8);
    EXPECT_GE(palette->pixelSize, 120u * 60u);
}

TEST(Tga, RefusesWhatItCannotShow) {
    const kit::Bytes pixel(12, std::byte(7));
    auto packed = kit::WriteTga({2, 2, 24, pixel}, true);
    // Changes a fresh copy each time, so every case differs from the good file in one byte only.
    const auto patched = [&](size_t place, int value) {
        auto file = packed;
        file[place] = std::byte(value);
        return file;
    };
    EXPECT_TRUE(ReadTga(ByteReader(packed)));
    EXPECT_FALSE(ReadTga(ByteReader(patched(2, 11)))) << "packed grey";
    EXPECT_FALSE(ReadTga(ByteReader(patched(16, 16)))) << "16 bits a pixel";
    // Byte 13 is the upper half of the width, which becomes 0xFF02, or 65282 pixels.
    EXPECT_FALSE(ReadTga(ByteReader(patched(13, 0xFF)))) << "wider than its data";
    // The header takes 18 bytes, so one byte of the first packet is left here, and the next case
    // has an incomplete header.
    EXPECT_FALSE(ReadTga(ByteReader(packed.data(), 19))) << "cut behind a packet's header";
    EXPECT_FALSE(ReadTga(ByteReader(packed.data(), 17)));
    // Type 2 makes it a plain image. A header without any pixels is accepted then, with a size of
    // 0.
    EXPECT_EQ(ReadTga(ByteReader(patched(2, 2).data(), 18))->pixelSize, 0u);
}

TEST(Tga, SurvivesDamagedFiles) {
    for (const bool packed : {false, true})
        ForEachDamagedCopy(kit::WriteTga(Sampler(24), packed),
                           [](std::span<const std::byte> bytes) { ReadTga(ByteReader(bytes)); });
}
