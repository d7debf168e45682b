/*
 * Copies small pictures with PLX_GLBlitter, between textures and the window, and compares the
 * pixels read back with a picture built in memory. Each test that blits makes a PictureBench
 * first, since the blitter and the textures need its OpenGL context. The source often has four
 * different quarters, so that a flip, a mirroring or a wrong rectangle shows in the colours. Other
 * tests watch the OpenGL state around a blit and the names it uses up, and one flips an image
 * without OpenGL.
 */
#include "platform/opengl/Blitter.h"

#include <array>

#include "pictures/PictureBench.h"
#include "platform/opengl/Errors.h"
#include "platform/opengl/OpenGLES.h"

using PLX::PLX_GLBlitter;
using Rect = PLX_GLBlitter::Rect;

namespace {

constexpr Color Red{255, 0, 0};
constexpr Color Green{0, 255, 0};
constexpr Color Blue{0, 0, 255};
constexpr Color White{255, 255, 255};

// Four pixels with a colour each, as large as asked.
Picture Quarters(int width, int height) {
    // Row 0 is the upper one: of 8 by 8 pixels, the 4 by 4 in the upper left are red.
    Picture picture(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x)
            picture.At(x, y) =
                y < height / 2 ? (x < width / 2 ? Red : Green) : (x < width / 2 ? Blue : White);
    }
    return picture;
}

// Goes by way of a framebuffer, as OpenGL ES can't read a texture directly. Deleting the
// framebuffer while it is bound makes the window current again.
Picture ReadTexture(GLuint texture, int width, int height) {
    GLuint framebuffer = 0;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    Picture picture = ReadPicture(width, height);
    glDeleteFramebuffers(1, &framebuffer);
    return picture;
}

} // namespace

TEST(BlitterPictures, PresentsTheWholePictureUprightWithGamma) {
    PictureBench bench(8, 8);
    PLX_GLBlitter blitter;
    Picture picture = Quarters(4, 4);
    picture.At(0, 0) = {255, 128, 0};
    const GLuint texture = MakeTexture(picture);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    // A pass may have left the window closed to every channel.
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);

    // Half is what 128 has to become: 255 * (128 / 255)^2.2 is 56. A gamma of 0 has to act like 1.
    // Channels of 0 and 255 look the same at each of these, so this one green value alone tells
    // them apart.
    for (const auto& [gamma, half] : {std::pair{1.0F, 128}, {2.2F, 56}, {0.0F, 128}}) {
        SCOPED_TRACE(gamma);
        PLXSetBlitterGamma(gamma);
        // Changes the expected picture only, as the texture was filled before.
        picture.At(0, 0).g = half;
        ASSERT_TRUE(blitter.Blit(PLX::eBlitterActionResolve, {0, 0, 4, 4}, {2, 2, 6, 6}, texture, 0, 0, 0,
                                 {0, 0, 4, 4}, {0, 0, 8, 8}, true, {}));
        // The blit covers 2 to 6 in both directions, so a black border two pixels wide has to
        // stay.
        Picture expected(8, 8, {0, 0, 0});
        for (int y = 0; y < 4; ++y)
            std::copy_n(&picture.At(0, y), 4, &expected.At(2, 2 + y));
        EXPECT_TRUE(SamePicture(expected, ReadPicture(8, 8), 1, false));
    }
    EXPECT_EQ(PLX::TakeErrors(), GL_NO_ERROR);
}

