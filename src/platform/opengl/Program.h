#pragma once

#include "platform/opengl/OpenGLTypes.h"

#include <initializer_list>

namespace PLX {

// A program of our own from two texts in GLSL ES 1.00, which start after the version. The attributes named
// get the locations from 0 on. A program that the driver refuses is logged as what it was for; the result is
// then 0.
GLuint BuildProgram(const char* purpose, const char* vertexText, const char* fragmentText,
                    std::initializer_list<const char*> attributes);

} // namespace PLX
