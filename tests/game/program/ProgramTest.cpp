// The whole program as the player meets it, with its film and its archive.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/program/GameRun.h"
#include "platform/app/Application.h"
#include "support/RunProgram.h"
#include "support/TemporaryFolder.h"

#include <SDL_timer.h>

#include <csignal>
#include <fstream>

namespace {

// The film counts as seen once the pixel in the middle column, a third of the way down, has
// channels that add up to more than 60. Black gives 0, while (30, 20, 15) gives 65 and passes.
void WaitForFilm(Viewer& player) {
    player.LookUntil("the film", [](const Picture& picture) {
        const Color& sky = picture.At(picture.width / 2, picture.height / 3);
        return sky.r + sky.g + sky.b > 60;
    });
}

// The test's time limit ends a wait that is in vain.
void WaitUntil(bool (*condition)()) {
    while (!PLX::PLX_OnUIThread(condition))
        SDL_Delay(5);
}

// Space is pressed only after a picture of the film has been seen, and the skip counts as done
// once g_nCurrentUpdate is above 0.
void SkipFilm(Viewer& player) {
    WaitForFilm(player);
    player.Tap(SDL_SCANCODE_SPACE, SDLK_SPACE);
    WaitUntil([] { return g_nCurrentUpdate > 0; });
}

// The chapter's card and the scene after it go on at a press.
void SkipArrival(Viewer& player) {
    WaitUntil([] { return ActiveArea() && !App().IsRebooting(); });
    // The first round presses Space until a cutscene runs, the second until none does.
    for (const bool inScene : {false, true}) {
        while (PLX::PLX_OnUIThread(IsCutsceneRunning) == inScene) {
            player.Tap(SDL_SCANCODE_SPACE, SDLK_SPACE);
            player.Look();
        }
    }
}

// Only lamplight is warm.
bool ShowsPlace(const Picture& picture) {
    // More than a hundredth of the pixels must have red above blue by more than 30: in a picture
    // of 320 x 180 that is at least 577 of 57,600.
    return std::ranges::count_if(picture.pixels, [](const Color& color) { return color.r > color.b + 30; }) >
           std::ssize(picture.pixels) / 100;
}

} // namespace

// EXPECT_EXIT runs the statement in a child process, so RunGame may end that process without
// ending the tests. The lambda captures nothing, which lets it turn into the plain function
// pointer that RunGame takes.
TEST(Program, ShowsItsFilmAndItsMenuAndEndsOnRequest) {
    const auto play = [](Viewer& player) {
        SkipFilm(player);
        WaitUntil([] { return Gui().GetPanel(Panel::Menu) && !Gui().GetPanel(Panel::ESRB); });
        PLX::PLX_OnUIThread([] { App().SetRebootInfo(std::make_unique<CRebootInfo>(RebootKind::Quit)); });
    };
    EXPECT_EXIT(RunGame(play), testing::ExitedWithCode(0), "");
}

TEST(Program, PlaysFromItsArchiveFollowsTheWindowAndEndsWithIt) {
    const auto play = [](Viewer& player) {
        SkipFilm(player);
        PLX::PLX_OnUIThread([] { App().SetRebootInfo(std::make_unique<CRebootInfoNewGame>()); });
        SkipArrival(player);
        player.LookUntil("the quay", ShowsPlace);
        player.Tell(SDL_WINDOWEVENT_FOCUS_LOST);
        player.Look();
        player.Tell(SDL_WINDOWEVENT_FOCUS_GAINED);
        player.SwitchFullScreen();
        // The width check keeps a picture that is still 320 wide from passing, though it may show
        // the quay already.
        player.LookUntil("the quay on the full screen", [](const Picture& picture) {
            return picture.width > Viewer::Width && ShowsPlace(picture);
        });
        player.Close();
    };
    EXPECT_EXIT(RunGame(play), testing::ExitedWithCode(0), "");
}

TEST(Program, EndsInOrderWhenTheSystemAsksDuringTheFilm) {
    const auto play = [](Viewer& player) {
        WaitForFilm(player);
        // Death by the signal itself would not match ExitedWithCode(0), so the process has to
        // catch SIGTERM and exit in the normal way.
        std::raise(SIGTERM);
    };
    EXPECT_EXIT(RunGame(play), testing::ExitedWithCode(0), "");
}

TEST(Program, TellsInOneSentenceWhichDataIsMissing) {
    std::ifstream file(GAME_BUNDLE "/assets/brelvandor.obb", std::ios::binary);
    const std::string archive{std::istreambuf_iterator<char>(file), {}};
    // An empty archive here would make the half case the same as the first one.
    ASSERT_FALSE(archive.empty());
    for (const auto& [name, content] : {std::pair{"no archive", std::string()},
                                        {"half an archive", archive.substr(0, archive.size() / 2)}}) {
        SCOPED_TRACE(name);
        const TemporaryFolder bundle;
        // The first case leaves the file out altogether instead of writing one of zero length.
        if (!content.empty())
            bundle.Write("assets/brelvandor.obb", content);
        const auto [code, output] =
            RunProgram("BRELVANDOR_BUNDLE='" + bundle.Path().string() + "' '" GAME "' 2>&1");
        EXPECT_EQ(code, 1);
        const std::string sentence = "The game can't read this file: " + bundle / "assets/brelvandor.obb";
        EXPECT_NE(output.find(sentence), std::string::npos) << output;
    }
}
