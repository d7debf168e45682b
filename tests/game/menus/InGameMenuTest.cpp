// The in-game menu with its nine pages.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "sound/CExoSound.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

namespace {

// The order is that of the tabs, beginning after the character's tab, because devices without a
// pointer reach each page by one step from the page before. The character's own page comes last
// and is reached by going round. A new page must be put in at its place in that order.
constexpr std::pair<Panel, const char*> Pages[] = {
    {Panel::Style, "ButtonColl2"},
    {Panel::Henchmen, "ButtonColl3"},
    {Panel::Amulet, "ButtonColl4"},
    {Panel::Journal, "ButtonColl5"},
    {Panel::WorldMap, "ButtonColl6"},
    {Panel::Load, "ButtonColl7"},
    {Panel::Save, "ButtonColl8"},
    {Panel::Options, "ButtonColl9"},
    {Panel::CharacterRecord, "ButtonColl1"},
};

// Gathers what the menu changes while it is open, as one value that can be compared before and
// after. Both panels are used without a check, so this may be called only while a game is being
// played.
auto StateOfPlay() {
    return std::tuple(App().m_bGamePaused, App().m_eInputClass, g_pExoSound->GetMusicState(),
                      Gui().GetPanel(Panel::CombatHealth)->GetVisible(),
                      Gui().GetPanel(Panel::MiniMap)->GetVisible());
}

// Waits for the menu to finish opening and for the fade to end, so that later presses aren't lost.
// As in any void helper, a failed assertion here doesn't end the test itself.
void OpenMenu(GameBench& game, ScreenDriver& player) {
    player.Give(Push::Menu);
    ASSERT_TRUE(game.RunUntil([] {
        const auto* menu = Gui().Find<CPanelInGameLoop>();
        return menu && !menu->IsOpening() && Gui().IsFadeDone();
    }));
}

TEST(InGameMenu, ReachesEachPageByEachDeviceAndGivesTheGameBack) {
    GameBench game;
    game.NewGame("testcell");
    game.Run(0.5f);
    const auto before = StateOfPlay();
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        // The current tab is static and stays from one opening to the next. Setting it gives each
        // device the same starting point, which the order of Pages depends on.
        CPanelInGameLoop::SetCurrentTab(CPanelInGameLoop::CharacterTab);
        OpenMenu(game, player);
        for (const auto& [page, tab] : Pages) {
            if (player.HasPointer())
                player.Press(tab);
            else
                player.Give(Push::NextTab);
            game.Step(2);
            ASSERT_TRUE(Gui().GetPanel(page)) << tab;
            // A page might exist without being the one in front, so the menu's own idea of its
            // page is compared too.
            EXPECT_EQ(Gui().Find<CPanelInGameLoop>()->GetCurrentPage(), Gui().GetPanel(page));
            EXPECT_TRUE(App().m_bGamePaused);
        }
        player.Give(Push::Back);
        // The menu needs time to close and to hand back music, input and the hidden panels before
        // the state is compared.
        game.Run(1.5f);
        EXPECT_EQ(StateOfPlay(), before);
    }
}

TEST(InGameMenu, AUsualPressTurnsOnePage) {
    GameBench game;
    game.NewGame("testcell");
    ScreenDriver player(game, Device::Keys);
    CPanelInGameLoop::SetCurrentTab(CPanelInGameLoop::CharacterTab);
    OpenMenu(game, player);
    // Holding Tab for 0.3 seconds is still one press. If it repeated that early, the menu would be
    // past the page after the character's.
    game.HoldKey(SDL_SCANCODE_TAB, 0.3f);
    game.Step(2);
    EXPECT_TRUE(Gui().GetPanel(Panel::Style));
}

TEST(InGameMenu, LeadsToTheMainMenuByEachDevice) {
    GameBench game;
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        // Leaving ends the campaign, so each round needs a new game.
        game.NewGame("testcell");
        ScreenDriver player(game, device);
        CPanelInGameLoop::SetCurrentTab(CPanelInGameLoop::CharacterTab);
        OpenMenu(game, player);
        // One step back from the first tab goes round to the last, which is the options page that
        // pointers open directly.
        player.HasPointer() ? player.Press("ButtonColl9") : player.Give(Push::PreviousTab);
        game.Step(2);
        player.Press(player.Row("OptionsListBox", "Leave"));
        player.Press("ButtonOk");
        game.Run(1);
        ASSERT_FALSE(Campaign());
    }
    // The main menu has to be fully usable after the last return to it. Quitting ends the bench's
    // game, so this is done once, after the loop.
    ScreenDriver player(game, Device::Touch);
    player.Press(player.Row("ListBoxButtons", "Quit"));
    player.Press("ButtonOk");
    EXPECT_TRUE(game.HasEnded());
}

TEST(InGameMenu, LeadsOutOfAKiosksGameByEachDevice) {
    GameBench game;
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        game.NewGame("testcell");
        // The variable is global and would change the tests that follow, so it is set back at the
        // end of each round, before the next game starts.
        Kiosk = 1;
        ScreenDriver player(game, device);
        Gui().Open<CPanelInGameLoop>()->SetActivePage(Panel::Options);
        player.WaitForFade();
        // The refusal comes first: it must leave the game and the options page as they were, since
        // the second round presses the same row again.
        for (const bool leaves : {false, true}) {
            player.Press(player.Row("OptionsListBox", "Leave"));
            if (player.HasPointer())
                player.Press(leaves ? "LabelYes" : "LabelNo");
            else
                player.Give(leaves ? Push::Accept : Push::Back);
            game.Run(1);
            EXPECT_EQ(!Campaign(), leaves);
        }
        Kiosk = 0;
    }
}

