/*
 * Tests an emitter that lays a chain of particles from its own place to a target. MakeBolt frees
 * the target, so a test can move or delete it on its own. Two intervals matter: the zigzag is
 * renewed after lightningDelay and the control points after controlptdelay, and the tests choose
 * their step lengths to fall short of these or go beyond them.
 */
#include "engine/particles/LightningEmitter.h"
#include "tests/engine/particles/EmitterBench.h"

#include <set>

namespace {

class Lightning : public EmitterTest {
protected:
    // Its target stands free at (3.4, 0, 0).
    LightningEmitter& MakeBolt(std::map<std::string, float> values, int branches = 0, int smoothing = 0) {
        // insert keeps entries that are already there, so a test can override these defaults.
        values.insert({{"lightningSubDiv", 5.01f}, {"controlptdelay", 0.5f}, {"lightningDelay", 0.1f}});
        PartEmitter& emitter = Make({.update = "Lightning",
                                     .render = "Linked",
                                     .values = values,
                                     .branches = branches,
                                     .controlPointSmoothing = smoothing},
                                    {}, kit::Vec3{3.4f, 0, 0});
        emitter.m_pTarget->SetBehavior(nullptr, true);
        return *emitter.AsLightningEmitter();
    }

    static Vector EndOf(const PartEmitter& bolt) { return PlaceOf(bolt, bolt.m_lstParticles.count - 1); }
};

TEST_F(Lightning, ZigzagsBetweenItsEndsWithinItsRadiusAndAtItsInterval) {
    LightningEmitter& bolt = MakeBolt({{"lightningRadius", 0.5f}, {"lightningZigzag", 90}});
    Run(bolt, 1, 0.06f);
    EXPECT_EQ(bolt.m_lstControlPoints.size(), 5u);
    ASSERT_EQ(bolt.m_lstParticles.count, 17);
    EXPECT_TRUE(IsAt(PlaceOf(bolt, 0), {}));
    EXPECT_TRUE(IsAt(EndOf(bolt), {3.4f, 0, 0}));
    for (int i = 1; i < 16; i++) {
        EXPECT_GT(PlaceOf(bolt, i).x, PlaceOf(bolt, i - 1).x);
        // The limit grows from both ends, from 1/17 at particle 1 to 8/17 or 0.47 in the middle,
        // just under the radius of 0.5.
        EXPECT_LE(std::hypot(PlaceOf(bolt, i).y, PlaceOf(bolt, i).z),
                  static_cast<float>(std::min(i, 17 - i)) / 17);
    }

    const Vector middle = PlaceOf(bolt, 8);
    // The zigzag is now 0.06 old, less than its 0.1; the next update makes it 0.12 and brings a
    // new one.
    Run(bolt, 1, 0.06f);
    EXPECT_EQ(PlaceOf(bolt, 8), middle);
    Run(bolt, 1, 0.06f);
    EXPECT_NE(PlaceOf(bolt, 8), middle);
}

TEST_F(Lightning, IsCarriedAlongRigidlyAndEndsWithItsTarget) {
    LightningEmitter& bolt = MakeBolt({});
    Run(bolt, 1, 0.01f);
    bolt.m_pTarget->SetPosition({3.4f, 0.05f, 0});
    Run(bolt, 1, 0.01f);
    EXPECT_TRUE(IsAt(EndOf(bolt), {3.4f, 0, 0}));

    object->SetPosition(zaxis);
    bolt.m_pTarget->SetPosition({0, 9, 1});
    // Between two zigzags the bolt moves with its object and turns towards the target but keeps
    // its length of 3.4. Only after the interval does it reach the target 9 away.
    Run(bolt, 1, 0.01f);
    EXPECT_TRUE(IsAt(EndOf(bolt), {0, 3.4f, 1}));
    Run(bolt, 1, 0.1f);
    EXPECT_TRUE(IsAt(EndOf(bolt), {0, 9, 1}));

    delete bolt.m_pTarget.Get();
    Run(bolt, 1, 0.01f);
    EXPECT_EQ(bolt.m_lstParticles.count, 0);
    EXPECT_EQ(bolt.m_fRadius, 0);
}

TEST_F(Lightning, MovesSmoothlyFromOneLayoutToTheNext) {
    LightningEmitter& bolt = MakeBolt({{"controlptradius", 1}}, 0, 1);
    Run(bolt, 1, 0.6f);
    const Vector old = bolt.m_lstControlPoints[2];
    Run(bolt, 1, 0.6f);
    Run(bolt, 1, 0.125f);
    // Two layouts that nearly agree would let a wrong blend pass unnoticed.
    EXPECT_GT(magnitude(bolt.m_lstControlPoints[2] - old), 0.01f);
    // 0.125 of a delay of 0.5 is a quarter of the way, so the middle particle has 3/4 of the old
    // control point and 1/4 of the new.
    EXPECT_TRUE(IsAt(PlaceOf(bolt, 8), old * 0.75f + bolt.m_lstControlPoints[2] * 0.25f));
}

TEST_F(Lightning, HasSideBoltsThatLeaveFromItAndDieWithIt) {
    const int objects = g_nCountOfGobs;
    LightningEmitter& bolt =
        MakeBolt({{"lightningRadius", 0.3f}, {"tangentlength", 0.5f}, {"tangentspread", 20}}, 3);
    std::set<size_t> counts;
    std::set<bool> endsAtTarget;
    for (int i = 0; i < 200; i++) {
        // Each step outlasts the interval of 0.1, so the side bolts can change every time, and 200
        // steps give each number from 0 to 3 its chance.
        Run(bolt, 1, 0.11f);
        counts.insert(bolt.ActiveBranches().size());
        for (const auto& branch : bolt.ActiveBranches()) {
            EXPECT_TRUE(std::ranges::any_of(bolt.m_lstParticles, [&](const Particle* particle) {
                return particle->m_vPosition == PlaceOf(*branch, 0);
            }));
            endsAtTarget.insert(EndOf(*branch) == EndOf(bolt));
        }
    }
    EXPECT_EQ(counts, (std::set<size_t>{0, 1, 2, 3}));
    EXPECT_EQ(endsAtTarget.size(), 2u);
    delete object;
    EXPECT_EQ(g_nCountOfGobs, objects);
}

} // namespace
