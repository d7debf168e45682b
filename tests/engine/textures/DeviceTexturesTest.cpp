/*
 * Follows textures from their files to the device and checks what arrives there: texels, mip
 * levels, addressing, sheet cells, cube faces and volume slices. Most tests build small files in
 * memory with the kit, add them to a bench as resources, build the texture by name, and then read
 * a level back or draw it into a picture. Texels are often numbered in sequence, so a misplaced
 * one shows by its value. The bench also gives access to the log and to a device reset.
 */
#include "engine/backend/PlayerFiles.h"
#include "engine/support/TextureBench.h"
#include "pictures/PictureBench.h"
#include "platform/win32/windows.h"

#include <numeric>

using enum kit::TextureFormat;
using Layout = kit::Texture::Layout;

namespace {

// Texels are written as ARGB, with alpha in the top byte.
constexpr uint32_t Red = 0xFFFF0000, Green = 0xFF00FF00, Blue = 0xFF0000FF, White = 0xFFFFFFFF;
// No filter, one level and clamping across, so a drawn pixel shows exactly one texel. In clamp, 1
// stands for across, 2 for down and 3 for both.
constexpr char Exact[] = "filter 0\nmipmap 0\nclamp 1\n";

Texels Counting(size_t count, uint32_t first = 0xFF000000) {
    Texels texels(count);
    std::iota(texels.begin(), texels.end(), first);
    return texels;
}

// 16 x 8 texels.
Texels Quadrants() {
    Texels texels;
    // The first term picks the lower half after 64 texels, the second the right half of a row.
    // Texel 75 is in row 4, column 11, and gets index 2 + 1, which is white.
    for (int i = 0; i < 16 * 8; ++i)
        texels.push_back(std::array{Red, Green, Blue, White}[i / 64 * 2 + i % 16 / 8]);
    return texels;
}

Picture AsPicture(const Texels& texels, int width) {
    Picture picture(width, texels.size() / width);
    std::ranges::transform(texels, picture.pixels.begin(), [](uint32_t t) {
        return Color{uint8_t(t >> 16), uint8_t(t >> 8), uint8_t(t)};
    });
    return picture;
}

// Expects four bytes a pixel and drops the fourth. The counter is captured by reference, so it
// keeps counting even if the algorithm copies the predicate.
kit::Image WithoutAlpha(kit::Image image) {
    size_t index = 0;
    std::erase_if(image.pixels, [&](std::byte) { return index++ % 4 == 3; });
    image.bits = 24;
    return image;
}

// Writes the 18 bytes of a TGA header, where type 3 is uncompressed grey, and then the pixels. The
// last U16 covers both the depth of 8 bits and a descriptor of zero.
kit::Bytes GreyTga(uint16_t width, uint16_t height, std::string_view pixels) {
    return kit::ByteWriter().U16(0).U8(3).Zeros(9).U16(width).U16(height).U16(8).Text(pixels).Take();
}

} // namespace

TEST(TexturePictures, EveryFormatShowsTheSamePicture) {
    TextureBench bench(16, 8);
    const kit::Image image = kit::ImageOf(16, 8, Quadrants());
    const auto processed = [&](kit::TextureFormat format, int levels) {
        return kit::WriteTexture(
            {.pictures = {image}, .format = format, .levels = levels, .settings = "filter 0\n"});
    };
    const std::pair<std::string, kit::Bytes> files[] = {
        {"plain32.tga", kit::WriteTga(image)},      {"plain24.tga", kit::WriteTga(WithoutAlpha(image))},
        {"packed.tga", kit::WriteTga(image, true)}, {"twiddled.txb", processed(ColourAlpha, 1)},
        {"levels.txb", processed(ColourAlpha, 0)},  {"rows.txb", processed(Colour, 0)},
        {"dxt1.txb", processed(Dxt1, 0)},           {"dxt5.txb", processed(Dxt5, 1)},
    };
    for (const auto& [file, bytes] : files) {
        const std::string name = file.substr(0, file.find('.'));
        bench.AddResource(file, bytes);
        bench.AddResource(name + ".txi", Exact);
        // Held only within the loop, so the holder count is back at zero below.
        const HeldTexture texture(ZypTextureGet(name.c_str()));
        // Blocks keep only five bits of red and blue.
        const int tolerance = name.starts_with("dxt") ? 7 : 0;
        EXPECT_TRUE(SamePicture(AsPicture(Quadrants(), 16),
                                bench.Frame([&] { bench.DrawTexture(texture.get()); }), tolerance, false))
            << file;
    }
    EXPECT_EQ(CZyphraInterface::GetHolderCount(), 0u);
}

