#pragma once

// Constants and samplers of shaders that came with their own GLSL: the table of constants tells their names
// and types.

#include "direct3d/device/ShaderConstants.h"
#include "platform/opengl/OpenGLTypes.h"

struct ID3DXConstantTable;

// Both need the program to be the one in use. The table may be null.
void MacSetUniforms(GLuint program, ID3DXConstantTable* table, const ShaderConstants& registers);
void MacSetSamplers(GLuint program, ID3DXConstantTable* table);
