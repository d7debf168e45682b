/*
 * Sums malloc's allocated arena bytes and its separately mmapped bytes.
 */
#include "core/resources/MemoryUsed.h"

#include <malloc.h>

MemoryUsed::operator uint64_t() const {
    const auto heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}
