#pragma once

#include "direct3d/programs/ShaderObject.h"

class IDirect3DPixelShader_Mac;

class IDirect3DVertexShader_Mac final
    : public DeviceChild<IDirect3DVertexShader9, IID_IDirect3DVertexShader9>,
      public ShaderObject {
public:
    explicit IDirect3DVertexShader_Mac(IDirect3DDevice_Mac* device);
    ~IDirect3DVertexShader_Mac() override;

    // The byte code isn't handed out: this writes nothing.
    HRESULT GetFunction(void*, UINT*) override { return S_OK; }

    // Keeps the pixel shader alive until this shader draws with another one, or dies. Callers may release a
    // pixel shader that they still draw with.
    void HoldPixelShader(IDirect3DPixelShader_Mac* pixelShader);

private:
    IDirect3DPixelShader_Mac* m_pixelShader = nullptr;
};
