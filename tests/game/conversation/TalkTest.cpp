// Conversations and floating speech in the running game.

#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/conversation/CConversation.h"
#include "game/conversation/ConversationPanels.h"
#include "game/conversation/Speech.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/overlays/CPanelFloatingText.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/support/ScreenDriver.h"
#include "game/support/Spawning.h"
#include "platform/win32/user/User.h"

#include <gtest/gtest.h>

namespace {

const std::vector<BenchSource> Sources = {
    {"keeper.objects", R"(
creature keeper
    name "Old Teveth"
    appearance teveth
    health 10
    conversation keeper
    on clicked talk
    item oil_crate
)"},
    {"keeper.conversation", R"(
bark "Mind the water."
say "You're late, lad. The tide isn't. Three lamps are dark on the Hundred Steps, and I can't climb them."
    label late
    reply "I know a secret."
        if second_only
        number 1
    reply "What's to be done?"
        if second_only
        number 2
        say "Take this."
            do give_crate
            say "And be quick."
    reply "Say that again?"
        goto late
    reply "Good night."
end count_ends
abort count_aborts
)"},
    {"caller.conversation", R"(
say "Enough."
    seconds 2.5
    say "There's more of us."
        seconds 10
)"},
    {"five.conversation", R"(
say "What will it be?"
    label again
    reply "1. Oil for the lamps on the Hundred Steps, as much as I can carry."
        goto again
    reply "2. A new wick."
        goto again
    reply "3. Word of the ferry, and of who was on it last night."
        goto again
    reply "4. A place to sleep."
        goto again
    reply "5. Nothing that you have."
        goto again
)"},
    {"seven.conversation", R"(
say "What will it be?"
    label again
    reply "1. Oil."
        goto again
    reply "2. A new wick."
        goto again
    reply "3. Word of the ferry, and of who was on it last night."
        goto again
    reply "4. A place to sleep."
        goto again
    reply "5. Salt."
        goto again
    reply "6. A rope."
        goto again
    reply "7. Nothing that you have."
        goto again
)"},
    {"inn.conversation", R"(
say "Sleep here?"
    do darken
    reply "Yes."
        do fly
    reply "No."
)"},
    {"ghost.conversation", R"(
say "Farewell."
    speaker ghost
    do vanish
    seconds 1
    say "He has gone."
        seconds 1
        reply "So he has."
abort count_aborts
)"},
    {"errand.conversation", R"(
say "I'll fetch the lamp."
    speaker ghost
    do fetch
    reply "Thank you."
)"},
    {"fetch.script", R"(void main() {
    AssignCommand(GetObjectByTag("ghost"), {
        ActionPauseConversation();
        ActionWait(100);
        ActionResumeConversation();
    });
})"},
    {"voice.conversation", R"(
say "Hear me."
    speaker ghost
    do hide
)"},
    {"hide.script", R"(void main() {
    SetObjectActive(GetObjectByTag("ghost"), false);
    SetConversationWaitCount(1, nobody);
})"},
    {"rain.conversation", R"(
say "Listen."
    voice amb_rain
)"},
    {"darken.script", "void main() { FadeScreen(FADE_TO_COLOUR, 0, 0.2); }"},
    {"fly.script", "void main() { StartMinigame(0, \"testyard\", \"start\"); }"},
    {"vanish.script", "void main() { SetHealth(GetObjectByTag(\"ghost\"), 0); }"},
    {"greet.script",
     "void main() { SpeakOneLinerConversation(); ActionStartConversation(GetPlayer(), \"\"); }"},
    {"second_only.script", "int main() { return GetConversationNumber() == 2; }"},
    {"give_crate.script", "void main() { ActionGiveOneItem(GetPlayer(), \"oil_crate\"); }"},
    {"count_ends.script", "void main() { SetIntVar(\"LampsLit\", GetIntVar(\"LampsLit\") + 1); }"},
    {"count_aborts.script", "void main() { SetIntVar(\"LampsLit\", GetIntVar(\"LampsLit\") + 100); }"},
};

