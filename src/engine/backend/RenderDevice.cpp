/*
 * Collects the abilities and display modes of one adapter when it is constructed, and later makes,
 * resets and releases its Direct3D device. SetWindowedMode comes first, since it picks the current
 * mode in which SetAntiAliasing looks up its level. Both write to the present parameters, which
 * Init hands to a new device and Reset to an existing one.
 */
#include "engine/backend/RenderDevice.h"

#include "core/base/SettingsSerializer.h"
#include "direct3d/Held.h"
#include "engine/backend/RenderSystem.h"
#include "engine/backend/ZyphraWindow.h"
#include "engine/models/VertexLayout.h"
#include "platform/win32/windows.h"

#include <algorithm>

namespace {

constexpr UINT BytesPerMegabyte = 1024 * 1024;

// Gives the window a client area of the wanted size at the top left of the screen.
// AdjustWindowRect moves the left and top edges below zero, so the outer size is the difference of
// the edges, not the right and bottom values.
void FitWindow(HWND window, uint32_t clientWidth, uint32_t clientHeight) {
    ShowWindow(window, SW_SHOWMINIMIZED);
    RECT frame{0, 0, static_cast<LONG>(clientWidth), static_cast<LONG>(clientHeight)};
    AdjustWindowRect(&frame, WS_OVERLAPPEDWINDOW, FALSE);
    const int width = frame.right - frame.left;
    const int height = frame.bottom - frame.top;
    // A new style shows in the frame only after SetWindowPos with SWP_FRAMECHANGED, so this has to
    // come first.
    SetWindowLongPtrA(window, GWL_STYLE, WS_OVERLAPPEDWINDOW);
    SetWindowPos(window, HWND_NOTOPMOST, 0, 0, width, height, SWP_FRAMECHANGED | SWP_NOCOPYBITS);
    ShowWindow(window, SW_RESTORE);

    // The request to end the game is meant for the frame loop.
    if (!ZypWindowUp())
        PostQuitMessage(0);

    // The window may not have ended up where it was put, so its real rectangle is compared and the
    // move repeated if it differs.
    RECT actual{};
    GetWindowRect(window, &actual);
    if (actual.left != 0 || actual.top != 0 || actual.right != width || actual.bottom != height)
        MoveWindow(window, 0, 0, width, height, TRUE);
}

} // namespace

// The Direct3D object, the application window and the screen size must be set before an adapter is
// constructed, because all of them are read here.
RenderDevice::RenderDevice(UINT adapter)
    : m_nAdapter(adapter) {
    m_presentParameters.BackBufferCount = 1;
    // Direct3D 9 allows multisampling only with this swap effect.
    m_presentParameters.SwapEffect = D3DSWAPEFFECT_DISCARD;
    m_presentParameters.EnableAutoDepthStencil = TRUE;
    m_presentParameters.hDeviceWindow = ApplicationWindow;

    RenderSystem::lpD3D->GetAdapterIdentifier(adapter, 0, &m_identifier);
    RenderSystem::lpD3D->GetDeviceCaps(adapter, D3DDEVTYPE_HAL, &m_caps);
    RenderSystem::lpD3D->GetAdapterDisplayMode(adapter, &m_desktop);
    m_desktop.Width = g_nScreenWidth;
    m_desktop.Height = g_nScreenHeight;
    m_pDesktopMode = std::make_unique<DisplayMode>(m_desktop.Width, m_desktop.Height, m_desktop.Format,
                                                   m_desktop.RefreshRate, 0, adapter, true);

    FindModes(D3DFMT_X8R8G8B8);
    FindModes(D3DFMT_R5G6B5);
    // The modes are numbered only after both searches, because a later insertion can still shift
    // the earlier ones.
    int index = 0;
    for (DisplayMode* mode = m_pModes; mode; mode = mode->Next())
        mode->m_nIndex = index++;

    g_bUseVertexOpts = SettingsSerializer::GetSetting("Render", "VertexOpt", 1, false, true) != 0;
}

RenderDevice::~RenderDevice() {
    ReleaseAndClear(m_pDevice);
    DisplayMode::DeleteAll(m_pModes);
}

void RenderDevice::FindModes(D3DFORMAT format) {
    const UINT count = RenderSystem::lpD3D->GetAdapterModeCount(m_nAdapter, format);
    for (UINT index = 0; index < count; index++) {
        D3DDISPLAYMODE found{};
        RenderSystem::lpD3D->EnumAdapterModes(m_nAdapter, format, index, &found);
        // Modes smaller than the virtual screen in either direction are left out, as are repeated
        // ones.
        if (found.Width < VirtualScreenWidth || found.Height < VirtualScreenHeight || HasMode(found))
            continue;
        auto* mode = new DisplayMode(found.Width, found.Height, found.Format, found.RefreshRate, m_nModes++,
                                     m_nAdapter, false);
        mode->InsertSorted(m_pModes, true);
    }
}

