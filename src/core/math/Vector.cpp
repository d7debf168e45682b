/*
 * Does the vector work that needs roots, angles or comparisons, and gives a defined result where
 * the geometry has none. A missing direction becomes the x axis, a missing angle 0, and a rotation
 * without a usable axis returns its input. Apart from the buffer behind Homogenize, the functions
 * share no state.
 */
#include "core/math/Vector.h"

#include "core/base/List.h"

#include <algorithm>
#include <functional>

namespace {

constexpr double ShortestLength = 1e-9;

// The smaller component for std::less. A NaN in the first vector gives way to the second.
template <class Compare>
Vector Choose(const Vector& a, const Vector& b, Compare isBetter) {
    return {isBetter(a.x, b.x) ? a.x : b.x, isBetter(a.y, b.y) ? a.y : b.y, isBetter(a.z, b.z) ? a.z : b.z};
}

float AngleBetween(const Vector& a, const Vector& b, float lengths) {
    // Rounding can push the quotient just past 1 or -1, where acos would give NaN.
    return std::acos(std::clamp(dot(a, b) / lengths, -1.0f, 1.0f));
}

} // namespace

void Vector::Normalize() {
    const float length = magnitude(*this);
    *this = length < ShortestLength ? xaxis : Vector{x / length, y / length, z / length};
}

void Vector::FastNormalize() {
    *this = normalize(*this);
}

Vector normalize(const Vector& v) {
    const float length = magnitude(v);
    return length < ShortestLength ? xaxis : v * (1 / length);
}

Vector VectorMin(const Vector& a, const Vector& b) {
    return Choose(a, b, std::less<float>());
}

Vector VectorMax(const Vector& a, const Vector& b) {
    return Choose(a, b, std::greater<float>());
}

Vector VectorMin(const List<Vector>& points) {
    Vector least = points[0];
    for (const Vector& point : points)
        least = VectorMin(least, point);
    return least;
}

Vector VectorMax(const List<Vector>& points) {
    Vector largest = points[0];
    for (const Vector& point : points)
        largest = VectorMax(largest, point);
    return largest;
}

Vector Orth(const Vector& v) {
    // Crossing with the axis along which v is shorter avoids a parallel one. (3, 1, 0) takes the y
    // axis and gives (0, 0, 1).
    return normalize(cross(v, v.x * v.x <= v.y * v.y ? xaxis : yaxis));
}

Vector NormalOf(const Vector& a, const Vector& b, const Vector& c) {
    const Vector normal = cross(b - a, c - b);
    const float length = magnitude(normal);
    // The limit in normalize would be too coarse here: perpendicular edges of length 1e-5 have a
    // cross product only 1e-10 long.
    return length == 0 ? xaxis : normal * (1 / length);
}

float* Homogenize(const Vector& v, float w) {
    static float homogeneous[4];
    homogeneous[0] = v.x;
    homogeneous[1] = v.y;
    homogeneous[2] = v.z;
    homogeneous[3] = w;
    return homogeneous;
}

float Yaw(const Vector& direction) {
    return std::atan2(-direction.x, direction.y) * DegreesPerRadian;
}

float Pitch(const Vector& direction) {
    return std::atan2(direction.z, std::sqrt(direction.x * direction.x + direction.y * direction.y)) *
           DegreesPerRadian;
}

float radiandifference(const Vector& a, const Vector& b, bool* degenerate, float minimumLength) {
    const float lengthA = magnitude(a);
    const float lengthB = magnitude(b);
    // The negated comparisons make a NaN length count as too short.
    const bool tooShort = !(lengthA > minimumLength) || !(lengthB > minimumLength);
    if (degenerate)
        *degenerate = tooShort;
    return tooShort ? 0 : AngleBetween(a, b, lengthA * lengthB);
}

float radiandifference_fast(const Vector& a, const Vector& b) {
    return radiandifference(a, b, nullptr, 0);
}

Vector RobustRotation(const Vector& v, Vector axis, float angle) {
    constexpr double SmallestCross = 1e-6;
    // Normalize would turn a zero axis into the x axis. Left at zero, it makes side zero, and v
    // comes back unchanged.
    if (magnitude(axis) != 0)
        axis.Normalize();
    const Vector side = cross(axis, v);
    if (!(magnitude(side) > SmallestCross))
        return v;
    // The part along the axis stays; the rest turns in the plane of cross(side, axis) and side.
    // For (1, 0, 0) about z by 90 degrees, side is (0, 1, 0), which is also the result.
    return axis * dot(axis, v) + cross(side, axis) * std::cos(angle) + side * std::sin(angle);
}