TEST(TexturePictures, TheKitsBlocksComeCloseToAGradient) {
    TextureBench bench(16, 8);
    Texels texels;
    // Alpha grows from 40 to 250 down the rows. Across, red ends at 64 + 15 * 10 = 214 and the
    // other channels stay lower, so none carries into its neighbour.
    for (uint32_t i = 0; i < 16 * 8; ++i)
        texels.push_back((40 + i / 16 * 30) << 24 | (0x402010 + i % 16 * 0x0A0804));
    const auto show = [&](const std::string& name, kit::TextureFormat format) {
        bench.AddResource(name + ".txb", kit::WriteTexture({.pictures = {kit::ImageOf(16, 8, texels)},
                                                            .format = format,
                                                            .settings = Exact}));
        const HeldTexture texture = bench.Build(name);
        // Blending makes alpha visible in the picture, so the comparison covers the alpha blocks
        // as well as the colours.
        D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
        return bench.Frame([&] { bench.DrawTexture(texture.get()); });
    };
    const Picture exact = show("exact", ColourAlpha);
    // Both pixels have the same colour and differ only in alpha. Equal values would mean that
    // alpha had no part in the test.
    EXPECT_NE(exact.At(15, 0), exact.At(15, 7));
    EXPECT_TRUE(SamePicture(exact, show("blocks", Dxt5), 10, false));
}

TEST(TexturePictures, EachTextureKeepsItsAddressingWhileOthersAreBuilt) {
    TextureBench bench(4, 1);
    bench.AddPlain("repeated", kit::ImageOf(2, 1, {Red, Green}), "filter 0\nmipmap 0\nclamp 2");
    bench.AddPlain("clamped", kit::ImageOf(2, 1, {Red, Green}), Exact);
    // Draws the texture twice across the frame, so that pixels 2 and 3 show whether it repeats or
    // holds its last texel.
    const auto twice = [&](const HeldTexture& texture) {
        return bench.Frame([&] { bench.DrawTexture(texture.get(), 2); });
    };
    const Picture stripes = AsPicture({Red, Green, Red, Green}, 4);

    const HeldTexture repeated = bench.Build("repeated");
    EXPECT_TRUE(SamePicture(stripes, twice(repeated), 0, false));
    const HeldTexture clamped = bench.Build("clamped");
    EXPECT_TRUE(SamePicture(stripes, twice(repeated), 0, false));
    EXPECT_TRUE(SamePicture(AsPicture({Red, Green, Green, Green}, 4), twice(clamped), 0, false));
    // A reset of a Direct3D 9 device loses its sampler states, so the addressing has to be set
    // again.
    bench.ResetDevice();
    EXPECT_TRUE(SamePicture(stripes, twice(repeated), 0, false));
}

TEST(DeviceTextures, HaveTheLevelsThatTheirSizeAndSettingsAllow) {
    TextureBench bench;
    const struct {
        uint16_t width, height;
        std::string settings;
        DWORD levels;
        D3DTEXTUREADDRESS addressing;
    } cases[] = {
        {8, 4, "", 4, D3DTADDRESS_WRAP},         {8, 4, "mipmap 0", 1, D3DTADDRESS_WRAP},
        {10, 4, "", 1, D3DTADDRESS_CLAMP},       {1, 4, "clamp 3", 3, D3DTADDRESS_CLAMP},
        {1, 4, "mipmap 0", 1, D3DTADDRESS_WRAP},
    };
    // A side of 8 halves to 4, 2 and 1, which makes four levels. A width of 10 is no power of two
    // and gets a single level and clamping.
    for (int i = 0; const auto& [width, height, settings, levels, addressing] : cases) {
        const std::string name = "case" + std::to_string(i++);
        SCOPED_TRACE(name);
        bench.AddPlain(name, kit::PlainImage(width, height, Green), settings);
        const HeldTexture texture = bench.Build(name);
        texture->Bind();
        // Stops the test on a wrong count, since the next line reads the last expected level.
        ASSERT_EQ(bench.DeviceTexture(texture).GetLevelCount(), levels);
        EXPECT_EQ(bench.ReadLevel(texture, levels - 1).at(0), Green);
        EXPECT_EQ(Dx9State::SamplerStates[0][D3DSAMP_ADDRESSV], addressing);
    }
}

