#pragma once

// An atlas of glyph images in a few textures, with batched drawing.
//
// Belongs to one OpenGL context.

#include <cstdint>
#include <vector>

#include "platform/opengl/OpenGLTypes.h"

namespace PLX {

class GlyphAtlas {
public:
    struct Place {
        int page = -1; // None for what has no pixels.
        int x = 0;
        int y = 0;
        int width = 0;
        int height = 0;
    };

    // One byte a pixel, rows from the top down, without gaps.
    Place Add(const uint8_t* pixels, int width, int height);

    // Queues a glyph for the next Flush. x and y are its upper left corner in the framebuffer, y upwards.
    void Draw(const Place& place, float x, float y);

    // Draws the queued glyphs in white. Changes OpenGL's state.
    void Flush();

private:
    struct Vertex {
        float x, y;
        float u, v;
    };

    struct Page {
        GLuint texture;
        std::vector<Vertex> vertices;
    };

    bool Prepare();
    void SetAttributes();

    std::vector<Page> m_pages;
    // The next free position on the last page, which is packed in rows as high as their highest glyph.
    int m_x = 0;
    int m_y = 0;
    int m_rowHeight = 0;

    GLuint m_program = 0;
    GLint m_camera = -1;
    GLuint m_vertexArray = 0;
    GLuint m_buffer = 0;
};

} // namespace PLX
