/*
 * Keeps the tables of constants that a shader uses, names registers from them and prints their
 * GLSL declarations. Entries come from the D3DX constant table, from the preshader's outputs, from
 * DEF instructions and from the translator's own special uniforms, and are keyed by first
 * register. GetUniform finds the entry for a register, and Uniform::GetName turns it into text.
 * GetUniformDeclarations prints what the tables hold at that moment, so it belongs after the code
 * that may still add uniforms. With bindableUniforms set, one array replaces the separate float
 * entries of the constant table and the preshader.
 */
#include "direct3d/shaders/glsl/Translator.h"

#include <algorithm>
#include <optional>

#include "direct3d/device/ShaderConstants.h"
#include "direct3d/shaders/ProgramBindings.h"
#include "direct3d/shaders/ShaderNeeds.h"
#include "direct3d/shaders/TextFormat.h"
#include "direct3d/shaders/TextPieces.h"
#include "direct3d/shaders/glsl/Names.h"
#include "direct3d/shaders/glsl/Settings.h"

namespace GLSLTranslator {

namespace {

constexpr unsigned BindableRegisters = 256;

// Six significant digits, independent of the locale. A whole number such as 1 is written without a
// decimal point, which is fine inside the vec4 constructor because it converts integers.
std::string FormatNumber(float value) {
    constexpr int digits = 6;
    char text[32];
    return {text,
            std::to_chars(text, std::end(text), MakeFinite(value), std::chars_format::general, digits).ptr};
}
// Lets AppendDefinition handle float and integer values with the same code.
int32_t FormatNumber(int32_t value) {
    return value;
}

void AppendDefinition(std::string& out, std::string_view type, std::string_view name, const auto& value) {
    Append(out, "const ", type, ' ', name, " = ", type, '(', FormatNumber(value[0]), ", ",
           FormatNumber(value[1]), ", ", FormatNumber(value[2]), ", ", FormatNumber(value[3]), ");\n");
}

// Nothing for a class of constants that can't be a uniform.
std::optional<uint64_t> CountRegisters(const D3DXCONSTANT_DESC& constant) {
    if (constant.RegisterSet == D3DXRS_BOOL)
        return constant.Elements;
    switch (constant.Class) {
    case D3DXPC_SCALAR:
    case D3DXPC_VECTOR:
        return constant.Elements;
    case D3DXPC_MATRIX_ROWS:
        // A matrix takes one register per row or per column, depending on its class: three 4x4
        // matrices take 12. The 64-bit product can't overflow before AddConstant checks it.
        return uint64_t{constant.Elements} * constant.Rows;
    case D3DXPC_MATRIX_COLUMNS:
        return uint64_t{constant.Elements} * constant.Columns;
    case D3DXPC_STRUCT:
        return constant.RegisterCount;
    default:
        return std::nullopt;
    }
}

// The uniform that begins at the register or below it.
template <class Uniforms>
auto* FindBelow(const Uniforms& uniforms, unsigned reg) {
    // upper_bound finds the first uniform that begins above the register, so the one before it is
    // the nearest candidate. It may end before the register; callers that care have to ask Covers.
    const auto next = uniforms.upper_bound(reg);
    return next == uniforms.begin() ? nullptr : &std::prev(next)->second;
}

} // namespace

std::string Translator::Uniform::GetName(unsigned reg) const {
    // Register 5 in an array that begins at 3 becomes name[2]. The register must not lie below
    // first, or the unsigned difference wraps.
    return elements == 1 ? name : Concat(name, '[', reg - first, ']');
}

std::string Translator::Uniform::GetName(unsigned reg, std::string_view relativeIndex) const {
    // The index is dropped for a single register, because in GLSL an index on a vec4 would select
    // a component.
    if (elements == 1)
        return name;
    // The casts are needed because GLSL subscripts must be integers.
    if (reg == first)
        return Concat(name, "[int(", relativeIndex, ")]");
    return Concat(name, '[', reg - first, " + int(", relativeIndex, ")]");
}

std::string Translator::Uniform::GetDeclaration() const {
    // Limited to float uniforms at register 0, which is where AddUniformsFromCTAB puts the array
    // for the whole register range.
    const bool bindable = GetSettings().bindableUniforms && set == D3DXRS_FLOAT4 && first == 0;
    const std::string_view type = set == D3DXRS_BOOL ? "bool" : set == D3DXRS_INT4 ? "ivec4" : "vec4";
    std::string text = Concat(bindable ? "bindable uniform " : "uniform ", type, ' ', name);
    if (elements >= 2)
        Append(text, '[', elements, ']');
    return text + ";\n";
}

bool Translator::AddUniformsFromCTAB(const DWORD* byteCode) {
    ID3DXConstantTable* table = nullptr;
    const HRESULT found = D3DXGetShaderConstantTable(byteCode, &table);
    // A shader without a constant table is valid and counts as success; other failures don't.
    if (FAILED(found))
        return found == D3DERR_NOTFOUND;
    const bool complete = AddConstants(*table);
    table->Release();
    if (GetSettings().bindableUniforms)
        m_floatUniforms[0] = {m_pixelShader ? "ps_c" : "vs_c", D3DXRS_FLOAT4, 0, BindableRegisters};
    return complete;
}

bool Translator::AddConstants(ID3DXConstantTable& table) {
    D3DXCONSTANTTABLE_DESC description;
    if (table.GetDesc(&description) != S_OK)
        return false;
    for (UINT i = 0; i < description.Constants; ++i) {
        D3DXCONSTANT_DESC constant;
        // Passed in as the room for descriptions, which is one.
        UINT count = 1;
        const D3DXHANDLE handle = table.GetConstant(nullptr, i);
        if (!handle || table.GetConstantDesc(handle, &constant, &count) != S_OK || !AddConstant(constant))
            return false;
    }
    return true;
}

bool Translator::AddConstant(const D3DXCONSTANT_DESC& constant) {
    const unsigned first = constant.RegisterIndex;
    switch (constant.RegisterSet) {
    case D3DXRS_SAMPLER:
        // Sampler arrays get one name per element, cut off at the end of m_samplerNames. Samplers
        // add no uniform here; they are declared from m_samplers.
        for (unsigned i = 0; i < constant.Elements && first + i < m_samplerNames.size(); ++i)
            m_samplerNames[first + i] = FormatSamplerName(constant.Name, first, i, m_pixelShader);
        return true;
    case D3DXRS_FLOAT4:
        if (GetSettings().bindableUniforms)
            return true;
        break;
    case D3DXRS_INT4:
    case D3DXRS_BOOL:
        break;
    default:
        Error("Unknown constant register set");
        return false;
    }
    if (!constant.Name || !*constant.Name)
        return false;

    const std::optional<uint64_t> elements = CountRegisters(constant);
    if (!elements) {
        Error("Unexpected constant class");
        return false;
    }
    // Checked before the count is narrowed to unsigned below, so the cast loses nothing.
    if (*elements > ShaderConstants::FloatCount) {
        Error("Too many constant registers");
        return false;
    }
    Uniforms& uniforms = constant.RegisterSet == D3DXRS_FLOAT4 ? m_floatUniforms
                         : constant.RegisterSet == D3DXRS_INT4 ? m_integerUniforms
                                                               : m_boolUniforms;
    // An entry that already begins at this register is replaced. A count of 0 is raised to 1, so
    // the uniform still covers its own register.
    uniforms[first] = {constant.Name, constant.RegisterSet, first,
                       std::max(1U, static_cast<unsigned>(*elements))};
    return true;
}

void Translator::AddUniformsFromPRES() {
    if (GetSettings().bindableUniforms)
        return;
    const auto preshader = FindShaderComment(m_tokens, CommentPRES);
    // The output description is a comment nested inside the preshader's comment, so it is searched
    // for there and not in the whole shader.
    const auto outputs = preshader ? FindShaderComment(*preshader, CommentPRSI) : std::nullopt;
    if (!outputs || outputs->size() < 4)
        return;
    const uint64_t first = (*outputs)[0];
    const uint64_t count = (*outputs)[3];
    // The sum is formed in 64 bits, so large values can't wrap around and pass the check.
    if (first + count > ShaderConstants::FloatCount) {
        Error("Too many constant registers");
        return;
    }
    for (unsigned reg = first; reg < first + count; ++reg)
        m_floatUniforms[reg] = {FormatPreshaderOutputName(reg), D3DXRS_FLOAT4, reg, 1};
}

void Translator::AddDEFUniform(unsigned reg, const std::array<float, 4>& value) {
    // Only a new register changes the arrays. Defining one again just replaces its value, since
    // counting it twice would make its array too long.
    if (m_definedValues.insert_or_assign(reg, value).second)
        CompactDEFUniformsIntoArrays(reg);
}

// Joins a new definition with the arrays that end before it and begin behind it.
void Translator::CompactDEFUniformsIntoArrays(unsigned reg) {
    // With c4 and c6 defined, adding c5 absorbs c6 (2 elements), then finds that c4 ends at 5 and
    // yields c4 with 3 elements. As neighbors are joined on every call, one look to each side is
    // enough. A register's name can change here, from c5 to c4[1], so names should be taken only
    // after the definitions are in.
    unsigned first = reg;
    unsigned elements = 1;
    auto next = m_definedUniforms.upper_bound(reg);
    if (next != m_definedUniforms.end() && next->first == reg + 1) {
        elements += next->second.elements;
        // erase returns the following entry, so the one before next is still the nearest below the
        // register.
        next = m_definedUniforms.erase(next);
    }
    if (next != m_definedUniforms.begin()) {
        const Uniform& previous = std::prev(next)->second;
        if (previous.first + previous.elements == reg) {
            first = previous.first;
            elements += previous.elements;
        }
    }
    m_definedUniforms[first] = {Concat('c', first), D3DXRS_FLOAT4, first, elements};
}

void Translator::AddDEFUniform(unsigned reg, const std::array<int32_t, 4>& value) {
    m_definedIntegers[reg] = value;
    // Replaces a uniform of the constant table at this register. The value in m_definedIntegers
    // later makes the declaration a constant.
    m_integerUniforms[reg] = {Concat('i', reg), D3DXRS_INT4, reg, 1};
}

std::string Translator::GetInitsForDEFArrays() const {
    std::string text;
    for (const auto& [first, uniform] : m_definedUniforms) {
        // Single definitions get their value in the declaration, while arrays are declared without
        // one and need these assignments.
        if (uniform.elements == 1)
            continue;
        for (unsigned reg = first; reg < first + uniform.elements; ++reg) {
            // Arrays grow only by defined registers, so the value is always found.
            const auto& value = m_definedValues.at(reg);
            // The # flag keeps the decimal point, so 1 is written as 1.00000 and reads as a float.
            text += stringf("%s = vec4(%#g, %#g, %#g, %#g);\n", uniform.GetName(reg).c_str(),
                            MakeFinite(value[0]), MakeFinite(value[1]), MakeFinite(value[2]),
                            MakeFinite(value[3]));
        }
    }
    return text;
}

std::string Translator::GetUniformDeclarations() const {
    std::string text;
    for (const auto& [reg, uniform] : m_floatUniforms)
        text += uniform.GetDeclaration();
    for (const auto& [reg, uniform] : m_definedUniforms) {
        if (uniform.elements > 1)
            Append(text, "vec4 ", uniform.name, '[', uniform.elements, "];\n");
        else
            AppendDefinition(text, "vec4", uniform.name, m_definedValues.at(reg));
    }
    for (const auto& [reg, uniform] : m_integerUniforms) {
        const auto defined = m_definedIntegers.find(reg);
        if (defined == m_definedIntegers.end())
            text += uniform.GetDeclaration();
        else
            AppendDefinition(text, "ivec4", uniform.name, defined->second);
    }
    for (const auto& [reg, uniform] : m_boolUniforms)
        text += uniform.GetDeclaration();
    for (const auto& [reg, sampler] : m_samplers)
        text += GetSamplerDeclaration(sampler);
    return text;
}

std::string Translator::AddSpecialUniform(uint32_t number) {
    const std::string name = FormatSpecialUniformName(number);
    // The number serves as the key, so repeated requests still give one declaration. It shares the
    // map with the shader's float registers and would replace an entry with the same number.
    m_floatUniforms[number] = {name, D3DXRS_FLOAT4, number, 1};
    return name;
}

std::string Translator::AddWindowFlipUniform() {
    if (m_needs)
        m_needs->windowFlip = 1;
    return AddSpecialUniform(UniformWindowFlip);
}

std::string Translator::AddAlphaTestRefUniform() {
    if (m_needs)
        m_needs->alphaTestRef = 1;
    return AddSpecialUniform(UniformAlphaTestRef);
}

const Translator::Uniform* Translator::GetUniform(unsigned reg, D3DSHADER_PARAM_REGISTER_TYPE type,
                                                  bool relative) const {
    if (type == D3DSPR_CONST) {
        // Definitions in the shader take precedence over float uniforms for the same register.
        const Uniform* defined = FindBelow(m_definedUniforms, reg);
        if (defined && defined->Covers(reg))
            return defined;
    }
    const Uniforms& uniforms = type == D3DSPR_CONST       ? m_floatUniforms
                               : type == D3DSPR_CONSTBOOL ? m_boolUniforms
                                                          : m_integerUniforms;
    const Uniform* uniform = FindBelow(uniforms, reg);
    // A relative access may start beyond the end of its array, because the index can bring it
    // back: with four registers from c0, a base of c6 still finds that array. A direct access must
    // be covered, otherwise the result is null.
    return uniform && (relative || uniform->Covers(reg)) ? uniform : nullptr;
}

} // namespace GLSLTranslator
