/*
 * Tests segments against convex polygons and places points relative to triangles. Both hit tests
 * reduce their polygon to a plane, measure the heights of the segment's ends over it and leave the
 * rest to FindCrossing, writing their results only on a hit. The triangle functions look along a
 * given normal, so a point's height over the triangle doesn't affect whether it counts as inside.
 */
#include "core/math/Geometry.h"

#include "core/base/List.h"
#include "core/math/Splines.h"

#include <algorithm>
#include <array>

// Polygons and triangles.

namespace {

// Where a segment crosses a convex polygon from its front to its back. The heights are those of the segment's
// ends over the polygon's plane.
bool FindCrossing(const Vector* polygon, int count, const Vector& normal, float tolerance, const Vector& p0,
                  const Vector& p1, float height0, float height1, Vector& crossing) {
    constexpr float ShortestEdgeSquare = 1e-6f;
    if (height0 == height1 || height0 < 0 || height1 > 0)
        return false;
    // The heights have different signs or one is 0, so s lies between 0 and 1. Heights of 3 and -1
    // give 3 / 4, three quarters of the way to p1.
    const float s = height0 / (height0 - height1);
    crossing = p0 * (1 - s) + p1 * s;

    int degenerateEdges = 0;
    for (int i = 0; i < count; i++) {
        const Vector edge = polygon[(i + 1) % count] - polygon[i];
        // Each edge must have the crossing on its left or within the tolerance. The negated
        // comparison also turns away NaN, which `< -tolerance` would let through.
        if (!(dot(cross(edge, crossing - polygon[i]), normal) >= -tolerance))
            return false;
        degenerateEdges += magnitudesqr(edge) < ShortestEdgeSquare;
    }
    // An edge without length passes the side test everywhere, so at least three edges must be
    // longer than 0.001. A quadrilateral may have one short edge, a triangle none.
    return degenerateEdges < count - 2;
}

constexpr Vector Middle{0.33333334f, 0.33333334f, 0.33333334f};

// Raises the smallest coordinate to 0, and takes the difference from the positive ones in equal parts.
void MakePositive(std::array<float, 3>& coordinates) {
    for (int pass = 0; pass < 3; pass++) { // each one settles a coordinate
        float& smallest = *std::min_element(coordinates.begin(), coordinates.end());
        if (smallest >= 0)
            return;
        const auto positive =
            std::count_if(coordinates.begin(), coordinates.end(), [](float c) { return c > 0; });
        // The sum stays the same, and no positive coordinate drops below 0. {-0.5, 1.4, 0.1} wants
        // 0.25 from each but takes only 0.1, giving {-0.3, 1.3, 0}; the next pass gives {0, 1, 0}.
        // At least one coordinate must be positive, which a sum of 1 ensures.
        float share = -smallest / static_cast<float>(positive);
        for (const float coordinate : coordinates) {
            if (coordinate > 0)
                share = std::min(share, coordinate);
        }
        for (float& coordinate : coordinates) {
            if (coordinate > 0)
                coordinate -= share;
        }
        smallest += share * static_cast<float>(positive);
    }
    for (float& coordinate : coordinates) // what rounding left over
        coordinate = std::max(coordinate, 0.0f);
}

} // namespace

bool polyhit(const Vector* polygon, int count, const Vector& normal, const float& d, const Vector& p0,
             const Vector& p1, Vector* hit) {
    constexpr float Tolerance = 1e-5f;
    Vector crossing;
    if (!FindCrossing(polygon, count, normal, Tolerance, p0, p1, dot(normal, p0) + d, dot(normal, p1) + d,
                      crossing))
        return false;
    if (hit)
        *hit = crossing;
    return true;
}

bool polyhit(const Vector* polygon, int count, const Vector& p0, const Vector& p1, Vector* hit,
             Vector* normal) {
    constexpr double ShortestNormal = 1e-8;
    Vector n{};
    // Corners in a line add nothing to the sum, so they can't spoil the normal. With fewer than
    // three corners it stays 0, and the test fails before it reads a corner.
    for (int k = 0; k + 2 < count; k++)
        n += cross(polygon[k + 1] - polygon[k], polygon[k + 2] - polygon[k]);
    if (magnitude(n) < ShortestNormal)
        return false;
    n.Normalize();

    const float d = -dot(n, polygon[0]);
    Vector crossing;
    if (!FindCrossing(polygon, count, n, 0, p0, p1, dot(n, p0) + d, dot(n, p1) + d, crossing))
        return false;
    if (normal)
        *normal = n;
    if (hit)
        *hit = crossing;
    return true;
}

int IsCounterClockwise(const Vector& a, const Vector& b, const Vector& c, const Vector& up) {
    const float area = dot(cross(b - a, c - a), up);
    return area > 0 ? 1 : area < 0 ? -1 : 0;
}

Vector GetBarycentrics(const Vector& p, const Vector* triangle, const Vector& normal, bool clamp) {
    const Vector side = Orth(normal);
    const Vector otherSide = cross(normal, side);
    const Vector edge1 = triangle[1] - triangle[0];
    const Vector edge2 = triangle[2] - triangle[0];
    const Vector offset = p - triangle[0];
    // The unknowns are the weights of the corners. Two rows match the offset from the first
    // corner, whose own column is therefore 0, and the last makes the weights add up to 1. A point
    // on the first corner gives {1, 0, 0}.
    const float system[3][3] = {{0, dot(side, edge1), dot(side, edge2)},
                                {0, dot(otherSide, edge1), dot(otherSide, edge2)},
                                {1, 1, 1}};
    const float rightSide[] = {dot(side, offset), dot(otherSide, offset), 1};

    bool consistent = false;
    std::array<float, 3> coordinates{};
    List<float*> nullSpace;
    GaussianElimination(&consistent, coordinates.data(), nullSpace, system[0], rightSide, 3, 3);
    for (const float* vector : nullSpace)
        delete[] vector;

    const bool finite = std::all_of(coordinates.begin(), coordinates.end(),
                                    [](float coordinate) { return std::isfinite(coordinate); });
    if (!consistent || !finite)
        return Middle;
    if (clamp)
        MakePositive(coordinates);
    return {coordinates[0], coordinates[1], coordinates[2]};
}

Vector PutPointInsideTriangle(const Vector& p, const Vector* triangle, const Vector& normal) {
    std::array<float, 3> sides;
    for (int k = 0; k < 3; k++)
        sides[k] = dot(cross(triangle[(k + 1) % 3] - triangle[k], p - triangle[k]), normal);
    const auto worst = std::min_element(sides.begin(), sides.end()) - sides.begin();
    if (sides[worst] >= 0)
        return p;

    const Vector& start = triangle[worst];
    const Vector& end = triangle[(worst + 1) % 3];
    const Vector edge = end - start;
    const float length = magnitudesqr(edge);
    const float along = dot(p - start, edge);
    if (along <= 0 || along >= length)
        return along <= 0 ? start : end;
    // Only the part across the edge is removed, so the height over the triangle stays. The vector
    // enters twice, which cancels its sign; dividing by the squared edge length needs a unit
    // normal at right angles to the edge. For an edge from (0, 0, 0) to (2, 0, 0) and the normal
    // +z, (1, -3, 5) becomes (1, 0, 5).
    const Vector outward = cross(normal, edge);
    return p - outward * (dot(p - start, outward) / length);
}
