// The pass of the screen effects, and their settings.

#include "engine/FrameGlobals.h"
#include "engine/backend/RenderSystem.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/ScreenDrawing.h"
#include "engine/shading/ScreenEffects.h"
#include "engine/textures/CZypTexture.h"
#include "platform/opengl/Blitter.h"

#include <algorithm>

namespace {

// The frame-buffer texture, filled with what the back buffer holds now.
IDirect3DTexture9* CopyFrame() {
    IDirect3DDevice9* device = D3DRender::cm_lpd3dDevice;
    Held<IDirect3DSurface9> backBuffer;
    device->GetBackBuffer(0, 0, D3DBACKBUFFER_TYPE_MONO, Into(backBuffer));
    // Null rectangles copy the whole surface onto the whole texture. Each call overwrites the same
    // texture, so the returned pointer shows this frame only until the next copy.
    device->StretchRect(backBuffer.get(), nullptr, TopLevelOf(D3DRender::cm_FrameBufTargetTexture).get(),
                        nullptr, D3DTEXF_NONE);
    return D3DRender::cm_FrameBufTargetTexture;
}

// The first frame has nothing to blend with, and only fills the accumulation texture.
void RunSpeedBlur() {
    IDirect3DTexture9* accumulated = D3DRender::cm_LowResFrameBufTargetTexture;
    // The blend draws the accumulated picture with the current frame. It is skipped while the
    // aliasing mode is being reset or the blur has just been turned on, when the accumulated
    // picture is out of date.
    if (!D3DRender::cm_nResetAliasingMode && !D3DRender::cm_bInitSpeedBlur)
        RenderAccumulationBlur(CopyFrame(), accumulated);
    // The frame is copied again because the blend has changed the back buffer. The result is what
    // the next frame blends with, which makes the trail build up.
    RenderFrameToTexture(CopyFrame(), accumulated);
    D3DRender::cm_bInitSpeedBlur = 0;
}

// With a gain of 1 the bloom is black, and its passes would only cost time.
bool BloomShows() {
    const auto& [red, green, blue, gain] = D3DRender::cm_fPixelFlareThreshhold;
    return RenderSystem::r_settings.m_bBloomLighting && gain > 1;
}

// The effects run in a fixed order, and most take a fresh copy of the back buffer, so each of
// those works on the result of the ones before it. Moving one changes the picture.
void RunEffects(uint32_t flags) {
    if ((flags & ScreenEffect::SpeedBlur) && visualizepass6 && D3DRender::m_bSpeedBlurEnabled)
        RunSpeedBlur();
    // With the gamma setting on, the texture is used as it stands, without a new copy.
    if (flags & ScreenEffect::Overbrighten)
        RenderOverlayOverbrighten(D3DRender::cm_bBrightenUseGamma ? D3DRender::cm_FrameBufTargetTexture
                                                                  : CopyFrame());
    if ((flags & ScreenEffect::Bloom) && BloomShows())
        RenderOverlayConvolution(CopyFrame());
    // Nothing is drawn for this flag. It only refreshes the frame-buffer texture, which then
    // includes the effects above.
    if (flags & ScreenEffect::Distortion)
        CopyFrame();
    if ((flags & ScreenEffect::DepthOfField) && D3DRender::cm_bDepthOfFieldEnabled)
        RenderDepthOfField(CopyFrame());
    if ((flags & ScreenEffect::Saturation) && D3DRender::m_bSaturationEnabled)
        RenderSaturationAdjustment(CopyFrame());
}

void SetSceneStates(bool on) {
    for (const auto state : {D3DRS_ALPHATESTENABLE, D3DRS_ZENABLE, D3DRS_LIGHTING, D3DRS_ZWRITEENABLE})
        Dx9State::SetRenderState(state, on);
}

// The new reference is taken before the old one is released. Otherwise setting the texture that is
// already held could drop its last reference and destroy it.
void Replace(CZypTexture*& held, CZypTexture* texture) {
    if (texture)
        ZypTextureAddRef(texture);
    ZypTextureRelease(std::exchange(held, texture));
}

} // namespace

