/*
 * Feeds small text files and a callback to BinkSubtitles and checks which line is current at a
 * given time, then finds the drawn text in a picture by its bright rows. Times are milliseconds
 * and are asked for in rising order, as a movie would play. A line that one call comes upon shows
 * from the next call on, so the tests call GetLineToRender once before they count on a text.
 */
#include "platform/movies/Subtitles.h"

#include "pictures/PictureBench.h"
#include "platform/opengl/OpenGLES.h"
#include "support/TemporaryFolder.h"

#include <string>

namespace {

constexpr int Width = 300;
constexpr int Height = 300;

// The first and the last row with text on it.
std::pair<int, int> FindRows(const Picture& picture) {
    // Both stay -1 when no pixel is bright enough.
    std::pair rows(-1, -1);
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            if (picture.At(x, y).r > 128)
                rows = {rows.first < 0 ? y : rows.first, y};
        }
    }
    return rows;
}

} // namespace

TEST(Subtitles, ShowEachLineInItsTime) {
    const TemporaryFolder folder;
    folder.Write("a.mkv.ensub.txt",
                 "00:05 - 00:09 Five\r\n00:10 - 01:01 10 - ten\nno time\n00:70 - 00:80 Late<x");
    PLX_MoviePlayInfo info = {};
    info.subtitleCallback = [](uint32_t time, PLX_MovieSub* subtitle, void*) {
        *subtitle = {"Own", time, time + 9};
    };
    BinkSubtitles subtitles(info, (folder / "a.mkv").c_str());

    const auto show = [&](uint32_t time) {
        const char* text = subtitles.GetLineToRender(time);
        return std::string(text ? text : "");
    };
    EXPECT_EQ(show(0), "") << "shows from the next picture on";
    EXPECT_EQ(show(4999), "");
    // The file's times become 5000 to 9000 milliseconds, both ends included, and the carriage
    // return turns into a blank.
    EXPECT_EQ(show(5000), "00:05 - 00:09 Five ");
    EXPECT_EQ(show(9000), "00:05 - 00:09 Five ");
    EXPECT_EQ(show(9001), "");
    EXPECT_EQ(show(10000), "00:10 - 01:01 10 - ten");
    EXPECT_EQ(show(61001), "") << "a line without its time ends the file's";
    EXPECT_EQ(show(61002), "Own");

    folder.Write("b.mkv.ensub.txt", "No time\n00:00 - 00:09 Text");
    BinkSubtitles timeless(info, (folder / "b.mkv").c_str());
    // The file's first line has no time, so the good one after it isn't reached and the callback's
    // text comes instead.
    timeless.GetLineToRender(0);
    EXPECT_STREQ(timeless.GetLineToRender(0), "Own");
}

TEST(SubtitlePictures, StandInTheLowerOrUpperPartOfTheViewport) {
    const PictureBench bench(Width, Height);
    const TemporaryFolder folder;
    folder.Write("a.mkv.ensub.txt", "00:00 - 00:09 Text");
    for (const bool atTop : {false, true}) {
        PLX_MoviePlayInfo info = {};
        info.subtitlePlacement = atTop;
        BinkSubtitles subtitles(info, (folder / "a.mkv").c_str());
        subtitles.GetLineToRender(1);

        glViewport(0, 100, Width, 200); // The upper two thirds of the window.
        glClear(GL_COLOR_BUFFER_BIT);
        subtitles.Draw(1);
        // A box of 28 rows, a tenth of the height from the edge.
        const auto [first, last] = FindRows(ReadPicture(Width, Height));
        // The viewport is 200 high, so the box starts at row 20 or at row 152, counted from the
        // top of the window.
        const int top = atTop ? 20 : 200 - 20 - 28;
        EXPECT_GE(first, top);
        EXPECT_LE(last, top + 28);
        EXPECT_LT(first, last);
    }
}
