/*
 * Answers from the owning device, as the swap chain keeps no buffers or parameters itself. Without
 * a device the queries fail.
 */
#include "direct3d/resources/SwapChain.h"

#include "direct3d/device/Device.h"

IDirect3DSwapChain_Mac::~IDirect3DSwapChain_Mac() {
    // Leaves the pointer alone if the device has another swap chain by now.
    if (m_device && m_device->m_swapChain == this)
        m_device->m_swapChain = nullptr;
}

HRESULT IDirect3DSwapChain_Mac::GetBackBuffer(UINT index, D3DBACKBUFFER_TYPE type,
                                              IDirect3DSurface9** surface) {
    if (surface)
        *surface = nullptr;
    return m_device ? m_device->GetBackBuffer(0, index, type, surface) : D3DERR_INVALIDCALL;
}

HRESULT IDirect3DSwapChain_Mac::GetPresentParameters(D3DPRESENT_PARAMETERS* parameters) {
    if (!m_device || !parameters)
        return D3DERR_INVALIDCALL;
    *parameters = m_device->m_present;
    return S_OK;
}
