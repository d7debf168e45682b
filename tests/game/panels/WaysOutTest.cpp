// The way out of each screen, by each device. What the screens are for is tested with their own kind.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/saves/CPanelLoad.h"
#include "game/minigame/panels/CPanelMGSpecialSelect.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

namespace {

// One row for each screen, so that a new screen needs just a line in a table. The defaults suit
// screens that are left by going back and opened by their type.
struct Screen {
    Panel type;
    // What a mouse and fingers press, or null for anywhere; and what keys and the pad do.
    const char* control;
    Push push = Push::Back;
    // In place of the panel's type alone.
    void (*open)() = nullptr;
};

// Rows are tried in this order within one game, so each screen must leave the game fit for the
// next.
constexpr Screen ScreensOfAGame[] = {
    {Panel::Confirmation, "ButtonOk"},
    {Panel::Options, "ButtonBack"},
    {Panel::OptionsAudio, "ButtonCancel"},
    {Panel::OptionsVideo, "ButtonCancel"},
    {Panel::OptionsDifficulty, "ButtonCancel"},
    {Panel::OptionsFeedback, "ButtonCancel"},
    {Panel::OptionsControl, "ButtonCancel"},
    {Panel::OptionsController, "LabelButtonBText"},
    {Panel::CustomVideo, "ButtonCancel"},
    {Panel::ControlDisplay, "ButtonCancel"},
    {Panel::InputPanic, "LabelPanic", Push::Accept},
    {Panel::Inventory, "ButtonBack"},
    {Panel::StyleInfo, "LabelButtonBText"},
    {Panel::CharacterProgress, "ButtonBack"},
    {Panel::StyleMap, "ButtonDone"},
    {Panel::StyleTraining, "LabelText"},
    {Panel::StyleTrainingPopup, "LabelReturn"},
    {Panel::AmuletStats, "ButtonBack"},
    {Panel::Reward, "lHeader"},
    {Panel::RingScrolling, "LabelLeft"},
    {Panel::Tutorial, "LabelContinue"},
    {Panel::StyleSelectQuick, "ButtonCancel"},
    {Panel::StyleMapper, "LabelBText"},
    {Panel::AreaSelect, "LabelBtnAText"},
    {Panel::FocusStats, "lBText"},
    {Panel::ConversationStats, "ButtonClose"},
    {Panel::MapLegend, "ButtonBack"},
    {Panel::HenchmanMode, "lOkText"},
    {Panel::StyleSwitchBig, nullptr},
    {Panel::E3QuitGame, "LabelNo"},
};

// These are opened without a game. Two of them need more than their type to open, the place to
// return to or the data to show, and so bring a function of their own.
constexpr Screen ScreensOfTheFrontEnd[] = {
    {Panel::Load, "ButtonBack", Push::Back, [] { CPanelLoad::OpenAlone(Panel::Menu); }},
    {Panel::CharacterSelect, "ButtonBack"},
    {Panel::CharacterModelSelect, "LabelButtonBText"},
    {Panel::CharacterSummary, "ButtonBack"},
    {Panel::CustomStyle, "ButtonBack"}, // and back to the stats
    {Panel::CustomStats, "ButtonBack"},
    {Panel::Minigame, "ButtonBack"},
    {Panel::MGSpecialSelect, "ButtonBack", Push::Back,
     [] { Gui().Open<CPanelMGSpecialSelect>()->SetMGData(0, "", "", false, -1, true); }},
    {Panel::Master, "bCancel"},
};

class WaysOut : public testing::TestWithParam<Device> {
protected:
    // Mouse and fingers press the middle of the picture, while keys and pad give the push, which
    // means nothing to the other two.
    void PressAnywhere(Push push) {
        if (GetParam() == Device::Mouse)
            game.Click(GameBench::Width / 2, GameBench::Height / 2);
        else if (GetParam() == Device::Touch)
            game.Tap(0.5f, 0.5f);
        else
            player.Give(push);
    }

    void LeaveEach(std::span<const Screen> screens) {
        for (const auto& [type, control, push, open] : screens) {
            SCOPED_TRACE(testing::Message() << "panel " << static_cast<int>(type));
            // The main menu stays open underneath in the front end, and is hidden so that the
            // screen under test stands alone.
            if (CGuiPanel* menu = Gui().GetPanel(Panel::Menu))
                menu->SetVisible(false);
            open ? open() : Gui().NewPanel(type);
            CGuiPanel* screen = Gui().GetPanel(type);
            // Ends this round of screens at once, since the lines below use the pointer.
            ASSERT_TRUE(screen);
            // As those do who open the screens that don't hold the input by themselves.
            screen->GrabInput();
            game.Step(3);
            LookAtScreen(game);
            // Only devices that point can press a control by its name. Keys and pad take the other
            // branch, and so do screens that close wherever they are pressed.
            if (player.HasPointer() && control)
                player.Press(control);
            else
                PressAnywhere(push);
            game.Step(2);
            EXPECT_FALSE(Gui().GetPanel(type));
            // A closed screen must not leave the game paused. Outside a game the pause doesn't
            // matter, so it is not looked at there.
            EXPECT_FALSE(Gui().m_bInGame && App().m_bGamePaused);
        }
    }

    GameBench game;
    // Declared after the game because it is built on it.
    ScreenDriver player{game, GetParam()};
};

TEST_P(WaysOut, LeadBackToTheGame) {
    game.NewGame("testcell");
    game.Step(2);
    LeaveEach(ScreensOfAGame);
    // After all the screens the input must belong to walking about again. A screen that kept it
    // would be noticed here at the latest.
    EXPECT_EQ(App().m_eInputClass, InputClass::Exploration);
}

// Each slide would stay for 60 seconds, so within the few frames given here only the press can
// move things on.
TEST_P(WaysOut, SkipTheSlidesThatAScriptShows) {
    game.Add({"slides.table",
              "columns Image:texture Seconds:int Skippable:int\n0 - load_quay 60 1\n1 - load_quay 60 1\n"});
    game.NewGame("testcell");
    game.RunScript(R"(void main() { SplashScreens("slides"); })");
    for (int slide = 0; slide < 2; ++slide) {
        game.Step(2);
        // Checked before each press, so the first press must lead to the second slide and not skip
        // both.
        ASSERT_TRUE(Gui().m_pSplashScreens);
        PressAnywhere(Push::Accept);
    }
    // After the last slide the main menu has one second to appear.
    EXPECT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::Menu); }, 1));
}

TEST_P(WaysOut, LeadBackToTheMainMenu) {
    LeaveEach(ScreensOfTheFrontEnd);
}

// Runs each test once for every device, since a screen may have a way out for the mouse and none
// for the pad.
INSTANTIATE_TEST_SUITE_P(, WaysOut, testing::ValuesIn(AllDevices));

} // namespace
