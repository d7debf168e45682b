// From real key events to the played blow.

#include "engine/objects/Gob.h"
#include "game/animation/CAnimBase.h"
#include "game/app/CAppBase.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/creatures/CreatureCrust.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/moves/MovesBench.h"
#include "game/world/things/CArtPlaceable.h"

using Names = MovesBench::Names;

namespace {

// Asks the body model, whereas MovesBench::Playing reads the head of the combat queue. Idle
// animations such as "ready" have to be checked here, as Playing gives nothing for an empty queue.
bool BodyPlays(const CCreature& creature, const char* name) {
    return creature.GetBodyModel()->GetAnimation(name, nullptr, nullptr);
}

} // namespace

TEST(Buttons, AnswerInTheNextFramesAndChainIntoACombo) {
    MovesBench fight;
    fight.FaceOff(2.5f);
    ASSERT_TRUE(BodyPlays(fight.Hero(), "ready"));
    fight.game.Key(fight.Strike, true);
    // Stepping the game itself notes nothing for TakePlayed. The "m1" expected below is noted by
    // the Run that follows, while the blow is still under way.
    fight.game.Step(3);
    EXPECT_TRUE(BodyPlays(fight.Hero(), "m1"));
    fight.game.Key(fight.Strike, false);
    fight.Run(1);
    EXPECT_EQ(fight.TakePlayed(), (Names{"m1", "m1tran"}));
    EXPECT_TRUE(BodyPlays(fight.Hero(), "ready"));
    // The foe started with FoeHealth and has been hit once, so this is the damage of a single
    // first blow.
    const float blow = fight.FoeHealth - fight.Foe().m_fHealth;
    EXPECT_GT(blow, 0);

    fight.FaceOff();
    for (int press = 0; press < 5; ++press)
        fight.Press(fight.Strike);
    fight.Run(2);
    EXPECT_EQ(fight.TakePlayed(), (Names{"m1", "m1b", "m1c", "m1ctran"}));
    // FaceOff doesn't refill the foe's health, so one of the four blows is the earlier one. If a
    // blow took 10, he would stand at 490 now and have to fall below 460, which means more than 30
    // for the three blows of the combo.
    EXPECT_LT(fight.Foe().m_fHealth, fight.FoeHealth - 4 * blow) << "a blow of the combo has missed";

    fight.FaceOff();
    fight.Press(fight.Heavy);
    // Each wait starts where the one before it ended, so the foe has to be knocked back, get up
    // and stand ready in this order.
    EXPECT_TRUE(fight.game.RunUntil([&] { return fight.Foe().GetStatus(Status::KnockedBack); }, 1));
    EXPECT_TRUE(fight.game.RunUntil([&] { return fight.Playing(fight.Foe()) == "getup"; }, 2));
    EXPECT_TRUE(fight.game.RunUntil([&] { return BodyPlays(fight.Foe(), "ready"); }, 2));
}

TEST(Buttons, BlockLightBlowsWhileHeldButNotHeavyOnes) {
    MovesBench fight;
    constexpr int Claw = 2, Heave = 3;
    CPlayerCreature& hero = fight.Hero();
    const float health = hero.m_fHealth;
    fight.game.Key(fight.Block, true);
    fight.Run(0.1f);
    EXPECT_TRUE(hero.GetStatus(Status::Blocking));

    // The bench has switched off the foe's own fighting, so his blows are started by their line in
    // the move table.
    Combat().m_pCombatStyles->ExecuteMoveByLineNumber(Claw, &fight.Foe());
    fight.Run(2);
    // The block gives way to "blkhit" and then comes back by itself, as the key is still down.
    EXPECT_EQ(fight.TakePlayed(), (Names{"blkl1", "blkhit", "blkl1"}));
    EXPECT_EQ(hero.m_fHealth, health);
    EXPECT_TRUE(hero.GetStatus(Status::Blocking));

    Combat().m_pCombatStyles->ExecuteMoveByLineNumber(Heave, &fight.Foe());
    fight.Run(2.5f);
    // The list doesn't begin with "blkl1" although the hero was blocking: Run notes a name when it
    // differs from the last one, and TakePlayed empties the list without forgetting that last
    // name.
    EXPECT_EQ(fight.TakePlayed(), (Names{"hit", "hittran", "blkl1"}));
    EXPECT_LT(hero.m_fHealth, health);

    // However short a tap is, the blow doesn't wait until the block is let go.
    fight.game.Key(fight.Strike, true);
    // A single frame lies between press and release, the shortest tap the bench can make.
    fight.game.Step();
    fight.game.Key(fight.Strike, false);
    fight.Run(1.5f);
    EXPECT_EQ(fight.TakePlayed(), (Names{"m1", "m1tran", "blkl1"}));

    fight.game.Key(fight.Block, false);
    fight.Run(0.15f);
    EXPECT_FALSE(hero.GetStatus(Status::Blocking));
    EXPECT_TRUE(BodyPlays(hero, "ready"));
}

