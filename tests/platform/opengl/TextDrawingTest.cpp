/*
 * Draws text into a small window with a font of plain boxes and works out from the lit pixels
 * where each line stands. As the boxes have a known size, the expected edges can be calculated to
 * the pixel. DrawText clears the window, draws and hands the picture to FindLines, so nothing is
 * left over from the text before. TextPictures writes the font before a test draws. The last tests
 * look at the OpenGL state, at the names used up and at a change of context.
 */
#include "platform/opengl/TextDrawing.h"

#include "pictures/PictureBench.h"
#include "platform/opengl/BoxFont.h"
#include "platform/opengl/OpenGLES.h"
#include "support/TemporaryFolder.h"

#include <cstdlib>
#include <fstream>
#include <ostream>

namespace {

constexpr int Width = 240;
constexpr int Height = 160;

// The pixels that a line of text lit, edges included, counted from the upper left corner.
struct Line {
    int left;
    int right;
    int top;
    int bottom;

    bool operator==(const Line&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Line& line) {
        return out << "x " << line.left << " to " << line.right << ", y " << line.top << " to "
                   << line.bottom;
    }
};

std::vector<Line> FindLines(const Picture& picture) {
    std::vector<Line> lines;
    bool inLine = false;
    for (int y = 0; y < picture.height; ++y) {
        // Remembers whether the row above had text and starts this one as dark. Two lines are told
        // apart only by a dark row between them.
        const bool before = std::exchange(inLine, false);
        for (int x = 0; x < picture.width; ++x) {
            if (picture.At(x, y).r < 128)
                continue;
            // The exchange has to stand first, as it also marks the row as lit. Only the first lit
            // pixel after a dark row begins a line; the others widen it.
            if (!std::exchange(inLine, true) && !before)
                lines.push_back({x, x, y, y});
            Line& line = lines.back();
            line = {std::min(line.left, x), std::max(line.right, x), line.top, y};
        }
    }
    return lines;
}

// As it stands, the box reaches from 20 to 120 across and from 30 to 110 down.
struct Box {
    int x = 20;
    int y = 30;
    int width = 100;
    int height = 80;
    int maxLines = 3;
    bool centre = false;
};

std::vector<Line> DrawText(const char* text, int size = 20, const Box& box = {}, bool utf8 = true) {
    glClear(GL_COLOR_BUFFER_BIT);
    PLX::PLX_GLDrawTextWrapped(text, utf8, size, Width, Height, box.x, box.y, box.width, box.height,
                               box.maxLines, box.centre);
    return FindLines(ReadPicture(Width, Height));
}

class TextPictures : public testing::Test {
protected:
    TextPictures() {
        // The variable has to be set, as a null pointer can't become a path.
        const std::filesystem::path folder =
            std::filesystem::path(std::getenv("BRELVANDOR_BUNDLE")) / "tovanassets/global/font";
        std::filesystem::create_directories(folder);
        const std::string font = kit::ToText(WriteBoxFont());
        // The stream lives for this statement only, so the file is complete and closed after it.
        // Binary mode keeps bytes that look like line ends unchanged.
        std::ofstream(folder / "subtitles.otf", std::ios::binary) << font;
    }

    // Made before the constructor's body runs and kept until the test ends, since drawing needs
    // its context.
    PictureBench m_bench{Width, Height};
};

} // namespace

// Lines are 20 high and stand as a block around the middle: two reach from 50 to 90, three from 40
// to 100. "abc" is 60 wide, so centring moves its start from 20 to 40 and its boxes to 42 to 97.
// Blanks at a break or at the end take no room.
TEST_F(TextPictures, LinesStandInTheirBox) {
    // At size 20 a character is 20 wide, and its box covers 2 to 17 and the 16 rows above the baseline. The
    // middle of the box is at 70.
    const struct {
        const char* name;
        const char* text;
        std::vector<Line> expected;
        Box box;
    } cases[] = {
        {"one line", "abc", {{22, 77, 60, 75}}, {}},
        {"centred", "abc", {{42, 97, 60, 75}}, {.centre = true}},
        {"broken at a blank", "abc de", {{22, 77, 50, 65}, {22, 57, 70, 85}}, {}},
        {"each line centred", "abc de", {{42, 97, 50, 65}, {52, 87, 70, 85}}, {.centre = true}},
        {"as wide as the box", "abcde f", {{22, 117, 50, 65}, {22, 37, 70, 85}}, {}},
        {"broken at many blanks", "abcde   f", {{22, 117, 50, 65}, {22, 37, 70, 85}}, {}},
        {"blanks at the end", "abc   ", {{42, 97, 60, 75}}, {.centre = true}},
        {"an empty line", "a\n\nb", {{22, 37, 40, 55}, {22, 37, 80, 95}}, {}},
        {"after Chinese punctuation", "ab。cde", {{22, 77, 50, 65}, {22, 77, 70, 85}}, {}},
        {"nothing", "", {}, {}},
    };
    for (const auto& [name, text, expected, box] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(DrawText(text, 20, box), expected);
    }
}

