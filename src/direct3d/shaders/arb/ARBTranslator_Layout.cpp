// The declarations above a program's body, in their order. Some add instructions to the body's end.

#include <algorithm>

#include "direct3d/shaders/arb/ARBTranslator.h"

namespace {

constexpr unsigned FirstFreeParameter = 64; // Where a program has no constants.

// The names are texts, or a letter with each number.
void AppendTemporaries(std::string& out, std::string_view prefix, const auto& names) {
    // The first name follows "TEMP " and the others a comma, so prefix r with 0 and 2 gives "TEMP
    // r0, r2;". An empty list adds nothing, as a bare TEMP would be a syntax error.
    std::string_view separator = "TEMP ";
    for (const auto& name : names) {
        Append(out, separator, prefix, name);
        separator = ", ";
    }
    if (!names.empty())
        out += ";\n";
}

} // namespace

void ARBTranslator::DeclareInputs() {
    if (!m_pixelShader) {
        for (const auto& [reg, attribute] : m_attributes)
            m_declarations += attribute.GetDeclaration();
        AdjustVSTexcoords();
        return;
    }
    if (m_major >= 3)
        return;
    if (GetUse(D3DSPR_INPUT, 0))
        m_declarations += "ATTRIB v0 = fragment.color.primary;\n";
    if (GetUse(D3DSPR_INPUT, 1))
        m_declarations += "ATTRIB v1 = fragment.color.secondary;\n";
    // The capital T is the interpolated coordinate. The small t, declared in DeclareTemporaries,
    // is a writable temporary for the same register number, and ARB names are case-sensitive.
    for (unsigned i = 0; i < CoordinateCount; ++i)
        if (GetUse(D3DSPR_TEXTURE, i))
            Append(m_declarations, "ATTRIB T", i, " = fragment.texcoord[", i, "];\n");
}

void ARBTranslator::DeclareTemporaries() {
    if (m_pixelShader && HasTextureResults())
        AppendTemporaries(m_declarations, "t", GetUsed(D3DSPR_TEXTURE));
    AppendTemporaries(m_declarations, "r", GetUsed(D3DSPR_TEMP));
    // Pixel shaders are left out because their texture registers have the same type number as a0.
    if (!m_pixelShader)
        for (const unsigned reg : GetUsed(D3DSPR_ADDR))
            Append(m_declarations, "ADDRESS a", reg, ";\n");
}

void ARBTranslator::DeclareOutputs() {
    if (!m_pixelShader)
        FillVSTexcoords();
    // AddDestination clamps with z and w, which are 0 and 1, and sets the flag while the body is
    // translated. The check therefore has to come after the body.
    if (m_needsTexcoordConstant)
        m_declarations += "PARAM cTXC = { 1.0, -1.0, 0.0, 1.0 };\n";

    constexpr struct {
        D3DSHADER_PARAM_REGISTER_TYPE type;
        unsigned reg;
        std::string_view declaration;
    } outputs[] = {
        {D3DSPR_ATTROUT, 0, "OUTPUT oD0 = result.color.primary;\n"},
        {D3DSPR_ATTROUT, 1, "OUTPUT oD1 = result.color.secondary;\n"},
        {D3DSPR_RASTOUT, 0, "OUTPUT oPos = result.position;\n"},
        {D3DSPR_RASTOUT, 1, "OUTPUT oFog = result.fogcoord;\n"},
        {D3DSPR_RASTOUT, 2, "OUTPUT oPts = result.pointsize;\n"},
        {D3DSPR_DEPTHOUT, 0, "OUTPUT oDepth = result.depth;\n"},
    };
    for (const auto& [type, reg, declaration] : outputs)
        if (GetUse(type, reg))
            m_declarations += declaration;

    // ARB programs have one colour output, so writes to the others are dropped.
    if (!m_pixelShader || m_major < 2)
        return;
    // As plain temporaries they keep the instructions that write them valid.
    for (unsigned i = 1; i < 4; ++i)
        if (GetUse(D3DSPR_COLOROUT, i))
            Append(m_declarations, "TEMP oC", i, ";\n");
    if (GetUse(D3DSPR_COLOROUT, 0)) {
        m_declarations += "OUTPUT oC0 = result.color;\n";
        m_needs.colorOutputs = 1;
    }
}

