// What the commands of styles, moves, targets and combat areas do.

#include "engine/scene/CZypCamera.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraCombat.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/Arena.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/commands/Conditions.h"

namespace {

// Declarations that are put in front of a script's own statements. They are worked out anew in
// each script from where the creatures stand at that moment, so a test that moves one nearer to
// the player than the other swaps foe and other.
const std::string Names = R"(
    object arena = GetObjectByTag("arena");
    object foe = FindNearestToObject(GetPlayer(), TYPE_CREATURE);
    object other = FindNearestToObject(GetPlayer(), TYPE_CREATURE, 1);
)";

TEST(StyleCommands, GiveStylesAndTheirQuickSlots) {
    GameBench game;
    game.NewGame("testyard");
    constexpr int Cinder = 2, Snuffer = 3, Bell = 4, Empty = CStyleMapping::Empty;
    // Slots 1 and 2 are the free ones. Style 0 is a real style here and not a mark for a free
    // slot, so the other slots count as taken.
    Player()->m_cStyleMapping.m_nStyles = {0, Empty, Empty, 0, 0, 0, 0, 0, 0, 0};
    Player()->m_lstRewardStyles.clear();
    // The style count rises by 2, for cinder and snuffer: the second cinder adds nothing and bell
    // is removed again. Positions count from 0, so before + 2 is one past the end and gives -1.
    // SetCurrentStyle is handed 0x10002 and must end up with style 2.
    ExpectAllHold(
        game, R"(
        int before = GetNumberOfStyles(self);
        AddCombatStyle(self, styles.cinder, 1, QUICK_SLOT_FROM + 3);
        AddCombatStyle(self, styles.cinder, 1, QUICK_SLOT_ANY);
        AddCombatStyle(self, styles.snuffer, 1, QUICK_SLOT_FROM + 9, false);
        AddCombatStyle(self, styles.bell, 1, 12);
        AddCombatStyle(self, styles.bell, 1, 255);
        AddCombatStyle(self, styles.bell, 1, -1);
        RemoveCombatStyle(self, styles.bell);
        MapStyleToQuickBar(styles.bell, 0);
        MapStyleToQuickBar(styles.snuffer, 4);
        SetCurrentStyle(self, 0x10000 + styles.cinder);
        int points = GetUnspentStylePoints();
        AddCombatStylePoints(self, 3);)",
        {
            "GetNumberOfStyles(self) == before + 2 && !GetHasStyle(self, styles.bell)",
            "GetStyle(self, before) == styles.cinder && GetStyle(self, before + 2) == -1",
            "GetCurrentStyle(self) == styles.cinder && GetCombatStyleLevel(self, styles.cinder) == 1",
            "GetStyleType(styles.snuffer) == 4 && GetStyleType(1000) == -1",
            "GetUnspentStylePoints() == points + 3",
            "!PlayCombatAnimation(self, true, 2) && GetStyleOfHarmonicCombo(self) == -1",
        });
    // The two calls for cinder fill the free slots 1 and 2. Snuffer takes slot 9 from style 0 and
    // is then mapped to slot 4 as well. Bell's slot numbers 12, 255 and -1 change nothing, nor
    // does mapping it to slot 0 after it was removed.
    EXPECT_EQ(Player()->m_cStyleMapping.m_nStyles,
              (std::array{0, Cinder, Cinder, 0, Snuffer, 0, 0, 0, 0, Snuffer}));
    // Cinder and bell are listed once each although they were added repeatedly, and bell stays
    // after its removal. Snuffer is missing because it was added with false as the last argument.
    EXPECT_EQ(Player()->m_lstRewardStyles, (std::vector<uint32_t>{Cinder, Bell}));
}

