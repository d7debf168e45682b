/*
 * Fills a state block with records, one for each state and its arguments, and moves their values
 * between the block and the device. The records come from AddRecords, when a block is populated on
 * creation, or from the Record... methods, which take what the device's setters are called with
 * between StartRecording and StopRecording. Both ways go through Find, so a state has one record,
 * and the list keeps the order in which the records were first asked for. Capture refreshes the
 * values of those records from the device, and Apply hands them back in list order.
 */
#include "direct3d/device/StateBlock.h"

#include "direct3d/device/StateClasses.h"
#include "direct3d/device/StateRecords.h"

// The device points to the block that records. A block that goes away while recording has to take
// itself out of m_recording, or the device would be left with a dangling pointer.
IDirect3DStateBlock_Mac::~IDirect3DStateBlock_Mac() {
    if (m_isRecording)
        StopRecording();
}

template <class Record, class... Keys>
Record& IDirect3DStateBlock_Mac::Find(Keys... keys) {
    // Missing keys count as 0: a sampler state record for sampler 2 and D3DSAMP_ADDRESSU has the
    // key {13, 2, 1}, the FVF record {3, 0, 0}. A new key starts with a null pointer, and because
    // this is a reference to the map's entry, the assignment below fills it in.
    StateRecord*& record = m_byKey[{Record::KindNumber, static_cast<DWORD>(keys)...}];
    if (!record)
        record = m_records.emplace_back(std::make_unique<Record>(keys...)).get();
    // The cast holds because KindNumber is part of the key: two record classes with the same
    // number would be taken for one another. The pointers in the map stay good when the vector
    // grows, as that moves the unique_ptrs and not the records.
    return static_cast<Record&>(*record);
}

HRESULT IDirect3DStateBlock_Mac::PLXCreate(D3DSTATEBLOCKTYPE type, bool populate) {
    if (type < D3DSBT_ALL || type > D3DSBT_VERTEXSTATE)
        return D3DERR_INVALIDCALL;
    // A block that isn't populated starts without records, to be filled by recording. Its type is
    // checked all the same.
    if (!populate)
        return S_OK;
    AddRecords(type);
    return Capture();
}

HRESULT IDirect3DStateBlock_Mac::Capture() {
    if (m_isRecording || !m_device)
        return D3DERR_INVALIDCALL;
    // Walks the records that exist and adds none, so a state without a record stays out of the
    // block.
    for (const auto& record : m_records)
        record->Capture(m_device);
    return S_OK;
}

HRESULT IDirect3DStateBlock_Mac::Apply() {
    // While the block records, the device's setters feed it, so applying it then would make it
    // record itself.
    if (m_isRecording || !m_device)
        return D3DERR_INVALIDCALL;
    HRESULT result = S_OK;
    // A setter that fails doesn't end the loop: the records behind it are still applied.
    for (const auto& record : m_records)
        result = record->Apply(m_device);
    return result;
}

HRESULT IDirect3DStateBlock_Mac::StartRecording() {
    // The device has one place for a recording block, so a second block is refused until the first
    // one stops.
    if (m_isRecording || !m_device || m_device->m_recording)
        return D3DERR_INVALIDCALL;
    m_isRecording = true;
    m_device->m_recording = this;
    return S_OK;
}

HRESULT IDirect3DStateBlock_Mac::StopRecording() {
    if (!m_isRecording)
        return D3DERR_INVALIDCALL;
    // Cleared whether or not there is a device, so that the block can't stay stuck in the
    // recording state, where Capture and Apply refuse to work.
    m_isRecording = false;
    if (m_device)
        m_device->m_recording = nullptr;
    return S_OK;
}

template <class Record, class State, class Table, class... Keys>
void IDirect3DStateBlock_Mac::AddStates(D3DSTATEBLOCKTYPE type, const Table& classes, Keys... keys) {
    // The index in the table is the number of the state. None is tested apart because Covers
    // accepts everything for D3DSBT_ALL, and the gaps in the numbering would otherwise become
    // records.
    for (size_t state = 0; state < classes.size(); ++state) {
        if (classes[state] != StateClass::None && Covers(type, classes[state]))
            Find<Record>(keys..., static_cast<State>(state));
    }
}

