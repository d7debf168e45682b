// The main menu and the way to a new game, worked with each kind of device.

#include "core/base/Hooks.h"
#include "core/base/SettingsSerializer.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/combat/CFocus.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/front/CPanelMenu.h"
#include "game/menus/newgame/CGuiKeyBoard.h"
#include "game/player/CPlayerCreature.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

#include <regex>

namespace {

// A panel can exist while it is hidden, as the menu does behind another screen, so both are asked.
bool IsOpen(Panel type) {
    CGuiPanel* panel = Gui().GetPanel(type);
    return panel && panel->GetVisible();
}

// A failed ASSERT_TRUE leaves this helper but not the test that called it, so the caller carries
// on. The extra run gives the new screen time to settle before anything is pressed.
void OpenCharacterSelect(GameBench& game, ScreenDriver& player) {
    player.Press(player.Row("ListBoxButtons", "New game"));
    ASSERT_TRUE(game.RunUntil([] { return IsOpen(Panel::CharacterSelect); }));
    game.Run(1.2f);
}

TEST(StartUpScreens, TheLegalTextStandsOverTheFirstMenuUntilAPress) {
    GameBench game;
    // The shown flag is static and outlives the panel. Without the reset, the new menu would take
    // itself for one that has been seen before and the legal text would not be put up.
    Gui().DeletePanel(Panel::Menu);
    CPanelMenu::boShown = false;
    Gui().NewPanel(Panel::Menu);
    ScreenDriver player(game, Device::Keys);
    game.Run(1);
    ASSERT_TRUE(IsOpen(Panel::ESRB));
    EXPECT_FALSE(App().AttractModePossible());
    InspectScreen(game, "legal");

    // The menu lies right under the legal text with New game in its list, so a press that went
    // through both would show up as HideLoad.
    player.Give(Push::Accept);
    EXPECT_FALSE(IsOpen(Panel::ESRB));
    EXPECT_FALSE(IsOpen(Panel::HideLoad)) << "The same press has started a new game.";
    EXPECT_TRUE(App().AttractModePossible());
}

// The bench has no movies, and the game logs each that it can't play.
std::vector<std::string> MoviesAskedFor(const std::function<void()>& during) {
    // The hook takes a lambda without captures, which can still reach a static variable. Being
    // static, the text survives from call to call and has to be cleared first.
    static std::string log;
    log.clear();
    // While the hook is replaced, lines go to the text alone. The former hook is put back by hand
    // after the call, so the callback must return normally.
    const auto usualLog = std::exchange(g_coreHooks.log, [](const char* line) { log += line; });
    during();
    g_coreHooks.log = usualLog;
    // The first group is the name without its ending, so "black.mkv" gives "black". Matches come
    // in the order of the log, and repeats are kept. The expression needs a name of its own,
    // because the iterators point to it while the vector is being filled.
    const std::regex movie(R"((\w+)\.mkv)");
    return {std::sregex_token_iterator(log.begin(), log.end(), movie, 1), {}};
}

TEST(StartUp, MoviesPlayOnTheFirstRunAndWhenTheMenuIsLeftAlone) {
    using Names = std::vector<std::string>;
    GameBench game;
    // Movies have to be switched on here, or there would be no requests to record.
    SettingsSerializer::WriteSetting("Render", "NoMovies", 0);
    const auto start = [&] {
        Gui().DeletePanel(Panel::Menu);
        CPanelMenu::boShown = false;
        Gui().NewPanel(Panel::Menu);
        // No key is pressed, so the legal text has to leave by itself within the limit.
        EXPECT_TRUE(game.RunUntil([] { return !IsOpen(Panel::ESRB); }, 30));
    };
    g_IsFirstRun = true;
    EXPECT_EQ(MoviesAskedFor(start), (Names{"black", "publisher", "qzlogo", "black", "tovan"}));
    // The menu's own flag is reset in both rounds, so the difference between the two lists comes
    // from this variable alone.
    g_IsFirstRun = false;
    EXPECT_EQ(MoviesAskedFor(start), Names());

    // Makes the game believe that nobody has touched it for a while, without waiting. The clock
    // counts in microseconds, so 30 seconds move it back by 30,000,000. The steps afterwards let
    // the game notice.
    const auto idleFor = [&](uint64_t seconds) {
        return MoviesAskedFor([&] {
            App().ResetIdleClock();
            App().m_nIdleClock -= seconds * 1'000'000;
            game.Step(3);
        });
    };
    game.Run(1);
    ScreenDriver player(game, Device::Mouse);
    player.Press("ButtonAchievements");
    // Thirty seconds would be enough to start the movie, as the last check shows, but an open
    // message holds it back.
    EXPECT_EQ(idleFor(30), Names()) << "They are being read.";
    player.Press("ButtonOk");
    // Ten seconds are too few and thirty are enough, so the limit may be changed between the two
    // without touching this test.
    EXPECT_EQ(idleFor(10), Names());
    EXPECT_EQ(idleFor(30), Names{"attract"});
}

TEST(MainMenu, TakesNoChoiceUntilItsListHasFadedIn) {
    GameBench game;
    CPanelMenu& menu = *Gui().Find<CPanelMenu>();
    // Hiding the menu first makes the next call a real fade, so that Return arrives while the list
    // is still coming in.
    menu.ShowMenu(false, 0);
    game.Step(2);
    menu.ShowMenu(true, 1);
    game.PressKey(SDL_SCANCODE_RETURN);
    // Long enough for the fade to end and for a wrongly accepted press to open the next screen.
    game.Run(3);
    EXPECT_FALSE(IsOpen(Panel::CharacterSelect));
    // The same key works now, which shows that the first press was refused because of the fade and
    // not for some other reason.
    game.PressKey(SDL_SCANCODE_RETURN);
    EXPECT_TRUE(game.RunUntil([] { return IsOpen(Panel::CharacterSelect); }));
}

TEST(MainMenu, HearsNoClickOnceAnotherScreenHasTakenItsPlace) {
    GameBench game;
    ScreenDriver player(game, Device::Mouse);
    player.Focus(player.Row("ListBoxButtons", "Quit"));
    // The button goes down on Quit and comes up after the menu is hidden. If the hidden menu still
    // heard the release, it would take the two for a click and ask whether to quit.
    game.MouseButton(SDL_BUTTON_LEFT, true);
    game.Step();
    Gui().Find<CPanelMenu>()->SetVisible(false);
    game.MouseButton(SDL_BUTTON_LEFT, false);
    game.Step(2);
    EXPECT_FALSE(IsOpen(Panel::Confirmation));
}

TEST(MainMenuScreens, LeadsToTheOptionsAndBack) {
    GameBench game;
    game.Run(1);
    InspectScreen(game, "main_menu");
    // Each round has to end on the main menu, because the next device starts from there.
    for (const Device device : AllDevices) {
        ScreenDriver player(game, device);
        player.Press(player.Row("ListBoxButtons", "Options"));
        ASSERT_TRUE(IsOpen(Panel::Options));
        // The menu must make way for the options and not stay visible behind them.
        EXPECT_FALSE(IsOpen(Panel::Menu));
        player.Press("ButtonBack");
        ASSERT_TRUE(IsOpen(Panel::Menu));
    }
    EXPECT_TRUE(Gui().GetHelpBar()) << "The other screens of the menu count on it.";

    Gui().DeletePanel(Panel::Menu);
    Gui().NewPanel(Panel::StartScene);
    InspectScreen(game, "start_scene");
}

TEST(MainMenuScreens, ShowTheAchievementsByEachDevice) {
    GameBench game;
    game.Run(1);
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        player.Press("ButtonAchievements");
        ASSERT_TRUE(IsOpen(Panel::Confirmation));
        // The bench starts without achievements, so the text for an empty list is expected.
        EXPECT_NE(player.TextOf("LabelConfirmation").find("None so far."), std::string::npos);
        if (device == Device::Keys)
            InspectScreen(game, "achievements");
        player.Press("ButtonOk");
        EXPECT_TRUE(IsOpen(Panel::Menu) && !IsOpen(Panel::Confirmation));
    }
}

