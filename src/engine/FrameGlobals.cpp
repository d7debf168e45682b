/*
 * Counts milliseconds from the first request, and derives the GUI's scale from the back buffer's
 * size: 1280 by 960 gives 2 and 2.
 */
#include "engine/FrameGlobals.h"

#include "platform/win32/runtime/Runtime.h"

uint32_t GetPerfTime() {
    static const DWORD start = timeGetTime();
    return timeGetTime() - start;
}

void SetScreenSize(int width, int height) {
    g_nScreenWidth = width;
    g_nScreenHeight = height;
    g_ScrXScale = static_cast<float>(width) / VirtualScreenWidth;
    g_ScrYScale = static_cast<float>(height) / VirtualScreenHeight;
}
