// Moves that scripts ask for, also from tables that lead in circles.

#include "game/campaign/CCampaign.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/overlays/Prompts.h"
#include "game/moves/MovesBench.h"
#include "game/world/ground/FlatGeometry.h"

#include <climits>

using Names = MovesBench::Names;

namespace {

// Rows of the sample's move tables.
constexpr int Straight = 2, Kick = 4, Claw = 2;

// The defender is a pointer because some of the moves have no target. The arguments after the
// reaction are the same in every call, so the tests differ in attacker, target, row and reaction
// alone.
void Add(CCreature& attacker, CCreature* defender, int row, int reaction = 0) {
    Combat().m_pCutsceneMoveSystem->AddNewCutsceneMove(&attacker, defender, row, reaction, -1, 0, 0, 1, 1);
}

} // namespace

// Queues three moves, of which the first needs a walk and the second names row 99, and follows
// them until the queue is empty. The second half reuses the same bench with a dead attacker at the
// head of the queue.
TEST(ScriptedMoves, PlayInTheirOrderAfterWalkingUp) {
    MovesBench fight;
    CCutsceneMoveSystem& scene = *Combat().m_pCutsceneMoveSystem;
    CCreature &hero = fight.Hero(), &foe = fight.Foe();
    fight.FaceOff(5);
    Add(foe, &hero, Claw, CCutsceneStyleMove::BlockReaction);
    // This request takes entry 1 of the queue all the same, which is why the kick is looked up as
    // entry 2 below. It must not hold up the kick behind it.
    Add(foe, &hero, 99);
    Add(hero, &foe, Kick);
    const float health = hero.m_fHealth;
    Campaign()->StartCutscene(hero.GetId(), false, true);
    // Called while all three moves still wait. The entries read below show that it has to leave
    // them in the queue.
    scene.CleanCreatures();
    scene.SelectNextMove();
    // The fighters stand 5 apart, so the foe's claw waits until he has walked up. The kick at
    // entry 2 must not overtake it in the meantime.
    EXPECT_TRUE(scene.GetCutsceneMove(0)->m_bWaiting);
    EXPECT_FALSE(scene.GetCutsceneMove(2)->m_bStarted);

    fight.Run(9);
    EXPECT_EQ(fight.TakePlayed(), (Names{"blkl1", "blkhit", "blkl1", "m1", "m1b", "m1c", "m1ctran"}));
    // The hero was told to block the claw, so it costs him no health.
    EXPECT_EQ(hero.m_fHealth, health);
    EXPECT_EQ(scene.GetCount(), 0);
    // Both fighters have to be let go once the queue is empty, or they would still count as busy
    // with a scripted move.
    EXPECT_EQ(hero.m_nCutsceneMove, CCreature::NoCutsceneMove);
    EXPECT_EQ(foe.m_nCutsceneMove, CCreature::NoCutsceneMove);

    // The move of a dead fighter is passed over, and the next one starts once.
    foe.SetStatus(Status::Dead, true);
    // The dead foe's move is queued first, so SelectNextMove has to drop it to reach the hero's.
    // The count of 1 then stands for the hero's move alone, now entry 0.
    Add(foe, nullptr, Claw);
    Add(hero, nullptr, Straight);
    scene.SelectNextMove();
    ASSERT_EQ(scene.GetCount(), 1);
    // Without a target there is nobody to walk up to, so the move doesn't wait.
    EXPECT_FALSE(scene.GetCutsceneMove(0)->m_bWaiting);
    // A second start of the same move would show as a second animation here.
    EXPECT_EQ(fight.Animations().m_cQueue.NumberOfAnimsPlaying(), 1);
}

// Three moves are queued, two of them by the foe. When he leaves, both of his have to go, also the
// one that hasn't begun, and the hero has to be freed from his block to make his own.
TEST(ScriptedMoves, GoWithAnAttackerWhoLeavesTheFight) {
    MovesBench fight;
    CCutsceneMoveSystem& scene = *Combat().m_pCutsceneMoveSystem;
    CCreature &hero = fight.Hero(), &foe = fight.Foe();
    fight.FaceOff(5);
    Add(foe, &hero, Claw, CCutsceneStyleMove::BlockReaction);
    Add(foe, &hero, Claw);
    Add(hero, nullptr, Straight);
    scene.SelectNextMove();
    fight.Run(0.3f);
    // The block must have begun before the foe leaves, otherwise its end below would prove
    // nothing.
    ASSERT_TRUE(hero.GetStatus(Status::Blocking));

    foe.EndCombatMode();
    fight.Run(0.3f);
    EXPECT_FALSE(hero.GetStatus(Status::Blocking));
    EXPECT_EQ(fight.Playing(hero), "m1");
    fight.Run(2);
    EXPECT_EQ(scene.GetCount(), 0);
}