TEST(InGameMenu, ClosesByTheKeyThatOpenedIt) {
    GameBench game;
    game.NewGame("testcell");
    const auto isOpen = [] {
        const auto* menu = Gui().Find<CPanelInGameLoop>();
        return menu && !menu->IsOpening() && Gui().IsFadeDone();
    };
    for (const auto& [key, page] : {std::pair{SDL_SCANCODE_J, Panel::Journal},
                                    {SDL_SCANCODE_I, Panel::Amulet},
                                    {SDL_SCANCODE_P, Panel::Amulet}}) {
        SCOPED_TRACE(key);
        game.PressKey(key);
        ASSERT_TRUE(game.RunUntil(isOpen));
        EXPECT_TRUE(Gui().GetPanel(page));
        game.PressKey(key);
        game.Run(1.2f);
        EXPECT_FALSE(Gui().Find<CPanelInGameLoop>());
    }
    Player()->m_nUnassignedPoints = 1; // leads the menu itself to the hero's page
    // The key's page must win over the hero's page, which the menu would choose by itself because
    // of the unspent point.
    game.PressKey(SDL_SCANCODE_J);
    ASSERT_TRUE(game.RunUntil(isOpen));
    EXPECT_TRUE(Gui().GetPanel(Panel::Journal));
    // The key of another page turns to that page and doesn't close the menu.
    game.PressKey(SDL_SCANCODE_I);
    EXPECT_TRUE(Gui().GetPanel(Panel::Amulet));
    EXPECT_FALSE(Gui().GetPanel(Panel::Journal));
}

TEST(InGameMenu, EscapeTakesBackAPageThatIsStillOpening) {
    GameBench game;
    game.NewGame("testcell");
    // With 0 frames Escape follows right behind the key, and with larger numbers it meets the menu
    // at later stages of opening.
    const auto escapeAfter = [&game](int frames) {
        game.Step(frames);
        game.PressKey(SDL_SCANCODE_ESCAPE);
        game.Run(1.2f);
    };
    // The second round plays the same cases in a paused game. The Escape at the end of each round
    // meets no menu and so switches the pause, on after the first round and off after the second.
    for (const bool paused : {false, true}) {
        for (const SDL_Scancode key : {SDL_SCANCODE_I, SDL_SCANCODE_J, SDL_SCANCODE_H, SDL_SCANCODE_P}) {
            for (const int frames : {0, 1, 2, 8}) {
                SCOPED_TRACE(testing::Message()
                             << "key " << key << ", frames " << frames << ", paused " << paused);
                // The key stays down while Escape is pressed, so the menu must not open again
                // because of a key that is still held.
                game.Key(key, true);
                escapeAfter(frames);
                game.Key(key, false);
                game.Step();
                EXPECT_FALSE(Gui().Find<CPanelInGameLoop>());
                EXPECT_EQ(App().m_bGamePaused, paused);
            }
        }
        game.PressKey(SDL_SCANCODE_ESCAPE);
        EXPECT_NE(App().m_bGamePaused, paused);
    }
    // A page opened by a script differs from one opened by a key: an Escape this early must not
    // take it away.
    game.RunScript("void main() { ShowAmuletGui(); }");
    escapeAfter(2);
    EXPECT_TRUE(Gui().GetPanel(Panel::Amulet)) << "nobody has asked for it, so it is to be seen first";
}

TEST(InGameMenu, TakesNoKeysFromTheGameOnceItHasClosed) {
    GameBench game;
    game.NewGame("testcell");
    game.PressKey(SDL_SCANCODE_J);
    ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::Journal); }));
    game.PressKey(SDL_SCANCODE_J);
    // Two steps are enough for the menu to be gone while its fade is still running. The input must
    // already belong to the game by then, or keys pressed during the fade would be lost.
    game.Step(2);
    EXPECT_FALSE(Gui().Find<CPanelInGameLoop>());
    EXPECT_FALSE(Gui().IsFadeDone());
    EXPECT_EQ(App().m_eInputClass, InputClass::Exploration);
}

TEST(InGameMenu, AQuestionOutlastsTheKeyThatAskedIt) {
    GameBench game;
    game.NewGame("testcell");
    ScreenDriver player(game, Device::Keys);
    OpenMenu(game, player);
    Gui().Find<CPanelInGameLoop>()->SetActivePage(Panel::Options);
    game.Step(2);
    player.Focus(player.Row("OptionsListBox", 5));
    // Return is held for a whole second, far longer than it takes to open the question. Were the
    // held key to count again, it would answer the question, and the player would be gone.
    game.HoldKey(SDL_SCANCODE_RETURN, 1);
    EXPECT_TRUE(Gui().GetPanel(Panel::Confirmation));
    EXPECT_TRUE(Player());
}

} // namespace
