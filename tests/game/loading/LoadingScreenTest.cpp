/*
 * Checks the loading screen on a test bench: which hint comes next, when the scripts that follow
 * movies run, and which background is shown. The hint test fills small tables and reads the
 * panel's fields directly. The other two open the screen for a kind of LoadingSteps and move the
 * work on by hand. Hints depend on what was shown before, so the calls within a test can't be
 * reordered.
 */
#include "game/loading/LoadingScreen.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/support/GameBench.h"
#include "game/world/CArea.h"

#include <gtest/gtest.h>

namespace {

// Relies on Open handing back a panel that is already there, because a test sets the area tag
// through its own Open call and expects it to count here.
std::vector<int> NextHints(int count, CPanelLoadingScreen::HintKind kind) {
    auto& screen = *Gui().Open<CPanelLoadingScreen>();
    std::vector<int> hints;
    for (; count > 0; --count) {
        screen.UpdateLabel(CPanelLoadingScreen::NextHint, kind);
        hints.push_back(screen.m_nHintStrRef);
    }
    return hints;
}

} // namespace

TEST(LoadingScreen, TakesTheOverrideThenTheAreasHintsAndThenTheChapters) {
    // The last row of hintsgeneral has no cell in column Two, so chapter 2 has just the hints 31
    // and 32.
    GameBench game({{"hintsarea.table", "columns A B\n0 testyard 11 12"},
                    {"hintsgeneral.table", "columns One Two\n0 - 21 31\n1 - 22 32\n2 - 23"},
                    {"hintstech.table", "columns Hint\n0 - 41\n1 - 122856"}});
    EXPECT_EQ(NextHints(3, CPanelLoadingScreen::TechnicalHint), (std::vector{41, 122786, 41}));

    game.NewGame("testcell");
    Campaign()->m_nChapter = 2;
    Campaign()->m_nHintOverride = 99;
    Gui().Open<CPanelLoadingScreen>()->m_sAreaTag = "testyard";
    // The override 99 comes once, then the area's 11 and 12, then the chapter's 31 and 32, and the
    // sixth call starts again at 31.
    EXPECT_EQ(NextHints(6, CPanelLoadingScreen::StoryHint), (std::vector{99, 11, 12, 31, 32, 31}));
    // The override and the chapter's hints don't count towards the area's tag.
    EXPECT_EQ(Campaign()->GetHintsUsedByTag("testyard"), 2);

    // A table with no rows must give 0, with nothing to wrap round to.
    game.Add({"hintstech.table", "columns Hint"});
    EXPECT_EQ(NextHints(1, CPanelLoadingScreen::TechnicalHint), std::vector{0});
}

TEST(LoadingScreen, RunsEachMoviesScriptOnceAndHoldsTheGameUntilThen) {
    GameBench game;
    game.NewGame("testcell");
    // Each script appends its digit to a number, so both order and count can be read from it:
    // after1 and then after2, once each, make 0 * 10 + 1 = 1 and 1 * 10 + 2 = 12.
    for (const std::string digit : {"1", "2"})
        game.Add({"after" + digit + ".script",
                  "void main() { SetIntVarLocal(self, 1, GetIntVarLocal(self, 1) * 10 + " + digit + "); }"});
    const auto digits = [&] {
        return game.RunScript("int main() { return GetIntVarLocal(self, 1); }", ActiveArea()->GetId());
    };

    OpenLoadingScreen(LoadingSteps::Request);
    App().PlayBlockingMovie("missing", "after1");
    App().PlayBlockingMovie("..\\other", "after2");
    game.Step(3);
    EXPECT_TRUE(App().m_bGamePaused);
    // The scripts wait for the loading screen to close, even though neither movie is there to be
    // played.
    EXPECT_EQ(digits(), 0);
    CloseLoadingScreen();
    game.Step(2);
    EXPECT_EQ(digits(), 12);
    EXPECT_FALSE(App().m_bGamePaused || App().m_bMovieSetUp);

    // With no loading screen open the script runs within the call, so 12 becomes 121 without a
    // step between.
    App().PlayBlockingMovie("missing", "after1");
    EXPECT_EQ(digits(), 121);
}

TEST(LoadingScreen, ShowsItsSetsPictureAndCanBeClosedDuringTheWork) {
    GameBench game;
    OpenLoadingScreen(LoadingSteps::Game);
    AdvanceLoadingScreen(20);
    auto& screen = *Gui().Find<CPanelLoadingScreen>();
    const int plain = screen.m_nScreenIndex;
    // An unknown set must leave the picture as it was.
    screen.SetScreenSet(12345);
    EXPECT_EQ(screen.m_nScreenIndex, plain);
    const Picture valley = game.Photograph("loading_valley");
    for (const char* area : {"Quay", "steps", "beacon"}) {
        screen.m_sAreaTag = area;
        screen.UpdateBackground();
        EXPECT_NE(screen.m_nScreenIndex, plain);
        EXPECT_NE(game.Photograph(std::string("loading_") + area).pixels, valley.pixels);
    }

    game.PressPadButton(SDL_CONTROLLER_BUTTON_B);
    game.PressPadButton(SDL_CONTROLLER_BUTTON_B);
    EXPECT_EQ(Gui().Find<CPanelLoadingScreen>(), nullptr);
    // The work may still be advanced after its panel has gone, and this call must cope with that.
    AdvanceLoadingScreen();
}