// Nobody chooses a reply sooner after it has appeared.
constexpr float SecondsToSee = 0.4f;

// Gives each test a new game with a keeper who stands close to the player. Tests start a talk by
// key, script or direct call, wait for its stages with Starts and OffersReplies, and read the
// result from the panels and the campaign.
class Talk : public testing::Test {
protected:
    // The sources are already in the game here, because the member is initialised before this body
    // runs. NewGame has to come before the spawning, which needs a player to stand beside.
    explicit Talk(const std::string& area = "testyard") {
        game.NewGame(area);
        keeper = &SpawnCreature("keeper", Player()->GetPosition() + Vector{0, 2, 0});
        game.Step(4);
    }

    // Null while the keeper is in no talk. It reads through keeper, so a test that deletes him
    // must replace him before asking again.
    CConversation* Conversation() const { return keeper->m_pAI->GetConversation(); }
    bool Starts() {
        return game.RunUntil([this] { return Conversation() != nullptr; });
    }
    // Waits for the line to end by itself and fails if it doesn't in time. The talk is tested for
    // null on each round, since it may end meanwhile.
    bool OffersReplies() {
        return game.RunUntil([this] { return Conversation() && Conversation()->IsOfferingReplies(); });
    }
    // The panel is there only while a talk shows it, so wait for OffersReplies before using this.
    static IosDialogReplies& Replies() { return Gui().Find<CPanelConversationReply>()->m_replies; }
    static std::string Line() { return Gui().Find<CPanelConversationEntry>()->m_lEntry.m_sString.CStr(); }
    // Reads LampsLit, where ends count 1 and aborts 100.
    static int Closings() { return Campaign()->m_varTable.GetInt(0, 0); }

    // Tries it out with the real key instead of asking a flag, so whatever still holds the player
    // makes it fail. It leaves him at another place.
    bool PlayerCanWalk() {
        const Vector before = Player()->GetPosition();
        game.HoldKey(SDL_SCANCODE_S, 0.6f);
        return magnitude(Player()->GetPosition() - before) > 0.5f;
    }
    // Waits first, because a press too soon after the replies appear is ignored. The extents are
    // in units of a 640 by 480 screen and the mouse works in pixels, hence the scaling: on a
    // window 1280 wide, 100 becomes 200.
    void ClickReply(int index) {
        game.Run(SecondsToSee);
        const CGuiExtent box = Replies().GetReplyExtent(true, index);
        game.Click((box.left + box.width / 2) * GameBench::Width / 640,
                   (box.top + box.height / 2) * GameBench::Height / 480);
    }

    GameBench game{Sources};
    CCreature* keeper;
};

TEST_F(Talk, RunsFromAClickToItsEndAndCanBeHeldAgain) {
    game.PressKey(SDL_SCANCODE_COMMA);
    ASSERT_TRUE(Starts());
    EXPECT_TRUE(Campaign()->IsInCutscene() && Player()->m_pAI->IsInConversation());
    game.Step(3);
    // The line would last longer by itself, so the replies can be there at once only because the
    // key ended it.
    game.PressKey(SDL_SCANCODE_ESCAPE);
    EXPECT_TRUE(Conversation()->IsOfferingReplies()) << "Escape goes on as well";
    EXPECT_EQ(Replies().m_aReplies,
              (std::vector<CExoString>{"What's to be done?", "Say that again?", "Good night."}));

    game.Run(SecondsToSee);
    // Return takes the selected reply, which is the first. It carries number 2, so second_only let
    // it through.
    game.PressKey(SDL_SCANCODE_RETURN);
    EXPECT_EQ(Line(), "Take this.");
    game.PressKey(SDL_SCANCODE_RETURN);
    EXPECT_EQ(Line(), "And be quick.");
    // The last line has no replies. It ends by itself, and the talk with it.
    ASSERT_TRUE(game.RunUntil([this] { return !Conversation(); }, 2.5f));
    EXPECT_TRUE(Player()->m_cInventory.FindItem(CGameObject_Inventory::GetItemId("oil_crate")));
    EXPECT_EQ(keeper->m_cInventory.GetCount(), 0);
    // Exactly 1 shows that the end script ran once and the abort script didn't run.
    EXPECT_EQ(Closings(), 1);
    // The history begins with the keeper's line, so the first answer is at 1.
    EXPECT_EQ(Campaign()->GetConversationHistory().at(1).m_sText.GetString(0), "What's to be done?");
    EXPECT_FALSE(Campaign()->IsInCutscene() || Player()->m_pAI->IsInConversation());
    game.Step(3);
    // The crate that was given brings up the reward panel. It has to be closed, or it would take
    // the input meant for the second talk.
    ASSERT_TRUE(Gui().GetPanel(Panel::Reward));
    LookAtScreen(game);
    game.PressKey(SDL_SCANCODE_RETURN);

    // This time the keeper speaks first, and the mouse answers.
    game.RunScript(R"(void main() { ActionStartConversation(GetPlayer(), "keeper"); })", keeper->GetId());
    ASSERT_TRUE(Starts());
    // A click anywhere ends the line, just as the keys do.
    game.Click(100, 200);
    ASSERT_TRUE(Conversation()->IsOfferingReplies());
    // "Say that again?" goes back to the first line, and "Good night." below ends the talk.
    ClickReply(1);
    EXPECT_TRUE(Conversation()->IsSayingLine());
    ASSERT_TRUE(OffersReplies());
    ClickReply(2);
    EXPECT_EQ(Closings(), 2);
    EXPECT_TRUE(PlayerCanWalk());
}

