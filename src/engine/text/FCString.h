#pragma once

// Draws a line of text from the glyph cache, as one batch of quads in pixels of the screen. The device's
// viewport clips it. Main thread only.

#include "engine/text/packed/CFontCache.h"

#include <array>

class CFCStringBase {
public:
    // Sets the program, the shader and the render states for text. With `save` 1 the states can be restored.
    static void SetRenderStates(IDirect3DDevice9* device, int save);
    // Leaves no program and no shader bound.
    static void RestoreRenderStates(IDirect3DDevice9* device);

    static constexpr size_t SavedStateCount = 11;
    static inline std::array<DWORD, SavedStateCount> ms_adwSavedState{};
};

// Draws at most 256 glyphs, from the top left corner (x, y); newlines are left out. A line appears whole or
// not at all: glyphs that are missing are queued, and nothing waits for them. The colour is 0xAARRGGBB, and
// the scales are virtual pixels for each pixel of the meta font.
void DisplayPackedFontTextIfReady(IDirect3DDevice9* device, CFontCache* cache, const CMetaFont* metaFont,
                                  const wchar_t* text, unsigned int color, float x, float y, float xScale,
                                  float yScale);

// Releases what the drawing holds of the device.
void FCString_Clean();