TEST(BlitterPictures, CopiesAnyRectangleIntoAnyOther) {
    PictureBench bench(8, 8);
    PLX_GLBlitter blitter;
    const GLuint source = MakeTexture(Quarters(8, 8));
    struct Case {
        const char* name;
        // A source whose left and right, or top and bottom, are exchanged asks for a mirrored
        // copy.
        Rect from;
        Rect to;
        std::array<Color, 4>
            expected; // Upper left, upper right, lower left, lower right of the target's rectangle.
    };
    // In OpenGL's coordinates: y runs upwards.
    const Case cases[] = {
        {"enlarged", {3, 3, 5, 5}, {0, 0, 8, 8}, {Red, Green, Blue, White}},
        {"one quarter", {4, 4, 8, 8}, {0, 2, 4, 6}, {Green, Green, Green, Green}},
        {"another place", {2, 2, 6, 6}, {4, 0, 8, 4}, {Red, Green, Blue, White}},
        {"upside down", {0, 8, 8, 0}, {0, 0, 4, 4}, {Blue, White, Red, Green}},
        {"part upside down", {0, 4, 8, 8}, {4, 8, 8, 4}, {Red, Green, Red, Green}},
        {"mirrored", {8, 0, 0, 8}, {2, 2, 6, 6}, {Green, Red, White, Blue}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Each case gets a fresh target, so that pixels outside its rectangle have to keep their
        // first colour.
        const GLuint target = MakeTexture(Picture(8, 8));
        ASSERT_TRUE(blitter.Blit(PLX::eBlitterActionStretchRect, c.from, c.to, source, 0, target, 0,
                                 {0, 0, 8, 8}, {0, 0, 8, 8}, true, {}));
        Picture expected(8, 8);
        for (int y = c.to.top; y < c.to.bottom; ++y) {
            for (int x = c.to.left; x < c.to.right; ++x) {
                const bool right = x >= (c.to.left + c.to.right) / 2;
                const bool lower = y < (c.to.top + c.to.bottom) / 2;
                // Right counts 1 and lower counts 2 in the index, and 7 - y turns the upward y
                // into a row from the top. In "another place", x 6 and y 1 give index 3, white, in
                // row 6.
                expected.At(x, 7 - y) = c.expected[right + 2 * lower];
            }
        }
        EXPECT_TRUE(SamePicture(expected, ReadTexture(target, 8, 8)));
    }
}

TEST(BlitterPictures, KeepsEveryColorAndPixelOfALargePicture) {
    PictureBench bench(4, 4);
    PLX_GLBlitter blitter;
    // Far larger than the window, so the viewport has to follow the target and not the window. The
    // channels wrap at 256, yet neighbouring pixels differ: x 300 and y 5 give 44, 5, 49 and 41.
    Picture picture(1920, 1080);
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x)
            picture.At(x, y) = {uint8_t(x), uint8_t(y), uint8_t(x + y), uint8_t(x ^ y)};
    }
    const Rect whole{0, 0, picture.width, picture.height};
    const GLuint source = MakeTexture(picture);
    const GLuint target = MakeTexture(Picture(picture.width, picture.height));
    ASSERT_TRUE(blitter.Blit(PLX::eBlitterActionStretchRect, whole, whole, source, 0, target, 0, whole, whole,
                             true, {}));
    EXPECT_TRUE(SamePicture(picture, ReadTexture(target, picture.width, picture.height)));
}

