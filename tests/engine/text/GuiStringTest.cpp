#include "Blocks.h"

namespace {

TEST(GuiStringPictures, TextBreaksIntoLinesAndIsAligned) {
    using namespace TextAlignment;
    GuiBench bench(96, 48);
    bench.AddFont("blocks");
    // The box is 60 by 40. Aligned right, five letters start at 60 - 40 = 20, but the second line
    // starts at 60 - 48 = 12, since its width counts the space too. Two letters in the middle
    // start at (60 - 16) / 2 = 22 and (40 - 10) / 2 = 15.
    const struct {
        const char* name;
        const char* text;
        uint8_t alignment;
        int lines;
        Runs expected;
    } cases[] = {
        {"one line", "AB", TopLeft, 1, {{0, 0, "AB"}}},
        {"two words", "AAAAA BBBBB", TopLeft, 2, {{0, 0, "AAAAA"}, {0, 10, "BBBBB"}}},
        {"the second line carries the space",
         "AAAAA BBBBB",
         Top | Right,
         2,
         {{20, 0, "AAAAA"}, {12, 10, "BBBBB"}}},
        {"a long word", "AAAAAABBBBBBA", TopLeft, 3, {{0, 0, "AAAAAA"}, {0, 10, "BBBBBB"}, {0, 20, "A"}}},
        {"a newline at the end", "A\n", TopLeft, 1, {{0, 0, "A"}}},
        {"an empty line", "A\n\nB", TopLeft, 3, {{0, 0, "A"}, {0, 20, "B"}}},
        {"a newline at the start", "\nB", TopLeft, 2, {{0, 10, "B"}}},
        {"in the middle", "AB", Middle | Centre, 1, {{22, 15, "AB"}}},
        {"at the bottom", "AB", Bottom | Left, 1, {{0, 30, "AB"}}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        const auto string = MakeString(test.text, "blocks", 60, 40);
        string->SetAlignment(test.alignment);
        EXPECT_TRUE(Shows(bench.GuiFrame([&] { string->Draw(); }), test.expected));
        EXPECT_EQ(string->GetNumLines(), test.lines);
    }
}

TEST(GuiStringPictures, TheViewportPlacesClipsAndFadesText) {
    GuiBench bench(48, 32);
    bench.AddFont("blocks");
    const auto string = MakeString("ABAB\nAAAA", "blocks", 100);
    string->SetPositionBoundingRect(-8, 1);
    string->SetColor({1, 0, 0});
    const Picture picture = bench.GuiFrame([&] {
        // The text starts at 10 - 8 = 2, so the viewport, which spans 10 to 26, shows only the
        // second and third letters. The second line would start at 16, below the lower edge at 15.
        // Both opacities together leave 255 * 0.5 * 0.5, about 64, of the red.
        ZypGUISetupViewport(10, 5, 16, 10, NoGuiColor, false, 0.5f);
        string->Draw(0.5f);
        ZypGUICloseViewport();
        // Images go on as before.
        ZypGUISetupViewport(41, 20, 6, 8, {0.25f, 0, 0}, false, 1);
        ZypGUICloseViewport();
    });
    EXPECT_TRUE(Shows(picture, {{10, 6, "BA"}, {40, 20, "A"}}, {64, 0, 0}));
}

TEST(GuiStringPictures, LettersKeepTheirShapeOnAWideScreen) {
    GuiBench bench(64, 16);
    bench.AddFont("blocks");
    g_ScrXScale = 2;
    const auto string = MakeString("AB", "blocks", 30);
    string->SetAlignmentHorizontal(TextAlignment::Right);
    // The box of 30 becomes 60 pixels wide, while the letters stay 8 wide: 60 - 16 = 44.
    EXPECT_TRUE(Shows(bench.GuiFrame([&] { string->Draw(); }), {{44, 0, "AB"}}));
}

TEST(GuiString, IdealSizesLeaveTheLinesAlone) {
    GuiBench bench;
    bench.AddFont("blocks");
    // Twelve letters need 12 * 8 + 7 = 103. A limit of 0 lines gives the same as 1, and a single
    // letter still gets a width of 30.
    const struct {
        const char* text;
        int maxLines, expected;
    } widths[] = {
        {"AAAAAAAAAAAA", 1, 103},
        {"AAAAAAAAAAAA", 0, 103},
        {"A", 1, 30},
        // The second line begins with the newline, which counts half the font's height.
        {"hello\nworld", 1, 5 + 40 + 7},
    };
    for (const auto& [text, maxLines, expected] : widths)
        EXPECT_EQ(MakeString(text, "blocks", 60)->GetIdealPixelWidth(maxLines), expected) << text;

    const auto string = MakeString("AAA AAA AAA", "blocks", 200);
    string->WrapStrings(CZypGUIString::OwnWidth);
    EXPECT_EQ(string->GetIdealPixelHeight(40), 30);
    EXPECT_EQ(string->GetIdealPixelHeight(string->GetIdealPixelWidth(2)), 20);
    // The heights asked for above were worked out for narrower widths, yet the string still has
    // its one line.
    EXPECT_EQ(string->GetIdealPixelHeight(CZypGUIString::OwnWidth), 10);
    // A string whose box has no width has no height either.
    EXPECT_EQ(MakeString("not placed", "blocks", 0)->GetIdealPixelHeight(40), 0);
}

TEST(GuiString, ChangesDropTheLinesAlsoUnderAModalScreen) {
    GuiBench bench;
    bench.AddFont("blocks");
    g_fullScreenModal = true;
    const auto string = MakeString("AAAAA", "blocks", 60);
    const auto lines = [&] {
        string->WrapStrings(CZypGUIString::OwnWidth);
        return string->GetNumLines();
    };
    EXPECT_EQ(lines(), 1);
    string->SetString("AAAAA ÄÄÄ AAAAA");
    // The size counts the 15 characters and one more for the end, with each umlaut as one
    // character. A size of 8 therefore leaves seven characters, "AAAAA Ä", which fill two lines.
    EXPECT_EQ(string->GetStringSize(), 16);
    EXPECT_EQ(lines(), 3);
    EXPECT_EQ(string->SetStringSize(8), 8);
    EXPECT_EQ(lines(), 2);
}

TEST(GuiString, IdeographsBreakAnywhere) {
    GuiBench bench;
    kit::PackedFont font = BlockFont();
    font.glyphs[U'水'] = BlockGlyph(8);
    bench.AddFont("blocks", font);
    // As one word these would fill two lines, but the Latin letters stay together.
    EXPECT_EQ(MakeString("水水水AAAAAA水水水", "blocks", 60)->GetIdealPixelHeight(60), 30);
}

} // namespace
