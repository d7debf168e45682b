#pragma once

// OpenGL's pending errors.

#include "platform/opengl/OpenGLTypes.h"

namespace PLX {

// Clears what is pending and returns the first of it, GL_NO_ERROR when nothing was. Reads a limited number of
// errors, since a context that was lost reports one for ever.
GLenum TakeErrors();

} // namespace PLX
