// What scripts do to quests, areas, saves, the pace of the game and the combat AI.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/commands/Conditions.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelPlayerStatus.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/ScreenDriver.h"
#include "game/world/CArea.h"
#include "platform/services/Analytics.h"
#include "platform/services/AnalyticsClients.h"
#include "sound/CExoSound.h"
#include "tests/game/minigame/Flights.h"

namespace {

class StoryCommands : public testing::Test {
protected:
    void SetUp() override { game.NewGame("testyard"); }
    // The body becomes a whole script, so it may hold several statements but no functions of its
    // own.
    void Run(const std::string& body) { game.RunScript("void main() {\n" + body + "\n}"); }

    GameBench game;
};

// Remembers the last screen reported to the analytics. The name is static because the object is
// given away to the analytics and the test keeps no pointer to it.
struct LastScreen : PLX::AnalyticsClients {
    void SendScreen(const std::string&, const std::string& screen) override { name = screen; }
    void SendActivation(const std::string&) override {}
    void StartSecondClient(const std::string&) override {}

    static inline std::string name;
};

TEST_F(StoryCommands, AQuestIsPlayedThrough) {
    // Group 1 needs both of its tasks before it leads on to group 2, and finishing group 2 ends
    // the quest.
    game.Add({"errand.quest", R"(
name "Errand"
group 1 all
    task 10 "Go"
    task 11 "Fetch"
    next 2
group 2
    task 20 "Return"
        next end
)"});
    const auto shows = [](PlayerStatus status) {
        return Gui().Find<CPanelPlayerStatus>()->IsStatusActive(status);
    };
    // A task of a quest that hasn't begun counts as complete, which is why unknownTask is true.
    // Starting group 1 fails while group 2 runs, but switching to it replaces group 2. Task 10
    // alone leaves group 1 open. RemoveQuest stands among the conditions and really takes the
    // quest away, so the conditions depend on their order.
    ExpectAllHold(
        game, R"(
        string quest = "errand";
        int unknownTask = GetTaskComplete(quest, 1, 10);
        int noSuchGroup = StartTaskGroup(quest, 9);
        int first = StartTaskGroup(quest, 2);
        int second = StartTaskGroup(quest, 1);
        int switched = SwitchToTaskGroup(quest, 1);
        SetTaskComplete(quest, 1, 10);)",
        {"unknownTask && !noSuchGroup", "first && !second && switched", "GetQuestActive(quest)",
         "GetTaskGroupActive(quest, 1) && !GetTaskGroupActive(quest, 2)",
         "GetTaskComplete(quest, 1, 10) && !GetTaskComplete(quest, 1, 11) && !GetTaskGroupComplete(quest, 1)",
         "RemoveQuest(quest) && !GetQuestActive(quest)",
         "GetJournalQuestExperience(\"orsas_oil\") > 0 && GetJournalQuestExperience(quest) == 0"});
    EXPECT_TRUE(shows(PlayerStatus::JournalUpdated) && !shows(PlayerStatus::TaskCompleted));

    // Only task 11 is set here, yet group 1 is finished and group 2 begins: task 10 stayed
    // complete although the quest was removed in between.
    ExpectAllHold(game, R"(
        string quest = "errand";
        SetQuestActive(quest, true);
        SetTaskComplete(quest, 1, 11);)",
                  {"GetTaskGroupActive(quest, 2) && GetQuestActive(quest)"});

    // The journal has only one icon at a time.
    Gui().Find<CPanelPlayerStatus>()->RemoveStatus(PlayerStatus::JournalUpdated);
    // The result is kept in a variable before FailQuest, because failing a completed quest takes
    // its completion away.
    ExpectAllHold(game, R"(
        string quest = "errand";
        SetTaskComplete(quest, 2, 20);
        int completed = GetQuestComplete(quest) && !GetQuestActive(quest);
        FailQuest(quest);)",
                  {"completed", "GetQuestFailed(quest) && !GetQuestComplete(quest)"});
    EXPECT_TRUE(shows(PlayerStatus::TaskCompleted));
}

TEST_F(StoryCommands, TheStoryTravelsToTheNextAreaAndEndsInTheMenu) {
    // The script runs on after it has asked for the new area, so the romance index is still set.
    // An area state keeps 16 bits: 65536 + 7 reads back as 7. A recipe already known and the
    // recipe -1 are not added.
    Run(R"(SetChapter(3);
        SetAreaState("testyard", 65536 + 7);
        AddKnownRecipe(4);
        AddKnownRecipe(4);
        AddKnownRecipe(-1);
        StartNewArea("testcell", "start");
        SetRomanceIndex(2);)");
    // There may be no active area during the change, so the pointer is tested before its tag.
    ASSERT_TRUE(game.RunUntil([] { return ActiveArea() && ActiveArea()->GetTag() == "testcell"; }, 1));
    // The waypoint is called start and is found by START, as tags are compared without regard to
    // case. The distance to a missing object is -1, hence the lower bound.
    ExpectAllHold(game, "string tag = \"START\";",
                  {"GetChapter() == 3 && GetAreaState(\"testyard\") == 7",
                   "GetTagOfAreaFrom() == \"testyard\" && GetLoadedFromAreaTransition()",
                   "GetDistanceToObject(GetWaypointByTag(tag)) >= 0 && "
                   "GetDistanceToObject(GetWaypointByTag(tag)) < 1"});
    EXPECT_EQ(Player()->m_lstRecipes, std::vector<int32_t>{4});
    EXPECT_EQ(Player()->m_cPlayerStats.m_nRomance, 2);
    EXPECT_EQ(Options().m_nShellChapter, 3);

    game.Run(2);
    Run("RequestPlotPointSave(\"\", \"\", text.ok);");
    game.Step(2);
    // Find gives a position, or -1 if the text isn't there. The name of the save must contain the
    // text passed as the third argument.
    EXPECT_GE(CCampaign::GetMostRecentSavegame().Find("PP_OK"), 0)
        << CCampaign::GetMostRecentSavegame().CStr();

    // The recording client has to be in place before the analytics start and before the script
    // ends the game, or the screen would go unnoticed.
    PLX::ReplaceAnalyticsClients(std::make_unique<LastScreen>());
    PLX_AnalyticsInit("id", nullptr, nullptr);
    Run("EndGame(\"\");");
    EXPECT_EQ(LastScreen::name, "Ending");
    EXPECT_TRUE(game.RunUntil([] { return !Campaign(); }, 1));
}

