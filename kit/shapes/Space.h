#pragma once

// Frames of reference, equal points and chance, as the shape language needs them.

#include "kit/Geometry.h"

#include <array>
#include <cstdint>

namespace kit::shapes {

// Equal for points that are the same but for rounding.
using Spot = std::array<int32_t, 3>;
inline Spot SpotOf(Vec3 point) {
    const auto step = [](float value) { return static_cast<int32_t>(std::floor(value * 4096 + 0.37f)); };
    return {step(point.x), step(point.y), step(point.z)};
}

// Where the axes and the origin of something lie. The axes may be scaled and mirrored.
struct Frame {
    Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    Vec3 origin;

    // Turned about x, then about y, then about z.
    static Frame Turned(Vec3 degrees);

    Vec3 Direction(Vec3 v) const { return x * v.x + y * v.y + z * v.z; }
    Vec3 Point(Vec3 p) const { return origin + Direction(p); }
    bool Mirrors() const { return Dot(Cross(x, y), z) < 0; }
    Frame operator*(const Frame& inner) const {
        return {Direction(inner.x), Direction(inner.y), Direction(inner.z), Point(inner.origin)};
    }

    // The turn that comes nearest. It keeps the direction of z.
    Quat Orientation() const;
    // Without the scale and the mirroring.
    Placement Rigid() const { return {origin, Orientation()}; }
};

// Chance that is the same in every run.
inline uint32_t Scramble(uint32_t seed, uint32_t with) {
    uint32_t value = seed * 0x9E3779B1u + with + 0x7F4A7C15u;
    value = (value ^ (value >> 16)) * 0x7FEB352Du;
    value = (value ^ (value >> 15)) * 0x846CA68Bu;
    return value ^ (value >> 16);
}
// From 0 to just below 1.
inline float Fraction(uint32_t scrambled) {
    return static_cast<float>(scrambled >> 8) / (1 << 24);
}

} // namespace kit::shapes