// The pointer still lies where the last reply was, and the next replies appear under it.
TEST_F(Talk, APressMeantForTheLineChoosesNoReply) {
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "five", 0, true));
    ASSERT_TRUE(OffersReplies());
    ClickReply(1);
    const auto press = [this](bool byMouse, bool down) {
        if (byMouse)
            game.MouseButton(SDL_BUTTON_LEFT, down);
        else
            game.Key(SDL_SCANCODE_RETURN, down);
    };
    // Without lineEndsByItself the press ends the line and its release falls on the new replies.
    // With it, the press itself comes just after they appeared. Neither may choose. The later
    // press does, and since each reply leads back to the line, the next round starts where this
    // one did.
    for (const bool byMouse : {true, false})
        for (const bool lineEndsByItself : {false, true}) {
            SCOPED_TRACE(testing::Message() << "mouse " << byMouse << ", by itself " << lineEndsByItself);
            ASSERT_TRUE(Conversation()->IsSayingLine());
            if (lineEndsByItself)
                ASSERT_TRUE(OffersReplies());
            press(byMouse, true);
            game.Step(4);
            press(byMouse, false);
            game.Run(SecondsToSee);
            EXPECT_TRUE(Conversation()->IsOfferingReplies());
            press(byMouse, true);
            game.Step(4);
            press(byMouse, false);
            game.Step(2);
            EXPECT_TRUE(Conversation()->IsSayingLine()) << "one that comes later chooses";
        }
}

TEST_F(Talk, WhoeverGoesOnStrikingAsInTheFightBeforeSeesEachLine) {
    const auto hammer = [this](float seconds) {
        constexpr float Pause = 0.2f;
        // PressKey is reckoned as two frames, so one pass lasts the pause plus those two.
        for (float passed = 0; passed < seconds; passed += Pause + 2 * GameBench::FrameSeconds) {
            game.PressKey(SDL_SCANCODE_RETURN);
            game.Run(Pause);
        }
    };
    // The fight has to be on at the moment the talk starts and is over right after. That is enough
    // to make the talk wary of presses.
    Player()->m_nCombatState = 1;
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "caller", 0, true));
    Player()->m_nCombatState = 0;
    hammer(2);
    EXPECT_EQ(Line(), "Enough.");
    // The first line lasts 2.5 seconds. Two seconds of striking didn't cut it short, and it now
    // ends by itself.
    ASSERT_TRUE(game.RunUntil([] { return Line() == "There's more of us."; }, 2));
    hammer(2);
    EXPECT_EQ(Line(), "There's more of us.");
    // This line would stay for 10 seconds. Presses in its first two do nothing, but one in the
    // next second or so ends it, so the guard is shorter than the line.
    hammer(1);
    EXPECT_FALSE(Conversation()) << "he has seen it";
}

