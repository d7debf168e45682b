#pragma once

#include "direct3d/programs/ShaderObject.h"

class IDirect3DPixelShader_Mac;

class IDirect3DVertexShader_Mac final
    : public DeviceChild<IDirect3DVertexShader9, IID_IDirect3DVertexShader9>,
      public ShaderObject {
public:
    explicit IDirect3DVertexShader_Mac(IDirect3DDevice_Mac* device);
    ~IDirect3DVertexShader_Mac() override;

    HRESULT PLXCreate(const DWORD* code, const char* shaderName, const char* effectName);
    // Writes nothing.
    HRESULT GetFunction(void*, UINT*) override { return S_OK; }

    HRESULT PLXCalculateMapKey(PLXShaderMapKey& key, uint32_t flags, uint64_t textureTypes,
                               uint64_t textureSwizzles) const;

    // Links the device's current pair, or finds it in the device's cache, makes it current and uploads the
    // constants. Fails when the pair doesn't link.
    static HRESULT MacSyncShaders(IDirect3DDevice_Mac* device);

    HRESULT PLXLinkProgram(GLuint vertexShader, GLuint pixelShader, IDirect3DPixelShader_Mac* pixelObject);
    HRESULT MacSetUniforms();
    void PLXDisconnectFromProgramObject(GLuint program) override;

    // Where the linked program takes its inputs.
    AttribBindings m_attributes;
    VSSamplerMappings m_samplerMappings;

private:
    AttribBindings m_declaredInputs;
    IDirect3DPixelShader_Mac* m_linkedPixelShader = nullptr; // Holds a reference.
};

// The inputs and outputs that byte code declares. Returns its size in bytes.
UINT MacParseShaderBindings(const DWORD* code, UINT size, AttribBindings& inputs, AttribBindings& outputs);
