/*
 * Passes states on to the current device and keeps a copy of them in static tables. Each state
 * setter records the value first and then forwards it if there is a device. ApplyDefaults goes
 * through the same setters, so that tables and device agree after a device is made or reset.
 */
#include "engine/backend/Dx9State.h"

#include "engine/backend/RenderSystem.h"

#include <algorithm>

void Dx9State::SetRenderState(D3DRENDERSTATETYPE state, DWORD value) {
    // A number beyond the table is not recorded, but still reaches the device.
    if (state < RenderStateCount)
        RenderStates[state] = value;
    if (IDirect3DDevice9* device = RenderSystem::Device())
        device->SetRenderState(state, value);
}

void Dx9State::SetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE state, DWORD value) {
    if (stage < StageCount && state < TextureStateCount)
        TextureStates[stage][state] = value;
    if (IDirect3DDevice9* device = RenderSystem::Device())
        device->SetTextureStageState(stage, state, value);
}

void Dx9State::SetSamplerState(DWORD stage, D3DSAMPLERSTATETYPE state, DWORD value) {
    if (stage < StageCount && state < SamplerStateCount)
        SamplerStates[stage][state] = value;
    if (IDirect3DDevice9* device = RenderSystem::Device())
        device->SetSamplerState(stage, state, value);
}

// Streams are not cached, so without a device the call has no effect.
void Dx9State::SetStreamSource(UINT stream, IDirect3DVertexBuffer9* buffer, UINT offset, UINT stride) {
    if (IDirect3DDevice9* device = RenderSystem::Device())
        device->SetStreamSource(stream, buffer, offset, stride);
}

static void ApplyStageDefaults(DWORD stage) {
    for (DWORD id = 0; id < Dx9State::TextureStateCount; id++) {
        if (Dx9State::TextureStateNames[id])
            Dx9State::SetTextureStageState(stage, static_cast<D3DTEXTURESTAGESTATETYPE>(id),
                                           Dx9State::TextureStateDefaults[id]);
    }
    // Has to follow the loop, whose defaults disable every stage. Only stage 0 starts out drawing
    // its texture.
    if (stage == 0) {
        Dx9State::SetTextureStageState(stage, D3DTSS_COLOROP, D3DTOP_MODULATE);
        Dx9State::SetTextureStageState(stage, D3DTSS_ALPHAOP, D3DTOP_SELECTARG1);
    }
    // The table holds one value for all stages, while each stage should read its own coordinate
    // set.
    Dx9State::SetTextureStageState(stage, D3DTSS_TEXCOORDINDEX, stage);

    for (DWORD id = 0; id < Dx9State::SamplerStateCount; id++) {
        if (Dx9State::SamplerStateNames[id])
            Dx9State::SetSamplerState(stage, static_cast<D3DSAMPLERSTATETYPE>(id),
                                      Dx9State::SamplerStateDefaults[id]);
    }
}

void Dx9State::ApplyDefaults() {
    for (DWORD id = 0; id < RenderStateCount; id++) {
        if (RenderStateNames[id])
            SetRenderState(static_cast<D3DRENDERSTATETYPE>(id), RenderStateDefaults[id]);
    }
    // Covers all eight cached stages, even those that the device lacks and the loop below skips.
    TextureStates.fill(TextureStateDefaults);
    const DWORD stages = RenderSystem::Device() ? RenderSystem::Caps().MaxTextureBlendStages : 0;
    for (DWORD stage = 0; stage < std::min(stages, StageCount); stage++)
        ApplyStageDefaults(stage);
}
