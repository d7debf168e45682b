#pragma once

// A list of device states that can be read from the device and given back to it.
//
// A block is filled with every state of its type, or with what the setters are called for while it records.

#include <map>
#include <memory>
#include <vector>

#include "direct3d/resources/DeviceDependent.h"

// One piece of state.
class StateRecord {
public:
    virtual ~StateRecord() = default;
    virtual HRESULT Apply(IDirect3DDevice_Mac* device) = 0;
    virtual void Capture(IDirect3DDevice_Mac* device) = 0;
};

class IDirect3DStateBlock_Mac final : public DeviceChild<IDirect3DStateBlock9, IID_IDirect3DStateBlock9> {
public:
    using DeviceChild::DeviceChild;
    ~IDirect3DStateBlock_Mac() override;

    HRESULT PLXCreate(D3DSTATEBLOCKTYPE type, bool populate);
    HRESULT Capture() override;
    HRESULT Apply() override;

    // Makes the device's setters feed this block.
    HRESULT StartRecording();
    HRESULT StopRecording();

    // Each has the arguments of the device's setter. What has no place in the device is ignored.
    void RecordLightEnable(DWORD index, BOOL enable);
    void RecordSetClipPlane(DWORD, const float*) {}
    void RecordSetCurrentTexturePalette(UINT palette);
    void RecordSetFVF(DWORD fvf);
    void RecordSetIndices(IDirect3DIndexBuffer9* buffer);
    void RecordSetLight(DWORD index, const D3DLIGHT9* light);
    void RecordSetMaterial(const D3DMATERIAL9* material);
    void RecordSetNPatchMode(float) {}
    void RecordSetPixelShader(IDirect3DPixelShader9* shader);
    void RecordSetPixelShaderConstantB(UINT start, const BOOL* data, UINT count);
    void RecordSetPixelShaderConstantF(UINT start, const float* data, UINT count);
    void RecordSetPixelShaderConstantI(UINT start, const int* data, UINT count);
    void RecordSetRenderState(D3DRENDERSTATETYPE state, DWORD value);
    void RecordSetSamplerState(DWORD sampler, D3DSAMPLERSTATETYPE type, DWORD value);
    void RecordSetScissorRect(const RECT* rect);
    void RecordSetStreamSource(UINT stream, IDirect3DVertexBuffer9* buffer, UINT offset, UINT stride);
    void RecordSetStreamSourceFreq(UINT stream, UINT setting);
    void RecordSetTexture(DWORD sampler, IDirect3DBaseTexture9* texture);
    void RecordSetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE type, DWORD value);
    void RecordSetTransform(D3DTRANSFORMSTATETYPE state, const D3DMATRIX* matrix);
    void RecordSetViewport(const D3DVIEWPORT9* viewport);
    void RecordSetVertexDeclaration(IDirect3DVertexDeclaration9* declaration);
    void RecordSetVertexShader(IDirect3DVertexShader9* shader);
    void RecordSetVertexShaderConstantB(UINT start, const BOOL* data, UINT count);
    void RecordSetVertexShaderConstantF(UINT start, const float* data, UINT count);
    void RecordSetVertexShaderConstantI(UINT start, const int* data, UINT count);

private:
    // Which state a record is for: its kind, and up to two numbers such as a sampler and its state.
    struct Key {
        int kind;
        DWORD first = 0;
        DWORD second = 0;

        auto operator<=>(const Key&) const = default;
    };

    // The record for the state, at the end of the list when it is a new one.
    template <class Record, class... Keys>
    Record& Find(Keys... keys);

    void AddRecords(D3DSTATEBLOCKTYPE type);
    // Adds a record for each state of the table that the block covers. The keys are the setter's arguments
    // before the state.
    template <class Record, class State, class Table, class... Keys>
    void AddStates(D3DSTATEBLOCKTYPE type, const Table& classes, Keys... keys);

    bool m_isRecording = false;
    std::vector<std::unique_ptr<StateRecord>> m_records; // In the order in which they are applied.
    std::map<Key, StateRecord*> m_byKey;
};
