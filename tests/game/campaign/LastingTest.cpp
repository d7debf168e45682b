// What scripts have done to people, things and time, after a load and after a return to the area.

#include "game/campaign/RunningGame.h"

#include "engine/objects/Gob.h"
#include "engine/scene/Scene.h"
#include "game/ai/CGameObject_AI.h"
#include "game/creatures/CCreature.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CArtPlaceable.h"
#include "sound/CExoSound.h"

namespace {

// The two ways don't keep the same things: a delayed command of the player's outlasts a load but
// not a return.
enum class Way { Load, Return };

// Each test begins with a new game in testyard. Scripts given as text make the changes, and Pass()
// takes the game through a load or a return before the checks.
class Lasting : public testing::Test {
protected:
    void SetUp() override { game.NewGame("testyard"); }

    // As one of the area's objects, or as the player.
    int Run(const std::string& body, const std::string& self = "") {
        // The tag is looked up at each call, so after a load it finds the object that is there
        // now.
        return game.RunScript("int main() {\n" + body + "\nreturn 0; }",
                              self.empty() ? CObjectId(CObjectId::INVALID_OID) : game.Object(self).GetId());
    }
    // No self is named, so a question has to say whom it means, by tag or with GetPlayer().
    int Ask(const std::string& question) { return game.RunScript("int main() { return " + question + "; }"); }

    // A failed ASSERT leaves only this function; the calling test goes on and its checks fail as
    // well.
    void Pass(Way way) {
        if (way == Way::Load) {
            ASSERT_EQ(game.Save("lasting"), SaveResult::Ok);
            ASSERT_TRUE(game.Load("lasting"));
        } else {
            game.ChangeArea("testcell", "start");
            game.Step(3);
            game.ChangeArea("testyard", "start");
        }
        game.Step(3);
    }

    // Holds the creature's own speed and the game's in one number, so SetGameSpeed() shows here as
    // well as in SceneSpeed().
    static float PaceOf(const CCreature& creature) { return creature.m_fTimeFactor; }
    static float SceneSpeed() { return ActiveArea()->GetScene()->GetSceneSpeed(); }

    GameBench game;
};

} // namespace

TEST_F(Lasting, WhatOnceWasGivenToSomebodyStaysWithHim) {
    Run(R"(
        SetCreatureSpeed(self, 0.5);
        SetCreatureEmotion(self, 2);
        SetLookAtObject(self, GetObjectByTag("chest"));
        SetDoNotEnterCombatAreas(self, true);
        object pole = CreateObject(TYPE_PLACEABLE, "dropped_pole", GetLocation(self));
        AttachObjectToObject(pole, self, "WeapHook1");
        SetObjectVarLocal(self, 3, GetPlayer());
        FadeObjectAlpha(GetObjectByTag("chest"), 0.25, 0);)",
        "talker");
    game.Step(2);
    // The load after the return shows that what was brought back is also saved again.
    for (const Way way : {Way::Load, Way::Return, Way::Load}) {
        SCOPED_TRACE(way == Way::Load ? "load" : "return");
        Pass(way);
        const CCreature& talker = game.Creature("talker");
        EXPECT_FLOAT_EQ(PaceOf(talker), 0.5f);
        EXPECT_FLOAT_EQ(talker.GetBodyModel()->GetAnimationSpeed(), 0.5f);
        EXPECT_EQ(talker.m_nEmotion, ECreatureEmotions::Happy);
        EXPECT_EQ(talker.m_pAI->m_oidLookAtTarget, game.Object("chest").GetId());
        EXPECT_TRUE(talker.GetStatus(Status::DoNotEnterCombatAreas));
        EXPECT_FLOAT_EQ(game.Object("chest").AsCArtPlaceable()->GetBodyModel()->GetModAlpha(), 0.25f);
        EXPECT_TRUE(Ask(R"(GetObjectVarLocal(GetObjectByTag("talker"), 3) == GetPlayer())"));
        // The pole is the placeable made last, so back() finds it, as long as GetAll() keeps that
        // order over a load and a return.
        const std::vector<CGameObject*> things = Objects().GetAll(ObjectType::ArtPlaceable);
        EXPECT_EQ(things.back()->AsCArtPlaceable()->GetBodyModel()->Carrier(), talker.GetBodyModel());
    }
}

