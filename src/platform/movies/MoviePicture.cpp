/*
 * Turns the decoder's separate luma, chroma and alpha planes into one textured quad, with the
 * conversion to RGB done in the fragment shader. The constructor creates the textures, program and
 * quad and sets blending, masks and clear colour once; Update then refills the textures, and Draw
 * relies on that state still being in force. An OpenGL context must be current throughout,
 * including in the destructor.
 */
#include "platform/movies/MoviePicture.h"

#include "platform/movies/Movies.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/opengl/Program.h"
#include "platform/opengl/SavedState.h"

#include <algorithm>

namespace PLX {
namespace {

// The quad's corners from 0 to 1 serve as texture coordinates as well. The picture's first row is
// at y = 0, and the negative y scale in coord_xy puts it at the top.
constexpr const char* VertexText = R"(attribute vec2 a_position;
varying vec2 v_texcoords;
uniform vec4 coord_xy;
void main()
{
   gl_Position.xy = a_position * coord_xy.xy + coord_xy.zw;
   gl_Position.z = 0.0;
   gl_Position.w = 1.0;
   v_texcoords = a_position;
}
)";

constexpr const char* FragmentText = R"(uniform sampler2D YTex;
uniform sampler2D cRTex;
uniform sampler2D cBTex;
uniform sampler2D ATex;
varying mediump vec2 v_texcoords;
uniform mediump vec4 crcNPA;
uniform mediump vec4 cbcNPA;
uniform mediump vec4 adjNPA;
uniform mediump vec4 yscaleNPA;
uniform mediump vec4 AlphaNPA;
void main()
{
   mediump float Y = texture2D(YTex, v_texcoords).x;
   mediump float cR = texture2D(cRTex, v_texcoords).x;
   mediump float cB = texture2D(cBTex, v_texcoords).x;
   mediump float A = texture2D(ATex, v_texcoords).x;
   mediump vec4 p;
   p = yscaleNPA * Y;
   p += crcNPA * cR;
   p += cbcNPA * cB;
   p += adjNPA;
   p.w = A;
   p *= AlphaNPA;
   gl_FragColor = p;
}
)";

// In the order of the texture units.
constexpr struct {
    // The units put red before blue, while the decoder's planes have blue first, so a unit's
    // number must not be used as a plane's.
    MovieDecoder::Plane plane;
    const char* sampler;
    uint8_t empty;
} Units[] = {
    {MovieDecoder::Luma, "YTex", 0},
    {MovieDecoder::Red, "cRTex", 128},
    {MovieDecoder::Blue, "cBTex", 128},
    {MovieDecoder::Alpha, "ATex", 0},
};

struct Constant {
    const char* name;
    float values[4];
};

// Stretches luma from 16 to 235 to the full range and cancels chroma's middle of 128. For red,
// luma 16 and chroma 128 give 0.0730 + 0.8010 - 0.8741, which is about 0.
constexpr Constant TelevisionRange[] = {
    {"crcNPA", {1.5957947F, -0.81347656F, 0, 0}},
    {"cbcNPA", {0, -0.39144897F, 2.0178223F, 0}},
    {"adjNPA", {-0.8740694F, 0.5317823F, -1.0859107F, 0}},
    {"yscaleNPA", {1.1641235F, 1.1641235F, 1.1641235F, 1}},
};

constexpr Constant FullRange[] = {
    {"crcNPA", {1.402F, -0.71414F, 0, 0}},
    {"cbcNPA", {0, -0.34414F, 1.772F, 0}},
    {"adjNPA", {-0.703749F, 0.5312151F, -0.8894745F, 0}},
    {"yscaleNPA", {1, 1, 1, 1}},
};

} // namespace

// A screen of 1920 by 1080 and a movie of 1024 by 768 give a ratio of 1.333. Without flags the
// movie gets 0.75 of the width, from 0.125 on, and the result is {1.5, -2, -0.75, 1}. With a ratio
// below 1 the height shrinks instead. PLX_MOVIE_FILL_WIDTH stretches the movie over the bars at
// the sides, and PLX_MOVIE_CROP_EDGES, which is tested first, widens it beyond the screen's edges.
MoviePlace PlaceMovie(int flags, int screenWidth, int screenHeight, int movieWidth, int movieHeight) {
    const float screen = static_cast<float>(screenWidth) / static_cast<float>(screenHeight);
    const float movie = static_cast<float>(movieWidth) / static_cast<float>(movieHeight);
    const float ratio = screen / movie;

    float left = 0;
    float width = 1;
    float height = std::min(ratio, 1.0F);
    if (flags & PLX_MOVIE_CROP_EDGES) {
        constexpr float Columns = 3; // of the movie, beyond each edge of the screen
        const float beyond = Columns * std::max(ratio, 1.0F) / static_cast<float>(movieWidth);
        left = -beyond;
        width = 1 + 2 * beyond;
    } else if (!(flags & PLX_MOVIE_FILL_WIDTH) && ratio > 1) {
        width = 1 / ratio;
        left = (1 - width) / 2;
    }
    const float top = (1 - height) / 2;
    return {2 * width, -2 * height, 2 * left - 1, 1 - 2 * top};
}

