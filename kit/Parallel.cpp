/*
 * Hands out indices through one atomic counter, so a thread that finishes early takes more, and
 * keeps each exception in the slot of its index.
 */
#include "kit/Parallel.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <thread>
#include <vector>

namespace kit {

void ParallelFor(size_t count, const std::function<void(size_t index)>& work) {
    std::atomic<size_t> next = 0;
    std::vector<std::exception_ptr> errors(count);
    const auto takeWork = [&] {
        for (size_t index; (index = next++) < count;) {
            try {
                work(index);
            } catch (...) {
                errors[index] = std::current_exception();
            }
        }
    };
    {
        // The caller works too: 3 indices on 8 cores start 2 threads. Leaving the block joins
        // them, so errors is read after the last write.
        std::vector<std::jthread> threads;
        while (threads.size() + 1 < std::min<size_t>(count, std::thread::hardware_concurrency()))
            threads.emplace_back(takeWork);
        takeWork();
    }
    for (const auto& error : errors)
        if (error)
            std::rethrow_exception(error);
}

} // namespace kit
