// Buffer pools as the engine sees them, and their binding as vertex streams.

#include "engine/backend/D3DRender.h"

#include "engine/backend/SharedPools.h"

#include <algorithm>

using namespace Zyphra;
using ZypDirectX::RequestPoolManager;

namespace {

constexpr UINT PositionStream = 0;
constexpr UINT NormalStream = 1;
// Texture stage n reads stream 3 + n, so stage 2 is bound to stream 5.
constexpr UINT FirstTexCoordStream = 3;

// As many as 16-bit indices can reach.
constexpr int LeastQuads = 16384;

// Component bits without a row in the table are dropped. Position with normal gives D3DFVF_XYZ |
// D3DFVF_NORMAL, and 0 stays 0.
DWORD FlexibleVertexFormatOf(uint32_t format) {
    constexpr std::pair<uint32_t, DWORD> Components[] = {
        {VertexColor, D3DFVF_DIFFUSE},  {VertexNormal, D3DFVF_NORMAL},  {VertexSpecular, D3DFVF_SPECULAR},
        {VertexPosition, D3DFVF_XYZ},   {VertexTexCoord0, D3DFVF_TEX1}, {VertexTexCoord1, D3DFVF_TEX2},
        {VertexTexCoord2, D3DFVF_TEX3},
    };
    DWORD converted = 0;
    for (const auto& [component, bits] : Components) {
        if (format & component)
            converted |= bits;
    }
    return converted;
}

// Only an id with the vertex bit is looked up, which is what makes the downcast below valid. For
// any other id a null buffer is bound, which empties the stream.
void BindPool(UINT stream, uint32_t pool, UINT offset, UINT stride) {
    IDirect3DResource9* buffer =
        pool & RequestPoolManager::VertexPoolBit ? D3DRender::GetPool(pool) : nullptr;
    Dx9State::SetStreamSource(stream, static_cast<IDirect3DVertexBuffer9*>(buffer), offset, stride);
}

// The unlock comes first, because a buffer must not be drawn from while it is locked. A caller can
// thus fill a pool and hand it straight to one of the setters.
void UnlockAndBind(UINT stream, uint32_t pool, UINT stride) {
    D3DRender::RestoreVertexBuffer(pool);
    BindPool(stream, pool, 0, stride);
}

// Replaces the buffer only when it is too small: one of 64000 bytes stays for a request of 40000
// and goes for one of 80000. Its contents are lost. The usage is carried over because the
// discarding lock in BeginSoftwareSkinning depends on it.
void GrowSkinBuffer(UINT size) {
    D3DVERTEXBUFFER_DESC description;
    if (FAILED(D3DRender::lpVbSkin->GetDesc(&description)) || description.Size >= size)
        return;
    ReleaseAndClear(D3DRender::lpVbSkin);
    D3DRender::cm_lpd3dDevice->CreateVertexBuffer(size, description.Usage, description.FVF, description.Pool,
                                                  &D3DRender::lpVbSkin, nullptr);
}

} // namespace

uint32_t D3DRender::RequestPool(ZyphraBufferRequestType type, uint32_t size, uint32_t usage, uint32_t format,
                                uint32_t* id) {
    RequestPoolManager& pools = RequestPoolManager::GetRef();
    // Whatever is not a vertex pool becomes a pool of 16-bit indices, and the format is then
    // ignored.
    return type == VertexPool
               ? pools.RequestVertexPool(size, usage, FlexibleVertexFormatOf(format), id, cm_lpd3dDevice)
               : pools.RequestIndexPool(size, usage, D3DFMT_INDEX16, id, cm_lpd3dDevice);
}

void* D3DRender::LockPool(uint32_t id, uint32_t offset, uint32_t size, uint32_t flags) {
    return RequestPoolManager::GetRef().LockPool(id, offset, size, flags);
}

void D3DRender::UnlockPool(uint32_t id) {
    RequestPoolManager::GetRef().UnlockPool(id);
}

IDirect3DResource9* D3DRender::GetPool(uint32_t id) {
    return RequestPoolManager::GetRef().GetPool(id);
}

void D3DRender::DeletePool(uint32_t id) {
    RequestPoolManager::GetRef().DeletePool(id);
}

bool D3DRender::ResizePool(uint32_t id, uint32_t size) {
    return RequestPoolManager::GetRef().ResizePool(id, size, cm_lpd3dDevice);
}

void D3DRender::ShutdownPool() {
    RequestPoolManager::GetRef().ShutdownPool();
    RequestPoolManager::g_pRequestPoolManager.reset();
    // These ids were given out by the manager that has just been destroyed, so they must not
    // outlive it.
    g_sharedPools = {};
}

// Unlike the three setters below, this one does not unlock the pool, and it takes the offset and
// the stream from the caller.
void D3DRender::SetInterleavedBuffer(uint32_t stride, int, uint32_t pool, int, const MdlNodeTriMesh*,
                                     uint32_t offset, uint32_t stream) {
    BindPool(stream, pool, offset, stride);
}

void D3DRender::SetVertexBuffer(uint32_t stride, uint32_t, uint32_t pool, int) {
    UnlockAndBind(PositionStream, pool, stride);
}

void D3DRender::SetNormalBuffer(uint32_t stride, uint32_t, uint32_t pool, int) {
    UnlockAndBind(NormalStream, pool, stride);
}

void D3DRender::SetTexCoordBuffer(uint32_t stride, uint32_t, uint32_t pool, int) {
    UnlockAndBind(FirstTexCoordStream + cm_uiCurrentStage, pool, stride);
}

void D3DRender::RestoreVertexBuffer(uint32_t pool) {
    UnlockPool(pool);
}

// All quads share one index pool, which is rewritten only when it has to grow. A request for 100
// quads is raised to 16384, so later calls up to that number merely bind it.
void D3DRender::SetQuadIndexBuffer(int quads) {
    uint32_t& pool = g_sharedPools.m_nQuadIndexToken;
    const uint32_t indices = IndicesPerQuad * std::max(quads, LeastQuads);
    const uint32_t size = indices * sizeof(uint16_t);
    if (RequestPoolManager::GetRef().GetPoolSize(pool) < size &&
        EnsurePool(pool, IndexPool, size, UsageWriteOnly, 0)) {
        WriteQuadIndices({static_cast<uint16_t*>(LockPool(pool, 0, 0, 0)), indices});
        UnlockPool(pool);
    }
    cm_lpd3dDevice->SetIndices(static_cast<IDirect3DIndexBuffer9*>(GetPool(pool)));
}

// The lock discards the old contents, so every vertex has to be written anew. The result is null
// without a buffer. EndSoftwareSkinning must follow before drawing.
void* D3DRender::BeginSoftwareSkinning(uint32_t vertices) {
    const UINT size = vertices * SkinVertexSize;
    if (lpVbSkin)
        GrowSkinBuffer(size);
    void* memory = nullptr;
    // Tested again, since growing may have failed to make a new buffer.
    if (lpVbSkin)
        lpVbSkin->Lock(0, size, &memory, D3DLOCK_DISCARD);
    return memory;
}

void D3DRender::EndSoftwareSkinning() {
    if (lpVbSkin)
        lpVbSkin->Unlock();
    Dx9State::SetStreamSource(PositionStream, lpVbSkin, 0, SkinVertexSize);
}
