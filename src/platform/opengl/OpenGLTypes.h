#pragma once

// The types of OpenGL's functions.

#include <cstdint>

using GLboolean = uint8_t;
using GLbyte = int8_t;
using GLubyte = uint8_t;
using GLchar = char;
using GLshort = int16_t;
using GLushort = uint16_t;
using GLint = int32_t;
using GLuint = uint32_t;
using GLenum = uint32_t;
using GLbitfield = uint32_t;
using GLsizei = int32_t;
using GLfloat = float;
using GLclampf = float;
using GLintptr = intptr_t;
using GLsizeiptr = intptr_t;