TEST(MainMenu, QuitsByEachDevice) {
    for (const Device device : AllDevices) {
        // Quitting ends the game, so each device needs a bench of its own.
        GameBench game;
        ScreenDriver player(game, device);
        game.Run(1);
        player.Press(player.Row("ListBoxButtons", "Quit"));
        EXPECT_FALSE(game.HasEnded()) << "It asks first.";
        player.Press("ButtonOk");
        EXPECT_TRUE(game.HasEnded()) << static_cast<int>(device);
    }
}

TEST(MainMenu, ExplainsTheFocusAndAsksBeforeItEndsALoadedGame) {
    GameBench game;
    game.NewGame("testcell");
    Gui().NewPanel(Panel::Menu);
    game.Run(1);
    // Touch is not among them, so the last branch below can stand for the mouse.
    for (const Device device : {Device::Keys, Device::Mouse, Device::Pad}) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        // The reference is taken once and read after each change of focus, so the label has to
        // stay the same object. Comparing the number of the text keeps the test free of its
        // wording.
        const auto& help = player.Control("LabelHelp").AsLabel()->m_Text.m_Params;
        // New game has to come last: the focus stays on it, and the press below acts on the row in
        // focus.
        for (const auto& [row, text] : {std::pair{"Options", 2102u}, {"New game", 1564u}}) {
            player.Focus(player.Row("ListBoxButtons", row));
            EXPECT_EQ(help.m_nStrRef, text) << row;
        }

        // The press is held for 30 steps and then released. It must open the question, and neither
        // the holding nor the release may answer it.
        for (const bool down : {true, false}) {
            if (device == Device::Keys)
                game.Key(SDL_SCANCODE_RETURN, down);
            else if (device == Device::Pad)
                game.PadButton(SDL_CONTROLLER_BUTTON_A, down);
            else
                game.MouseButton(SDL_BUTTON_LEFT, down);
            game.Step(down ? 30 : 2);
        }
        ASSERT_TRUE(IsOpen(Panel::Confirmation));
        player.Press("ButtonCancel");
        // An open HideLoad would mean that a new game had begun in spite of the refusal.
        EXPECT_FALSE(IsOpen(Panel::Confirmation) || IsOpen(Panel::HideLoad));
    }
}

