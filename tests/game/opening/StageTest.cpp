// The picture of the opening at chosen moments.

#include "game/opening/Stage.h"
#include "game/CAppBase.h"
#include "pictures/PictureBench.h"
#include "platform/RunAsGame.h"

#include <SDL_video.h>

#include <cstdlib>
#include <cstring>

#include <unistd.h>

namespace {

// The order of the members matters: they are destroyed from last to first, so the stage goes
// before the screen, and the screen before the app.
class StageBench {
public:
    StageBench() {
        EXPECT_TRUE(app.StartServices());
        EXPECT_TRUE(RunOpeningScript(app, choice));
        Resize(320, 180);
        // Made last, because the script must have filled in the choice and the window must have
        // its size.
        stage = std::make_unique<Stage>(screen, choice);
        EXPECT_EQ(stage->Missing(), "");
    }

    void Resize(int width, int height) {
        SDL_SetWindowSize(screen.Window()->window, width, height);
        // The new size arrives as an event, which has to be handled before the next picture is
        // drawn.
        Tovan::Tovan_AppIOS::Inst().ProcessEvents();
    }

    Picture Draw(double seconds, float turn) {
        stage->Draw(seconds, {turn, 0});
        return ReadPicture(screen.Width(), screen.Height());
    }

    CAppBase app;
    OpeningChoice choice;
    Screen screen{"", DefWindowProcA};
    std::unique_ptr<Stage> stage;
};

// The rows from one part of the height to another.
Picture Rows(const Picture& picture, double top, double bottom) {
    // Both edges are rounded down in the same way, so neighbouring parts meet without gap or
    // overlap: at a height of 180, 0 to 0.69 gives rows 0 to 123, and 0.69 to 1 the other 56.
    const int first = static_cast<int>(picture.height * top);
    Picture rows(picture.width, static_cast<int>(picture.height * bottom) - first);
    std::copy_n(&picture.At(0, first), rows.pixels.size(), rows.pixels.begin());
    return rows;
}

// Runs before the game's part of each test, which then finds the bundle by the variable as well as
// by relative paths.
void UseGameData() {
    setenv("BRELVANDOR_BUNDLE", GAME_BUNDLE, 1);
    ASSERT_EQ(chdir(GAME_BUNDLE), 0);
}

} // namespace

// Moments are drawn out of order, 8 seconds before 0, and the size changes in between. The same
// time, turn and size must still give the same picture, so the stage may carry nothing over from
// one drawing to the next.
TEST(StagePictures, FollowFromTheMomentAlone) {
    UseGameData();
    EXPECT_GAME_PASSES([] {
        StageBench bench;
        constexpr double Later = 8;
        const Picture first = bench.Draw(Later, 0.2F);
        EXPECT_FALSE(SamePicture(first, bench.Draw(0, 0.2F), 40)) << "it appears out of the dark";

        const Picture turned = bench.Draw(Later, 0.5F);
        constexpr double Shore = 0.69;
        // Turning the lamp changes what is above the shore line and leaves everything below it as
        // it was.
        EXPECT_FALSE(SamePicture(Rows(first, 0, Shore), Rows(turned, 0, Shore), 40));
        EXPECT_TRUE(SamePicture(Rows(first, Shore, 1), Rows(turned, Shore, 1)));

        bench.Resize(200, 300);
        EXPECT_EQ(bench.Draw(Later, 0.2F).height, 300);
        bench.Resize(320, 180);
        EXPECT_TRUE(SamePicture(first, bench.Draw(Later, 0.2F)));
    });
}

TEST(Stage, SpeaksThePlayersLanguage) {
    UseGameData();
    // Has to be set before the services start and the script picks its texts.
    setenv("LANGUAGE", "de_DE.UTF-8", 1);
    EXPECT_GAME_PASSES([] {
        CAppBase app;
        OpeningChoice choice;
        EXPECT_TRUE(app.StartServices());
        EXPECT_TRUE(RunOpeningScript(app, choice));
        EXPECT_STREQ(choice.title.CStr(), "Brelvandor");
        EXPECT_STREQ(choice.help.CStr(), "Ziehen, um die Lampe zu drehen  ·  Esc zum Beenden");
    });
}