// The order matters: for example, setting an FVF code clears the declaration, and the other way round.
void IDirect3DStateBlock_Mac::AddRecords(D3DSTATEBLOCKTYPE type) {
    // D3DSBT_ALL sets all three flags, D3DSBT_PIXELSTATE just coversPixels and D3DSBT_VERTEXSTATE
    // just coversVertices.
    const bool coversAll = type == D3DSBT_ALL;
    const bool coversPixels = type != D3DSBT_VERTEXSTATE;
    const bool coversVertices = type != D3DSBT_PIXELSTATE;
    // Lights whose Type is 0 get no record. The numbers are gathered first because two places need
    // them: the enabling right below, and the lights themselves after the FVF code.
    std::vector<DWORD> lights;
    for (DWORD light = 0; light < Lights::Count; ++light) {
        if (coversVertices && m_device->m_lights.lights[light].values.Type)
            lights.push_back(light);
    }
    for (const DWORD light : lights)
        Find<LightEnableRecord>(light);
    if (coversAll)
        Find<SetCurrentTexturePaletteRecord>();
    if (coversVertices) {
        Find<SetFVFRecord>();
        Find<SetIndicesRecord>();
        for (const DWORD light : lights)
            Find<SetLightRecord>(light);
        Find<SetMaterialRecord>();
    }
    if (coversPixels) {
        Find<SetPixelShaderRecord>();
        Find<SetPixelShaderConstantBRecord>();
        Find<SetPixelShaderConstantFRecord>();
        Find<SetPixelShaderConstantIRecord>();
    }

    constexpr DWORD Samplers = IDirect3DDevice_Mac::MaximumUnits;
    constexpr UINT Streams = IDirect3DDevice_Mac::StreamCount;
    AddStates<SetRenderStateRecord, D3DRENDERSTATETYPE>(type, RenderStateClasses);
    // The sampler number is the first key, so each sampler has its own records. By the class
    // table, a vertex block gets D3DSAMP_DMAPOFFSET alone and a pixel block the other sampler
    // states.
    for (DWORD sampler = 0; sampler < Samplers; ++sampler)
        AddStates<SetSamplerStateRecord, D3DSAMPLERSTATETYPE>(type, SamplerStateClasses, sampler);
    if (coversAll) {
        Find<SetScissorRectRecord>();
        for (UINT stream = 0; stream < Streams; ++stream)
            Find<SetStreamSourceRecord>(stream);
    }
    for (UINT stream = 0; coversVertices && stream < Streams; ++stream)
        Find<SetStreamSourceFreqRecord>(stream);
    // Textures aren't filtered by type: pixel and vertex blocks get these records too.
    for (DWORD sampler = 0; sampler < Samplers; ++sampler)
        Find<SetTextureRecord>(sampler);
    for (DWORD stage = 0; stage < IDirect3DDevice_Mac::StageCount; ++stage)
        AddStates<SetTextureStageStateRecord, D3DTEXTURESTAGESTATETYPE>(type, StageStateClasses, stage);

    if (coversAll) {
        for (const D3DTRANSFORMSTATETYPE state :
             {D3DTS_VIEW, D3DTS_PROJECTION, D3DTS_WORLD, D3DTS_TEXTURE0, D3DTS_TEXTURE1, D3DTS_TEXTURE2,
              D3DTS_TEXTURE3, D3DTS_TEXTURE4, D3DTS_TEXTURE5, D3DTS_TEXTURE6, D3DTS_TEXTURE7})
            Find<SetTransformRecord>(state);
        Find<SetViewportRecord>();
    }
    if (coversVertices) {
        // Stands behind SetFVFRecord in the list, so of the two the declaration is set last.
        Find<SetVertexDeclarationRecord>();
        Find<SetVertexShaderRecord>();
        Find<SetVertexShaderConstantBRecord>();
        Find<SetVertexShaderConstantFRecord>();
        Find<SetVertexShaderConstantIRecord>();
    }
}

void IDirect3DStateBlock_Mac::RecordLightEnable(DWORD index, BOOL enable) {
    // Tested before Find, so that an index outside the device's lights leaves no record behind.
    if (index < Lights::Count)
        Find<LightEnableRecord>(index).value = enable;
}

void IDirect3DStateBlock_Mac::RecordSetCurrentTexturePalette(UINT palette) {
    Find<SetCurrentTexturePaletteRecord>().value = palette;
}

void IDirect3DStateBlock_Mac::RecordSetFVF(DWORD fvf) {
    Find<SetFVFRecord>().value = fvf;
}

void IDirect3DStateBlock_Mac::RecordSetIndices(IDirect3DIndexBuffer9* buffer) {
    // Share takes a reference for the record, so the block doesn't depend on the caller's. Null is
    // recorded as well and reaches the setter on Apply.
    Find<SetIndicesRecord>().value = Share(buffer);
}

void IDirect3DStateBlock_Mac::RecordSetLight(DWORD index, const D3DLIGHT9* light) {
    if (index < Lights::Count)
        Find<SetLightRecord>(index).value = *light;
}

void IDirect3DStateBlock_Mac::RecordSetMaterial(const D3DMATERIAL9* material) {
    Find<SetMaterialRecord>().value = *material;
}

