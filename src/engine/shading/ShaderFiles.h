#pragma once

// The files of shader byte code in the game's data, and the choice between their variants.

#include "direct3d/d3d9.h"

#include <optional>
#include <vector>

// Nothing when the file can't be opened. The device reads byte code without being told its length, so a file
// that was cut short gives a single zero, which the device refuses.
std::optional<std::vector<DWORD>> ReadShaderFile(const char* path);

// Whether a device with this version in its capabilities gets the shaders of version 2. The setting
// Render/ForceShader1 denies them.
bool UsesShaderVersion2(DWORD deviceVersion);
