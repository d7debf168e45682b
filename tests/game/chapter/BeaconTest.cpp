// The Beacon, played on from the crossing to the credits and the menu.

#include "tests/game/chapter/Fighter.h"

#include "game/Game.h"
#include "game/app/CExoMoviePlayer.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "gui/controls/CGuiControl.h"

#include <gtest/gtest.h>

namespace {

// Until he calls for help.
bool FightTheWarden(Playthrough& play) {
    TakeUpStyle(play, SDL_SCANCODE_2);
    if (!Fight(play))
        return false;
    EXPECT_NEAR(play.game.Creature("tide_warden").GetHealthRatio(), 0.5f, 0.01f);
    return true;
}

void WaitForTheBellsForm(Playthrough& play) {
    play.WaitUntil(
        "the bell's form", [] { return Player()->GetStatus(Status::Transformed); }, 5);
    EXPECT_TRUE(play.game.Object("called1").IsActive());
    EXPECT_NEAR(play.game.Creature("tide_warden").GetHealthRatio(), 0.5f, 0.01f);
}

// Nobody can change while he is changing already, or being hit.
void ChangeForm(Playthrough& play, SDL_Scancode style, bool toBell) {
    constexpr int MostTries = 10;
    for (int tries = 0; tries < MostTries && Player()->GetStatus(Status::Transformed) != toBell; ++tries) {
        TakeUpStyle(play, style);
        play.game.Run(0.6f);
    }
    EXPECT_EQ(Player()->GetStatus(Status::Transformed), toBell);
}

// Nobody overlooks what he has become, even if he lets go of it at once.
void LearnToBeTheBell(Playthrough& play) {
    const auto isTold = [&](const char* words) {
        return [&play, words] {
            return Gui().GetPanel(Panel::TextAndImages) && play.screen.TextOf("lText").starts_with(words);
        };
    };
    play.WaitUntil("the word on the form", isTold("You are the Bell"), 5);
    ChangeForm(play, SDL_SCANCODE_3, false);
    play.WaitUntil("the word on its key", isTold("You can be the Bell: 1."), 15);
    ChangeForm(play, SDL_SCANCODE_1, true);
    EXPECT_TRUE(play.screen.Control("LabelCrossLeft").m_nFlags.visible);
}

bool FightInTheBellsForm(Playthrough& play) {
    WaitForTheBellsForm(play);
    if (!Fight(play))
        return false;
    play.Listen();
    EXPECT_TRUE(play.HasHeard("It always has."));
    // Whoever skips the scene leaves it before the fight has quite ended.
    play.WaitUntil("the fight's end", [] { return !Playthrough::IsFighting(); }, 5);
    EXPECT_TRUE(play.game.Creature("tide_warden").GetDead());
    return true;
}

void MeetTheWarden(Playthrough& play) {
    play.GoOnFrom("beacon");
    play.WalkTo("wick");
    play.Listen({"one night longer"});
}

void FallAndTryAgain(Playthrough& play) {
    play.game.RunScript("void main() { ApplyEffectToObject(self, DURATION_INSTANT, EffectDeath()); }");
    TryAgain(play);
}

} // namespace

TEST(Chapter, FromTheWardenToTheCredits) {
    Playthrough play;
    MeetTheWarden(play);
    Win(play, [&] { return FightTheWarden(play); });
    // Two blows may fall in the moment in which he calls for help, and the second isn't his end.
    play.game.RunScript(R"(void main() { ExecuteScript(GetObjectByTag("tide_warden"), "warden_hurt"); })");
    play.Listen();
    Win(play, [&] { return FightInTheBellsForm(play); });
    EXPECT_TRUE(play.IsDone("last_lamp", 60));

    play.Talk("beacon_fire", {"Teveth"});
    EXPECT_TRUE(play.IsDone("last_lamp", 70));
    play.WaitUntil("the menu", [] { return !ActiveArea() && Gui().GetPanel(Panel::Menu); });
    EXPECT_TRUE(play.HasRead("The Last Lamp"));
    EXPECT_TRUE(CExoMoviePlayer::HasBeenSeen("creditmovie"));
    EXPECT_TRUE(std::ranges::any_of(
        std::filesystem::directory_iterator(play.game.Home() / "saves"),
        [](const auto& save) { return save.path().filename().string().starts_with("Msav"); }));
}

// His first words are long, and nobody wants to hear them twice.
TEST(Chapter, WhoFallsToTheWardenGoesOnWithTheFight) {
    Playthrough play;
    MeetTheWarden(play);
    play.WaitUntil("the fight", play.IsFighting);
    play.game.Run(1);
    FallAndTryAgain(play);
    play.WaitUntil("the fight", [&] { return play.IsFighting() || play.Conversation(); });
    EXPECT_FALSE(play.Conversation());
    Win(play, [&] { return FightTheWarden(play); });
}

// Nor does anybody want to fight the first half again.
TEST(Chapter, WhoFallsInTheBellsFormGoesOnWithIt) {
    Playthrough play;
    MeetTheWarden(play);
    play.WaitUntil("the fight", play.IsFighting);
    play.game.Run(1);
    // Whoever has won the first half has been told of the surge, which would hide a word of the second.
    play.game.RunScript(R"(const int LESSON_PASSING = 10; void main() {
        ShowTutorial(LESSON_PASSING, text.lesson_surge);
        ApplyEffectToObject(GetObjectByTag("tide_warden"), DURATION_INSTANT, EffectDamageHealth(10000));
    })");
    play.Listen();
    WaitForTheBellsForm(play);
    LearnToBeTheBell(play);
    FallAndTryAgain(play);
    Win(play, [&] { return FightInTheBellsForm(play); });
}
