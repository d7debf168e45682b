#pragma once

// Copies rectangles between colour buffers by drawing the source as a texture.
//
// Only the thread that holds the context may use it. A blit restores all OpenGL state that it changes.

#include <cstdint>

#include "platform/opengl/OpenGLTypes.h"
#include "platform/opengl/SavedState.h"

namespace PLX {

enum eBlitterAction {
    eBlitterActionResolve = 0,     // Present: with the gamma of PLXSetBlitterGamma, and black around it.
    eBlitterActionStretchRect = 1, // Copy the colours as they are.
};

class PLX_GLBlitter {
public:
    // Made from two corners. Corners in the other order mirror the picture.
    struct Rect {
        Rect() = default;
        Rect(int x0, int y0, int x1, int y1);

        int Width() const { return right - left; }
        int Height() const { return bottom - top; }

        // Whether both cover the same pixels.
        bool Covers(const Rect& other) const;

        bool xFlipped = false;
        bool yFlipped = false;
        int32_t left = 0;
        int32_t top = 0;
        int32_t right = 0;
        int32_t bottom = 0;
    };

    // OpenGL's state around a blit. A caller who knows it passes it, which saves asking OpenGL.
    struct RestoreState {
        RestoreState() = default;
        RestoreState(GLuint vertexArray, GLuint arrayBuffer, GLuint program, GLuint framebuffer,
                     GLuint texture2D, GLenum activeTexture, bool blend, bool scissorTest, bool depthTest,
                     bool stencilTest, const Rect& viewport, const Rect& scissorBox);

        void Gather();
        void Restore();

        uint32_t m_changed = 0; // What Restore has to put back.
        bool m_valid = false;
        GLuint m_vertexArray = 0;
        VAState m_attributes; // Only saved where the driver has no vertex arrays.
        GLuint m_arrayBuffer = 0;
        GLuint m_program = 0;
        GLuint m_framebuffer = 0;
        GLuint m_texture2D = 0; // Of texture unit 0.
        GLenum m_activeTexture = 0;
        bool m_blend = false;
        bool m_scissorTest = false;
        bool m_depthTest = false;
        bool m_stencilTest = false;
        Rect m_viewport;
        Rect m_scissorBox;
        GLboolean m_colorMask[4] = {1, 1, 1, 1}; // Always asked by the blit.
    };

    PLX_GLBlitter() = default;
    PLX_GLBlitter(const PLX_GLBlitter&) = delete;
    PLX_GLBlitter& operator=(const PLX_GLBlitter&) = delete;

    // Copies srcRect of the source into dstRect of the destination, scaled to fit. Source and destination are
    // the texture if it isn't 0, else the renderbuffer, else the window; the bounds are their whole sizes.
    // With clockwise the triangle drawn is a clockwise one, for when the other winding would be culled. False
    // when the program that draws can't be built.
    bool Blit(eBlitterAction action, const Rect& srcRect, const Rect& dstRect, int srcTexture,
              int srcRenderbuffer, int dstTexture, int dstRenderbuffer, const Rect& srcBounds,
              const Rect& dstBounds, bool clockwise, const RestoreState& state);

    // Needs the context that the blits were made on. The next blit starts afresh.
    void FreeResources();

private:
    struct Program {
        GLuint name = 0;
        GLint srcScaleBias = -1;
        GLint dstScaleBias = -1;
        GLint flipper = -1;
        GLint gamma = -1;
    };

    bool BuildProgram(Program& program) const;
    static void SetupUniforms(const Program& program, const Rect& srcRect, const Rect& dstRect,
                              const Rect& srcBounds, const Rect& dstBounds);
    void BindFramebuffer(GLuint texture, GLuint renderbuffer);

    // Each of these records in `state` what it has changed.
    void SetupSource(RestoreState& state, GLuint texture, GLuint renderbuffer, const Rect& bounds);
    void SetupDrawing(RestoreState& state, const Rect& dstRect, const Rect& dstBounds);
    void SetupVAO(RestoreState& state);

    Program m_plain;
    Program m_withGamma;
    bool m_broken = false; // A program can't be built.
    GLuint m_vao = 0;
    GLuint m_vbo = 0;
    GLuint m_fbo = 0;
    GLuint m_tempTexture = 0; // The copy of a source that is no texture, during one blit.
};

} // namespace PLX

// The exponent that presenting raises every channel to. 1 changes nothing, and 0 or less counts as 1.
void PLXSetBlitterGamma(float gamma);

// Mirrors an image of 4-byte pixels top to bottom. The width is in pixels, the pitch in bytes.
void Flip4BPPImageVerticallyInPlace(uint32_t* pixels, unsigned width, unsigned height, unsigned pitch);