TEST(DeviceTextures, KeepTheirAddressingInTheEffectsOfMeshes) {
    using enum PixelEffect;
    TextureBench bench;
    bench.AddPlain("clamped", kit::PlainImage(4, 4, Green), "clamp 3");
    const HeldTexture held = bench.Build("clamped");
    CZypTexture* texture = held.get();
    for (const auto& [effect, stage] : {std::pair{OverlayLight, 3},
                                        {OverlayColor, 3},
                                        {IrradianceLight, 2},
                                        {IrradianceColor, 2},
                                        {FresnelLight, 3},
                                        {FresnelColor, 2}}) {
        // The same texture goes into all four slots, and each effect is checked at one stage. It
        // is switched off again before the next one starts.
        D3DRender::EnablePixelShaders(effect, true, texture, texture, texture, texture);
        EXPECT_EQ(Dx9State::SamplerStates[stage][D3DSAMP_ADDRESSU], D3DTADDRESS_CLAMP) << int(effect);
        D3DRender::EnablePixelShaders(effect, false);
    }
}

TEST(DeviceTextures, ASheetIsCutIntoCellsInEveryFormOfStorage) {
    TextureBench bench;
    kit::Texture sheet{.levels = 0, .across = 2};
    Texels whole(8 * 12);
    for (int cell = 0; cell < 6; ++cell) {
        const Texels texels = Counting(16, Red + cell * 16);
        sheet.pictures.push_back(kit::ImageOf(4, 4, texels));
        // Copies the cell to its place in a sheet 8 texels wide. Texel 5 of cell 3 goes to row 5,
        // column 5, which is index 45.
        for (int i = 0; i < 16; ++i)
            whole[(cell / 2 * 4 + i / 4) * 8 + cell % 2 * 4 + i % 4] = texels[i];
        // Odd cells get a leading zero, as in range01 beside range2, so both ways of numbering
        // have to be found.
        bench.AddPlain((cell % 2 ? "range0" : "range") + std::to_string(cell), sheet.pictures.back());
        bench.AddResource("stored" + std::to_string(cell) + ".txb",
                          kit::WriteTexture({.pictures = {sheet.pictures.back()}}));
    }
    bench.AddPlain("plain", kit::ImageOf(8, 12, whole), "numx 2\nnumy 3");
    bench.AddResource("processed.txb", kit::WriteTexture(sheet));
    bench.AddResource("range.txi", "filerange 6");
    bench.AddResource("stored.txi", "filerange 6");

    for (const char* name : {"plain", "processed", "range", "stored"}) {
        const HeldTexture texture = bench.Build(name);
        for (int cell = 0; cell < 6; ++cell) {
            ZypTextureSetFrame(name, cell, TextureFrameMode::Wrap);
            EXPECT_EQ(bench.ReadLevel(texture), Counting(16, Red + cell * 16)) << name << cell;
        }
    }
}

TEST(DeviceTextures, AMissingOrSmallFrameOfARangeIsFilledWithZeros) {
    TextureBench bench;
    // The first frame sets the size of 2 by 1. Frame 1 has no file, and frame 2 fills only the
    // left texel.
    bench.AddResource("range.txi", "filerange 3");
    bench.AddPlain("range0", kit::PlainImage(2, 1, Red));
    bench.AddPlain("range2", kit::PlainImage(1, 1, Blue));
    const HeldTexture texture = bench.Build("range");
    texture->SetTIDIndex(1);
    EXPECT_EQ(bench.ReadLevel(texture), (Texels{0, 0}));
    texture->SetTIDIndex(2);
    EXPECT_EQ(bench.ReadLevel(texture), (Texels{Blue, 0}));
}

TEST(DeviceTextures, OneByteIsAnAlphaMapOrAHeightField) {
    TextureBench bench;
    for (const std::string settings : {"", "isbumpmap 2"}) {
        const std::string suffix = settings.empty() ? "alpha" : "bumps";
        bench.AddResource("plain" + suffix + ".tga", GreyTga(2, 2, {"\xFF\0\xFF\xFF", 4}));
        bench.AddResource("plain" + suffix + ".txi", settings + "\n");
        bench.AddResource("stored" + suffix + ".txb",
                          kit::WriteTexture({.pictures = {kit::ImageOf(2, 2, {Green, 0, Green, Green})},
                                             .format = Grey,
                                             .settings = settings}));
    }
    for (const std::string source : {"plain", "stored"}) {
        EXPECT_EQ(bench.ReadLevel(bench.Build(source + "alpha")), (Texels{White, 0, White, White})) << source;
        const HeldTexture bumps = bench.Build(source + "bumps");
        EXPECT_TRUE(bumps->IsBumpMap());
        // The height drops to zero at the neighbouring texel. Read as a direction, 0x80 is no
        // lean, 0x26 about -0.7 and 0xD9 about 0.7, a slope of 45 degrees.
        EXPECT_EQ(bench.ReadLevel(bumps).at(0), 0xFF8026D9) << source;
    }
}

