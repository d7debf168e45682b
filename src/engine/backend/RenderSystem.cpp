/*
 * Owns the list of adapters and decides which one has the running device. Init builds the list,
 * loads the settings and applies them, which makes the first device at once. Later changes only
 * request a reset, and CheckDevice carries it out: it destroys the device's resources, resets the
 * device or moves to another adapter, and creates the resources again. Until then iCurDev may
 * already name the wanted adapter while pCurDev is still the old one.
 */
#include "engine/backend/RenderSystem.h"

#include "direct3d/Held.h"
#include "engine/FrameGlobals.h"
#include "engine/Hooks.h"
#include "engine/backend/D3DRender.h"
#include "engine/textures/CZypTexture.h"

#include <utility>

namespace {

// The palette of a skin's bones reaches up to this vertex shader register.
constexpr DWORD LastBoneRegister = 188;
// Display format 0 gives 16 * (0 + 1) = 16 bits, and format 1 gives 16 * (1 + 1) = 32.
constexpr int BitsPerDisplayFormat = 16;

bool RunsInMode(const RenderDevice& device, const RenderSettings& settings) {
    // The settings are signed and the parameters unsigned; cmp_equal keeps a negative setting from
    // matching a huge unsigned number.
    const D3DPRESENT_PARAMETERS& running = device.m_presentParameters;
    return settings.m_nAdapter == RenderSystem::iCurDev &&
           std::cmp_equal(settings.m_nWidth, running.BackBufferWidth) &&
           std::cmp_equal(settings.m_nHeight, running.BackBufferHeight) &&
           device.MultiSampleTypeOf(settings.m_nFSAA) == running.MultiSampleType &&
           BitsPerDisplayFormat * (int64_t{settings.m_nDisplayFormat} + 1) ==
               DisplayMode::BitsPerPixel(running.BackBufferFormat) &&
           std::cmp_equal(settings.m_nRefreshRate, running.FullScreen_RefreshRateInHz) &&
           settings.m_bWindowed == (running.Windowed != FALSE);
}

// The game always runs in a window of the screen size. The platform stretches that over the display.
void PrepareMode(RenderDevice& device, RenderSettings& settings) {
    // The record itself is changed, so the caller sees the mode that is really used.
    settings.m_bWindowed = true;
    settings.m_nWidth = g_nScreenWidth;
    settings.m_nHeight = g_nScreenHeight;
    device.SetWindowedMode(settings.m_nWidth, settings.m_nHeight);
    device.SetAntiAliasing(settings.m_nFSAA);
}

void ApplySwitches(const RenderSettings& settings) {
    enableshadowblur = settings.m_bSoftShadows;
    doframebuffer = settings.m_bFrameBufferEffects;
    g_engineHooks.frameBufferEffectsApplied(settings.m_bFrameBufferEffects);
}

void ApplyStateDefaults() {
    Dx9State::ApplyDefaults();
    // Follows the defaults so that they can't overwrite it.
    Dx9State::SetRenderState(D3DRS_MULTISAMPLEANTIALIAS, RenderSystem::r_settings.m_nFSAA != 0);
}

// Unlike a reset, a change of the adapter loses the textures too.
HRESULT MoveToAdapter(int adapter) {
    ZypTextureFreeAll();
    // InitDevice does nothing for an adapter that is already current, and ApplySettings has
    // already stored the new number. Clearing it forces the change.
    RenderSystem::iCurDev = RenderSystem::NoAdapter;
    const HRESULT result = RenderSystem::InitDevice(adapter);
    D3DRender::cm_lpd3dDevice = RenderSystem::Device();
    return result;
}

bool RebuildDevice() {
    RenderSystem::DestroyDeviceResources();
    // With pCurDev on adapter 0 and iCurDev at 1, the device has to move; equal numbers need only
    // a reset.
    const bool sameAdapter = std::cmp_equal(RenderSystem::pCurDev->m_nAdapter, RenderSystem::iCurDev);
    if (sameAdapter)
        RenderSystem::pCurDev->Reset();
    else if (FAILED(MoveToAdapter(RenderSystem::iCurDev)))
        return false;

    const D3DPRESENT_PARAMETERS& mode = RenderSystem::pCurDev->m_presentParameters;
    // SetWindowedMode may have reduced the size, so the settings and the screen take it from the
    // parameters.
    RenderSystem::r_settings.m_nWidth = static_cast<int32_t>(mode.BackBufferWidth);
    RenderSystem::r_settings.m_nHeight = static_cast<int32_t>(mode.BackBufferHeight);
    SetScreenSize(RenderSystem::r_settings.m_nWidth, RenderSystem::r_settings.m_nHeight);
    D3DRender::SetViewPort(0, 0, g_nScreenWidth, g_nScreenHeight);

    RenderSystem::CreateDeviceResources();
    if (!sameAdapter)
        ZypTextureRefreshAll();
    // A reset puts the device's states back to Direct3D's own defaults, so the engine's must be
    // set again.
    ApplyStateDefaults();
    return true;
}

} // namespace

