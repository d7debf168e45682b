/*
 * Tests collision volumes as a core, which is a point, a segment or a parallelogram, grown by a
 * radius. The fixture makes each volume through an object on an ObjectBench, so it is reached as a
 * part of a model. Points, spheres and segments are tried against one volume, then volumes against
 * each other, then one whose object moves. The last test needs no bench and compares the bare
 * distance functions with brute-force sampling.
 */
#include "ObjectBench.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/PartCollision.h"

#include <random>

namespace {

// Volumes of radius 0.5 and cloth radius 1 around the origin, the x axis from 0 to 2, and the square of 2
// × 2.
class Collisions : public testing::Test {
protected:
    // The name counts the points, so each shape has a model name of its own, such as volume3 for
    // the square. The UpdatePos here fixes the place from which a later move is measured.
    PartCollision* Make(std::vector<kit::Vec3> points, const Vector& position) {
        const std::string name = "volume" + std::to_string(points.size());
        Gob* object = bench.Make(OneNodeModel(name, kit::CollisionVolume{.points = points, .clothRadius = 1}),
                                 position);
        object->m_collisionParts[0]->UpdatePos();
        return object->m_collisionParts[0];
    }
    PartCollision* Sphere(const Vector& position = {}) { return Make({{}}, position); }
    PartCollision* Capsule(const Vector& position = {}) { return Make({{}, {2, 0, 0}}, position); }
    // Three corners describe the square; the fourth, (0, 2, 0), is implied, and one case below
    // lies on an edge that ends there.
    PartCollision* Lozenge(const Vector& position = {}) { return Make({{}, {2, 0, 0}, {2, 2, 0}}, position); }

