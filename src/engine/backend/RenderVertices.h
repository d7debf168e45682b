#pragma once

// The vertices that the back end draws without a model, and their colours.

#include "core/math/Scalars.h"
#include "core/math/Vector.h"

#include <algorithm>
#include <cstdint>

// Colours are 0xAARRGGBB.
struct RenderVertexVC {
    Vector position;
    uint32_t color;
};

struct RenderVertexVT {
    Vector position;
    float u, v;
};

struct RenderVertexVTC {
    Vector position;
    uint32_t color;
    float u, v;
};
static_assert(sizeof(RenderVertexVC) == 16 && sizeof(RenderVertexVT) == 20 && sizeof(RenderVertexVTC) == 24);

// Each channel is multiplied by 255, truncated and cut to its low 8 bits.
constexpr uint32_t PackColor(float red, float green, float blue, float alpha) {
    const auto channel = [](float value) { return static_cast<uint32_t>(FloatToInt(value * 255)) & 0xFF; };
    return channel(alpha) << 24 | channel(red) << 16 | channel(green) << 8 | channel(blue);
}

constexpr uint32_t PackColor(const Vector& color, float alpha) {
    return PackColor(color.x, color.y, color.z, alpha);
}

// The same with each channel rounded, and held between 0 and 255.
inline uint32_t PackRoundedColor(const Vector& color, float alpha) {
    const auto channel = [](float value) -> uint32_t { return std::clamp(RoundToInt(value * 255), 0, 255); };
    return channel(alpha) << 24 | channel(color.x) << 16 | channel(color.y) << 8 | channel(color.z);
}

// How many texels the coordinates of an image are shifted so that texels meet pixels. Our device needs none.
inline constexpr float HalfTexelOffset = 0;
