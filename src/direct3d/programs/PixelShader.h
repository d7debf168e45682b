#pragma once

#include "direct3d/programs/ShaderObject.h"

class IDirect3DPixelShader_Mac final : public DeviceChild<IDirect3DPixelShader9, IID_IDirect3DPixelShader9>,
                                       public ShaderObject {
public:
    explicit IDirect3DPixelShader_Mac(IDirect3DDevice_Mac* device);
    ~IDirect3DPixelShader_Mac() override;

    // The byte code isn't handed out: this writes nothing.
    HRESULT GetFunction(void*, UINT*) override { return S_OK; }

    // Which variant the device's textures and alpha test ask for.
    PLXShaderMapKey PLXCalculateMapKey() const;
};
