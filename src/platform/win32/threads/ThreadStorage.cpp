/*
 * Offers Windows-style storage slots on top of pthread keys, and uses one such slot for a block
 * that holds a thread's own copy of the registered variables. Registering appends the initial
 * value to a shared initial block and returns its offset, which then finds the variable in the
 * block of every thread. A thread's block starts as a copy of the initial block and is brought up
 * to date when a variable registered later is first touched.
 */
#include "platform/win32/threads/ThreadStorage.h"

#include <array>
#include <atomic>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <mutex>
#include <pthread.h>

namespace {

constexpr size_t VariableAlignment = 16;

// The system allows no more keys than this, so a fixed array serves and look-ups need no lock.
std::array<std::atomic<pthread_key_t>, PTHREAD_KEYS_MAX> slotKeys;
std::atomic<DWORD> slotCount = 0;
std::mutex slotMutex;

DWORD AllocateSlot(void (*destroyValue)(void*)) {
    const std::lock_guard lock(slotMutex);
    pthread_key_t key;
    if (slotCount == slotKeys.size() || pthread_key_create(&key, destroyValue) != 0)
        return TLS_OUT_OF_INDEXES;
    // The key is stored before the count rises, because readers take no lock: an index below
    // slotCount has a key in place.
    slotKeys[slotCount] = key;
    return slotCount++;
}

// The variables of one thread.
struct Block {
    size_t size = 0;
    alignas(VariableAlignment) std::byte values[4096] = {};

    // Takes over the values that were registered since.
    void Extend(const Block& initial) {
        memcpy(values + size, initial.values + size, initial.size - size);
        size = initial.size;
    }
};

// What every thread starts with.
constinit Block initialBlock;

std::atomic<DWORD> storageIndex = TLS_OUT_OF_INDEXES;

Block* CurrentBlock() {
    return static_cast<Block*>(TlsGetValue(storageIndex));
}

void FreeBlock(void* block) {
    delete static_cast<Block*>(block);
}

} // namespace

DWORD TlsAlloc() {
    return AllocateSlot(nullptr);
}

void* TlsGetValue(DWORD index) {
    return index < slotCount ? pthread_getspecific(slotKeys[index]) : nullptr;
}

BOOL TlsSetValue(DWORD index, void* value) {
    return index < slotCount && pthread_setspecific(slotKeys[index], value) == 0;
}

size_t PLXAutoTLSAlloc(size_t size, const void* initialValue) {
    // Rounds up to the next multiple of 16: after 4 bytes the next variable starts at 16, after 20
    // bytes at 32.
    const size_t offset = (initialBlock.size + VariableAlignment - 1) / VariableAlignment * VariableAlignment;
    if (offset + size > sizeof initialBlock.values) {
        fprintf(stderr, "The variables per thread need more than %zu bytes.\n", sizeof initialBlock.values);
        abort();
    }
    memcpy(initialBlock.values + offset, initialValue, size);
    initialBlock.size = offset + size;
    return offset;
}

void PLXCreateAutoTLSStorageIndex() {
    static std::once_flag once;
    // With nothing registered no slot is taken, and the once flag stays unused, so a later call
    // can still create it.
    if (initialBlock.size)
        std::call_once(once, [] { storageIndex = AllocateSlot(FreeBlock); });
}

void PLXInitAutoTLSStorageForCurrentThread() {
    PLXFreeAutoTLSStorageForCurrentThread();
    auto block = std::make_unique<Block>();
    block->Extend(initialBlock);
    // The slot owns the block only once it is stored; otherwise the unique_ptr frees it.
    if (TlsSetValue(storageIndex, block.get()))
        static_cast<void>(block.release());
}

void PLXFreeAutoTLSStorageForCurrentThread() {
    FreeBlock(CurrentBlock());
    // Clears the slot, so that neither a later look-up nor the key's destructor meets the freed
    // block.
    TlsSetValue(storageIndex, nullptr);
}

bool PLXAutoTLSIsStorageInitializedForCurrentThread() {
    return CurrentBlock() != nullptr;
}

void* PLXAutoTLSGet(size_t offset) {
    Block* block = CurrentBlock();
    if (!block) {
        PLXCreateAutoTLSStorageIndex();
        PLXInitAutoTLSStorageForCurrentThread();
        block = CurrentBlock();
    }
    // The variable was registered after this block was made. Only the part beyond the old size is
    // copied, so values that the thread has changed stay.
    if (offset >= block->size)
        block->Extend(initialBlock);
    return block->values + offset;
}
