// Render states, fog, vertex-array switches and the states of the texture stages.

#include "engine/backend/D3DRender.h"

#include "platform/win32/runtime/Runtime.h"

#include <bit>
#include <utility>

using namespace Zyphra;

namespace {

// Materials bring these numbers from their files.
template <class Table>
bool IsIn(const Table& table, int32_t index) {
    // A table of 10 entries accepts 0 to 9, and both ends are tested because the index is signed.
    return index >= 0 && index < std::ssize(table);
}

// Gives NoRenderState for numbers outside the table as well as for entries without a state, so
// callers have just one value to test for.
D3DRENDERSTATETYPE RenderStateOf(ZyphraEnableEnums capability) {
    return IsIn(enableTranslationTable, capability) ? enableTranslationTable[capability] : NoRenderState;
}

// Goes straight to the device instead of through Dx9State, and does nothing for an unknown state
// or before there is a device.
void SetUncached(D3DRENDERSTATETYPE state, DWORD value) {
    if (state != NoRenderState && D3DRender::cm_lpd3dDevice)
        D3DRender::cm_lpd3dDevice->SetRenderState(state, value);
}

void SetIfChanged(D3DRENDERSTATETYPE state, DWORD& last, DWORD value) {
    // The exchange stores the new value and returns the former one, so the state is sent only on a
    // change. This holds only while last matches the device: code that sets the state by another
    // way must update it too.
    if (std::exchange(last, value) != value)
        Dx9State::SetRenderState(state, value);
}

uint16_t RenderBitOf(ZyphraClientStates kind) {
    switch (kind) {
    case ClientTexCoords:
        // The texture coordinate bits lie next to each other, one for each stage: stage 2 has
        // RenderTexCoords0 shifted left by two. A stage out of range gives 0, which changes no
        // bits.
        return D3DRender::cm_uiCurrentStage < D3DRender::TextureStageCount
                   ? RenderTexCoords0 << D3DRender::cm_uiCurrentStage
                   : 0;
    case ClientNormals:
        return RenderNormals;
    case ClientColors:
        return RenderColors;
    case ClientPositions:
        return RenderPositions;
    }
    return 0;
}

// Chooses whether the emissive colour comes from the vertices or from the material.
void UseVertexColors(bool use) {
    Dx9State::SetRenderState(D3DRS_COLORVERTEX, use);
    Dx9State::SetRenderState(D3DRS_EMISSIVEMATERIALSOURCE, use ? D3DMCS_COLOR1 : D3DMCS_MATERIAL);
}

// Address modes and filters share this one translation, and their numbers overlap. The result has
// a meaning only together with the sampler state it is set for.
DWORD SamplerValueOf(ZyphraTexParamModes mode) {
    switch (mode) {
    case TexClamp:
    case TexClampToEdge:
        return D3DTADDRESS_CLAMP;
    case TexRepeat:
        return D3DTADDRESS_WRAP;
    case TexNearest:
    case TexNearestMipmap:
        return D3DTEXF_POINT;
    case TexLinear:
    case TexLinearMipmap:
        return D3DTEXF_LINEAR;
    default:
        return D3DTEXF_NONE;
    }
}

} // namespace

void D3DRender::Enable(ZyphraEnableEnums capability, bool on) {
    if (const D3DRENDERSTATETYPE state = RenderStateOf(capability); state != NoRenderState)
        Dx9State::SetRenderState(state, on);
    else if (!on && (capability == EnableTexture2D || capability == EnableTextureCubeMap))
        ClearStage(cm_uiCurrentStage);
}

void D3DRender::SetBlendMode(ZyphraBlendModes source, ZyphraBlendModes destination) {
    // A repeated pair sends nothing at all, not even ALPHABLENDENABLE. A pair with a number
    // outside the table is ignored as a whole, so the remembered modes stay valid.
    if ((source == nCurrentSrcBlendMode && destination == nCurrentDstBlendMode) ||
        !IsIn(blendTranslationTable, source) || !IsIn(blendTranslationTable, destination))
        return;
    nCurrentSrcBlendMode = source;
    nCurrentDstBlendMode = destination;
    Dx9State::SetRenderState(D3DRS_ALPHABLENDENABLE, TRUE);
    Dx9State::SetRenderState(D3DRS_SRCBLEND, blendTranslationTable[source]);
    Dx9State::SetRenderState(D3DRS_DESTBLEND, blendTranslationTable[destination]);
}

