#pragma once

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

#include "direct3d/shaders/ShaderKey.h"

// What a translated shader expects from the device. A translator writes only what concerns the kind of
// shader.
struct ShaderNeeds {
    uint32_t bumpEnvStages = 0;
    std::array<uint32_t, 8> bumpEnvParams{};
    uint32_t texDimsSamplers = 0; // Bit i: reads the size of sampler i's texture.
    std::array<int32_t, MaximumSamplers> texDimsParams{};
    uint32_t vsTexDimsSamplers = 0;
    uint32_t vsSamplers = 0; // Bits 0 to 3: the vertex shader's samplers.
    uint64_t psSamplerUse = AllSamplers;
    uint64_t vsSamplerUse = AllSamplers;
    uint32_t windowFlip = 0;
    uint32_t windowFlipParam = 0;
    uint32_t colorOutputs = 0;
    uint32_t alphaTestRef = 0;
    std::vector<std::pair<uint32_t, uint32_t>> constRanges; // First register, one past the last.
};

// The texture unit of each of the vertex shader's samplers, -1 for those that it doesn't use.
struct VSSamplerMappings {
    std::array<int32_t, 4> units{-1, -1, -1, -1};
};