TEST(CombatCommands, StageAFight) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 33, 0});
    CCreature& other = game.AddFoe("sandbag", {16, 30, 0});
    // The foes should neither act on their own nor fall early, or the positions and health
    // compared below would not be the work of the scripts.
    for (CCreature* creature : {&foe, &other}) {
        Arena::Toughen(*creature);
        creature->DisableCreatureCombatAIFromScripting(true);
    }
    ASSERT_TRUE(game.BeginFight());
    // The first condition on LockCombatTarget depends on this: locking the foe fails because he is
    // the target already.
    ASSERT_EQ(Arena::Target(), foe.GetId());

    // These conditions also act, so their order counts. The target goes from foe to other and back
    // to foe, and the foe may lock the player but not his own companion.
    ExpectAllHold(
        game, Names,
        {
            "GetIsInCombat() && GetIsObjectInCombatMode(foe) && !GetIsLastParticipantInCombatArea(foe)",
            "!LockCombatTarget(self, foe) && LockCombatTarget(self, other)",
            "GetPlayerCreatureCombatTarget() == other && LockCombatTarget(self, foe)",
            "LockCombatTarget(foe, self) && !LockCombatTarget(foe, other) && UnlockCombatTarget(foe)",
        });
    game.RunScript("void main() {" + Names +
                   "CombatMoveCreature(other, self, STEP_BY_FACING, 0, -1, [16, 33, 0]); }");
    // The step takes time, and the flag stays set until it ends, so the position is not compared
    // before that.
    ASSERT_TRUE(game.RunUntil([&] { return !other.m_bCutsceneMove; }));
    EXPECT_LT(magnitude(other.GetPosition() - Vector{16, 33, 0}), 0.5f);

    // He walks up to the foe by himself.
    const float health = foe.m_fHealth;
    game.RunScript("void main() {" + Names + "PerformStyleMove(self, foe, mv_quayside.straight); }");
    ASSERT_TRUE(game.RunUntil([&] { return foe.m_fHealth < health; }));
    // Lets the move finish, so that the questions about the last damager are asked after the blow
    // is fully dealt with.
    game.Run(2);
    // Runs on the foe, so self is the one who was hit. The last condition starts the animation
    // that the next expectation looks for.
    ExpectAllHold(game, "",
                  {"GetLastDamager() == GetPlayer() && GetLastDamagerStyle(self) == styles.quayside",
                   "GetLastHostileAttacker() == GetPlayer()",
                   "PlayCombatAnimation(self, true, mv_wader.claw)"},
                  foe.GetId());
    EXPECT_TRUE(foe.m_pCombatAnimation->IsAnimationPlaying());

    const auto plays = [&] { return foe.m_pCombatAnimation->IsAnimationPlaying(); };
    game.RunScript("void main() { PlayCombatAnimation(self, false, 2, false, REPEAT_ENDLESSLY); }",
                   foe.GetId());
    game.Run(5);
    // An endless animation may pause between two rounds, so it is enough that it is seen playing
    // within half a second.
    EXPECT_TRUE(game.RunUntil(plays, 0.5f));
    game.RunScript("void main() { ClearCombatAnimations(self); }", foe.GetId());
    // The same wait must now run out, which shows that no further round begins, not just that the
    // current one has stopped.
    EXPECT_FALSE(game.RunUntil(plays, 0.5f));

    // No number may be taken for a place in a table, and no step that is left out may hold the player.
    ExpectAllHold(game, Names + R"(
        int played = 0;
        for (int i = 0; i < 3; i++) {
            int wild = -1;
            if (i == 1) wild = 255;
            if (i == 2) wild = 0x7FFFFFFF;
            played += PlayCombatAnimation(self, true, wild) + PlayCombatAnimation(self, false, wild);
            PerformStyleMoveNoQueue(self, foe, wild, wild, wild, wild, wild, wild);
            CombatMoveCreature(other, self, wild, wild, wild);
            SetOverrideCombatStance(foe, wild);
        }
        CombatMoveCreature(self, nobody, STEP_BACK, 0);)",
                  {"played == 0"});
    // The script has passed -1, 255 and 0x7FFFFFFF in turn wherever a number is taken. The sum
    // over its six PlayCombatAnimation calls is 0, so none of them claimed to play. This wait
    // gives a wrongly accepted step or move time to show itself.
    game.Run(2);
    // The step back from nobody has no one to measure from. Were the flag left set, the player
    // would stay bound to a step that never ends.
    EXPECT_FALSE(Player()->m_bCutsceneMove);
    EXPECT_EQ(Player()->m_nCutsceneMove, CCreature::NoCutsceneMove);
    // A strike by key proves that the player still obeys after all the refused calls.
    game.PressKey(Arena::Strike);
    EXPECT_TRUE(game.RunUntil([] { return Player()->m_pCombatAnimation->IsAnimationPlaying(); }, 0.5f));
}

