/*
 * Registers an object with its device for as long as it lives, unless the device disconnects it
 * first, and hands out the device with a new reference that the caller must release.
 */
#include "direct3d/resources/DeviceDependent.h"

#include "direct3d/device/Device.h"

IDirect3DDeviceDependent_PLX::IDirect3DDeviceDependent_PLX(IDirect3DDevice_Mac* device)
    : m_device(device) {
    m_device->PLXTrackData(this, true);
}

IDirect3DDeviceDependent_PLX::~IDirect3DDeviceDependent_PLX() {
    if (m_device)
        m_device->PLXTrackData(this, false);
}

HRESULT GiveDevice(IDirect3DDevice_Mac* device, IDirect3DDevice9** out) {
    if (!out)
        return D3DERR_INVALIDCALL;
    *out = device;
    if (!device)
        return D3DERR_INVALIDCALL;
    device->AddRef();
    return S_OK;
}