TEST(Buttons, EvadeTheWayOfTheStick) {
    MovesBench fight;
    struct Case {
        SDL_Scancode key;
        const char* animation;
        Vector way;
    };
    // FaceOff turns the hero towards +y, so back is -y and left is -x.
    for (const auto& [key, animation, way] : {Case{SDL_SCANCODE_S, "cddgb1", {0, -1, 0}},
                                              {SDL_SCANCODE_W, "cddgf1", {0, 1, 0}},
                                              {SDL_SCANCODE_A, "cddgl1", {-1, 0, 0}},
                                              {SDL_SCANCODE_D, "cddgr1", {1, 0, 0}}}) {
        SCOPED_TRACE(animation);
        fight.FaceOff(5);
        const Vector start = fight.Hero().GetPosition();
        fight.game.Key(fight.Block, true);
        // The block has to be up before the direction is pressed, which is why "blkl1" comes first
        // in the list below.
        fight.Run(0.2f);
        fight.Press(key);
        EXPECT_TRUE(fight.Hero().GetStatus(Status::Evading));
        fight.game.Key(fight.Block, false);
        fight.Run(0.8f);
        EXPECT_EQ(fight.TakePlayed(), (Names{"blkl1", animation}));
        // The dot product measures the way in the expected direction. A step back from y 32 to y
        // 29.8 gives -2.2 * -1 = 2.2, while the same step forwards would give -2.2 and fail.
        EXPECT_NEAR(dot(fight.Hero().GetPosition() - start, way), 2.2f, 0.3f);
        EXPECT_FALSE(fight.Hero().GetStatus(Status::Evading));
    }

    fight.FaceOff(5);
    // Neither press comes with the block button. The second follows the release of the first after
    // 0.05 s, and the list shows an evasion without any "blkl1" before it.
    fight.Press(SDL_SCANCODE_S, 0.05f);
    fight.Press(SDL_SCANCODE_S, 1);
    EXPECT_EQ(fight.TakePlayed(), Names{"cddgb1"}) << "a double tap";
    EXPECT_FALSE(fight.Hero().GetStatus(Status::Blocking));
}

TEST(Buttons, EvadeAfterTheBlowThatIsUnderWay) {
    MovesBench fight;
    struct Case {
        const char* name;
        // A key is down from its first frame up to, but not including, its end. The -1 matches no
        // frame, so there is no second strike unless a case names one.
        int blockFrom, blockTo, pushFrom, pushTo, strikeTo, strikeAgain = -1;
    };
    // In frames since the first strike was pressed.
    for (const auto& [name, blockFrom, blockTo, pushFrom, pushTo, strikeTo, strikeAgain] :
         {Case{"both together", 4, 7, 4, 7, 2},
          {"the direction first", 5, 8, 3, 8, 2},
          {"the block first", 4, 7, 6, 7, 2},
          {"another strike pressed with it", 4, 7, 4, 7, 2, 4}}) {
        SCOPED_TRACE(name);
        fight.FaceOff(2.1f);
        for (int frame = 0; frame < 40; ++frame) {
            // In the last case this is true in frames 0, 1 and 4, so the second strike goes down
            // in the same frame as the block and the direction.
            fight.game.Key(fight.Strike, frame < strikeTo || frame == strikeAgain);
            fight.game.Key(fight.Block, frame >= blockFrom && frame < blockTo);
            fight.game.Key(SDL_SCANCODE_A, frame >= pushFrom && frame < pushTo);
            // Run begins counting at half a frame, so this makes exactly one step and the key
            // states above hold for one frame each.
            fight.Run(GameBench::FrameSeconds);
        }
        // There is no "m1tran", so the evasion takes the place of the blow's transition, and no
        // "blkl1" or second "m1" comes in between.
        EXPECT_EQ(fight.TakePlayed(), (Names{"m1", "cddgl1"}));
    }
}