TEST(CombatAreaCommands, RunTheAreaItsRewardsAndItsTimer) {
    // The timer runs this script when it is up. It puts the area on hold, which is how the fight
    // below ends without a blow.
    Arena game({BenchSource{"time_up.script", R"(void main() {
        SetCombatAreaActive(GetObjectByTag("arena"), COMBAT_AREA_HELD); })"}});
    game.AddFoe("sandbag", {10, 33, 0}).SetTag("foe");
    ASSERT_TRUE(game.BeginFight());
    // Three of the four parts of the reward are given: 40 * 3 / 4 = 30 silver is paid, and 10
    // silver with a weight of 1 remains. With two participants the highest index is 1, and index 2
    // gives nobody. The tag is found although "Foe" and "foe" differ in case.
    ExpectAllHold(
        game, Names + R"(
        AddCombatAreaParticipant(arena, foe);
        SetRewardActive(arena, true);
        SetRewardSilver(arena, 40);
        SetRewardWeight(arena, 4);
        SetRewardPowerUpClass(arena, "any");
        int silver = GetGold();
        GiveAreaReward(arena, 3);
        SetCombatCounter(5);
        SetCombatTimerCurrent(121);
        SetCombatTimerFinish(120);
        SetCombatTimerOn(true, "time_up");)",
        {
            "GetIsCombatAreaActive(arena) && GetCombatAreaTotalParticipants(arena) == 2",
            "GetCurrentCombatArea(foe, 0, true) == arena && GetIsObjectInCombatArea(self)",
            R"(GetCombatAreaParticipantByTag(arena, "Foe") == foe)",
            "GetCombatAreaParticipantByIndex(arena, 1) != nobody",
            "GetCombatAreaParticipantByIndex(arena, 2) == nobody",
            "GetGold() == silver + 30 && GetRewardSilver(arena) == 10 && GetRewardWeight(arena) == 1",
            R"(GetRewardPowerUpClass(arena) == "any" && GetRewardPowerUpClass(foe) == "")",
            "GetCombatCounter() == 5 && GetCombatTimerCurrent() == 121 && GetCombatTimerOn()",
        });
    // The timer stands at 121, just 1 from its finish at 120, so it is soon up and its script ends
    // the player's combat mode.
    ASSERT_TRUE(game.RunUntil([] { return !Player()->IsInCombatMode(); }));
    // With true as third argument, GetCurrentCombatArea passes over an area that is not active,
    // and without it the same area is still found. Removing the foe leaves one participant.
    ExpectAllHold(game, Names + "RemoveFromAllCombatAreas(foe);",
                  {"!GetIsCombatAreaActive(arena) && !GetCombatTimerOn()",
                   "GetCurrentCombatArea(self, 0, true) == nobody && GetCurrentCombatArea(self) == arena",
                   "GetCombatAreaTotalParticipants(arena) == 1"});
}

TEST(CombatAreaCommands, PayARowOfTheAreasRewardsWhole) {
    // The area names the table "finds" as its rewards, and GiveRewardOfRow looks the row up there
    // by its label.
    GameBench game({{"trial.area", "layout testcell\nrewards finds\nwaypoint start at 1 1 0\n"},
                    {"finds.table", "columns Experience:int Silver:int\n0 amphora 10 40\n"}});
    game.NewGame("trial");
    // The row pays its full 40 silver and 10 experience. The unknown row comes second, so anything
    // it paid would spoil both sums.
    ExpectAllHold(game, R"(
        int silver = GetGold();
        int experience = GetXP();
        GiveRewardOfRow(self, 1, "amphora");
        GiveRewardOfRow(self, 1, "no such row");)",
                  {"GetGold() == silver + 40 && GetXP() == experience + 10"});
}

