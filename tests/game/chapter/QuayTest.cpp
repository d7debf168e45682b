// Lantern Quay, played from the main menu. Legs.cmake has the order of the chapter's legs.

#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/app/CExoMoviePlayer.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/journal/CJournal.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"
#include "tests/game/chapter/Fighter.h"

#include <gtest/gtest.h>

namespace {

constexpr const char *Story = "last_lamp", *Oil = "orsas_oil";
constexpr int FindTeveth = 10, Practise = 20, FetchKey = 30, OpenGate = 31;
constexpr int LampPole = 1;

// Plays from the main menu through the opening talk and the one with Teveth, and ends once the
// lesson about the menu has shown. FightTheBout builds on this: it switches to the style that is
// learnt here.
void MeetTeveth(Playthrough& play, Apprentice hero = Apprentice::Sefa) {
    play.StartNewGame(hero);
    play.Listen();
    play.WaitForControl();
    // Looked at before the talk as well as after it, so that the talk itself must be what gives
    // the style.
    EXPECT_FALSE(Player()->GetHasStyle(LampPole));
    play.Talk("teveth", {"ferry was slow", "Drowned", "need the pole"});
    play.WaitUntil("the lesson of the menu", [&] { return play.HasRead("opens the menu"); });
    EXPECT_EQ(Player()->GetSelectedObjectId(), play.game.Creature("teveth").GetId()) << "He has just spoken.";
    const Vector wayToYsolt = Vector{30, 26, 0} - Player()->GetPosition();
    // For unit vectors, a dot product above 0.9 leaves less than about 26 degrees between them, so
    // the camera must look almost straight toward the point 30, 26.
    EXPECT_GT(dot(FlatDirection(MainCamera()->GetLookDir()), FlatDirection(wayToYsolt)), 0.9f);
    EXPECT_TRUE(play.IsDone(Story, FindTeveth));
    EXPECT_TRUE(Player()->GetHasStyle(LampPole));
}

// Does one thing until Ysolt has said that she wants the next.
void Obey(Playthrough& play, const std::string& next, const std::function<void()>& exercise) {
    constexpr int MostTries = 25;
    // The words are looked for before each try. If they have been said already, the exercise isn't
    // done at all, and after 25 fruitless tries the 26th look gives up, which throws.
    for (int tries = 0; !play.HasHeard(next); ++tries) {
        if (tries == MostTries)
            play.GiveUp("Ysolt never says \"" + next + "\".");
        exercise();
    }
    // An exercise may end with a button still down, as the one for blocking does. Without this the
    // hero would go into the next exercise with his guard up.
    play.hands.LetGo();
}

void StrikeYsolt(Playthrough& play, Button button, float reach) {
    const CCreature& ysolt = play.game.Creature("ysolt");
    // Losing control counts as being there too, so that the walk stops as soon as a scene takes
    // over.
    const auto isThere = [&] {
        return !play.HasControl() || magnitude(ysolt.GetPosition() - Player()->GetPosition()) < reach;
    };
    play.hands.Move(isThere() ? 0 : 1, 0);
    // When two seconds aren't enough to come near, the blow is struck all the same. It may miss,
    // and then Obey tries again.
    play.game.RunUntil(isThere, 2);
    play.hands.Move(0, 0);
    if (play.HasControl())
        play.hands.Press(button);
    // The blow has to land before Obey listens for Ysolt's answer, and a heavy one needs four
    // times as long.
    play.game.Run(button == Button::Heavy ? 1.2f : 0.3f);
}

void FightTheBout(Playthrough& play) {
    // How near the hero goes before he strikes. With the pole he may stop at 2 instead of 1.4.
    constexpr float ArmsLength = 1.4f, PolesLength = 2;
    play.Talk("ysolt", {"hit me"});
    play.WaitUntil("the first lesson", [&] { return play.HasHeard("Hit me"); });
    ASSERT_TRUE(play.IsFighting());

    Obey(play, "Now I'm guarding", [&] { StrikeYsolt(play, Button::Strike, ArmsLength); });
    play.game.Run(1);
    // The counterpart to the next exercise: four quick blows against her guard must not bring the
    // line that a heavy one brings.
    for (int taps = 0; taps < 4; ++taps)
        StrikeYsolt(play, Button::Strike, ArmsLength);
    EXPECT_FALSE(play.HasHeard("My turn")) << "Quick blows have passed for a heavy one.";
    play.Glance("bout_guard");
    Obey(play, "My turn", [&] { StrikeYsolt(play, Button::Heavy, ArmsLength); });
    // The block isn't released between the tries, so the guard stays up without a gap until Obey
    // lets go.
    Obey(play, "somewhere else", [&] {
        play.hands.Hold(Button::Block, true);
        play.game.Run(0.7f);
    });
    play.Glance("bout_block");
    // An evasion is a push to the side while the block is held. Letting go of both and waiting 0.8
    // seconds gives each try a fresh start.
    Obey(play, "Teveth's pole", [&] {
        play.hands.Hold(Button::Block, true);
        play.game.Run(0.2f);
        play.hands.Move(0, 1);
        play.game.Run(0.2f);
        play.hands.LetGo();
        play.game.Run(0.8f);
    });
    // A hero who is being hit can't change his style.
    for (int tries = 0; tries < 10 && Player()->GetCurrentStyle() != LampPole; ++tries) {
        play.hands.Press(Button::SecondStyle);
        play.game.Run(0.8f);
    }
    EXPECT_EQ(Player()->GetCurrentStyle(), LampPole);
    play.Glance("bout_pole");
    Obey(play, "Enough", [&] { StrikeYsolt(play, Button::Strike, PolesLength); });

    play.Listen({"glad of you"});
    play.WaitForControl();
    EXPECT_TRUE(play.IsDone(Story, Practise));
    EXPECT_FALSE(play.IsFighting());
    EXPECT_EQ(Player()->m_fHealth, Player()->GetHealthBase());
    EXPECT_FALSE(play.game.Creature("ysolt").IsActive());
    // The opponent and the follower are two creatures. From here on she has to be looked up as
    // "folw_ysolt", since "ysolt" is no longer active.
    EXPECT_EQ(Player()->GetCurrentHenchmenObjectId(), play.game.Creature("folw_ysolt").GetId());
    play.WaitUntil("Ysolt's name",
                   [] { return Player()->GetSelectedObjectId() == Player()->GetCurrentHenchmenObjectId(); });
    play.Glance("bout_over");
}

// The first apprentice has more intuition than charm.
void HaggleForAGem(Playthrough& play) {
    // "prices" is given twice because the charm fails and the talk comes back to the same choice.
    // Only then is intuition tried, which brings the price down from 60 to 40.
    play.Talk("orsa", {"about the oil", "prices", "[Charm]", "prices", "[Intuition]", "Show me"});
    EXPECT_TRUE(play.HasRead("Full price"));
    EXPECT_TRUE(Player()->m_pJournal->GetQuestByResRef(Oil));
    play.WaitUntil("the store", [] { return Gui().GetPanel(Panel::Store); });
    play.game.Run(0.5f);
    // A box over the store would take the Accept that is meant for buying, so it is closed first.
    // The same goes for the one after the purchase and the Back that follows.
    play.CloseBox();
    play.Glance("store");
    EXPECT_EQ(play.screen.TextOf("ItemCost"), "40") << "A third off 60.";
    const size_t gems = Player()->m_lstGems.size();
    play.screen.Give(Push::Accept);
    play.CloseBox();
    EXPECT_EQ(Player()->m_lstGems.size(), gems + 1);
    play.screen.Give(Push::Back);
    play.WaitForControl();
}

// Needs at least one loose gem, such as HaggleForAGem buys. The count is unsigned, so with none
// "loose - 1" would wrap round to a huge number.
void SetAGem(Playthrough& play) {
    const size_t loose = Player()->m_lstGems.size();
    play.game.PressKey(SDL_SCANCODE_I);
    play.screen.WaitForFade();
    play.CloseBox();
    play.screen.Press("ButtonSelect");
    play.Glance("amulet");
    EXPECT_EQ(Player()->m_lstGems.size(), loose - 1);
    play.screen.Press("ButtonBack");
    play.WaitForControl();
}

} // namespace

