/*
 * Builds small models with swinging bones, steps a bench frame by frame and judges the motion by
 * where a bone's tip lands. The fixture's Make creates the object and stores it in a shared
 * pointer, so a test calls it before it moves, holds or steps the object. The tests then shake the
 * object, put volumes in the way or take control of parts, and compare the tip with a position or
 * angle worked out by hand.
 */
#include "engine/animation/PartDanglyBone.h"
#include "engine/animation/WindManager.h"
#include "engine/objects/PartCollision.h"
#include "tests/engine/support/MotionBench.h"
#include "tests/engine/support/NearVectors.h"

namespace {

constexpr float FrameTime = 1.0f / 30;

class DanglyBones : public testing::Test {
protected:
    // The bone starts level, along x.
    PartDanglyBone& Make(kit::DanglyBone bone, std::vector<kit::ModelNode> others = {}) {
        others.insert(others.begin(), {.name = "bone", .content = std::move(bone)});
        // The counter gives a new model name on each call, since one test calls Make several times
        // on the same bench.
        object = bench.Make({.name = "model" + std::to_string(m_models++), .nodes = others});
        return *object->PartNamed("bone")->AsPartDanglyBone();
    }

    // As the tree of parts has it.
    static Vector Tip(const Part& bone) { return bone.WorldPose().Apply(xaxis); }

