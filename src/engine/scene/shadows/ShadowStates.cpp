/*
 * Sets the device states for drawing shadows through the stencil buffer. The buffer is first
 * filled with the value of an unshadowed pixel, then the volumes change it with colour writes off,
 * and darkening draws where the value ended up higher. The steps must run in that order, and their
 * states stay on the device until something else sets them.
 */
#include "engine/scene/shadows/ShadowStates.h"

#include "engine/backend/D3DRender.h"
#include "engine/objects/PartLight.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Shadows.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/VertexPrograms.h"

float ShadowReach(const PartLight& light) {
    return light.m_shadowRadius > 0 ? light.m_shadowRadius : light.m_radius;
}

void ClearStencilBuffer() {
    // With 8 stencil bits the mask is (1 << 8) - 1 = 255. This also undoes the mask of 0 that
    // BeginDarkening leaves behind.
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, (1u << ZypGetAvailableStencilBits()) - 1);
    D3DRender::cm_lpd3dDevice->Clear(0, nullptr, D3DCLEAR_STENCIL, 0, 1, D3DRender::cm_dwClearStencil);
}

void SetShadowStencilBuffer() {
    D3DRender::cm_dwClearStencil = UnshadowedStencilValue(ZypGetAvailableStencilBits());
    ClearStencilBuffer();
}

void BeginShadowVolumes(const PartLight& light, float offset) {
    Dx9State::SetRenderState(D3DRS_ZENABLE, TRUE);
    Dx9State::SetRenderState(D3DRS_COLORWRITEENABLE, 0);
    Dx9State::SetRenderState(D3DRS_STENCILENABLE, TRUE);
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, AllStencilBits);
    D3DRender::EnablePixelShaders(PixelEffect::VertexColor, true);
    D3DRender::cm_bEnabledVertexProgram = true;

    // The reach is kept in a global because PartSkin::Project sends ShadowExtrusion again with
    // offsets of its own.
    fShadowRadiusHack = ShadowReach(light);
    const Vector position = CurrentCamera ? CurrentCamera->ToEyeSpace(light.m_worldPosition) : light.m_worldPosition;
    SetVertexConstant(VertexRegister::ShadowExtrusion, 1, 0, offset, fShadowRadiusHack);
    SetVertexConstant(VertexRegister::ShadowLight, position, 1);
}

void BeginDarkening(int stencilBits) {
    D3DRender::cm_bEnabledVertexProgram = false;
    D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    Dx9State::SetRenderState(D3DRS_COLORWRITEENABLE, AllColorChannels);
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
    Dx9State::SetRenderState(D3DRS_ZENABLE, FALSE);
    Dx9State::SetRenderState(D3DRS_STENCILENABLE, TRUE);
    Dx9State::SetRenderState(D3DRS_STENCILFUNC, D3DCMP_LESSEQUAL);
    // The device tests reference <= stored value. If the unshadowed value is 128, the reference is
    // 129, so 128 fails and 129 or more is darkened. `stencilBits` must be the count that the
    // clear value was made from.
    Dx9State::SetRenderState(D3DRS_STENCILREF, UnshadowedStencilValue(stencilBits) + 1);
    Dx9State::SetRenderState(D3DRS_STENCILMASK, AllStencilBits);
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, 0);
    D3DRender::SetStencilOperations(D3DSTENCILOP_KEEP, D3DSTENCILOP_KEEP, D3DSTENCILOP_KEEP);
}
