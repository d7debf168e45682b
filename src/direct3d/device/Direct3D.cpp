/*
 * Describes the display adapters to Direct3D programs and creates devices on them. The constructor
 * reads the capabilities of each adapter once into m_caps, and GetDeviceCaps later copies them
 * from there. Display modes aren't kept: counting and enumerating both go through ListModes, so
 * they follow the same filter and order. Methods that look up a display check the adapter number
 * against GetAdapterCount first.
 */
#include "direct3d/device/Direct3D.h"

#include <cstdio>

#include "direct3d/device/Device.h"
#include "direct3d/resources/DeviceDependent.h"
#include "platform/app/Displays.h"
#include "platform/opengl/DisplayDevices.h"
#include "platform/win32/user/User.h"

namespace {

const CPLXDisplayDeviceList& Displays() {
    return CPLXDisplayDeviceList::Instance();
}

int BitDepth(D3DFORMAT format) {
    switch (format) {
    case D3DFMT_A8R8G8B8:
    case D3DFMT_X8R8G8B8:
        return 32;
    case D3DFMT_R5G6B5:
    case D3DFMT_X1R5G5B5:
    case D3DFMT_A1R5G5B5:
        return 16;
    // The remaining formats have no display depth. For them ListModes doesn't fall back on the
    // current mode.
    default:
        return 0;
    }
}

int BitDepth(const PLX::PLX_DisplayMode& mode) {
    // A mode of 24 bits stores its pixels in four bytes.
    return mode.BitDepth() == 24 ? 32 : mode.BitDepth();
}

// The display modes of the format's depth. When the system lists none, the current mode is the only one.
std::vector<PLX::PLX_DisplayMode> ListModes(int display, D3DFORMAT format) {
    std::vector<PLX::PLX_DisplayMode> modes;
    // This notes a usable mode of whatever depth. A display that lists only 32-bit modes thus
    // gives an empty list for R5G6B5, not the current mode.
    bool anyMode = false;
    for (int i = 0; i < PLX::PLX_Display::GetModeCount(display); ++i) {
        PLX::PLX_DisplayMode mode;
        PLX::PLX_Display::GetMode(mode, i, display);
        // An entry without a size is skipped and doesn't count as a mode, so it can't prevent the
        // fallback below.
        if (mode.width <= 0 || mode.height <= 0)
            continue;
        anyMode = true;
        if (BitDepth(mode) == BitDepth(format))
            modes.push_back(mode);
    }
    if (!anyMode && BitDepth(format) == 32) {
        // emplace_back returns the new element, which is filled in place. Its depth isn't compared
        // with the format's.
        PLX::PLX_Display::GetCurrentMode(modes.emplace_back(), display);
    }
    return modes;
}

} // namespace

IDirect3D9* Direct3DCreate9(UINT SDKVersion) {
    return SDKVersion == D3D_SDK_VERSION ? new IDirect3D_Mac : nullptr;
}

IDirect3D_Mac::IDirect3D_Mac() {
    // The position in m_caps is the adapter number, which GetDeviceCaps relies on.
    for (UINT adapter = 0; adapter < GetAdapterCount(); ++adapter)
        m_caps.push_back(PLXGetCaps(adapter, Displays().GetDisplay(adapter)));
}

HRESULT IDirect3D_Mac::QueryInterface(REFIID iid, void** out) {
    return GiveInterface(this, {IID_IUnknown, IID_IDirect3D9}, iid, out);
}

UINT IDirect3D_Mac::GetAdapterCount() {
    return Displays().GetAdapterCount();
}

