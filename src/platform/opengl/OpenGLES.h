#pragma once

// OpenGL as the whole program calls it.
//
// The functions have OpenGL's own names, signatures and meaning, but they are ours: each looks the platform's
// entry point up at its first call. One that OpenGL ES lacks does nothing and gives a fixed result (an empty
// string from glGetString, GL_INVALID_OPERATION from glGetError, -1 as a location), so code written for
// desktop OpenGL runs unchanged. Names with a suffix (ARB, EXT, OES, ...) call the same entry point as those
// without.
//
// Only the thread that holds the context may call them. The window's own framebuffer is number 0.

#include "platform/opengl/OpenGLConstants.h"
#include "platform/opengl/OpenGLTypes.h"

#define GL_FUNCTION(availability, result, name, parameters, arguments, missing) result name parameters;
#define GL_NATIVE(availability, result, name, parameters, arguments, missing)
#define GL_ALIAS(result, name, parameters, arguments, entryPoint) result name parameters;
#include "platform/opengl/OpenGLFunctions.h"

// Does nothing on any platform; rectangles are copied by PLX::PLX_GLBlitter.
void glBlitFramebuffer(GLint sourceX0, GLint sourceY0, GLint sourceX1, GLint sourceY1, GLint x0, GLint y0,
                       GLint x1, GLint y1, GLbitfield mask, GLenum filter);
