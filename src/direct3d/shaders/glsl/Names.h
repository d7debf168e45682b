#pragma once

// Names that a generated text declares and that a linked program is asked for.

#include <cstdint>
#include <string>

#include "platform/win32/WindowsTypes.h"

namespace GLSLTranslator {

// Colours have a name of their own while they reach the shader as blue, green, red, alpha.
std::string FormatAttributeName(unsigned reg, DWORD usage);

// Of one element of an array of samplers that begins at the register. Null for a sampler that no table names.
std::string FormatSamplerName(const char* name, unsigned reg, unsigned element, bool pixelShader);

std::string FormatPreshaderOutputName(unsigned reg);

// Of the uniforms that have numbers from UniformWindowFlip on.
std::string FormatSpecialUniformName(uint32_t number);

} // namespace GLSLTranslator