HRESULT IDirect3D_Mac::GetAdapterIdentifier(UINT adapter, DWORD, D3DADAPTER_IDENTIFIER9* identifier) {
    if (!identifier || adapter >= GetAdapterCount())
        return D3DERR_INVALIDCALL;
    const PLXDisplay_t& display = Displays().GetDisplay(adapter);
    *identifier = {};
    // snprintf cuts a long description to the size of the field and still ends it with a zero.
    snprintf(identifier->Driver, sizeof identifier->Driver, "%s", display.description);
    snprintf(identifier->Description, sizeof identifier->Description, "%s", display.description);
    // Without the escapes this reads \\.\DISPLAY0 for adapter 0.
    snprintf(identifier->DeviceName, sizeof identifier->DeviceName, "\\\\.\\DISPLAY%u", adapter);
    identifier->VendorId = display.pciVendorId;
    identifier->DeviceId = display.pciDeviceId;
    identifier->SubSysId = display.pciSubSysId;
    identifier->Revision = display.pciRevision;
    // The display index keeps the identifiers of two equal cards apart. Data2 and Data3 hold only
    // 16 bits, hence the low words, and Data4 stays zero from the clearing above.
    identifier->DeviceIdentifier.Data1 = display.displayIndex;
    identifier->DeviceIdentifier.Data2 = LOWORD(display.pciVendorId);
    identifier->DeviceIdentifier.Data3 = LOWORD(display.pciDeviceId);
    identifier->WHQLLevel = 1;
    return S_OK;
}

UINT IDirect3D_Mac::GetAdapterModeCount(UINT adapter, D3DFORMAT format) {
    if (adapter >= GetAdapterCount())
        return static_cast<UINT>(D3DERR_INVALIDCALL);
    return static_cast<UINT>(ListModes(Displays().GetDisplay(adapter).displayIndex, format).size());
}

HRESULT IDirect3D_Mac::EnumAdapterModes(UINT adapter, D3DFORMAT format, UINT index, D3DDISPLAYMODE* mode) {
    if (!mode || adapter >= GetAdapterCount())
        return D3DERR_INVALIDCALL;
    // The list is built anew for each call, so the index counts within the modes of this format's
    // depth as they are now. The format asked for is handed back: R5G6B5 and X1R5G5B5 get the same
    // sizes, each under its own name.
    const auto modes = ListModes(Displays().GetDisplay(adapter).displayIndex, format);
    if (index >= modes.size())
        return D3DERR_INVALIDCALL;
    *mode = {static_cast<UINT>(modes[index].width), static_cast<UINT>(modes[index].height),
             static_cast<UINT>(modes[index].refreshRate), format};
    return S_OK;
}

// The format is reported as X8R8G8B8 whatever the depth of the current mode.
HRESULT IDirect3D_Mac::GetAdapterDisplayMode(UINT adapter, D3DDISPLAYMODE* mode) {
    if (!mode || adapter >= GetAdapterCount())
        return D3DERR_INVALIDCALL;
    PLX::PLX_DisplayMode current;
    PLX::PLX_Display::GetCurrentMode(current, Displays().GetDisplay(adapter).displayIndex);
    *mode = {static_cast<UINT>(current.width), static_cast<UINT>(current.height),
             static_cast<UINT>(current.refreshRate), D3DFMT_X8R8G8B8};
    return S_OK;
}

HRESULT IDirect3D_Mac::GetDeviceCaps(UINT adapter, D3DDEVTYPE type, D3DCAPS9* caps) {
    if (!caps || adapter >= GetAdapterCount())
        return D3DERR_INVALIDCALL;
    // PLXGetCaps sets this type to D3DDEVTYPE_HAL, so other types aren't available.
    if (type != m_caps[adapter].DeviceType)
        return D3DERR_NOTAVAILABLE;
    *caps = m_caps[adapter];
    return S_OK;
}

HMONITOR IDirect3D_Mac::GetAdapterMonitor(UINT adapter) {
    return adapter < GetAdapterCount() ? PLX::PLX_ToHMONITOR(Displays().GetDisplay(adapter).displayIndex)
                                       : nullptr;
}

HRESULT IDirect3D_Mac::CreateDevice(UINT adapter, D3DDEVTYPE type, HWND focusWindow, DWORD behaviorFlags,
                                    D3DPRESENT_PARAMETERS* parameters, IDirect3DDevice9** device) {
    // One of the two windows is enough, but without either there is nothing to present to.
    if (!parameters || !device || adapter >= GetAdapterCount() ||
        (!focusWindow && !parameters->hDeviceWindow))
        return D3DERR_INVALIDCALL;
    auto* created = new IDirect3DDevice_Mac;
    const HRESULT result = created->PLXCreate(this, adapter, type, focusWindow, behaviorFlags, parameters,
                                              Displays().GetDisplay(adapter));
    if (FAILED(result)) {
        // The failed device is given up through Release, as a COM object, and the caller's pointer
        // isn't written.
        created->Release();
        return result;
    }
    *device = created;
    return S_OK;
}