void D3DRender::FrameBufferModifications(uint32_t flags) {
    if (!doframebuffer || !cm_FrameBufTargetTexture)
        return;
    const ScopedScreenSpace screenSpace;
    Dx9State::SetRenderState(D3DRS_FOGENABLE, FALSE);
    SetSceneStates(false);

    // The copies hold the whole frame, which a camera's smaller viewport would squeeze.
    D3DVIEWPORT9 viewport;
    cm_lpd3dDevice->GetViewport(&viewport);
    const D3DVIEWPORT9 screen{0, 0, static_cast<DWORD>(g_nScreenWidth), static_cast<DWORD>(g_nScreenHeight),
                              0, 1};
    cm_lpd3dDevice->SetViewport(&screen);
    RunEffects(flags);
    cm_lpd3dDevice->SetViewport(&viewport);

    // These are fixed values, not the ones from before the call. Code that needs another blend
    // mode, or one of the four scene states off, must set it again afterwards.
    SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    Dx9State::SetRenderState(D3DRS_COLORVERTEX, FALSE);
    Dx9State::SetRenderState(D3DRS_EMISSIVEMATERIALSOURCE, D3DMCS_MATERIAL);
    SetSceneStates(true);
}

// Ends the reset that keeps RunSpeedBlur from blending, so this has to come after the frame's
// FrameBufferModifications.
void D3DRender::EndFrameBufferModifications() {
    if (doframebuffer)
        cm_nResetAliasingMode = 0;
}

void D3DRender::EnableSpeedBlur() {
    // Only a change from off to on starts the accumulation anew. Calling this again while the blur
    // is on keeps the trail.
    if (!std::exchange(m_bSpeedBlurEnabled, true))
        cm_bInitSpeedBlur = 1;
}

void D3DRender::SetPixelFlareThreshhold(float red, float green, float blue, float gain) {
    // A gain below 1 is stored as 1, which BloomShows treats as no bloom: 0.5 becomes 1, while 1.5
    // stays and lets the bloom draw.
    std::ranges::copy(std::array{red, green, blue, std::max(1.0f, gain)}, cm_fPixelFlareThreshhold);
    cm_bPixelFlareThreshholdDirty = 1;
}

// All four pointers must be valid, as each is written without a test.
void D3DRender::GetPixelFlareThreshhold(float* red, float* green, float* blue, float* gain) {
    const float* value = cm_fPixelFlareThreshhold;
    for (float* result : {red, green, blue, gain})
        *result = *value++;
}

void D3DRender::SetGamma(float gamma) {
    PLXSetBlitterGamma(gamma);
    cm_fGamma = std::max(0.0f, gamma);
    SetBrightenCurves(cm_rgRedBrightenCurve.data(), cm_rgGreenBrightenCurve.data(),
                      cm_rgBlueBrightenCurve.data(), 1);
    // Ends a fade that is still running, so that it doesn't go on changing the curves just set.
    cm_fBrightenFadeTimeLeft = 0;
}

void D3DRender::SetSaturationParams(const Vector& color, float amount) {
    SetSaturationParams(color, amount, color, amount);
}

void D3DRender::SetSaturationParams(const Vector& color0, float amount0, const Vector& color1,
                                    float amount1) {
    m_vSaturation0Multiplier = color0;
    m_fSaturation0 = amount0;
    m_vSaturation1Multiplier = color1;
    m_fSaturation1 = amount1;
}

// Either pointer may be null. Only the first of the two settings is returned, which is the whole
// answer only after the two-argument SetSaturationParams.
void D3DRender::GetSaturationParams(Vector* color, float* amount) {
    if (color)
        *color = m_vSaturation0Multiplier;
    if (amount)
        *amount = m_fSaturation0;
}

// Both values have a lower limit: a center of 0 and a width of -5 are stored as 0.1 and 0.
void D3DRender::SetDepthOfField(float center, float width) {
    constexpr float nearestCenter = 0.1f;
    cm_fDepthOfFieldFocusCenter = std::max(nearestCenter, center);
    cm_fDepthOfFieldFocusWidth = std::max(0.0f, width);
}

void D3DRender::SetDepthOfFieldFuzzyness(int fuzzyness) {
    constexpr int slight = 2, strong = 4;
    // Only two strengths exist: 2 or less gives 2, and 3 or more gives 4.
    cm_nDepthOfFieldFuzzyness = fuzzyness <= slight ? slight : strong;
}

void D3DRender::SetFilmNoiseTexture(CZypTexture* texture) {
    Replace(m_pFilmNoiseTexture, texture);
}

void D3DRender::SetShockDistortionTexture(CZypTexture* texture) {
    Replace(m_pShockDistortionTexture, texture);
}

void D3DRender::SetAccumulationMaskTexture(CZypTexture* texture) {
    Replace(m_pAccumulationMaskTexture, texture);
}