TEST_F(TextPictures, ShrinkUntilTheyFit) {
    const auto sizeOf = [](const char* text, Box box) {
        const auto lines = DrawText(text, 20, box);
        // A box has eight tenths of the size: at size 16 it lights 13 rows, and 130 / 8 is 16
        // again, rounded down. Without a line the size is 0.
        return lines.empty() ? 0 : (lines[0].bottom - lines[0].top + 1) * 10 / 8;
    };
    EXPECT_EQ(sizeOf("abcde", {}), 20);
    EXPECT_EQ(sizeOf("abcdefghij", {}), 10) << "one word too wide";
    // Six letters need 96 at size 16, which fits into 100.
    EXPECT_EQ(sizeOf("abcdef g", {}), 16) << "its last letter too wide";
    EXPECT_EQ(sizeOf("a\nb\nc", {.height = 30}), 10) << "too high";
    // At 20 each word needs a line of its own, four in all where three are allowed. At 10 two
    // words and their blank take 90, so two lines will do.
    EXPECT_EQ(sizeOf("abcd abcd abcd abcd", {.height = 160}), 10) << "too many lines";
    EXPECT_EQ(sizeOf("abcdefghijabcdefghijabcdefghij", {}), 0) << "too small to read";
}

TEST_F(TextPictures, ReadBothEncodings) {
    const std::vector<Line> euro = DrawText("€");
    // The glyph is 40 wide with 2 free on either side, hence 22 to 57.
    EXPECT_EQ(euro, (std::vector<Line>{{22, 57, 60, 75}}));
    EXPECT_EQ(DrawText("\x80", 20, {}, false), euro);
    // The box font has no dashes either, so without a replacement nothing would be lit.
    EXPECT_EQ(DrawText("\x96\x97", 20, {}, false), DrawText("--")) << "dashes, which fonts may lack";
    // Exactly as long as it is, so that a read past the end is noticed.
    const std::string cut = "ab\xE2";
    // Three bytes and the final zero. The last byte announces two more that aren't there, and it
    // has to be dropped.
    EXPECT_EQ(DrawText(std::vector<char>(cut.c_str(), cut.c_str() + 4).data()), DrawText("ab"));
}

TEST_F(TextPictures, LeaveTheStateAsItWas) {
    // What a Direct3D device starts with: the text has to show nevertheless.
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    // This and the blending below would each hide the text: no pixel passes the depth test, and
    // the blending keeps what is already there.
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_NEVER);
    glBlendFunc(GL_ZERO, GL_ONE);
    glBlendEquation(GL_FUNC_REVERSE_SUBTRACT);
    glActiveTexture(GL_TEXTURE1);
    const unsigned texture = MakeTexture({2, 2});
    glBindTexture(GL_TEXTURE_2D, texture);
    // Rows of a glyph packed without gaps would be read wrongly with this.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 8);
    // No data is set for this attribute, so there is nothing to read if it stays on while the text
    // is drawn.
    glEnableVertexAttribArray(3);
    GLuint buffer = 0;
    glGenBuffers(1, &buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);

    const auto readState = [] {
        std::vector<GLint> state;
        for (const GLenum name :
             {GL_CULL_FACE, GL_DEPTH_TEST, GL_BLEND, GL_BLEND_SRC_RGB, GL_BLEND_DST_ALPHA,
              GL_BLEND_EQUATION_RGB, GL_ACTIVE_TEXTURE, GL_TEXTURE_BINDING_2D, GL_UNPACK_ALIGNMENT,
              GL_ARRAY_BUFFER_BINDING, GL_CURRENT_PROGRAM, GL_VERTEX_ARRAY_BINDING})
            glGetIntegerv(name, &state.emplace_back());
        for (const GLuint attribute : {0, 1, 3})
            glGetVertexAttribiv(attribute, GL_VERTEX_ATTRIB_ARRAY_ENABLED, &state.emplace_back());
        return state;
    };
    const auto before = readState();
    EXPECT_EQ(DrawText("a").size(), 1u);
    EXPECT_EQ(readState(), before);
}

TEST_F(TextPictures, BuildTheirProgramOnce) {
    GLuint names[2] = {};
    // The first round builds the program before a name is taken. Shaders and programs share their
    // names, so building either again would leave a gap.
    for (GLuint& name : names) {
        EXPECT_EQ(DrawText("a").size(), 1u);
        name = glCreateProgram();
    }
    EXPECT_EQ(names[1], names[0] + 1) << "names are given in order";
}

TEST(TextOnNewContextPictures, ShowsAgain) {
    for (int round = 0; round < 3; ++round) {
        // At the end of each round the context goes, and the names of its textures and programs
        // mean nothing in the next one.
        const PictureBench bench(Width, Height);
        MakeTexture({2, 2}); // Takes a name that the text had before.
        EXPECT_EQ(DrawText("Ill").size(), 1u) << "in context " << round;
    }
}
