#pragma once

// The little geometry that the kit needs to shape models. z is up, a figure faces +y, lengths are
// metres and angles are degrees.

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kit {

// Also a place in a texture.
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

constexpr Vec3 Up{0, 0, 1};

constexpr float RadiansPerDegree = std::numbers::pi_v<float> / 180;

inline float Radians(float degrees) {
    return degrees * RadiansPerDegree;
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
// For where a direction is needed: what has no length becomes (1, 0, 0).
inline Vec3 Normalized(Vec3 v) {
    return Length(v) > 0 ? Unit(v) : Vec3{1, 0, 0};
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
    return Unit(Cross(std::abs(direction.z) < 0.9f ? Up : Vec3{0, 1, 0}, direction));
}

// A rotation. In a product the second factor acts first.
struct Quat {
    float w = 1, x = 0, y = 0, z = 0;
};

// Counter-clockwise, seen from the tip of the axis.
inline Quat Turn(Vec3 axis, float degrees) {
    const float half = degrees * RadiansPerDegree / 2;
    const Vec3 v = Normalized(axis) * std::sin(half);
    return {std::cos(half), v.x, v.y, v.z};
}

inline Quat Inverse(Quat q) {
    return {q.w, -q.x, -q.y, -q.z};
}

inline Quat operator*(Quat a, Quat b) {
    return {a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z, a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y,
            a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x, a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w};
}

inline Vec3 operator*(Quat q, Vec3 v) {
    const Vec3 axis{q.x, q.y, q.z};
    return v + Cross(axis, Cross(axis, v) + v * q.w) * 2;
}

// Turns a point, then moves it.
struct Placement {
    Vec3 position{};
    Quat orientation{};
};

inline Vec3 operator*(const Placement& p, Vec3 point) {
    return p.position + p.orientation * point;
}
inline Placement operator*(const Placement& outer, const Placement& inner) {
    return {outer * inner.position, outer.orientation * inner.orientation};
}
inline Placement Inverse(const Placement& p) {
    return {-(Inverse(p.orientation) * p.position), Inverse(p.orientation)};
}

// A box along the axes, which holds nothing at first.
struct Bounds {
    bool Empty() const { return min.x > max.x; }
    Vec3 Size() const { return max - min; }
    void Add(Vec3 point) {
        min = Lowest(min, point);
        max = Highest(max, point);
    }

    Vec3 min{INFINITY, INFINITY, INFINITY};
    Vec3 max{-INFINITY, -INFINITY, -INFINITY};
};

} // namespace kit
