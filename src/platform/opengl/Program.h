#pragma once

#include "platform/opengl/OpenGLTypes.h"

#include <initializer_list>

namespace PLX {

// Compiles and links a program from two GLSL ES 1.00 texts without their version lines. The named attributes
// get the locations from 0 on. A failure is logged with the program's purpose, and gives 0.
GLuint BuildProgram(const char* purpose, const char* vertexText, const char* fragmentText,
                    std::initializer_list<const char*> attributes);

} // namespace PLX
