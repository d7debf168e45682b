/*
 * Checks the geometry functions with small figures whose results can be worked out by hand: hits
 * on polygons, boxes and round bodies, planes, triangles, point sets, splines and linear systems.
 * The tests share nothing but the Square and the helper ExpectNear, which allows for rounding.
 * Where touching or parallel shapes need a decision, the expected value records which way it goes.
 */
#include "core/math/Geometry.h"
#include "core/base/List.h"
#include "core/math/Plane.h"
#include "core/math/Splines.h"
#include "tests/core/math/Near.h"

#include <array>
#include <cmath>
#include <gtest/gtest.h>

// Counterclockwise when seen from above, so the front faces up along z.
constexpr Vector Square[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};

TEST(HitTests, PolygonIsHitFromItsFrontOnly) {
    struct Case {
        Vector start, end;
        bool hits;
    };
    // From above, from below, ending before the plane, and passing beside the square.
    for (const auto& [start, end, hits] :
         {Case{{0.5f, 0.25f, 1}, {0.5f, 0.25f, -1}, true}, Case{{0.5f, 0.25f, -1}, {0.5f, 0.25f, 1}, false},
          Case{{0.5f, 0.25f, 2}, {0.5f, 0.25f, 1}, false},
          Case{{1.5f, 0.25f, 1}, {1.5f, 0.25f, -1}, false}}) {
        // The end of the segment and the hit point are the same variable, so polyhit must be done
        // with the end before it writes the hit.
        Vector hit = end, normal{}; // callers shorten their segment with each hit
        EXPECT_EQ(polyhit(Square, 4, start, hit, &hit, &normal), hits);
        // This form is given the plane, here z = 0, and must work without a place for the hit
        // point.
        EXPECT_EQ(polyhit(Square, 4, zaxis, 0, start, end, nullptr), hits);
        if (hits) {
            ExpectNear(hit, {0.5f, 0.25f, 0});
            ExpectNear(normal, zaxis);
        }
    }
}

TEST(HitTests, BoxNamesTheFaceEntered) {
    struct Case {
        Vector start, end;
        int face;
        Vector hit;
    };
    // Faces count from 1, and 0 is a miss; -1 means that the start is already inside. In the third
    // case the segment passes x = 0 at height 1.25, still above the box, and enters through the
    // top after a third of its way, at x = -1 + 4 / 3. The last one is at y = 2.17 when it reaches
    // x = 0, so it misses.
    for (const auto& [start, end, face, hit] :
         {Case{{-5, 0.5f, 0.5f}, {5, 0.5f, 0.5f}, 1, {0, 0.5f, 0.5f}},
          Case{{0.5f, 3, 0.5f}, {0.5f, -3, 0.5f}, 4, {0.5f, 1, 0.5f}},
          Case{{-1, 0.5f, 2}, {3, 0.5f, -1}, 6, {1 / 3.0f, 0.5f, 1}},
          Case{{0.5f, 0.5f, 0.5f}, {9, 9, 9}, -1, {}}, Case{{-5, 0, 0}, {-1, 1, 1}, 0, {}},
          Case{{-1, 0.5f, 0.5f}, {0.5f, 3, 0.5f}, 0, {}}}) {
        Vector at{};
        EXPECT_EQ(BoxIntersect(start, end, {0, 0, 0}, {1, 1, 1}, &at), face);
        ExpectNear(at, hit);
    }
}

