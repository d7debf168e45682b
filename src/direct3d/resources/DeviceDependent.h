#pragma once

// The tie between the device and the objects that it makes, other than resources.
//
// Every object registers with its device and holds a reference on it. If the device is destroyed first
// anyway, because one of its own objects is still held, it disconnects the survivors, which then no longer
// touch OpenGL.

#include <algorithm>
#include <initializer_list>

#include "direct3d/d3d9.h"
#include "platform/opengl/OpenGLTypes.h"

class IDirect3DDevice_Mac;

// Answers GetDevice of an object that belongs to the device, which is null once it is gone.
HRESULT GiveDevice(IDirect3DDevice_Mac* device, IDirect3DDevice9** out);

class IDirect3DDeviceDependent_PLX {
public:
    explicit IDirect3DDeviceDependent_PLX(IDirect3DDevice_Mac* device);
    virtual ~IDirect3DDeviceDependent_PLX();
    IDirect3DDeviceDependent_PLX(const IDirect3DDeviceDependent_PLX&) = delete;
    IDirect3DDeviceDependent_PLX& operator=(const IDirect3DDeviceDependent_PLX&) = delete;

    void PLXDisconnectFromDevice() { m_device = nullptr; }

protected:
    IDirect3DDevice_Mac* m_device;
};

// Answers QueryInterface of an object that has the given interfaces, all of which lie at its own address.
inline HRESULT GiveInterface(IUnknown* object, std::initializer_list<GUID> interfaces, REFIID iid,
                             void** out) {
    if (!out)
        return E_POINTER;
    if (std::ranges::find(interfaces, iid) == interfaces.end())
        return E_NOINTERFACE;
    object->AddRef();
    *out = object;
    return S_OK;
}

// An object that has the one interface.
template <class Interface, const GUID& InterfaceId>
class DeviceChild : public Interface, public IDirect3DDeviceDependent_PLX {
public:
    using IDirect3DDeviceDependent_PLX::IDirect3DDeviceDependent_PLX;

    HRESULT QueryInterface(REFIID iid, void** out) override {
        return GiveInterface(this, {IID_IUnknown, InterfaceId}, iid, out);
    }
    HRESULT GetDevice(IDirect3DDevice9** device) override { return GiveDevice(m_device, device); }
};