    ObjectBench bench;
};

TEST_F(Collisions, APointIsPushedAwayFromTheNearestPointOfTheCore) {
    struct Case {
        PartCollision* volume;
        Vector onCore, normal;
    };
    const Case cases[] = {
        {Sphere(), {}, yaxis},
        {Capsule(), {1, 0, 0}, -zaxis},
        {Capsule(), {2, 0, 0}, normalize({1, 1, 0})},
        {Lozenge(), {1, 0.5f, 0}, zaxis},
        {Lozenge(), {1, 0.5f, 0}, -zaxis},
        {Lozenge(), {1, 2, 0}, normalize({0, 1, 1})},
        {Lozenge(), {}, normalize({-1, -1, 0})},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        // 0.75 lies between the radius 0.5 and the cloth radius 1. CollidePoint pushes from the
        // cloth radius, out to 1.001, so that a second push finds nothing to do. CollideSphere
        // counts from 0.5, so a sphere of 0.26 touches and one of 0.24 does not.
        const Vector inside = c.onCore + c.normal * 0.75f;
        Vector out{};
        ASSERT_TRUE(c.volume->CollidePoint(inside, out));
        ExpectNear(out, c.onCore + c.normal * 1.001f);
        EXPECT_FALSE(c.volume->CollidePoint(out, out));
        ExpectNear(c.volume->NormalAtPoint(inside), c.normal);
        EXPECT_NEAR(c.volume->DistanceToPoint(inside, 0.5f), 0.25f, 1e-5);
        EXPECT_TRUE(c.volume->CollideSphere(inside, 0.26f));
        EXPECT_FALSE(c.volume->CollideSphere(inside, 0.24f));

        const Vector outside = inside + c.normal * 5;
        // The segment stops 0.75 from the core. With true it has to miss, as it stays outside the
        // radius 0.5; with false it meets the cloth radius.
        EXPECT_FALSE(c.volume->CollideSegment(outside, inside, out, true));
        ASSERT_TRUE(c.volume->CollideSegment(outside, inside, out, false));
        ExpectNear(out, c.onCore + c.normal * 1.001f);
    }
}

TEST_F(Collisions, OverlappingVolumesGetContactPointsOnTheirSurfaces) {
    struct Case {
        PartCollision *lower, *upper;
        Vector onLowerCore; // the upper core is 1 above it
    };
    const Case cases[] = {
        {Sphere(), Sphere({0, 0, 1}), {}},
        {Capsule(), Sphere({1, 0, 1}), {1, 0, 0}},
        {Lozenge(), Sphere({1, 0.5f, 1}), {1, 0.5f, 0}},
        {Capsule(), Capsule({2, 0, 1}), {2, 0, 0}},
        {Lozenge(), Capsule({-2, 1, 1}), {0, 1, 0}},
    };
    for (const Case& c : cases) {
        for (const bool swapped : {false, true}) {
            SCOPED_TRACE(testing::Message() << &c - cases << (swapped ? " swapped" : ""));
            const auto intersect = [&](float lower, float upper) {
                return swapped ? c.upper->Intersect(c.lower, upper, lower)
                               : c.lower->Intersect(c.upper, lower, upper);
            };
            c.lower->m_contactPoint = c.upper->m_contactPoint = {};
            // The cores are 1 apart, so 0.25 + 0.74 falls short and 0.25 + 0.875 overlaps. Each
            // contact point lies on its own volume's surface: at height 0.25 for the lower one and
            // at 1 - 0.875 = 0.125 for the upper.
            EXPECT_FALSE(intersect(0.25f, 0.74f));
            ASSERT_TRUE(intersect(0.25f, 0.875f));
            ExpectNear(c.lower->m_contactPoint, c.onLowerCore + zaxis * 0.25f);
            ExpectNear(c.upper->m_contactPoint, c.onLowerCore + zaxis * 0.125f);
        }
    }
    EXPECT_FALSE(Lozenge()->Intersect(Lozenge(), 1, 1));
}

TEST_F(Collisions, AVolumeFollowsItsObjectAndKnowsItsLastMove) {
    PartCollision* capsule = Capsule();
    Gob* object = capsule->m_object;
    object->SetPosition({0, 0, 3});
    object->SetOrientation(QuarterTurnAboutZ);
    object->SetObjectScale(2, true);
    // Turned and doubled, the core runs from (0, 0, 3) to (0, 4, 3) and the radius is 1. Its
    // middle went from (1, 0, 0) to (0, 2, 3), hence the movement (-1, 2, 3).
    capsule->UpdatePos();

    Vector min, max;
    capsule->GetCollisionBox(min, max, capsule->GetRadius());
    ExpectNear(min, {-1, -1, 2});
    ExpectNear(max, {1, 5, 4});
    ExpectNear(capsule->GetMovementDirection(), {-1, 2, 3});
}

TEST_F(Collisions, StatesAddUp) {
    PartCollision* volume = Sphere();
    EXPECT_TRUE(volume->AddState(PartCollision::Struck) && volume->AddState(PartCollision::Struck));
    EXPECT_EQ(volume->m_state, PartCollision::Struck);
    EXPECT_TRUE(volume->AddState(PartCollision::Striking));
    // A refused call returns false, so the || chain runs all three, and the state must survive
    // them.
    EXPECT_FALSE(volume->SetState(4) || volume->SetState(-1) || volume->AddState(PartCollision::Idle));
    EXPECT_EQ(volume->m_state, PartCollision::StrikingAndStruck);
}

// Sampling both shapes densely gives a distance that is a little too large at most.
TEST(Distances, AgreeWithSamplingOnRandomAndDegenerateShapes) {
    constexpr int Steps = 16;
    std::mt19937 random(1);
    const auto any = [&] {
        // Whole numbers from -2 to 2 often give parallel, touching or collapsed shapes.
        const auto coordinate = [&] { return static_cast<float>(random() % 5) - 2; };
        return Vector{coordinate(), coordinate(), coordinate()};
    };
    const auto between = [](const Vector& a, const Vector& b, int step) {
        return a + (b - a) * (static_cast<float>(step) / Steps);
    };
    const auto expectAgreement = [](float distanceSqr, float sampled) {
        // A side is at most sqrt(48), about 6.9, long, so in 16 steps the nearest sample along it
        // is at most about 0.22 off.
        EXPECT_LE(std::sqrt(distanceSqr), sampled + 1e-3f);
        EXPECT_GE(std::sqrt(distanceSqr), sampled - 0.4f);
    };

    for (int i = 0; i < 300; i++) {
        SCOPED_TRACE(i);
        const Vector p0 = any(), p1 = i % 10 ? any() : p0, a = any(), b = any(), c = any();
        float toEdge = INFINITY, toShape = INFINITY;
        for (int u = 0; u <= Steps; u++) {
            toEdge = std::min(toEdge, std::sqrt(DistPointSeg(between(a, b, u), p0, p1, nullptr)));
            for (int v = 0; v <= Steps; v++)
                toShape = std::min(toShape, std::sqrt(DistPointSeg(between(a, b, u) + between(b, c, v) - b,
                                                                   p0, p1, nullptr)));
        }

        Vector onP, onQ;
        const float edgeSqr = DistSegSeg(p0, p1, a, b, &onP, &onQ);
        expectAgreement(edgeSqr, toEdge);
        EXPECT_NEAR(magnitudesqr(onP - onQ), edgeSqr, 1e-3);

        // Collinear corners have a zero cross product and span no plane, so only their edge is
        // compared.
        if (const Vector normal = cross(b - a, c - a); normal != Vector{}) {
            CCdParallelogram shape;
            shape.Init(a, b, c);
            expectAgreement(DistSegParallelogram(p0, p1, shape, normal, nullptr, nullptr), toShape);
        }
    }
}

} // namespace