TEST_F(Talk, ThePointerIsSeenWhileTheMouseCanChoose) {
    // It is shown while the count is 0 or more.
    const auto isPointerSeen = [] {
        ShowCursor_Win32(false);
        return ShowCursor_Win32(true) >= 0;
    };
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "keeper", 0, true));
    game.Step(2);
    EXPECT_FALSE(isPointerSeen()) << "a line is only listened to";
    ASSERT_TRUE(OffersReplies());
    game.Step();
    EXPECT_TRUE(isPointerSeen());
    ClickReply(1);
    EXPECT_FALSE(isPointerSeen());

    // Pressing a button of the pad during the line makes it the device in use, so the next replies
    // come without a pointer until the mouse moves.
    game.PressPadButton(SDL_CONTROLLER_BUTTON_DPAD_DOWN);
    ASSERT_TRUE(OffersReplies());
    game.Step(2);
    EXPECT_FALSE(isPointerSeen()) << "a pad needs none";
    game.MoveMouse(100, 100);
    game.Step(2);
    EXPECT_TRUE(isPointerSeen());
    ClickReply(2);
    EXPECT_FALSE(isPointerSeen());
}

TEST_F(Talk, ThePlayerIsFreedWhenTheSpeakerDiesOrVanishes) {
    game.RunScript("void main() { ExecuteScript(self, \"talk\"); }", keeper->GetId());
    ASSERT_TRUE(Starts());
    keeper->SetHealth(0, true);
    game.Step(3);
    // 100 is the abort script alone, so a dead speaker doesn't count as a proper end.
    EXPECT_EQ(Closings(), 100);
    EXPECT_TRUE(PlayerCanWalk());

    keeper = &SpawnCreature("keeper", {8, 8, 0});
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "keeper", 0, true));
    ASSERT_TRUE(OffersReplies());
    // The keeper may not be used after this. That is why the checks below ask the campaign and the
    // panels instead of Conversation().
    Objects().DeleteGameObject(keeper->GetId());
    game.Step(3);
    EXPECT_FALSE(Campaign()->IsInCutscene() || Gui().GetPanel(Panel::ConversationReply));
    EXPECT_TRUE(PlayerCanWalk());
}

// The ghost is neither the keeper nor the player, but speaks the first line, whose script kills
// him. The talk belongs to the keeper and still has to reach its replies.
TEST_F(Talk, GoesOnWithoutAThirdWhoHadALine) {
    CCreature& ghost = SpawnCreature("keeper", {8, 8, 0});
    ghost.SetTag("ghost");
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "ghost", 0, true));
    EXPECT_TRUE(OffersReplies());
    EXPECT_TRUE(ghost.IsDeadOrDying());
}

// The ghost's script pauses the talk for 100 seconds, so nobody would resume it in time once he is
// gone. His going has to lift the hold, whether he dies, is switched off or is destroyed.
TEST_F(Talk, GoesOnWithoutAThirdWhoHoldsItWhenHeGoes) {
    for (const std::string going :
         {"SetHealth(ghost, 0);", "SetObjectActive(ghost, false);", "DestroyObject(ghost);"}) {
        SCOPED_TRACE(going);
        CCreature& ghost = SpawnCreature("keeper", {8, 8, 0});
        ghost.SetTag("ghost");
        // The id is kept because one of the three ways destroys the ghost, after which the
        // reference can't be asked for it.
        const CObjectId id = ghost.GetId();
        ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "errand", 0, true));
        game.Run(4);
        EXPECT_TRUE(Conversation()->IsSayingLine()) << "he is on his way";
        game.RunScript("void main() { object ghost = GetObjectByTag(\"ghost\"); " + going + " }");
        EXPECT_TRUE(OffersReplies());
        // The next round needs a keeper without a talk, and just one ghost, since the scripts find
        // him by his tag.
        keeper->m_pAI->StopConversation();
        Objects().DeleteGameObject(id);
    }
}

