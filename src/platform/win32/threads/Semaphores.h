#pragma once

// Counting semaphores, on which the Windows mutexes rest. Each call gives 0 or one of the negative codes.

#include <cstdint>

struct MP2P_Semaphore;

inline constexpr int32_t MP2P_InvalidParameter = -50;
inline constexpr int32_t MP2P_OutOfMemory = -108;
inline constexpr int32_t MP2P_Deadlock = -29291;
inline constexpr int32_t MP2P_Timeout = -29296;
inline constexpr int32_t MP2P_InsufficientResources = -29298;
inline constexpr int32_t MP2P_InvalidId = -29299;

inline constexpr int32_t MP2P_Immediate = 0;
inline constexpr int32_t MP2P_Forever = 0x7FFFFFFF;

int32_t MP2P_CreateSemaphore(uint64_t maximum, uint64_t initial, MP2P_Semaphore** out);
int32_t MP2P_DeleteSemaphore(MP2P_Semaphore* semaphore);
int32_t MP2P_SignalSemaphore(MP2P_Semaphore* semaphore);

// The timeout is in milliseconds, or MP2P_Immediate or MP2P_Forever.
int32_t MP2P_WaitOnSemaphore(MP2P_Semaphore* semaphore, int32_t timeout);