TEST(Buttons, OnlyPointAtAStyleOutsideAFight) {
    // Uses the plain GameBench, since MovesBench would walk the hero into the arena and start the
    // fight.
    GameBench game;
    game.NewGame("testyard", "before_arena");
    Player()->AddStyle(MovesBench::LampPole);
    Player()->m_cStyleMapping.m_nStyles = {MovesBench::Quayside, MovesBench::LampPole};
    game.PressKey(SDL_SCANCODE_2);
    game.Run(0.5f);
    // The selector already names the other style while the hero keeps his own.
    EXPECT_EQ(Gui().m_pStyleSelector->m_lStyleName.m_Text.m_Params.m_sText, "Lamp Pole");
    EXPECT_EQ(Player()->GetCurrentStyle(), MovesBench::Quayside);
}

TEST(Buttons, ChangeTheStyleAsTheyAreLetGo) {
    MovesBench fight;
    fight.Hero().AddStyle(fight.LampPole);
    fight.Hero().m_cStyleMapping.m_nStyles = {fight.Quayside, fight.LampPole};
    for (const bool down : {true, false}) {
        fight.game.Key(SDL_SCANCODE_2, down);
        fight.Run(0.3f);
        // Holding the key for 0.3 s changes nothing; the new style is there within 0.3 s of the
        // release.
        EXPECT_EQ(fight.Hero().GetCurrentStyle(), down ? fight.Quayside : fight.LampPole);
    }
}

TEST(Buttons, SwitchStylesEvenWhenAnImageIsMissing) {
    MovesBench fight;
    CPlayerCreature& hero = fight.Hero();
    FindStyleGroup(fight.LampPole)->m_refAnimSetImage = "not_there";
    hero.AddStyle(fight.LampPole);
    hero.m_cStyleMapping.m_nStyles = {fight.Quayside, fight.LampPole};
    // True once the first weapon of the style has a loaded scene. The hero must have been given
    // the style before this is called, as it looks the style up in his list.
    const auto holdsPole = [&] {
        const auto weapons = hero.m_lstStyles[hero.GetStyleIndex(fight.LampPole)]->GetWeaponModels();
        return !weapons.empty() && weapons[0]->GetModel()->GetScene();
    };

    // The switch waits for the blow that is under way.
    fight.Press(fight.Strike, 0.04f);
    fight.Press(SDL_SCANCODE_2, 0.04f);
    // The blow was pressed just before, so the key for the style is already up again and the
    // switch still has to wait.
    EXPECT_EQ(hero.GetCurrentStyle(), fight.Quayside);
    fight.Run(1);
    EXPECT_EQ(hero.GetCurrentStyle(), fight.LampPole);
    EXPECT_FALSE(hero.GetStatus(Status::SwitchingStyle));
    EXPECT_TRUE(holdsPole());
    // The count is 1 while the style is worn and has to be back at 0 after the change to Quayside
    // further down, so loads and releases must stay in balance.
    EXPECT_EQ(FindStyleGroup(fight.LampPole)->m_nAnimSetLoads, 1);

    fight.FaceOff(2.2f);
    // Taken afresh because the foe keeps the damage of the earlier blow. The three blows of the
    // pole must take at least 25 from here.
    const float health = fight.Foe().m_fHealth;
    for (int press = 0; press < 3; ++press)
        fight.Press(fight.Strike);
    fight.Run(2.5f);
    EXPECT_EQ(fight.TakePlayed(), (Names{"m1", "m1b", "m1c", "m1ctran"}));
    EXPECT_LE(fight.Foe().m_fHealth, health - 25) << "a blow of the pole has missed";

    // A block that is held goes on in the new style.
    fight.game.Key(fight.Block, true);
    fight.Run(0.3f);
    fight.Press(SDL_SCANCODE_1, 2);
    EXPECT_EQ(hero.GetCurrentStyle(), fight.Quayside);
    EXPECT_FALSE(holdsPole());
    EXPECT_EQ(FindStyleGroup(fight.LampPole)->m_nAnimSetLoads, 0);
    // The block key has been down since before the switch, so the new style must start its own
    // block without a new press.
    EXPECT_EQ(fight.Playing(hero), "blkl1");
    EXPECT_TRUE(hero.GetStatus(Status::Blocking));
}

