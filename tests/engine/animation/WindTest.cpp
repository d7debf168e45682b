/*
 * Checks the wind at chosen places against values worked out by hand. The first two tests drive a
 * manager directly, and its timer both moves the wave along and ages the point sources. The last
 * one goes through the scene, where script calls and moving objects raise the wind.
 */
#include "engine/animation/WindManager.h"
#include "tests/engine/support/MotionBench.h"
#include "tests/engine/support/NearVectors.h"

namespace {

TEST(Wind, SwellsAndTurnsAlongItsDirection) {
    // The strength follows a wave 5 units long: 3 * (3/4 + 1/2 * sin(90 degrees)) = 3.75 at 1.25,
    // and 0.75 at -1.25. A deviation of 45 is the whole fan, so the wind turns by at most 22.5
    // degrees to either side: 3.75 * cos(22.5 degrees) = 3.4645.
    const struct {
        Vector wind;
        float deviation;
        bool horizontalOnly;
        Vector place, expected;
    } cases[] = {
        {{3, 0, 0}, 0, false, {1.25f, 0, 0}, {3.75f, 0, 0}},
        {{3, 0, 0}, 0, false, {-1.25f, 0, 0}, {0.75f, 0, 0}},
        {{3, 0, 0}, 0, false, {2.5f, 7, 0}, {2.25f, 0, 0}},
        {{3, 0, 0}, 45, false, {1.25f, 0, 0}, {3.4645f, 1.4351f, 0}},
        {{3, 0, 0}, 45, false, {3.75f, 0, 0}, {0.6929f, -0.2870f, 0}},
        {{0, 0, 2}, 0, false, {}, {0, 0, 1.5f}},
        {{0.5f, 0.5f, 1}, 45, true, {2, 2, 0}, {0.606f, 0.606f, 0}},
    };
    WindManager manager;
    for (const auto& [wind, deviation, horizontalOnly, place, expected] : cases) {
        manager.SetGlobalWind(wind);
        manager.SetMaximumDeviation(DegToRad(deviation), 0);
        EXPECT_TRUE(IsAt(manager.GetGlobalWindNoPoint(place, 0, horizontalOnly), expected));
    }

    // A quarter of a period carries the crest a quarter of a wave on. Without an interval it stays there.
    manager.SetGlobalWind({3, 0, 0});
    manager.SetMaximumDeviation(0, 0);
    manager.updateTimer(0.75f);
    manager.m_fUpdateInterval = 0;
    manager.updateTimer(1);
    EXPECT_TRUE(IsAt(manager.GetGlobalWind({2.5f, 0, 0}, 0), {3.75f, 0, 0}));
}

TEST(Wind, PushesFromPointSourcesWithinTheirCubesAndLifetimes) {
    WindManager manager;
    manager.AddPointSourceWind({50, 0, 0}, 1, 0, 1);
    manager.AddPointSourceWind({}, 2, 0.05f, 1);
    manager.updateTimer(0.02f);
    manager.updateTimer(0.02f);
    EXPECT_TRUE(IsAt(manager.GetGlobalWind({50, 0, 0}, 0), {}));
    EXPECT_TRUE(IsAt(manager.GetGlobalWind({-1, 0, 0}, 0), {-0.5f, 0, 0}));
    // The fall-off goes by the largest offset along one axis: 1 - 1.9 / 2 = 0.05. The straight
    // distance, 3.29, would be out of reach.
    EXPECT_NEAR(magnitude(manager.GetGlobalWind({1.9f, 1.9f, 1.9f}, 0)), 0.05f, 1e-5f);
    // This brings the age to 0.06, past the lifetime of 0.05.
    manager.updateTimer(0.02f);
    EXPECT_TRUE(IsAt(manager.GetGlobalWind({-1, 0, 0}, 0), {}));
}

TEST(Wind, IsSetInTheMainSceneAndRaisedByMovingObjects) {
    // There is no scene yet, so setting returns 0 and reading gives -1 on each axis.
    EXPECT_EQ(ZypSetGlobalWind({1, 0, 0}), 0);
    EXPECT_EQ(ZypGetGlobalWind(), (Vector{-1, -1, -1}));

    MotionBench bench;
    ZypSetGlobalWindVariation(30, 10);
    EXPECT_FLOAT_EQ(bench.scene->m_pWindManager->m_fMaximumDeviation, 0.5235988f);
    EXPECT_TRUE(IsAt(ZypGetGlobalWindVariation(), {30, 10, 0}));

    Gob* runner = bench.Make(QuadModel("runner"));
    runner->SetWind(true, 6, 0, 0);
    bench.Step(0.1f);
    EXPECT_TRUE(IsAt(bench.scene->GetWindVector({0.6f, 0, 0}, 0), {}));
    runner->SetPosition({0, 1, 0});
    bench.Step(0.1f);
    // The push leads away from the object, along x, and not along its move in y.
    EXPECT_TRUE(IsAt(bench.scene->GetWindVector({0.6f, 1, 0}, 0), {3, 0, 0}));
}

} // namespace
