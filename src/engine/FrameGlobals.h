#pragma once

// The values that the game sets and the engine reads while it draws a frame. Main thread only.

#include <cstdint>

// The frame time in seconds, set by the frame loop.
inline float DeltaT = 0.1f;

// What is timed by frames means those of thirty a second. So many of them end in this frame: none in most short ones,
// and several in a long one. The frame loop adds up the time.
inline int g_usualFrames = 1;

// Milliseconds since the first call.
uint32_t GetPerfTime();

// The GUI is laid out on a screen of this size, whatever the real one has.
inline constexpr int VirtualScreenWidth = 640;
inline constexpr int VirtualScreenHeight = 480;

// The size of the back buffer in pixels, and the pixels that one virtual pixel takes.
inline int32_t g_nScreenWidth = VirtualScreenWidth;
inline int32_t g_nScreenHeight = VirtualScreenHeight;
inline float g_ScrXScale = 1;
inline float g_ScrYScale = 1;

// Sets the four values above.
void SetScreenSize(int width, int height);

// The scale of all text, which the game chooses by the size of the screen.
inline float g_fFontScale = 1;
inline float WQK_GetFontScale() {
    return g_fFontScale;
}

// Asks for a screenshot at the end of this frame.
inline bool g_bDxScreenshot = false;

// While set, draws write their names to the log.
inline bool g_LogRenderPaths = false;

// GUI images repeat instead of being clamped.
inline bool bWrapThatGui = false;

// Somebody draws under a scissor rectangle of their own, which the GUI must leave alone.
inline bool g_temporaryDisableScissor = false;

// A message screen covers everything else.
inline bool g_fullScreenModal = false;

// Console posts are drawn.
inline int32_t g_wqkShowHud = 1;