MoviePicture::MoviePicture(const MovieDecoder& movie, int flags)
    : m_movie(movie)
    , m_flags(flags) {
    // Rows are uploaded as tightly packed single bytes; with the default alignment of 4, a width
    // such as 427 would be read with padding that isn't there.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    for (const auto& unit : Units)
        MakeTexture(unit.plane);
    BuildProgram();
    BuildQuad();

    for (const GLenum test : {GL_CULL_FACE, GL_DEPTH_TEST, GL_SCISSOR_TEST, GL_STENCIL_TEST})
        glDisable(test);
    // Without an alpha plane the shader's alpha means nothing and must not reach the blending.
    SetEnabled(GL_BLEND, HasAlpha());
    glBlendEquation(GL_FUNC_ADD);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(0, 0, 0, 1);
}

MoviePicture::~MoviePicture() {
    glDeleteProgram(m_program);
    glDeleteVertexArrays(1, &m_vertexArray);
    glDeleteBuffers(1, &m_buffer);
    glDeleteTextures(MovieDecoder::PlaneCount, m_textures);
}

void MoviePicture::MakeTexture(MovieDecoder::Plane plane) {
    const auto [width, height] = m_movie.GetSize(plane);
    if (!width)
        return;
    glGenTextures(1, &m_textures[plane]);
    glBindTexture(GL_TEXTURE_2D, m_textures[plane]);
    for (const GLenum name : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, name, GL_CLAMP_TO_EDGE);
    for (const GLenum name : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, name, GL_LINEAR);
    const bool isColour = plane == MovieDecoder::Red || plane == MovieDecoder::Blue;
    // Black, since Draw may come before the first Update. Chroma is neutral at 128, where 0 would
    // tint the picture green.
    m_packed.assign(static_cast<size_t>(width) * height, isColour ? 128 : 0);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_LUMINANCE, width, height, 0, GL_LUMINANCE, GL_UNSIGNED_BYTE,
                 m_packed.data());
}

void MoviePicture::BuildProgram() {
    m_program = PLX::BuildProgram("movies", VertexText, FragmentText, {"a_position"});
    glUseProgram(m_program);
    for (int unit = 0; unit < MovieDecoder::PlaneCount; ++unit)
        glUniform1i(glGetUniformLocation(m_program, Units[unit].sampler), unit);
    for (const auto& [name, values] : m_movie.IsFullRange() ? FullRange : TelevisionRange)
        glUniform4fv(glGetUniformLocation(m_program, name), 1, values);
    glUniform4f(glGetUniformLocation(m_program, "AlphaNPA"), 1, 1, 1, 1);
    m_place = glGetUniformLocation(m_program, "coord_xy");
}

void MoviePicture::BuildQuad() {
    constexpr float Corners[] = {0, 0, 1, 0, 0, 1, 1, 1};
    glGenVertexArrays(1, &m_vertexArray);
    glBindVertexArray(m_vertexArray);
    glGenBuffers(1, &m_buffer);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
    glBufferData(GL_ARRAY_BUFFER, sizeof Corners, Corners, GL_STATIC_DRAW);
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, 0, nullptr);
    glEnableVertexAttribArray(0);
}

void MoviePicture::Update() {
    glActiveTexture(GL_TEXTURE0);
    for (const auto& unit : Units) {
        const auto [width, height] = m_movie.GetSize(unit.plane);
        if (!width)
            continue;
        const uint8_t* pixels = m_movie.GetPixels(unit.plane);
        const int pitch = m_movie.GetPitch(unit.plane);
        // The upload below is told no pitch, so padded rows, say 427 pixels with a pitch of 448,
        // are first copied together without their gaps.
        if (pitch != width) {
            m_packed.resize(static_cast<size_t>(width) * height);
            for (int row = 0; row < height; ++row)
                std::copy_n(pixels + ptrdiff_t{row} * pitch, width,
                            &m_packed[static_cast<size_t>(row) * width]);
            pixels = m_packed.data();
        }
        glBindTexture(GL_TEXTURE_2D, m_textures[unit.plane]);
        // The sizes match the storage from MakeTexture, since the decoder drops frames of another
        // size.
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, GL_LUMINANCE, GL_UNSIGNED_BYTE, pixels);
    }
}

void MoviePicture::Draw() {
    GLint viewport[4] = {};
    // The caller has to set the viewport first, as the movie is fitted to its size.
    glGetIntegerv(GL_VIEWPORT, viewport);
    const auto [width, height] = m_movie.GetSize(MovieDecoder::Luma);
    const MoviePlace place = PlaceMovie(m_flags, viewport[2], viewport[3], width, height);

    for (int unit = 0; unit < MovieDecoder::PlaneCount; ++unit) {
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, m_textures[Units[unit].plane]);
    }
    glUseProgram(m_program);
    glUniform4f(m_place, place.scaleX, place.scaleY, place.moveX, place.moveY);
    glBindVertexArray(m_vertexArray);
    // Clearing ignores the viewport, so the window around it turns black too.
    glClear(GL_COLOR_BUFFER_BIT);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

} // namespace PLX
