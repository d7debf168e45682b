/*
 * Loads the sample's fonts through the engine's text code and judges them by the glyphs it finds
 * and by the pixels it draws. Each test builds a bench that links the fonts into its data folder
 * and fixes the screen size and font scale, so this has to happen before a font is loaded. From
 * there one test asks the font cache for single letters, while the others draw strings into a
 * frame and measure the picture or the height of the page.
 */
#include "engine/support/GuiBench.h"
#include "engine/text/CZypFont.h"
#include "sample/SampleFolders.h"

#include <gtest/gtest.h>

#include <set>

namespace {

constexpr const char* FontNames[] = {"fnt_console", "fnt_small", "fnt_title"};

// The sample's fonts on a screen of 1280 x 720, with the scales that the game chooses for it.
class SampleFontBench : public GuiBench {
public:
    SampleFontBench()
        : GuiBench(1280, 720) {
        // The base class has to be built first, as it provides the data folder. Creating the link
        // throws if something of that name is already there.
        std::filesystem::create_symlink(SampleFiles() / "fonts", data / "fonts");
        SetScreenSize(1280, 720);
        g_fFontScale = 0.75f;
    }
};

TEST(SampleFonts, HaveTheLettersOfAllThreeLanguages) {
    SampleFontBench bench;
    CCacheFontManager& fonts = CZypFont::m_cCacheFontManager;
    const std::wstring letters = L"azAZ09 äöüÄÖÜß„“àâçéèêëîïôùûÿœæÀÇÉÈŒ«»’…–·∞";
    for (const char* name : FontNames) {
        const int slot = fonts.LoadFont(name);
        const CMetaFont* font = fonts.GetMetaFont(slot);
        ASSERT_NE(font, nullptr) << name;
        // The letters are loaded before they are asked for. Each one, the space included, must
        // move the pen forward. A failure prints the letter's number, since a narrow stream can't
        // print a wide character.
        fonts.GetFontCache(slot)->LoadChars(letters.c_str(), font);
        for (const wchar_t letter : letters)
            EXPECT_GT(fonts.GetFontCache(slot)->GetChar(font->PairOf(letter))->Advance(), 0)
                << name << ' ' << +letter;
    }
}

// A glyph that is scaled, or lies between pixels, looks different at each place along a line.
TEST(SampleFonts, RunningTextFallsOnWholePixels) {
    SampleFontBench bench;
    for (const char* name : {"fnt_console", "fnt_small"}) {
        // The same letter 60 times over: on whole pixels each one gives the same few shades, so
        // the row read below holds few different ones.
        const auto string = MakeString(std::string(60, 'n'), name, 640);
        const Picture picture = bench.GuiFrame([&] { string->Draw(); });
        std::set<int> levels;
        // One row of pixels across the letters is enough. Dividing by 4 joins shades that are
        // nearly the same and leaves levels from 0 to 63.
        for (int x = 0; x < picture.width; x++)
            levels.insert(picture.At(x, 14).r / 4);
        EXPECT_LT(levels.size(), 10u) << name;
        // The brightest red must be at least 244. That also shows that the row met the letters, as
        // an empty row would have few levels too.
        EXPECT_GT(*levels.rbegin(), 60) << name;
    }
}

TEST(SampleFonts, APageOfWrappedTextFitsItsFrame) {
    constexpr Vector Amber{1, 0.74f, 0.36f}, Parchment{0.92f, 0.89f, 0.8f};
    constexpr int Width = 400, Height = 320;
    const struct {
        const char* font;
        const char* text;
    } blocks[] = {
        {"fnt_title", "The Last Lamp of Brelvandor"},
        {"fnt_console",
         "Brelvandor is a city of stairs and lamps above a drowned valley. Every night the sea climbs "
         "its steps, and its lamplighters hold the water back. “Tonight, one lamp is left…”"},
        {"fnt_console",
         "Über die Stufen steigt das Meer. „Gieß Öl nach“, flüstert die Wächterin – größer wird die "
         "Flamme nicht."},
        {"fnt_console",
         "« Écoute, ma sœur : la marée connaît déjà l’escalier. » À l’aube, où ça brûle, l’eau recule."},
        {"fnt_small",
         "Lamp oil · 1,250 marks · in stock: ∞ · Hold [Shift] to focus; press Q or E to change your style "
         "(75% of the quay’s lamps were lit)."},
    };
    SampleFontBench bench;
    // Drawing moves this down the page and nothing sets it back, so the frame has to be drawn once
    // for it to end as the height of the page.
    int top = 0;
    const auto draw = [&] {
        ZypGUISetupViewport(120, 80, Width, Height, {0.04f, 0.07f, 0.08f}, false, 1);
        for (const auto& [font, text] : blocks) {
            const auto string = MakeString(text, font, Width - 32);
            // The gap of 14 goes above each block. The margin of 16 on the left has its match on
            // the right, because the strings are 32 narrower than the page.
            string->SetPositionBoundingRect(16, top += 14);
            // The names refer to the entry itself and not to a copy, so the address tells whether
            // this is the first block, the title.
            string->SetColor(&text == &blocks[0].text ? Amber : Parchment);
            string->Draw();
            top += string->GetIdealPixelHeight(CZypGUIString::OwnWidth);
        }
        ZypGUICloseViewport();
    };
    SavePng(bench.GuiFrame(draw, {22, 40, 46}), PicturesFolder() / "fonts.png");
    // The lower bound catches text that takes up no height, and the upper one text that runs out
    // of the frame.
    EXPECT_GT(top, Height / 2);
    EXPECT_LT(top, Height);
}

} // namespace
