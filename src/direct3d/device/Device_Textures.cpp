// Textures, samplers and texture stages as Direct3D keeps them, and OpenGL's units and textures behind them.

#include <bit>
#include <utility>

#include "direct3d/device/Device.h"
#include "direct3d/device/StateBlock.h"
#include "direct3d/resources/BaseTexture.h"
#include "platform/opengl/OpenGLES.h"

// Stores textures, sampler states and stage states by slot, and keeps a record of what OpenGL has
// bound and set so that repeated calls can be skipped. The setters write to the state block while
// one is recording, and to the device otherwise. On the OpenGL side order matters:
// MacSelectTextureUnit picks the unit, MacBindTexture binds on the active one, and the parameter
// setters change whatever is bound there. Bindings made around these methods leave the record
// wrong, which is what the force argument is for.
HRESULT IDirect3DDevice_Mac::SetTexture(DWORD sampler, IDirect3DBaseTexture9* texture) {
    // The state block gets the sampler number as it was passed, before it is turned into a slot or
    // checked.
    if (m_recording) {
        m_recording->RecordSetTexture(sampler, texture);
        return S_OK;
    }
    const int slot = SamplerSlot(sampler);
    if (slot < 0)
        return D3DERR_INVALIDCALL;
    ApplyTexture(slot, IDirect3DBaseTexture_Mac::From(texture));
    return S_OK;
}

// Textures are bound by the next draw. A render target is unbound now, since drawing into a texture that is
// still bound is undefined.
void IDirect3DDevice_Mac::ApplyTexture(int slot, IDirect3DBaseTexture_Mac* texture) {
    const IDirect3DBaseTexture_Mac* old = std::exchange(m_textures[slot], texture);
    // Slots from m_unitCount on have no OpenGL unit behind them, so there is nothing to unbind.
    if (!old || slot >= m_unitCount || !old->HasUsage(D3DUSAGE_RENDERTARGET | D3DUSAGE_DEPTHSTENCIL))
        return;
    // A unit has a separate binding for each target. A cube map set over a 2D render target
    // wouldn't displace it, so that case goes on to the unbinding.
    if (texture && texture->m_target == old->m_target)
        return;
    MacSelectTextureUnit(slot);
    MacBindTexture(old->m_target, 0, false);
}

void IDirect3DDevice_Mac::ForgetTexture(IDirect3DBaseTexture_Mac* texture) {
    // One texture can sit in several slots, so the search doesn't stop at the first.
    for (int slot = 0; slot < SamplerSlotCount; ++slot) {
        if (m_textures[slot] == texture)
            ApplyTexture(slot, nullptr);
    }
}

