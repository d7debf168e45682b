/*
 * Takes a snapshot of OpenGL's state by querying it, and writes it back when the object goes out
 * of scope. Where the driver has vertex arrays, rebinding the old one brings the attributes back;
 * elsewhere they are saved one by one. The same context must be current at both ends.
 */
#include "platform/opengl/SavedState.h"

#include "platform/opengl/OpenGLES.h"

namespace PLX {

// The position here is the index into m_enabled, so the list must keep as many entries as
// CapabilityCount.
static constexpr GLenum Capabilities[] = {GL_BLEND, GL_CULL_FACE, GL_DEPTH_TEST, GL_SCISSOR_TEST,
                                          GL_STENCIL_TEST};

// For names with a single value: one with more, such as GL_VIEWPORT, would write past the
// variable.
GLint GetInteger(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

void SetEnabled(GLenum capability, bool enabled) {
    if (enabled)
        glEnable(capability);
    else
        glDisable(capability);
}

// Tries it out: without vertex arrays glGenVertexArrays does nothing and the name stays 0.
static bool HasVertexArrays() {
    GLuint name = 0;
    glGenVertexArrays(1, &name);
    glDeleteVertexArrays(1, &name);
    return name;
}

void VAState::Gather() {
    for (GLuint index = 0; index < m_attributes.size(); ++index) {
        Attribute& attribute = m_attributes[index];
        glGetVertexAttribiv(index, GL_VERTEX_ATTRIB_ARRAY_SIZE, &attribute.size);
        glGetVertexAttribiv(index, GL_VERTEX_ATTRIB_ARRAY_TYPE, &attribute.type);
        glGetVertexAttribiv(index, GL_VERTEX_ATTRIB_ARRAY_NORMALIZED, &attribute.normalized);
        glGetVertexAttribiv(index, GL_VERTEX_ATTRIB_ARRAY_STRIDE, &attribute.stride);
        glGetVertexAttribiv(index, GL_VERTEX_ATTRIB_ARRAY_BUFFER_BINDING, &attribute.buffer);
        glGetVertexAttribPointerv(index, GL_VERTEX_ATTRIB_ARRAY_POINTER, &attribute.pointer);
    }
    // The size also marks that something was gathered, since Restore returns at once while this is
    // empty.
    m_enabled.resize(GetInteger(GL_MAX_VERTEX_ATTRIBS));
    for (GLuint index = 0; index < m_enabled.size(); ++index) {
        glGetVertexAttribiv(index, GL_VERTEX_ATTRIB_ARRAY_ENABLED, &m_enabled[index]);
        // An array left enabled would be read during later drawing, through a pointer that doesn't
        // belong to it.
        glDisableVertexAttribArray(index);
    }
}

void VAState::Restore() {
    if (m_enabled.empty())
        return;
    const GLint bound = GetInteger(GL_ARRAY_BUFFER_BINDING);
    for (GLuint index = 0; index < m_attributes.size(); ++index) {
        const Attribute& attribute = m_attributes[index];
        // glVertexAttribPointer records the buffer bound at that moment, so each attribute's own
        // buffer has to be bound first.
        glBindBuffer(GL_ARRAY_BUFFER, attribute.buffer);
        glVertexAttribPointer(index, attribute.size, attribute.type, attribute.normalized != 0,
                              attribute.stride, attribute.pointer);
    }
    glBindBuffer(GL_ARRAY_BUFFER, bound);
    for (GLuint index = 0; index < m_enabled.size(); ++index) {
        if (m_enabled[index])
            glEnableVertexAttribArray(index);
        else
            glDisableVertexAttribArray(index);
    }
}

SavedState::SavedState()
    : m_framebuffer(GetInteger(GL_FRAMEBUFFER_BINDING))
    , m_vertexArray(GetInteger(GL_VERTEX_ARRAY_BINDING))
    , m_arrayBuffer(GetInteger(GL_ARRAY_BUFFER_BINDING))
    , m_program(GetInteger(GL_CURRENT_PROGRAM))
    , m_unpackAlignment(GetInteger(GL_UNPACK_ALIGNMENT))
    , m_activeTexture(GetInteger(GL_ACTIVE_TEXTURE))
    , m_blendFactors{GetInteger(GL_BLEND_SRC_RGB), GetInteger(GL_BLEND_DST_RGB),
                     GetInteger(GL_BLEND_SRC_ALPHA), GetInteger(GL_BLEND_DST_ALPHA)}
    , m_blendEquations{GetInteger(GL_BLEND_EQUATION_RGB), GetInteger(GL_BLEND_EQUATION_ALPHA)} {
    // Reading a unit's binding means activating it, so the active unit was read in the initializer
    // list, before this loop changes it.
    for (int unit = 0; unit < TextureCount; ++unit) {
        glActiveTexture(GL_TEXTURE0 + unit);
        m_textures[unit] = GetInteger(GL_TEXTURE_BINDING_2D);
    }
    for (int i = 0; i < CapabilityCount; ++i)
        m_enabled[i] = glIsEnabled(Capabilities[i]) == GL_TRUE;
    glGetIntegerv(GL_VIEWPORT, m_viewport);
    glGetFloatv(GL_COLOR_CLEAR_VALUE, m_clearColor);
    glGetBooleanv(GL_COLOR_WRITEMASK, m_colorMask);
    if (!HasVertexArrays())
        m_attributes.Gather();
}

SavedState::~SavedState() {
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    // Has to come before the attributes and buffers, which would otherwise go into the vertex
    // array of the drawing just done.
    glBindVertexArray(m_vertexArray);
    m_attributes.Restore();
    glBindBuffer(GL_ARRAY_BUFFER, m_arrayBuffer);
    glUseProgram(m_program);
    glPixelStorei(GL_UNPACK_ALIGNMENT, m_unpackAlignment);
    for (int unit = 0; unit < TextureCount; ++unit) {
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, m_textures[unit]);
    }
    // Follows the loop, which leaves the last unit active.
    glActiveTexture(m_activeTexture);
    for (int i = 0; i < CapabilityCount; ++i)
        SetEnabled(Capabilities[i], m_enabled[i]);
    glBlendFuncSeparate(m_blendFactors[0], m_blendFactors[1], m_blendFactors[2], m_blendFactors[3]);
    glBlendEquationSeparateEXT(m_blendEquations[0], m_blendEquations[1]);
    glViewport(m_viewport[0], m_viewport[1], m_viewport[2], m_viewport[3]);
    glClearColor(m_clearColor[0], m_clearColor[1], m_clearColor[2], m_clearColor[3]);
    glColorMask(m_colorMask[0], m_colorMask[1], m_colorMask[2], m_colorMask[3]);
}

} // namespace PLX