// The target shifts by 1.5 units a second along x, so a path worked out once at the start would
// lead to where he no longer is.
TEST(ScriptedMoves, ReachATargetThatKeepsMovingSideways) {
    constexpr float HerosSpeed = 1.5f;
    MovesBench fight;
    CCreature &hero = fight.Hero(), &foe = fight.Foe();
    fight.FaceOff(6);
    hero.SetPositionFar({5, 32, 0}, true);
    Add(foe, &hero, Claw);
    Combat().m_pCutsceneMoveSystem->SelectNextMove();
    // If the move hadn't begun, the loop would end at once with time 0, and the limit of 4 seconds
    // would pass for nothing.
    ASSERT_TRUE(foe.m_bCutsceneMove);

    float time = 0;
    for (; foe.m_bCutsceneMove && time < 6; time += GameBench::FrameSeconds) {
        hero.SetPositionFar(hero.GetPosition() + xaxis * HerosSpeed * GameBench::FrameSeconds, true);
        // Taken after the hero has moved and just before the step, so the distance measured is
        // what the foe covers in one frame. It has to match his speed to within 0.01.
        const Vector before = foe.GetPosition();
        fight.game.Step();
        // First he turns.
        if (time > 0.5f && foe.m_bCutsceneMove)
            ASSERT_NEAR(FlatDistance(foe.GetPosition(), before), foe.m_fSpeed * GameBench::FrameSeconds,
                        0.01f)
                << "after " << time << " seconds his legs run faster than he does";
    }
    // The loop gives up after 6 seconds, so a foe who never arrives fails here. In 4 seconds the
    // hero has moved 6 units.
    EXPECT_LT(time, 4);
    // The flag also clears when a move is given up, so the strike itself is looked for.
    EXPECT_EQ(fight.Playing(foe), "m1");
}

TEST(ScriptedMoves, AreStruckFromWhereTheAttackerStandsWhenHardlyAnythingIsMissing) {
    MovesBench fight;
    CCreature &hero = fight.Hero(), &foe = fight.Foe();
    const int style = foe.GetCurrentStyle();
    // Measured from centre to centre: the range of the claw's animation plus the room that both
    // bodies take up.
    const float reach =
        foe.m_pCombatAI->GetMoveMaxRange(FindStyleMoves(style)->GetAnimationOfMove(Claw), style) +
        foe.GetPersonalSpace() + hero.GetPersonalSpace();
    // Nothing steps the game between SelectNextMove and the check. The strike must therefore start
    // within that call, though 0.02 or 0.08 is missing, and not after a tiny walk.
    for (const float missing : {0.02f, 0.08f}) {
        fight.FaceOff(reach + missing);
        Add(foe, &hero, Claw);
        Combat().m_pCutsceneMoveSystem->SelectNextMove();
        EXPECT_EQ(fight.Playing(foe), "m1") << missing;
    }
}

// Each circle is entered once, and the calls have to come back. In the rows below, cN names a
// column and rows count from 0: c5 of move 2 holds 2, c12 of move 3 holds 4, and c12 of move 4
// holds 3.
TEST(ScriptedMoves, EndAlsoWhereTheTablesLeadInCircles) {
    // Move 2 follows itself, and 3 and 4 fall back on each other. Animations 1 and 2 continue each other, and
    // the ready stances fall back on each other.
    MovesBench fight({
        MovesBench::Table("mv_quayside", 14,
                          {"c6 0x10", "c6 0x1000", "c5 2 c6 1 c7 1", "c6 0x100 c7 3 c8 9999 c12 4 c9 1",
                           "c6 0x100 c7 3 c12 3 c9 1"}),
        MovesBench::Table("an_quayside", 42, {"c1 blkl1", "c1 m1 c14 2", "c1 m1b c14 1", "c1 no_such c14 3"}),
        MovesBench::Table("readyanims", 4, {"c0 ready", "", "c0 none c3 3", "c0 neither c3 2"}),
    });
    CCombatStyles& styles = *Combat().m_pCombatStyles;
    CCreature& hero = fight.Hero();
    fight.FaceOff(5);

    styles.ExecuteMoveByLineNumber(2, &hero);
    fight.Run(2);
    // Each animation of the circle plays once, then the transition out of the last one. Going
    // round again would add a second m1.
    EXPECT_EQ(fight.TakePlayed(), (Names{"m1", "m1b", "m1btran"}));
    // From animation 1 the chain leads to 2 and then back to 1, so 2 counts as the last.
    EXPECT_EQ(styles.GetLastMoveAnimation(BaseAnimationCount() + 1, &hero), BaseAnimationCount() + 2);

    Combat().m_nTutorialMode = 1;
    Combat().m_nMonitoredButton = 0;
    // Nothing is checked but that the call returns, although move 2 names itself as the next of
    // its combo.
    styles.CheckMonitoredCombo(2);

    hero.SetChi(0);
    hero.m_nMinimumHealth = 1;
    // Move 3 hands over to 4 and 4 back to 3, so the search must stop after one round. Half a
    // second later nothing may be playing.
    styles.ExecuteMoveByLineNumber(3, &hero);
    // The table has rows 0 to 4, so these are the numbers just before and just after it, and the
    // largest one, to which nothing can be added without overflow.
    for (const int row : {-1, 5, INT_MAX})
        EXPECT_EQ(styles.ExecuteMoveByLineNumber(row, &hero), 0);
    fight.Run(0.5f);
    EXPECT_FALSE(fight.Animations().IsAnimationPlaying());

    hero.SetStatus(Status::Confused, true);
    fight.Animations().PlayReadyAnimation();
}

