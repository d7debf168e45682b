#pragma once

#include "direct3d/programs/ShaderObject.h"

class IDirect3DPixelShader_Mac final : public DeviceChild<IDirect3DPixelShader9, IID_IDirect3DPixelShader9>,
                                       public ShaderObject {
public:
    explicit IDirect3DPixelShader_Mac(IDirect3DDevice_Mac* device);
    ~IDirect3DPixelShader_Mac() override;

    HRESULT PLXCreate(const DWORD* code, const char* shaderName, const char* effectName);
    // Writes nothing.
    HRESULT GetFunction(void*, UINT*) override { return S_OK; }

    HRESULT PLXCalculateMapKey(PLXShaderMapKey& key, uint32_t flags, uint64_t textureTypes,
                               uint64_t textureSwizzles, uint32_t depthSamplers) const;

    // For a program of the pixel shader alone. Fails when it doesn't link.
    HRESULT PLXLinkProgram(GLuint pixelShader);
    // With program 0 the shader's own counts.
    HRESULT MacSetUniforms(GLuint program);
    void MacSetSamplers(GLuint program);
};
