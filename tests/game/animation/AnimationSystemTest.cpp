/*
 * Plays animations on creatures of a running game and asks the animation system what is current
 * after given times. Most tests begin with MeetTalker, then request an animation, run the game and
 * compare what Playing returns. Requests pass through priorities, transitions and table lookups,
 * so the animation that plays can differ from the one asked for. The last test supplies its own
 * table to reach the unusual cases.
 */
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CAnimationSystem.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/world/CRules.h"
#include "support/Diagnostics.h"

#include <gtest/gtest.h>

namespace {

constexpr AnimationId Use{50}, Chat{52};

// A creature with nothing current gives None, so results can be compared without a check for null.
AnimationId Playing(CCreature& creature) {
    const CAnimation* current = Animations().GetCurrentAnimation(&creature);
    return current ? current->m_nAnimationId : AnimationId::None;
}

// Starts the game and has to come before other use of it. The body is made to animate because the
// tests expect animations to advance and end by game time. A load replaces the creature, so the
// reference returned here must not be used after one.
CCreature& MeetTalker(GameBench& game) {
    game.NewGame("testyard");
    CCreature& talker = game.Creature("talker");
    talker.GetBodyModel()->SetForceAnimate(true);
    return talker;
}

TEST(AnimationSystem, AGestureBlocksRestAndIsFollowedByIt) {
    GameBench game;
    CCreature& talker = MeetTalker(game);
    ASSERT_TRUE(talker.SetAnimation(Use));
    // The refusal leaves the running gesture alone, as the check half a second later shows.
    EXPECT_FALSE(talker.SetAnimation(Chat));
    game.Run(0.5f);
    EXPECT_EQ(Playing(talker), Use);
    game.Run(1);
    EXPECT_EQ(Playing(talker), AnimationId::Pause);

    // The gesture is started again so that the forced request has something to break through.
    ASSERT_TRUE(talker.SetAnimation(Use));
    CAnimation forced(Chat, talker.GetId());
    forced.m_nFlags = RequestFlag::Forced;
    EXPECT_EQ(Animations().PlayAnimation(forced), PlayResult::Played);
}

TEST(AnimationSystem, ATransitionIsPlayedAndMeasuredFirst) {
    GameBench game;
    CCreature& talker = MeetTalker(game);
    CAnimation measured(AnimationId::Collapse, talker.GetId());
    // The length is that of the transition and the animation together, 2.5 seconds. Measuring must
    // not start either, so the talker is still at rest.
    EXPECT_NEAR(Animations().CalculateAnimationLength(measured), 1.5f + 1, 0.01f);
    EXPECT_EQ(Playing(talker), AnimationId::Pause);

    ASSERT_TRUE(talker.SetAnimation(AnimationId::Collapse));
    game.Run(1);
    EXPECT_EQ(Animations().GetAnimationName(Playing(talker)), "diebck1");
    game.Run(3);
    // After 4 seconds the 2.5 are long over, yet the figure stays in Collapse and does not return
    // to rest.
    EXPECT_EQ(Playing(talker), AnimationId::Collapse);
}

TEST(AnimationSystem, OnlyFiguresThatHaveTwitchesPlayThemAndReturnToRest) {
    GameBench game;
    CCreature& talker = MeetTalker(game);
    std::vector<AnimationId> heroPlayed{AnimationId::Pause};
    // Records changes, not frames, and stops at five entries or after 20 seconds of game time.
    for (int frame = 0; frame < 20 * GameBench::FramesPerSecond && heroPlayed.size() < 5; ++frame) {
        game.Step();
        // The waits between the twitches pass quickly.
        if (Playing(*Player()) == AnimationId::Pause)
            Animations().Update(0.5f);
        if (Playing(*Player()) != heroPlayed.back())
            heroPlayed.push_back(Playing(*Player()));
        ASSERT_EQ(Playing(talker), AnimationId::Pause);
    }
    constexpr AnimationId LookUp{60};
    EXPECT_EQ(heroPlayed,
              (std::vector{AnimationId::Pause, LookUp, AnimationId::Pause, LookUp, AnimationId::Pause}));
}

TEST(AnimationSystem, ARunningAnimationGoesOnAfterALoad) {
    GameBench game;
    ASSERT_TRUE(MeetTalker(game).SetAnimation(AnimationId::Gesture));
    game.Run(1);
    game.Save("waving");
    ASSERT_TRUE(game.Load("waving"));
    float time = 0;
    // The position in the animation is saved as well: after 1 second of play it continues near 1
    // instead of at 0.
    ASSERT_TRUE(game.Creature("talker").GetBodyModel()->GetAnimation("wave", &time, nullptr));
    EXPECT_NEAR(time, 1, 0.2f);
    // The loaded creature needs the setting again, or its animation could not be relied on to run
    // out.
    game.Creature("talker").GetBodyModel()->SetForceAnimate(true);
    game.Run(2);
    EXPECT_TRUE(game.Creature("talker").m_pAnimBase->IsAnimationPlaying(AnimationId::Pause));
}

TEST(AnimBase, AFigureInOnePieceGetsItsOwnTexturesBack) {
    GameBench game;
    CCreature& talker = MeetTalker(game);
    const auto wears = [&](const char* texture) {
        // Used for its answer: it succeeds when the body has a texture of that name.
        return talker.GetBodyModel()->SetTextureAttributes(texture, "");
    };
    // The empty part name stands for a figure that is not divided into parts.
    ASSERT_TRUE(talker.m_pAnimBase->ReplaceTexture({}, "quay_map", false));
    ASSERT_TRUE(wears("quay_map"));
    EXPECT_TRUE(talker.m_pAnimBase->RestoreTexture());
    EXPECT_FALSE(wears("quay_map"));
}

TEST(AnimationSystem, FindsVariantsAndSurvivesTablesThatGoRoundInCircles) {
    // Rows 10 and 11 name each other as their wounded form, 12 has itself as its transition, and
    // 13 and 14 have one another. Rows 21 to 23 are variants, listed with their source rows and
    // the flags they need.
    GameBench game({BenchSource{"animations.table", R"(
columns Label Name Speed Combat Wounded Priority Loop Flags NoLook Blend A B Groups In InFrom Sync Sources ModFlags
gaps    -     -    1     -      -       1        1    0     0      -1    - - 1
0  - -  walk
8  - -  pause
10 - -  chat   1  -  11
11 - -  wave   1  -  10
12 - -  use    1  -  -  1 1 0 0 -1 - - 1  12 1
13 - -  lookup 1  -  -  1 1 0 0 -1 - - 1  14 1
14 - -  wave   1  -  -  1 1 0 0 -1 - - 1  13 1
20 - -  walk
21 - -  jog    1  -  -  1 1 0 0 -1 - - 1  -  - - 20      1
22 - -  run    1  -  -  1 1 0 0 -1 - - 1  -  - - "20;21" 3
23 - -  sneak  1  -  -  1 1 0 0 -1 - - 1  -  - - 22      4
)"}});
    CCreature& talker = MeetTalker(game);
    // Row 22 needs both bits of 3, so flags of 2 leave row 20 as it is, while 3 selects 22. No row
    // has 8, so that changes nothing either.
    for (const auto& [flags, variant] : {std::pair{0, 20}, {1, 21}, {2, 20}, {3, 22}, {5, 23}, {8, 20}}) {
        talker.m_nExtraAnimModFlags = flags;
        EXPECT_TRUE(talker.SetAnimation(AnimationId{20}));
        EXPECT_EQ(RowOf(Playing(talker)), variant) << flags;
    }

    const RecordedWarnings warnings;
    for (const int row : {12, 13}) {
        warnings.texts.clear();
        // Returning to rest first gives both rows the same starting point. The circle must end
        // with the animation accepted and exactly one warning.
        talker.SetAnimation(AnimationId::Pause);
        EXPECT_TRUE(talker.SetAnimation(AnimationId{row}));
        EXPECT_EQ(warnings.texts.size(), 1u);
    }
    // Low health leads the lookup into the wounded column, where rows 10 and 11 point at each
    // other. It has to come to an end and still name an animation.
    talker.SetHealth(5);
    EXPECT_NE(g_pRules->m_animations.ConvertAnimVersion(AnimationId{10}, &talker), AnimationId::None);
}

} // namespace
