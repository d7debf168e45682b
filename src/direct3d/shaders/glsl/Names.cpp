/*
 * Builds GLSL identifiers from register numbers, usages and table names, so that the same
 * arguments give the same spelling in a shader's text and in a query to the linked program.
 */
#include "direct3d/shaders/glsl/Names.h"

#include <algorithm>

#include "direct3d/d3d9types.h"
#include "direct3d/shaders/ProgramBindings.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "direct3d/shaders/TextPieces.h"

namespace GLSLTranslator {

std::string FormatAttributeName(unsigned reg, DWORD usage) {
    const bool swizzled = usage == D3DDECLUSAGE_COLOR && D3DShader_GetSwizzleD3DCOLOR();
    return Concat('v', reg, swizzled ? "_bgra" : "");
}

std::string FormatSamplerName(const char* name, unsigned reg, unsigned element, bool pixelShader) {
    if (!name)
        return Concat(pixelShader ? "ps_samp" : "vs_samp", reg + element);
    // The element is added to the register: register 2, element 1 ends in "_s3".
    std::string text = Concat(name, "_s", reg + element);
    // GLSL identifiers can't contain a plus sign.
    std::ranges::replace(text, '+', '_');
    return text;
}

std::string FormatPreshaderOutputName(unsigned reg) {
    return Concat("plx_PreshaderOut_", reg);
}

std::string FormatSpecialUniformName(uint32_t number) {
    switch (number) {
    case UniformWindowFlip:
        return "plxWindowFlip";
    case UniformAlphaTestRef:
        return "plxAlphaTestRef";
    case UniformFogVertex:
        return "plxFogEmuVS";
    case UniformFogPixel:
        return "plxFogEmuPS";
    default:
        // Texture sizes are numbered from UniformTextureSize, so that number plus 3 gives
        // "texDims3".
        return Concat("texDims", number - UniformTextureSize);
    }
}

} // namespace GLSLTranslator
