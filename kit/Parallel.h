#pragma once

#include <cstddef>
#include <functional>

namespace kit {

// Calls `work` once for each index below `count`, on all cores. If calls throw, the exception of the lowest
// index is thrown again when all have ended.
void ParallelFor(size_t count, const std::function<void(size_t index)>& work);

} // namespace kit
