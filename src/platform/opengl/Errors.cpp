/*
 * Drains OpenGL's pending errors in at most 16 reads, keeping the first.
 */
#include "platform/opengl/Errors.h"

#include "platform/opengl/OpenGLES.h"

GLenum PLX::TakeErrors() {
    constexpr int MaximumReads = 16;
    const GLenum first = glGetError();
    for (int reads = 1; reads < MaximumReads && glGetError() != GL_NO_ERROR; ++reads) {
    }
    return first;
}
