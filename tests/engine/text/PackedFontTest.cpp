/*
 * Loads packed fonts from loose files, descriptions, overrides and archives, and checks the glyphs
 * that reach the screen. CZypFont keeps eight slots, each with a CMetaFont for the character data
 * and a CFontCache for the glyph cells. Glyphs that are not cached are read through a queue: a
 * draw asks for them, ProcessRequests moves the reads on and ZypFinishGuiStringAsynchReads
 * completes them. Other tests leave out, cut or damage files, or delete the fonts during a read.
 */
#include "Blocks.h"

#include "engine/Hooks.h"
#include "engine/text/CZypFont.h"
#include "engine/text/FCString.h"
#include "engine/text/packed/CResourceLoader.h"
#include "kit/formats/Archive.h"
#include "platform/files/ArchiveFileSystem.h"
#include "platform/text/Encodings.h"

namespace {

constexpr wchar_t FirstIdeograph = 0x4E00;

CCacheFontManager& Fonts() {
    return CZypFont::m_cCacheFontManager;
}

std::wstring Ideographs(int count) {
    std::wstring text;
    for (int i = 0; i < count; i++)
        text += static_cast<wchar_t>(FirstIdeograph + i);
    return text;
}

// Draws a line directly from the cache of a slot, with its pen at 2, 1. The picture stays empty
// while a glyph of the text is still to be read.
Picture DrawLine(GuiBench& bench, int slot, const std::wstring& text) {
    return bench.Frame([&] {
        DisplayPackedFontTextIfReady(bench.Device(), Fonts().GetFontCache(slot), Fonts().GetMetaFont(slot),
                                     text.c_str(), 0xFFFFFFFF, 2, 1, 1, 1);
    });
}

// Everything that the GUI asks of a font.
Picture UseFont(GuiBench& bench, const char* font) {
    const auto string = MakeString("AB", font, 60);
    string->GetIdealPixelHeight(string->GetIdealPixelWidth(1));
    return bench.GuiFrame([&] { string->Draw(); });
}

// Reads a font without the eight slots and through a cache small enough to make anew for each
// damaged file. A description that gives no font skips the loading, but the collection is closed
// in either case.
void ReadThroughSmallCache(GuiBench& bench, const char* description) {
    const Held<CFontCache> cache(CFontCache::CreateInstance(64, 32, 2, bench.Device(), 32, 32));
    CResourceLoader::ResourceQueueInit();
    MetaFontCollection::Init(description, 0);
    if (const CMetaFont* font = MetaFontCollection::GetMetaFont(0)) {
        cache->LoadChars(L"AB", font);
        EXPECT_EQ(cache->PreloadChars(L"AB", font), 0);
    }
    MetaFontCollection::Close();
}

TEST(PackedFontPictures, ALineAppearsWholeOrNotAtAll) {
    GuiBench bench(48, 12);
    bench.AddFont("blocks");
    const int slot = Fonts().LoadFont("blocks");
    EXPECT_TRUE(Shows(DrawLine(bench, slot, L"AB"), {{2, 1, "AB"}}));

    // Only the letters have loaded with the font, and the font lacks the last character.
    const std::wstring text = L"A\nB~\U0001F3EE";
    EXPECT_TRUE(Shows(DrawLine(bench, slot, text), {}));
    CResourceLoader::ProcessRequests();
    // One round of requests does not complete the read of the tilde, and the letters that are
    // ready have to wait for it.
    EXPECT_TRUE(Shows(DrawLine(bench, slot, text), {}));
    ZypFinishGuiStringAsynchReads();
    EXPECT_TRUE(Shows(DrawLine(bench, slot, text), {{2, 1, "AB~"}}));
    // From 2 on, six letters of 8 pixels reach the right edge of the 48. The other 294 fall
    // outside.
    EXPECT_TRUE(Shows(DrawLine(bench, slot, std::wstring(300, L'B')), {{2, 1, "BBBBBB"}}));
}

TEST(PackedFontPictures, GlyphsAreSmoothed) {
    GuiBench bench(12, 8);
    kit::PackedFont font;
    font.glyphs['A'] = {.width = 5};
    // Level 3 stands for 255 and level 2 for 170. With the pen at 2, 1, pixel 1, 1 of the glyph
    // lands at 3, 2 of the picture.
    font.glyphs['A'].At(1, 1) = 3;
    font.glyphs['A'].At(2, 1) = 2;
    bench.AddFont("dots", font);
    const Picture picture = DrawLine(bench, Fonts().LoadFont("dots"), L"A");
    // 255 * (s / 255) ^ 1.6 for s = (4 * 255 + 170) / 6 and (4 * 170 + 255) / 6. Beside them 14 is dimmed
    // by 56.
    EXPECT_NEAR(picture.At(3, 2).r, 170, 1);
    EXPECT_NEAR(picture.At(4, 2).r, 114, 1);
    EXPECT_NEAR(picture.At(3, 1).r, 14 * 56 / 255, 1);
}

TEST(PackedFontPictures, TheLeastRecentlyUsedGlyphGivesUpItsCell) {
    GuiBench bench(24, 12);
    kit::PackedFont font = BlockFont();
    // The first 1024 ideographs look like an A and the others like a B, so a picture shows which
    // group a glyph comes from.
    for (const wchar_t character : Ideographs(1100))
        font.glyphs[character] = BlockGlyph(character < FirstIdeograph + 1024 ? 8 : 4);
    bench.AddFont("many", font);
    const int slot = Fonts().LoadFont("many");
    CFontCache& cache = *Fonts().GetFontCache(slot);
    const CMetaFont& metaFont = *Fonts().GetMetaFont(slot);
    const auto cached = [&](int i) { return cache.FindChar(metaFont.PairOf(FirstIdeograph + i)) != nullptr; };

    cache.LoadChars(Ideographs(1024).c_str(), &metaFont);
    // The cache is full now. This use makes the oldest glyph the newest, so the next 1100 - 1024 =
    // 76 glyphs take the cells of numbers 1 to 76, and 77 is the first to stay.
    cache.GetChar(metaFont.PairOf(FirstIdeograph));
    cache.LoadChars(Ideographs(1100).substr(1024).c_str(), &metaFont);
    EXPECT_TRUE(cached(0));
    EXPECT_FALSE(cached(1));
    EXPECT_FALSE(cached(76));
    EXPECT_TRUE(cached(77));
    EXPECT_TRUE(Shows(DrawLine(bench, slot, {FirstIdeograph, FirstIdeograph + 1099}), {{2, 1, "AB"}}));

    // A text with more glyphs than there are cells gets as far as it can.
    cache.ClearCache();
    std::string text;
    PLX::StrCopy(text, Ideographs(1100).c_str(), PLX::WideToUtf8);
    // A box of 20 holds one letter a line, as two would need 2 * 8 + 7 = 23. The picture of 12
    // rows shows the first line and the top of the second.
    const auto string = MakeString(text, "many", 20);
    EXPECT_TRUE(Shows(bench.GuiFrame([&] { string->Draw(); }), {{0, 0, "A"}, {0, 10, "A"}}));
}

TEST(PackedFontPictures, ADescriptionJoinsTwoFontsAndOverridesComeFirst) {
    GuiBench bench(32, 16);
    bench.AddFont("west");
    // This ideograph has eight rows, like an A, and the override below gives it four, like a B.
    // The B in the picture thus proves that the override was read.
    bench.AddFont("east", {.glyphs = {{FirstIdeograph, BlockGlyph(8)}}});
    for (const auto& [name, bytes] :
         kit::WritePackedFont("east", {.glyphs = {{FirstIdeograph, BlockGlyph(4)}}, .height = 12}))
        bench.AddFile("localized/fr/fonts/" + name, bytes);
    g_engineHooks.overridePath = [](int index) { return index == 0 ? "localized\\fr" : nullptr; };
    // The paths differ from the files in case, drive and slashes, and the fonts are found all the
    // same.
    bench.AddFile("fonts/both.ini",
                  "; A comment\r\n[font]\r\n a=D:\\Fonts\\West.inf\r\nb=d:\\fonts\\west.bits\r\n"
                  "c=d:\\fonts\\east.inf\r\nd=d:\\fonts\\east.bits\r\ne=3\r\n");
    const auto string = MakeString("A一", "both", 60);
    EXPECT_TRUE(Shows(bench.GuiFrame([&] { string->Draw(); }), {{0, 0, "A"}, {8, 3, "B"}}));
    EXPECT_EQ(string->GetFontPixelHeight(), 12);
}

TEST(PackedFontPictures, FontsAreReadFromAnArchive) {
    GuiBench bench(32, 12);
    for (const bool compress : {true, false}) {
        // Each round has a font name of its own, so the second cannot be served by the font that
        // the first has loaded.
        const std::string font = compress ? "Packed" : "Stored";
        std::vector<kit::ArchivedFile> files;
        for (const auto& [name, bytes] : kit::WritePackedFont(font, BlockFont()))
            files.push_back({"fonts/" + name, bytes, compress});
        const std::string archive = bench.data.Write(font + ".obb", kit::WriteArchive(files, 4096));
        PLX::FsApi::Obb::initVfsWithFiles(&archive, 1);

        // The tilde is read on demand, and the record of the ideograph lies beyond the end of its file.
        const auto string = MakeString("AB~一", font.c_str(), 60);
        EXPECT_TRUE(Shows(bench.GuiFrame([&] { string->Draw(); }), {{0, 0, "AB~"}})) << font;
    }
}

// Names are compared without regard to case. A font without files takes a slot too, so eight names
// fill the table and a ninth gets -1, although its files exist. Text in a font without a slot
// draws nothing.
TEST(PackedFont, NamesShareTheEightSlots) {
    GuiBench bench;
    EXPECT_EQ(Fonts().LoadFont("a_name_of_more_than_fifteen"), 0);
    EXPECT_EQ(Fonts().LoadFont("A_NAME_OF_MORE_THAN_FIFTEEN"), 0);
    for (int slot = 1; slot < 8; slot++)
        EXPECT_EQ(Fonts().LoadFont(std::to_string(slot).c_str()), slot);
    bench.AddFont("ninth");
    EXPECT_EQ(Fonts().LoadFont("ninth"), -1);
    EXPECT_TRUE(Shows(UseFont(bench, "ninth"), {}));
    EXPECT_TRUE(Shows(UseFont(bench, nullptr), {}));
}

TEST(PackedFont, AMissingOrCutFileIsLoggedOnceAndHarmsNoOtherFont) {
    GuiBench bench(24, 12);
    bench.AddFont("good");
    int count = 0;
    for (const std::string ending : {".ini", ".inf", ".bits"}) {
        for (const bool missing : {true, false}) {
            const std::string name = "bad" + std::to_string(count++), file = name + ending;
            SCOPED_TRACE(file);
            // Each of the six rounds needs a slot for the bad font and one for the good. Without
            // this the eight slots would run out in the fifth.
            ZypDeleteAllFonts();
            bench.AddFont(name);
            if (missing)
                std::filesystem::remove(bench.data / ("fonts/" + file));
            else
                std::filesystem::resize_file(bench.data / ("fonts/" + file), 40);

            // The font is used twice, but its refusal may appear in the log only once.
            for (int use = 0; use < 2; use++)
                EXPECT_TRUE(Shows(UseFont(bench, name.c_str()), {}));
            EXPECT_EQ(bench.CountInLog(file + " is refused"), 1u);
            EXPECT_TRUE(Shows(UseFont(bench, "good"), {{0, 0, "AB"}}));
        }
    }
}

TEST(PackedFont, DamagedFilesNeitherCrashNorHang) {
    GuiBench bench(16, 16);
    const kit::PackedFont font{.glyphs = {{'A', BlockGlyph(8)}, {'B', BlockGlyph(4)}}};
    int copies = 0;
    for (const auto& [file, bytes] : kit::WritePackedFont("frail", font)) {
        // Writing the whole font again restores the file damaged in the round before, so just one
        // file is bad at a time.
        bench.AddFont("frail", font);
        ForEachDamagedCopy(bytes, [&, &file = file](std::span<const std::byte> copy) {
            bench.AddFile("fonts/" + file, copy);
            ReadThroughSmallCache(bench, "fonts\\frail.ini");
            // The game's own cache is too large to make anew for each of the thousands of copies.
            if (copies++ % 61 == 0) {
                UseFont(bench, "frail");
                ZypDeleteAllFonts();
            }
            // A failed read has to be counted as finished too, or whoever waits for the count to
            // reach 0 would wait forever.
            ASSERT_EQ(CFontCache::m_iOutstandingResourceRequests, 0);
        });
    }
}

TEST(PackedFont, FontsCanGoWhileGlyphsAreBeingRead) {
    GuiBench bench;
    bench.AddFont("blocks");
    const auto string = MakeString("AB", "blocks", 60);
    // MakeString has put the font into slot 0. These characters are asked for without waiting, so
    // that reads are still under way when the fonts are deleted.
    Fonts().GetFontCache(0)->PreloadChars((L"[]{}" + Ideographs(50)).c_str(), Fonts().GetMetaFont(0));
    CResourceLoader::ProcessRequests();
    EXPECT_EQ(CFontCache::m_iOutstandingResourceRequests, 20);
    ZypDeleteAllFonts();
    // Deleting the fonts has to settle the 20 open reads as well, as their cache goes with the
    // fonts. The string outlives its font and then draws nothing.
    EXPECT_EQ(CFontCache::m_iOutstandingResourceRequests, 0);
    EXPECT_TRUE(Shows(bench.GuiFrame([&] { string->Draw(); }), {}));
}

} // namespace
