/*
 * Checks the streak that a moving blade leaves, by counting lit pixels in rendered pictures and by
 * asking the part how many poses it holds. Make builds an object with a red trail and keeps it in
 * the fixture, where Swing and the tests move it, so Make has to come first. A move followed by a
 * frame or step is what can give the trail a new pose.
 */
#include "engine/animation/PartWeaponTrail.h"
#include "tests/engine/support/MotionBench.h"

#include <gtest/gtest.h>

namespace {

// The camera sees 16 pixels for each unit at the blade, which is 1/2 wide on each side and 1 high.
class WeaponTrailPictures : public testing::Test {
protected:
    // At 2 / tan(22.5 degrees), about 4.83 units away, a view 45 degrees high spans 4 units. At 16
    // pixels each that makes 64 pixels, with the blade's middle at (32, 32).
    WeaponTrailPictures() {
        bench.InstallTexture("red", 0xFFFF0000);
        bench.Add(kit::MaterialResource(1, {.blending = kit::Blending::Alpha, .textures = {"red"}}));
        bench.Aim({0, -2 / std::tan(DegToRad(22.5f)), 0.5f}, {0, 0, 0.5f});
    }

    PartWeaponTrail& Make(const char* name, bool splines = true, float taper = 1, float interval = 0.007f) {
        const kit::WeaponTrail trail{.points = {{{0, 0, 0}, {0, 0, 1}, {0.5f, 0, 0}, {0.5f, 0, 1}}},
                                     .material = 1,
                                     .splines = splines,
                                     .taper = taper,
                                     .segmentInterval = interval};
        kit::Model model = OneNodeModel(name, trail);
        model.bounds = {{-3, -3, -3}, {3, 3, 3}};
        object = bench.Make(model);
        return *object->PartNamed("mesh")->AsPartWeaponTrail();
    }

    // From one side to the other in four frames.
    Picture Swing(float from) {
        // From -1.5 the blade stands at -1.5, -0.5, 0.5 and 1.5.
        for (const float x : {from, from / 3, -from / 3, -from}) {
            object->SetPosition({x, 0, 0});
            bench.RenderFrame(0.04f);
        }
        return bench.Read();
    }

    static constexpr int BladeArea = 2 * 8 * 16;

    MotionBench bench;
    Gob* object = nullptr;
};

TEST_F(WeaponTrailPictures, ShowsAStillBladeAsTwoFullQuads) {
    Make("sword");
    const Picture picture = bench.Shot(0.04f);
    EXPECT_EQ(CountLit(picture), BladeArea);
    EXPECT_EQ(picture.At(32, 32).r, 255);
}

TEST_F(WeaponTrailPictures, SweepsARibbonBehindTheBladeUntilItsPosesHaveAged) {
    const struct {
        const char* name;
        bool splines;
        float taper, interval, from;
        // The blade travels 3 units, or 48 pixels, and is 16 high. Tapered to 1/2, the old end is
        // 8 high, which gives a mean of 12.
        int ribbonArea;
    } cases[] = {{"curved", true, 1, 0.007f, -1.5f, 48 * 16},
                 {"straight", false, 1, 0.007f, 1.5f, 48 * 16},
                 {"tapered", true, 0.5f, 0.007f, 1.5f, 48 * 12},
                 {"nointerval", true, 1, 0, 1.5f, 48 * 16}};
    for (const auto& [name, splines, taper, interval, from, ribbonArea] : cases) {
        SCOPED_TRACE(name);
        Make(name, splines, taper, interval);
        EXPECT_NEAR(CountLit(Swing(from)), BladeArea + ribbonArea, 24);
        EXPECT_EQ(CountLit(bench.Shot(0.3f)), BladeArea);
        // Otherwise the next case's picture would show this blade too.
        delete object;
    }
}

TEST_F(WeaponTrailPictures, IsAllThatTheBlurPassShowsOfAnObject) {
    Make("sword");
    bench.Add(BoxModel("hilt", 1));
    object->Append("hilt", "root");
    ASSERT_GT(CountLit(bench.Shot()), 2 * BladeArea);

    object->SetPosition({0.5f, 0, 0});
    const Picture picture = bench.Frame([&] {
        bench.camera->SetupRenderTransforms();
        object->RenderBlur();
        bench.camera->UnSetupRenderTransforms();
    });
    EXPECT_EQ(CountLit(picture), BladeArea);
    // Moved by 1/2, the blade covers columns 32 to 47.
    EXPECT_EQ(picture.At(46, 32).r, 255);
    EXPECT_EQ(object->GetPreviousPosition(), object->GetPosition());
}

TEST_F(WeaponTrailPictures, RecordsOnlyWhatMovedFarEnoughWhileItWasOnAndAnimated) {
    const PartWeaponTrail& trail = Make("sword");
    const auto posesAfterMoves = [&](int count, float distance) {
        for (int i = 0; i < count; i++) {
            object->SetPosition(object->GetPosition() + Vector{distance, 0, 0});
            bench.Step(0);
        }
        return trail.GetPoseCount();
    };
    EXPECT_EQ(posesAfterMoves(1, 1), 1);
    // Four steps of 0.2 add two poses, not four, so one such step alone is too short to record.
    EXPECT_EQ(posesAfterMoves(4, 0.2f), 3);
    ZypSetWeaponStreakEnabled(object, false);
    EXPECT_EQ(posesAfterMoves(2, 1), 3);
    ZypSetWeaponStreakEnabled(object, true);
    bench.scene->SetupFrameCounters();
    // The three old poses are gone, or this move would have made four.
    EXPECT_EQ(posesAfterMoves(1, 1), 1);
}

} // namespace
