#include "engine/shading/ScreenEffects.h"

#include "core/base/SettingsSerializer.h"
#include "engine/FrameGlobals.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/ScreenDrawing.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/textures/CZypTexture.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

using R = D3DRender;

// For red, green and blue.
using LookupTextures = std::array<IDirect3DTexture9*, 3>;
constexpr int TableEntries = std::tuple_size_v<BrightenCurve>;

constexpr int BloomWidth = 80, BloomHeight = 60;
constexpr int KernelSide = 5, TapsPerDraw = 4;
// clang-format off
constexpr float BloomKernel[] = {
    0.12f, 0.25f, 0.29f, 0.25f, 0.12f,
    0.25f, 0.49f, 0.58f, 0.49f, 0.25f,
    0.29f, 0.58f, 0.67f, 0.58f, 0.29f,
    0.25f, 0.49f, 0.58f, 0.49f, 0.25f,
    0.12f, 0.25f, 0.29f, 0.25f, 0.12f,
    0, 0, 0, // The last draw has three taps to spare.
};
// clang-format on

TextureWindow WholeScreen() {
    return WholeTexture(g_nScreenWidth, g_nScreenHeight);
}

void Draw(VertexProgram* program, IDirect3DPixelShader9* shader, std::initializer_list<TextureWindow> windows) {
    program->Enable();
    R::cm_lpd3dDevice->SetPixelShader(shader);
    DrawScreenQuad(windows);
}

void DrawPicture(IDirect3DTexture9* picture, TextureWindow window = {}) {
    ClearTextureStages();
    SetScreenTexture(0, picture);
    Draw(Programs.FFTex1VP, R::cm_hDecalPixelShader, {window});
}

void Finish() {
    R::cm_lpd3dDevice->SetPixelShader(nullptr);
    ClearTextureStages();
}

void Blend(Zyphra::ZyphraBlendModes source, Zyphra::ZyphraBlendModes destination) {
    R::SetBlendMode(source, destination);
    Dx9State::SetRenderState(D3DRS_ALPHABLENDENABLE, TRUE);
}

void Overwrite() {
    R::SetBlendMode(Zyphra::BlendOne, Zyphra::BlendZero);
}

void BindMask(unsigned stage) {
    R::ClearStage(stage);
    if (!R::m_pAccumulationMaskTexture)
        return;
    R::cm_uiCurrentStage = stage;
    R::m_pAccumulationMaskTexture->Bind();
    R::cm_uiCurrentStage = 0;
    Dx9State::SetSamplerState(stage, D3DSAMP_MAGFILTER, D3DTEXF_LINEAR);
}

// Green is a row and the other two are columns. Each has its value in its own channel.
void FillTables(const LookupTextures& tables, const auto& valueOf) {
    constexpr int green = 1, redShift = 16;
    for (int channel = 0; channel < std::ssize(tables); ++channel) {
        D3DLOCKED_RECT locked;
        if (!tables[channel] || FAILED(tables[channel]->LockRect(0, &locked, nullptr, 0)))
            continue;
        const size_t step = channel == green ? sizeof(uint32_t) : locked.Pitch;
        for (int entry = 0; entry < TableEntries; ++entry) {
            const uint32_t texel = std::clamp<int>(valueOf(channel, entry), 0, UINT8_MAX) << (redShift - 8 * channel);
            std::memcpy(static_cast<std::byte*>(locked.pBits) + entry * step, &texel, sizeof texel);
        }
        tables[channel]->UnlockRect(0);
    }
}

void DrawThroughTables(IDirect3DTexture9* frame, const LookupTextures& tables, IDirect3DPixelShader9* shader,
                       TextureWindow window) {
    unsigned stage = 0;
    SetScreenTexture(stage, frame);
    for (IDirect3DTexture9* table : tables)
        SetScreenTexture(++stage, table, D3DTEXF_POINT);
    Draw(Programs.FFTex1VP, shader, {window});
}

void FadeBrightenCurves(const LookupTextures& tables) {
    const std::array old{&R::cm_pRedBrightenCurveOld, &R::cm_pGreenBrightenCurveOld, &R::cm_pBlueBrightenCurveOld};
    const std::array inverse{&R::cm_pInverseRedBrightenCurve, &R::cm_pInverseGreenBrightenCurve, &R::cm_pInverseBlueBrightenCurve};
    const std::array current{&R::cm_rgRedBrightenCurve, &R::cm_rgGreenBrightenCurve, &R::cm_rgBlueBrightenCurve};
    const auto exist = [](const auto& curves) { return *curves[0] && *curves[1] && *curves[2]; };
    if (!exist(old))
        return;

    R::cm_fBrightenFadeTimeLeft -= DeltaT;
    const float left = R::cm_fBrightenFadeTime > 0 ? std::clamp(R::cm_fBrightenFadeTimeLeft / R::cm_fBrightenFadeTime, 0.0f, 1.0f) : 0;
    if (!exist(inverse)) {
        FillTables(tables, [&](int channel, int i) { return std::lerp((*current[channel])[i], (**old[channel])[i], left); });
    } else if (left <= 0) {
        FillTables(tables, [&](int channel, int i) { return (**inverse[channel])[i]; });
        R::SetGammaRamp(*current[0], *current[1], *current[2]);
        R::cm_bBrightenUseGamma = true;
        for (auto* curve : inverse)
            curve->reset();
    }
    if (left > 0)
        return;
    for (auto* curve : old)
        curve->reset();
    R::cm_fBrightenFadeTimeLeft = 0;
}

