/*
 * Ties a vertex shader to its device and holds a reference to the pixel shader that it was last
 * given. The destructor returns that reference whether or not the device is still there.
 */
#include "direct3d/programs/VertexShader.h"

#include "direct3d/device/Device.h"
#include "direct3d/programs/PixelShader.h"

IDirect3DVertexShader_Mac::IDirect3DVertexShader_Mac(IDirect3DDevice_Mac* device)
    : DeviceChild(device)
    , ShaderObject(GL_VERTEX_SHADER) {}

IDirect3DVertexShader_Mac::~IDirect3DVertexShader_Mac() {
    if (m_device) {
        m_device->ForgetShader(this);
        DeleteVariants(m_device);
    }
    HoldPixelShader(nullptr);
}

void IDirect3DVertexShader_Mac::HoldPixelShader(IDirect3DPixelShader_Mac* pixelShader) {
    if (pixelShader == m_pixelShader)
        return;
    if (pixelShader)
        pixelShader->AddRef();
    // The new pointer is stored before the old shader is released, so a shader destroyed by this
    // Release is no longer held here.
    if (IDirect3DPixelShader_Mac* old = std::exchange(m_pixelShader, pixelShader))
        old->Release();
}