// The switch waits until he stands, and its key may be pressed again meanwhile.
TEST(Buttons, ShowTheSignOfAStyleOnceToWhoeverGetsUp) {
    MovesBench fight;
    fight.Hero().AddStyle(fight.LampPole);
    fight.Hero().m_cStyleMapping.m_nStyles = {fight.Quayside, fight.LampPole};
    fight.Animations().PlayGetUpAnimation(true, 0);
    const auto isSignShown = [] { return Gui().GetPanel(Panel::StyleFlash) != nullptr; };
    fight.Press(SDL_SCANCODE_2);
    // The selector follows the key at once, although the style itself has to wait until he stands.
    EXPECT_EQ(Gui().m_pStyleSelector->m_lStyleName.m_Text.m_Params.m_sText, "Lamp Pole");
    fight.Press(SDL_SCANCODE_2);
    EXPECT_TRUE(isSignShown());
    EXPECT_EQ(fight.Hero().GetCurrentStyle(), fight.Quayside);
    EXPECT_TRUE(fight.game.RunUntil([&] { return !isSignShown(); }, 1));
    // The sign must not come back during these 2 seconds, although the switch itself takes place
    // in them, as the last check shows.
    EXPECT_FALSE(fight.game.RunUntil(isSignShown, 2));
    EXPECT_EQ(fight.Hero().GetCurrentStyle(), fight.LampPole);
}

TEST(Buttons, TakeBackAStyleThatStillWaitsForTheBlowsEnd) {
    MovesBench fight;
    fight.Hero().AddStyle(fight.LampPole);
    fight.Hero().m_cStyleMapping.m_nStyles = {fight.Quayside, fight.LampPole};
    fight.Press(fight.Strike);
    fight.Press(SDL_SCANCODE_2);
    // With no wait after the release, the blow is still under way, which the next line makes sure
    // of.
    fight.Press(SDL_SCANCODE_1, 0);
    ASSERT_TRUE(fight.Animations().IsAnimationPlaying());
    // Pressing the key of the style he still wears withdraws the waiting switch, so the selector
    // names Quayside again and the blow's end brings no change.
    EXPECT_EQ(Gui().m_pStyleSelector->m_lStyleName.m_Text.m_Params.m_sText, "Quayside");
    fight.Run(2);
    EXPECT_EQ(fight.TakePlayed(), (Names{"m1", "m1tran"}));
    EXPECT_EQ(fight.Hero().GetCurrentStyle(), fight.Quayside);
}

