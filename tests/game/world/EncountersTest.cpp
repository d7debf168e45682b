// Fights and things that scripts stage: the scripts of a combat area, what is smashed, and what takes the
// input.

#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/Saving.h"
#include "game/combat/Arena.h"
#include "game/hud/CManagerVorlings.h"
#include "game/support/Spawning.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

#include <gtest/gtest.h>

namespace {

// Holds the walk key for a second and asks for more than 2 units of movement, so it covers the way
// from key to hero. The position is taken after three steps, so that movement left from before
// isn't counted. The hero stands elsewhere afterwards.
bool HeroCanWalk(GameBench& game) {
    game.Step(3);
    const Vector before = Player()->GetPosition();
    game.HoldKey(SDL_SCANCODE_W, 1);
    return magnitude(Player()->GetPosition() - before) > 2;
}

TEST(Encounters, TheScriptsOfAFightHoldItAtBothEnds) {
    GameBench game({{"staged.area", R"(
layout testyard
waypoint start at 10 30 0
trigger ring at 10 29 0
    box 20 22
    combat held
    on fight_start hold
    on fight_end hold
    reward silver 40
creature foe from brawler at 10 32 0 facing 180
)"},
                    {"hold.script", "void main() { DelayCommand(4, SubCombatEnd()); }"}});
    game.NewGame("staged");
    const CCombatAreaInfo& ring = *game.Object("ring").AsCTrigger()->GetCombatAreaInfo();
    const float health = Player()->m_fHealth;
    const uint32_t silver = Player()->GetMoney();
    const auto heroFights = [] { return App().m_eInputClass == InputClass::Combat; };
    // The hero starts inside the ring at y = 30. Its southern side is at 29 - 22 / 2 = 18, so y =
    // 17 lies outside, and the held area has to refuse the move.
    EXPECT_FALSE(Player()->IsInCombatMode() || Player()->SetPosition({10, 17, 0})) << "a held area";

    game.RunScript(R"(void main() { SetCombatAreaActive(GetObjectByTag("ring"), 1); })");
    // The script holds the start for 4 seconds: for 3.8 nothing may happen, then the fight must
    // begin within one more. The margins on both sides allow for the length of a frame.
    EXPECT_FALSE(game.RunUntil([&] { return heroFights() || Player()->m_fHealth < health; }, 3.8f));
    ASSERT_TRUE(game.RunUntil(heroFights, 1));
    EXPECT_TRUE(game.RunUntil([&] { return Player()->m_fHealth < health; }));

    // SetHealth is given no culprit, so the hero is entered as the last damager before the foe's
    // health is taken.
    game.Creature("foe").m_oidLastDamager = Player()->GetId();
    game.Creature("foe").SetHealth(0);
    ASSERT_TRUE(game.RunUntil([&] { return !ring.IsActive(); }));
    // The area is no longer active, yet the script's second hold keeps it shut and the hero in
    // combat mode for another 4 seconds.
    EXPECT_FALSE(game.RunUntil([&] { return ring.m_bExitable || !Player()->IsInCombatMode(); }, 3.8f));
    EXPECT_TRUE(game.RunUntil([&] { return ring.m_bExitable && !Player()->IsInCombatMode(); }));
    game.Run(3);
    EXPECT_EQ(Player()->GetMoney(), silver + 40);
    EXPECT_TRUE(HeroCanWalk(game));
}

TEST(Encounters, NothingOfAFightTravelsToTheNextArea) {
    Arena game;
    game.AddFoe("sandbag", {10, 33, 0});
    ASSERT_TRUE(game.BeginFight());
    game.PressKey(Arena::Focus);
    game.Step(2);
    ASSERT_TRUE(App().IsInFocusMode());
    // Focus mode and the stopped time are both left on, so the change of area has to end them.
    Player()->m_pTriggerList->TimeStopAllCombatAreas(true);

    game.ChangeArea("testyard", "start");
    EXPECT_TRUE(HeroCanWalk(game));
    EXPECT_TRUE(Campaign()->IsSavingAllowed());
    EXPECT_FALSE(App().IsInFocusMode());

    game.ChangeArea("testarena", "start");
    ASSERT_TRUE(game.BeginFight());
    EXPECT_FLOAT_EQ(game.Creature("sandbag").m_fTimeFactor, 1);
    EXPECT_FLOAT_EQ(Player()->m_fTimeFactor, 1);
}

TEST(Encounters, ALeverTakesTheButtonsAndACrateIsSmashed) {
    Arena game({{"lever.machine", "state middle\n  on left west\nstate west\n  on right middle\n"},
                {"crate.machine", "state whole\n  on bash broken\nstate broken\n"},
                {"target.prop", "block material=prop_tarred size=0.8,0.8,1.6\nvolume radius=0.6 at=0,0,1\n"},
                {"props.objects", R"(
placeable lever
    model chest
    machine lever
    walk_to 0 -1
    takes_input
placeable crate
    model target
    machine crate
    hit_points 2
    item gate_key
)"}});
    CArtPlaceable& lever = *Spawn("lever", ObjectType::ArtPlaceable, {10, 36, 0}).AsCArtPlaceable();
    // The lever's walk_to gives 10, 35 as the place to use it from, so the hero stands 0.2 away.
    Player()->SetPositionFar({10, 34.8f, 0}, 1);
    game.Step(4);
    game.PressPadButton(SDL_CONTROLLER_BUTTON_A);
    ASSERT_TRUE(game.RunUntil(CArtPlaceable::GetInputHolder, 3));
    // States come back in capitals, though the machine's text has them in small letters.
    EXPECT_STREQ(lever.GetState(), "WEST");
    game.Step(2);
    game.PressPadButton(SDL_CONTROLLER_BUTTON_DPAD_RIGHT);
    EXPECT_STREQ(lever.GetState(), "MIDDLE");
    game.PressKey(SDL_SCANCODE_F5);
    EXPECT_TRUE(SaveExists(QuickSaveName()));
    game.PressKey(SDL_SCANCODE_P);
    EXPECT_TRUE(Gui().GetPanel(Panel::InGameLoop));
    game.Run(1);
    game.PressKey(SDL_SCANCODE_P);
    // Closing the pause has to give the input back to the lever, not to plain exploration.
    ASSERT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Placeable; }));
    game.Step(2);
    game.PressPadButton(SDL_CONTROLLER_BUTTON_B);
    EXPECT_EQ(App().m_eInputClass, InputClass::Exploration);

