/*
 * Lets a program reach the device's back buffers and present parameters through a swap chain
 * object. The other calls declared here return success and leave their arguments untouched.
 */
#pragma once

#include "direct3d/resources/DeviceDependent.h"

// The device's only swap chain. It reports the parameters; presenting is the device's own business.
class IDirect3DSwapChain_Mac final : public DeviceChild<IDirect3DSwapChain9, IID_IDirect3DSwapChain9> {
public:
    using DeviceChild::DeviceChild;
    // Removes the device's pointer to this object, which would dangle otherwise.
    ~IDirect3DSwapChain_Mac() override;

    HRESULT Present(const RECT*, const RECT*, HWND, const RGNDATA*, DWORD) override { return S_OK; }
    HRESULT GetFrontBufferData(IDirect3DSurface9*) override { return S_OK; }
    HRESULT GetBackBuffer(UINT index, D3DBACKBUFFER_TYPE type, IDirect3DSurface9** surface) override;
    HRESULT GetRasterStatus(D3DRASTER_STATUS*) override { return S_OK; }
    HRESULT GetDisplayMode(D3DDISPLAYMODE*) override { return S_OK; }
    HRESULT GetPresentParameters(D3DPRESENT_PARAMETERS* parameters) override;
};
