#pragma once

// Switches of the whole Direct3D layer.

#include "platform/win32/WindowsTypes.h"

// Whether shaders are translated to GLSL, and whether depth textures are compared by the hardware. Each
// preference is read at the first question only. That against GLSL counts where the driver takes ARB programs.
bool PLXGetGenerateGLSL();
bool PLXGetUseHardwareShadowMapping();

// The flags for render-target textures: bit 1 says that they are stored upside down.
constexpr DWORD PLXGetDefaultRTTFlipFlags() {
    return 2;
}
