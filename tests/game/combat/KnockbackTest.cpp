/*
 * Applies knockbacks to creatures, as effects or through a heavy blow by key, and runs the game
 * until the flight, the animation or the fall is over. Each test has its own arena, where the
 * ground ends at x 0. PlaceBoth sets up each throw except the one with circular animations, and it
 * must come before the effect or the key, as position and direction decide where the flight ends.
 * The checks then look at the place, the status and the health that are left.
 */
#include "engine/objects/Gob.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "tests/game/combat/Arena.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr int Hurled = 2; // 5 metres

// The push has length one and points where the foe will fly. The hero stands 1.2 metres on the
// other side, facing him: with the foe at x 1.8 and a push along -xaxis she is at x 3.
void PlaceBoth(CCreature& foe, const Vector& position, const Vector& push) {
    foe.SetPositionFar(position, true);
    foe.SetOrientationFar(-push);
    Player()->SetPositionFar(position - push * 1.2f, true);
    Player()->SetOrientationFar(push);
}

} // namespace

TEST(Knockback, EndsAtItsDistanceAtAWallOrAtTheEndOfTheGround) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 33, 0});
    ASSERT_TRUE(game.BeginFight());

    struct Case {
        const char* name;
        Vector start, push;
        float least, most;
    };
    for (const auto& [name, start, push, least, most] :
         {Case{"in the open", {10, 30, 0}, xaxis, 4.5f, 5.2f},
          {"a wall 2 metres behind it", {5, 22, 0}, -yaxis, 1, 1.51f},
          {"a cliff at its heels", {10, 39.25f, 0}, yaxis, 0, 0.6f}}) {
        SCOPED_TRACE(name);
        PlaceBoth(foe, start, push);
        game.Step(2);
        foe.ApplyEffect(MakeEffect(EffectRow::Knockback, Hurled, Player()->GetId()));
        ASSERT_TRUE(foe.GetStatus(Status::KnockedBack));
        ASSERT_TRUE(game.RunUntil([&] { return !foe.GetStatus(Status::KnockedBack); }, 3));
        ASSERT_TRUE(game.RunUntil([&] { return !foe.m_pCombatAnimation->IsAnimationPlaying(); }, 5));

        const Vector way = foe.GetPosition() - start;
        // The way along the push must reach the least, with a centimetre for rounding. The most
        // applies to the whole distance, so drifting sideways counts too.
        EXPECT_GE(dot(way, push), least - 0.01f);
        EXPECT_LE(magnitude(way), most);
        EXPECT_FALSE(foe.GetStatus(Status::GettingUp));
        // The effect only moves him; the sandbag keeps its full 30.
        EXPECT_EQ(foe.m_fHealth, 30);
    }
}

TEST(Knockback, AFallAndADeathEndAlsoWhenTheirAnimationsContinueInCircles) {
    constexpr int Landing = 35, Die = 65;
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 31.2f, 0});
    ASSERT_TRUE(game.BeginFight());
    // The tables never change in the game, but here two rows are made to follow themselves.
    for (const int row : {Landing, Die})
        const_cast<CAnimMoveStorage&>(StyleAnimation(foe.GetCurrentStyle(), row)).m_nContinuingAnim = row;

    foe.ApplyEffect(MakeEffect(EffectRow::Knockback, Hurled, Player()->GetId()));
    ASSERT_TRUE(foe.GetStatus(Status::KnockedBack));
    // The landing now follows itself, so the animation only ends if something other than the end
    // of the chain stops it.
    ASSERT_TRUE(game.RunUntil([&] { return !foe.m_pCombatAnimation->IsAnimationPlaying(); }));
    foe.SetHealth(0);
    game.Step();
    EXPECT_GT(Player()->GetMaxDyingAnimLength(), 0);
    EXPECT_TRUE(game.RunUntil([&] { return foe.GetDead(); }));
}

TEST(Knockback, AHeavyBlowAtTheLedgeRingsOutAFoeButNeverTheHero) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 33, 0});
    Arena::Toughen(foe);
    ASSERT_TRUE(game.BeginFight());

    // This puts the hero at x 1.2 with her back to the edge.
    PlaceBoth(foe, {2.4f, 33, 0}, xaxis);
    // Unhindered, 5 metres would take her to x -3.8, yet she has to stop on the last metre of
    // ground.
    Player()->ApplyEffect(MakeEffect(EffectRow::Knockback, Hurled, foe.GetId()));
    game.Run(4);
    EXPECT_GT(Player()->GetPosition().x, 0);
    EXPECT_LT(Player()->GetPosition().x, 1);
    EXPECT_FALSE(Player()->IsDeadOrDying());

    const uint32_t experience = Player()->m_nExperience;
    PlaceBoth(foe, {1.8f, 33, 0}, -xaxis);
    game.PressKey(Arena::HeavyStrike);
    ASSERT_TRUE(game.RunUntil([&] { return foe.GetStatus(Status::RingOut); }, 3));
    foe.ApplyEffect(MakeEffect(EffectRow::HarmonicStart, 1, {})); // Nothing stops his fall.
    ASSERT_TRUE(game.RunUntil([&] { return foe.IsDeadOrDying(); }, 3));
    // He stays down there until his body is cleared away.
    float mostSeen = 0;
    ASSERT_TRUE(game.RunUntil(
        [&] {
            const Gob* body = foe.GetBodyModel();
            mostSeen = std::max(mostSeen, body ? body->GetModAlpha() : 0);
            // Besides his disappearance, any return towards the ledge or upwards ends the run. He
            // is then still active, and the check below fails.
            return !foe.IsActive() || foe.GetPosition().x > -1 || foe.GetPosition().z > -5;
        },
        15));
    EXPECT_FALSE(foe.IsActive());
    // A body without a model counts as unseen, and no frame of the wait may have shown him.
    EXPECT_EQ(mostSeen, 0);
    EXPECT_TRUE(game.RunUntil([] { return !Player()->IsInCombatMode(); }));
    EXPECT_EQ(Player()->m_nExperience, experience + 25);
}

TEST(Knockback, NeverRingsOutABossOrAFoeWhoMustSurvive) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 33, 0});
    Arena::Toughen(foe);
    ASSERT_TRUE(game.BeginFight());
    for (const bool boss : {false, true}) {
        SCOPED_TRACE(boss);
        // Each round tests one protection alone: first a minimum health of 1 without the rank,
        // then the rank with a minimum of 0.
        foe.m_nMinimumHealth = !boss;
        foe.m_pCombatAI->m_nRankBoss = boss;
        const float health = foe.m_fHealth;
        PlaceBoth(foe, {1.8f, 33, 0}, -xaxis);
        game.PressKey(Arena::HeavyStrike);
        EXPECT_FALSE(game.RunUntil([&] { return foe.GetStatus(Status::RingOut); }, 3));
        // Without this, a blow that missed would look like a foe who can't be rung out.
        EXPECT_LT(foe.m_fHealth, health) << "the blow has hit";
        EXPECT_GT(foe.GetPosition().x, 0);
    }
}