// Here the script switches the ghost off and then holds the talk in the name of nobody. Unlike a
// hold of the ghost's own, this one must outlast his going.
TEST_F(Talk, IsHeldAlsoWhenItsSpeakerIsOnlyAVoice) {
    SpawnCreature("keeper", {8, 8, 0}).SetTag("ghost");
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "voice", 0, true));
    game.Run(4);
    EXPECT_TRUE(Conversation());
}

// One script asks for a floating remark and then for a talk. The remark has to be seen and may not
// swallow the talk.
TEST_F(Talk, FollowsARemarkOfTheSameScript) {
    game.RunScript("void main() { DelayCommand(0.1, ExecuteScript(self, \"greet\")); }", keeper->GetId());
    EXPECT_TRUE(game.RunUntil([this] { return keeper->m_pAI->IsFloatingTextPlaying(); }));
    EXPECT_TRUE(Starts());
}

// The player gets four things that can be taken on a flight, so there is a choice to make before
// it. The talk's first line darkens the screen, and the reply that starts the flight is clicked in
// that darkness.
TEST_F(Talk, IsAnsweredOnABlackScreenAndMakesRoomForTheChoiceBeforeAFlight) {
    game.RunScript("void main() { AddItem(self, items.flare); AddItem(self, items.ward);"
                   "AddItem(self, items.slack); AddItem(self, items.shutter); }");
    ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::Reward); }));
    LookAtScreen(game);
    // The new things bring up the reward panel, which would otherwise lie over the talk.
    game.PressKey(SDL_SCANCODE_RETURN);
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "inn", 0, true));
    ASSERT_TRUE(OffersReplies());
    ClickReply(0);
    game.Run(1);
    ASSERT_TRUE(Gui().GetPanel(Panel::MGSpecialSelect));
    ScreenDriver(game, Device::Mouse).Press("ButtonStart");
    // The campaign is tested for null first, as this is asked again and again while the game
    // changes over to the flight.
    EXPECT_TRUE(game.RunUntil([] { return Campaign() && Campaign()->GetMiniGame(); }));
}

TEST_F(Talk, IsSkippedAsAWholeUntilTheHeroIsFree) {
    // A scene can be skipped while a script is registered for it.
    const auto canSkip = [] { return Campaign()->m_cRegisteredScript.IsValid(); };
    game.Add({"skip.script", "void main() { SetIntVar(\"LampsLit\", 50); }"});
    game.Add({"next.script", "void main() { ActionStartConversation(GetPlayer(), \"\"); }"});
    // The end script of this talk starts the keeper's own one, which makes two in a row.
    game.Add({"first.conversation", "say \"Listen.\"\n    reply \"Yes.\"\n    reply \"No.\"\nend next\n"});
    game.RunScript("void main() { SetRegisteredScript(\"skip\"); }");
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "first", 0, true));
    ASSERT_TRUE(OffersReplies());
    // The click that answers must not run the skip script, which would set LampsLit to 50. The
    // registered script has to survive the change from the first talk to the second.
    ClickReply(0);
    EXPECT_EQ(Closings(), 0) << "an answer skips nothing";
    ASSERT_TRUE(Starts());
    EXPECT_TRUE(canSkip()) << "one talk leads to the next";
    // With no further talk to follow, the player is free, and the registered script has to go with
    // the scene.
    keeper->m_pAI->StopConversation();
    game.Run(1);
    EXPECT_FALSE(canSkip());

    // The fade lies below the panel that has the keys.
    game.RunScript(
        "void main() { SetRegisteredScript(\"skip\"); StartCutscene(); FadeScreen(FADE_TO_COLOUR, 2, 1); }");
    game.Run(SecondsToSee);
    game.PressKey(SDL_SCANCODE_ESCAPE);
    // The skip script sets the value instead of adding to it, so 50 shows that it ran, whatever an
    // abort added before.
    EXPECT_EQ(Closings(), 50);
}

