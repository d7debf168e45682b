#pragma once

// The flat layer in which the GUI is drawn, and its stack of viewports.
//
// Each frame calls ZypGUIPerFrameSetup, and then draws its images and strings between ZypGUIStartLayer and
// ZypGUIStopLayer. They are placed in the innermost viewport, clipped to it, and faded by the opacities of
// all open ones. Virtual pixels are those of a screen of 640 x 480; y grows downward. Main thread only.

#include "core/math/Vector.h"

#include <array>
#include <cstdint>

// As a tint it leaves an image as it is, and as a background it leaves a viewport unfilled.
inline constexpr Vector NoGuiColor{-1, -1, -1};

// In pixels of the screen.
struct ZypGUIViewport {
    int16_t x = 0, y = 0, width = 0, height = 0;
    int16_t testsDepth = 0;
};

class ZypGUIGlobals {
public:
    // Entry 0 is the root. While the index is -1, the device's viewport stands in.
    static constexpr int StackSize = 10;
    static inline int16_t cm_nCurrentViewport = 0;
    static std::array<ZypGUIViewport, StackSize> cm_nViewportStack;
    static inline std::array<float, StackSize> cm_fViewportAlpha{1};

    static ZypGUIViewport CurrentViewport();
    // The product of the opacities of all open viewports.
    static float Opacity();
};

void ZypGUIPerFrameSetup();
void ZypGUIStartLayer();
void ZypGUIStopLayer();
// Sets the layer's render states again, but not its matrices.
void ZypGUIRestoreSettings();

// Opens a viewport at virtual pixels of the current one, and fills it with the colour. With `clearDepth` it
// is ready for a 3D scene. 0 for an empty one and on a full stack: only what gave 1 is closed.
int ZypGUISetupViewport(int x, int y, int width, int height, const Vector& color, bool clearDepth,
                        float alpha);
void ZypGUICloseViewport();

// Makes the current viewport that of the device, for a 3D scene in a panel. 0 when it lies off the screen.
int ZypGUISetupRenderViewport();
void ZypGUICloseRenderViewport();

// The device's viewport from before that: x, the distance from the bottom of the screen, width and height.
inline bool g_bGUIRenderViewportSet = false;
inline std::array<int32_t, 4> g_rgnGUIRenderOldViewport{};

// Times a width in virtual pixels, this undoes the stretching of a screen that isn't 4 : 3.
float GetFontUnstretchWidth();

// Strings are drawn at once, so there is nothing to collect.
inline void ZypStringsClearBuffer() {}
inline void ZypStringsRenderBuffer() {}