TEST(BlitterPictures, CopiesFromTheWindow) {
    PictureBench bench(8, 8);
    PLX_GLBlitter blitter;
    glClearColor(0, 0, 1, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    const GLuint target = MakeTexture(Picture(4, 4));
    // Texture 0 as the source stands for the window. With a single colour, neither the filter nor
    // the direction of the rows matters.
    ASSERT_TRUE(blitter.Blit(PLX::eBlitterActionStretchRect, {0, 0, 8, 8}, {0, 0, 4, 4}, 0, 0, target, 0,
                             {0, 0, 8, 8}, {0, 0, 4, 4}, true, {}));
    EXPECT_TRUE(SamePicture(Picture(4, 4, Blue), ReadTexture(target, 4, 4)));
    EXPECT_EQ(PLX::TakeErrors(), GL_NO_ERROR);
}

TEST(BlitterPictures, PutsBackWhatItChanged) {
    PictureBench bench(8, 8);
    PLX_GLBlitter blitter;
    const GLuint source = MakeTexture(Quarters(4, 4));
    const GLuint bound = MakeTexture(Picture(2, 2));
    GLuint buffer = 0;
    glGenBuffers(1, &buffer);

    const auto describe = [] {
        std::vector<GLint> values;
        for (const GLenum name : {GL_VERTEX_ARRAY_BINDING, GL_ARRAY_BUFFER_BINDING, GL_CURRENT_PROGRAM,
                                  GL_FRAMEBUFFER_BINDING, GL_BLEND, GL_SCISSOR_TEST, GL_DEPTH_TEST,
                                  GL_STENCIL_TEST, GL_VIEWPORT, GL_SCISSOR_BOX, GL_COLOR_WRITEMASK}) {
            // Names with a single value leave the other three at 0, so the lists can be compared
            // as a whole.
            GLint value[4] = {};
            glGetIntegerv(name, value);
            values.insert(values.end(), value, value + 4);
        }
        for (const GLenum name : {GL_VERTEX_ATTRIB_ARRAY_ENABLED, GL_VERTEX_ATTRIB_ARRAY_SIZE,
                                  GL_VERTEX_ATTRIB_ARRAY_BUFFER_BINDING})
            for (const GLuint attribute : {0, 1})
                glGetVertexAttribiv(attribute, name, &values.emplace_back());
        // Looks at the binding of unit 0 and leaves that unit active, so the active unit has to be
        // checked before this runs.
        glActiveTexture(GL_TEXTURE0);
        GLint texture = 0;
        glGetIntegerv(GL_TEXTURE_BINDING_2D, &texture);
        values.push_back(texture);
        return values;
    };
    glBindTexture(GL_TEXTURE_2D, bound);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    // Takes note of the buffer bound just before, and of a size other than the default of 4.
    // Attribute 0 stays off while attribute 1 goes on, so setting both alike would be noticed.
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, 0, nullptr);
    glEnableVertexAttribArray(1);
    glViewport(1, 2, 3, 4);
    glScissor(2, 1, 4, 3);
    glColorMask(GL_TRUE, GL_FALSE, GL_TRUE, GL_TRUE);
    for (const GLenum test : {GL_BLEND, GL_SCISSOR_TEST, GL_DEPTH_TEST, GL_STENCIL_TEST})
        glEnable(test);
    const auto before = describe();

    for (const Rect& to : {Rect{0, 0, 8, 8}, Rect{2, 2, 6, 6}}) {
        // Chosen anew in each round, since describe() has gone to unit 0.
        glActiveTexture(GL_TEXTURE3);
        ASSERT_TRUE(blitter.Blit(PLX::eBlitterActionResolve, {0, 0, 4, 4}, to, source, 0, 0, 0, {0, 0, 4, 4},
                                 {0, 0, 8, 8}, true, {}));
        GLint active = 0;
        glGetIntegerv(GL_ACTIVE_TEXTURE, &active);
        EXPECT_EQ(active, GL_TEXTURE3);
        EXPECT_EQ(describe(), before);
    }
}

TEST(BlitterPictures, MakesItsBufferOnce) {
    PictureBench bench(8, 8);
    PLX_GLBlitter blitter;
    const GLuint source = MakeTexture(Quarters(8, 8));
    GLuint names[2] = {};
    // The first round lets the blitter make what it needs before a name is taken. A buffer made by
    // a later blit would take the name in between.
    for (GLuint& name : names) {
        for (int i = 0; i < 2; ++i)
            ASSERT_TRUE(blitter.Blit(PLX::eBlitterActionResolve, {0, 0, 8, 8}, {0, 0, 8, 8}, source, 0, 0, 0,
                                     {0, 0, 8, 8}, {0, 0, 8, 8}, true, {}));
        glGenBuffers(1, &name);
    }
    EXPECT_EQ(names[1], names[0] + 1) << "names are given in order";
}

TEST(ImageFlip, MirrorsRowsAndLeavesThePadding) {
    // Three rows of two pixels and one unused value, hence 12 bytes from row to row. With an odd
    // height the middle row stays in its place.
    std::vector<uint32_t> pixels{1, 2, 90, 3, 4, 91, 5, 6, 92};
    Flip4BPPImageVerticallyInPlace(pixels.data(), 2, 3, 12);
    EXPECT_EQ(pixels, (std::vector<uint32_t>{5, 6, 90, 3, 4, 91, 1, 2, 92}));
}