HRESULT RenderSystem::Init(HWND window) {
    InstallLog();
    ApplicationWindow = window;
    if (!lpD3D)
        lpD3D = Direct3DCreate9(D3D_SDK_VERSION);
    if (!lpD3D)
        return E_FAIL;

    // Counting goes on from device_count, so a repeated Init adds no adapter twice. Appending
    // keeps each adapter's place in the list equal to its number, on which RenderDevice::At
    // relies.
    for (; std::cmp_less(device_count, lpD3D->GetAdapterCount()); device_count++)
        (new RenderDevice(device_count))->Append(devices);

    r_settings.Load();
    if (const HRESULT result = ApplySettings(nullptr); FAILED(result))
        return result;
    ApplyStateDefaults();
    return S_OK;
}

void RenderSystem::Shutdown() {
    // The device goes first, then the adapters, and the Direct3D object that made them last.
    // pCurDev is cleared before its adapter is deleted.
    if (pCurDev)
        std::exchange(pCurDev, nullptr)->Shutdown(1);
    iCurDev = NoAdapter;
    RenderDevice::DeleteAll(devices);
    device_count = 0;
    ReleaseAndClear(lpD3D);
    ResetDevice = 0;
}

// Corrections are written back into the given record. With null, the current settings are applied
// and corrected themselves.
HRESULT RenderSystem::ApplySettings(RenderSettings* given) {
    if (given)
        r_settings = *given;
    RenderSettings& settings = given ? *given : r_settings;

    if (settings.m_nAdapter < 0 || settings.m_nAdapter >= device_count) {
        Log("RenderSystem.ApplySettings: Adapter from settings not found, using default!\n");
        settings.m_nAdapter = 0;
    }
    RenderDevice* device = RenderDevice::At(devices, settings.m_nAdapter);
    if (!device)
        return E_FAIL;
    // Register 188 exists only with at least 189 constants, so a card with 188 must skin in
    // software and one with 256 need not.
    if (device->m_caps.MaxVertexShaderConst <= LastBoneRegister)
        settings.m_bSoftwareSkinning = true;

    const bool newMode = !pCurDev || !RunsInMode(*pCurDev, settings);
    if (newMode)
        PrepareMode(*device, settings);
    // The corrections count for the current settings too.
    r_settings = settings;
    ApplySwitches(settings);
    // The first device has no resources to give up, so it is made at once instead of through a
    // reset.
    if (!pCurDev)
        return InitDevice(settings.m_nAdapter);

    D3DRender::SetFrameBufferTexturesLoaded(settings.m_bFrameBufferEffects);
    if (newMode)
        RequestReset();
    // Must come after RunsInMode, which compares the wanted adapter with the old number.
    iCurDev = settings.m_nAdapter;
    return S_OK;
}

HRESULT RenderSystem::InitDevice(int adapter) {
    if (iCurDev != adapter) {
        if (pCurDev)
            pCurDev->Shutdown(1);
        iCurDev = adapter;
        pCurDev = RenderDevice::At(devices, adapter);
        if (const HRESULT result = pCurDev ? pCurDev->Init() : S_OK; FAILED(result))
            return result;
    }
    Dx9State::ApplyDefaults();
    return S_OK;
}

// Only raises the flags; the work waits for CheckDevice.
void RenderSystem::RequestReset() {
    ResetDevice = 1;
    g_bDeviceResetting = true;
}

// Returns 1 when the device can be used. A lost device can't be reset yet, so the answer is 0 and
// the next call asks again. Other failures, such as a device that is ready for its reset, lead to
// a rebuild in the same call. A pending request skips the test.
int RenderSystem::CheckDevice() {
    if (!Device())
        return 0;
    if (!ResetDevice) {
        const HRESULT state = Device()->TestCooperativeLevel();
        if (state == D3DERR_DEVICELOST || state == S_OK)
            return state == S_OK;
        RequestReset();
    }
    if (!RebuildDevice())
        return 0;
    ResetDevice = 0;
    g_bDeviceResetting = false;
    return 1;
}

HRESULT RenderSystem::DestroyDeviceResources() {
    IDirect3DDevice9* device = Device();
    if (!device)
        return S_OK;
    // The device holds a reference to whatever is bound, so textures, streams and indices are
    // unbound before their owners release them.
    for (DWORD stage = 0; stage < Caps().MaxTextureBlendStages; stage++)
        device->SetTexture(stage, nullptr);
    for (UINT stream = 0; stream < Caps().MaxStreams; stream++)
        device->SetStreamSource(stream, nullptr, 0, 0);
    device->SetIndices(nullptr);
    D3DRender::ShutdownForDevice();
    g_engineHooks.pauseLoadingMovie(true);
    return S_OK;
}

// Undoes DestroyDeviceResources; the loading movie goes on only once the resources and base states
// are back.
HRESULT RenderSystem::CreateDeviceResources() {
    D3DRender::InitRenderSystemForDevice();
    D3DRender::SetBaseStates();
    g_engineHooks.pauseLoadingMovie(false);
    g_engineHooks.recomputeInputClass();
    return S_OK;
}
