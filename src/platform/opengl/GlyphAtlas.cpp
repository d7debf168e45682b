/*
 * Packs glyph images into 512 by 512 textures and draws them in batches. Add uploads an image and
 * returns its Place, Draw turns a Place into six vertices queued on its page, and Flush draws each
 * page's queue with one call and empties it. Program and buffers are made at the first Flush that
 * has a visible viewport. Add and Flush need the atlas's context to be current, while Draw only
 * touches memory.
 */
#include "platform/opengl/GlyphAtlas.h"

#include <algorithm>
#include <cstddef>

#include "platform/opengl/OpenGLES.h"
#include "platform/opengl/Program.h"

namespace PLX {
namespace {

constexpr int PageSize = 512;
constexpr int Gap = 1; // keeps filtering from bleeding between neighbours

// camera holds the scale in xy and the offset in zw, which take framebuffer pixels to clip space.
// Flush computes them.
constexpr const char* GlyphVertexText = R"(
attribute vec2 position;
attribute vec2 texCoord;
uniform vec4 camera;
varying vec2 texture_coordinate;
void main()
{
gl_Position = vec4(position * camera.xy + camera.zw, 0.0, 1.0);
texture_coordinate = texCoord;
}
)";

// A luminance texture repeats its one value in red, green and blue, so green holds the glyph's
// coverage. It becomes the alpha of plain white.
constexpr const char* FragmentText = R"(
precision mediump float;
varying vec2 texture_coordinate;
uniform sampler2D color_sampler;
void main()
{
gl_FragColor = vec4(1.0, 1.0, 1.0, texture2D(color_sampler, texture_coordinate).g);
}
)";

GLuint MakePage() {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    for (const GLenum name : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, name, GL_CLAMP_TO_EDGE);
    for (const GLenum name : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, name, GL_LINEAR);
    // Zeros make the gaps between glyphs transparent when filtering reaches into them.
    const std::vector<uint8_t> empty(PageSize * PageSize);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_LUMINANCE, PageSize, PageSize, 0, GL_LUMINANCE, GL_UNSIGNED_BYTE,
                 empty.data());
    return texture;
}

} // namespace

// An image that is empty or larger than a page yields a Place with page -1, which Draw ignores.
GlyphAtlas::Place GlyphAtlas::Add(const uint8_t* pixels, int width, int height) {
    if (width <= 0 || height <= 0 || width > PageSize || height > PageSize)
        return {};
    // Starts a new row when the glyph doesn't fit: at m_x 500 a width of 20 would end at 520, past
    // 512.
    if (m_x + width > PageSize) {
        m_x = 0;
        m_y += m_rowHeight + Gap;
        m_rowHeight = 0;
    }
    glActiveTexture(GL_TEXTURE0);
    // Only the last page is filled. Space left on earlier pages isn't used again.
    if (m_pages.empty() || m_y + height > PageSize) {
        m_pages.push_back({MakePage(), {}});
        m_x = m_y = m_rowHeight = 0;
    }
    const Place place{static_cast<int>(m_pages.size()) - 1, m_x, m_y, width, height};
    glBindTexture(GL_TEXTURE_2D, m_pages.back().texture);
    // Rows are packed without padding. With OpenGL's default alignment of 4, a glyph 5 pixels wide
    // would be read as 8 bytes a row.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, m_x, m_y, width, height, GL_LUMINANCE, GL_UNSIGNED_BYTE, pixels);
    m_x += width + Gap;
    m_rowHeight = std::max(m_rowHeight, height);
    return place;
}

void GlyphAtlas::Draw(const Place& place, float x, float y) {
    if (place.page < 0)
        return;
    // y falls while the texture's v grows, because the framebuffer counts upwards and the image's
    // rows run from the top down.
    const auto corner = [&](int right, int down) {
        return Vertex{x + static_cast<float>(right), y - static_cast<float>(down),
                      static_cast<float>(place.x + right) / PageSize,
                      static_cast<float>(place.y + down) / PageSize};
    };
    const Vertex upperLeft = corner(0, 0);
    const Vertex lowerLeft = corner(0, place.height);
    const Vertex upperRight = corner(place.width, 0);
    const Vertex lowerRight = corner(place.width, place.height);
    auto& vertices = m_pages[place.page].vertices;
    vertices.insert(vertices.end(), {upperLeft, lowerLeft, lowerRight, upperLeft, lowerRight, upperRight});
}

// A non-zero m_buffer marks that the setup has run, so a program that failed to build isn't tried
// again.
bool GlyphAtlas::Prepare() {
    if (m_buffer)
        return m_program;
    m_program = BuildProgram("text", GlyphVertexText, FragmentText, {"position", "texCoord"});
    m_camera = glGetUniformLocation(m_program, "camera");
    glGenBuffers(1, &m_buffer);
    glGenVertexArrays(1, &m_vertexArray);
    glBindVertexArray(m_vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
    SetAttributes();
    return m_program;
}

// Needs m_buffer bound to GL_ARRAY_BUFFER, since each pointer call records the buffer bound at
// that moment. Attribute 0 is the position and 1 the texture coordinate.
void GlyphAtlas::SetAttributes() {
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), nullptr);
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex),
                          reinterpret_cast<const void*>(offsetof(Vertex, u)));
    glEnableVertexAttribArray(0);
    glEnableVertexAttribArray(1);
}

void GlyphAtlas::Flush() {
    GLint viewport[4] = {};
    glGetIntegerv(GL_VIEWPORT, viewport);
    const auto [x, y, width, height] = viewport;
    const bool visible = width > 0 && height > 0 && Prepare();
    if (visible) {
        glUseProgram(m_program);
        // Maps the viewport to -1 to 1. With x 100 and width 800, a glyph at 500 gives 500 *
        // 0.0025 - 0.25 - 1 = 0, the middle.
        glUniform4f(m_camera, 2.0F / width, 2.0F / height, -2.0F * x / width - 1, -2.0F * y / height - 1);
        glBindVertexArray(m_vertexArray);
        glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
        if (!m_vertexArray) // The driver has none, so others have used the attributes since.
            SetAttributes();
        glActiveTexture(GL_TEXTURE0);
    }
    for (auto& [texture, vertices] : m_pages) {
        if (visible && !vertices.empty()) {
            glBindTexture(GL_TEXTURE_2D, texture);
            glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(Vertex)),
                         vertices.data(), GL_STREAM_DRAW);
            glDrawArrays(GL_TRIANGLES, 0, static_cast<GLsizei>(vertices.size()));
        }
        // Cleared even when nothing could be drawn, so that queues don't grow while the viewport
        // is empty. The capacity stays for the next batch.
        vertices.clear();
    }
}

} // namespace PLX
