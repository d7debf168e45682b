// The controls of a fight besides blows and blocks, and those who stand in a fight without taking part.

#include "game/app/CAppBase.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CreatureCrust.h"
#include "game/hud/CManagerVorlings.h"
#include "input/HelpScreens.h"
#include "tests/game/combat/Arena.h"

#include <gtest/gtest.h>

namespace {

const Vector InReach{10, 31.2f, 0};
constexpr SDL_Scancode NextTarget = SDL_SCANCODE_TAB, PreviousTarget = SDL_SCANCODE_Q;
constexpr SDL_Scancode TargetLock = SDL_SCANCODE_T, Chi = SDL_SCANCODE_E;

float LossByBlow(Arena& game, CCreature& foe) {
    const float health = foe.m_fHealth;
    game.PressKey(Arena::Strike);
    game.Run(1.6f);
    return health - foe.m_fHealth;
}

} // namespace

TEST(FightControls, ChooseTargetsAndLookAround) {
    Arena game;
    const CObjectId north = game.AddFoe("sandbag", {10, 33, 0}).GetId();
    const CObjectId east = game.AddFoe("sandbag", {14, 30, 0}).GetId();
    const CObjectId west = game.AddFoe("sandbag", {6, 30, 0}).GetId();
    ASSERT_TRUE(game.BeginFight());
    for (const auto& [key, target] :
         {std::pair{NextTarget, east}, {PreviousTarget, north}, {PreviousTarget, west}}) {
        game.PressKey(key);
        EXPECT_EQ(Arena::Target(), target);
    }

    game.Step(3);
    game.PressKey(TargetLock);
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::Exploration; }, 3));
    EXPECT_FALSE(Arena::Target().IsValid());
    game.Step(3);
    game.PressKey(TargetLock);
    ASSERT_TRUE(game.BeginFight());

    game.PadButton(SDL_CONTROLLER_BUTTON_RIGHTSTICK, true);
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::FirstPerson; }, 3));
    EXPECT_TRUE(App().m_bCombatPaused);
    game.PadButton(SDL_CONTROLLER_BUTTON_RIGHTSTICK, false);
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::Combat; }, 3));
    game.Step(3);
    game.PressPadButton(SDL_CONTROLLER_BUTTON_START);
    EXPECT_FALSE(App().m_bCombatPaused);

    g_HelpButtonPressed = true;
    game.Step(3);
    EXPECT_TRUE(Gui().GetPanel(Panel::Paused)) << "it carries the help screens";
    game.PressPadButton(SDL_CONTROLLER_BUTTON_START);
    game.Step();
    EXPECT_FALSE(App().m_bPaused);
}

TEST(FightControls, ChiStrengthensBlowsAndAHeavyOneGlowsOnlyWhileItPlays) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", InReach);
    Arena::Toughen(foe);
    ASSERT_TRUE(game.BeginFight());
    const auto wears = [](int crust) { return CreatureCrust::IsRunning(crust, Player()->GetId()); };

    const float plain = LossByBlow(game, foe), chi = Player()->m_fChi;
    game.PressKey(Chi);
    const float powered = LossByBlow(game, foe);
    EXPECT_TRUE(wears(CreatureCrust::ChiGlow));
    EXPECT_GT(powered, plain);
    EXPECT_EQ(chi - Player()->m_fChi, powered - plain);
    game.PressKey(Chi);
    EXPECT_EQ(LossByBlow(game, foe), plain);
    EXPECT_FALSE(wears(CreatureCrust::ChiGlow));

    for (const bool interrupted : {true, false}) {
        game.PressKey(Arena::HeavyStrike);
        ASSERT_TRUE(game.RunUntil([&] { return wears(CreatureCrust::Unblockable); }, 0.3f));
        if (interrupted)
            Player()->m_pCombatAnimation->Reset();
        game.Run(2);
        EXPECT_FALSE(wears(CreatureCrust::Unblockable)) << interrupted;
    }
}

TEST(FightControls, AFoeMayTurnOnlookerAndBackOrSurrender) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 36, 0});
    CCreature& onlooker = game.AddFoe("sandbag", InReach);
    ASSERT_TRUE(game.BeginFight());
    ASSERT_EQ(Arena::Target(), onlooker.GetId());

    game.RunScript("void main() { JoinFaction(self, FACTION_NEUTRAL); }", onlooker.GetId());
    game.Step(3);
    EXPECT_EQ(Arena::Target(), foe.GetId());
    EXPECT_TRUE(onlooker.IsInvulnerable(true));
    EXPECT_EQ(LossByBlow(game, onlooker), 0);

    game.RunScript("void main() { JoinFaction(self, FACTION_HOSTILE); }", onlooker.GetId());
    foe.SurrenderToEnemies();
    game.Step(3);
    EXPECT_FALSE(foe.IsInCombatMode());
    ASSERT_TRUE(game.BeginFight());
    EXPECT_EQ(Arena::Target(), onlooker.GetId());
    EXPECT_GT(LossByBlow(game, onlooker), 0);
}
