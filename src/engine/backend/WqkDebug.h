#pragma once

// The switches of the allocation debugger. They are only recorded: this build hooks no allocator.

#include <cstdint>

struct WqkDebugMemDelta;

inline void WqkDebug_Init() {}
inline void WqkDebug_Shutdown() {}
// Null switches the measuring off.
void WqkDebug_SetMemAllocDeltas(WqkDebugMemDelta* record);
void WqkDebug_EnableAllocLogging(bool on);

inline WqkDebugMemDelta* dbg_pMemDelta = nullptr;
inline bool dbg_bMemLog = false;
// How many of the two are switched on.
inline int32_t dbg_iHookRefs = 0;
