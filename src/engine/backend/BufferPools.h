#pragma once

// Every vertex and index buffer of the engine is a pool: a device buffer and a copy of it in main memory.
//
// Callers write into the copy between a lock and an unlock, and the unlock sends the locked range to the
// device. A discarding lock keeps the copy as it is, so it may also be read. From the copies the device
// buffers are made anew after a reset. A handle that names no pool is harmless everywhere. Main thread only.

#include "direct3d/Held.h"
#include "direct3d/d3d9.h"
#include "engine/backend/ZyphraEnums.h"

#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace ZypDirectX {

// From Zyphra::ZyphraBufferUsage to the usage flags of Direct3D.
DWORD D3DUsageConvert(uint32_t usage);

class RequestPoolManager {
public:
    // Set in the handles of vertex pools. The other bits are the slot.
    static constexpr uint32_t VertexPoolBit = 0x80000000;

    // The vertices that the indices of a pool refer to.
    struct IndexRange {
        uint32_t smallest = 0;
        uint32_t span = 0;
    };

    // Made on first use, also after D3DRender::ShutdownPool has destroyed it.
    static RequestPoolManager& GetRef();
    static std::unique_ptr<RequestPoolManager> g_pRequestPoolManager;

    // Both store the handle and return it: NoPool on failure, and for a size of 0. New pools hold zeros.
    uint32_t RequestVertexPool(uint32_t size, uint32_t usage, uint32_t fvf, uint32_t* handle,
                               IDirect3DDevice9* device);
    uint32_t RequestIndexPool(uint32_t size, uint32_t usage, D3DFORMAT format, uint32_t* handle,
                              IDirect3DDevice9* device);
    void DeletePool(uint32_t handle);
    // Keeps what fits of the contents. After a failure the pool is as it was.
    bool ResizePool(uint32_t handle, uint32_t size, IDirect3DDevice9* device);

    // A size of 0 reaches to the end of the pool. Null for a range that lies outside the pool.
    void* LockPool(uint32_t handle, uint32_t offset, uint32_t size, uint32_t flags);
    // Ends the oldest lock of the pool.
    void UnlockPool(uint32_t handle);

    // The device buffer, if the pool has one.
    IDirect3DResource9* GetPool(uint32_t handle);
    uint32_t GetPoolSize(uint32_t handle);
    // The copy in main memory, for reading without a lock.
    std::span<const std::byte> GetContents(uint32_t handle);
    IndexRange GetIndexRange(uint32_t handle);
    void FindMinMaxIndex(uint32_t handle);
    // How many pools of both kinds exist.
    size_t CountPools() const;

    void ShutdownPool();
    // Release every device buffer before a reset, and make them again after it.
    void BackUpBuffers();
    void RestoreBuffers();

private:
    // What is needed to make a pool's device buffer. The format is an FVF or an index format.
    struct BufferDescription {
        DWORD usage;
        DWORD format;
    };

    struct Pool {
        bool inUse = false;
        bool holdsVertices = false;
        std::optional<BufferDescription> description; // A pool in main memory only has none.
        Held<IDirect3DResource9> buffer;
        std::vector<std::byte> copy;
        IndexRange indices;

        Held<IDirect3DResource9> CreateBuffer(uint32_t size, IDirect3DDevice9* device) const;
        void Upload(uint32_t offset, uint32_t size, DWORD flags) const;
        void FindIndexRange();
    };

    // The slots of one kind of pool. The slot that was freed last is handed out first.
    struct Slots {
        Slots();
        uint32_t Take();

        std::vector<Pool> pools;
        std::vector<uint32_t> free;
    };

    Pool* Find(uint32_t handle);
    Slots& SlotsOf(uint32_t handle) { return handle & VertexPoolBit ? m_vertexSlots : m_indexSlots; }
    uint32_t Request(uint32_t kind, uint32_t size, uint32_t usage, DWORD format, IDirect3DDevice9* device);

    Slots m_vertexSlots;
    Slots m_indexSlots;
};

} // namespace ZypDirectX
