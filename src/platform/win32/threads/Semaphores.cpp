/*
 * Counting semaphores built from a pthread mutex and a condition variable. The mutex guards the
 * count, which stays between 0 and the maximum: signalling raises it, and waiting takes one from
 * it, sleeping while it is 0. Known pthread errors are turned into the negative codes on the way
 * out. Nobody may be using a semaphore any more when it is deleted.
 */
#include "platform/win32/threads/Semaphores.h"

#include <cerrno>
#include <ctime>
#include <new>
#include <pthread.h>

struct MP2P_Semaphore {
    pthread_mutex_t mutex = PTHREAD_MUTEX_INITIALIZER;
    pthread_cond_t condition;
    bool hasWaiters = false; // set by whoever starts to wait, cleared by whoever wakes them
    uint64_t maximum = 0;
    uint64_t count = 0;
};

namespace {

int32_t Code(int error) {
    switch (error) {
    case EDEADLK:
        return MP2P_Deadlock;
    case ENOMEM:
        return MP2P_OutOfMemory;
    case EINVAL:
        return MP2P_InvalidParameter;
    case EAGAIN:
        return MP2P_InsufficientResources;
    case ETIMEDOUT:
        return MP2P_Timeout;
    // 0 passes through here too, as success.
    default:
        return error;
    }
}

timespec Deadline(int32_t milliseconds) {
    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    time.tv_sec += milliseconds / 1000;
    // A wait of 2,750 ms from 10.5 s adds 2 s and 0.75 s; the 1.25 s of nanoseconds then carry
    // over, giving 13.25 s.
    time.tv_nsec += milliseconds % 1000 * 1'000'000L;
    if (time.tv_nsec >= 1'000'000'000) {
        ++time.tv_sec;
        time.tv_nsec -= 1'000'000'000;
    }
    return time;
}

// With the mutex locked: waits until the count isn't 0.
int WaitForCount(MP2P_Semaphore& semaphore, int32_t timeout) {
    if (timeout == MP2P_Immediate)
        return semaphore.count ? 0 : ETIMEDOUT;
    const timespec deadline = timeout == MP2P_Forever ? timespec{} : Deadline(timeout);
    while (semaphore.count == 0) {
        // Set again on each pass, because a signal clears it while waking everyone, and those who
        // find the count taken go back to sleep.
        semaphore.hasWaiters = true;
        const int error = timeout == MP2P_Forever
                              ? pthread_cond_wait(&semaphore.condition, &semaphore.mutex)
                              : pthread_cond_timedwait(&semaphore.condition, &semaphore.mutex, &deadline);
        if (error)
            return error;
    }
    return 0;
}

} // namespace

int32_t MP2P_CreateSemaphore(uint64_t maximum, uint64_t initial, MP2P_Semaphore** out) {
    if (maximum < initial || !out)
        return MP2P_InvalidParameter;
    auto* semaphore = new (std::nothrow) MP2P_Semaphore;
    if (!semaphore)
        return MP2P_OutOfMemory;
    pthread_condattr_t attributes;
    pthread_condattr_init(&attributes);
    // Must be the clock that Deadline reads, since timed waits compare against an absolute time.
    pthread_condattr_setclock(&attributes, CLOCK_MONOTONIC);
    pthread_cond_init(&semaphore->condition, &attributes);
    pthread_condattr_destroy(&attributes);
    semaphore->maximum = maximum;
    semaphore->count = initial;
    *out = semaphore;
    return 0;
}

int32_t MP2P_DeleteSemaphore(MP2P_Semaphore* semaphore) {
    if (!semaphore)
        return MP2P_InvalidId;
    pthread_cond_destroy(&semaphore->condition);
    pthread_mutex_destroy(&semaphore->mutex);
    delete semaphore;
    return 0;
}

int32_t MP2P_SignalSemaphore(MP2P_Semaphore* semaphore) {
    if (!semaphore)
        return MP2P_InvalidId;
    if (const int error = pthread_mutex_lock(&semaphore->mutex))
        return Code(error);
    const bool full = semaphore->count == semaphore->maximum;
    // Threads sleep only at a count of 0, so only the step from 0 to 1 has to wake them.
    if (!full && semaphore->count++ == 0 && semaphore->hasWaiters) {
        semaphore->hasWaiters = false;
        pthread_cond_broadcast(&semaphore->condition);
    }
    pthread_mutex_unlock(&semaphore->mutex);
    return full ? MP2P_InsufficientResources : 0;
}

int32_t MP2P_WaitOnSemaphore(MP2P_Semaphore* semaphore, int32_t timeout) {
    if (!semaphore)
        return MP2P_InvalidId;
    if (const int error = pthread_mutex_lock(&semaphore->mutex))
        return Code(error);
    const int error = WaitForCount(*semaphore, timeout);
    // Still under the mutex, so no other thread can take the same unit.
    if (!error)
        --semaphore->count;
    pthread_mutex_unlock(&semaphore->mutex);
    return Code(error);
}
