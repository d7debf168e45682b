/*
 * Bakes fonts and typefaces and compares their measures with the faces they come from. The first
 * test reads the bytes of a baked font, the second opens a baked typeface again with kit::Typeface
 * beside its original, and the last looks for the line and reason of refusals. The faces are read
 * from fixed paths under /usr/share/fonts, so the tests need them installed there.
 */
#include "BakerBench.h"

#include "kit/fonts/Typeface.h"

#include <gtest/gtest.h>

namespace {

const std::string Face = "    face /usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf\n";

TEST(Fonts, GlyphsGetTheAdvanceOfTheirFace) {
    const kit::BakedFiles files =
        BakeTexts({{"a.fonts", "characters 0x20 0x7E\nfont Mono\n" + Face +
                                   "    size 20\n    tracking 2\n    height 27\n"}});
    const kit::Bytes& records = files.at("mono.inf");
    // The bytes are read as signed, so that one like 0xFF counts as -1 in the sum below.
    const auto at = [&](size_t offset) { return static_cast<int8_t>(records.at(offset)); };
    EXPECT_EQ(at(0), 27);
    // Every character of this face is 0.602 em wide.
    for (const size_t character : {' ', 'i', 'W'})
        EXPECT_EQ(at(8 * character + 5) + at(8 * character + 6) + at(8 * character + 7), 12 + 2) << character;
}

TEST(Fonts, ATypefaceGetsSmallerLettersOrOtherDigits) {
    const std::string original = "/usr/share/fonts/opentype/ebgaramond/EBGaramond12-Regular.otf";
    const TemporaryFolder folder;
    const auto bake = [&](const std::string& setting) {
        const auto files = BakeTexts({{"a.typeface", "face " + original + "\n" + setting + "\n"}});
        return kit::Typeface(folder.Write("a.otf", files.at("a.otf")));
    };
    const auto advance = [](const kit::Glyph& glyph) { return glyph.lead + glyph.width + glyph.trail; };
    kit::Typeface face(original);
    // Letters of half the size, drawn at 40, must advance as far as the original ones do at 20.
    EXPECT_EQ(advance(bake("letters 0.5").Draw('W', {.size = 40})), advance(face.Draw('W', {.size = 20})));
    const std::string none = ".none"; // No glyph is named so, which leaves the digits that the file gives.
    EXPECT_EQ(bake("figures .lnum").GlyphNumbers(none), face.GlyphNumbers(".lnum"));
    // Without this the line above could pass for nothing: it shows that the original's own digits
    // aren't the .lnum ones already.
    EXPECT_NE(face.GlyphNumbers(none), face.GlyphNumbers(".lnum"));
}

TEST(Fonts, WhatCannotBeDrawnIsRefusedWithItsLine) {
    // A character that can't be drawn is told at the line of its font, not at that of
    // "characters". A wrong file or setting is told at its own line.
    const std::pair<std::string, const char*> cases[] = {
        {"characters 0x4E00\nfont f\n" + Face, "a.fonts:2: no face has character 0x4E00"},
        {"characters 0x57\nfont f\n" + Face + "    size 60\n", "a.fonts:2: character 0x57: it doesn't fit"},
        {"font f\n    face /nowhere.ttf\n", "a.fonts:2: this machine has no file"},
        {"font f\n    slant 2\n", "a.fonts:2: a font has no 'slant'"},
    };
    for (const auto& [source, complaint] : cases) {
        const std::string answer = ComplaintAbout({{"a.fonts", source}});
        EXPECT_NE(answer.find(complaint), std::string::npos) << answer;
    }
}

} // namespace
