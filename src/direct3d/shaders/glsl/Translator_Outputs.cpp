/*
 * Writes the closing GLSL text of a shader: texture coordinates go from their working variables to
 * the varyings, and the alpha test and fog are spelled out as shader code. The copies are appended
 * to m_body, while GetEpilogue returns its text to the caller. For version 1 pixel shaders
 * FinishPixelBody has to run before GetEpilogue, because it sets the m_writesColor flag that
 * decides whether there is an epilogue.
 */
#include "direct3d/shaders/glsl/Translator.h"

#include "direct3d/shaders/ProgramBindings.h"
#include "direct3d/shaders/ShaderNeeds.h"
#include "direct3d/shaders/TextPieces.h"

namespace GLSLTranslator {

namespace {

// Write mask bits. Shifted right by two, Z and W become X and Y and so pick their half of
// vec2(0.0, 1.0): if only W (8) is missing, the shift gives 2, and .w receives the .y of that
// vector, 1.0.
constexpr unsigned MaskZ = 4, MaskW = 8, MaskY = 2;

} // namespace

void Translator::CopyCoordinateOutputs() {
    for (unsigned index = 0; index < m_coordinateOutputs.size(); ++index) {
        // Up to version 2 the output's number is the coordinate index itself. Later versions look
        // it up, and a negative entry counts as nothing written.
        const int reg = m_major <= 2 ? static_cast<int>(index) : m_coordinateOutputs[index];
        const unsigned written = reg < 0 ? 0 : m_writtenOutputs[reg];
        if (!written)
            continue;
        const std::string output = AddVarying(D3DDECLUSAGE_TEXCOORD, index);
        if (IsCoordinateAdjusted(index))
            CopyAdjustedCoordinate(index, written, output);
        // Pixel shaders read 0 and 1 where the vertex shader wrote no third and fourth component.
        if (const unsigned missing = ~written & (MaskZ | MaskW))
            Append(m_body, output, GetMaskText(missing), " = vec2(0.0, 1.0)", GetMaskText(missing >> 2),
                   ";\n");
    }
}

void Translator::CopyAdjustedCoordinate(unsigned index, unsigned written, const std::string& output) {
    const std::string gathered = Concat("TXC", index);
    const std::string_view mask = GetMaskText(written);
    const eShaderTextureType type = GetTextureType(index, TextureType2D);
    const bool flip = IsFlipped(index) && written & MaskY;
    // The flip is w - y where the shader writes w, so that it survives a projective division: y
    // 0.5 and w 2 give 1.5, and 1.5 / 2 is 1 - 0.25.
    const std::string top = written & MaskW ? gathered + ".w" : "1.0";

    // The flip must come before the multiplication by the texture size, because top is in unscaled
    // units.
    Append(m_body,
           IsScaledRectangle(type) && flip ? Concat(gathered, ".y = ", top, " - ", gathered, ".y;\n") : "",
           output, mask, " = ");
    if (IsScaledRectangle(type))
        Append(m_body, '(', gathered, " * ", AddSpecialUniform(UniformTextureSize + index), ')', mask);
    else if (flip && type == TextureTypeCube)
        Append(m_body, '(', gathered, " * vec4(1.0, -1.0, 1.0, 1.0))", mask);
    else if (flip)
        Append(m_body, "vec4(", gathered, ".x, ", top, written & MaskW ? " -" : " - ", gathered, ".y, ",
               gathered, ".z, ", gathered, ".w)", mask);
    else
        Append(m_body, gathered, mask);
    m_body += ";\n";
}

void Translator::FinishPixelBody() {
    for (unsigned sampler = 0; m_needs && sampler < MaximumSamplers; ++sampler) {
        if (IsScaledRectangle(D3DShader_GetTT(sampler, m_resolvedTypes))) {
            m_needs->texDimsSamplers |= 1u << sampler;
            m_needs->texDimsParams[sampler] = 0;
        }
    }
    // Version 1 pixel shaders leave their color in r0 and have no separate color output.
    if (m_major == 1) {
        Append(m_body, "gl_FragColor = ", AddTemporary("r0"), ";\n");
        m_writesColor = true;
    }
}

std::string Translator::GetEpilogue() {
    if (!m_pixelShader)
        return m_major <= 2 ? GetVertexFog() : "";
    if (m_needs)
        m_needs->colorOutputs = m_writesColor;
    if (!m_writesColor)
        return "";
    return GetAlphaTest() + (m_major <= 2 ? GetPixelFog() : "");
}

std::string Translator::GetAlphaTest() {
    // The negation of each Direct3D comparison, from D3DCMP_NEVER on.
    constexpr std::string_view failing[] = {"", ">=", "!=", ">", "<=", "==", "<", ""};
    if (!(m_key.alphaTest & 1))
        return "";
    // Bit 0 enables the test and the next three bits hold the D3DCMP value minus 1. D3DCMP_GREATER
    // (5) is stored as 4 and picks "<=", so equal or smaller alpha is discarded.
    const unsigned comparison = m_key.alphaTest >> 1 & 7;
    if (comparison == D3DCMP_NEVER - 1)
        return "discard;\n";
    if (comparison == D3DCMP_ALWAYS - 1)
        return "";
    return Concat("if (gl_FragColor.a ", failing[comparison], ' ', AddAlphaTestRefUniform(),
                  ".x) discard;\n");
}

// The varying is 1 without fog and 0 where nothing but fog is seen.
std::string Translator::GetPixelFog() {
    const std::string visible = AddVarying(D3DDECLUSAGE_FOG, 0);
    return Concat("gl_FragColor.xyz = mix(", AddSpecialUniform(UniformFogPixel), ".rgb, gl_FragColor.rgb, ",
                  visible, ".x);\n");
}

// The uniform holds the end of the fog, 1 / its length, whether the depth counts instead of the shader's own
// value, and whether there is fog.
std::string Translator::GetVertexFog() {
    // Asked before AddVarying is called with the same key, so the answer tells only what was there
    // before the fog code.
    const bool writesFog = m_legacyVaryings.contains({D3DDECLUSAGE_FOG, 0});
    const std::string fog = AddVarying(D3DDECLUSAGE_FOG, 0) + ".x";
    const std::string uniform = AddSpecialUniform(UniformFogVertex);
    // With an end of 100, a length of 50 and a distance of 75 the factor is (100 - 75) * 0.02 =
    // 0.5.
    return Concat("float plxFogD = mix(", writesFog ? fog : "1.0", ", gl_Position.w, ", uniform, ".z);\n",
                  "float plxFogFactor = clamp((", uniform, ".x - plxFogD) * ", uniform, ".y, 0.0, 1.0);\n",
                  fog, " = mix(1.0, plxFogFactor, ", uniform, ".w);\n");
}

} // namespace GLSLTranslator