TEST_F(Talk, AWalkerWhoIsTalkedToStandsStill) {
    // The way is long enough that he would still be running half a second into the talk, had it
    // not stopped him.
    keeper->AddMoveToPointAction(NewActionGroup, keeper->GetPosition() + Vector{0, 8, 0}, {}, MoveMode::Run);
    ASSERT_TRUE(game.RunUntil([this] { return keeper->IsPlayingGait(); }));
    game.RunScript("void main() { BeginConversation(GetPlayer(), \"\"); }", keeper->GetId());
    ASSERT_TRUE(Starts());
    game.Run(0.5f);
    EXPECT_FALSE(keeper->IsPlayingGait());
}

// Goes through several ways in which a talk fails to start or to go on. Each must leave the keeper
// or the player able to talk again.
TEST_F(Talk, NothingLeavesASpeakerStuck) {
    // The request is dropped, because its target has gone.
    const CObjectId other = SpawnCreature("keeper", {9, 6, 0}).GetId();
    keeper->m_pAI->AddAction(ActionId::StartConversation, NewActionGroup, other, CExoString("keeper"), 1,
                             500);
    game.Step(2);
    // The flag stands while a request waits. Left set after the target is gone, it would mark a
    // talk that can't come.
    EXPECT_TRUE(keeper->m_pAI->m_bDelayedConversation);
    Objects().DeleteGameObject(other);
    game.Run(1);
    EXPECT_FALSE(keeper->m_pAI->m_bDelayedConversation);

    EXPECT_FALSE(keeper->m_pAI->StartConversation(Player()->GetId(), "missing", 0, true));

    // A line and a reply without words lead to each other.
    const ConversationLink toFirst{};
    const ConversationTree circle{.starts = {toFirst},
                                  .entries = {{.animation = ConversationEntry::None, .replies = {toFirst}}},
                                  .replies = {{.entries = {toFirst}}},
                                  .abortScript = "count_aborts"};
    CConversation endless("circle", std::make_unique<ConversationTree>(circle), keeper->GetId(),
                          keeper->GetId(), false);
    ASSERT_TRUE(endless.Start());
    // With no words to wait for, following the links would go round forever. Update has to return
    // and abort the talk, which the 100 below shows.
    endless.Update();
    EXPECT_EQ(Closings(), 100);

    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "keeper", 0, true));
    // A hold in the name of nobody keeps the line from ending, so the wait below runs out. The
    // keeper's resume then lifts it.
    game.RunScript("void main() { SetConversationWaitCount(1, nobody); }");
    EXPECT_FALSE(OffersReplies());
    game.RunScript("void main() { ActionResumeConversation(); }", keeper->GetId());
    EXPECT_TRUE(OffersReplies());

    // The player leaves the area while his own request is under way.
    keeper->m_pAI->StopConversation();
    Player()->m_pAI->AddAction(ActionId::StartConversation, NewActionGroup, keeper->GetId(),
                               CExoString("keeper"), 5, 5000);
    ASSERT_TRUE(game.RunUntil([] { return Player()->m_pAI->m_bDelayedConversation; }, 2));
    game.ChangeArea("testcell", "start");
    // The old keeper belonged to the area that was left, so the pointer needs a new one before
    // Starts reads through it.
    keeper = &SpawnCreature("keeper", {5, 5, 0});
    game.Step(4);
    game.PressKey(SDL_SCANCODE_COMMA);
    // The talk could not start here if the player's dropped request still blocked him.
    EXPECT_TRUE(Starts());
}

// The talk has a recorded voice, and the bystander's remark is just floating text. Neither its
// beginning nor its end may silence the voice.
TEST_F(Talk, IsHeardWhileABystanderIsOnlyRead) {
    Options().m_eSubtitles = SubtitleMode::NoReplies;
    CCreature& bystander = SpawnCreature("keeper", {8, 8, 0});
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "rain", 0, true));
    ASSERT_TRUE(Speech::IsTalkHeard());
    game.RunScript("void main() { SpeakOneLinerConversation(); }", bystander.GetId());
    game.Step(2);
    EXPECT_TRUE(bystander.m_pAI->IsFloatingTextPlaying());
    game.Run(2.2f);
    EXPECT_FALSE(Gui().Find<CPanelFloatingText>());
    EXPECT_TRUE(Speech::IsTalkHeard());
}

