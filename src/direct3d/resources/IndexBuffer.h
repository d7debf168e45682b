#pragma once

#include "direct3d/resources/BufferStorage.h"
#include "direct3d/resources/Resource.h"

class IDirect3DIndexBuffer_Mac final
    : public ResourceObject<IDirect3DIndexBuffer9, IID_IDirect3DIndexBuffer9> {
public:
    // The format is D3DFMT_INDEX16 or D3DFMT_INDEX32.
    IDirect3DIndexBuffer_Mac(IDirect3DDevice_Mac* device, DWORD usage, D3DFORMAT format, D3DPOOL pool);
    ~IDirect3DIndexBuffer_Mac() override;

    HRESULT PLXCreate(UINT size);

    HRESULT Lock(UINT offset, UINT size, void** data, DWORD flags) override;
    HRESULT Unlock() override;
    HRESULT GetDesc(D3DINDEXBUFFER_DESC* desc) override;

    // What offsets count from in a draw: null with an OpenGL buffer, else the memory.
    const BYTE* PLXGetBufferStartOffset() const {
        return m_storage.GetName() ? nullptr : m_storage.GetBytes().data();
    }
    const BufferStorage& GetStorage() const { return m_storage; }

    // The smallest and the largest of the indices, which must lie in the buffer.
    struct IndexRange {
        UINT smallest;
        UINT largest;
    };
    IndexRange FindRange(UINT start, UINT count);

private:
    BufferStorage m_storage;

    // The last result of FindRange, cached because the same range is usually drawn again and again.
    UINT m_rangeStart = 0;
    UINT m_rangeCount = 0;
    IndexRange m_range{};
};