TEST(Buttons, FollowTheMoveTableWithItsCostsAndFallbacks) {
    // Columns: 4 advances, 5 predecessor, 6 buttons, 7 animation, 8 health, 9 chi, 12 fallback.
    MovesBench fight({MovesBench::Table("mv_quayside", 14,
                                        {"c6 0x10", "c6 0x1000", "c6 1 c7 1", "c5 2 c6 1 c7 2 c4 4",
                                         "c6 0x100 c7 3 c8 2", "c6 0x100 c7 4 c9 10 c12 4"})});
    CPlayerCreature& hero = fight.Hero();
    CStyleDescriptor& style = *hero.GetCurrentStyleDescriptor();
    // Plays the keys from a standing start and returns what came of them. FaceOff drops what was
    // noted before, and Run gives the last blow time to end.
    const auto play = [&](std::initializer_list<SDL_Scancode> keys) {
        fight.FaceOff(5);
        for (const SDL_Scancode key : keys)
            fight.Press(key);
        fight.Run(1.5f);
        return fight.TakePlayed();
    };

    EXPECT_EQ(play({fight.Strike, fight.Strike}), (Names{"m1", "m1tran"})) << "a repeat that is no combo";
    // This equals the 4 in the advances column of row 3, which has row 2 as its predecessor. The
    // same two presses now lead from "m1" to "m1b".
    style.m_nStyleAdvanceInfo = 4;
    EXPECT_EQ(play({fight.Strike, fight.Strike}), (Names{"m1", "m1b", "m1btran"}));

    hero.SetChi(13);
    EXPECT_EQ(play({fight.Heavy}), (Names{"m2", "m2tran"}));
    // Row 5 costs 10 chi, and 13 - 10 = 3. The next heavy blow finds 3, too little for the full
    // price, but still plays and leaves 0 rather than -7.
    EXPECT_EQ(hero.m_fChi, 3);
    EXPECT_EQ(play({fight.Heavy}), (Names{"m2", "m2tran"})) << "the last chi still pays";
    EXPECT_EQ(hero.m_fChi, 0);

    const float health = hero.m_fHealth;
    const int crusts = CCrustEffect::GetCount();
    // Two lookups without any chi must start the effect once, not twice, so the count of effects
    // grows by one.
    for (int animation = 0, press = 0; press < 2; ++press)
        Combat().m_pCombatStyles->DoMoveLookup(MoveButton::SecondAttack, NoCombo, false, &animation, &hero);
    EXPECT_TRUE(CreatureCrust::IsRunning(CreatureCrust::OutOfChi, hero.GetId()));
    EXPECT_EQ(CCrustEffect::GetCount(), crusts + 1);
    // Row 5 can't be paid with 0 chi, so row 4, which has the same button, is played and costs its
    // 2 health. The lookups above have cost none.
    fight.Press(fight.Heavy);
    EXPECT_EQ(fight.TakePlayed(), Names{"m1c"}) << "the earlier row of the same button";
    EXPECT_EQ(hero.m_fHealth, health - 2);

    fight.FaceOff(5);
    // Naming row 5 directly passes by the choice by button. Its column 12 points to row 4, which
    // takes another 2 health, 4 in all.
    Combat().m_pCombatStyles->ExecuteMoveByLineNumber(5, &hero);
    fight.Run(1.5f);
    EXPECT_EQ(fight.TakePlayed(), (Names{"m1c", "m1ctran"})) << "the fallback";
    EXPECT_EQ(hero.m_fHealth, health - 4);

    // With the heavy attack switched off, its key gives the first attack instead. Once that is off
    // as well, the strike key plays nothing.
    Combat().m_pCombatInput->SetButtonActiveState(CombatButton::HeavyAttack, false);
    EXPECT_EQ(play({fight.Heavy}), (Names{"m1", "m1tran"}));
    Combat().m_pCombatInput->SetButtonActiveState(CombatButton::FirstAttack, false);
    EXPECT_EQ(play({fight.Strike}), Names{});
}

