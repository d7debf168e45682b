#pragma once

// Calls that prepare OpenGL on desktop systems. OpenGL ES has nothing to prepare, so each answers no or does
// nothing.

#include "platform/opengl/OpenGLTypes.h"

namespace PLX {
inline void PLX_OpenGLInit() {}
} // namespace PLX

// Drawing on a thread of the driver's own.
inline int MacEnableMTGL(bool enable, bool useVertexBuffers) {
    return 0;
}

inline void GLEnableDebugOuput(GLenum source, GLenum type, GLenum severity) {}

// Whether the system is late enough to have certain faults of drivers mended.
inline bool Is_SLGU_Or_Later() {
    return false;
}

inline bool TransformFeedbackRequestedForThisShader(const char* effectName, const char* shaderName) {
    return false;
}
inline void SetVaryingsForTransformFeedback(GLuint program) {}
