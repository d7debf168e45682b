/*
 * Works out the names and declaration texts of attributes, varyings and samplers. A dcl
 * instruction records what a register means or appends to the prologue a statement that defines
 * the register's variable. Operands are named from these records, so a declaration has to come
 * before the instructions that use its register. Up to version 2 varyings are recorded only when
 * an operand names them; their declarations can therefore be built only after the last
 * instruction.
 */
#include "direct3d/shaders/glsl/Translator.h"

#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/TextPieces.h"
#include "direct3d/shaders/glsl/Names.h"
#include "direct3d/shaders/glsl/Settings.h"

namespace GLSLTranslator {

namespace {

std::string GetUsageName(DWORD usage) {
    usageMappingDX9_t description;
    D3DShader_FindUsageDesc(static_cast<D3DDECLUSAGE>(usage), &description);
    return description.name;
}

} // namespace

void Translator::TranslateDcl(ShaderTokenReader& in) {
    const DWORD declaration = in.Read();
    const DWORD token = in.Read();
    const DWORD usage = declaration & D3DSP_DCL_USAGE_MASK;
    const DWORD usageIndex = (declaration & D3DSP_DCL_USAGEINDEX_MASK) >> D3DSP_DCL_USAGEINDEX_SHIFT;
    const unsigned reg = RegisterNumber(token);
    switch (RegisterType(token)) {
    case D3DSPR_INPUT:
        DeclareInput(reg, {usage, usageIndex});
        break;
    case D3DSPR_OUTPUT:
        if (m_pixelShader)
            Error("DCL: Unexpected output for pixel shader");
        else
            DeclareOutput(reg, {usage, usageIndex});
        break;
    case D3DSPR_TEXTURE:
        break;
    case D3DSPR_SAMPLER:
        // The type bits are merged into one value for all samplers, which GetTextureType passes on
        // at each request.
        m_requestedTypes =
            AddDeclaredTextureType(reg, declaration & D3DSP_TEXTURETYPE_MASK, m_requestedTypes);
        break;
    case D3DSPR_MISCTYPE:
        DeclareMisc(reg);
        break;
    default:
        Error(Concat("DCL: Unknown register type '", static_cast<unsigned>(RegisterType(token)), "'"));
    }
}

void Translator::DeclareInput(unsigned reg, const Semantic& semantic) {
    if (m_pixelShader) {
        // From version 3 on the semantic is needed to find the varying's name. The two colour
        // inputs of version 2, v0 and v1, need no entry: GetPixelRegisterName adds their varyings
        // on use.
        if (m_major > 2)
            m_declaredVaryings[reg] = semantic;
        else if (m_major < 2 || reg > 1)
            Error("DCL: Unsupported input");
        return;
    }
    const bool isNew = m_attributes.emplace(reg, semantic).second;
    const std::string attribute = FormatAttributeName(reg, semantic.usage);
    const std::string name = Concat('v', reg);
    // Operands name the input v and its number, so an attribute with another name needs a
    // variable, here with x and z swapped: (0.1, 0.2, 0.3, 1.0) is read as (0.3, 0.2, 0.1, 1.0). A
    // second dcl of the register must not define the variable again.
    if (isNew && attribute != name)
        Append(m_prologue, "vec4 ", name, " = ", attribute, ".zyxw;\n");
}

void Translator::DeclareOutput(unsigned reg, const Semantic& semantic) {
    m_declaredVaryings[reg] = semantic;
    // The usage index has four bits and so stays within the 16 entries.
    if (semantic.usage == D3DDECLUSAGE_TEXCOORD)
        m_coordinateOutputs[semantic.usageIndex] = static_cast<int>(reg);
}

void Translator::DeclareMisc(unsigned reg) {
    if (reg == 0) {
        const std::string flip = AddWindowFlipUniform();
        // The uniform holds the scales in x and y and the offsets in z and w. With (1, -1, 0, 480)
        // a fragment at y = 100 gets vPos.y = 380.
        Append(m_prologue, "vec4 vPos = gl_FragCoord * ", flip, ".xyxx + ", flip, ".zwzz;\n");
    } else if (reg == 1) {
        const std::string_view face = GetSettings().avoidFacing           ? "-1.0"
                                      : GetSettings().workAroundFacingBug ? "gl_FrontFacing ? -1.0 : 1.0"
                                                                          : "gl_FrontFacing ? 1.0 : -1.0";
        Append(m_prologue, "vec4 vFace = vec4(", face, ");\n");
    } else {
        Error(Concat("DCL: Unsupported ps special input '", reg, "'"));
    }
}

std::string Translator::AddVarying(DWORD usage, DWORD usageIndex) {
    const Semantic varying{usage, usageIndex};
    m_legacyVaryings.insert(varying);
    return GetVaryingName(varying);
}

// An empty name means that the shader can't use this semantic. From version 3 on, names come from
// the semantic and not from the register: a vertex shader's o3 and a pixel shader's v1 link if
// both are declared with the same usage and index.
std::string Translator::GetVaryingName(const Semantic& varying) const {
    const DWORD index = varying.usageIndex;
    switch (varying.usage) {
    case D3DDECLUSAGE_POSITION:
        return index == 0 && !m_pixelShader ? "gl_Position" : "";
    case D3DDECLUSAGE_PSIZE:
        return index == 0 && !m_pixelShader ? "gl_PointSize" : "";
    case D3DDECLUSAGE_POSITIONT:
        return "";
    }
    if (m_major <= 2) {
        switch (varying.usage) {
        case D3DDECLUSAGE_TEXCOORD:
            return Concat("plxgl_Texcoord", index);
        case D3DDECLUSAGE_COLOR:
            return index == 0 ? "plxgl_FrontColor" : index == 1 ? "plxgl_FrontSecondaryColor" : "";
        case D3DDECLUSAGE_FOG:
            return index == 0 ? "plxgl_FogFragCoord" : "";
        case D3DDECLUSAGE_TESSFACTOR:
        case D3DDECLUSAGE_SAMPLE:
            return "";
        }
    }
    const std::string usage = GetUsageName(varying.usage);
    return usage.empty() ? "" : Concat("plx_Varying_", usage, index);
}

std::string Translator::GetAttributeDeclarations() const {
    std::string text;
    for (const auto& [reg, attribute] : m_attributes)
        Append(text, "attribute vec4 ", FormatAttributeName(reg, attribute.usage), "; // ",
               GetUsageName(attribute.usage), attribute.usageIndex, '\n');
    return text;
}

std::string Translator::GetVaryingDeclarations() const {
    std::string text;
    const auto declare = [&](const Semantic& varying) {
        const std::string name = GetVaryingName(varying);
        // Built-in variables must not be declared, and semantics without a name were recorded all
        // the same.
        if (!name.empty() && !name.starts_with("gl_"))
            Append(text, "varying vec4 ", name, ";\n");
    };
    if (m_major > 2)
        for (const auto& [reg, varying] : m_declaredVaryings)
            declare(varying);
    else
        for (const Semantic& varying : m_legacyVaryings)
            declare(varying);
    return text;
}

std::string Translator::GetSamplerDeclaration(const Sampler& sampler) const {
    // Indexed by the value of eShaderTextureType, so the order must follow the enumeration.
    constexpr std::string_view types[] = {"sampler2D",   "sampler2D", "sampler2DRect", "sampler3D",
                                          "samplerCube", "sampler2D", "sampler2DRect"};
    const bool isShadow = sampler.type == TextureTypeShadow2D || sampler.type == TextureTypeShadowRectangle;
    return Concat("uniform ", sampler.type < std::size(types) ? types[sampler.type] : "",
                  isShadow && m_hardwareShadow ? "Shadow " : " ", sampler.name, ";\n");
}

std::string Translator::GetSamplerName(unsigned reg) const {
    if (reg < m_samplerNames.size() && !m_samplerNames[reg].empty())
        return m_samplerNames[reg];
    return FormatSamplerName(nullptr, reg, 0, m_pixelShader);
}

eShaderTextureType Translator::AddSampler(unsigned reg, eShaderTextureType declaredType) {
    const eShaderTextureType type = GetTextureType(reg, declaredType);
    // The first request settles the declared type; insert leaves an existing entry alone.
    m_samplers.insert({reg, {type, GetSamplerName(reg)}});
    return type;
}

eShaderTextureType Translator::GetTextureType(unsigned reg, eShaderTextureType declaredType) {
    if (reg >= MaximumSamplers) {
        Error(Concat("Shader accessing sampler ", reg, ", which exceeds MAX_SAMPLERS"));
        return TextureType2D;
    }
    return D3DShader_GetTextureType(reg, m_requestedTypes, declaredType, &m_resolvedTypes, &m_usedSamplers,
                                    true);
}

void Translator::AddExtension(std::string_view name, std::string_view behaviour) {
    m_extensions.insert(Concat(name, " : ", behaviour));
}

// False means that the shader has no lookup with an explicit level. Vertex shaders have it without
// an extension.
bool Translator::RequestTextureAccessLod() {
    if (m_pixelShader && m_hasGPUShader4)
        AddRequiredExtension("GL_EXT_gpu_shader4");
    return !m_pixelShader || m_hasGPUShader4;
}

} // namespace GLSLTranslator