TEST(Buttons, TakeAFormThatLastsAsLongAsTheChi) {
    MovesBench fight;
    constexpr int Bell = 4;
    CPlayerCreature& hero = fight.Hero();
    hero.AddStyle(Bell);
    hero.m_cStyleMapping.m_nStyles = {fight.Quayside, Bell};
    // Kept so that the later checks can tell that he has his own body back, not just his old
    // style.
    const int ownAppearance = hero.GetAppearanceType();

    hero.SetChi(5);
    fight.Press(SDL_SCANCODE_2, 1);
    EXPECT_EQ(hero.GetCurrentStyle(), fight.Quayside) << "it can't be afforded";

    hero.SetChi(21);
    fight.Press(SDL_SCANCODE_2, 2);
    EXPECT_EQ(hero.GetCurrentStyle(), Bell);
    EXPECT_TRUE(hero.GetStatus(Status::Transformed));
    const float health = fight.Foe().m_fHealth;
    fight.Press(fight.Strike, 1.5f);
    EXPECT_LT(fight.Foe().m_fHealth, health);

    // It runs out during a blow. Its key, pressed before the blow ends, doesn't keep him in it.
    ASSERT_TRUE(fight.game.RunUntil([&] { return hero.m_fChi < 21; }));
    // The chi has to run out while this blow plays, so that the end of the form must wait for it.
    fight.Press(fight.Heavy);
    hero.SetChi(0);
    ASSERT_TRUE(fight.game.RunUntil([&] { return hero.GetStatus(Status::FormExhausted); }, 1));
    // The form is marked as exhausted but still worn, so the key below is pressed between the two.
    ASSERT_EQ(hero.GetCurrentStyle(), Bell);
    fight.Press(SDL_SCANCODE_2);
    EXPECT_FALSE(Gui().GetPanel(Panel::StyleFlash)) << "the sign of a style that he doesn't get";
    EXPECT_TRUE(fight.game.RunUntil([&] { return hero.GetCurrentStyle() == fight.Quayside; }));
    fight.Run(2);
    // Chi may have crept up a little since it was set to 0, so this asks for less than 1.
    EXPECT_LT(hero.m_fChi, 1);
    EXPECT_FALSE(hero.GetStatus(Status::Transformed) || hero.GetStatus(Status::SwitchingStyle));
    EXPECT_EQ(hero.GetAppearanceType(), ownAppearance);
    EXPECT_TRUE(BodyPlays(hero, "ready"));

    // Who wins in that form changes back as the fight ends.
    hero.SetChi(50);
    fight.Press(SDL_SCANCODE_2, 5);
    ASSERT_EQ(hero.GetCurrentStyle(), Bell);
    fight.Foe().SetHealth(0, true);
    EXPECT_TRUE(fight.game.RunUntil([&] { return hero.GetAppearanceType() == ownAppearance; }));
    // The body changes back before combat mode ends, so at this moment he must still be in it.
    EXPECT_TRUE(hero.IsInCombatMode());
    EXPECT_FALSE(Gui().m_pStyleSelector->GetVisible()) << "the fight is over";
    fight.Run(0.5f);
    EXPECT_TRUE(BodyPlays(hero, "pause"));
    EXPECT_TRUE(fight.game.RunUntil([&] { return !hero.IsInCombatMode(); }));
    EXPECT_FALSE(hero.GetStatus(Status::SubCombatEnding)) << "it would put off the end of the next fight";
}