TEST_F(StoryCommands, AFlightIsAskedForWithTheWayBackSaved) {
    Run(R"(StartMinigame(3, "testcell", "start");)");
    // The command only leaves a request with the application. No flight runs in this test.
    const auto* request = dynamic_cast<const CRebootInfoMiniGame*>(App().GetRebootInfo());
    ASSERT_TRUE(request);
    EXPECT_EQ(request->m_nGroup, 3);
    // The state was saved before the flight, already pointing at the area to return to, so loading
    // it leads to testcell and not back to the test yard.
    ASSERT_TRUE(game.Load(WorkingFolderName));
    EXPECT_STREQ(ActiveArea()->GetTag().CStr(), "testcell");
}

TEST(MinigameCommands, AnAcceptedOfferLeadsThroughTheChoiceOfWeaponsAndBackWithTheScore) {
    GameBench game(BareLevel("60 eol\n"));
    game.NewGame("testyard");
    ScreenDriver player(game, Device::Mouse);
    constexpr int FirstCharm = 60, Charms = 4;
    for (int item = FirstCharm; item < FirstCharm + Charms; ++item)
        Player()->AcquireItem(item, 1, true);
    // Before a flight has been flown its score reads as -1.
    ExpectAllHold(game, R"(MGConfirmation(0, "testcell", "start");)", {"GetMGStats(0) == -1"});
    player.Press("ButtonOk");
    player.Press("ButtonStart");
    WaitForControls(game);

    // The score is set by hand once the flight takes input, and the flight is stopped without
    // being played. The story must then resume in the area named in the offer, unpaused and with
    // this score.
    Ship().m_nScore = 1234;
    g_pMiniGame->Stop();
    ASSERT_TRUE(game.RunUntil([] { return ActiveArea() && ActiveArea()->GetTag() == "testcell"; }, 1));
    game.Step(2);
    EXPECT_FALSE(App().m_bGamePaused);
    ExpectAllHold(game, "", {"GetMGStats(0) == 1234 && GetMGStats(1) == 0"});
}

// The factors are applied to the current speed: 0.5 twice gives 0.25, and 4 brings it back to 1.
// Powers of two are exact as floats, so they can be compared without a tolerance. The slow sound
// goes on and off with the speed.
TEST_F(StoryCommands, SpeedsMultiply) {
    const CCreature& talker = game.Creature("talker");
    Run("SetGameSpeed(0.5); SetGameSpeed(0.5);");
    EXPECT_EQ(talker.m_fTimeFactor, 0.25f);
    EXPECT_TRUE(g_pExoSound->IsSlowModeOn());
    Run("SetGameSpeed(4);");
    game.Run(1);
    EXPECT_EQ(Player()->m_fTimeFactor, 1);
    EXPECT_FALSE(g_pExoSound->IsSlowModeOn());
}

TEST_F(StoryCommands, ATemperReachesTheCombatAIOnlyWithoutATemplate) {
    CCreature& foe = game.Creature("foe");
    const std::string findFoe = "object foe = GetObjectByTag(\"foe\");";
    // Values out of range are limited or refused: 12 becomes 9, the favored move 4 leaves 2 in
    // place, and state 6 can't be set. The player takes a recovery time but no combat team.
    // Clearing the attack pattern returns false although it works, so that result doesn't mean
    // failure.
    ExpectAllHold(
        game, findFoe + R"(
        SetAggressivenessValue(foe, 12);
        SetRecoveryTime(foe, 77);
        SetCombatProbabilities(foe, 1, 1, 0, 0, 0, 0.5);
        SetFavoredMove(foe, 2);
        SetFavoredMove(foe, 4);
        SetRecoveryTime(self, 5);
        SetCombatTeam(self, 5);)",
        {"GetAggressivenessValue(foe) == 9 && GetFavoredMove(foe) == 2",
         "GetAttackProbability(foe) == 1 && GetIdleProbability(foe) == 0.5",
         "GetRecoveryTime(self) == 5 && GetCombatTeam(self) == 0",
         "SetAttackPattern(foe, 1) && GetAttackPattern(foe) == 1",
         "!SetAttackPattern(foe, 0) && GetAttackPattern(foe) == 0 && GetAttackPattern(nobody) == -1",
         "SetAvoidCombatState(foe, AI_HEAL, 3) && GetAvoidCombatState(foe, AI_HEAL) == 3",
         "!SetAvoidCombatState(foe, 6, 1) && GetAILevel(GetWaypointByTag(\"start\")) == -1"});
    // The script's value is remembered but not yet used by the combat AI. It arrives only when the
    // default style is switched off and the template cleared.
    EXPECT_NE(foe.m_pCombatAI->m_nRecoveryTime, 77);
    Run(findFoe + "SetUseDefaultStyleAI(foe, false); SetCombatTemplate(foe, 0);");
    EXPECT_EQ(foe.m_pCombatAI->m_nRecoveryTime, 77);
}

} // namespace
