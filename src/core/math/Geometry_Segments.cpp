/*
 * Finds nearest points on lines and tests segments and capsules against simple bodies. The sphere
 * test measures from the nearest point of the segment, and the capsule against a box becomes one
 * against a sphere. The flat intersection solves for a fraction along each segment and checks both
 * before it writes the point. Box code treats the three axes alike by reading coordinates through
 * At.
 */
#include "core/math/Geometry.h"

#include <algorithm>
#include <array>

// Projections onto lines, and segments against boxes, spheres and one another.

namespace {

constexpr double SmallestDeterminant = 1e-12;

float At(const Vector& v, int axis) {
    return axis == 0 ? v.x : axis == 1 ? v.y : v.z;
}

bool IsWithin(float value, float min, float max) {
    return value >= min && value <= max;
}

// Adds the largest terms first, which keeps the rounding error smallest.
float IntersectLineSegments2d_NumericAdd(std::array<double, 4> terms) {
    std::stable_sort(terms.begin(), terms.end(),
                     [](double a, double b) { return std::abs(a) > std::abs(b); });
    return static_cast<float>(terms[0] + terms[1] + terms[2] + terms[3]);
}

// How far along a segment that starts at p the other line, from q in its direction, crosses it.
float CrossingNumerator(const Vector& q, const Vector& p, const Vector& direction) {
    // The product of two floats is exact in a double, so rounding enters only when the four terms
    // are added.
    return IntersectLineSegments2d_NumericAdd({double{q.x} * direction.y, -double{q.y} * direction.x,
                                               -double{p.x} * direction.y, double{p.y} * direction.x});
}

bool IsOnSegment(float t, bool extendStart, bool extendEnd) {
    // A crossing may lie a trace before the start, but not beyond the end.
    return (extendStart || t >= -SmallestDeterminant) && (extendEnd || t <= 1);
}

// The maximum of a rotated box along each axis. With the corners swapped it gives the minimum.
Vector FarthestReach(const Matrix& rotation, const Vector& min, const Vector& max) {
    float reach[3] = {};
    // Entry i belongs to box axis i / 3 and result axis i % 3. Each term takes the corner that
    // makes it largest, so eight corners needn't be turned. A quarter turn about z takes a box
    // from (0, 0, 0) to (2, 1, 1) to x from -1 to 0 and y from 0 to 2.
    for (int i = 0; i < 9; i++)
        reach[i % 3] += rotation.m[i] * At(rotation.m[i] >= 0 ? max : min, i / 3);
    return {reach[0], reach[1], reach[2]};
}

} // namespace

Vector lineproject(const Vector& a, const Vector& b, const Vector& p) {
    const Vector line = b - a;
    const float length = magnitudesqr(line);
    return length == 0 ? a : a + line * (dot(line, p - a) / length);
}

Vector segmentproject(const Vector& a, const Vector& b, const Vector& p) {
    const Vector line = b - a;
    const float length = magnitudesqr(line);
    return length == 0 ? a : a + line * std::clamp(dot(line, p - a) / length, 0.0f, 1.0f);
}

int BoxIntersect(const Vector& p0, const Vector& p1, const Vector& min, const Vector& max, Vector* hit) {
    std::array<int, 3> side; // of p0 on each axis: -1 below the box, 1 above it
    for (int axis = 0; axis < 3; axis++) {
        const auto sideOf = [&](const Vector& p) {
            return At(p, axis) < At(min, axis) ? -1 : At(p, axis) > At(max, axis) ? 1 : 0;
        };
        side[axis] = sideOf(p0);
        // With both ends beyond the same face, the segment can't reach the box. Past this test,
        // the ends differ on every axis where p0 is outside, so the division below can't be by 0.
        if (side[axis] && side[axis] == sideOf(p1))
            return 0;
    }
    if (side == std::array{0, 0, 0})
        return -1;

    // Only a face that p0 lies beyond can be the entry. At an edge shared by two such faces, the
    // lower axis wins.
    for (int axis = 0; axis < 3; axis++) {
        if (!side[axis])
            continue;
        const float face = At(side[axis] < 0 ? min : max, axis);
        const Vector point = p0 + (p1 - p0) * ((face - At(p0, axis)) / (At(p1, axis) - At(p0, axis)));
        const auto isInside = [&](int other) {
            // The face's own axis isn't checked, since rounding could put the point just outside
            // it. For the same reason the hit gets the exact value of the face.
            return other == axis || IsWithin(At(point, other), At(min, other), At(max, other));
        };
        if (!isInside(0) || !isInside(1) || !isInside(2))
            continue;
        if (hit)
            *hit = {axis == 0 ? face : point.x, axis == 1 ? face : point.y, axis == 2 ? face : point.z};
        // Entering from above on y gives 2 * 1 + 2 = 4.
        return 2 * axis + (side[axis] < 0 ? 1 : 2);
    }
    return 0;
}

