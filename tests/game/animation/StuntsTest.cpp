/*
 * Plays stunt animations on creatures during a cut-scene and checks what they leave behind: the
 * conversation's wait count, the stunt flag, the body's scale, the pose of one who dies, and
 * props. The fixture opens a conversation and then a cut-scene around the talker, and Perform adds
 * stunts to it. End closes the two again and runs two frames, so that the tests look at a settled
 * state.
 */
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCutsceneStuntModelManager.h"
#include "game/campaign/CCampaign.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/support/Spawning.h"

#include <gtest/gtest.h>

namespace {

class Stunts : public testing::Test {
protected:
    Stunts() {
        game.NewGame("testyard");
        talker = &game.Creature("talker");
        talker->m_pAI->StartConversation(Player()->GetId(), "testtalk", 0, false);
        Campaign()->StartCutscene(talker->GetId(), false, true);
        stunts = Campaign()->GetStuntModelManager();
    }

    void Perform(const char* animation) {
        stunts->AddStuntModel(talker->GetId(), "pole_style", animation, talker, false, false, true,
                              CCutsceneStuntModelManager::KeepHeight);
    }

    void End() {
        Campaign()->EndCutscene(false, true, true);
        talker->m_pAI->StopConversation();
        game.Step(2);
    }

    GameBench game;
    CCreature* talker;
    CCutsceneStuntModelManager* stunts;
};

TEST_F(Stunts, HoldTheConversationOnceUntilTheLastOneHasEnded) {
    // The second stunt starts at 0.3 s. The count is read at 0.9 s and is 1 although two stunts
    // were added, so they share one wait. At 1.3 s it is 0.
    Perform("m1");
    game.Run(0.3f);
    Perform("m2");
    game.Run(0.6f);
    EXPECT_EQ(talker->m_pAI->m_nConversationWaitCount, 1);
    game.Run(0.4f);
    EXPECT_EQ(talker->m_pAI->m_nConversationWaitCount, 0);

    // The flag outlasts the animations: it goes with the end of the scene, as does the loaded
    // animation set.
    EXPECT_TRUE(talker->HasFlag(GameObjectFlag::Stunt));
    End();
    EXPECT_FALSE(talker->HasFlag(GameObjectFlag::Stunt));
    EXPECT_FALSE(talker->GetBodyModel()->IsAddInAnimationLoaded("pole_style"));
}

TEST_F(Stunts, LeaveTheirPerformersAsTallAsBefore) {
    constexpr float Large = 1.05f;
    CCreature& villager = SpawnCreature("test_villager", {6, 7, 0});
    villager.Deactivate(0);
    // The size changes while the creature is inactive. The first expectation makes sure that the
    // models have taken it up before the stunt begins.
    villager.m_fSize = Large;
    villager.Activate();
    const auto scales = [&] {
        // A body without a head model of its own counts as having the right head size.
        return std::pair(villager.GetBodyModel()->m_scale,
                         villager.GetHeadModel() ? villager.GetHeadModel()->m_scale : Large);
    };
    EXPECT_EQ(scales(), std::pair(Large, Large));
    // A height of 1.2 instead of KeepHeight gives the end of the scene something to undo: both
    // scales must come back to 1.05, not to 1.
    stunts->AddStuntModel(villager.GetId(), "pole_style", "m1", &villager, false, false, true, 1.2f);
    game.Run(1);
    End();
    EXPECT_EQ(scales(), std::pair(Large, Large));
}

// The set of a style has a fall of its own.
TEST_F(Stunts, LetTheirPerformerFallWhoDiesAsTheSceneEnds) {
    game.Add(
        {"wave.figure", "supermodel human\nanimation wave length=1\n    key 0\n        hips 0 0 0  0 0 0\n"});
    for (const auto& [set, animation] : {std::pair{"wave", "wave"}, {"pole_style", "m1"}}) {
        SCOPED_TRACE(set);
        CCreature& villager = SpawnCreature("test_villager", {6, 7, 0});
        game.Step(2);
        Campaign()->StartCutscene(villager.GetId(), false, true);
        stunts->AddStuntModel(villager.GetId(), set, animation, nullptr, false, false, false,
                              CCutsceneStuntModelManager::KeepHeight);
        game.Run(0.5f);
        // Death comes after 0.5 s, halfway through the one-second wave, and the scene goes on for
        // another 0.5 s before it ends.
        villager.SetHealth(0, true);
        game.Run(0.5f);
        Campaign()->EndCutscene(false, true, true);
        game.Run(2);
        Vector head{};
        // This has to be an assertion: a head left at zero would pass the height check below.
        ASSERT_TRUE(villager.GetBodyModel()->GetPartPosition("HeadBone", &head, nullptr));
        EXPECT_LT(head.z, 0.5f);
    }
}

TEST_F(Stunts, PropsFollowTheirCarrierAndOutliveItsBody) {
    Perform("m1");
    ASSERT_TRUE(stunts->LoadProp("lamp_pole", "pole"));
    // A tag that is already taken by a prop is refused.
    EXPECT_FALSE(stunts->LoadProp("lamp_pole", "pole"));
    ASSERT_TRUE(stunts->AttachProp("pole", "TALKER", "WeapHook1"));
    game.Step(5);
    Vector hand;
    talker->GetBodyModel()->GetPartPosition("WeapHook1", &hand, nullptr);
    EXPECT_LT(magnitude(stunts->FindStuntModelByStuntTag("pole")->GetModel()->GetPosition() - hand), 0.01f);

    // The body that carries the pole is exchanged in mid-scene. The scene must still end in order,
    // and the wait must not stay behind with the old body.
    talker->Transform(0, -1);
    game.Step(2);
    End();
    EXPECT_EQ(talker->m_pAI->m_nConversationWaitCount, 0);
    EXPECT_FALSE(stunts->LoadProp("lamp_pole", "pole"));
}

} // namespace
