/*
 * Records both switches and recounts them after each change, so repeated calls can't skew the
 * count.
 */
#include "engine/backend/WqkDebug.h"

static void CountHookUsers() {
    dbg_iHookRefs = (dbg_pMemDelta ? 1 : 0) + (dbg_bMemLog ? 1 : 0);
}

void WqkDebug_SetMemAllocDeltas(WqkDebugMemDelta* record) {
    dbg_pMemDelta = record;
    CountHookUsers();
}

void WqkDebug_EnableAllocLogging(bool on) {
    dbg_bMemLog = on;
    CountHookUsers();
}