TEST(Chapter, FromTheFilmToTheBout) {
    Playthrough play;
    EXPECT_TRUE(CExoMoviePlayer::HasBeenSeen("qzlogo"));
    MeetTeveth(play);
    FightTheBout(play);
    // FromTheBoutToTheSteps goes on from this save. The two tests below play the same part by
    // other devices and heroes but save nothing, so "quay" has the first apprentice in it.
    play.SaveAs("quay");
}

TEST(Chapter, TheFirstTalkAndFightByPad) {
    Playthrough play(Device::Pad);
    Options().SetCombatDifficulty(Difficulty::Hard);
    MeetTeveth(play, Apprentice::Corin);
    FightTheBout(play);
}

TEST(Chapter, TheFirstTalkAndFightByTouch) {
    Playthrough play(Device::Touch);
    Options().SetCombatDifficulty(Difficulty::Easy);
    MeetTeveth(play, Apprentice::OfOnesOwn);
    FightTheBout(play);
}

TEST(Chapter, FromTheBoutToTheSteps) {
    Playthrough play;
    play.GoOnFrom("quay");
    play.Talk("netmender");
    EXPECT_TRUE(play.HasHeard("My kitchen"));
    HaggleForAGem(play);
    SetAGem(play);

    play.Use("tide_gate");
    play.game.Run(0.5f);
    play.Glance("gate_locked");
    // The gate is tried without the key first, so that the same Use further down shows that the
    // key makes the difference.
    EXPECT_FALSE(play.IsDone(Story, OpenGate));
    play.Use("reed_chest");
    play.WaitForControl();
    play.game.Run(1.5f);
    play.Glance("chest");
    EXPECT_TRUE(play.IsDone(Story, FetchKey));
    play.Use("tide_gate");
    play.game.Run(2);
    play.Glance("gate");
    EXPECT_TRUE(play.IsDone(Story, OpenGate));

    // The way leads into another area, for which WalkTo gives false. The area's tag is checked
    // instead, once the hero can be steered again.
    play.WalkTo("to_steps");
    play.WaitForControl();
    EXPECT_EQ(play.AreaTag(), "steps");
    play.SaveAs("steps");
}

