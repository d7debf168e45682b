#pragma once

// Finds the attributes, uniforms and samplers of a linked program by the names that the translation gave
// them.

#include <cstdint>
#include <set>
#include <string>
#include <unordered_map>

#include "direct3d/d3dx9.h"
#include "direct3d/resources/Formats.h"
#include "platform/opengl/OpenGLTypes.h"

struct ShaderNeeds;
struct VSSamplerMappings;

// One input of a vertex shader.
struct ShaderAttribBinding {
    DWORD usage; // D3DDECLUSAGE
    DWORD usageIndex;
    int32_t location; // The input register of a shader, the attribute's location in a linked program.

    struct less {
        bool operator()(const ShaderAttribBinding& a, const ShaderAttribBinding& b) const {
            return a.usage != b.usage ? a.usage < b.usage : a.usageIndex < b.usageIndex;
        }
    };
};
using AttribBindings = std::set<ShaderAttribBinding, ShaderAttribBinding::less>;

// Uniforms that don't come from a constant have these numbers in place of a register.
inline constexpr uint32_t UniformWindowFlip = 4096;
inline constexpr uint32_t UniformAlphaTestRef = 4097;
inline constexpr uint32_t UniformFogVertex = 4098;
inline constexpr uint32_t UniformFogPixel = 4099;
inline constexpr uint32_t UniformTextureSize = 8192; // Of sampler 0; the others follow.

// One uniform of a linked program.
struct UniformMapping {
    D3DXREGISTER_SET kind = D3DXRS_FLOAT4;
    uint32_t firstRegister = 0;
    GLint location = -1;
    uint32_t count = 1;       // Registers that are uploaded through this location.
    bool pixelShader = false; // The registers are the pixel shader's.
    bool dirty = true;
    D3D_SHADER_VECTOR cached{}; // What was last uploaded.
};
using UniformMap = std::unordered_map<std::string, UniformMapping>;

namespace GLSLTranslator {

void BuildAttributeBindings(GLuint program, const AttribBindings& declared, AttribBindings& out);

// Building empties both maps first. With perElement each register of an array has an entry of its own.
void BuildUniformMap(GLuint program, ID3DXConstantTable* table, UniformMap& uniforms, UniformMap& specials,
                     const ShaderNeeds* needs, bool pixelShader, bool perElement);
void AppendUniformsToMap(GLuint program, ID3DXConstantTable* table, UniformMap& uniforms,
                         UniformMap& specials, const ShaderNeeds* needs, bool pixelShader, bool perElement);
// For the registers that a preshader writes, from the words of its "PRSI" comment.
void AppendPRESUniformsToMap(GLuint program, const DWORD* prsi, UniformMap& uniforms, bool pixelShader);

// Both need the program to be the current one.
void SetSamplers(GLuint program, ID3DXConstantTable* table);
void SetSamplersVS(GLuint program, ID3DXConstantTable* vertexTable, ID3DXConstantTable* pixelTable,
                   VSSamplerMappings& mapping);

} // namespace GLSLTranslator
