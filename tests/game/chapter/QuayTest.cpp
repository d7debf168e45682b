// Lantern Quay, played from the main menu. Legs.cmake has the order of the chapter's legs.

#include "tests/game/chapter/Playthrough.h"

#include <gtest/gtest.h>

TEST(Chapter, FromTheMenuToTheBout) {
    Playthrough play;
    play.StartNewGame();
    play.WalkTo("teveth", 2);
    play.SaveAs("quay");
}

TEST(Chapter, FromTheBoutToTheSteps) {
    Playthrough play;
    play.GoOnFrom("quay");
    play.Use("reed_chest");
    play.Use("tide_gate");
    play.WalkTo("to_steps");
    play.WaitForControl();
    EXPECT_EQ(play.AreaTag(), "steps");
    play.SaveAs("steps");
}