TEST_F(Lasting, TheGameRunsAtItsPaceAgainAfterASlowMoment) {
    // SetGameSpeed() multiplies the present speed: 0.25 times 4 is 1 again. The delay of 1.5 is
    // still running when Pass() begins.
    constexpr const char* SlowMoment = "SetGameSpeed(0.25); DelayCommand(1.5, SetGameSpeed(4));";
    for (const Way way : {Way::Load, Way::Return}) {
        for (const std::string setter : {"", "talker"}) {
            SCOPED_TRACE((way == Way::Load ? "load " : "return ") + setter);
            Run(SlowMoment, setter);
            game.Step(3);
            Pass(way);
            // On a return the player's delayed call is lost, so his slowing must go with it at
            // once. The talker's call stays with the area, so 0.25 holds until it runs.
            const float slowed = way == Way::Return && setter.empty() ? 1 : 0.25f;
            EXPECT_FLOAT_EQ(SceneSpeed(), slowed);
            EXPECT_FLOAT_EQ(PaceOf(*Player()), slowed);
            EXPECT_FLOAT_EQ(PaceOf(game.Creature("talker")), slowed);
            // Long enough for the rest of the delay, so a call that was kept has run by now.
            game.Run(2);
            EXPECT_FLOAT_EQ(SceneSpeed(), 1);
            EXPECT_FLOAT_EQ(PaceOf(*Player()), 1);
            EXPECT_FLOAT_EQ(PaceOf(game.Creature("talker")), 1);
        }
    }

    // The script for entering a trigger runs again after a load, and slows the game again.
    Player()->SetPositionFar({4, 16.5f, 0}, true);
    game.Step(3);
    // The load leaves out what the trigger has slowed, since its script would do it again; keeping
    // both would give 0.5 times 0.5, or 0.25. Here the slowing came from Run() and not from that
    // script, so 1 remains.
    Run("SetGameSpeed(0.5);", "mat");
    Pass(Way::Load);
    EXPECT_FLOAT_EQ(SceneSpeed(), 1);
}

TEST_F(Lasting, WhatOneHasSlowedAndAnotherPutRightStaysRight) {
    for (const Way way : {Way::Load, Way::Return}) {
        SCOPED_TRACE(way == Way::Load ? "load" : "return");
        // The area slows and the player puts right, so the two halves belong to different objects.
        // If only one were dropped on the way, 0.3 or 3.3333 would be left.
        game.RunScript("void main() { SetGameSpeed(0.3); SetCreatureSpeed(GetPlayer(), 0.3); }",
                       ActiveArea()->GetId());
        Run("SetGameSpeed(3.3333); SetCreatureSpeed(self, 3.3333);");
        Pass(way);
        // 0.3 times 3.3333 is 0.99999, but EXPECT_EQ asks for exactly 1, so the small remainder
        // has to be gone as well.
        EXPECT_EQ(SceneSpeed(), 1);
        EXPECT_EQ(PaceOf(*Player()), 1);
    }

    Run("SetGameSpeed(0.25);", "talker");
    // Only this call would end the talker's slowing. When it is lost on the journey, 0.25 would
    // otherwise stay for good.
    Run("DelayCommand(5, SetGameSpeed(4));");
    Pass(Way::Return);
    EXPECT_EQ(SceneSpeed(), 1) << "the player's call, which would have ended it, hasn't travelled with him";
}

// The ground's script runs again after a load. The sounds go by the speed of all, not by the player's own.
TEST_F(Lasting, SlowGroundSlowsThePlayerOnlyOnce) {
    Run("SetCreatureSpeed(self, 0.5);");
    // Both halves together make 0.25 before the load. Afterwards only the one from the player's
    // own script may be left.
    Run("SetCreatureSpeed(GetPlayer(), 0.5);", "mat");
    Pass(Way::Load);
    EXPECT_EQ(PaceOf(*Player()), 0.5f) << "his own script has halved it";
    EXPECT_FALSE(g_pExoSound->IsSlowModeOn());
}

