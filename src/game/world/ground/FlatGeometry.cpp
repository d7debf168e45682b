/*
 * Measures in the ground plane: distances to edges, heights inside triangles, and where a moving
 * circle first touches an edge or a point. TouchEdge covers the side of an edge alone, so a caller
 * must test the end points as well.
 */
#include "game/world/ground/FlatGeometry.h"

#include "engine/objects/DistanceGeometry.h"

namespace {

// Edges count as this much wider and longer, so that nothing slips between two that meet.
constexpr float Overlap = 1e-4f;
// A triangle that covers less ground than this is upright.
constexpr float LeastDoubleArea = 1e-7f;

} // namespace

float FlatDistance(const Vector& point, const Vector& a, const Vector& b) {
    return std::sqrt(DistPointSeg(Flat(point), Flat(a), Flat(b), nullptr));
}

std::optional<float> HeightInTriangle(const TriangleCorners& corners, const Vector& point) {
    const float doubleArea = cross_z(corners[1] - corners[0], corners[2] - corners[0]);
    if (std::abs(doubleArea) < LeastDoubleArea)
        return std::nullopt;

    // A corner's weight is the area between the point and the opposite edge.
    float weights = 0, height = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector &a = corners[(i + 1) % corners.size()], &b = corners[(i + 2) % corners.size()];
        // The sign of the area makes inner weights positive for either winding. For corners
        // (0,0,0), (4,0,4), (0,4,0) and the point (1,1) the weights are 8, 4 and 4, so the height
        // is 4 * 4 / 16 = 1.
        const float weight = std::copysign(1.0f, doubleArea) * cross_z(b - a, point - a);
        if (weight >= 0) {
            weights += weight;
            height += weight * (corners[i].z - corners[0].z);
        } else if (!(FlatDistance(point, a, b) <= Overlap)) {
            return std::nullopt;
        }
    }
    return corners[0].z + (weights > 0 ? height / weights : 0);
}

std::optional<MovingCircle::Contact> MovingCircle::TouchEdge(const Vector& a, const Vector& b) const {
    const float length = magnitude(Flat(b - a));
    if (length < Overlap)
        return std::nullopt;
    const Vector along = Flat(b - a) / length, offset = Flat(start - a);
    const Vector left{-along.y, along.x, 0};
    // The normal faces the side where the circle starts, so an edge stops it from both sides.
    const Vector normal = dot(offset, left) >= 0 ? left : -left;

    // From 3 away with radius 1, closing in by 0.5 per unit moved, the circle touches after 2 /
    // 0.5 = 4.
    const float gap = dot(offset, normal) - radius, approach = -dot(direction, normal);
    if (gap < 0 || approach <= 0)
        return std::nullopt;
    const float distance = gap / approach;
    const float place = dot(offset + direction * distance, along);
    if (!(place >= -Overlap && place <= length + Overlap))
        return std::nullopt;
    return Contact{distance, normal};
}

std::optional<MovingCircle::Contact> MovingCircle::TouchPoint(const Vector& point) const {
    const Vector offset = Flat(point - start);
    const float aside = std::abs(cross_z(direction, offset));
    if (aside >= radius)
        return std::nullopt;
    // A point 3 ahead and 0.6 aside meets a circle of radius 1 after 3 - 0.8 = 2.2.
    const float distance = dot(offset, direction) - std::sqrt(radius * radius - aside * aside);
    if (!(distance >= 0))
        return std::nullopt;
    return Contact{distance, normalize(direction * distance - offset)};
}
