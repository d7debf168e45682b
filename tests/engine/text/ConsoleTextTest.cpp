/*
 * Prints and posts text on the console grid and compares each frame with the block letters
 * expected there. ZypPrintString draws at once, while ZypPostString puts an entry into the global
 * list `posts`, which ZypRenderStrings draws in each frame until the entry expires.
 */
#include "Blocks.h"

#include "engine/backend/RenderSystem.h"
#include "engine/text/ConsoleText.h"

namespace {

// The grid has 30 columns and 8 rows.
class ConsoleBench : public GuiBench {
public:
    ConsoleBench()
        : GuiBench(300, 112) {
        AddFont("fnt_console");
    }
};

TEST(ConsolePictures, LinesAreHeldOnTheGrid) {
    ConsoleBench bench;
    g_bEnableZypPostString = 1;
    // A cell is 10 by 14 pixels, so column 2, row 3 is 20, 42. Negative places count from the far
    // edge, and all are held so that both letters fit: column 29 becomes 28, and -99 becomes 0.
    const struct {
        int column, row, x, y;
    } cases[] = {{2, 3, 20, 42}, {-1, -1, 280, 98}, {-2, -8, 270, 0}, {29, 8, 280, 98}, {-99, -9, 0, 0}};
    for (const auto& test : cases)
        EXPECT_TRUE(Shows(bench.Frame([&] { ZypPrintString("AB", test.column, test.row); }),
                          {{test.x, test.y, "AB"}}))
            << test.column << ", " << test.row;
}

TEST(ConsolePictures, OnlyFrameRateAndMouseAreShownAndOnlyOnRequest) {
    ConsoleBench bench;
    ZypPostString("FPS", 0, 0, 0);
    ZypPostString("fps", 0, 1, 0);
    ZypPostString("Mouse", 0, 2, 0);
    EXPECT_TRUE(Shows(bench.Frame(ZypRenderStrings), {}));

    RenderSystem::r_settings.m_bShowFPS = true;
    const auto states = Dx9State::RenderStates;
    const Runs shown = {{0, 0, "FPS"}, {0, 28, "Mouse"}};
    EXPECT_TRUE(Shows(bench.Frame(ZypRenderStrings), shown));
    EXPECT_EQ(Dx9State::RenderStates, states);
    ZypTextureRefreshAll();
    EXPECT_TRUE(Shows(bench.Frame(ZypRenderStrings), shown));
}

TEST(ConsolePictures, APostFadesAndExpires) {
    ConsoleBench bench;
    g_bEnableZypPostString = 1;
    EXPECT_EQ(SetConsoleFontColor("1 0 0 1 0 0 1"), 7);
    ZypPostString("A", 0, 0, 2);
    DeltaT = 1;
    // At ages 0, 1 and 2 the colour is all, half and none of the start colour. Black letters in
    // the fourth frame stand for an empty picture.
    for (const Color color : {Color{255, 0, 0}, {128, 0, 128}, {0, 0, 255}, {0, 0, 0}})
        EXPECT_TRUE(Shows(bench.Frame(ZypRenderStrings), {{0, 0, "A"}}, color));
    EXPECT_EQ(posts.count, 0);

    SetConsoleFontColor("0.5 0.5");
    EXPECT_EQ(ZypPostString("A", 0, 0, 2)->m_endColor, (ConsoleColor{0.5f, 0.5f, 1, 1}));
}

TEST(Console, APostReplacesThoseThatItTouches) {
    // "old" fills columns 0 to 2. A post at column 3 borders on it and replaces it, but column 4
    // leaves a gap, so both stay.
    const struct {
        int oldColumn, column, row, left;
    } cases[] = {{0, 3, 3, 1}, {0, 4, 3, 2}, {0, 3, 4, 2}, {5, 4, 3, 1}, {-1, 0, 3, 1}};
    for (const auto& [oldColumn, column, row, left] : cases) {
        ZypPostString("old", oldColumn, 3, 1);
        ZypPostString("n", column, row, 1);
        EXPECT_EQ(posts.count, left) << oldColumn << ", " << column << ", " << row;
        ZypStringsFree();
    }
}

} // namespace
