#pragma once

// An arena for many small records and texts that are freed all at once.

#include <cstddef>
#include <memory>
#include <vector>

class CFastMemoryManager {
public:
    // The block is aligned to 8 bytes and lives until Clear().
    void* Malloc(int size);
    char* Strdup(char const* text);
    void Clear() { m_pages.clear(); }

private:
    struct Page {
        std::unique_ptr<std::byte[]> memory;
        size_t used;
        size_t size;
    };
    void AllocatePage(size_t size);

    std::vector<Page> m_pages; // only the last one has room
};
