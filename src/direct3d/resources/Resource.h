/*
 * Provides the shared state of Direct3D resources and a template that joins it to a particular
 * interface. The base class holds the device pointer and the fixed properties, and the template
 * answers the interface's methods from them.
 */
#pragma once

// What surfaces, textures and buffers have in common.

#include "direct3d/resources/DeviceDependent.h"

class IDirect3DResource_Mac {
public:
    IDirect3DResource_Mac(IDirect3DDevice_Mac* device, D3DRESOURCETYPE type, DWORD usage, D3DFORMAT format,
                          D3DPOOL pool);
    virtual ~IDirect3DResource_Mac();
    // A copy would skip the registration with the device, yet its destructor would still sign it
    // off.
    IDirect3DResource_Mac(const IDirect3DResource_Mac&) = delete;
    IDirect3DResource_Mac& operator=(const IDirect3DResource_Mac&) = delete;

    // Afterwards the destructor leaves the device alone, and code that uses m_device has to test
    // it for null.
    void PLXDisconnectFromDevice() { m_device = nullptr; }

    // True when at least one of the given bits is set, not necessarily all of them.
    bool HasUsage(DWORD usage) const { return m_usage & usage; }

    IDirect3DDevice_Mac* m_device;
    const DWORD m_usage; // Without D3DUSAGE_AUTOGENMIPMAP.
    const D3DFORMAT m_format;
    const D3DPOOL m_pool;
    const D3DRESOURCETYPE m_type;

protected:
    // Only managed resources have a priority. The result is the one before.
    DWORD ChangePriority(DWORD priority);

    DWORD m_priority = 0;
};

// A resource with its interface. Common is IDirect3DResource_Mac or what derives from it.
template <class Interface, const GUID& InterfaceId, class Common = IDirect3DResource_Mac>
class ResourceObject : public Interface, public Common {
public:
    using Common::Common;

    HRESULT QueryInterface(REFIID iid, void** out) override {
        return GiveInterface(this, {IID_IUnknown, IID_IDirect3DResource9, InterfaceId}, iid, out);
    }
    // The base is a template parameter, so its members are found only through this->.
    HRESULT GetDevice(IDirect3DDevice9** device) override { return GiveDevice(this->m_device, device); }
    HRESULT SetPrivateData(REFGUID, const void*, DWORD, DWORD) override { return D3DERR_INVALIDCALL; }
    HRESULT GetPrivateData(REFGUID, void*, DWORD*) override { return D3DERR_INVALIDCALL; }
    HRESULT FreePrivateData(REFGUID) override { return D3DERR_INVALIDCALL; }
    DWORD SetPriority(DWORD priority) override { return this->ChangePriority(priority); }
    DWORD GetPriority() override { return this->m_priority; }
    void PreLoad() override {}
    D3DRESOURCETYPE GetType() override { return this->m_type; }
};
