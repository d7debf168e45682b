#include "Blocks.h"

#include "engine/objects/CHitInfo.h"
#include "engine/support/TestModels.h"
#include "engine/text/objects/StringGob.h"

namespace {

// Its box holds six characters across and two lines down.
class TextObjectBench : public GuiBench {
public:
    TextObjectBench()
        : GuiBench(128, 48) {
        AddFont("blocks");
        text.SetFont("blocks");
        text.SetMaxWidth(100);
        text.SetMaxHeight(25);
    }

    // Closes each line with a bar, so a wrap can be told from a line break that is kept in the
    // text.
    std::string Lines() const {
        std::string all;
        for (int line = 0; line < text.GetTextLineCount(); line++)
            all += text.GetTextLine(line) + std::string("|");
        return all;
    }
    std::pair<int, int> Caret() const { return {text.GetCaretLinePos(), text.GetCaretColumnPos()}; }
    std::array<int, 3> Window() const {
        const auto [first, visible, fitting] = *text.GetDisplayInfo();
        return {first, visible, fitting};
    }

    StringGob text{-1};
};

TEST(TextObject, LinesWrapAndFlowBackWhileTheyAreEdited) {
    TextObjectBench bench;
    bench.text.SetText("abcdef \nghijklmn");
    EXPECT_EQ(bench.Lines(), "abcdef \n|ghijkl|mn|");

    bench.text.SetText("abcdefghij");
    bench.text.SetCaretColumnPos(5);
    EXPECT_EQ(bench.text.InsertTextAtCaret("123"), 1);
    EXPECT_EQ(bench.Lines(), "abcde1|23fghi|j|");
    EXPECT_EQ(bench.Caret(), std::pair(1, 2));

    EXPECT_EQ(bench.text.DeleteTextAtCaret(3), 1);
    EXPECT_EQ(bench.Lines(), "abcde1|23ij|");
    // A step back from column 2 lands on the last column of the line above. On the first line
    // there is nowhere to go, and the answer is 0.
    EXPECT_EQ(bench.text.SetCaretColumnPos(-1), 1);
    EXPECT_EQ(bench.Caret(), std::pair(0, 5));
    EXPECT_EQ(bench.text.SetCaretColumnPos(-1), 0);

    // The second line holds four characters, so the caret can stand no further right than column
    // 4.
    bench.text.SetCaretLinePos(1);
    EXPECT_EQ(bench.Caret(), std::pair(1, 4));
    EXPECT_EQ(bench.text.SetCaretLinePos(2), 0);
    bench.text.SetText("ab");
    EXPECT_EQ(bench.Caret(), std::pair(0, 2));

    StringGob oneLine(1);
    oneLine.SetMaxWidth(100);
    oneLine.InsertTextAtCaret("abcd");
    oneLine.InsertTextAtCaret("efgh");
    EXPECT_STREQ(oneLine.GetTextLine(0), "abcdef");
}

TEST(TextObject, TheWindowScrollsByLinesAndByPixels) {
    TextObjectBench bench;
    bench.text.SetLine(4, "last");
    bench.text.RefreshDisplay();
    EXPECT_EQ(bench.Window(), (std::array{0, 2, 2}));
    bench.text.SetCaretLinePos(3);
    EXPECT_EQ(bench.Window()[0], 2);

    bench.text.ScrollToLine(4);
    bench.text.RefreshDisplay();
    EXPECT_EQ(bench.Window(), (std::array{4, 1, 2}));
    bench.text.ScrollToLine(1);
    EXPECT_EQ(bench.Window(), (std::array{1, 2, 2}));

    // Lines are 1,000 pixels high. Half of the first and the whole of two more fill the box.
    bench.text.ScrollToPixel(1400);
    EXPECT_EQ(bench.Window(), (std::array{1, 3, 3}));
    bench.text.ScrollToPixel(9000);
    EXPECT_EQ(bench.Window()[0], 4);
}

TEST(TextObject, PointsInTheWorldFindTheBoxTheCaretAndAttachedModels) {
    TextObjectBench bench;
    bench.Add(BoxModel("box"));
    std::unique_ptr<CZypObject> box(NewCZypObject("box", "box", nullptr, nullptr, nullptr));
    bench.text.SetText("abcdefghij");
    bench.text.SetPosition({200, 0, 0});
    bench.text.AttachModel(box.get(), 1);

    EXPECT_EQ(bench.text.MoveCaretTo({230, -15, 0}), 1);
    EXPECT_EQ(bench.Caret(), std::pair(1, 2));
    // There is no third line, so the answer is 0, yet the caret still moves to the end of the
    // text.
    EXPECT_EQ(bench.text.MoveCaretTo({200, -24, 0}), 0);
    EXPECT_EQ(bench.Caret(), std::pair(1, 4));

    Vector hit;
    const auto strike = [&](float x, float y) {
        CHitInfo query;
        return bench.text.HitCheck({x, y, 5}, {x, y, -5}, &hit, &query);
    };
    EXPECT_EQ(strike(199, -5), nullptr);
    EXPECT_EQ(strike(250, -5), static_cast<CZypObject*>(&bench.text));
    EXPECT_EQ(hit, (Vector{250, -5, 0}));
    EXPECT_EQ(strike(200.5f, -10.2f), box.get());
    // The test owns the model, not the text. Once it is deleted, the same ray must reach the text
    // again.
    box.reset();
    EXPECT_EQ(strike(200.5f, -10.2f), static_cast<CZypObject*>(&bench.text));
}

TEST(TextObject, FontsAreSharedAndCounted) {
    TextObjectBench bench;
    StringGob other(1);
    EXPECT_EQ(other.SetFontPassword("blocks", '*'), 1);
    EXPECT_EQ(other.SetFontPassword("blocks", '*'), 1);
    EXPECT_EQ(bench.text.SuggestDeleteCurrentFont(), 1);
    EXPECT_EQ(other.GetCurrentFontIndex(), 0);
    EXPECT_EQ(bench.text.SetFont("blocks"), 0);
    EXPECT_EQ(other.SuggestDeleteCurrentFont(), 0);
    ZypDeleteAllFonts();
    EXPECT_STREQ(bench.text.GetFontName(), "");
}

TEST(TextObjectPictures, VisibleLinesAreDrawnWhereTheirPlacesAreSeen) {
    TextObjectBench bench;
    // Fourteen characters make three lines, and the third does not fit the box. World y points up,
    // so y 40 in a view 48 high is picture row 8.
    bench.text.SetText("AAAAAABBBBBBAA");
    bench.text.SetPosition({20, 40, 0});
    bench.text.SetColorDefault(0, 1, 0, 1);
    const Picture picture = bench.Frame([&] {
        D3DRender::SetOrthoTransform(0, 128, 0, 48, -1, 1);
        bench.text.Render();
    });
    EXPECT_TRUE(Shows(picture, {{20, 8, "AAAAAA"}, {20, 18, "BBBBBB"}}, {0, 255, 0}));
}

TEST(TextObjectPictures, TheCaretHasItsOwnColorAlsoBelowTheLastLine) {
    TextObjectBench bench;
    bench.text.SetText("   \n");
    bench.text.SetPosition({20, 40, 0});
    // Spaces leave no marks, so whatever is seen is the caret. Column 2 is at 20 + 2 * 16 = 52.
    bench.text.SetCaretColumnPos(2);
    const auto render = [&] {
        D3DRender::SetOrthoTransform(0, 128, 0, 48, -1, 1);
        bench.text.Render();
    };
    constexpr Color Amber{255, 230, 51};
    EXPECT_TRUE(Shows(bench.Frame(render), {}));
    bench.text.SetCaretVisible(true);
    // The first frame only asks for the caret's glyph.
    bench.Frame(render);
    EXPECT_TRUE(Shows(bench.Frame(render), {{52, 8, "["}}, Amber));
    bench.text.SetCaretLinePos(1);
    EXPECT_TRUE(Shows(bench.Frame(render), {{20, 18, "["}}, Amber));
}

} // namespace