void D3DRender::SetStencilOperations(D3DSTENCILOP fail, D3DSTENCILOP depthFail, D3DSTENCILOP pass) {
    // Each of the three operations is compared by itself, so a change of one sends only that one.
    SetIfChanged(D3DRS_STENCILFAIL, cm_eStencilFailState, fail);
    SetIfChanged(D3DRS_STENCILZFAIL, cm_eStencilZFailState, depthFail);
    SetIfChanged(D3DRS_STENCILPASS, cm_eStencilPassState, pass);
}

// SetViewPort calls this for every viewport it sets, which undoes other choices for these four
// states.
void D3DRender::SetBaseStates() {
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
    Dx9State::SetTextureStageState(0, D3DTSS_ALPHAOP, D3DTOP_MODULATE);
    Dx9State::SetRenderState(D3DRS_DIFFUSEMATERIALSOURCE, D3DMCS_MATERIAL);
    Dx9State::SetRenderState(D3DRS_AMBIENTMATERIALSOURCE, D3DMCS_MATERIAL);
}

void D3DRender::SetColor4f(float red, float green, float blue, float alpha) {
    // The colour is only stored here. StorePoints, for one, packs it into its vertices, so it must
    // be set before the points are drawn.
    cm_matDiffuseColor = {red, green, blue, alpha};
}

// The array must hold four floats, in the order red, green, blue, alpha.
void D3DRender::SetColorv(const float* color) {
    SetColor4f(color[0], color[1], color[2], color[3]);
}

// All fog is linear.
void D3DRender::SetFogMode(ZyphraFogModes) {
    SetUncached(D3DRS_FOGTABLEMODE, D3DFOG_LINEAR);
}

void D3DRender::SetFogModef(ZyphraEnableEnums state, float value) {
    // The device expects the bits of the float in a DWORD: 1.0 is passed as 0x3F800000, not as 1.
    SetUncached(RenderStateOf(state), std::bit_cast<DWORD>(value));
}

void D3DRender::SetFogModev(ZyphraEnableEnums state, const Vector& color) {
    SetUncached(RenderStateOf(state), PackColor(color, 0));
}

void D3DRender::EnableClientState(ZyphraClientStates kind) {
    // The bit depends on the current stage for texture coordinates, so the stage must be selected
    // first, and be the same again when the array is disabled.
    cm_nRenderBits |= RenderBitOf(kind);
    if (kind == ClientColors)
        UseVertexColors(true);
}

void D3DRender::DisableClientState(ZyphraClientStates kind) {
    cm_nRenderBits &= ~RenderBitOf(kind);
    if (kind == ClientColors)
        UseVertexColors(false);
}

void D3DRender::PushAttrib(unsigned) {
    OutputDebugStringA("D3DRender::PushAttrib() is used!\n");
}

void D3DRender::PopAttrib() {
    OutputDebugStringA("D3DRender::PopAttrib() is used!\n");
}

void D3DRender::SetTextureParameteri(ZyphraTexParamTargets target, ZyphraTexParamModes mode, int) {
    const DWORD value = SamplerValueOf(mode);
    // This is stage 0 whatever the current stage is. BindTexture sets the mip filter of the current one.
    if (mode == TexLinearMipmap || mode == TexNearestMipmap || mode == TexNoFilter)
        Dx9State::SetSamplerState(0, D3DSAMP_MIPFILTER, value);
    // A mipmap mode sets two states with one value: TexLinearMipmap makes both the mip filter and
    // the filter named by target linear. The target indexes its table unchecked.
    Dx9State::SetSamplerState(cm_uiCurrentStage, texParamTranslationTable[target], value);
}

void D3DRender::SetMipMapLODBias(int stage, float bias) {
    Dx9State::SetSamplerState(stage, D3DSAMP_MIPMAPLODBIAS, std::bit_cast<DWORD>(bias));
}

// Only records which texture a stage holds, without touching the device. Stages out of range are
// ignored, and GetCurrentTID answers 0 for them.
void D3DRender::SetCurrentStageTID(uint32_t stage, uint32_t tid) {
    if (stage < TextureStageCount)
        cm_nD3DCurrentTID[stage] = tid;
}

uint32_t D3DRender::GetCurrentTID() {
    return cm_uiCurrentStage < TextureStageCount ? cm_nD3DCurrentTID[cm_uiCurrentStage] : 0;
}

void D3DRender::ClearStage(uint32_t stage) {
    if (cm_lpd3dDevice)
        cm_lpd3dDevice->SetTexture(stage, nullptr);
    // The record is cleared even without a device, so 0 stands for a stage with no texture.
    SetCurrentStageTID(stage, 0);
}
