#pragma once

// Points, circles and triangles seen from above.

#include "game/world/ground/TriangleIndex.h"

#include <optional>

constexpr Vector Flat(const Vector& v) {
    return {v.x, v.y, 0};
}

// Zero for a vector that points straight up or down.
inline Vector FlatDirection(const Vector& v) {
    return Flat(v) / magnitude(Flat(v));
}

inline float FlatDistance(const Vector& a, const Vector& b) {
    return magnitude(Flat(a - b));
}

// The distance from a point to the segment between a and b.
float FlatDistance(const Vector& point, const Vector& a, const Vector& b);

// The triangle's height at the point. Nothing beside the triangle, and nothing for an upright one. A point on
// an edge belongs to the triangles on both sides.
std::optional<float> HeightInTriangle(const TriangleCorners& corners, const Vector& point);

// A circle that moves from `start` along a unit `direction`.
struct MovingCircle {
    struct Contact {
        float distance; // how far the centre has moved
        Vector normal;  // from the point that is touched toward the centre
    };

    // The first contact with the side of an edge, or with a point. Nothing when the circle never touches it
    // or already overlaps it.
    std::optional<Contact> TouchEdge(const Vector& a, const Vector& b) const;
    std::optional<Contact> TouchPoint(const Vector& point) const;

    Vector start, direction;
    float radius;
};
