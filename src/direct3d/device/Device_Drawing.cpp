// The four draw calls.

#include <cstring>
#include <limits>
#include <optional>
#include <utility>

#include "direct3d/device/Device.h"
#include "direct3d/resources/IndexBuffer.h"
#include "direct3d/resources/VertexBuffer.h"
#include "platform/opengl/OpenGLES.h"

namespace {

struct Primitives {
    GLenum mode;
    // 64 bits wide, so that no UINT count can overflow: 2,000,000,000 listed triangles need
    // 6,000,000,000 vertices.
    uint64_t vertices; // Or indices.
};

// Four triangles take 12 vertices as a list but 6 as a strip or fan. Strips and fans give a
// nonzero number even for no primitives, so the callers check for a zero count themselves. An
// unknown type gives no value.
std::optional<Primitives> CountVertices(D3DPRIMITIVETYPE type, UINT count) {
    const uint64_t n = count;
    switch (type) {
    case D3DPT_POINTLIST:
        return Primitives{GL_POINTS, n};
    case D3DPT_LINELIST:
        return Primitives{GL_LINES, 2 * n};
    case D3DPT_LINESTRIP:
        return Primitives{GL_LINE_STRIP, n + 1};
    case D3DPT_TRIANGLELIST:
        return Primitives{GL_TRIANGLES, 3 * n};
    case D3DPT_TRIANGLESTRIP:
        return Primitives{GL_TRIANGLE_STRIP, n + 2};
    case D3DPT_TRIANGLEFAN:
        return Primitives{GL_TRIANGLE_FAN, n + 2};
    default:
        return std::nullopt;
    }
}

// A caller's own vertices and indices are drawn from scratch buffers in client memory. These grow with some
// slack and are never shrunk.
constexpr uint64_t ScratchSlack = 1024;

template <class Buffer>
void ReleaseScratch(IDirect3DDevice_Mac* device, Buffer*& scratch) {
    if (!scratch)
        return;
    // Undoes the PLXAdopt of CreateScratch. The pointer is cleared before the release, so the
    // device never holds one to a released buffer.
    device->PLXDisown(1);
    std::exchange(scratch, nullptr)->Release();
}

// The buffer is stored and adopted before PLXCreate, which may fail. Even then the pointer and the
// adoption match, and ReleaseScratch can undo both.
HRESULT CreateScratch(IDirect3DDevice_Mac* device, IDirect3DVertexBuffer_Mac*& scratch, UINT size) {
    scratch = new IDirect3DVertexBuffer_Mac(device, D3DUSAGE_DYNAMIC, D3DPOOL_SYSTEMMEM);
    device->PLXAdopt(1);
    return scratch->PLXCreate(size, 0);
}

HRESULT CreateScratch(IDirect3DDevice_Mac* device, IDirect3DIndexBuffer_Mac*& scratch, UINT size) {
    scratch = new IDirect3DIndexBuffer_Mac(device, 0, D3DFMT_INDEX16, D3DPOOL_SYSTEMMEM);
    device->PLXAdopt(1);
    return scratch->PLXCreate(size);
}

// Copies the bytes to the same offset that they have with the caller.
template <class Buffer>
HRESULT FillScratch(IDirect3DDevice_Mac* device, Buffer*& scratch, const void* data, uint64_t offset,
                    uint64_t size) {
    const uint64_t needed = offset + size;
    // The slack is part of the check, so the cast to UINT below can't cut off the size.
    if (!data || needed + ScratchSlack > std::numeric_limits<UINT>::max())
        return D3DERR_INVALIDCALL;
    // A buffer that is too small is replaced and its content isn't carried over. For an offset of
    // 3200 and a size of 1600, 4800 bytes are needed and 5824 are requested.
    if (!scratch || scratch->GetStorage().GetSize() < needed) {
        ReleaseScratch(device, scratch);
        if (const HRESULT result = CreateScratch(device, scratch, static_cast<UINT>(needed + ScratchSlack));
            FAILED(result))
            return result;
    }
    void* copy = nullptr;
    if (const HRESULT result =
            scratch->Lock(static_cast<UINT>(offset), static_cast<UINT>(size), &copy, D3DLOCK_NOOVERWRITE);
        FAILED(result))
        return result;
    std::memcpy(copy, static_cast<const BYTE*>(data) + offset, size);
    return scratch->Unlock();
}

} // namespace

// Pre-transformed vertices need a vertex declaration: there is no fixed-function path that would draw them
// from an FVF code.
HRESULT IDirect3DDevice_Mac::PrepareDraw(INT baseVertex) {
    if ((m_fvf & D3DFVF_POSITION_MASK) == D3DFVF_XYZRHW)
        return D3DERR_INVALIDCALL;
    if (const HRESULT result = PLXSyncShaders(); FAILED(result))
        return result;
    if (const HRESULT result = SyncGLState(); FAILED(result))
        return result;
    return MacEnableArrays(baseVertex);
}

