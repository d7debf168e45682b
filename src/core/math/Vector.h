#pragma once

// Points and directions. z is up, x and y span the ground. A heading (yaw) of 0 faces +y and a positive one
// turns toward -x, counter-clockwise seen from above; pitch raises a direction toward +z.
//
// Normalizing a vector shorter than 1e-9 gives (1, 0, 0). The "fast" functions give the same values as their
// twins.

#include "core/math/Scalars.h"

template <class T>
class List;

struct Vector {
    float x, y, z;

    void Normalize();
    void FastNormalize();

    constexpr Vector& operator+=(const Vector& v) { return *this = {x + v.x, y + v.y, z + v.z}; }
    constexpr Vector& operator-=(const Vector& v) { return *this = {x - v.x, y - v.y, z - v.z}; }
    constexpr Vector& operator*=(float s) { return *this = {x * s, y * s, z * s}; }

    // Dividing by 0 changes nothing.
    constexpr Vector& operator/=(float s) { return s == 0 ? *this : *this *= 1 / s; }

    friend constexpr bool operator==(const Vector&, const Vector&) = default;
};

constexpr Vector operator-(const Vector& v) {
    return {-v.x, -v.y, -v.z};
}
constexpr Vector operator+(Vector a, const Vector& b) {
    return a += b;
}
constexpr Vector operator-(Vector a, const Vector& b) {
    return a -= b;
}
constexpr Vector operator*(Vector v, float s) {
    return v *= s;
}
constexpr Vector operator*(float s, Vector v) {
    return v *= s;
}
constexpr Vector operator/(Vector v, float s) {
    return v /= s;
}

inline constexpr Vector xaxis{1, 0, 0};
inline constexpr Vector yaxis{0, 1, 0};
inline constexpr Vector zaxis{0, 0, 1};

constexpr bool equal(const Vector& a, const Vector& b) {
    return a == b;
}
inline bool IsNan(const Vector& v) {
    return IsNan(v.x) || IsNan(v.y) || IsNan(v.z);
}

constexpr float dot(const Vector& a, const Vector& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr float cross_z(const Vector& a, const Vector& b) {
    return a.x * b.y - a.y * b.x;
}
constexpr Vector cross(const Vector& a, const Vector& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, cross_z(a, b)};
}
constexpr Vector cmul(const Vector& a, const Vector& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}

constexpr float magnitudesqr(const Vector& v) {
    return dot(v, v);
}
inline float magnitude(const Vector& v) {
    return std::sqrt(magnitudesqr(v));
}
inline float fastmag(const Vector& v) {
    return magnitude(v);
}
Vector normalize(const Vector& v);
inline Vector fastnormalize(const Vector& v) {
    return normalize(v);
}

// Component by component. A list must not be empty.
Vector VectorMin(const Vector& a, const Vector& b);
Vector VectorMax(const Vector& a, const Vector& b);
Vector VectorMin(const List<Vector>& points);
Vector VectorMax(const List<Vector>& points);

// A unit vector perpendicular to this one.
Vector Orth(const Vector& v);

// The unit normal of a triangle, seen counter-clockwise from its tip. (1, 0, 0) without an area.
Vector NormalOf(const Vector& a, const Vector& b, const Vector& c);

// The four floats (x, y, z, w), valid until the next call.
float* Homogenize(const Vector& v, float w);

// Heading and elevation of a direction, in degrees.
float Yaw(const Vector& direction);
float Pitch(const Vector& direction);

// The angle between two directions in radians. When one of them isn't longer than the limit the angle is 0
// and `degenerate`, which may be null, is set.
float radiandifference(const Vector& a, const Vector& b, bool* degenerate, float minimumLength);
float radiandifference_fast(const Vector& a, const Vector& b);

// The vector turned about the axis by the angle in radians.
Vector RobustRotation(const Vector& v, Vector axis, float angle);
