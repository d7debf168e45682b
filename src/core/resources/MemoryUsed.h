#pragma once

// The global count of bytes of heap memory in use, as the allocator keeps it: `memoryused / 1024.0`.

#include <cstdint>

struct MemoryUsed {
    operator uint64_t() const;
};

inline constexpr MemoryUsed memoryused;