// Takes one style through its life: chosen advances raise its level, its blows use it up, and
// adding it again starts it afresh in its old place.
TEST(CreatureStyles, AreRemovedRevivedUsedUpAndBuiltFromTheirOptions) {
    MovesBench fight(
        {MovesBench::Table("styleadvances", 16, {"", "c12 1", "c12 4 c14 77"}),
         MovesBench::Table("lu_test", 7, {"c2 1 c3 2", "c6 2"}),
         {"stylegroups.table", "columns Move2DA AnimSound2DA LevelUp2DA\n1 quayside mv_quayside an_quayside\n"
                               "2 lamp_pole mv_pole an_pole lu_test\n3 wader mv_wader an_wader\n"
                               "33 base - an_base\n"}});
    CCreature& hero = fight.Hero();
    hero.AddStyle(fight.LampPole);
    const int index = hero.GetStyleIndex(fight.LampPole);
    CStyleDescriptor& pole = *hero.m_lstStyles[index];
    // Two bits are set, for two advances. They raise the level from 1 to 3, the values 1 and 4 in
    // c12 of the advances join to 5, and c14 of the second gives the name 77.
    pole.m_nStyleLevelInfo = 1 | 1 << 9;
    pole.m_nFillByChoices = 1;
    hero.CheckForStyleInitialization();
    EXPECT_EQ(pole.m_nStyleLevel, 3);
    EXPECT_EQ(pole.m_nStyleAdvanceInfo, 5u);
    EXPECT_EQ(pole.m_nNameRef, 77);

    // As a weapon that lasts for two blows.
    pole.m_nDuration = 2;
    EXPECT_TRUE(hero.StartStyleSwitch(fight.LampPole, false, 1));
    for (int blow = 0; blow < 2; ++blow) {
        fight.FaceOff(2);
        EXPECT_EQ(hero.GetCurrentStyle(), fight.LampPole);
        const auto* gauge = Gui().Find<CPanelImprovWeapon>();
        ASSERT_TRUE(gauge);
        // The gauge shows 2 before the first blow and 1 before the second. After that the style is
        // gone.
        EXPECT_EQ(gauge->m_pbRemain.m_nCurValue, 2 - blow);
        EXPECT_TRUE(gauge->m_lIcon.m_Border.m_Params.m_FillImage == pole.m_sIconRef);
        fight.Press(fight.Strike, 1.5f);
    }
    EXPECT_EQ(hero.GetCurrentStyle(), fight.Quayside);
    EXPECT_FALSE(hero.GetHasStyle(fight.LampPole));
    // A style that is used up can't be chosen any more.
    EXPECT_FALSE(hero.StartStyleSwitch(fight.LampPole, false, 1));

    hero.AddStyle(fight.LampPole);
    // The removed style keeps its place in the list, and adding it again takes that place instead
    // of a new one. The level is back at 1, so nothing of the earlier advances remains.
    EXPECT_EQ(hero.GetStyleIndex(fight.LampPole), index);
    EXPECT_EQ(pole.m_nStyleLevel, 1);
}

// Both fighters change into the form first. The foe then leaves it by choosing his old style, the
// hero by way of a weapon that is used up.
TEST(CreatureStyles, WhoeverChangesHisFormComesBackToHisOwnBodyAndStyle) {
    constexpr int Bell = 4;
    MovesBench fight;
    CPlayerCreature& hero = fight.Hero();
    CCreature& foe = fight.Foe();
    const int foesBody = foe.GetAppearanceType(), foesStyle = foe.GetCurrentStyle();
    hero.SetChi(50);
    // The cast is needed because the list must hold pointers of one type, and the hero is a
    // CPlayerCreature.
    for (CCreature* fighter : {&foe, static_cast<CCreature*>(&hero)}) {
        fighter->AddStyle(Bell);
        ASSERT_TRUE(fighter->StartStyleSwitch(Bell, false, 1));
        fight.Run(4);
        ASSERT_EQ(fighter->GetCurrentStyle(), Bell);
    }

    foe.StartStyleSwitch(foesStyle, false, 1);
    fight.Run(4);
    EXPECT_EQ(foe.GetAppearanceType(), foesBody);

    // A weapon that is used up doesn't lead back into a form that costs chi.
    hero.AddStyle(fight.LampPole);
    hero.m_lstStyles[hero.GetStyleIndex(fight.LampPole)]->m_nDuration = 1;
    ASSERT_TRUE(hero.StartStyleSwitch(fight.LampPole, false, 1));
    fight.Run(4);
    fight.FaceOff();
    // One blow uses up the weapon, and the rest of the 4 seconds leaves time for the change of
    // style and body.
    fight.Press(fight.Strike, 4);
    EXPECT_EQ(hero.GetCurrentStyle(), fight.Quayside);
    EXPECT_EQ(hero.GetAppearanceType(), hero.m_nBaseAppearance);
}