void FillThresholdTables(const LookupTextures& tables) {
    const auto& [red, green, blue, gain] = R::cm_fPixelFlareThreshhold;
    const std::array thresholds{red, green, blue};
    FillTables(tables, [&, slope = gain - 1](int channel, int entry) {
        return FloatToInt(std::round(slope * (entry - std::round(thresholds[channel] * UINT8_MAX))));
    });
}

// Each draw adds four taps of the kernel to the target.
void FilterBloom(IDirect3DTexture9* source) {
    for (unsigned stage = 0; stage < TapsPerDraw; ++stage)
        SetScreenTexture(stage, source);
    for (int first = 0; first < std::ssize(BloomKernel); first += TapsPerDraw) {
        std::array<TextureWindow, TapsPerDraw> taps;
        for (int i = 0; i < TapsPerDraw; ++i) {
            const int tap = first + i;
            const float weight = BloomKernel[tap];
            SetPixelConstant(i, weight, weight, weight, weight);
            taps[i] = {(HalfTexelOffset + tap % KernelSide - KernelSide / 2) / BloomWidth,
                       (HalfTexelOffset + tap / KernelSide - KernelSide / 2) / BloomHeight};
        }
        Draw(Programs.FFTex4VP, R::cm_h4DecalAlphaPixelShader, {taps[0], taps[1], taps[2], taps[3]});
        Blend(Zyphra::BlendOne, Zyphra::BlendOne);
    }
}

} // namespace

void RenderAccumulationBlur(IDirect3DTexture9* frame, IDirect3DTexture9* accumulated) {
    Overwrite();
    SetScreenTexture(0, accumulated);
    SetScreenTexture(1, frame);
    BindMask(2);
    const float ratio = R::m_fAccumulationRatio;
    SetPixelConstant(0, ratio, ratio, ratio, 1);
    Draw(Programs.FFTex3VP, R::cm_hAccumulationShader, {WholeScreen(), WholeScreen(), WholeScreen()});
    Finish();
}

void RenderFrameToTexture(IDirect3DTexture9* source, IDirect3DTexture9* destination) {
    RenderOverlayHelper(destination, source, R::cm_nAliasingMode ? 2 * g_nScreenWidth : g_nScreenWidth, g_nScreenHeight);
}

void RenderOverlayHelper(IDirect3DTexture9* destination, IDirect3DTexture9* source, int width, int height) {
    const ScopedRenderTarget target;
    target.Set(destination);
    Overwrite();
    DrawPicture(source, WholeTexture(width, height));
    Finish();
}

void RenderOverlayOverbrighten(IDirect3DTexture9* frame) {
    const LookupTextures tables{R::cm_pBrightenRedTexture, R::cm_pBrightenGreenTexture, R::cm_pBrightenBlueTexture};
    FadeBrightenCurves(tables);
    if (R::cm_bBrightenUseGamma)
        return;
    Overwrite();
    DrawThroughTables(frame, tables, R::cm_hOverbrightenShader, WholeScreen());
    Finish();
}

void RenderOverlayConvolution(IDirect3DTexture9* frame) {
    const LookupTextures tables{R::cm_PFRedTextureF, R::cm_PFGreenTextureF, R::cm_PFBlueTextureF};
    if (std::exchange(R::cm_bPixelFlareThreshholdDirty, 0))
        FillThresholdTables(tables);

    const auto [bright, halved, quartered, blurred] = R::cm_PFRenderTarget;
    {
        const ScopedRenderTarget target;
        Overwrite();
        target.Set(bright);
        DrawThroughTables(frame, tables, R::cm_hPerPixelFlareShader, {});
        target.Set(halved);
        DrawPicture(bright);
        target.Set(quartered);
        DrawPicture(halved);
        target.Set(blurred);
        FilterBloom(quartered);
    }
    DrawPicture(blurred);
    Finish();
    R::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
}

void RenderDepthOfField(IDirect3DTexture9* frame) {
    constexpr float shift = 0.0025f, share = 128 / 255.0f;
    if (!SettingsSerializer::GetSetting("Render", "DepthOfField", 1))
        return;
    RenderFrameToTexture(frame, R::cm_LowResFrameBufTargetTexture);
    Blend(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    VertexProgramManager::SetFFDiffuseColor(1, 1, 1, share);
    DrawPicture(R::cm_LowResFrameBufTargetTexture, {shift, shift});
    VertexProgramManager::SetFFDiffuseColor(1, 1, 1, 1);
    Finish();
}

void RenderSaturationAdjustment(IDirect3DTexture9* frame) {
    constexpr Vector luminanceWeights{0.3086f, 0.6094f, 0.082f};
    Overwrite();
    SetScreenTexture(0, frame);
    SetPixelConstant(0, luminanceWeights, 0);
    SetPixelConstant(1, R::m_vSaturation0Multiplier, R::m_fSaturation0);
    SetPixelConstant(2, R::m_vSaturation1Multiplier, R::m_fSaturation1);
    SetPixelConstant(3, 0, 0, 1 - R::m_fSaturation0, 1 - R::m_fSaturation1);

    const bool single = equal(R::m_vSaturation0Multiplier, R::m_vSaturation1Multiplier) && R::m_fSaturation0 == R::m_fSaturation1;
    if (!single)
        BindMask(1);
    Draw(Programs.FFTex2VP, single ? R::cm_hSingleSaturationShader : R::cm_hSaturationShader, {WholeScreen(), {}});
    Finish();
}