TEST(HitTests, SegmentsMeetBeyondAnEndOnlyWhereAllowed) {
    Vector at{};
    // The segments cross at different heights, and the result has the height of the second one.
    EXPECT_TRUE(
        IntersectLineSegments2d({0, 0, 0}, {2, 2, 0}, {0, 2, 1}, {2, 0, 1}, at, false, false, false, false));
    ExpectNear(at, {1, 1, 1});
    // Parallel lines don't meet, whatever the flags allow or forbid.
    EXPECT_FALSE(
        IntersectLineSegments2d({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, at, true, true, true, true));
    // The lines meet at (3, 3), beyond the second end of the first segment but within the second
    // segment. Only the second flag is false here, and the next call has only that one true: it
    // decides about this end.
    EXPECT_FALSE(
        IntersectLineSegments2d({0, 0, 0}, {1, 1, 0}, {3, 0, 0}, {3, 4, 0}, at, true, false, true, true));
    EXPECT_TRUE(
        IntersectLineSegments2d({0, 0, 0}, {1, 1, 0}, {3, 0, 0}, {3, 4, 0}, at, false, true, false, false));
    ExpectNear(at, {3, 3, 0});
}

TEST(HitTests, RoundBodies) {
    // The sphere's centre is 2 from the capsule's end, exactly the sum of the radii.
    EXPECT_TRUE(CapsuleSphereIntersect({}, {10, 0, 0}, xaxis, 1, {12, 0, 0}, 1)); // touching counts
    EXPECT_FALSE(CapsuleSphereIntersect({}, {10, 0, 0}, xaxis, 1, {12.1f, 0, 0}, 1));
    EXPECT_FALSE(SphereIntersect({-5, 1, 0}, {5, 1, 0}, {}, 1)); // touching doesn't
    EXPECT_TRUE(SphereIntersect({-5, 0.9f, 0}, {5, 0.9f, 0}, {}, 1));
    // The capsule stands one radius beside the box, and touching isn't enough. In the next line it
    // leans towards the box and cuts into it.
    EXPECT_FALSE(CapsuleAABBIntersect({-2, 0, 0}, {-2, 0, 5}, 1, {-1, -1, -1}, {1, 1, 1}));
    EXPECT_TRUE(CapsuleAABBIntersect({-2, 0, 0}, {-1, 0, 5}, 1, {-1, -1, -1}, {1, 1, 1}));
}

TEST(Planes, KeepTheirPointsInTheFrameOfABody) {
    const Quaternion orientation(Vector{1, 2, 3}, 0.7f);
    const Vector position{4, 5, 6}, local{0.5f, -2, 1};
    Plane plane{normalize(Vector{3, 1, 2}), -7};
    // The distance of the point from the plane, measured in the world. After Transform the plane
    // is in the frame of the body, so the local point must give the same distance.
    const float height = dot(plane.normal, orientation * local + position) + plane.d;
    plane.Transform(position, orientation);
    EXPECT_NEAR(dot(plane.normal, local) + plane.d, height, 1e-4);
    // A point p is on the plane when dot(normal, p) + d is 0, so a d of -2 puts it at z = 2.
    ExpectNear(planelineintersection(zaxis, -2, {}, zaxis), {0, 0, 2});
}

TEST(Boxes, BoundsFollowARotation) {
    Vector min, max;
    // A quarter turn takes (x, y) to (-y, x): y from 0 to 1 becomes x from -1 to 0, and x from 0
    // to 2 becomes y.
    GetRotatedAABB(Quaternion(zaxis, HalfTurn / 2).getmatrix(), {0, 0, 0}, {2, 1, 1}, min, max);
    ExpectNear(min, {-1, 0, 0});
    ExpectNear(max, {0, 2, 1});

    // A box that has no points yet, ready to grow with the first one.
    GetRotatedAABB(Matrix(), {9, 9, 9}, {-9, -9, -9}, min, max);
    // Minimum and maximum must stay swapped. Sorting them would make a real box from -9 to 9 that
    // swallows the first points.
    EXPECT_EQ(min, (Vector{9, 9, 9}));
    EXPECT_EQ(max, (Vector{-9, -9, -9}));
}

TEST(Triangles, ClampedCoordinatesStayInside) {
    const Vector triangle[] = {{0, 0, 0}, {4, 0, 0}, {0, 4, 0}};
    // The height of 7 plays no part, since the triangle is seen along z. The point is the second
    // corner, so that has the whole weight.
    ExpectNear(GetBarycentrics({4, 0, 7}, triangle, zaxis, false), {0, 1, 0});
    // 6 / 4 and -1 / 4 are the weights of the second and third corner, and the first gets what is
    // missing to 1. Without clamping they may be negative.
    ExpectNear(GetBarycentrics({6, -1, 0}, triangle, zaxis, false), {-0.25f, 1.5f, -0.25f});
    // The square of 1e30 is too large for a float, so this also tries steps that overflow on the
    // way.
    for (const float far : {-1.0f, 3.0f, 1e9f, -1e30f}) {
        const Vector inside = GetBarycentrics({far, -far, 0}, triangle, zaxis, true);
        EXPECT_TRUE(inside.x >= 0 && inside.y >= 0 && inside.z >= 0);
    }
    // A point without a usable place gets equal weights, the middle of the triangle.
    for (const float nowhere : {NAN, INFINITY})
        ExpectNear(GetBarycentrics({nowhere, 1, 0}, triangle, zaxis, true), Vector{1, 1, 1} / 3);

    // A point inside stays where it is. One outside goes to the nearest edge or corner, and both
    // keep their height.
    ExpectNear(PutPointInsideTriangle({1, 1, 5}, triangle, zaxis), {1, 1, 5});
    ExpectNear(PutPointInsideTriangle({1, -2, 5}, triangle, zaxis), {1, 0, 5});
    ExpectNear(PutPointInsideTriangle({9, -2, 0}, triangle, zaxis), {4, 0, 0});
}

TEST(Points, ChainsOfCloseOnesBecomeOne) {
    List<Vector> points, unique;
    for (const float x : {0.0f, 0.05f, 5.0f, 0.1f})
        points.Add({x, 0, 0});
    List<int> map;
    // 0 and 0.1 are farther apart than 0.06, but 0.05 is close to both and joins them. The group
    // is replaced by its mean, and the map gives the new index of each old point.
    RemoveDuplicatePoints(points, 0.06f, unique, map);
    ASSERT_EQ(unique.count, 2);
    ExpectNear(unique[0], {0.05f, 0, 0});
    ExpectNear(unique[1], {5, 0, 0});
    EXPECT_EQ(std::vector(map.begin(), map.end()), (std::vector{0, 0, 1, 0}));
}

TEST(Splines, PiecesAreInAbsoluteTime) {
    const float times[] = {0, 1, 2}, values[] = {0, 1, 0};
    List<float> c[4];
    BuildCubicSpline(3, values, times, false, 1, false, -1, c[0], c[1], c[2], c[3]);
    // The polynomials take t itself, not the time since their piece began: the second gives -2 + 7
    // - 5 + 1 = 1 at t = 1 and -2 + 14 - 20 + 8 = 0 at t = 2. The slopes at the two ends are the
    // given 1 and -1.
    const float expected[2][4] = {{0, 1, 1, -1}, {-2, 7, -5, 1}};
    for (int piece = 0; piece < 2; piece++) {
        for (int power = 0; power < 4; power++)
            EXPECT_NEAR(c[power][piece], expected[piece][power], 1e-5);
    }
}

TEST(Splines, GoThroughEveryPoint) {
    const float times[] = {1, 2, 4, 5};
    const Vector points[] = {{0, 1, 2}, {3, 1, 0}, {-1, 4, 0}, {2, 2, 2}};
    List<Vector> a, b, c, d;
    BuildCubicSpline(4, points, times, true, {}, false, {1, 0, 0}, a, b, c, d);
    for (int i = 0; i < 3; i++) {
        // Each piece is tried at both of its ends, so neighbours have to meet at the point they
        // share. The times are unevenly spaced on purpose of the same check.
        for (const int end : {i, i + 1}) {
            const float t = times[end];
            ExpectNear(a[i] + b[i] * t + c[i] * (t * t) + d[i] * (t * t * t), points[end]);
        }
    }
}

TEST(LinearSystems, TellSolutionsAndFreedom) {
    struct Case {
        std::array<float, 4> matrix;
        std::array<float, 2> rightSide;
        bool consistent;
        std::array<float, 2> solution;
        std::vector<std::array<float, 2>> nullSpace;
    };
    // In the first system y is free, so the null space has one vector. The second adds 0 = 1,
    // which can't hold, but x = 2 is still reported. The third has the single solution 1, 2.
    for (const Case& c : {Case{{2, 0, 0, 0}, {4, 0}, true, {2, 0}, {{0, 1}}},
                          Case{{2, 0, 0, 0}, {4, 1}, false, {2, 0}, {{0, 1}}},
                          Case{{1, 2, 3, 4}, {5, 11}, true, {1, 2}, {}}}) {
        // Starts with the wrong answer, so the test fails if the function doesn't set it.
        bool consistent = !c.consistent;
        std::array<float, 2> solution;
        List<float*> nullSpace;
        GaussianElimination(&consistent, solution.data(), nullSpace, c.matrix.data(), c.rightSide.data(), 2,
                            2);
        EXPECT_EQ(consistent, c.consistent);
        for (int i = 0; i < 2; i++)
            EXPECT_NEAR(solution[i], c.solution[i], 1e-5);
        ASSERT_EQ(nullSpace.count, static_cast<int>(c.nullSpace.size()));
        for (int free = 0; free < nullSpace.count; free++) {
            EXPECT_EQ((std::array{nullSpace[free][0], nullSpace[free][1]}), c.nullSpace[free]);
            // The vectors are allocated by the function and belong to the caller.
            delete[] nullSpace[free];
        }
    }
}
