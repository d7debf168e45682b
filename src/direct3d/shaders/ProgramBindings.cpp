/*
 * Connects the names in a linked OpenGL program with the Direct3D registers that feed them. The
 * uniform functions walk a shader's constant table, ask OpenGL for each name's location and record
 * only those that exist, so a missing entry means there is nothing to upload. Ordinary constants
 * and the translator's own special uniforms go into separate maps. Samplers aren't recorded there:
 * SetSamplers and SetSamplersVS write their texture units straight into the program, which must be
 * the current one.
 */
#include "direct3d/shaders/ProgramBindings.h"

#include <algorithm>
#include <array>

#include "direct3d/d3dx/ConstantTable.h"
#include "direct3d/device/ShaderConstants.h"
#include "direct3d/shaders/ShaderNeeds.h"
#include "direct3d/shaders/TextPieces.h"
#include "direct3d/shaders/glsl/Names.h"
#include "direct3d/shaders/glsl/Settings.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/win32/runtime/Runtime.h"

namespace GLSLTranslator {

namespace {

// Calls the function with each sampler register that a table names. Those that no texture unit can serve are
// left out.
void ForEachSampler(ID3DXConstantTable* table, bool pixelShader, const auto& visit) {
    ForEachConstant(table, [&](const D3DXCONSTANT_DESC& constant) {
        if (constant.RegisterSet != D3DXRS_SAMPLER)
            return;
        const unsigned first = constant.RegisterIndex;
        // An array takes one register per element. If MaximumSamplers were 16, an array of four at
        // register 14 would be visited for 14 and 15 only.
        for (unsigned i = 0; i < constant.Elements && first + i < MaximumSamplers; ++i)
            visit(first + i, FormatSamplerName(constant.Name, first, i, pixelShader));
    });
}

bool IsUniform(const D3DXCONSTANT_DESC& constant) {
    // With bindable uniforms the float registers aren't looked up one by one, so they get no
    // entries.
    const bool bound = GetSettings().bindableUniforms && constant.RegisterSet == D3DXRS_FLOAT4;
    // Testing the name here lets callers turn it into a std::string. The last comparison refuses
    // class values beyond the known ones, as D3DXPC_STRUCT is the highest of them.
    return !bound && constant.RegisterSet != D3DXRS_SAMPLER && constant.Name && *constant.Name &&
           constant.Class != D3DXPC_OBJECT && constant.Class <= D3DXPC_STRUCT;
}

void AddUniform(GLuint program, UniformMap& uniforms, const std::string& name, UniformMapping mapping) {
    mapping.location = glGetUniformLocation(program, name.c_str());
    // OpenGL answers -1 for names that aren't active uniforms. AppendUniformsToMap relies on their
    // absence from the map.
    if (mapping.location >= 0)
        uniforms[name] = mapping;
}

void AddSpecialUniform(GLuint program, UniformMap& specials, uint32_t number, bool pixelShader) {
    // The number serves twice: it forms the name, and as firstRegister it tells later which
    // special value is meant.
    AddUniform(program, specials, FormatSpecialUniformName(number),
               {.firstRegister = number, .pixelShader = pixelShader});
}

// What the translated text asks for beside the shader's own constants.
void AddNeededUniforms(GLuint program, UniformMap& specials, const ShaderNeeds& needs, bool pixelShader) {
    // Both masks have one bit per sampler, so 5 asks for the sizes of samplers 0 and 2. An entry
    // that is already there, perhaps from the other shader, is kept.
    for (uint32_t sampler = 0; sampler < MaximumSamplers; ++sampler)
        if ((needs.texDimsSamplers | needs.vsTexDimsSamplers) >> sampler & 1 &&
            !specials.contains(FormatSpecialUniformName(UniformTextureSize + sampler)))
            AddSpecialUniform(program, specials, UniformTextureSize + sampler, pixelShader);
    if (needs.windowFlip)
        AddSpecialUniform(program, specials, UniformWindowFlip, pixelShader);
    if (needs.alphaTestRef)
        AddSpecialUniform(program, specials, UniformAlphaTestRef, pixelShader);
}

// One uniform can't be fed by both shaders.
void ReportShared(const UniformMap& uniforms, const std::string& name, bool pixelShader) {
    // This only reports. Which shader's entry remains is decided in AppendUniformsToMap.
    const auto found = uniforms.find(name);
    if (found != uniforms.end() && found->second.pixelShader != pixelShader)
        OutputDebugStringA(Concat("Both shaders of a program have a constant ", name, '\n').c_str());
}

} // namespace

void BuildAttributeBindings(GLuint program, const AttribBindings& declared, AttribBindings& out) {
    out.clear();
    for (const auto& input : declared) {
        // The name is built from the declared location, but the one recorded is where the linker
        // really put the attribute. Inputs that the program doesn't use are left out.
        const GLint location =
            glGetAttribLocation(program, FormatAttributeName(input.location, input.usage).c_str());
        if (location >= 0)
            out.insert({input.usage, input.usageIndex, location});
    }
}

void BuildUniformMap(GLuint program, ID3DXConstantTable* table, UniformMap& uniforms, UniformMap& specials,
                     const ShaderNeeds* needs, bool pixelShader, bool perElement) {
    // Both maps are emptied, so the constants of a program's second shader have to be added with
    // AppendUniformsToMap.
    uniforms.clear();
    specials.clear();
    AppendUniformsToMap(program, table, uniforms, specials, needs, pixelShader, perElement);
}

void AppendUniformsToMap(GLuint program, ID3DXConstantTable* table, UniformMap& uniforms,
                         UniformMap& specials, const ShaderNeeds* needs, bool pixelShader, bool perElement) {
    ForEachConstant(table, [&](const D3DXCONSTANT_DESC& constant) {
        if (!IsUniform(constant))
            return;
        const std::string name = constant.Name;
        ReportShared(uniforms, name, pixelShader);
        UniformMapping mapping{.kind = constant.RegisterSet,
                               .firstRegister = constant.RegisterIndex,
                               .count = constant.RegisterCount,
                               .pixelShader = pixelShader};
        // Here one entry covers the whole constant, and a later one of the same name replaces it.
        // With perElement the first entry stays.
        if (!perElement) {
            AddUniform(program, uniforms, name, mapping);
            return;
        }
        if (uniforms.contains(name))
            return;
        // The bare name stands for element 0. A constant at register 10 with three registers gives
        // "name" for 10, "name[1]" for 11 and "name[2]" for 12, each with a count of 1.
        mapping.count = 1;
        AddUniform(program, uniforms, name, mapping);
        // OpenGL drops the end of an array that no shader reads, so each element is asked for.
        const unsigned count = std::min(constant.RegisterCount, ShaderConstants::FloatCount);
        for (unsigned i = 1; i < count && uniforms.contains(name); ++i) {
            mapping.firstRegister = constant.RegisterIndex + i;
            AddUniform(program, uniforms, Concat(name, '[', i, ']'), mapping);
        }
    });

    if (needs)
        AddNeededUniforms(program, specials, *needs, pixelShader);
    AddSpecialUniform(program, specials, pixelShader ? UniformFogPixel : UniformFogVertex, pixelShader);
}

void AppendPRESUniformsToMap(GLuint program, const DWORD* prsi, UniformMap& uniforms, bool pixelShader) {
    if (GetSettings().bindableUniforms)
        return;
    // These are the words that the PRSI listing calls Index and Count, so prsi must point behind
    // the tag. Adding them in 64 bits can't wrap. With 4 and 3, registers 4, 5 and 6 are asked
    // for.
    const uint64_t first = prsi[0];
    const uint64_t end = std::min<uint64_t>(first + prsi[3], ShaderConstants::FloatCount);
    for (uint64_t reg = first; reg < end; ++reg) {
        const std::string name = FormatPreshaderOutputName(static_cast<unsigned>(reg));
        if (!uniforms.contains(name))
            AddUniform(program, uniforms, name,
                       {.firstRegister = static_cast<uint32_t>(reg), .pixelShader = pixelShader});
    }
}

void SetSamplers(GLuint program, ID3DXConstantTable* table) {
    // glUniform1i works on the program in use, whatever program the location came from. A pixel
    // sampler's texture unit is its register number.
    const auto set = [program](unsigned reg, const std::string& name) {
        const GLint location = glGetUniformLocation(program, name.c_str());
        if (location >= 0)
            glUniform1i(location, static_cast<GLint>(reg));
    };
    ForEachSampler(table, true, set);
    // Samplers that the table doesn't name.
    for (unsigned reg = 0; reg < MaximumSamplers; ++reg)
        set(reg, FormatSamplerName(nullptr, reg, 0, true));
}

void SetSamplersVS(GLuint program, ID3DXConstantTable* vertexTable, ID3DXConstantTable* pixelTable,
                   VSSamplerMappings& mapping) {
    // -1 marks vertex samplers without a texture unit.
    mapping.units.fill(-1);
    std::array<bool, MaximumSamplers> taken{};
    // Pixel samplers keep the units that equal their registers, so these must be marked before any
    // vertex sampler looks for a free one.
    ForEachSampler(pixelTable, true, [&](unsigned reg, const std::string&) { taken[reg] = true; });
    ForEachSampler(vertexTable, false, [&](unsigned reg, const std::string& name) {
        // The search runs from the highest unit down. If 16 units exist and only 15 is taken,
        // rend() - free is 15, which gives unit 14. When none is free, the sampler keeps its -1.
        const auto free = std::find(taken.rbegin(), taken.rend(), false);
        if (reg >= mapping.units.size() || free == taken.rend())
            return;
        *free = true;
        // The unit is recorded and stays taken even if the program has no uniform of that name.
        mapping.units[reg] = static_cast<int32_t>(taken.rend() - free) - 1;
        const GLint location = glGetUniformLocation(program, name.c_str());
        if (location >= 0)
            glUniform1i(location, mapping.units[reg]);
    });
}

} // namespace GLSLTranslator
