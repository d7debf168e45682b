/*
 * Packs and unpacks the masks and flags that tell shader variants apart, and picks texture units
 * for the vertex shader's samplers. A sampler outside 0 to 15 leaves a mask or flags as they are
 * and reads as zero. In a requested mask the type 7 gives way to what the shader declares; in a
 * mask of use the type 0 marks a free unit, on which both the dropping of flips and the search for
 * units rest.
 */
#include "direct3d/shaders/ShaderKey.h"

#include "direct3d/d3d9shader.h"
#include "direct3d/shaders/ShaderNeeds.h"
#include "platform/opengl/OpenGLConstants.h"

namespace {

constexpr unsigned FirstFlipBit = 6;
constexpr unsigned VSSamplerMask = 0xF;
constexpr int BestVSSamplerStart = 12;

bool IsSampler(int sampler) {
    return sampler >= 0 && sampler < MaximumSamplers;
}

// Units past 15 read as 0 and so count as free; the caller has to keep start + count within 16.
bool AreUnitsFree(int start, int count, uint64_t psSamplerUse) {
    for (int unit = start; unit < start + count; ++unit)
        if (D3DShader_GetTT(unit, psSamplerUse))
            return false;
    return true;
}

} // namespace

uint64_t D3DShader_GetDefaultTextureTypeList() {
    return AllSamplers;
}

void D3DShader_SetTextureTypes(int sampler, unsigned glTarget, int depthKind, uint64_t* mask) {
    // Any other target counts as 2D. Raw depth (2) gets the same type as colours.
    eShaderTextureType type = TextureType2D;
    switch (glTarget) {
    case GL_TEXTURE_2D:
        type = depthKind == 1 ? TextureTypeShadow2D : TextureType2D;
        break;
    case GL_TEXTURE_RECTANGLE_ARB:
        type = depthKind == 1 ? TextureTypeShadowRectangle : TextureTypeRectangle;
        break;
    case GL_TEXTURE_3D:
        type = TextureType3D;
        break;
    case GL_TEXTURE_CUBE_MAP:
        type = TextureTypeCube;
        break;
    }
    *mask = D3DShader_SetTT(sampler, type, *mask);
}

uint64_t D3DShader_SetTT(int sampler, eShaderTextureType type, uint64_t mask) {
    if (!IsSampler(sampler))
        return mask;
    // The old type is cleared first, since an OR alone would mix the two: 1 over 4 would give 5.
    // Cube for sampler 2 sets 4 << 6, or 0x100.
    return (mask & ~D3DShader_GetStageMask(sampler)) | uint64_t{type} << 3 * sampler;
}

eShaderTextureType D3DShader_GetTT(int sampler, uint64_t mask) {
    return IsSampler(sampler) ? static_cast<eShaderTextureType>(mask >> 3 * sampler & 7) : TextureType1D;
}

uint64_t D3DShader_GetStageMask(int sampler) {
    return IsSampler(sampler) ? uint64_t{7} << 3 * sampler : 0;
}

uint64_t AddDeclaredTextureType(int sampler, unsigned declaredType, uint64_t requested) {
    if (D3DShader_GetTT(sampler, requested) != TextureTypeAsDeclared)
        return requested;
    switch (declaredType) {
    case D3DSTT_2D:
        return D3DShader_SetTT(sampler, TextureType2D, requested);
    case D3DSTT_CUBE:
        return D3DShader_SetTT(sampler, TextureTypeCube, requested);
    case D3DSTT_VOLUME:
        return D3DShader_SetTT(sampler, TextureType3D, requested);
    default:
        return requested;
    }
}

unsigned D3DShader_SetYFlip(int sampler, unsigned flags, bool flip) {
    if (!IsSampler(sampler))
        return flags;
    const unsigned bit = 1u << (FirstFlipBit + sampler);
    return flip ? flags | bit : flags & ~bit;
}

bool D3DShader_GetYFlip(int sampler, unsigned flags) {
    return IsSampler(sampler) && flags >> (FirstFlipBit + sampler) & 1;
}

unsigned D3DShader_SetVSSampler(unsigned startUnit, unsigned flags) {
    // startUnit isn't masked and has to be 0 to 15; 16 would set bit 4.
    return (flags & ~VSSamplerMask) | startUnit;
}

unsigned D3DShader_MaskFlags(unsigned flags, uint64_t samplerUse) {
    for (int sampler = 0; sampler < MaximumSamplers; ++sampler)
        if (!D3DShader_GetTT(sampler, samplerUse))
            flags = D3DShader_SetYFlip(sampler, flags, false);
    return flags;
}

int D3DShader_FindVSSamplerStartIndex(int count, uint64_t psSamplerUse) {
    // For two units with only unit 12 in use, 12 and 11 fail and 10 is returned.
    for (int start = BestVSSamplerStart; start >= 0; --start)
        if (AreUnitsFree(start, count, psSamplerUse))
            return start;
    // Only fewer than four units can start above 12: for two, 14 and 13 are tried.
    for (int start = MaximumSamplers - count; start > BestVSSamplerStart; --start)
        if (AreUnitsFree(start, count, psSamplerUse))
            return start;
    // No run is free. 12 comes back all the same, and the units overlap with the pixel shader's.
    return BestVSSamplerStart;
}

void D3DShader_SetVSSamplerMappings(const ShaderNeeds* vsNeeds, int startUnit, VSSamplerMappings* out) {
    // Units go only to samplers in use, without gaps: vsSamplers 5 and startUnit 12 give 12, -1,
    // 13, -1.
    for (unsigned sampler = 0; sampler < out->units.size(); ++sampler)
        out->units[sampler] = vsNeeds->vsSamplers >> sampler & 1 ? startUnit++ : -1;
}
