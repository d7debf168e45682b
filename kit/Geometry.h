#pragma once

// The little geometry that the kit needs to shape models. z is up, and a figure faces +y.

#include <algorithm>
#include <cmath>

namespace kit {

struct Vec2 {
    float u = 0, v = 0;
};

struct Vec3 {
    float x = 0, y = 0, z = 0;

    float operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    friend auto operator<=>(const Vec3&, const Vec3&) = default;
};

inline Vec3 operator+(Vec3 a, Vec3 b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
inline Vec3 operator-(Vec3 a, Vec3 b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline Vec3 operator-(Vec3 a) {
    return {-a.x, -a.y, -a.z};
}
inline Vec3 operator*(Vec3 a, float s) {
    return {a.x * s, a.y * s, a.z * s};
}
inline Vec3& operator+=(Vec3& a, Vec3 b) {
    return a = a + b;
}
inline float Dot(Vec3 a, Vec3 b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vec3 Cross(Vec3 a, Vec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Length(Vec3 a) {
    return std::sqrt(Dot(a, a));
}

// A vector without a length becomes (1, 0, 0).
inline Vec3 Normalized(Vec3 a) {
    const float length = Length(a);
    return length > 0 ? a * (1 / length) : Vec3{1, 0, 0};
}

inline constexpr float RadiansPerDegree = 0.017453292f;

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
    void Add(Vec3 p) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }

    Vec3 min{INFINITY, INFINITY, INFINITY};
    Vec3 max{-INFINITY, -INFINITY, -INFINITY};
};

} // namespace kit