TEST(Buttons, TakeBackTheFormThatIsWornWhenItsPriceCouldNotBePaidAgain) {
    // It lives on focus, which is asked for in a changed body too.
    MovesBench fight({{"forms.table", R"(
columns Duration:float Period:float HeartbeatEffect:effects HeartbeatParameter:int OnlyCheckForRemove:int
columns Stat:int Condition:int NoStat:int
1 bell -1 0.5 chi 0 1 2 20 180)"}});
    constexpr int Bell = 4;
    CPlayerCreature& hero = fight.Hero();
    hero.AddStyle(Bell);
    hero.m_cStyleMapping.m_nStyles = {fight.Quayside, Bell};
    fight.Press(SDL_SCANCODE_2, 3);
    ASSERT_EQ(hero.GetCurrentStyle(), Bell);
    fight.Press(fight.Heavy);
    // Asks for Quayside during the heavy blow, so the switch waits. Focus is then lowered before
    // the key of the form takes that request back, and he must keep the form without paying for it
    // anew.
    fight.Press(SDL_SCANCODE_1);
    hero.SetFocus(5);
    fight.Press(SDL_SCANCODE_2, 4);
    EXPECT_EQ(hero.GetCurrentStyle(), Bell);
}

// However heavy the blow was, the hero has soon recovered.
TEST(Buttons, AreAnsweredSoonAfterEachStylesHeavyBlow) {
    constexpr int Styles[] = {MovesBench::Quayside, MovesBench::LampPole, 2, 3, 4};
    constexpr float Soon = 0.4f;
    MovesBench fight;
    CPlayerCreature& hero = fight.Hero();
    for (const int style : Styles) {
        SCOPED_TRACE(style);
        hero.AddStyle(style);
        hero.SetChi(50);
        // Key 1 picks the first entry, so each style is put there in turn and the same key serves
        // for all of them. In the first pass he already wears the style and no key is needed.
        hero.m_cStyleMapping.m_nStyles[0] = style;
        if (hero.GetCurrentStyle() != style)
            fight.Press(SDL_SCANCODE_1, 2);
        ASSERT_EQ(hero.GetCurrentStyle(), style);
        fight.FaceOff(3);
        fight.Press(fight.Heavy);
        // "m2tran" is what follows the heavy blow itself. The time allowed for the block is
        // counted from its start, not from the press.
        ASSERT_TRUE(fight.game.RunUntil([&] { return fight.Playing(hero) == "m2tran"; }, 2));
        fight.game.Key(fight.Block, true);
        EXPECT_TRUE(fight.game.RunUntil([&] { return hero.GetStatus(Status::Blocking); }, Soon));
        fight.game.Key(fight.Block, false);
        fight.FaceOff(3);
    }
}

TEST(Buttons, AreRefusedWhileTheHeroEvadesReelsOrGetsUpAndAnsweredAfterwards) {
    MovesBench fight;
    const auto evade = [&] {
        fight.game.Key(SDL_SCANCODE_A, true);
        fight.game.Key(fight.Block, true);
        fight.Run(0.1f);
        fight.game.Key(fight.Block, false);
        fight.game.Key(SDL_SCANCODE_A, false);
    };
    const auto takeHit = [&] {
        fight.Animations().PlayDamageAnimation(0, ElementKind::HitReaction, 10, false);
    };
    const auto getUp = [&] { fight.Animations().PlayGetUpAnimation(false, 0); };
    struct Case {
        std::function<void()> begin;
        const char* animation;
    };
    for (const auto& [begin, animation] : {Case{evade, "cddgl1"}, {takeHit, "hit"}, {getUp, "getup"}}) {
        SCOPED_TRACE(animation);
        fight.FaceOff(4);
        begin();
        ASSERT_TRUE(fight.game.RunUntil([&] { return fight.Playing(fight.Hero()) == animation; }, 0.2f));
        // The key goes down and up while the animation still plays, so this press falls into the
        // time when it is to be refused.
        fight.Press(fight.Strike, 0);
        ASSERT_TRUE(fight.game.RunUntil([&] { return !fight.Animations().IsAnimationPlaying(); }, 1.5f));
        // Drops what was noted so far, so the "m1" below can come only from the press that
        // follows.
        fight.TakePlayed();
        fight.Press(fight.Strike);
        EXPECT_EQ(fight.TakePlayed(), Names{"m1"});
    }

    // Whoever still holds the block button then blocks.
    fight.FaceOff(4);
    evade();
    // evade has let go of the block button; this presses it again while the evasion is under way
    // and keeps it down.
    fight.game.Key(fight.Block, true);
    fight.Run(1);
    EXPECT_EQ(fight.TakePlayed(), (Names{"cddgl1", "blkl1"}));
    fight.game.Key(fight.Block, false);
}

TEST(Buttons, PressedTogetherMakeOneMove) {
    MovesBench fight;
    fight.game.Key(fight.Strike, true);
    fight.game.Step();
    // The strike is still down when the heavy button follows a frame later, so the head of the
    // queue must be one move with both attacks as its input.
    fight.Press(fight.Heavy, 0);
    fight.game.Key(fight.Strike, false);
    fight.Run(0.2f);
    EXPECT_EQ(fight.Animations().m_cQueue.Head().m_nInput, MoveButton::BothAttacks);
    // No button may stay marked as held after both are up, in whatever order they were let go.
    EXPECT_EQ(Combat().m_pCombatInput->m_nHeldButtons, 0);
}

TEST(Buttons, CountAsUpWhenTheyAreLetGoDuringAChangeOfStyle) {
    MovesBench fight;
    constexpr int Bell = 4;
    fight.Hero().AddStyle(Bell);
    fight.Hero().m_cStyleMapping.m_nStyles = {fight.Quayside, Bell};
    fight.Hero().SetChi(50);
    fight.game.Key(fight.Strike, true);
    fight.Run(1);
    fight.Press(SDL_SCANCODE_2, 0.2f);
    // Makes sure that the release below falls into the change of style. That he can block
    // afterwards shows that the strike doesn't count as down any more.
    ASSERT_TRUE(fight.Hero().GetStatus(Status::SwitchingStyle));
    fight.game.Key(fight.Strike, false);
    fight.Run(2);
    fight.game.Key(fight.Block, true);
    fight.Run(0.5f);
    EXPECT_TRUE(fight.Hero().GetStatus(Status::Blocking));
}

TEST(Buttons, HealPauseFocusAndEndWithTheFight) {
    MovesBench fight;
    CPlayerCreature& hero = fight.Hero();
    const float chi = hero.m_fChi;
    hero.SetHealth(50);
    fight.game.HoldKey(SDL_SCANCODE_LSHIFT, 1);
    EXPECT_GT(hero.m_fHealth, 55);
    EXPECT_LT(hero.m_fChi, chi);
    EXPECT_FALSE(hero.GetStatus(Status::HealingWithChi));

    // The same key switches focus mode on and then off again.
    for (const bool on : {true, false}) {
        fight.Press(SDL_SCANCODE_F);
        EXPECT_EQ(App().IsInFocusMode(), on);
    }

    // A block that is let go during the pause ends with the pause, and a blow is not kept for afterwards.
    fight.game.Key(fight.Block, true);
    fight.Run(0.2f);
    fight.Press(SDL_SCANCODE_ESCAPE);
    EXPECT_TRUE(App().m_bCombatPaused);
    fight.game.Key(fight.Block, false);
    fight.Press(fight.Strike);
    fight.Press(SDL_SCANCODE_ESCAPE, 0.5f);
    EXPECT_FALSE(App().m_bCombatPaused);
    EXPECT_FALSE(hero.GetStatus(Status::Blocking));
    // This "blkl1" is from before the pause. A strike kept for afterwards would add "m1" to the
    // list.
    EXPECT_EQ(fight.TakePlayed(), Names{"blkl1"});

    hero.AddStyle(fight.LampPole);
    hero.StartStyleSwitch(fight.LampPole, false, 1);
    fight.FaceOff(2);
    // With 1 health left, a single strike wins the fight.
    fight.Foe().SetHealth(1);
    fight.Press(fight.Strike);
    EXPECT_TRUE(fight.game.RunUntil([&] { return !hero.IsInCombatMode() && BodyPlays(hero, "pause"); }));
    const CArtPlaceable& chest = *fight.game.Object("chest").AsCArtPlaceable();
    hero.SetPositionFar({4.3f, 12, 0}, true);
    hero.SetOrientationFar({-1, 0, 0});
    fight.Run(0.1f);
    // The keys below act on what he has selected, so the test can't go on unless that is the
    // chest.
    ASSERT_EQ(hero.GetSelectedObjectId(), chest.GetId());
    // Outside a fight the heavy button changes the camera: the first press leads to first person,
    // the second back to exploration.
    for (const CameraType camera : {CameraType::FirstPerson, CameraType::Exploration}) {
        fight.Press(fight.Heavy, 1.5f);
        EXPECT_EQ(CurrentCameraType(), camera);
    }
    fight.Press(fight.Strike, 0.5f);
    EXPECT_TRUE(chest.IsOpen());
    EXPECT_FALSE(hero.m_bCombatCallbacksRegistered);
    // He wore the pole's style when the fight ended, so leaving the fight must have released its
    // animations too.
    EXPECT_EQ(FindStyleGroup(fight.LampPole)->m_nAnimSetLoads, 0);
    EXPECT_GT(hero.GetCurrentStyleDescriptor()->m_fTimeSpentInStyle, 0);
}
