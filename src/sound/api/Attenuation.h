#pragma once

// The scale of all volumes. It is linear in the amplitude: -5000 is half of it.

#include <algorithm>
#include <cstdint>

using Attenuation = int32_t;

inline constexpr Attenuation FullVolume = 0;
inline constexpr Attenuation Silence = -10000;

// A level or fraction brought into 0 to 1. What is no number counts as 0.
constexpr float ClampLevel(float level) {
    return level > 0 ? std::min(level, 1.0f) : 0;
}

constexpr Attenuation AttenuationOf(float level) {
    return static_cast<Attenuation>((1 - ClampLevel(level)) * Silence);
}

constexpr float LevelOf(Attenuation attenuation) {
    return ClampLevel(1 - static_cast<float>(attenuation) / Silence);
}
