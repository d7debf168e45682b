#pragma once

// What the words of shader assembly stand for in byte code, and what ARB programs call them.
//
// A lookup copies the row it finds. Where it finds none it returns false and copies a row without names.
// Only the low 16 bits of a version count.

#include <string>
#include <string_view>

#include "direct3d/d3d9shader.h"
#include "direct3d/d3d9types.h"

struct shaderOpcode_t {
    const char* name = "";
    const char* arbName = "";
    int operands = 0; // The destination included, tokens of relative addresses not.
    unsigned opcode = 0;
    bool scalar = false; // Works on one component, which it repeats.
};

struct registerEntry_t {
    const char* name = "";
    D3DSHADER_PARAM_REGISTER_TYPE type = static_cast<D3DSHADER_PARAM_REGISTER_TYPE>(0x7FFFFFFF);
    int number = 0; // -1 where the number follows the name.
    const char* arbName = "";
};

struct usageMappingDX9_t {
    const char* name = "";
    D3DDECLUSAGE usage = D3DDECLUSAGE_POSITION;
    const char* arbName = "";
    int count = 0; // How many indices ARB programs know.
};

bool D3DShader_FindOpcodeDesc(unsigned version, const std::string& name, shaderOpcode_t* out);
bool D3DShader_FindOpcodeDesc(unsigned version, unsigned opcode, shaderOpcode_t* out);
bool D3DShader_FindRegisterDesc(unsigned version, const std::string& name, registerEntry_t* out);
bool D3DShader_FindRegisterDesc(unsigned version, D3DSHADER_PARAM_REGISTER_TYPE type, int number,
                                registerEntry_t* out);
bool D3DShader_FindUsageDesc(D3DDECLUSAGE usage, usageMappingDX9_t* out);
bool D3DShader_FindUsageDesc(std::string_view name, usageMappingDX9_t* out);
// Registers that only outputs have. Output registers and integer constants of the same type don't count.
bool D3DShader_IsOutputReg(int type);

// Short tables of names and the bits that they set.

struct ShaderWord {
    std::string_view name;
    DWORD value;
    const char* arbName = "";
};

// Comparisons, in bits 16 to 18 of an instruction.
inline constexpr ShaderWord sConditionalMappingDX9[] = {
    {"gt", D3DSPC_GT, "GT"}, {"eq", D3DSPC_EQ, "EQ"}, {"ge", D3DSPC_GE, "GE"},
    {"lt", D3DSPC_LT, "LT"}, {"ne", D3DSPC_NE, "NE"}, {"le", D3DSPC_LE, "LE"},
};

// In bits 24 to 27 of a source. The "-" at the end stands for one before the register.
inline constexpr ShaderWord sSrcModMappingDX9[] = {
    {"-", 1},  {"bias", 2}, {"bias-", 3}, {"bx2", 4}, {"bx2-", 5}, {"1-", 6},    {"x2", 7}, {"x2-", 8},
    {"dz", 9}, {"db", 9},   {"dw", 10},   {"da", 10}, {"abs", 11}, {"abs-", 12}, {"!", 13},
};

// Result shifts, in bits 24 to 27 of a destination.
inline constexpr ShaderWord sDstShiftDX9[] = {
    {"x2", 1}, {"x4", 2}, {"x8", 3}, {"d2", 15}, {"d4", 14}, {"d8", 13},
};

inline constexpr ShaderWord sDstModDX9[] = {
    {"sat", D3DSPDM_SATURATE, "SAT"},
    {"pp", D3DSPDM_PARTIALPRECISION},
    {"centroid", D3DSPDM_MSAMPCENTROID},
};

inline constexpr ShaderWord sTextureTypeMappingDX9[] = {
    {"2d", D3DSTT_2D},
    {"cube", D3DSTT_CUBE},
    {"volume", D3DSTT_VOLUME},
};

// ARB programs' names for the targets of textures, by eShaderTextureType.
inline constexpr const char* sTextureTypeList[] = {"1D",   "2D",       "RECT",      "3D",
                                                   "CUBE", "SHADOW2D", "SHADOWRECT"};

// The row with the name or value. Null for none.
template <size_t count>
constexpr const ShaderWord* FindShaderWord(const ShaderWord (&table)[count], std::string_view name) {
    for (const auto& word : table)
        if (word.name == name)
            return &word;
    return nullptr;
}
template <size_t count>
constexpr const ShaderWord* FindShaderWord(const ShaderWord (&table)[count], DWORD value) {
    for (const auto& word : table)
        if (word.value == value)
            return &word;
    return nullptr;
}
