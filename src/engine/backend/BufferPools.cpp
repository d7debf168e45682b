/*
 * Hands out vertex and index pools by handle and keeps their device buffers in step with copies in
 * main memory. LockPool gives a pointer into the copy and notes the range in a list shared by all
 * pools, and UnlockPool looks it up there and uploads that range. Pools in main memory only are
 * never noted, so unlocking them does nothing. Buffers live in the default pool of Direct3D, which
 * must be empty for a reset: BackUpBuffers has to run before it and RestoreBuffers after it.
 */
#include "engine/backend/BufferPools.h"

#include "engine/backend/D3DRender.h"

#include <algorithm>
#include <cstring>
#include <numeric>

namespace ZypDirectX {

namespace {

constexpr uint32_t FirstSlotCount = 50;
constexpr uint32_t IndexPoolKind = 0;
constexpr UINT ModelStreamCount = 4;

struct sPoolLock {
    uint32_t handle;
    uint32_t flags;
    uint32_t offset;
    uint32_t size;
};

// The open locks, in the order in which they were taken.
std::vector<sPoolLock> g_listPoolLock;

// Lock belongs to the vertex and index buffer interfaces and not to their common base, so Buffer
// must match what the pool holds. If the lock fails, the device keeps its old bytes although the
// copy has the new ones.
template <class Buffer>
void Fill(IDirect3DResource9* resource, uint32_t offset, std::span<const std::byte> bytes, DWORD flags) {
    auto* buffer = static_cast<Buffer*>(resource);
    void* memory = nullptr;
    if (FAILED(buffer->Lock(offset, static_cast<UINT>(bytes.size()), &memory, flags)) || !memory)
        return;
    std::memcpy(memory, bytes.data(), bytes.size());
    buffer->Unlock();
}

// Clears the index buffer or all model streams without asking whose buffer is bound, so other
// pools must be bound again before drawing.
void Unbind(IDirect3DDevice9& device, bool vertices) {
    if (!vertices) {
        device.SetIndices(nullptr);
        return;
    }
    for (UINT stream = 0; stream < ModelStreamCount; stream++)
        device.SetStreamSource(stream, nullptr, 0, 0);
}

} // namespace

DWORD D3DUsageConvert(uint32_t usage) {
    DWORD converted = 0;
    if (usage & (Zyphra::UsageDynamic | Zyphra::UsageMemoryOnly))
        converted |= D3DUSAGE_DYNAMIC;
    if (usage & Zyphra::UsagePatches)
        converted |= D3DUSAGE_NPATCHES;
    if (usage & Zyphra::UsageWriteOnly)
        converted |= D3DUSAGE_WRITEONLY;
    return converted;
}

// --- One pool.

Held<IDirect3DResource9> RequestPoolManager::Pool::CreateBuffer(uint32_t size,
                                                                IDirect3DDevice9* device) const {
    if (!device)
        return nullptr;
    if (holdsVertices) {
        // Stays empty if the device refuses, which callers see as failure.
        Held<IDirect3DVertexBuffer9> made;
        device->CreateVertexBuffer(size, description->usage, description->format, D3DPOOL_DEFAULT, Into(made),
                                   nullptr);
        return made;
    }
    Held<IDirect3DIndexBuffer9> made;
    device->CreateIndexBuffer(size, description->usage, static_cast<D3DFORMAT>(description->format),
                              D3DPOOL_DEFAULT, Into(made), nullptr);
    return made;
}

void RequestPoolManager::Pool::Upload(uint32_t offset, uint32_t size, DWORD flags) const {
    // The pool may have shrunk since the range was locked.
    if (!buffer || offset >= copy.size())
        return;
    // A range of 40 bytes at offset 60, in a pool that has since shrunk to 80, sends 20 bytes.
    const auto bytes = std::span(copy).subspan(offset, std::min<size_t>(size, copy.size() - offset));
    // Discarding affects the whole buffer, whose other parts may belong to other meshes.
    if (bytes.size() != copy.size())
        flags &= ~D3DLOCK_DISCARD;
    (holdsVertices ? Fill<IDirect3DVertexBuffer9> : Fill<IDirect3DIndexBuffer9>)(buffer.get(), offset, bytes,
                                                                                 flags);
}

// Reads the copy as 16-bit indices. The indices 4, 9 and 6 give a smallest of 4 and a span of 6.
void RequestPoolManager::Pool::FindIndexRange() {
    if (holdsVertices)
        return;
    uint16_t smallest = UINT16_MAX;
    uint16_t largest = 0;
    for (const uint16_t index :
         std::span(reinterpret_cast<const uint16_t*>(copy.data()), copy.size() / sizeof(uint16_t))) {
        smallest = std::min(smallest, index);
        largest = std::max(largest, index);
    }
    // Widened first, because indices from 0 to 65535 give a span of 65536, which 16 bits can't
    // hold.
    indices = {smallest, uint32_t{largest} - smallest + 1};
}

// --- The slots.

RequestPoolManager::Slots::Slots()
    : pools(FirstSlotCount)
    , free(FirstSlotCount) {
    std::iota(free.begin(), free.end(), 0);
}

// When no slot is free, the number of slots doubles: with 50 taken there are then 100, slot 50 is
// handed out, and 51 to 99 become free. Growing moves the pools, so a pointer from Find must not
// be kept across this call.
uint32_t RequestPoolManager::Slots::Take() {
    if (free.empty()) {
        const auto capacity = static_cast<uint32_t>(pools.size());
        pools.resize(2 * capacity);
        free.resize(capacity - 1);
        std::iota(free.begin(), free.end(), capacity + 1);
        return capacity;
    }
    const uint32_t slot = free.back();
    free.pop_back();
    return slot;
}

// --- The manager.

std::unique_ptr<RequestPoolManager> RequestPoolManager::g_pRequestPoolManager;

RequestPoolManager& RequestPoolManager::GetRef() {
    if (!g_pRequestPoolManager)
        g_pRequestPoolManager = std::make_unique<RequestPoolManager>();
    return *g_pRequestPoolManager;
}

// Gives null for a slot out of range or not in use. A handle must not be kept after DeletePool,
// since its slot goes to the next pool of that kind.
RequestPoolManager::Pool* RequestPoolManager::Find(uint32_t handle) {
    std::vector<Pool>& pools = SlotsOf(handle).pools;
    const uint32_t slot = handle & ~VertexPoolBit;
    return slot < pools.size() && pools[slot].inUse ? &pools[slot] : nullptr;
}

uint32_t RequestPoolManager::Request(uint32_t kind, uint32_t size, uint32_t usage, DWORD format,
                                     IDirect3DDevice9* device) {
    if (size == 0)
        return NoPool;
    Pool pool;
    pool.inUse = true;
    pool.holdsVertices = kind == VertexPoolBit;
    if (!(usage & Zyphra::UsageMemoryOnly)) {
        // The device buffer can be write-only because all reading is done from the copy.
        pool.description = {D3DUsageConvert(usage | Zyphra::UsageWriteOnly), format};
        pool.buffer = pool.CreateBuffer(size, device);
        if (!pool.buffer)
            return NoPool;
    }
    pool.copy.resize(size);

    // A slot is taken only after the buffer has been made, so a failure leaves nothing to undo.
    Slots& slots = SlotsOf(kind);
    const uint32_t slot = slots.Take();
    slots.pools[slot] = std::move(pool);
    return kind | slot;
}

uint32_t RequestPoolManager::RequestVertexPool(uint32_t size, uint32_t usage, uint32_t fvf, uint32_t* handle,
                                               IDirect3DDevice9* device) {
    return *handle = Request(VertexPoolBit, size, usage, fvf, device);
}

uint32_t RequestPoolManager::RequestIndexPool(uint32_t size, uint32_t usage, D3DFORMAT format,
                                              uint32_t* handle, IDirect3DDevice9* device) {
    return *handle = Request(IndexPoolKind, size, usage, format, device);
}

void RequestPoolManager::DeletePool(uint32_t handle) {
    Pool* pool = Find(handle);
    if (!pool)
        return;
    // An open lock left behind would upload its range into the next pool that gets this handle.
    std::erase_if(g_listPoolLock, [&](const sPoolLock& lock) { return lock.handle == handle; });
    if (D3DRender::cm_lpd3dDevice)
        Unbind(*D3DRender::cm_lpd3dDevice, pool->holdsVertices);
    *pool = Pool();
    SlotsOf(handle).free.push_back(handle & ~VertexPoolBit);
}

// An unknown handle counts as success, a size of 0 as failure. The new buffer is made before the
// old one is let go, which is what keeps the pool intact on failure.
bool RequestPoolManager::ResizePool(uint32_t handle, uint32_t size, IDirect3DDevice9* device) {
    Pool* pool = Find(handle);
    if (!pool)
        return true;
    if (size == 0)
        return false;
    if (pool->buffer) {
        Held<IDirect3DResource9> buffer = pool->CreateBuffer(size, device);
        if (!buffer)
            return false;
        pool->buffer = std::move(buffer);
    }
    // May move the copy, so pointers from earlier locks are no longer valid.
    pool->copy.resize(size);
    pool->Upload(0, size, 0);
    return true;
}

void* RequestPoolManager::LockPool(uint32_t handle, uint32_t offset, uint32_t size, uint32_t flags) {
    Pool* pool = Find(handle);
    if (!pool || offset >= pool->copy.size())
        return nullptr;
    // The offset was tested first, so this can't wrap. In a pool of 100 bytes, offset 60 leaves
    // 40: a size of 41 is refused, and 0 is noted as 40.
    const auto rest = static_cast<uint32_t>(pool->copy.size() - offset);
    if (size > rest)
        return nullptr;
    if (pool->buffer)
        g_listPoolLock.push_back({handle, flags, offset, size ? size : rest});
    return pool->copy.data() + offset;
}

void RequestPoolManager::UnlockPool(uint32_t handle) {
    const auto lock = std::ranges::find(g_listPoolLock, handle, &sPoolLock::handle);
    if (lock == g_listPoolLock.end())
        return;
    if (!(lock->flags & D3DLOCK_READONLY)) {
        // Never null here, because deleting a pool also drops its locks.
        Pool* pool = Find(handle);
        pool->Upload(lock->offset, lock->size, lock->flags);
        pool->FindIndexRange();
    }
    g_listPoolLock.erase(lock);
}

IDirect3DResource9* RequestPoolManager::GetPool(uint32_t handle) {
    const Pool* pool = Find(handle);
    return pool ? pool->buffer.get() : nullptr;
}

uint32_t RequestPoolManager::GetPoolSize(uint32_t handle) {
    return static_cast<uint32_t>(GetContents(handle).size());
}

// The span is valid until the pool is resized or deleted.
std::span<const std::byte> RequestPoolManager::GetContents(uint32_t handle) {
    const Pool* pool = Find(handle);
    return pool ? std::span(pool->copy) : std::span<const std::byte>();
}

RequestPoolManager::IndexRange RequestPoolManager::GetIndexRange(uint32_t handle) {
    const Pool* pool = Find(handle);
    return pool ? pool->indices : IndexRange();
}

// Needed for index pools in main memory only, whose range no unlock brings up to date.
void RequestPoolManager::FindMinMaxIndex(uint32_t handle) {
    if (Pool* pool = Find(handle))
        pool->FindIndexRange();
}

size_t RequestPoolManager::CountPools() const {
    return m_vertexSlots.pools.size() - m_vertexSlots.free.size() + m_indexSlots.pools.size() -
           m_indexSlots.free.size();
}

// Fresh slots release all buffers and copies, and old handles name nothing until their slots are
// taken again.
void RequestPoolManager::ShutdownPool() {
    g_listPoolLock.clear();
    m_vertexSlots = Slots();
    m_indexSlots = Slots();
}

// Copies and descriptions stay, and RestoreBuffers works from them.
void RequestPoolManager::BackUpBuffers() {
    for (Slots* slots : {&m_vertexSlots, &m_indexSlots}) {
        for (Pool& pool : slots->pools)
            pool.buffer.reset();
    }
}

// A pool whose buffer can't be made again draws nothing until the next reset.
void RequestPoolManager::RestoreBuffers() {
    for (Slots* slots : {&m_vertexSlots, &m_indexSlots}) {
        for (Pool& pool : slots->pools) {
            // Passes over free slots and pools in main memory only, which have no description, and
            // pools that still have their buffer.
            if (!pool.description || pool.buffer)
                continue;
            const auto size = static_cast<uint32_t>(pool.copy.size());
            pool.buffer = pool.CreateBuffer(size, D3DRender::cm_lpd3dDevice);
            pool.Upload(0, size, 0);
            pool.FindIndexRange();
        }
    }
}

} // namespace ZypDirectX
