/*
 * Checks the arithmetic behind choices in a fight, without an arena: shifting and drawing
 * probabilities, going round a ring of targets, and the store of focus. Every expected value can
 * be worked out by hand from the inputs beside it.
 */
#include "game/combat/CFocus.h"
#include "game/combat/TargetOrder.h"
#include "game/combat/ai/Probabilities.h"

#include <gtest/gtest.h>

TEST(CombatOdds, ModifiersMoveSharesBetweenStates) {
    struct Case {
        const char* name;
        PerState<float> modifiers, expected;
    };
    const PerState<float> base{{0.4f, 0.2f, 0, 0.2f, 0, 0.2f}};
    // What the losing states give up is shared among the gaining ones by their modifiers. In the
    // fourth case 0.4 is split 5 to 15, so 0.1 and 0.3 are added. In the last, losses of 400 in
    // all count as 50 each, so both states keep half of 0.2.
    for (const auto& [name, modifiers, expected] : {
             Case{"only gains", {{50, 20, 0, 0, 0, 0}}, base},
             {"only losses", {{-50, 0, 0, 0, 0, -20}}, base},
             {"all of one to another", {{100, 0, 0, 0, 0, -100}}, {{0.6f, 0.2f, 0, 0.2f, 0, 0}}},
             {"a small gain is raised to the loss", {{-100, 5, 0, 15, 0, 0}}, {{0, 0.3f, 0, 0.5f, 0, 0.2f}}},
             {"both beyond 100", {{300, -200, 0, 0, 0, -200}}, {{0.6f, 0.1f, 0, 0.2f, 0, 0.1f}}},
         }) {
        SCOPED_TRACE(name);
        PerState<float> odds = base;
        ApplyModifiers(odds, modifiers);
        for (size_t state = 0; state < odds.size(); ++state)
            EXPECT_NEAR(odds[state], expected[state], 1e-4f) << state;
    }
}

TEST(CombatOdds, DrawsFollowTheirProbabilities) {
    const float odds[] = {0, 0.75f, 0, 0.25f};
    int counts[4] = {};
    for (int draw = 0; draw < 100'000; ++draw)
        ++counts[SelectIndexUsingCDF(odds)];
    EXPECT_EQ(counts[0] + counts[2], 0);
    // The standard deviation is about 137, so a margin of 1000 practically never fails by chance.
    EXPECT_NEAR(counts[1], 75'000, 1000);
}

TEST(TargetOrder, GoesRoundAndOutwardAndPassesOverTheDistant) {
    // Counter-clockwise from the east; two pairs share a direction, and two lie just either side of the east.
    const std::vector<CCombatTargetInfo> ring = {{0, {3, 0.001f, 0}}, {1, {0, 2, 0}},  {2, {0, 4, 0}},
                                                 {3, {-3, 0, 0}},     {4, {-3, 0, 0}}, {5, {3, -0.001f, 0}},
                                                 {6, {0, -30, 0}}};
    for (size_t index = 0; index < 6; ++index) {
        // Backwards is written as + 5, because the index is unsigned and 0 - 1 would wrap around.
        EXPECT_EQ(GetNextTarget(ring, index, {}, true, 20), (index + 1) % 6);
        EXPECT_EQ(GetNextTarget(ring, index, {}, false, 20), (index + 5) % 6);
    }
    EXPECT_EQ(GetNextTarget(ring, 6, {0, -29, 0}, true, 20), 6u) << "nobody else is near";
}

TEST(Focus, KeepsItsDistanceBelowTheMaximumAndDrainsByPackets) {
    // The distance is 100 - 80 = 20, so a maximum of 50 gives 30. Where the maximum is below 20,
    // the result stops at 0.
    for (const auto& [maximum, current] : {std::pair{150.f, 130.f}, {50.f, 30.f}, {10.f, 0.f}, {-5.f, 0.f}}) {
        CFocus focus;
        focus.SetStatMax(100);
        focus.SetStatCur(80);
        focus.SetStatMax(maximum);
        EXPECT_EQ(focus.m_fStatCur, current) << maximum;
    }

    CFocus focus;
    focus.SetStatMax(100);
    EXPECT_EQ(focus.LowerTimeRemaining(5, true), 100) << "without packets nothing drains";
    focus.SetPacketsMax(2);
    // With two packets a whole one is 100 / 2 = 50, and all of it goes although only 5 was asked
    // for.
    EXPECT_FLOAT_EQ(focus.LowerTimeRemaining(5, true), 50);
    EXPECT_FLOAT_EQ(focus.LowerTimeRemaining(50, false), 25);
    // Only 25 are left, less than a packet, and the result stops at 0.
    EXPECT_EQ(focus.LowerTimeRemaining(60, true), 0);
}