class NewGameScreens : public testing::TestWithParam<Device> {};

// Walks the whole way to a new game by one device and then compares the hero in the area with the
// choices made. The steps build on each other, so each press needs the screen that the one before
// has opened.
TEST_P(NewGameScreens, AHeroOfOnesOwnStandsInTheFirstArea) {
    GameBench game;
    ScreenDriver player(game, GetParam());
    const auto inspect = [&](const char* name) {
        if (GetParam() == Device::Keys)
            InspectScreen(game, name);
    };
    OpenCharacterSelect(game, player);
    // Sefa may already be the hero on show, and moving on would then pass her by.
    if (player.TextOf("bNameStr") != "Sefa")
        player.ShowNextHero();
    ASSERT_EQ(player.TextOf("bNameStr"), "Sefa");
    // The model matters to the picture alone, which is taken for the keyboard only.
    if (GetParam() == Device::Keys)
        WaitForModel(game);
    inspect("character_select");

    player.Press("ButtonTechnique");
    // Accepting with points left brings a question, and OK leads back to the same screen, where
    // the points are then spent.
    player.Press("ButtonAccept");
    ASSERT_TRUE(IsOpen(Panel::Confirmation)) << "Points were left.";
    player.Press("ButtonOk");
    player.Press("bSpirit");
    // Five raises take Spirit from 1 to the 6 that is checked at the end, and the chi shown to
    // 160.
    for (int raise = 0; raise < 5; ++raise)
        player.HasPointer() ? player.Press("ArrowRight") : player.Give(Push::Right);
    EXPECT_EQ(player.TextOf("lChiScore"), "160");
    inspect("custom_stats");

    player.Press("ButtonAccept");
    // Pointers hit the icon, while the other devices go to the button that can hold the focus.
    player.Press(player.HasPointer() ? "lStyleIcon3" : "bStyle3");
    inspect("custom_style");
    player.Press("ButtonDone");
    player.Press("ButtonOk");

    inspect("name");
    player.Press("ButtonSymbols");
    // Takes the last letter off the suggested name, so "Sefa" enters the game as "Sef".
    player.Press("ButtonBackspace");
    inspect("name_letters");
    player.Press("ButtonDone");
    game.Run(1);
    inspect("character_summary");

    player.Press("ButtonAccept");
    // There is no player while the area loads, so the pointer is tested before the input class.
    ASSERT_TRUE(game.RunUntil([] { return Player() && App().m_eInputClass == InputClass::Exploration; }));
    EXPECT_EQ(Player()->m_nGender, 1);
    EXPECT_EQ(Player()->m_nSpirit, 6);
    EXPECT_EQ(Player()->m_fChi, 160);
    EXPECT_EQ(Player()->m_fHealth, 120);
    EXPECT_STREQ(Player()->GetFullName().GetString(0).CStr(), "Sef");
    EXPECT_FALSE(App().m_bPaused);
}

// The empty prefix leaves the tests with the plain name of their suite, followed by the index of
// the device.
INSTANTIATE_TEST_SUITE_P(, NewGameScreens, testing::ValuesIn(AllDevices));

