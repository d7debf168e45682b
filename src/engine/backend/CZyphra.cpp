/*
 * Brings the back end up for a window and takes the engine down again, behind one shared instance
 * whose users are counted. Initialize readies the matrix stacks and slots first, then hands the
 * new device to D3DRender, which builds what depends on it. The display keeps its mode throughout:
 * GetValidMode only asks about modes, and the two restore calls change just the gamma ramp. When
 * the last user leaves, the destructor frees strings, fonts and textures before the back end.
 */
#include "engine/backend/CZyphra.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/GammaLevel.h"
#include "engine/backend/RenderSystem.h"
#include "engine/backend/Zyphra.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/text/CZypFont.h"
#include "engine/text/ConsoleText.h"
#include "engine/textures/CZypTexture.h"
#include "platform/win32/windows.h"

#include <optional>

namespace {

class CZypInternalDX final : public CZypInternal {
public:
    ~CZypInternalDX() override;

    // The engine never switches the display's mode.
    bool FullScreen() override { return false; }
    bool Initialize(HWND window, HWND parent, uint32_t width, uint32_t height, uint8_t colorDepth,
                    uint32_t refreshRate, int fullScreen, int, int) override;
    bool GetValidMode(uint32_t* width, uint32_t* height, uint8_t* depth, uint32_t* refreshRate,
                      bool takeClosest) override;
    int InitEditor(HWND, uint32_t, uint32_t) override { return 0; }
    void Reshape(int width, int height) override;
    void RestoreDesktopDisplayMode() override { ResetGammaRamp(1, 1); }
    void RestoreZyphraDisplayMode() override { ResetGammaRamp(m_fGamma, 1); }
    void ShutDown(int clearTextures) override;
    BOOL ResetGammaRamp(float power, int keepStored) override;
    HGLRC GetGLContext() override { return nullptr; }
    void MakeCurrentGLContext(HDC, HGLRC) override {}
    void SwapBuffers() override { D3DRender::SwapBuffers(); }

private:
    float m_fGamma = 1;
};

CZypInternalDX::~CZypInternalDX() {
    ZypStringsFree();
    ZypFreeFont();
    ZypDeleteAllFonts();
    g_DeleteBasicTextures = 1;
    ZypDumpAllDelayFreedTextures();
    ZypTextureFreeAll();
    g_DeleteBasicTextures = 0;
    ZypFreeFaceMaterials();
    // Last, since this drops the device along with D3DRender's slots and pools.
    ShutDown(1);
}

bool CZypInternalDX::Initialize(HWND window, HWND, uint32_t, uint32_t, uint8_t colorDepth, uint32_t, int, int,
                                int) {
    m_nHeadLightEnabled = HeadLightUndecided;
    // Shutdown releases the stacks, so an Initialize after it makes them again here, before
    // SetD3DDevice.
    if (!D3DRender::cm_pWorldStack)
        D3DRender::InitRenderSystem();
    if (FAILED(RenderSystem::Init(window))) {
        RenderSystem::Shutdown();
        return false;
    }
    D3DRender::cm_lpd3d = RenderSystem::lpD3D;
    D3DRender::SetD3DDevice(RenderSystem::Device());
    D3DRender::SetMultiSampleType(D3DMULTISAMPLE_NONE);

    ShowWindow(window, SW_SHOWNORMAL);
    D3DRender::SetViewPort(0, 0, g_nScreenWidth, g_nScreenHeight);
    ZypInitExtensions();
    TrackMatrices();
    m_nColorDepth = colorDepth;
    return true;
}

void CZypInternalDX::ShutDown(int clearTextures) {
    if (clearTextures)
        ZypTextureClearAll();
    D3DRender::Shutdown(clearTextures);
}

void CZypInternalDX::Reshape(int width, int height) {
    g_nScreenWidth = width;
    g_nScreenHeight = height;
    // A width or height of 1 updates the globals but leaves the viewport alone. A 0 is raised for
    // the viewport only: 0 by 600 is stored as it is but sets 1 by 600.
    if (width != 1 && height != 1)
        D3DRender::SetViewPort(0, 0, width ? width : 1, height ? height : 1);
}

BOOL CZypInternalDX::ResetGammaRamp(float power, int keepStored) {
    constexpr int Channels = 3;
    constexpr int Levels = 256;
    if (!keepStored)
        m_fGamma = power;
    WORD ramp[Channels][Levels];
    for (auto& channel : ramp) {
        // The curved level fills the high byte and the plain level the low one: if GammaLevel
        // gives 200 for level 128, the entry is 200 * 256 + 128 = 51328.
        for (int level = 0; level < Levels; level++)
            channel[level] = static_cast<WORD>(GammaLevel(level, power) << 8 | level);
    }
    const HDC desktop = GetDC(nullptr);
    const BOOL result = SetDeviceGammaRamp(desktop, ramp);
    ReleaseDC(nullptr, desktop);
    return result;
}

// Only a partial order: between 1920x1080 and 1600x1200 it is false both ways.
bool IsNoLarger(const DEVMODEA& a, const DEVMODEA& b) {
    return a.dmPelsWidth <= b.dmPelsWidth && a.dmPelsHeight <= b.dmPelsHeight &&
           a.dmBitsPerPel <= b.dmBitsPerPel;
}

std::optional<DEVMODEA> LargestModeWithin(const DEVMODEA& limit) {
    std::optional<DEVMODEA> best;
    DEVMODEA mode{.dmSize = sizeof(DEVMODEA)};
    for (DWORD index = 0; EnumDisplaySettingsA(nullptr, index, &mode); index++) {
        // Of two modes that can't be compared, the one found first stays; of two equal ones, the
        // later wins. The refresh rate must be within the limit but doesn't rank the candidates.
        if (IsNoLarger(mode, limit) && mode.dmDisplayFrequency <= limit.dmDisplayFrequency &&
            (!best || IsNoLarger(*best, mode)))
            best = mode;
    }
    return best;
}

bool CZypInternalDX::GetValidMode(uint32_t* width, uint32_t* height, uint8_t* depth, uint32_t* refreshRate,
                                  bool takeClosest) {
    const DEVMODEA wanted{.dmBitsPerPel = *depth,
                          .dmPelsWidth = *width,
                          .dmPelsHeight = *height,
                          .dmDisplayFrequency = *refreshRate};
    const std::optional<DEVMODEA> mode = LargestModeWithin(wanted);
    if (!mode || ChangeDisplaySettingsA(&*mode, CDS_TEST) != DISP_CHANGE_SUCCESSFUL)
        return false;
    // The mode is within the request already, so a request no larger than the mode means equal
    // size and depth. The caller's values stay untouched here.
    if (!takeClosest)
        return IsNoLarger(wanted, *mode) && mode->dmDisplayFrequency == *refreshRate;
    *width = mode->dmPelsWidth;
    *height = mode->dmPelsHeight;
    *depth = static_cast<uint8_t>(mode->dmBitsPerPel);
    *refreshRate = mode->dmDisplayFrequency;
    return true;
}

} // namespace

CZyphra* CZypInternal::NewCZyphraInstance() {
    if (!ZyphraInstance) {
        ZyphraInstance = new CZypInternalDX;
        m_nColorDepth = 0;
    }
    ZyphraCount++;
    return ZyphraInstance;
}

void CZypInternal::DestroyCZyphraInstance() {
    // Without an instance the count isn't touched, so a surplus call can't take it below zero.
    if (ZyphraInstance && --ZyphraCount == 0) {
        delete ZyphraInstance;
        ZyphraInstance = nullptr;
    }
}
