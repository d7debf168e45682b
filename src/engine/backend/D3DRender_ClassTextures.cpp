// The targets and lookup textures of the screen effects, the brighten curves and the gamma ramp.

#include "engine/backend/D3DRender.h"

#include "direct3d/Held.h"
#include "engine/FrameGlobals.h"
#include "engine/backend/GammaLevel.h"
#include "engine/backend/RenderSystem.h"

#include <algorithm>
#include <numeric>

namespace {

// Creates and releases the textures, render targets and depth surface that the screen effects use,
// and hands the device its gamma ramp. SetFrameBufferTexturesLoaded decides between
// AllocateClassTextures and DestroyClassTextures, so that neither runs twice in a row through it.
// The brighten curves are plain arrays apart from these textures, and a new set of them goes
// through SetBrightenCurves. That keeps the former set, restarts the fade and drops the inverse
// curves. The ramp gets straight curves bent by cm_fGamma alone.
constexpr UINT Levels = std::tuple_size_v<BrightenCurve>;

// The position here is also the index into cm_PFRenderTarget, so the two arrays must keep the same
// length and order.
constexpr struct { UINT width, height; } FlareTargetSizes[] = {{320, 240}, {160, 120}, {80, 60}, {80, 60}};

// Releases the former texture first, so a repeated call replaces it without a leak. A failure is
// only logged, and the caller carries on.
void Create(IDirect3DTexture9*& texture, UINT width, UINT height, DWORD usage, D3DPOOL pool) {
    ReleaseAndClear(texture);
    const HRESULT result = D3DRender::cm_lpd3dDevice->CreateTexture(width, height, 1, usage, D3DFMT_A8R8G8B8,
                                                                    pool, &texture, nullptr);
    RenderSystem::LogError(result, __FILE__, __LINE__);
}

// Direct3D 9 allows render targets only in the default pool, so they must be released before a
// device reset and created again after it.
void CreateTarget(IDirect3DTexture9*& texture, UINT width, UINT height) {
    Create(texture, width, height, D3DUSAGE_RENDERTARGET, D3DPOOL_DEFAULT);
}

// The pixel shaders look red and blue up in a column, and green in a row.
void CreateMissingLookups(IDirect3DTexture9*& red, IDirect3DTexture9*& green, IDirect3DTexture9*& blue) {
    // A texture that is already there is kept. Managed textures survive a device reset, so they
    // need no new copy each time the targets do.
    if (!red)
        Create(red, 1, Levels, 0, D3DPOOL_MANAGED);
    if (!green)
        Create(green, Levels, 1, 0, D3DPOOL_MANAGED);
    if (!blue)
        Create(blue, 1, Levels, 0, D3DPOOL_MANAGED);
}

BrightenCurve IdentityCurve() {
    BrightenCurve curve;
    std::iota(curve.begin(), curve.end(), 0);
    return curve;
}

// The values may be the current or the old curve themselves.
void ReplaceCurve(BrightenCurve& current, std::unique_ptr<BrightenCurve>& old, const uint8_t* values) {
    // The copy must be finished before old is replaced. Replacing old frees the array that values
    // may point into, and writing current first would lose the curve that old is to keep.
    BrightenCurve next;
    std::copy_n(values, next.size(), next.begin());
    old = std::make_unique<BrightenCurve>(current);
    current = next;
}

// An inverse curve belongs to the curve it was worked out from, so SetBrightenCurves drops all
// three as soon as it has replaced the curves.
void DropInverseCurves() {
    D3DRender::cm_pInverseRedBrightenCurve.reset();
    D3DRender::cm_pInverseGreenBrightenCurve.reset();
    D3DRender::cm_pInverseBlueBrightenCurve.reset();
}

void FillRamp(WORD* ramp, const BrightenCurve& curve, float gamma) {
    // Multiplying by 257 puts the same byte into both halves of the 16-bit entry: 128 becomes
    // 0x8080, and 255 becomes 65535, the full range.
    constexpr int IntoBothBytes = 0x0101;
    for (UINT i = 0; i < Levels; i++)
        ramp[i] = static_cast<WORD>(GammaLevel(curve[i], gamma) * IntoBothBytes);
    // Below 1 the curve is so steep at black that its first step would show.
    if (gamma < 1)
        ramp[0] = ramp[1];
}

} // namespace

// Menus and movies give these textures up for a while. The curves are those of the scene, and outlast that.
void D3DRender::AllocateClassTextures(bool) {
    // With false the curves keep their values. Only missing textures are created, and the curves
    // are set once more without a fade.
    InitBrightenCurves(false);
    ResetAntiAliasingFrameBuffer(cm_nAliasingMode);
    CreateMissingLookups(cm_PFRedTextureF, cm_PFGreenTextureF, cm_PFBlueTextureF);
    for (size_t i = 0; i < std::size(FlareTargetSizes); i++)
        CreateTarget(cm_PFRenderTarget[i], FlareTargetSizes[i].width, FlareTargetSizes[i].height);
}