// Should Ysolt win the first landing by herself, she is asked to sing on the second.
TEST(Chapter, WhoStandsStillDiesAndTriesAgain) {
    Playthrough play;
    play.GoOnFrom("steps");
    for (const char* landing : {"first_landing", "second_landing"}) {
        play.WalkTo(landing);
        // A conversation cuts the walk short of the landing, so the rest of the way is walked
        // after it.
        if (play.Conversation()) {
            play.Listen({"Sing"});
            play.WalkTo(landing);
        }
        play.WaitUntil("a fight", play.IsFighting);
        play.WaitUntil(
            "its end", [&] { return Player()->IsDeadOrDying() || !play.IsFighting(); }, 120);
        if (Player()->IsDeadOrDying())
            break;
    }
    TryAgain(play);
    EXPECT_FALSE(Player()->IsDeadOrDying());
    EXPECT_TRUE(play.IsDone(Story, OpenGate));
    // WalkTo gives false when a fight stops it, which is what must happen here after the new try.
    EXPECT_FALSE(play.WalkTo("second_landing")) << "The fight isn't there to be tried again.";
}

// The steps are left out here: a script does what they would have done with the crate.
TEST(Orsa, ThanksForHerOilOrRaisesHerPrices) {
    constexpr int ReturnOil = 20;
    Playthrough play;
    play.game.NewGame();
    play.Listen();
    play.WalkTo("orsa", 2);
    play.game.RunScript(R"(void main() {
        StartTaskGroup("orsas_oil", 1);
        SetTaskComplete("orsas_oil", 1, 10);
        AddItem(self, items.oil_crate);
    })");
    play.WaitForControl();
    // Both endings of the errand are played from this one save: first the crate is handed over,
    // and after the loading it is gone.
    ASSERT_EQ(play.game.Save("crate"), SaveResult::Ok);

    play.Talk("orsa", {"It's yours", "Good night"});
    EXPECT_TRUE(play.IsDone(Oil, ReturnOil));
    EXPECT_GT(play.game.RunScript("int main() { return GetGoodEvilValue(); }"), CCreature::NeutralAlignment);
    play.Talk("orsa", {"Good night"});
    EXPECT_TRUE(play.HasRead("Back again"));

    ASSERT_TRUE(play.game.Load("crate"));
    // Task 21 is the one that burning the oil completes, as 20 is for returning it. The price is
    // then 90, half as much again as the full 60.
    play.game.RunScript(
        R"(void main() { RemoveItem(self, items.oil_crate); SetTaskComplete("orsas_oil", 2, 21); })");
    play.Talk("orsa", {"I needed it", "Show me"});
    play.WaitUntil("the store", [] { return Gui().GetPanel(Panel::Store); });
    EXPECT_EQ(play.screen.TextOf("ItemCost"), "90");
}

TEST(Talks, ShowTheSpeakerAlsoWhenYsoltStoodInTheWay) {
    Playthrough play;
    play.game.NewGame();
    play.Listen();
    play.game.RunScript(R"(void main() {
        SetHenchmanState(followers.ysolt, followerstates.in_party);
        SetSelectedHenchman(followers.ysolt, GetWaypointByTag("ysolts_corner"));
    })");
    CCreature& ysolt = play.game.Creature("folw_ysolt");
    for (const auto& [tag, replies] :
         {std::pair{"netmender", Playthrough::Replies{}}, {"orsa", {"Good night"}}}) {
        SCOPED_TRACE(tag);
        const Vector speaker = play.game.Creature(tag).GetPosition();
        play.WalkTo(tag, 2);
        // Puts Ysolt halfway between the hero and the speaker, where she would cover one of them.
        // WalkTo has stopped up to 2 short of the speaker to leave room for her.
        ysolt.SetPositionFar((speaker + Player()->GetPosition()) / 2, false);
        play.Use(tag);
        play.WaitUntil("the talk", Playthrough::Conversation);
        play.game.Run(2);
        const Vector camera = MainCamera()->GetPosition();
        // A negative product means that Ysolt and the speaker lie on opposite sides of the camera.
        // With the speaker 2 ahead and her 1 behind it is -2, and she can't hide him.
        EXPECT_LT(dot(Flat(ysolt.GetPosition() - camera), Flat(speaker - camera)), 0);
        play.Listen(replies);
    }
}
