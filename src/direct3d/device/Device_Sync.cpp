// What every draw brings up to date: the targets, and the textures that its shader samples.

#include <algorithm>

#include "direct3d/device/Device.h"
#include "direct3d/programs/PixelShader.h"
#include "direct3d/resources/BaseTexture.h"
#include "direct3d/resources/Surface.h"
#include "platform/opengl/OpenGLES.h"

static GLenum WithMipmaps(GLenum minFilter, DWORD mipFilter) {
    const bool nearest = minFilter == GL_NEAREST;
    if (mipFilter == D3DTEXF_POINT)
        return nearest ? GL_NEAREST_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_NEAREST;
    if (mipFilter == D3DTEXF_LINEAR)
        return nearest ? GL_NEAREST_MIPMAP_LINEAR : GL_LINEAR_MIPMAP_LINEAR;
    return minFilter;
}

// OpenGL ES 2.0 keeps sampler parameters in the textures. It has no LOD bias, no base level and no
// mirror-once addressing, but always mirrored repeat.
void IDirect3DDevice_Mac::ApplySampler(int unit, IDirect3DBaseTexture_Mac* texture) {
    MacSelectTextureUnit(unit);
    // Code that draws outside the device doesn't always restore the binding.
    MacBindTexture(texture->m_target, texture->m_name, true);

    const auto& states = m_samplerStates[unit];
    bool anisotropic = false;
    const GLenum mag = D3DUtils::D3DToGL_TexFilter(states[D3DSAMP_MAGFILTER], &anisotropic);
    GLenum min = D3DUtils::D3DToGL_TexFilter(states[D3DSAMP_MINFILTER], &anisotropic);
    if (texture->m_levelCount > 1)
        min = WithMipmaps(min, states[D3DSAMP_MIPFILTER]);
    MacSetTextureFilter(texture, mag, min,
                        anisotropic ? std::max<float>(states[D3DSAMP_MAXANISOTROPY], 1) : 1);

    MacSetTextureWrap(texture, D3DUtils::D3DToGL_TexWrap(states[D3DSAMP_ADDRESSU], true, false),
                      D3DUtils::D3DToGL_TexWrap(states[D3DSAMP_ADDRESSV], true, false), 0);
    MacSetTextureBorderColor(texture, states[D3DSAMP_BORDERCOLOR]);
}

HRESULT IDirect3DDevice_Mac::SyncGLState() {
    const HRESULT result = PLXSyncRenderTargets();
    if (FAILED(result))
        return result;

    const uint64_t sampled = m_pixelShader ? m_pixelShader->GetSamplerUse() : 0;
    for (int unit = 0; unit < m_unitCount; ++unit) {
        if (m_textures[unit] && (sampled & D3DShader_GetStageMask(unit)))
            ApplySampler(unit, m_textures[unit]);
    }

    if (!m_renderTarget->m_colorValid) {
        m_renderTarget->PLXClearRenderTarget();
        m_renderTarget->m_colorValid = true;
    }
    return S_OK;
}
