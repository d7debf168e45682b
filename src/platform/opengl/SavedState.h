#pragma once

// Saves and restores OpenGL's state around drawing that other code must not notice.

#include <array>
#include <vector>

#include "platform/opengl/OpenGLTypes.h"

namespace PLX {

GLint GetInteger(GLenum name);
void SetEnabled(GLenum capability, bool enabled);

// The vertex attributes, for drivers without vertex arrays: there all code shares the same ones.
class VAState {
public:
    // Saves the attributes and disables them.
    void Gather();
    // Puts back what was saved, if anything was.
    void Restore();

private:
    struct Attribute {
        GLint size;
        GLint type;
        GLint normalized;
        GLint stride;
        GLint buffer;
        void* pointer;
    };

    std::array<Attribute, 4> m_attributes{}; // No drawing around which they are saved uses more.
    std::vector<GLint> m_enabled;
};

// The constructor saves and the destructor restores the framebuffer, viewport, program, vertex array with its
// buffers, the textures of the first units, and the per-fragment state. Code that draws meanwhile must use
// its own vertex array, and set its attributes anew where the driver has none.
class SavedState {
public:
    SavedState();
    ~SavedState();
    SavedState(const SavedState&) = delete;
    SavedState& operator=(const SavedState&) = delete;

    static constexpr int TextureCount = 4;

private:
    static constexpr int CapabilityCount = 5;

    GLint m_framebuffer;
    GLint m_vertexArray;
    VAState m_attributes;
    GLint m_arrayBuffer;
    GLint m_program;
    GLint m_unpackAlignment;
    GLint m_activeTexture;
    GLint m_textures[TextureCount];
    GLint m_viewport[4];
    GLint m_blendFactors[4];
    GLint m_blendEquations[2];
    bool m_enabled[CapabilityCount];
    GLfloat m_clearColor[4];
    GLboolean m_colorMask[4];
};

} // namespace PLX
