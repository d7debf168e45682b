/*
 * Hands out blocks by moving an offset through the last page, and starts a new page when the rest
 * of that one is too small.
 */
#include "core/base/CFastMemoryManager.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr size_t LeastPageSize = 1024;
constexpr size_t Alignment = 8;
} // namespace

void* CFastMemoryManager::Malloc(int size) {
    // Rounds up to a multiple of 8, so that the next block starts aligned: 13 takes 16. A size of
    // 0 or less takes no room.
    const size_t needed = (static_cast<size_t>(std::max(size, 0)) + Alignment - 1) / Alignment * Alignment;
    if (m_pages.empty() || needed > m_pages.back().size - m_pages.back().used)
        AllocatePage(needed);
    Page& page = m_pages.back();
    void* block = page.memory.get() + page.used;
    page.used += needed;
    return block;
}

void CFastMemoryManager::AllocatePage(size_t size) {
    // A request above 1024 bytes gets a page of exactly its own size, which is full at once.
    size = std::max(size, LeastPageSize);
    m_pages.push_back({std::make_unique<std::byte[]>(size), 0, size});
}

char* CFastMemoryManager::Strdup(char const* text) {
    const size_t size = std::strlen(text) + 1;
    return static_cast<char*>(std::memcpy(Malloc(static_cast<int>(size)), text, size));
}