TEST_F(Talk, AOneLinerFloatsForAWhile) {
    game.RunScript("void main() { SpeakOneLinerConversation(); }", keeper->GetId());
    game.Step(2);
    ASSERT_TRUE(Gui().Find<CPanelFloatingText>());
    // The speaker's name is put in front, as no talk shows who is meant.
    EXPECT_EQ(Gui().Find<CPanelFloatingText>()->m_lText.m_Text.m_Params.m_sText,
              "Old Teveth: Mind the water.");
    EXPECT_TRUE(keeper->m_pAI->IsFloatingTextPlaying());
    // A remark takes no control from the player, so there is neither a talk nor a cutscene.
    EXPECT_FALSE(Conversation() || Campaign()->IsInCutscene());
    game.Run(2.2f);
    EXPECT_FALSE(keeper->m_pAI->IsFloatingTextPlaying() || Gui().Find<CPanelFloatingText>());
}

class TalkScreens : public Talk {
protected:
    // The numbers of the replies that were given.
    static std::string Answers() {
        std::string numbers;
        for (const CConversationHistoryElement& line : Campaign()->GetConversationHistory())
            if (const char first = *line.m_sText.GetString(0).CStr(); std::isdigit(first))
                numbers += first;
        return numbers;
    }

    // A finger comes down on the reply, moves up by so many GUI units, or by one more where no pixel lies at
    // that place, and is lifted.
    void Stroke(int reply, int up) {
        ASSERT_TRUE(OffersReplies());
        game.Run(SecondsToSee);
        const CGuiExtent box = Replies().GetReplyExtent(true, reply);
        const float x = static_cast<float>(box.left + box.width / 2) / CManagerVorlings::ScreenWidth;
        int row = (box.top + box.height / 2) * GameBench::Height / CManagerVorlings::ScreenHeight;
        const auto middle = [&row] { return (static_cast<float>(row) + 0.5f) / GameBench::Height; };
        game.FingerDown(x, middle());
        game.Step(2);
        const int goal = CGuiManager::m_MouseInfo.m_nY - up;
        for (; row > 0 && CGuiManager::m_MouseInfo.m_nY > goal; game.Step(2)) {
            --row;
            game.FingerMove(x, middle());
        }
        ASSERT_NEAR(CGuiManager::m_MouseInfo.m_nY, goal, 1);
        // The goal plus up is where the finger came down. From 300 with up at 11 the goal is 289;
        // if the pointer skips to 288, moved is 12.
        moved = goal + up - CGuiManager::m_MouseInfo.m_nY;
        game.FingerUp(x, middle());
        game.Step(2);
    }

    int moved = 0; // by the last finger
};

TEST_F(TalkScreens, FiveRepliesFit) {
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "five", 0, true));
    ASSERT_TRUE(OffersReplies());
    // Nothing is left to scroll, so all five are on the screen together.
    EXPECT_FALSE(Replies().EnoughScrollableHeightToScroll());
    InspectScreen(game, "five_replies");
}