HRESULT IDirect3DDevice_Mac::GetTexture(DWORD sampler, IDirect3DBaseTexture9** texture) {
    const int slot = SamplerSlot(sampler);
    if (slot < 0 || !texture)
        return D3DERR_INVALIDCALL;
    *texture = m_textures[slot] ? m_textures[slot]->GetInterface() : nullptr;
    // The reference belongs to the caller, who has to release it.
    if (*texture)
        (*texture)->AddRef();
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetSamplerState(DWORD sampler, D3DSAMPLERSTATETYPE type, DWORD value) {
    if (m_recording) {
        m_recording->RecordSetSamplerState(sampler, type, value);
        return S_OK;
    }
    const int slot = SamplerSlot(sampler);
    if (slot < 0)
        return D3DERR_INVALIDCALL;
    // An unknown type is ignored and still gives S_OK, whereas GetSamplerState rejects it.
    if (type < m_samplerStates[slot].size())
        m_samplerStates[slot][type] = value;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetSamplerState(DWORD sampler, D3DSAMPLERSTATETYPE type, DWORD* value) {
    const int slot = SamplerSlot(sampler);
    // The slot is tested first, since a negative one must not index the array.
    if (slot < 0 || type >= m_samplerStates[slot].size() || !value)
        return D3DERR_INVALIDCALL;
    *value = m_samplerStates[slot][type];
    return S_OK;
}

// The stages belong to fixed functions that OpenGL ES doesn't have.
HRESULT IDirect3DDevice_Mac::SetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE type, DWORD value) {
    if (m_recording) {
        m_recording->RecordSetTextureStageState(stage, type, value);
        return S_OK;
    }
    if (stage >= StageCount)
        return D3DERR_INVALIDCALL;
    if (type < m_stageStates[stage].size())
        m_stageStates[stage][type] = value;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE type, DWORD* value) {
    if (stage >= StageCount || type >= m_stageStates[stage].size() || !value)
        return D3DERR_INVALIDCALL;
    *value = m_stageStates[stage][type];
    return S_OK;
}

void IDirect3DDevice_Mac::MacSelectTextureUnit(int unit) {
    const GLenum texture = GL_TEXTURE0 + unit;
    // A unit out of range changes nothing, so a MacBindTexture after it would land on the unit
    // that was active before. Callers check the range themselves, as ApplyTexture does.
    if (unit < m_unitCount && std::exchange(m_gl.activeTexture, texture) != texture)
        glActiveTexture(texture);
}

// Which texture the unit has at the target.
static GLuint& BoundTexture(GLStageState& unit, GLenum target) {
    return target == GL_TEXTURE_CUBE_MAP ? unit.boundTextureCubeMap : unit.boundTexture2D;
}

void IDirect3DDevice_Mac::MacBindTexture(GLenum target, GLuint name, bool force) {
    // The active unit is kept as an OpenGL enum: GL_TEXTURE0 + 3 leads to m_units[3].
    GLuint& bound = BoundTexture(m_units[m_gl.activeTexture - GL_TEXTURE0], target);
    // The exchange stands before force so that the record is updated in either case.
    if (std::exchange(bound, name) != name || force)
        glBindTexture(target, name);
}

// After the storage of a texture was specified anew, units that have it bound get it once more: some drivers
// go on with the old one otherwise.
void IDirect3DDevice_Mac::PLXUpdateTextureBind(GLenum target, GLuint name) {
    for (int unit = 0; unit < m_unitCount; ++unit) {
        if (BoundTexture(m_units[unit], target) != name)
            continue;
        MacSelectTextureUnit(unit);
        // The record already holds this name, so binding it directly would be skipped. Going
        // through 0 makes both calls reach OpenGL.
        MacBindTexture(target, 0, false);
        MacBindTexture(target, name, false);
    }
}

// Deleting also unbinds.
void IDirect3DDevice_Mac::MacDeleteTexture(GLuint name) {
    for (GLStageState& unit : m_units) {
        for (GLuint* bound : {&unit.boundTexture2D, &unit.boundTextureCubeMap}) {
            // OpenGL may hand out a deleted name again. If the record kept it, the new texture
            // would count as bound and never be.
            if (*bound == name)
                *bound = 0;
        }
    }
    glDeleteTextures(1, &name);
}

// Each of the next ones changes a parameter of the texture that is bound, if it differs from what the texture
// has.

void IDirect3DDevice_Mac::MacSetTextureFilter(IDirect3DBaseTexture_Mac* texture, GLenum mag, GLenum min,
                                              float anisotropy) {
    GLTexState& state = texture->m_state;
    if (std::exchange(state.magFilter, mag) != mag)
        glTexParameteri(texture->m_target, GL_TEXTURE_MAG_FILTER, static_cast<GLint>(mag));
    // OpenGL ES 2.0 can't sample textures of other sizes with mipmaps, so GL_LINEAR_MIPMAP_NEAREST
    // becomes GL_LINEAR here. It happens before the exchange, so the record holds what was really
    // sent.
    if (texture->m_nonPowerOfTwo && min != GL_NEAREST)
        min = GL_LINEAR;
    if (std::exchange(state.minFilter, min) != min)
        glTexParameteri(texture->m_target, GL_TEXTURE_MIN_FILTER, static_cast<GLint>(min));
    // Without the extension the value is neither recorded nor sent.
    if (m_display.glCaps.hasAnisotropic && std::exchange(state.maxAnisotropy, anisotropy) != anisotropy)
        glTexParameterf(texture->m_target, GL_TEXTURE_MAX_ANISOTROPY_EXT, anisotropy);
}

// 0 leaves a direction as it is. OpenGL ES 2.0 has no third one.
void IDirect3DDevice_Mac::MacSetTextureWrap(IDirect3DBaseTexture_Mac* texture, GLenum s, GLenum t, GLenum) {
    // In OpenGL ES 2.0, textures whose sizes aren't powers of two have to clamp. Cube maps lose
    // plain repeat, but keep mirrored repeat if their size allows it.
    const auto restrict = [&](GLenum wrap) {
        const bool clamp =
            texture->m_nonPowerOfTwo || (texture->m_target == GL_TEXTURE_CUBE_MAP && wrap == GL_REPEAT);
        return clamp ? GL_CLAMP_TO_EDGE : wrap;
    };
    GLTexState& state = texture->m_state;
    // The restricted modes are compared, so asking twice for GL_REPEAT on a texture that has to
    // clamp sends GL_CLAMP_TO_EDGE once at most.
    if (s && std::exchange(state.wrapS, restrict(s)) != restrict(s))
        glTexParameteri(texture->m_target, GL_TEXTURE_WRAP_S, static_cast<GLint>(state.wrapS));
    if (t && std::exchange(state.wrapT, restrict(t)) != restrict(t))
        glTexParameteri(texture->m_target, GL_TEXTURE_WRAP_T, static_cast<GLint>(state.wrapT));
}

void IDirect3DDevice_Mac::MacSetTextureBorderColor(IDirect3DBaseTexture_Mac* texture, D3DCOLOR color) {
    // Moves alpha from the top byte to the bottom: 0x80112233 becomes 0x11223380.
    const uint32_t rgba = std::rotl(color, 8);
    if (std::exchange(texture->m_state.borderColor, rgba) == rgba)
        return;
    const D3DCOLORVALUE channels = D3DUtils::ToColorValue(color);
    // Reads four floats from r on, relying on D3DCOLORVALUE holding r, g, b and a in a row.
    glTexParameterfv(texture->m_target, GL_TEXTURE_BORDER_COLOR, &channels.r);
}

GLenum IDirect3DDevice_Mac::PLXGetSRGBFormat(GLenum format) const {
    return m_display.glCaps.hasSRGB ? PLXGetSRGBInternalFormat(format) : format;
}