// Compares the colour depth instead of the format, so two formats with equally many bits count as
// the same mode.
bool RenderDevice::HasMode(const D3DDISPLAYMODE& wanted) const {
    for (const DisplayMode* mode = m_pModes; mode; mode = mode->Next()) {
        if (mode->m_nWidth == wanted.Width && mode->m_nHeight == wanted.Height &&
            mode->m_nBitsPerPixel == DisplayMode::BitsPerPixel(wanted.Format) &&
            mode->m_nRefreshRate == wanted.RefreshRate)
            return true;
    }
    return false;
}

HRESULT RenderDevice::Init() {
    if (m_pDevice)
        return Reset();
    const HRESULT result = RenderSystem::lpD3D->CreateDevice(
        m_nAdapter, D3DDEVTYPE_HAL, ApplicationWindow,
        D3DCREATE_HARDWARE_VERTEXPROCESSING | D3DCREATE_MULTITHREADED, &m_presentParameters, &m_pDevice);
    if (FAILED(result)) {
        // A null pointer marks the adapter as having no device, so a later Init tries to create
        // one again.
        m_pDevice = nullptr;
        RenderSystem::Log("  Error creating D3D device for adapter %u!\r\n  ", m_nAdapter);
    } else {
        RenderSystem::Log("  Created HAL Device.  Texture Mem = %uMB\r\n",
                          m_pDevice->GetAvailableTextureMem() / BytesPerMegabyte);
    }
    InitVertexConv();
    return result;
}

// Resources in the default pool must be released before this, or Direct3D refuses the reset.
// Without a device there is nothing to do, which counts as success.
HRESULT RenderDevice::Reset() {
    // The device wipes the size and the format in the parameters that it is given.
    D3DPRESENT_PARAMETERS parameters = m_presentParameters;
    return m_pDevice ? m_pDevice->Reset(&parameters) : S_OK;
}

// With 0 the device stays alive.
void RenderDevice::Shutdown(int release) {
    if (release)
        ReleaseAndClear(m_pDevice);
}

// The best format of the desktop mode wins; otherwise the colour depth decides, so 32 bits give
// D24S8. At any other depth the earlier value stays.
void RenderDevice::ChooseDepthStencilFormat() {
    D3DFORMAT& format = m_presentParameters.AutoDepthStencilFormat;
    if (const PixelFormat* best = m_pDesktopMode->GetBestStencilFormat())
        format = best->m_format;
    else if (m_pDesktopMode->m_nBitsPerPixel == 16)
        format = D3DFMT_D16;
    else if (m_pDesktopMode->m_nBitsPerPixel == 32)
        format = D3DFMT_D24S8;
}

void RenderDevice::SetWindowedMode(uint32_t width, uint32_t height) {
    // With a desktop width of 1280, a request for 1920 becomes 1280.
    width = std::min(width, m_desktop.Width);
    height = std::min(height, m_desktop.Height);
    const bool waitsForDisplay = SettingsSerializer::GetSetting("Game", "ClampFPS", 1) != 0;

    D3DPRESENT_PARAMETERS& parameters = m_presentParameters;
    parameters.BackBufferWidth = width;
    parameters.BackBufferHeight = height;
    parameters.BackBufferFormat = m_desktop.Format;
    parameters.Windowed = TRUE;
    parameters.PresentationInterval =
        waitsForDisplay ? D3DPRESENT_INTERVAL_DEFAULT : D3DPRESENT_INTERVAL_IMMEDIATE;
    // Direct3D requires a refresh rate of 0 for a windowed device.
    parameters.FullScreen_RefreshRateInHz = 0;
    ChooseDepthStencilFormat();

    FitWindow(ApplicationWindow, width, height);

    // The desktop mode takes on the size of the window and becomes the current mode, in which
    // multisample levels are then looked up.
    m_pDesktopMode->m_nWidth = width;
    m_pDesktopMode->m_nHeight = height;
    m_pCurrentMode = m_pDesktopMode.get();
    m_nModeFlags |= ModeIsSet;
    RenderSystem::Log("  Setting Windowed Mode: %ux%ux%sx%sx%uHz\r\n", width, height,
                      RenderSystem::FormatName(m_desktop.Format),
                      RenderSystem::FormatName(parameters.AutoDepthStencilFormat), m_desktop.RefreshRate);
}

D3DMULTISAMPLE_TYPE RenderDevice::MultiSampleTypeOf(int level) const {
    const MultiSampleType* type = m_pCurrentMode ? m_pCurrentMode->GetMultiSampleType(level) : nullptr;
    return type ? type->m_type : D3DMULTISAMPLE_NONE;
}

void RenderDevice::SetAntiAliasing(int level) {
    m_presentParameters.MultiSampleType = MultiSampleTypeOf(level);
}