// The sides of a shadow's volume must meet, or specks of shadow hang in the air along its edges.
TEST(HeroOnShow, HisShadowLeavesNoSpecksInTheSky) {
    // A pixel counts as a speck if its blue is more than 15 below that of both pixels 3 rows above
    // and below it. Between two pixels of 200, one of 180 counts, since 195 < 200, and one of 190
    // does not, since 205 is above it. A gradual change in the sky therefore passes.
    constexpr int Bottom = 190, Gap = 3, Difference = 15;
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    OpenCharacterSelect(game, player);
    WaitForModel(game);
    // The clear sky to his left. He stands in the middle of the view, whatever the width of the screen.
    const CGuiExtent& view = Gui().GetPanel(Panel::ModelView)->m_Extent;
    // Turns the middle of the view from units of the interface into pixels of the picture. The
    // product comes before the division, because whole numbers would lose the fraction the other
    // way round.
    const int hero = (view.left + view.width / 2) * GameBench::Width / CManagerVorlings::ScreenWidth;
    // With the hero at 640 this searches the columns from 420 up to 560. The 80 pixels next to him
    // are left out so that he doesn't count himself, and the left end stops at the edge of the
    // picture.
    const int left = std::max(hero - 220, 0), right = hero - 80;
    int specks = 0;
    // He moves while he stands there, and a speck may show in one pose and not in another, so
    // several moments are looked at.
    for (int look = 0; look < 8; ++look) {
        game.Run(0.2f);
        const Picture picture = game.Look();
        // Starting at Gap keeps the row above inside the picture.
        for (int y = Gap; y < Bottom; ++y)
            for (int x = left; x < right; ++x)
                specks += picture.At(x, y).b + Difference <
                          std::min(picture.At(x, y - Gap).b, picture.At(x, y + Gap).b);
    }
    EXPECT_EQ(specks, 0);
}

TEST(NameEntry, TypedKeysEditTheNameAndDontSteer) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    OpenCharacterSelect(game, player);
    player.Press("ButtonAccept");
    player.Press("bClear");
    // A name of spaces alone must be refused like an empty one.
    game.Type(" ");
    player.Press("ButtonDone");
    ASSERT_TRUE(IsOpen(Panel::Confirmation)) << "The name was blank.";
    player.Press("ButtonOk");

    player.Press("bClear");
    // Keys and characters are paired freely, as on keyboards of other layouts. D, A and S could
    // also steer, so their presses must not move the focus, while the text has to come from the
    // typed character.
    for (const auto& [key, character] : {std::pair{SDL_SCANCODE_D, "D"},
                                         {SDL_SCANCODE_APOSTROPHE, "'"},
                                         {SDL_SCANCODE_A, "Ж"}, // This one isn't in the font,
                                         {SDL_SCANCODE_S, "<"}, // and this one would begin a token.
                                         {SDL_SCANCODE_SPACE, " "},
                                         {SDL_SCANCODE_2, "é"}}) {
        game.PressKey(key);
        game.Type(character);
    }
    CGuiKeyBoard* keyboard = Gui().m_pKeyboard;
    ASSERT_TRUE(keyboard);
    EXPECT_EQ(keyboard->m_pActiveControl, &player.Control("ButtonDone")) << "Enter would press another";
    // Ж and < have been dropped, and the underscore at the end is the cursor.
    EXPECT_EQ(player.TextOf("LabelText"), "D' é_");
    // Backspace has to remove the whole é, which takes two bytes in UTF-8.
    game.PressKey(SDL_SCANCODE_BACKSPACE);
    EXPECT_EQ(player.TextOf("LabelText"), "D' _");
    for (int letter = 0; letter < 30; ++letter)
        keyboard->AddCharacter("i");
    // The cursor is counted too: "D' " has 3 characters, 16 of the 30 letters fit after it, and
    // the underscore makes 20.
    EXPECT_EQ(player.TextOf("LabelText").size(), 20u);

    player.Give(Push::Back);
    player.Press("ButtonOk");
    EXPECT_FALSE(Gui().m_pKeyboard);
    player.Give(Push::Back);
    EXPECT_TRUE(IsOpen(Panel::Menu));
    // The model's view goes a step later than the screen it belonged to.
    game.Step();
    EXPECT_FALSE(Gui().GetPanel(Panel::ModelView));
    EXPECT_FALSE(App().m_bPaused);
}

} // namespace
