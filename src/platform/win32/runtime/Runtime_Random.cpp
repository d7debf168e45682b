/*
 * Steps a 32-bit linear congruential seed held in thread storage.
 */
#include "platform/win32/runtime/Runtime.h"
#include "platform/win32/threads/ThreadStorage.h"

static const ThreadVariable<uint32_t> stWinRandSeed(1);

int rand_wincompatible() {
    uint32_t& seed = stWinRandSeed.Get();
    seed = seed * 214013 + 2531011;
    // Bits 16 to 30, giving 0 to 32767; seed 1 gives 41 first.
    return static_cast<int>(seed >> 16 & 0x7FFF);
}

void srand_wincompatible(unsigned seed) {
    stWinRandSeed.Get() = seed;
}