    // A fight takes him from the lever.
    game.Step(2);
    game.PressPadButton(SDL_CONTROLLER_BUTTON_A);
    ASSERT_TRUE(game.RunUntil(CArtPlaceable::GetInputHolder, 3));
    game.AddFoe("sandbag", {15, 34, 0}).DisableCreatureCombatAIFromScripting(true);
    ASSERT_TRUE(game.BeginFight());
    Player()->SetPositionFar({10, 30, 0}, 1);
    CArtPlaceable& crate = *Spawn("crate", ObjectType::ArtPlaceable, {10, 31.5f, 0}).AsCArtPlaceable();
    // The sandbag and the crate can both be chosen, so a second press may be needed to reach the
    // crate.
    for (int tries = 0; tries < 2 && Arena::Target() != crate.GetId(); ++tries, game.Run(0.5f))
        game.PressKey(SDL_SCANCODE_TAB);
    ASSERT_EQ(Arena::Target(), crate.GetId());
    // Two blows for two hit points; the 1.5 seconds after each key let the blow land before the
    // next.
    for (int blows = 0; blows < 2; ++blows, game.Run(1.5f))
        game.PressKey(Arena::Strike);
    EXPECT_STREQ(crate.GetState(), "BROKEN");
    EXPECT_NE(Arena::Target(), crate.GetId());
    // The key is picked up by standing where the crate is, with no button pressed.
    Player()->SetPositionFar(crate.GetPosition(), 1);
    game.Step(3);
    EXPECT_TRUE(Player()->m_cInventory.FindItem(CGameObject_Inventory::GetItemId("gate_key")));
}

} // namespace