TEST(CombatAreaCommands, ChooseTheViewAndSpareTheFighters) {
    Arena game;
    const auto run = [&](const std::string& body) { game.RunScript("void main() {" + Names + body + "}"); };
    // Switched off before the foe arrives, so that no fight starts until the loop has set an
    // angle.
    run("SetCombatAreaActive(arena, COMBAT_AREA_OFF);");
    CCreature& foe = game.AddFoe("sandbag", {10, 32, 0});
    foe.DisableCreatureCombatAIFromScripting(true);
    game.Step(2);
    for (const int angle : {-40, 40}) {
        run("SetCombatAreaActive(arena, COMBAT_AREA_OFF);");
        // The angle is an initial one, so the second round must first leave the combat camera of
        // the first. Otherwise the old fight's camera could answer for the new angle.
        ASSERT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::Exploration; }));
        run("SetInitialCombatCameraAngle(arena, " + std::to_string(angle) + ");" +
            "SetCombatAreaActive(arena, COMBAT_AREA_ON);");
        ASSERT_TRUE(game.BeginFight());
        EXPECT_EQ(Player()->m_pCamTransitionManager->m_pCombatCamera->m_fAngle, angle);
        game.Run(1); // The camera glides there.
        // A camera looks along its own negative z axis. From the hero's right it looks towards
        // negative x, so the sign of view.x is turned round for a positive angle.
        const Vector view = MainCamera()->GetOrientation() * -zaxis;
        EXPECT_GT(angle > 0 ? -view.x : view.x, 0.1f) << "A positive angle puts the camera to the hero's right.";
    }

    const std::string hurt = "ApplyEffectToObject(foe, DURATION_INSTANT, EffectDamageHealth(5));";
    const float health = foe.m_fHealth;
    // The same 5 points of damage are dealt twice, so the difference in health can come from the
    // switch alone.
    run("SetCombatAreaInvulnerable(arena, true);" + hurt);
    EXPECT_EQ(foe.m_fHealth, health);
    run("SetCombatAreaInvulnerable(arena, false);" + hurt);
    EXPECT_LT(foe.m_fHealth, health);
}

TEST(CombatAreaCommands, AScriptOpensTheFightAndEndsItAfterASurrender) {
    // Combat is off at first, so the fight waits for a script. The opening then saves before it
    // sets the chapter to 2, and the end of the test relies on that order.
    GameBench game({{"duel.area", R"(layout testyard
waypoint start at 10 30 0
trigger arena at 10 29 0
    box 20 22
    combat off
    on fight_start opening
creature foe from brawler at 10 32 0 facing 180
)"},
                    {"opening.script", "void main() { SaveCombatRetry(); SetChapter(2); }"}});
    game.NewGame("duel");
    CCreature& foe = game.Creature("foe");
    const float health = Player()->m_fHealth;
    game.RunScript("void main() {" + Names + "SetCombatAreaActive(arena, COMBAT_AREA_ON); }");
    game.Run(5);
    // Chapter 2 shows that the opening ran, and therefore that its save was made.
    ASSERT_EQ(Campaign()->m_nChapter, 2);
    EXPECT_EQ(Player()->m_fHealth, health) << "The foe waits for the script.";

    // Two things in one script: the minigame must be refused because a fight is on, and
    // SubCombatEnd lets the foe attack, who had held back until now.
    game.RunScript("void main() {" + Names +
                   R"(StartMinigame(0, "testcell", "start"); SubCombatEnd(arena); })");
    EXPECT_TRUE(game.RunUntil([&] { return Player()->m_fHealth < health; }));
    EXPECT_FALSE(App().m_bGamePaused) << "No flight starts during a fight.";

    // Runs on the foe, so it is he who gives up. That takes him out of combat mode and leaves the
    // player without a target, but the area itself is switched off separately below.
    game.RunScript("void main() { SurrenderToEnemies(); }", foe.GetId());
    game.Run(1);
    EXPECT_FALSE(foe.IsInCombatMode() || Arena::Target().IsValid());
    game.RunScript("void main() {" + Names + "SetCombatAreaActive(arena, COMBAT_AREA_OFF); }");
    EXPECT_TRUE(game.RunUntil([] { return !Player()->IsInCombatMode(); }));

    // Goes back to the save made by the opening. It was written before SetChapter(2) and before
    // any blow, so the chapter is 1 and the health is full again.
    ASSERT_TRUE(game.Load(WorkingFolderName));
    EXPECT_EQ(Campaign()->m_nChapter, 1);
    EXPECT_EQ(Player()->m_fHealth, health);
}

} // namespace