TEST_F(Lasting, ANewcomerKeepsPaceWithTheOthers) {
    const auto make = [&] { Run(R"(CreateObject(TYPE_CREATURE, "probe", GetLocation(self));)", "talker"); };
    Run("SetGameSpeed(0.5);");
    make();
    EXPECT_FLOAT_EQ(PaceOf(game.Creature("probe")), 0.5f);
    // The second probe is made while time stands still and must take on the game's 0.5 all the
    // same. Speeds are multiplied, so 0.5 comes back to 1 below, whereas a pace of 0 would stay 0.
    ActiveArea()->StopTime(true);
    make();
    ActiveArea()->StopTime(false);
    Run("SetGameSpeed(2);");
    // Two creatures now bear the tag "probe", so the check goes over all creatures instead of
    // asking by tag.
    for (const CGameObject* creature : Objects().GetAll(ObjectType::Creature))
        EXPECT_FLOAT_EQ(PaceOf(*FindCreature(creature->GetId())), 1);
}

TEST_F(Lasting, TheDeadAreDeadAndWhoIsLeavingHasLeft) {
    Run(R"(SetHealth(CreateObject(TYPE_CREATURE, "probe", GetLocation(self)), 0);)", "talker");
    // Dying takes a while, and the body must have become inactive before the first passage.
    ASSERT_TRUE(game.RunUntil([&] { return !game.Creature("probe").IsActive(); }, 30));
    for (const Way way : {Way::Load, Way::Return}) {
        SCOPED_TRACE(way == Way::Load ? "load" : "return");
        // He is still on his way out when Pass() begins, so the passage has to finish his leaving.
        // He must then count as gone, but not as dead.
        Run(R"(SetObjectActive(GetObjectByTag("talker"), false);)");
        EXPECT_TRUE(game.Creature("talker").IsActive()) << "his leaving has no animation";
        Pass(way);
        EXPECT_FALSE(game.Creature("talker").IsActive());
        EXPECT_TRUE(Ask(R"(GetIsDead(GetObjectByTag("probe")))"));
        EXPECT_FALSE(Ask(R"(GetIsDead(GetObjectByTag("talker")))"));

        // Three orders in one script, with no step between them: the leaving begun by the second
        // must be called off by the third. This also brings him back for the next round.
        Run(R"(SetObjectActive(GetObjectByTag("talker"), true);
            SetObjectActive(GetObjectByTag("talker"), false);
            SetObjectActive(GetObjectByTag("talker"), true);)");
        game.Run(4);
        EXPECT_TRUE(game.Creature("talker").IsActive()) << "the last order counts";
    }
}

TEST_F(Lasting, TheStateOfTheSceneOutlivesALoad) {
    // Chapter 7 is only a mark by which the test sees that the timer's script has run.
    game.Add({"time_is_up.script", "void main() { SetChapter(7); }"});
    Run(R"(CutsceneEnableAllTriggers(false);
        OceanEnable(0);
        OceanEnable(1);
        SetCombatCounter(4);
        SetCombatTimerCurrent(3);
        SetCombatTimerFinish(0);
        SetCombatTimerOn(true, "time_is_up");)");
    game.Step(2);
    Pass(Way::Load);
    EXPECT_TRUE(static_cast<Scene*>(ActiveArea()->GetScene())->m_ocean.enabled);
    EXPECT_EQ(Ask("GetCombatCounter()"), 4);
    // The triggers were switched off before the save. They must stay off after the load and still
    // answer when they are switched on again.
    EXPECT_FALSE(game.Object("to_cell").IsActive());
    Run("CutsceneEnableAllTriggers(true);");
    EXPECT_TRUE(game.Object("to_cell").IsActive());
    // The timer counts from 3 down to 0 and must go on after the load. After 1 it is too early for
    // the script; after 1 and 3 more, 4 in all, the end is past.
    game.Run(1);
    EXPECT_NE(Campaign()->m_nChapter, 7);
    game.Run(3);
    EXPECT_EQ(Campaign()->m_nChapter, 7) << "the timer's script has not run";
}

