/*
 * Checks where particles start, how they fly, land and follow their object or a target, and how
 * many exist. The flight test replays the engine's random numbers in Reckoning and compares each
 * particle with it; the others step an emitter through Run and compare with values worked out by
 * hand. An explosion stays empty until it's detonated, by a value, a key or an event.
 */
#include "engine/animation/WindManager.h"
#include "engine/backend/Zyphra.h"
#include "tests/engine/particles/EmitterBench.h"

#include <deque>
#include <set>

namespace {

using Emitters = EmitterTest;
using enum kit::Emitter::Flag;

constexpr float Step = 1.0f / 32;
constexpr unsigned Seed = 77;

// The flight of particles from (0, 0, 1) over level ground, worked out without the engine.
struct Reckoning {
    struct Spark {
        double x, y, z, vx, vy, vz, age = 0;
        bool landed = false;
    };

    // Repeats the sequence that srand_wincompatible starts in the engine. The product wraps at 32
    // bits and 15 bits are kept: divided by 32767 a draw can reach 1, by 32768 it can't.
    double Draw(double divisor) {
        seed = seed * 214013 + 2531011;
        return (seed >> 16 & 0x7FFF) / divisor;
    }

    // From a rectangle of 0.5 by 0.2, at a speed of 2 to 4, up to 0.6 radians off the vertical.
    void Spawn() {
        // The draws must keep the engine's order: place, spin, direction, speed. One draw more or
        // less would shift all later sparks.
        const double x = (Draw(32767) - 0.5) * 0.5, y = (Draw(32767) - 0.5) * 0.2;
        Draw(32768); // the spin
        const double around = Draw(32768) * 2 * M_PI, tilt = Draw(32768) * 0.6;
        const double speed = 2 + 2 * Draw(32767), sideways = speed * std::sin(tilt);
        sparks.push_back(
            {x, y, 1, sideways * std::sin(around), -sideways * std::cos(around), speed * std::cos(tilt)});
    }

    void Advance(double life, bool bouncing) {
        // Ageing comes before the flight, so with a life of 1 a spark moves 31 times and is gone
        // in the 32nd call. Removal keeps the order, oldest first, on which the comparison by
        // index relies.
        std::erase_if(sparks, [&](Spark& s) { return (s.age += Step) >= life; });
        for (Spark& s : sparks) {
            const bool hits = bouncing && !s.landed && s.z + s.vz * Step < 0;
            // A spark that would pass the ground flies only until it touches it and loses the rest
            // of the step. From z 0.05 at vz -3.2 it gets 0.05 / 3.2 = 1/64, half a step.
            const double time = s.landed ? 0 : hits ? s.z / -s.vz : Step;
            // The place moves with the old velocity before gravity changes it. The factor 2 is the
            // mass given in Sparks.
            s.x += s.vx * time, s.y += s.vy * time, s.z += s.vz * time, s.vz -= 9.81 * 2 * time;
            if (!hits)
                continue;
            s.vx *= 0.75, s.vy *= 0.75, s.vz *= -0.2;
            s.landed = s.vx * s.vx + s.vy * s.vy + s.vz * s.vz < 0.5;
            s.z = s.landed ? 0.02 : 0;
        }
    }

