#pragma once

// Which variant of a shader a draw needs, and the masks that say something about each of its samplers.
//
// Masks of texture types, swizzles and use have 3 bits for each sampler, sampler 0 in the lowest.

#include <cstdint>
#include <tuple>

struct ShaderNeeds;
struct VSSamplerMappings;

inline constexpr int MaximumSamplers = 16;
inline constexpr uint64_t AllSamplers = 0xFFFFFFFFFFFF;

enum eShaderTextureType : uint32_t {
    TextureType1D = 0, // In a mask of use: not used.
    TextureType2D = 1,
    TextureTypeRectangle = 2,
    TextureType3D = 3,
    TextureTypeCube = 4,
    TextureTypeShadow2D = 5, // A depth texture that is read with a comparison.
    TextureTypeShadowRectangle = 6,
    TextureTypeAsDeclared = 7,
};

struct PLXShaderMapKey {
    // Bits 0 to 3: the first texture unit of the vertex shader's samplers. Bit 5: coordinates of rectangle
    // textures come normalised. Bit 6 + i: the texture of sampler i is stored upside down.
    uint32_t flags = 0;
    // 0 without an alpha test, else bit 0 and the comparison (D3DCMPFUNC - 1) in bits 1 to 3.
    uint32_t alphaTest = 0;
    uint64_t textureTypes = 0;
    uint64_t textureSwizzles = 0;
    uint32_t depthSamplers = 0; // Bit i: the texture of sampler i gives raw depth.
    uint32_t reserved = 0;

    // Keys that differ in the last two fields only name the same variant.
    bool operator<(const PLXShaderMapKey& other) const { return Order() < other.Order(); }
    bool NamesSameVariant(const PLXShaderMapKey& other) const { return Order() == other.Order(); }

private:
    std::tuple<uint32_t, uint32_t, uint64_t, uint64_t> Order() const {
        return {flags, alphaTest, textureTypes, textureSwizzles};
    }
};

uint64_t D3DShader_GetDefaultTextureTypeList();
// From the bound texture's target and its kind of depth: 0 colours, 1 read with a comparison, 2 raw.
void D3DShader_SetTextureTypes(int sampler, unsigned glTarget, int depthKind, uint64_t* mask);
uint64_t D3DShader_SetTT(int sampler, eShaderTextureType type, uint64_t mask);
eShaderTextureType D3DShader_GetTT(int sampler, uint64_t mask);
uint64_t D3DShader_GetStageMask(int sampler);
// What a shader declares (D3DSTT_...) counts for samplers whose type isn't requested.
uint64_t AddDeclaredTextureType(int sampler, unsigned declaredType, uint64_t requested);

unsigned D3DShader_SetYFlip(int sampler, unsigned flags, bool flip);
bool D3DShader_GetYFlip(int sampler, unsigned flags);
unsigned D3DShader_SetVSSampler(unsigned startUnit, unsigned flags);
// Drops the flips of samplers that aren't used.
unsigned D3DShader_MaskFlags(unsigned flags, uint64_t samplerUse);

// The first of `count` consecutive texture units that the pixel shader leaves free, preferably at or below
// 12.
int D3DShader_FindVSSamplerStartIndex(int count, uint64_t psSamplerUse);
void D3DShader_SetVSSamplerMappings(const ShaderNeeds* vsNeeds, int startUnit, VSSamplerMappings* out);

// The type that a translated shader samples with; marks the sampler as used.
eShaderTextureType D3DShader_GetTextureType(int sampler, uint64_t requested, eShaderTextureType declared,
                                            uint64_t* resolved, uint64_t* used, bool pixelShader);