TEST_F(Lasting, TimerAndCounterEndWithAJourney) {
    game.Add({"time_is_up.script", "void main() { SetChapter(7); }"});
    Run(R"(SetCombatCounter(4);
        SetCombatTimerCurrent(1);
        SetCombatTimerFinish(0);
        SetCombatTimerOn(true, "time_is_up");)");
    game.ChangeArea("testcell", "start");
    EXPECT_EQ(Ask("GetCombatCounter()"), CPanelCombatHealth::NoCounter);
    // Twice the timer's length, so a timer that had come along would have run its script by now.
    game.Run(2);
    EXPECT_NE(Campaign()->m_nChapter, 7) << "the timer's script has run in another area";
}

TEST_F(Lasting, AGiftOnTheWayIsShownAfterTheJourney) {
    // Both orders stand in one script, so the journey is already asked for when the gift is given,
    // and its panel has to wait for the new area.
    Run(R"(AddItem(GetPlayer(), items.gate_key); StartNewArea("testcell", "start");)");
    // There may be no active area during the change, so the pointer is tested before its tag.
    ASSERT_TRUE(game.RunUntil([] { return ActiveArea() && ActiveArea()->GetTag() == "testcell"; }, 1));
    EXPECT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::Reward); }, 3));
}

TEST_F(Lasting, APlotSaveThatWaitedForASceneIsMadeAfterAFightOrAJourney) {
    // Leaves the cutscene running, so the request can't be served yet and has to wait.
    const auto requestInScene = [&](const std::string& name) {
        Campaign()->StartCutscene({}, false, true);
        Campaign()->m_plotPointRequest = PlotPointRequest{CExoLocString(name.c_str())};
        game.Step(3);
    };
    const auto isSaved = [&](const std::string& name) { return exists(ArchiveOf(game, "PP_" + name)); };

    requestInScene("fight");
    Campaign()->EndCutscene(false, true, true);
    // Follows the end of the scene without a step between, so the waiting request goes straight
    // from the scene into the fight.
    Player()->StartCombatMode();
    game.Step(3);
    // A request first made during a fight is dropped, not put off. It also mustn't drive out the
    // one that has waited since the scene.
    Campaign()->m_plotPointRequest = PlotPointRequest{CExoLocString("refused")};
    game.Step(3);
    EXPECT_FALSE(isSaved("fight"));
    Player()->EndCombatMode();
    EXPECT_TRUE(game.RunUntil([&] { return isSaved("fight"); }, 3));
    EXPECT_FALSE(isSaved("refused")) << "asked for in the fight";

    requestInScene("journey");
    // The scene is never ended here; the journey itself has to end the waiting without losing the
    // request.
    game.ChangeArea("testcell", "start");
    game.Step(5);
    EXPECT_TRUE(isSaved("journey"));
}

TEST_F(Lasting, AWatcherNoticesThePlayerOnEachVisit) {
    game.Add({"watcher.objects", R"(
creature watcher from test_villager
    on perceived watcher_sees
    on lost_sight watcher_loses
)"});
    // The counts are kept on the player, in variable 5 for being seen and 6 for being lost, so
    // they travel with him.
    game.Add({"watcher_sees.script",
              "void main() { SetIntVarLocal(GetPlayer(), 5, GetIntVarLocal(GetPlayer(), 5) + 1); }"});
    game.Add({"watcher_loses.script",
              "void main() { SetIntVarLocal(GetPlayer(), 6, GetIntVarLocal(GetPlayer(), 6) + 1); }"});
    Run(R"(CreateObject(TYPE_CREATURE, "watcher", GetLocation(GetPlayer()));)");
    game.Run(2);
    EXPECT_EQ(Ask("GetIntVarLocal(GetPlayer(), 5)"), 1);
    // The watcher must still know the player after a load: a second notice would make the count 2.
    Pass(Way::Load);
    game.Run(2);
    EXPECT_EQ(Ask("GetIntVarLocal(GetPlayer(), 5)"), 1);
    // Leaving the area breaks the sight, so the return brings one loss and a new notice: 2 seen, 1
    // lost.
    Pass(Way::Return);
    game.Run(2);
    EXPECT_EQ(Ask("GetIntVarLocal(GetPlayer(), 5)"), 2);
    EXPECT_EQ(Ask("GetIntVarLocal(GetPlayer(), 6)"), 1);
}
