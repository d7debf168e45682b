// The opening as the player meets it: the whole program, with its film and its data.

#include "game/opening/GameRun.h"
#include "support/RunProgram.h"
#include "support/TemporaryFolder.h"

#include <cmath>
#include <csignal>
#include <fstream>
#include <iterator>

namespace {

// Runs from 0 for black to 765 for white.
int Brightness(const Color& color) {
    return color.r + color.g + color.b;
}

// The flame is the only warm thing in the picture. In a high window it hangs lower.
bool ShowsLamp(const Picture& picture) {
    // The flame is looked for in row 62 of a picture 320 by 180, and in row 140 of one 180 by 320.
    const bool isHigh = picture.height > picture.width;
    const Color& flame =
        picture.At(picture.width / 2, static_cast<int>(picture.height * (isHigh ? 0.44 : 0.345)));
    // Red must be strong and also well above blue, so that a white or grey spot doesn't pass for
    // the flame.
    return flame.r > 180 && flame.r > flame.b + 60;
}

// Counts bright points along one row at 82 percent of the height. At a width of 320 more than 8
// are needed, so a few stray ones don't make a title.
bool ShowsTitle(const Picture& picture) {
    int letters = 0;
    for (int x = 0; x < picture.width; ++x)
        letters += Brightness(picture.At(x, picture.height * 82 / 100)) > 450;
    return letters > picture.width / 40;
}

bool ShowsEverything(const Picture& picture) {
    return ShowsLamp(picture) && ShowsTitle(picture);
}

// The start is dark, so any light at this point of the picture means that the film runs.
void WaitForFilm(Player& player) {
    player.LookUntil("the film", [](const Picture& picture) {
        return Brightness(picture.At(picture.width / 2, picture.height / 3)) > 60;
    });
}

// Waits for the film first, so that the key arrives while there is something to skip.
void SkipFilm(Player& player) {
    WaitForFilm(player);
    player.Tap(SDL_SCANCODE_SPACE, SDLK_SPACE);
    player.LookUntil("lamp and title", ShowsEverything);
}

} // namespace

TEST(Opening, FollowsTheWindowAndEndsWithEscape) {
    const auto play = [](Player& player) {
        SkipFilm(player);
        player.Resize(180, 320);
        // The height is checked too, because a picture from before the change of size could also
        // show lamp and title.
        player.LookUntil("the picture in a high window", [](const Picture& picture) {
            return picture.height == 320 && ShowsEverything(picture);
        });
        player.SwitchFullScreen();
        player.LookUntil("the picture on the full screen", [](const Picture& picture) {
            // Tells the full screen from the window by its width, so the test needs a screen wider
            // than 320.
            return picture.width > 320 && ShowsEverything(picture);
        });
        player.SwitchFullScreen();
        player.Resize(320, 180); // which only a window takes
        player.LookUntil("the picture in the window again", [](const Picture& picture) {
            return picture.height == 180 && ShowsEverything(picture);
        });
        player.Tap(SDL_SCANCODE_ESCAPE, SDLK_ESCAPE);
    };
    // The game runs in a process of its own, which must end by itself with code 0. A crash or an
    // end by a signal fails the test.
    EXPECT_EXIT(RunGame(play), testing::ExitedWithCode(0), "");
}

TEST(Opening, GoesOnAfterThePlayerWasAwayAndEndsWithItsWindow) {
    const auto play = [](Player& player) {
        SkipFilm(player);
        player.Tell(SDL_WINDOWEVENT_FOCUS_LOST);
        // Looks while the focus is away without asking anything of the picture. Lamp and title
        // have to be there once it is back.
        player.Look();
        player.Tell(SDL_WINDOWEVENT_FOCUS_GAINED);
        player.LookUntil("lamp and title", ShowsEverything);
        player.Close();
    };
    EXPECT_EXIT(RunGame(play), testing::ExitedWithCode(0), "");
}

// By default SIGTERM ends a process by signal, which isn't an exit with code 0. The program
// therefore has to catch it and shut down in the usual way, even with the film still running.
TEST(Opening, EndsInOrderWhenTheSystemAsksDuringTheFilm) {
    const auto play = [](Player& player) {
        WaitForFilm(player);
        std::raise(SIGTERM);
    };
    EXPECT_EXIT(RunGame(play), testing::ExitedWithCode(0), "");
}

TEST(Opening, TellsInOneSentenceWhichDataIsMissing) {
    std::ifstream file(GAME_BUNDLE "/assets/brelvandor.obb", std::ios::binary);
    const std::string archive{std::istreambuf_iterator<char>(file), {}};
    // A file that can't be opened reads as empty, and then both cases below would test the same
    // thing.
    ASSERT_FALSE(archive.empty());
    for (const auto& [name, content] : {std::pair{"no archive", std::string()},
                                        {"half an archive", archive.substr(0, archive.size() / 2)}}) {
        SCOPED_TRACE(name);
        const TemporaryFolder bundle;
        // In the first case no file is written at all, so the archive is absent, not just empty.
        if (!content.empty())
            bundle.Write("assets/brelvandor.obb", content);
        // Joins the error output to the normal one, as the sentence may come on either.
        const auto [code, output] =
            RunProgram("BRELVANDOR_BUNDLE='" + bundle.Path().string() + "' " GAME " 2>&1");
        EXPECT_EQ(code, 1);
        const std::string sentence = "The game can't read this file: " + bundle / "assets/brelvandor.obb";
        EXPECT_NE(output.find(sentence), std::string::npos) << output;
    }
}