TEST(DeviceTextures, TheSmallLevelsOfANormalMapAreFlat) {
    TextureBench bench;
    bench.AddPlain("normals", WithoutAlpha(kit::PlainImage(8, 8, 0xFF7FD9D9)), "isbumpmap 2");
    const HeldTexture texture = bench.Build("normals");
    EXPECT_EQ(bench.ReadLevel(texture).back(), 0xFF7FD9D9);
    // Level 2 is 2 by 2 texels. Red and green at 0x80 with full blue point straight out of the
    // surface, whatever the large level holds.
    EXPECT_EQ(bench.ReadLevel(texture, 2), Texels(4, 0x3F8080FF));
}

TEST(DeviceTextures, ACubeHasItsSixFaces) {
    TextureBench bench;
    for (const auto& [name, format] : {std::pair{"wide", ColourAlpha}, {"narrow", Colour}}) {
        kit::Texture cube{.format = format, .levels = 0, .layout = Layout::Cube};
        for (int face = 0; face < 6; ++face)
            cube.pictures.push_back(kit::ImageOf(4, 4, Counting(16, Red + face * 16)));
        bench.AddResource(std::string(name) + ".txb", kit::WriteTexture(cube));
        const HeldTexture texture = bench.Build(name);
        for (int face = 0; face < 6; ++face) {
            EXPECT_EQ(bench.ReadLevel(texture, 0, face), Counting(16, Red + face * 16)) << name << face;
            // Level 2 of a 4 by 4 face is a single texel. The numbers 0 to 15 have a mean of 7.5,
            // which becomes 8.
            EXPECT_EQ(bench.ReadLevel(texture, 2, face), Texels{Red + face * 16 + 8}) << name << face;
        }
    }
}

TEST(DeviceTextures, TheNormalizationCubePointsOutward) {
    TextureBench bench;
    const HeldTexture cube(ZypTextureGetNormalizationCubeMap());
    ZypTextureMakeCurrent();
    // The first texel of each face looks at a corner, where each component is 0.577 or its negative.
    const uint32_t corners[] = {0x7FC9C9C9, 0x7F35C935, 0x7F35C935, 0x7F3535C9, 0x7F35C9C9, 0x7FC9C935};
    // A component c is stored as 127.5 + 127.5 * c without its fraction, so 0.577 becomes 0xC9 and
    // -0.577 becomes 0x35.
    for (int face = 0; face < 6; ++face)
        EXPECT_EQ(bench.ReadLevel(cube, 0, face).at(0), corners[face]) << face;
    // With 64 texels a side none lies in the middle. Texel 32 is 1/63 past it, about 2 steps of
    // 127.5, which gives 0x81 and 0x7D.
    EXPECT_EQ(bench.ReadLevel(cube, 0, D3DCUBEMAP_FACE_POSITIVE_Z).at(32 * 64 + 32), 0x7F817DFEu);
}

TEST(DeviceTextures, AVolumeShowsItsFirstSliceAlsoAfterARefresh) {
    TextureBench bench;
    bench.AddResource(
        "smoke.txb", kit::WriteTexture({.pictures = {kit::PlainImage(2, 2, Red), kit::PlainImage(2, 2, Blue)},
                                        .layout = Layout::Volume}));
    const HeldTexture texture = bench.Build("smoke");
    EXPECT_EQ(bench.CountInLog("3D Texture Can't Be Created: smoke [2 levels]"), 1u);
    // The refresh builds the texture again, and the first slice must survive that too. The log is
    // counted before it.
    ZypTextureRefreshAll();
    EXPECT_EQ(bench.ReadLevel(texture), Texels(4, Red));
}

TEST(DeviceTextures, ADumpGoesAmongThePlayersFiles) {
    TextureBench bench;
    bench.AddResource("wall.txb",
                      kit::WriteTexture({.pictures = {kit::PlainImage(4, 4, Red)}, .format = Dxt1}));
    EXPECT_TRUE(D3DRender::SaveTextureToFile(bench.Build("wall").get()));
    // Deleting succeeds only if the file exists, so the call proves the dump was written and also
    // removes it.
    EXPECT_TRUE(DeleteFileA(PlayerFile("TexSave\\wall.dds").c_str()));
    EXPECT_FALSE(D3DRender::SaveTextureToFile(bench.Build("missing").get()));
    EXPECT_EQ(bench.CountInLog("No device texture for missing!"), 1u);
}