TEST_F(TalkScreens, SevenRepliesAreTappedDraggedAndWalkedThrough) {
    const bool wide = GameBench::Width * 3 > GameBench::Height * 4;
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "seven", 0, true));
    ASSERT_TRUE(OffersReplies());
    InspectScreen(game, "seven_replies");
    EXPECT_LE(Replies().m_Extent.Right(), CManagerVorlings::ScreenWidth) << "the scroll bar is on the screen";
    Stroke(1, 0);
    // Up to 10 units still count as a tap, so 9 answers even if the finger goes one further, while
    // 11 scrolls instead.
    Stroke(2, 9);
    Stroke(3, 11);
    EXPECT_EQ(Answers(), "23") << "a drag is no tap";
    EXPECT_EQ(Replies().m_nColumns, wide ? 1 : 2);
    // Two columns need four rows for seven replies, which fit, so nothing moves. In one column the
    // list follows the finger by just as much as it moved.
    EXPECT_EQ(Replies().m_nScroll, wide ? -moved : 0) << "four rows fit, and seven don't";

    // A long drag brings the last reply into view where there is just one column. It adds no
    // answer, so the 7 comes from the tap that follows.
    Stroke(4, wide ? 200 : 100);
    Stroke(6, 0);
    EXPECT_EQ(Answers(), "237");

    // After a touch nothing is selected, so the first direction only finds the first reply.
    ASSERT_TRUE(OffersReplies());
    game.Run(SecondsToSee);
    ScreenDriver player(game, Device::Keys);
    // Accept does nothing yet, as nothing is selected. The first Down finds reply 0, and three
    // more reach 3 in one column. In two columns they go down the left one by 2, 4 and 6, hence
    // the 4 or the 7 at the end.
    for (const Push push : {Push::Accept, Push::Down, Push::Down, Push::Down, Push::Down})
        player.Give(push);
    // The key is held for half a second and still gives one answer.
    game.HoldKey(SDL_SCANCODE_RETURN, 0.5f);
    EXPECT_EQ(Answers(), wide ? "2374" : "2377");
}

class TalkPictures : public Talk {
protected:
    TalkPictures()
        : Talk("quay") {}

    // Scales the box from 640 by 480 to the size of the picture and counts the pixels whose blue
    // is above the limit. Red and green aren't looked at, so a pure yellow wouldn't count.
    static int WhitePixelsIn(const Picture& picture, const CGuiExtent& box, int darkestWhite = 200) {
        int count = 0;
        for (int y = box.top * picture.height / 480; y < box.Bottom() * picture.height / 480; ++y)
            for (int x = box.left * picture.width / 640; x < box.Right() * picture.width / 640; ++x)
                count += picture.pixels[y * picture.width + x].b > darkestWhite;
        return count;
    }
};

TEST_F(TalkPictures, HowToSkipASceneStandsOnTheUpperBand) {
    Campaign()->StartCutscene({}, false, true);
    // The hint belongs to a scene that can be skipped, so a script has to be registered. It isn't
    // run here.
    Campaign()->m_cRegisteredScript = "count_ends";
    game.DrawEveryFrame();
    game.Step(3);
    constexpr int Grey = 100;
    // The limit is lowered from 200 to 100, as the hint is written in grey.
    EXPECT_GT(WhitePixelsIn(game.Look(), Gui().GetPanel(Panel::CutsceneSkip)->m_Extent, Grey), 20);
}

TEST_F(TalkPictures, TheLineAndTheRepliesAreWritten) {
    ASSERT_TRUE(keeper->m_pAI->StartConversation(Player()->GetId(), "keeper", 0, true));
    ASSERT_TRUE(OffersReplies());
    game.Look();
    const Picture picture = game.Photograph("conversation");
    CGuiExtent line = Gui().Find<CPanelConversationEntry>()->m_lEntry.m_Extent;
    EXPECT_GT(WhitePixelsIn(picture, line), 500);
    // Just the left eighth is looked at now. A first row filled to the edge, with a short rest
    // below it, would put letters there, while two equal rows leave it free.
    line.width /= 8;
    EXPECT_EQ(WhitePixelsIn(picture, line), 0) << "its two rows are equally long";
    EXPECT_GT(WhitePixelsIn(picture, Replies().GetReplyExtent(true, 2)), 50);
    // The upper band's picture leaves the rows below its dark ones to the scene.
    constexpr int PictureRows = 128, DarkRows = 72;
    // 72 of 128 rows are dark, so a band 128 units high would cover 72 of them.
    constexpr int Covered = CConversation::ConversationBandHeight * DarkRows / PictureRows;
    const CGuiExtent first = Replies().GetReplyExtent(true, 0);
    // If the replies begin within the covered part, their white letters would be counted too, so
    // the check then stops at their left edge. Otherwise it takes the full width.
    const bool inBand = first.top < Covered;
    EXPECT_EQ(WhitePixelsIn(picture, {0, 0, inBand ? first.left : 640, Covered}), 0);
}

} // namespace
