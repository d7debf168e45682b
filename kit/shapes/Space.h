#pragma once

// Points, directions and frames of reference. Z is up, lengths are metres, angles are degrees.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace kit::shapes {

struct Vec2 {
    float x = 0, y = 0;

    friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vec2 operator*(Vec2 a, float k) { return {a.x * k, a.y * k}; }
    friend auto operator<=>(const Vec2&, const Vec2&) = default;
};

// Also a colour: red, green and blue.
struct Vec3 {
    float x = 0, y = 0, z = 0;

    float operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    Vec2 Flat() const { return {x, y}; }

    Vec3& operator+=(Vec3 b) { return *this = *this + b; }
    friend Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vec3 operator-(Vec3 a) { return {-a.x, -a.y, -a.z}; }
    friend Vec3 operator*(Vec3 a, float k) { return {a.x * k, a.y * k, a.z * k}; }
    friend Vec3 operator*(Vec3 a, Vec3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    friend auto operator<=>(const Vec3&, const Vec3&) = default;
};

constexpr Vec3 UP{0, 0, 1};

inline float Radians(float degrees) {
    return degrees * std::numbers::pi_v<float> / 180;
}
inline float Dot(Vec2 a, Vec2 b) {
    return a.x * b.x + a.y * b.y;
}
inline float Dot(Vec3 a, Vec3 b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
// Positive where b points to the left of a.
inline float Cross(Vec2 a, Vec2 b) {
    return a.x * b.y - a.y * b.x;
}
inline Vec3 Cross(Vec3 a, Vec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
template <class V>
float Length(V v) {
    return std::sqrt(Dot(v, v));
}
// What has no length stays as it is.
template <class V>
V Unit(V v) {
    const float length = Length(v);
    return length > 0 ? v * (1 / length) : v;
}
template <class V>
V Mix(V a, V b, float share) {
    return a + (b - a) * share;
}
inline Vec3 Lowest(Vec3 a, Vec3 b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
inline Vec3 Highest(Vec3 a, Vec3 b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}
// Some direction at a right angle to the given one.
inline Vec3 Across(Vec3 direction) {
    return Unit(Cross(std::abs(direction.z) < 0.9f ? UP : Vec3{0, 1, 0}, direction));
}

// Equal for points that are the same but for rounding.
using Spot = std::array<int32_t, 3>;
inline Spot SpotOf(Vec3 point) {
    const auto step = [](float value) { return static_cast<int32_t>(std::floor(value * 4096 + 0.37f)); };
    return {step(point.x), step(point.y), step(point.z)};
}

struct Box {
    Vec3 low{1e30f, 1e30f, 1e30f};
    Vec3 high{-1e30f, -1e30f, -1e30f};

    void Add(Vec3 point) {
        low = Lowest(low, point);
        high = Highest(high, point);
    }
    Vec3 Size() const { return high - low; }
};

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

    // The turn that comes nearest, as a quaternion: w, x, y, z. It keeps the direction of z.
    std::array<float, 4> Orientation() const;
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
