/*
 * Gives out aligned heap blocks cut from a larger malloc allocation, whose own pointer is kept in
 * a header just before the block, so freeing has to go through the function here that reads it
 * back.
 */
#include <algorithm>
#include <cstdlib>

#include "platform/win32/runtime/Runtime.h"

namespace {

constexpr size_t SmallestAlignment = 16;

// Stands right before every aligned block.
struct Header {
    void* allocated;
    uint64_t size;
};
static_assert(sizeof(Header) == SmallestAlignment);

} // namespace

void* _aligned_malloc(size_t size, size_t alignment) {
    alignment = std::max(alignment, SmallestAlignment);
    const size_t extra = alignment - 1 + sizeof(Header);
    void* allocated = size <= SIZE_MAX - extra ? malloc(size + extra) : nullptr;
    if (!allocated)
        return nullptr;
    const uintptr_t first = reinterpret_cast<uintptr_t>(allocated) + sizeof(Header);
    // Rounds up: with alignment 64 and first at 0x1020, the block starts at 0x1040.
    const uintptr_t block = (first + alignment - 1) / alignment * alignment;
    *reinterpret_cast<Header*>(block - sizeof(Header)) = {allocated, size};
    return reinterpret_cast<void*>(block);
}

void _aligned_free(void* block) {
    if (block)
        free((static_cast<Header*>(block) - 1)->allocated);
}