void D3DRender::DestroyClassTextures() {
    ReleaseAndClear(cm_FrameBufTargetTexture);
    ReleaseAndClear(cm_LowResFrameBufTargetTexture);
    ReleaseAndClear(cm_TextureDepthBuffer);
    // This leaves the current curves alone, so AllocateClassTextures can later set them again.
    ShutdownBrightenCurves();
    ReleaseAndClear(cm_PFRedTextureF);
    ReleaseAndClear(cm_PFGreenTextureF);
    ReleaseAndClear(cm_PFBlueTextureF);
    for (IDirect3DTexture9*& target : cm_PFRenderTarget)
        ReleaseAndClear(target);
}

void D3DRender::ResetAntiAliasingFrameBuffer(int mode) {
    cm_nAliasingMode = mode;
    cm_nResetAliasingMode = 1;
    // On a screen of 1024 by 768 the double-width mode gives a target of 2048 by 768, while the
    // low-resolution target stays at 1024 by 768.
    const UINT width = mode == AliasingDoubleWidth ? 2 * g_nScreenWidth : g_nScreenWidth;
    CreateTarget(cm_FrameBufTargetTexture, width, g_nScreenHeight);
    CreateTarget(cm_LowResFrameBufTargetTexture, g_nScreenWidth, g_nScreenHeight);
    ReleaseAndClear(cm_TextureDepthBuffer);
    // The depth surface takes the widened size too, because Direct3D 9 needs it to be at least as
    // large as the target it is used with.
    const HRESULT result = cm_lpd3dDevice->CreateDepthStencilSurface(
        width, g_nScreenHeight, D3DFMT_D24S8, D3DMULTISAMPLE_NONE, 0, FALSE, &cm_TextureDepthBuffer, nullptr);
    RenderSystem::LogError(result, __FILE__, __LINE__);
}

void D3DRender::SetFrameBufferTexturesLoaded(bool loaded) {
    if (loaded && !GetFrameBufferTexturesLoaded())
        AllocateClassTextures();
    else if (!loaded && GetFrameBufferTexturesLoaded())
        DestroyClassTextures();
    // The flag is raised even when the textures were already in the wanted state.
    cm_bPixelFlareThreshholdDirty = 1;
}

void D3DRender::InitBrightenCurves(bool reset) {
    if (reset)
        cm_rgRedBrightenCurve = cm_rgGreenBrightenCurve = cm_rgBlueBrightenCurve = IdentityCurve();
    CreateMissingLookups(cm_pBrightenRedTexture, cm_pBrightenGreenTexture, cm_pBrightenBlueTexture);
    // The curves are passed onto themselves, which ReplaceCurve allows. Afterwards the old curves
    // equal the current ones.
    SetBrightenCurves(cm_rgRedBrightenCurve.data(), cm_rgGreenBrightenCurve.data(),
                      cm_rgBlueBrightenCurve.data(), 0);
}

void D3DRender::SetBrightenCurves(const uint8_t* red, const uint8_t* green, const uint8_t* blue,
                                  float fadeSeconds) {
    ReplaceCurve(cm_rgRedBrightenCurve, cm_pRedBrightenCurveOld, red);
    ReplaceCurve(cm_rgGreenBrightenCurve, cm_pGreenBrightenCurveOld, green);
    ReplaceCurve(cm_rgBlueBrightenCurve, cm_pBlueBrightenCurveOld, blue);
    // A negative time counts as no fade. The time left starts at the full time.
    cm_fBrightenFadeTime = cm_fBrightenFadeTimeLeft = std::max(0.0f, fadeSeconds);
    DropInverseCurves();
    cm_bBrightenUseGamma = false;

    // The curves themselves take effect through the overbrighten effect.
    const BrightenCurve identity = IdentityCurve();
    SetGammaRamp(identity, identity, identity);
}

void D3DRender::SetGammaRamp(const BrightenCurve& red, const BrightenCurve& green,
                             const BrightenCurve& blue) {
    D3DGAMMARAMP ramp;
    FillRamp(ramp.red, red, cm_fGamma);
    FillRamp(ramp.green, green, cm_fGamma);
    FillRamp(ramp.blue, blue, cm_fGamma);
    // Without a device the ramp is worked out and dropped, so a later device needs another call.
    if (cm_lpd3dDevice)
        cm_lpd3dDevice->SetGammaRamp(0, D3DSGR_NO_CALIBRATION, &ramp);
}

void D3DRender::ShutdownBrightenCurves() {
    // The old and inverse curves are ordinary memory that a device reset does not touch, so they
    // are kept during one. The textures go in either case.
    if (!g_bDeviceResetting) {
        cm_pRedBrightenCurveOld.reset();
        cm_pGreenBrightenCurveOld.reset();
        cm_pBlueBrightenCurveOld.reset();
        DropInverseCurves();
    }
    ReleaseAndClear(cm_pBrightenRedTexture);
    ReleaseAndClear(cm_pBrightenGreenTexture);
    ReleaseAndClear(cm_pBrightenBlueTexture);
}
