#pragma once

// Programs made of a vertex and a pixel shader, and the constants that they are given.

#include "direct3d/programs/ShaderPairs.h"
#include "direct3d/shaders/ShaderTokens.h"

class IDirect3DDevice_Mac;
class ShaderObject;

// The inputs that the byte code of a vertex shader declares, with their registers.
AttribBindings MacParseShaderBindings(ShaderTokens vertexShader);

// Links the current variants. A pair that OpenGL refuses is logged with its names and has no program.
ShaderPair PLXLinkProgram(IDirect3DDevice_Mac& device, const ShaderObject& vertexShader,
                          const ShaderObject& pixelShader);

// Gives the program, which must be the one in use, all constants that changed since it had them last.
void PLXDynamicSetUniforms(IDirect3DDevice_Mac& device, ShaderPair& pair);