    unsigned seed = Seed;
    std::deque<Spark> sparks;
};

kit::Emitter Sparks(const char* update, float birthrate, float life, uint32_t flags = 0) {
    return {.update = update,
            .values = {{"birthrate", birthrate},
                       {"lifeExp", life},
                       {"xsize", 50},
                       {"ysize", 20},
                       {"spread", 0.6f},
                       {"velocity", 3},
                       {"randvel", 1},
                       {"mass", 2},
                       {"bounce_co", 0.2f}},
            .flags = flags};
}

// Surface 1 is walkable and surface 2 isn't.
void LayGround(MotionBench& bench, int surface) {
    const bool walkable[] = {false, true, false}, never[3] = {};
    ZypSetFaceMaterials(3, NoTriggerMaterial, walkable, walkable, never, never, never);
    kit::Model room = OneNodeModel("ground", LevelGround(20, 1, surface));
    room.flags = kit::Model::Room;
    bench.Add(room);
    bench.scene->SetCurrentRoom(bench.AddRoom("ground"));
    bench.RenderFrame();
}

TEST_F(Emitters, FlyAsAnIndependentReckoningSays) {
    LayGround(bench, 1);
    const struct {
        const char* name;
        kit::Emitter emitter;
        // At 32 steps a second a rate of 16 makes one particle in every second step, while an
        // explosion brings out all 20 in its first.
        int birthsInStep(int step) const {
            return emitter.update == "Fountain" ? step % 2 : step == 0 ? 20 : 0;
        }
    } cases[] = {{"fountain", Sparks("Fountain", 16, 1)},
                 {"explosion", Sparks("Explosion", 20, 5)},
                 {"bouncing", Sparks("Explosion", 20, 5, Bounce)}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        PartEmitter& emitter = Make(test.emitter, {0, 0, 1});
        object->DoStringEvent("detonate", nullptr);
        // Seeding comes after the emitter is made and detonated, so that no draw made there can
        // shift the sequence.
        srand_wincompatible(Seed);
        Reckoning reckoning;
        for (int step = 0; step < 60; step++) {
            Run(emitter, 1, Step);
            // Advance runs before Spawn, because a newborn particle still stands at its birthplace
            // at the end of its first update.
            reckoning.Advance(emitter.m_Values.lifeExp, test.emitter.flags & Bounce);
            for (int left = test.birthsInStep(step); left > 0; left--)
                reckoning.Spawn();

            ASSERT_EQ(emitter.m_lstParticles.count, std::ssize(reckoning.sparks)) << step;
            for (int i = 0; const Reckoning::Spark& spark : reckoning.sparks) {
                const Vector expected{float(spark.x), float(spark.y), float(spark.z)};
                ASSERT_TRUE(IsAt(PlaceOf(emitter, i++), expected)) << "in step " << step;
                ASSERT_LT(magnitude(expected - object->GetPosition()), emitter.m_fRadius);
            }
        }
        for (int i = 0; test.emitter.flags & Bounce && i < 20; i++)
            EXPECT_NEAR(PlaceOf(emitter, i).z, 0.02f, 1e-5f);
    }
}

TEST_F(Emitters, LoseParticlesThatLandWhereNobodyWalks) {
    LayGround(bench, 2);
    PartEmitter& emitter = Make(Sparks("Explosion", 20, 5, Bounce), {0, 0, 1});
    emitter.m_Values.detonate = true;
    // After 10 steps even the slowest riser is still in the air. After 60, about 1.9 seconds, a
    // life of 5 isn't over, so it must be the landing that removes them.
    Run(emitter, 10, Step);
    EXPECT_EQ(emitter.m_lstParticles.count, 20);
    Run(emitter, 50, Step);
    EXPECT_EQ(emitter.m_lstParticles.count, 0);
}

TEST_F(Emitters, ChangeSizeAndLieFlatWhenTheyLandAsSplats) {
    LayGround(bench, 1);
    bench.Aim({0, -5, 1}, {});
    PartEmitter& emitter = Make({.update = "Single",
                                 .values = {{"birthrate", 1}, {"mass", 1}, {"sizeStart", 1}, {"sizeEnd", 3}},
                                 .flags = Bounce | Splat | SortedAsParticles},
                                {0, 0, 1});
    const auto diagonalAfter = [&](int steps) {
        Run(emitter, steps, Step);
        bench.RenderFrame();
        const auto& corners = emitter.m_lstRenderParticles[0].m_aVertices;
        return corners[2].position - corners[0].position;
    };
    const Quaternion view = bench.camera->GetOrientation();
    // In the air the particle faces the camera at its first size. A fall from height 1 takes about
    // 0.45 seconds, so after 32 steps in all it lies level at size 3.
    EXPECT_TRUE(IsAt(diagonalAfter(2), view * Vector{1, 1, 0}));
    EXPECT_TRUE(IsAt(diagonalAfter(30), {3, 3, 0}));
}

TEST_F(Emitters, TurnScatteredParticlesOutOfTheirDeadSpace) {
    constexpr float DeadSpace = 0.5f;
    bench.Aim({-10, 0, 0}, {});
    kit::Emitter burst{.update = "Explosion", .values = {{"birthrate", 100}, {"spread", 3}, {"lifeExp", 9}}};
    burst.deadSpace = DeadSpace;
    PartEmitter& emitter = Make(burst);
    emitter.m_Values.detonate = true;
    // Run sets only the scene, so the camera has to be set around it.
    CurrentCamera = bench.camera.get();
    Run(emitter, 1, Step);
    CurrentCamera = nullptr;

    std::vector<float> angles;
    for (const Particle* particle : emitter.m_lstParticles)
        angles.push_back(std::acos(dot(particle->m_qOrientation * yaxis, xaxis)));
    ASSERT_EQ(angles.size(), 100u);
    // The largest angle has to end within about 0.01 of a quarter turn less the dead space, 1.07
    // radians. The smallest shows that the particles aren't all pushed to that edge.
    EXPECT_NEAR(std::ranges::max(angles), HalfTurn / 2 - DeadSpace - 0.005f, 0.0051f);
    EXPECT_LT(std::ranges::min(angles), 0.7f);
}

TEST_F(Emitters, ScatterTheirBirthRateInEachUpdate) {
    // Without a life, particles last only until the next update, so the count is the births of one
    // update. 10 give or take 2.6 runs from 7.4 to 12.6, cut to whole numbers 7 to 12.
    PartEmitter& emitter = Make({.values = {{"birthrate", 10}, {"m_fRandomBirthRate", 2.6f}}});
    std::set<int> births;
    for (int second = 0; second < 100; second++) {
        Run(emitter, 1, 1);
        births.insert(emitter.m_lstParticles.count);
    }
    EXPECT_EQ(births, (std::set{7, 8, 9, 10, 11, 12}));
}

TEST_F(Emitters, GiveBirthAsTheirKindAndRateSay) {
    const std::vector<kit::Vec3> batch{{1, 0, 0}, {2, 0, 0}, {3, 0, 0}};
    const struct {
        const char* name;
        kit::Emitter emitter;
        int steps;
        float seconds;
        int expected;
    } cases[] = {
        {"a long step", {.values = {{"birthrate", 10}, {"lifeExp", 9}}}, 1, 1.5f, 4},
        {"less than one a second", {.values = {{"birthrate", 0.9f}, {"lifeExp", 9}}}, 5, 1, 0},
        {"no life", {.values = {{"birthrate", 4}}}, 5, 0.5f, 2},
        {"endless life", {.values = {{"birthrate", 4}, {"lifeExp", -1}}}, 5, 0.5f, 10},
        {"looping life", {.values = {{"birthrate", 4}, {"lifeExp", 0.1f}}, .loop = true}, 5, 0.5f, 10},
        {"a wild rate", {.values = {{"birthrate", 1e30f}, {"lifeExp", 9}}}, 2, 1, 20000},
        {"single", {.update = "Single", .values = {{"birthrate", 5}, {"lifeExp", 0.1f}}}, 5, 1, 1},
        {"batch", {.update = "Single", .values = {{"birthrate", 5}}, .batchPositions = batch}, 5, 1, 3},
        {"part of a batch",
         {.update = "Single", .values = {{"birthrate", 2}}, .batchPositions = batch},
         5,
         1,
         2},
        {"not detonated", {.update = "Explosion", .values = {{"birthrate", 5}, {"lifeExp", 9}}}, 5, 1, 0},
    };
    // Where particles last, the count sums up all steps: 4 a second over 2.5 seconds is 10, while
    // without a life only the last step's 2 remain. The wild rate ends at 10000 for each of its
    // two steps, and a batch yields the smaller of its size and the rate.
    for (const auto& [name, description, steps, seconds, expected] : cases) {
        PartEmitter& emitter = Make(description);
        Run(emitter, steps, seconds);
        EXPECT_EQ(emitter.m_lstParticles.count, expected) << name;
        delete object;
    }
}

TEST_F(Emitters, SpaceParticlesEvenlyAlongTheirPath) {
    PartEmitter& emitter = Make({.values = {{"birthrate", 10}, {"lifeExp", 9}}, .spawnType = 1});
    // The rate counts per unit of distance here. At 1.05 ten particles are out and 0.05 is left
    // over; 1.08 adds none, and 1.22 brings those at 1.1 and 1.2.
    for (const float x : {0.0f, 1.05f, 1.08f, 1.22f}) {
        object->SetPosition({x, 0, 0});
        Run(emitter, 1, Step);
    }
    ASSERT_EQ(emitter.m_lstParticles.count, 12);
    for (int i = 0; i < 12; i++)
        EXPECT_TRUE(IsAt(PlaceOf(emitter, i), {0.1f * static_cast<float>(i + 1), 0, 0}));
}

TEST_F(Emitters, DetonateOnceByTheirOwnEventOrAKeyAndRaiseAWind) {
    const kit::Emitter bomb{.update = "Explosion",
                            .values = {{"birthrate", 5}, {"lifeExp", 9}},
                            .detonateCode = 3,
                            .blastRadius = 2,
                            .blastLength = 1};
    kit::Model model = OneNodeModel("bomb", bomb);
    model.animations = {{.name = "event", .events = {{0, "Detonate"}, {0.5f, "Detonate3"}}},
                        {.name = "key", .tracks = {kit::NumberTrack("mesh", "detonate", {{0, 1}})}}};
    object = bench.Make(model);
    PartEmitter& emitter = *object->PartNamed("mesh")->AsPartEmitter();
    // Two updates follow each step, so an explosion that went off twice would show as 10 instead
    // of 5.
    const auto countAfter = [&](float seconds) {
        bench.Step(seconds);
        Run(emitter, 2, Step);
        return emitter.m_lstParticles.count;
    };

    Play(object, "event");
    EXPECT_EQ(countAfter(0.3f), 0);
    EXPECT_EQ(countAfter(0.3f), 5);
    EXPECT_TRUE(IsAt(bench.scene->GetWindVector({1, 0, 0}, 0), {0.5f, 0, 0}));
    Play(object, "key");
    EXPECT_EQ(countAfter(0.3f), 10);

    // With the emitter's part taken off, the event only has to get through; nothing is left to
    // count.
    object->Amputate("mesh");
    object->DoStringEvent("Detonate3", nullptr);
}

TEST_F(Emitters, CarryTheirParticlesAsTheFlagsSay) {
    // The particle starts at (1, 0, 0). Then the object moves up by 1 and turns left, in a wind along y.
    const struct {
        uint32_t flags;
        Vector expected;
    } cases[] = {{0, {1, 0, 0}},
                 {Inherit, {0, 1, 1}},
                 {InheritLocal, {1, 0, 1}},
                 {InheritPart, {1, 0, 1}},
                 {AffectedByWind, {1, 1.5f, 0}}};
    ZypSetGlobalWind({0, 4, 0});
    for (const auto& [flags, expected] : cases) {
        PartEmitter& emitter = Make({.update = "Single",
                                     .values = {{"birthrate", 1}},
                                     .flags = flags,
                                     .batchPositions = {{1, 0, 0}}});
        // The first update gives birth before the object moves, the second shows what the particle
        // takes over. With Inherit the turn makes (1, 0, 0) into (0, 1, 0) and the move adds 1 to
        // z; InheritLocal and InheritPart follow the move alone.
        Run(emitter, 1, 0.5f);
        object->SetPosition(zaxis);
        object->SetOrientation(YawPitchRoll(90, 0, 0));
        Run(emitter, 1, 0.5f);
        EXPECT_TRUE(IsAt(PlaceOf(emitter, 0), expected)) << flags;
    }

    // What it inherits at birth dies away.
    PartEmitter& emitter = Make({.update = "Single", .flags = InheritVelocity});
    // This update without births lets the emitter start from its old place. The object then covers
    // 1 in half a second; at a steady speed of 2, two further steps would lead from 1 to 3, not
    // 2.5.
    Run(emitter, 1, 0.5f);
    emitter.m_Values.birthrate = 1;
    object->SetPosition(xaxis);
    Run(emitter, 3, 0.5f);
    EXPECT_TRUE(IsAt(PlaceOf(emitter, 0), {2.5f, 0, 0}));
}

TEST_F(Emitters, SendParticlesToTheirTarget) {
    PartEmitter& curved =
        Make({.update = "Explosion",
              .values = {{"birthrate", 1}, {"lifeExp", 1}, {"p2p_bezier2", 4}, {"p2p_bezier3", 8}},
              .flags = PointToPoint | BezierPath},
             {}, kit::Vec3{6, 0, 0});
    curved.m_Values.detonate = true;
    Run(curved, 3, 0.25f);
    // Born in the first step, the particle is now at half its life. There the two inner points of
    // the curve count 3/8 each, so z is 3/8 * 4 + 3/8 * 8 = 4.5.
    EXPECT_TRUE(IsAt(PlaceOf(curved, 0), {3, 0, 4.5f}));

    // Each step pulls it 2 along and lets it fly 2 more. The second pull takes it through the target.
    PartEmitter& pulled =
        Make({.update = "Explosion",
              .values = {{"birthrate", 1}, {"lifeExp", 9}, {"grav", 8}, {"threshold", 0.1f}},
              .flags = PointToPoint},
             {}, kit::Vec3{5, 0, 0});
    pulled.m_Values.detonate = true;
    Run(pulled, 2, 0.5f);
    EXPECT_TRUE(IsAt(PlaceOf(pulled, 0), {4, 0, 0}));
    // It stands 1 short of the target, far outside the threshold of 0.1, so it's the passing that
    // has to end it.
    Run(pulled, 1, 0.5f);
    EXPECT_EQ(pulled.m_lstParticles.count, 0);
}

TEST_F(Emitters, PoolALimitedNumberOfDeadParticlesUntilTheSceneEnds) {
    PartEmitter& emitter = Make({.update = "Explosion", .values = {{"birthrate", 300}, {"lifeExp", 1}}});
    emitter.m_Values.detonate = true;
    Run(emitter, 2, 1);
    // Of 300 dead particles 100 are kept. The next 60 come out of that store, so the total doesn't
    // rise to 160.
    EXPECT_EQ(totalparticles, 100);
    emitter.m_Values.birthrate = 60;
    emitter.m_Values.detonate = true;
    Run(emitter, 1, 1);
    EXPECT_EQ(totalparticles, 100);
    delete object;
    bench.scene.reset();
    EXPECT_EQ(totalparticles, 0);
}

} // namespace