HRESULT IDirect3DDevice_Mac::DrawPrimitive(D3DPRIMITIVETYPE type, UINT startVertex, UINT primitiveCount) {
    // Nothing is drawn for a zero count, and the type isn't even looked at. DrawIndexedPrimitive
    // checks its arguments first and can fail for the same count.
    if (primitiveCount == 0)
        return S_OK;
    const auto primitives = CountVertices(type, primitiveCount);
    if (!primitives)
        return D3DERR_INVALIDCALL;
    if (const HRESULT result = PrepareDraw(0); FAILED(result))
        return result;
    // Checked after PrepareDraw, which sets up the arrays that this draw reads. The sum is 64 bits
    // wide and can't wrap around.
    if (startVertex + primitives->vertices > static_cast<uint64_t>(m_vertexLimit))
        return D3DERR_INVALIDCALL;
    glDrawArrays(primitives->mode, static_cast<GLint>(startVertex),
                 static_cast<GLsizei>(primitives->vertices));
    return S_OK;
}

// The range that the caller names isn't relied on: the indices themselves tell what is read.
HRESULT IDirect3DDevice_Mac::DrawIndexedPrimitive(D3DPRIMITIVETYPE type, INT baseVertex, UINT,
                                                  UINT vertexCount, UINT startIndex, UINT primitiveCount) {
    const auto primitives = CountVertices(type, primitiveCount);
    if (vertexCount == 0 || !m_indexBuffer || !primitives)
        return D3DERR_INVALIDCALL;
    if (primitiveCount == 0)
        return S_OK;
    const bool wide = m_indexBuffer->m_format == D3DFMT_INDEX32;
    const UINT indexSize = wide ? 4 : 2;
    const BufferStorage& indices = m_indexBuffer->GetStorage();
    // Counted in whole indices: 600 bytes hold 300 16-bit ones, so four listed triangles from
    // index 290 on, which end at 302, are refused.
    if (startIndex + primitives->vertices > indices.GetSize() / indexSize)
        return D3DERR_INVALIDCALL;
    const auto count = static_cast<GLsizei>(primitives->vertices);

    if (const HRESULT result = PrepareDraw(baseVertex); FAILED(result))
        return result;
    // The indices are searched only if this limit is set. The sums are signed and 64 bits wide, so
    // a smallest index of 5 with a base of -10 gives -5 and is refused.
    if (m_memoryVertexLimit) {
        const auto [smallest, largest] = m_indexBuffer->FindRange(startIndex, count);
        if (int64_t{smallest} + baseVertex < 0 || int64_t{largest} + baseVertex >= *m_memoryVertexLimit)
            return D3DERR_INVALIDCALL;
    }
    BindElementArrayBuffer(indices.GetName());
    // With an element array buffer bound, OpenGL takes the pointer as a byte offset into it,
    // otherwise as an address. A start index of 6 adds 12 bytes for 16-bit indices and 24 for
    // 32-bit ones.
    const auto start = reinterpret_cast<uintptr_t>(m_indexBuffer->PLXGetBufferStartOffset());
    glDrawElements(primitives->mode, count, wide ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT,
                   reinterpret_cast<const void*>(start + uintptr_t{startIndex} * indexSize));
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::DrawPrimitiveUP(D3DPRIMITIVETYPE type, UINT primitiveCount, const void* vertices,
                                             UINT stride) {
    const auto primitives = CountVertices(type, primitiveCount);
    if (!primitives)
        return D3DERR_INVALIDCALL;
    HRESULT result = S_OK;
    // For a zero count nothing is copied, so the vertices may be null. DrawPrimitive then returns
    // before it uses the stream.
    if (primitiveCount != 0)
        result = FillScratch(this, m_scratchVertices, vertices, 0, primitives->vertices * stride);
    if (SUCCEEDED(result)) {
        ApplyStreamSource(0, m_scratchVertices, 0, stride);
        result = DrawPrimitive(type, 0, primitiveCount);
    }
    // Stream 0 ends up unset whether or not the draw succeeded, so the caller must set its own
    // source again before the next ordinary draw.
    ApplyStreamSource(0, nullptr, 0, 0);
    return result;
}

HRESULT IDirect3DDevice_Mac::DrawIndexedPrimitiveUP(D3DPRIMITIVETYPE type, UINT minVertexIndex,
                                                    UINT vertexCount, UINT primitiveCount,
                                                    const void* indices, D3DFORMAT indexFormat,
                                                    const void* vertices, UINT stride) {
    const auto primitives = CountVertices(type, primitiveCount);
    if (indexFormat != D3DFMT_INDEX16 || !primitives)
        return D3DERR_INVALIDCALL;
    // Only the named vertices are copied, but at their original offset, so the indices fit without
    // a base vertex. With a stride of 32 and a smallest index of 100, the copy starts at byte
    // 3200.
    HRESULT result = FillScratch(this, m_scratchVertices, vertices, uint64_t{stride} * minVertexIndex,
                                 uint64_t{stride} * vertexCount);
    if (SUCCEEDED(result))
        result = FillScratch(this, m_scratchIndices, indices, 0, primitives->vertices * sizeof(uint16_t));
    if (SUCCEEDED(result)) {
        // The scratch buffers take the place of the bound ones, so that DrawIndexedPrimitive can
        // do the rest with its usual checks.
        m_indexBuffer = m_scratchIndices;
        ApplyStreamSource(0, m_scratchVertices, 0, stride);
        result = DrawIndexedPrimitive(type, 0, minVertexIndex, vertexCount, 0, primitiveCount);
    }
    // The index buffer is unset along with stream 0, also after a failure. What was bound before
    // the call isn't restored.
    m_indexBuffer = nullptr;
    ApplyStreamSource(0, nullptr, 0, 0);
    return result;
}