    MotionBench bench;
    Gob* object = nullptr;

private:
    int m_models = 0;
};

TEST_F(DanglyBones, SwingDownAsAChainAndSettle) {
    const kit::DanglyBone link{.damping = 3};
    Make(link, {{.name = "end", .content = link, .parent = "bone", .position = {1, 0, 0}}});
    object->SetOrientation(YawPitchRoll(30, 0, 0));
    object->SetNeedsSpecialAnimReset();
    // Five frames at this speed come to 5/30 * 0.04 = 0.0067 s, over which the end of the chain
    // must stay level.
    object->SetBaseAnimationSpeed(0.04f, false);
    bench.Steps(5, FrameTime);
    EXPECT_NEAR(Tip(*object->PartNamed("end")).z, 0, 1e-5f);

    object->SetBaseAnimationSpeed(1, false);
    bench.Steps(400, FrameTime);
    // Two links of length 1 hang straight down from the origin, so the end settles at z = -2.
    EXPECT_TRUE(IsAt(Tip(*object->PartNamed("end")), {0, 0, -2}, 0.01f));

    ZypSetGlobalWind({0, 10, 0});
    bench.Steps(30, FrameTime);
    EXPECT_GT(Tip(*object->PartNamed("bone")).y, 0.2f);
}

TEST_F(DanglyBones, StayInTheirConeHoweverTheyAreShaken) {
    const PartDanglyBone& bone = Make({.coneDegrees = 45, .localGravity = {1, 0, 0}});
    float widest = 0;
    for (int frame = 0; frame < 200; frame++) {
        const auto t = static_cast<float>(frame);
        object->SetPosition({std::sin(t / 3), std::cos(t / 5), std::sin(t / 7)});
        object->SetOrientation(YawPitchRoll(7 * t, 3 * t, 0));
        // Every tenth frame lasts 0.2 s, so the cone must also hold through a sudden long step.
        bench.Step(frame % 10 ? FrameTime : 0.2f);
        const Vector direction = Tip(bone) - object->GetPosition();
        widest = std::max(widest, radiandifference_fast(direction, object->GetOrientation() * xaxis));
    }
    // A two-sided check: the bone may not pass 45 degrees, but the shaking must also drive it as
    // far as that limit.
    EXPECT_NEAR(widest, DegToRad(45), 0.001f);
}

TEST_F(DanglyBones, ComeToRestOnEveryKindOfVolume) {
    const std::vector<kit::Vec3> shapes[] = {{{0.7f, 0, -0.7f}},
                                             {{0.7f, -1, -0.7f}, {0.7f, 1, -0.7f}},
                                             {{0, -1, -0.7f}, {2, -1, -0.7f}, {2, 1, -0.7f}}};
    for (const std::vector<kit::Vec3>& points : shapes) {
        SCOPED_TRACE(points.size());
        const PartDanglyBone& bone = Make(
            {.colliders = {"volume"}},
            {{.name = "volume", .content = kit::CollisionVolume{.points = points, .clothRadius = 0.2f}}});
        const PartCollision& volume = *object->PartNamed("volume")->AsPartCollision();
        float gap = 1;
        for (int frame = 0; frame < 90; frame++) {
            bench.Step(FrameTime);
            gap = volume.DistanceToPoint(Tip(bone), 0.3f);
            // Checked in each frame, because a tip that sinks in and comes back out would go
            // unnoticed at the end.
            ASSERT_GT(gap, -0.001f) << frame;
            ASSERT_EQ(bone.GetAnimationState(), DanglyBoneAnimationState::Physical) << frame;
        }
        // The final gap shows that the tip lies on the volume and does not hover above it.
        EXPECT_LT(gap, 0.03f);
    }
}

TEST_F(DanglyBones, ReturnToRestFromAVolumeThatTheyCannotLeave) {
    const PartDanglyBone& bone =
        Make({.damping = 5, .colliders = {"volume"}},
             {{.name = "volume", .content = kit::CollisionVolume{.clothRadius = 3}, .position = {9, 0, 0}}});
    bench.Steps(200, 0.04f);
    // The ball of radius 3 now surrounds the whole reach of the bone, which is 1, so no swing can
    // bring the tip outside.
    object->SetPartLocalPosition("volume", {0.1f, 0, 0}, {});
    bench.Steps(5, 0.04f);
    EXPECT_EQ(bone.GetAnimationState(), DanglyBoneAnimationState::ReturningToRest);
    // A hanging tip has x = 0, and turning back by an angle gives x = sin(angle). Four of the five
    // frames count: 90 * 0.16 / 0.3 = 48 degrees, so x is about 0.74.
    EXPECT_NEAR(Tip(bone).x, std::sin(DegToRad(90) * 0.16f / 0.3f), 0.01f);
    // The eight counted frames make 0.32 s, just over the 0.3 s that the return takes.
    bench.Steps(4, 0.04f);
    EXPECT_TRUE(IsAt(Tip(bone), xaxis));
}

TEST_F(DanglyBones, HoldStillWhileTheGameHoldsThem) {
    const PartDanglyBone& bone = Make({});
    bench.Step(FrameTime);
    object->SetPartLocalPosition("bone", {}, YawPitchRoll(90, 0, 0));
    bench.Steps(3, FrameTime);
    EXPECT_TRUE(IsAt(Tip(bone), yaxis));
}

TEST_F(DanglyBones, SwingFromAHeadThatAFightHolds) {
    Make({.mass = 0}, {{.name = "hair",
                        .content = kit::DanglyBone{.damping = 3},
                        .parent = "bone",
                        .position = {1, 0, 0}}});
    object->EnableControllingFrom("bone", false);
    bench.Steps(200, FrameTime);
    // The bone without mass stays level and carries the hair's root at x = 1, from where the hair
    // hangs down by 1.
    EXPECT_TRUE(IsAt(Tip(*object->PartNamed("hair")), {1, 0, -1}, 0.01f));
}

TEST_F(DanglyBones, HoldStillWithoutAMass) {
    const PartDanglyBone& bone = Make({.mass = 0});
    object->SetPosition({0, 1, 0});
    bench.Steps(3, FrameTime);
    EXPECT_TRUE(IsAt(Tip(bone), {1, 1, 0}));
}

TEST_F(DanglyBones, AreDrawnAsARodAndABallOnRequest) {
    // The walk over the parts only enters a bone that carries a mesh.
    kit::ModelMesh hidden = kit::QuadMesh(2);
    hidden.render = false;
    Make({.radius = 0.25f, .globalGravity = {}}, {{.name = "hair", .content = hidden, .parent = "bone"}});
    object->SetPosition({-0.5f, 0, 1});
    object->SetNeedsSpecialAnimReset();
    // With x = 0 at column 32, the rod runs from column 24 to 40 and the ball of radius 0.25
    // reaches column 44. Column 28 is therefore on the rod, 42 on the ball and 46 outside both.
    bench.Aim({0, -2 / std::tan(DegToRad(22.5f)), 1.03f}, {0, 0, 1.03f}); // 16 pixels for each unit
    EXPECT_EQ(CountLit(bench.Shot()), 0);

    g_nRenderDanglyBones = 1;
    const Picture picture = bench.Shot();
    // The switch is global, so it is put back before the checks.
    g_nRenderDanglyBones = 0;
    EXPECT_EQ(picture.At(28, 32), (Color{255, 255, 0}));
    EXPECT_EQ(picture.At(42, 32), (Color{0, 255, 255}));
    EXPECT_EQ(picture.At(46, 32).g, 0);
}

} // namespace