int BoxIntersect(const Vector& p0, const Vector& p1, const Vector& min, const Vector& max) {
    return BoxIntersect(p0, p1, min, max, nullptr);
}

bool CapsuleAABBIntersect(const Vector& p0, const Vector& p1, float radius, const Vector& min,
                          const Vector& max) {
    for (int axis = 0; axis < 3; axis++) {
        const float low = std::min(At(p0, axis), At(p1, axis));
        const float high = std::max(At(p0, axis), At(p1, axis));
        // A gap of a full radius on one axis is enough for a miss, so touching doesn't count here.
        if (At(min, axis) - high >= radius || low - At(max, axis) >= radius)
            return false;
    }
    return true;
}

bool CapsuleSphereIntersect(const Vector& p0, const Vector& p1, const Vector& direction, float radius,
                            const Vector& centre, float sphereRadius) {
    // This is a distance only because the direction is a unit vector. It may lie beyond either
    // end, and the nearest point then becomes that end.
    const float along = dot(centre - p0, direction);
    const Vector offset = direction * along;
    Vector nearest = p0 + offset;
    if (along < 0)
        nearest = p0;
    else if (magnitudesqr(offset) > magnitudesqr(p1 - p0))
        nearest = p1;
    const float reach = radius + sphereRadius;
    return magnitudesqr(centre - nearest) <= reach * reach;
}

bool CapsuleBoxIntersect(const Vector& p0, const Vector& p1, const Vector& direction, float radius,
                         const Vector& min, const Vector& max) {
    // The sphere through the box's corners stands in for the box. One with sides of 2 gets a
    // radius of about 1.73, so a capsule near the middle of a face can hit without reaching it.
    return CapsuleSphereIntersect(p0, p1, direction, radius, (min + max) * 0.5f, magnitude(max - min) * 0.5f);
}

bool SphereIntersect(const Vector& p0, const Vector& p1, const Vector& centre, float radius) {
    constexpr double ShortestSquare = 1e-9;
    if (magnitudesqr(p1 - p0) < ShortestSquare)
        return false;
    return magnitude(centre - segmentproject(p0, p1, centre)) < radius;
}

bool IntersectLineSegments2d(const Vector& a0, const Vector& a1, const Vector& b0, const Vector& b1,
                             Vector& out, bool extendA0, bool extendA1, bool extendB0, bool extendB1) {
    const Vector a = a1 - a0;
    const Vector b = b1 - b0;
    const float determinant = cross_z(a, b);
    if (std::abs(determinant) < SmallestDeterminant)
        return false;
    if (!IsOnSegment(CrossingNumerator(b0, a0, b) / determinant, extendA0, extendA1))
        return false;
    // Swapping the segments turns the sign of the determinant. For a from (0, 0) to (4, 0) and b
    // from (1, -1) to (1, 3), the numerator is -4 and the determinant 16, so alongB is 0.25 and
    // the point (1, 0).
    const float alongB = CrossingNumerator(a0, b0, a) / -determinant;
    if (!IsOnSegment(alongB, extendB0, extendB1))
        return false;
    out = b0 + b * alongB;
    return true;
}

void GetRotatedAABB(const Matrix& rotation, const Vector& min, const Vector& max, Vector& outMin,
                    Vector& outMax) {
    // Both results are complete before either output is written, so the outputs may be the same
    // objects as the inputs.
    const Vector low = FarthestReach(rotation, max, min);
    const Vector high = FarthestReach(rotation, min, max);
    outMin = low;
    outMax = high;
}