void ARBTranslator::DeclareConstants() {
    const bool isIndexed = !m_pixelShader && GetUse(D3DSPR_ADDR, 0);
    // A relative read marks just the register it starts from as used. Whatever this call adds has
    // to be there before GetUsed is asked below.
    if (isIndexed)
        UseConstantsFromCTAB();
    unsigned parameter = FirstFreeParameter;
    if (const std::vector<unsigned> constants = GetUsed(D3DSPR_CONST); !constants.empty()) {
        parameter = constants.back() + 1;
        // The end is exclusive: with c3 to c10 in use the range is 3 to 11 and the array has 11
        // entries. This relies on GetUsed returning ascending numbers.
        m_needs.constRanges.emplace_back(constants.front(), parameter);
        // An indexed array must also reach the highest definition, so one at c20 raises the size
        // to 21. The range recorded above stays as it was.
        if (isIndexed && !m_definitions.empty())
            parameter = std::max(parameter, m_definitions.rbegin()->first + 1);
        Append(m_declarations, "PARAM c[", parameter, "] = { ", GetConstantArray(parameter, isIndexed),
               " };\n");
    }
    if (m_pixelShader)
        DeclarePixelParameters(parameter);
    // This comes last because DeclarePixelParameters can still add a temporary.
    AppendTemporaries(m_declarations, "", m_temporaries);
}

// Relative reads find the shader's own definitions too.
std::string ARBTranslator::GetConstantArray(unsigned count, bool withDefinitions) const {
    std::string text;
    unsigned first = 0;
    // Adds the parameters from first up to, but not including, end. With 8 constants and a
    // definition at c3 the array becomes program.local[0..2], the definition's values,
    // program.local[4..7]. Neighbouring definitions leave an empty stretch, which adds nothing. A
    // first above 0 means that there is text already, so a comma is due.
    const auto addParametersUpTo = [&](unsigned end) {
        if (first < end)
            Append(text, first ? ", " : "", "program.local[", first, "..", end - 1, ']');
    };
    for (const auto& [reg, value] : m_definitions) {
        // The map is in ascending order, so the definitions after this one lie outside the array
        // too.
        if (!withDefinitions || reg >= count)
            break;
        addParametersUpTo(reg);
        Append(text, reg ? ", " : "", value);
        first = reg + 1;
    }
    addParametersUpTo(count);
    return text;
}

void ARBTranslator::DeclarePixelParameters(unsigned parameter) {
    // Binds a name to the next free parameter and returns that parameter's index. If the constants
    // end at c7, the first name gets program.local[8] and the next one 9.
    const auto declare = [&](const std::string& name) {
        Append(m_declarations, "PARAM ", name, " = program.local[", parameter, "];\n");
        return parameter++;
    };
    if (m_readsPosition) {
        m_needs.windowFlip = 1;
        m_needs.windowFlipParam = declare("plxWindowFlip");
        AddTempRegister("vPos");
        // Scales x and y by the parameter's x and y and then adds its z and w, before the body
        // reads vPos.
        m_prologue += "MAD vPos, vPosGL, plxWindowFlip.xyxx, plxWindowFlip.zwzz;\n";
    }
    for (unsigned sampler = 0; sampler < MaximumSamplers; ++sampler) {
        if (IsScaledRectangle(D3DShader_GetTT(sampler, m_resolvedTypes))) {
            m_needs.texDimsSamplers |= 1u << sampler;
            m_needs.texDimsParams[sampler] = static_cast<int32_t>(declare(Concat("texDims", sampler)));
        }
    }
}
