/*
 * Leaves the bytes and locks of an index buffer to BufferStorage, and adds a cache of the smallest
 * and largest index in the range last asked about. Unlock empties that cache, because the indices
 * may have changed.
 */
#include "direct3d/resources/IndexBuffer.h"

#include <algorithm>

#include "direct3d/device/Device.h"
#include "platform/opengl/OpenGLConstants.h"

IDirect3DIndexBuffer_Mac::IDirect3DIndexBuffer_Mac(IDirect3DDevice_Mac* device, DWORD usage, D3DFORMAT format,
                                                   D3DPOOL pool)
    : ResourceObject(device, D3DRTYPE_INDEXBUFFER, usage, format, pool)
    , m_storage(GL_ELEMENT_ARRAY_BUFFER) {}

IDirect3DIndexBuffer_Mac::~IDirect3DIndexBuffer_Mac() {
    // The device is null once it has disconnected this object. Destroy copes with that, but
    // ForgetBuffer can't be called.
    if (m_device)
        m_device->ForgetBuffer(this);
    m_storage.Destroy(m_device);
}

HRESULT IDirect3DIndexBuffer_Mac::PLXCreate(UINT size) {
    if (!m_device)
        return D3DERR_NOTAVAILABLE;
    // Buffers in system memory get no OpenGL name, so unlocking them uploads nothing.
    return m_storage.Create(m_device, size, m_pool != D3DPOOL_SYSTEMMEM);
}

HRESULT IDirect3DIndexBuffer_Mac::Lock(UINT offset, UINT size, void** data, DWORD flags) {
    return m_storage.Lock(m_device, offset, size, data, flags);
}

HRESULT IDirect3DIndexBuffer_Mac::Unlock() {
    // A count of 0 marks the cache as empty: FindRange returns early for 0, so no later request
    // can match it.
    m_rangeCount = 0;
    return m_storage.Unlock(m_device);
}

HRESULT IDirect3DIndexBuffer_Mac::GetDesc(D3DINDEXBUFFER_DESC* desc) {
    if (!desc)
        return D3DERR_INVALIDCALL;
    *desc = {m_format, m_type, m_usage, m_pool, m_storage.GetSize()};
    return S_OK;
}

template <class Index>
static IDirect3DIndexBuffer_Mac::IndexRange FindRangeOf(const Index* indices, UINT count) {
    // Reads the first index unconditionally, so the count must be at least 1, which FindRange
    // ensures.
    Index smallest = indices[0];
    Index largest = indices[0];
    for (UINT i = 1; i < count; ++i) {
        smallest = std::min(smallest, indices[i]);
        largest = std::max(largest, indices[i]);
    }
    return {smallest, largest};
}

IDirect3DIndexBuffer_Mac::IndexRange IDirect3DIndexBuffer_Mac::FindRange(UINT start, UINT count) {
    if (count == 0)
        return {};
    // Only the latest range is kept, so alternating between two ranges scans the indices each
    // time.
    if (start != m_rangeStart || count != m_rangeCount) {
        const BYTE* bytes = m_storage.GetBytes().data();
        // The start counts indices, not bytes, so it's added after the cast: 10 means byte 20 with
        // 16-bit indices and byte 40 with 32-bit ones. The whole range has to lie within the
        // buffer.
        m_range = m_format == D3DFMT_INDEX32
                      ? FindRangeOf(reinterpret_cast<const uint32_t*>(bytes) + start, count)
                      : FindRangeOf(reinterpret_cast<const uint16_t*>(bytes) + start, count);
        m_rangeStart = start;
        m_rangeCount = count;
    }
    return m_range;
}