void IDirect3DStateBlock_Mac::RecordSetPixelShader(IDirect3DPixelShader9* shader) {
    Find<SetPixelShaderRecord>().value = Share(shader);
}

void IDirect3DStateBlock_Mac::RecordSetRenderState(D3DRENDERSTATETYPE state, DWORD value) {
    // A second call for the same state finds the first record and overwrites its value. The last
    // value counts, but at the place in the order where the state first came up.
    Find<SetRenderStateRecord>(state).value = value;
}

void IDirect3DStateBlock_Mac::RecordSetSamplerState(DWORD sampler, D3DSAMPLERSTATETYPE type, DWORD value) {
    if (IDirect3DDevice_Mac::SamplerSlot(sampler) >= 0)
        Find<SetSamplerStateRecord>(sampler, type).value = value;
}

void IDirect3DStateBlock_Mac::RecordSetScissorRect(const RECT* rect) {
    if (rect)
        Find<SetScissorRectRecord>().value = *rect;
}

void IDirect3DStateBlock_Mac::RecordSetStreamSource(UINT stream, IDirect3DVertexBuffer9* buffer, UINT offset,
                                                    UINT stride) {
    if (stream >= IDirect3DDevice_Mac::StreamCount)
        return;
    auto& record = Find<SetStreamSourceRecord>(stream);
    record.buffer = Share(buffer);
    record.offset = offset;
    record.stride = stride;
}

void IDirect3DStateBlock_Mac::RecordSetStreamSourceFreq(UINT stream, UINT setting) {
    if (stream < IDirect3DDevice_Mac::StreamCount)
        Find<SetStreamSourceFreqRecord>(stream).value = setting;
}

void IDirect3DStateBlock_Mac::RecordSetTexture(DWORD sampler, IDirect3DBaseTexture9* texture) {
    if (IDirect3DDevice_Mac::SamplerSlot(sampler) >= 0)
        Find<SetTextureRecord>(sampler).value = Share(texture);
}

void IDirect3DStateBlock_Mac::RecordSetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE type,
                                                         DWORD value) {
    if (stage < IDirect3DDevice_Mac::StageCount)
        Find<SetTextureStageStateRecord>(stage, type).value = value;
}

void IDirect3DStateBlock_Mac::RecordSetTransform(D3DTRANSFORMSTATETYPE state, const D3DMATRIX* matrix) {
    // Any state number makes a record here, even one whose matrix the device doesn't keep.
    // SetTransformRecord deals with that when it captures.
    Find<SetTransformRecord>(state).value = *matrix;
}

void IDirect3DStateBlock_Mac::RecordSetViewport(const D3DVIEWPORT9* viewport) {
    if (viewport)
        Find<SetViewportRecord>().value = *viewport;
}

void IDirect3DStateBlock_Mac::RecordSetVertexDeclaration(IDirect3DVertexDeclaration9* declaration) {
    Find<SetVertexDeclarationRecord>().value = Share(declaration);
}

void IDirect3DStateBlock_Mac::RecordSetVertexShader(IDirect3DVertexShader9* shader) {
    Find<SetVertexShaderRecord>().value = Share(shader);
}

void IDirect3DStateBlock_Mac::RecordSetPixelShaderConstantB(UINT start, const BOOL* data, UINT count) {
    // All registers of this kind share one record, in which several calls add up. Find runs before
    // Store looks at the range, so an ignored call can leave a record without ranges, which sets
    // nothing when applied.
    Find<SetPixelShaderConstantBRecord>().Store(start, data, count);
}

void IDirect3DStateBlock_Mac::RecordSetPixelShaderConstantF(UINT start, const float* data, UINT count) {
    Find<SetPixelShaderConstantFRecord>().Store(start, data, count);
}

void IDirect3DStateBlock_Mac::RecordSetPixelShaderConstantI(UINT start, const int* data, UINT count) {
    Find<SetPixelShaderConstantIRecord>().Store(start, data, count);
}

void IDirect3DStateBlock_Mac::RecordSetVertexShaderConstantB(UINT start, const BOOL* data, UINT count) {
    Find<SetVertexShaderConstantBRecord>().Store(start, data, count);
}

void IDirect3DStateBlock_Mac::RecordSetVertexShaderConstantF(UINT start, const float* data, UINT count) {
    // The start and the count are in registers, the data in floats: a count of 2 reads eight
    // floats.
    Find<SetVertexShaderConstantFRecord>().Store(start, data, count);
}

void IDirect3DStateBlock_Mac::RecordSetVertexShaderConstantI(UINT start, const int* data, UINT count) {
    Find<SetVertexShaderConstantIRecord>().Store(start, data, count);
}
