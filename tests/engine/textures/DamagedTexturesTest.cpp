/*
 * Gives the texture loader cut, altered and absurd files, and checks that each ends as a usable
 * picture or as a refusal. Exercise is the common path: it builds a texture by name, binds it over
 * several frames so that a controller gets to run, and reports whether there is a picture. The
 * tests differ in where the files come from: a table of chosen faults, settings with extreme
 * numbers, and damaged copies of good files. Holder counts of zero at the end show that nothing
 * was left held.
 */
#include "engine/FrameGlobals.h"
#include "engine/support/TextureBench.h"

#include <gtest/gtest.h>

using enum kit::TextureFormat;

namespace {

// Must stay above GoodFiles, which is built from it while the program starts; globals of one
// source file are initialized in the order they are defined.
const kit::Image Small = kit::PlainImage(4, 4, 0xFF336699);

// Builds the texture, and lets it move if it can. True when it has a picture.
bool Exercise(const std::string& name) {
    // Six steps of 0.1 are enough for slow kinds too, as life moves only every fifth frame.
    DeltaT = 0.1f;
    const HeldTexture texture = TextureBench::Build(name);
    for (int frame = 0; frame < 6; ++frame) {
        ZypTextureUpdateCurrentFrame();
        D3DRender::ClearStage(0);
        texture->Bind();
    }
    // An invalid texture must leave nothing bound, and a valid one must really be bound.
    EXPECT_EQ(D3DRender::GetCurrentTID() == 0, texture->IsInvalid()) << name;
    return !texture->IsInvalid();
}

// Overwrites bytes in place and keeps the file's length. Values with a zero byte need an explicit
// size, or the view would end at the zero.
std::string With(const kit::Bytes& file, size_t place, std::string_view bytes) {
    return kit::ToText(file).replace(place, bytes.size(), bytes);
}

} // namespace

TEST(DamagedTextures, WhatIsRefusedIsLoggedOnceWithItsName) {
    TextureBench bench;
    const kit::Bytes plain = kit::WriteTga(Small), processed = kit::WriteTexture({.pictures = {Small}});
    const std::pair<std::string, std::string> files[] = {
        {"cut.tga", kit::ToText(plain).substr(0, 40)},
        {"huge.tga", With(plain, 12, "\xFF\xFF\xFF\xFF")},
        {"empty.tga", With(plain, 12, {"\0\0", 2})},
        {"sixteen.tga", With(plain, 16, "\x10")},
        {"header.txb", kit::ToText(processed).substr(0, 100)},
        {"size.txb", With(processed, 0, "\xFF\xFF\xFF\xFF")},
        {"wide.txb", With(processed, 8, {"\0\x10", 2})},
        {"odd.txb", With(processed, 8, "\3")},
        {"format.txb", With(processed, 12, "\x08")},
        {"faces.txb", kit::ToText(processed) + "cube 1"},
        {"cells.txb", kit::ToText(processed) + "numx 30000\nnumy 30000"},
        {"blank.txi", "proceduretype random\ndefaultwidth 32767\ndefaultheight 32767"},
    };
    for (const auto& [file, bytes] : files) {
        bench.AddResource(file, bytes);
        // The second build must fail as the first did, but without another line in the log.
        for (int time = 0; time < 2; ++time)
            EXPECT_FALSE(Exercise(file.substr(0, file.find('.')))) << file;
        EXPECT_EQ(bench.CountInLog(file + " is refused"), 1u) << file;
    }
    EXPECT_EQ(CZyphraInterface::GetHolderCount(), 0u);
}

TEST(DamagedTextures, WildNumbersInTheSettingsDoNoHarm) {
    TextureBench bench;
    const char* const keywords[] = {"numx",
                                    "numy",
                                    "filerange",
                                    "defaultwidth",
                                    "defaultheight",
                                    "mipmaplevels",
                                    "isbumpmap",
                                    "waterwidth",
                                    "waterheight",
                                    "vindelwidth",
                                    "vindelheight",
                                    "fps",
                                    "speed",
                                    "distortionamplitude",
                                    "channelscale",
                                    "channelscale3",
                                    "channeltranslate0",
                                    "forcecyclespeed"};
    std::vector<std::string> names;
    for (const std::string procedure :
         {"water", "wave", "vindel", "perlin", "life", "cycle", "random", "ringtexdistort"}) {
        for (const std::string keyword : keywords) {
            // Eight procedures, 18 keywords and six values make 864 files. The line with 1 after
            // the value feeds keywords that take a list, so channelscale 2 finds one entry too
            // few.
            for (const char* value : {"0", "-1", "2", "2147483647", "1e38", "nan"}) {
                names.push_back("wild" + std::to_string(names.size()));
                bench.data.Write("wild/" + names.back() + ".txi",
                                 "proceduretype " + procedure + "\ndefaultheight 3\ndistort " +
                                     (keyword.starts_with("dist") ? "1\n" : "0\n") + keyword + ' ' + value +
                                     "\n1\n");
            }
        }
    }
    bench.resources.AddResourceDirectory("HD0:wild");
    // More than 648 of the 864 must still give a picture, so refusing whatever looks odd would not
    // pass.
    EXPECT_GT(std::ranges::count_if(names, Exercise), std::ssize(names) * 3 / 4);
}

struct GoodFile {
    std::string stem;
    std::string extension;
    kit::Bytes bytes;

    // GoogleTest prints a parameter with this operator, so failures show the stem instead of a
    // dump of all bytes.
    friend std::ostream& operator<<(std::ostream& out, const GoodFile& file) { return out << file.stem; }
};

using DamagedCopies = testing::TestWithParam<GoodFile>;

TEST_P(DamagedCopies, GiveAPictureOrNone) {
    TextureBench bench;
    const auto& [stem, extension, bytes] = GetParam();
    const std::vector<std::string> names = bench.AddDamagedCopies(stem, extension, bytes);
    const auto usable = std::ranges::count_if(names, Exercise);
    // Both bounds are needed: a loader that refuses every copy fails the first, and one that
    // accepts every copy fails the second.
    EXPECT_GT(usable, 0);
    EXPECT_LT(usable, std::ssize(names));
    EXPECT_EQ(CZyphraInterface::GetHolderCount(), 0u);
}

const GoodFile GoodFiles[] = {
    {"plain", ".tga", kit::WriteTga(Small)},
    {"packed", ".tga", kit::WriteTga(Small, true)},
    {"sheet", ".txb",
     kit::WriteTexture({.pictures = {Small, Small}, .levels = 0, .across = 2, .settings = "isbumpmap 1"})},
    {"cube", ".txb",
     kit::WriteTexture({.pictures = std::vector(6, Small),
                        .format = Dxt5,
                        .levels = 0,
                        .layout = kit::Texture::Layout::Cube})},
    {"moving", ".txb",
     kit::WriteTexture({.pictures = {Small}, .format = Grey, .settings = "proceduretype wave\ndistort 1"})},
    {"text", ".txi",
     kit::ToBytes("proceduretype water\nwaterwidth 3\nwaterheight 3\nchannelscale 2\n1\n0.5\ndefaultwidth "
                  "4\nnumx 1\n")},
};
INSTANTIATE_TEST_SUITE_P(Textures, DamagedCopies, testing::ValuesIn(GoodFiles));
