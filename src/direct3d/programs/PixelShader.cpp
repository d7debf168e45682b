/*
 * Ties a pixel shader to its device and works out which translated variant the device's present
 * state asks for. The key is built from the alpha test and from the textures set for the samplers
 * in GetSamplerUse, so textures in other slots don't lead to more variants.
 */
#include "direct3d/programs/PixelShader.h"

#include <bit>

#include "direct3d/device/Device.h"
#include "direct3d/resources/BaseTexture.h"

// OpenGL itself gives the channels of the formats below, so these share their variants with plain colours.
static constexpr int FirstShaderSwizzle = 5;

IDirect3DPixelShader_Mac::IDirect3DPixelShader_Mac(IDirect3DDevice_Mac* device)
    : DeviceChild(device)
    , ShaderObject(GL_FRAGMENT_SHADER) {}

IDirect3DPixelShader_Mac::~IDirect3DPixelShader_Mac() {
    // ShaderObject doesn't know the device, so its variants have to be deleted here, while the
    // pointer is still set.
    if (m_device) {
        m_device->ForgetShader(this);
        DeleteVariants(m_device);
    }
}

PLXShaderMapKey IDirect3DPixelShader_Mac::PLXCalculateMapKey() const {
    PLXShaderMapKey key;
    const auto& states = m_device->m_renderStates;
    // Bit 0 says that there is a test, the bits above hold the function: D3DCMP_GREATER, which is
    // 5, gives 4 << 1 | 1 = 9. A test that always passes shares the key of no test.
    if (states[D3DRS_ALPHATESTENABLE] && states[D3DRS_ALPHAFUNC] != D3DCMP_ALWAYS)
        key.alphaTest = ((states[D3DRS_ALPHAFUNC] - D3DCMP_NEVER) & 7) << 1 | 1;

    uint64_t samplers = GetSamplerUse();
    while (samplers) {
        // Each sampler has 3 bits: a lowest set bit of 7 means sampler 2. Clearing all bits of the
        // sampler makes the loop end.
        const int sampler = std::countr_zero(samplers) / 3;
        samplers &= ~D3DShader_GetStageMask(sampler);
        const IDirect3DBaseTexture_Mac* texture = m_device->m_textures[sampler];
        if (!texture || sampler >= m_device->m_unitCount)
            continue;
        D3DShader_SetTextureTypes(sampler, texture->m_target, static_cast<int>(texture->m_depthKind),
                                  &key.textureTypes);
        key.flags = D3DShader_SetYFlip(sampler, key.flags, texture->m_flipped);
        if (texture->m_swizzle >= FirstShaderSwizzle)
            key.textureSwizzles |= static_cast<uint64_t>(texture->m_swizzle) << 3 * sampler;
        if (texture->m_depthKind == DepthKind::Raw)
            key.depthSamplers |= 1u << sampler;
    }
    return key;
}
