#pragma once

#include <string>

#include "platform/opengl/OpenGLTypes.h"

// A shader of the kind GL_VERTEX_SHADER or GL_FRAGMENT_SHADER. 0, with the compiler's reasons, when OpenGL
// refuses the text.
GLuint PLXCreateGLSLShader(GLenum kind, std::string text, std::string& reasons);

// Links what is attached. False, with the linker's reasons, when OpenGL refuses it.
bool LinkProgram(GLuint program, std::string& reasons);
