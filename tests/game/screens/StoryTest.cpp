/*
 * Plays the journal, the messages, the followers' page and the chapter cards, mostly once with
 * each device in the same running game. Since the game isn't started again between devices, each
 * round has to set back what the round before it changed, such as the updated flag, the follower's
 * state or the quest filter. OpenPage waits for the fade before the first press, and RowsOf turns
 * a list into one string, so that order and content are checked together. Many rounds end by
 * checking that the game is no longer paused, one step after the last screen was left.
 */
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/journal/CJournal.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/story/CGuiChapterScreen.h"
#include "game/screens/story/CPanelHenchmen.h"
#include "game/screens/story/CPanelMessage.h"
#include "game/world/CArea.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

namespace {

// Numbers of game texts. The chapter tests rely on 1000 reading "Lantern Quay" and 1001 reading
// "The Hundred Steps".
constexpr uint32_t QuayName = 1000, StepsName = 1001, QuayText = 51696;

// The tag has to belong to a list box, for the result of AsListBox is dereferenced unchecked.
CGuiListBox& ListBox(const std::string& tag) {
    return *ScreenDriver::Control(tag).AsListBox();
}

// Joins the rows with a bar between them: two quests give "A|B", and an empty list gives "", which
// the filter checks use for a list without rows.
std::string RowsOf(const std::string& list) {
    std::string texts;
    for (CGuiControl* row : ListBox(list).m_Items)
        texts += (texts.empty() ? "" : "|") + ScreenDriver::TextOf(*row);
    return texts;
}

void OpenPage(ScreenDriver& player, Panel page) {
    Gui().Open<CPanelInGameLoop>()->SetActivePage(page);
    player.WaitForFade();
}

// The quest must already be known to the game, because the result of AddQuest is dereferenced at
// once. Both the quest and one of its groups are made active here. The group is looked up by its
// identifier, which isn't its position. The reference points into the journal and ends with
// RemoveQuest.
CQuest& BeginQuest(const char* name, int group) {
    CQuest& quest = *Player()->m_pJournal->AddQuest(name);
    quest.m_bActive = true;
    quest.GetTaskGroupByIdentifier(group)->SetActive(true);
    return quest;
}

} // namespace

TEST(JournalScreens, LeadThroughQuestsMessagesAndItemsByEachDevice) {
    GameBench game;
    game.NewGame("testyard");
    // Three tasks in one group are three ways to the same end. The page puts an "or" between them,
    // which makes five rows: Knock, or, Climb, or, Swim. The line "side" is what lets the filter
    // tell this quest from The Last Lamp.
    game.Add({"ways.quest",
              "name \"Three ways in\"\nsummary \"The gate is shut.\"\nside\ngroup 1\n"
              "    task 1 \"Knock\"\n        summary \"Politely.\"\n        next end\n"
              "    task 2 \"Climb over the wall behind the chandler's stall, where it is low\"\n"
              "        summary \"Mind the glass.\"\n        next end\n"
              "    task 3 \"Swim\"\n        summary \"It is cold.\"\n        next end\n"});
    BeginQuest("last_lamp", 3).GetTaskByIdentifier(30)->SetComplete(true);
    CQuest& ways = BeginQuest("ways", 1);
    Player()->m_cInventory.AddItem(1, 1, true);
    for (int line = 0; line < 105; ++line)
        Campaign()->AddConversationString(
            line % 4 == 3 ? CExoLocString() : CExoLocString(CExoString("Teveth")),
            CExoLocString(CExoString(line % 2
                                         ? "You're late, lad. The tide isn't. It has been on the steps since "
                                           "the bell, and it doesn't stop to catch its breath."
                                         : ("Line " + std::to_string(line)).c_str())),
            {});

    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        // Looking at the quest clears the flag, as checked below, so it's set again for each
        // device.
        ways.m_bUpdated = true;
        OpenPage(player, Panel::Journal);
        const CGuiExtent place = ListBox("ListBoxQuests").m_Extent;
        EXPECT_EQ(RowsOf("ListBoxQuests"), "Three ways in|The Last Lamp");
        ASSERT_EQ(ListBox("ListBoxTasks").GetCount(), 5);
        EXPECT_EQ(player.TextOf(player.Row("ListBoxTasks", 3)), "or");
        if (player.HasPointer()) {
            player.Press(player.Row("ListBoxTasks", "Swim"));
        } else {
            // The moves must skip the "or" rows: from Knock in row 0 they go to 2, 4, 2 and 4,
            // which is Swim. If they stopped at each row, they would go to 1, 2, 1 and 2 and end
            // at Climb, whose summary is another one.
            for (const Push push : {Push::Right, Push::Down, Push::Down, Push::Up, Push::Down})
                player.Give(push);
        }
        EXPECT_EQ(RowsOf("ListboxDesc"), "It is cold.");
        EXPECT_FALSE(ways.m_bUpdated);
        if (device == Device::Keys)
            InspectScreen(game, "journal");
        player.Press(player.Row("ListBoxQuests", 1));
        EXPECT_EQ(RowsOf("ListBoxTasks"), "Open the tide gate");

        // Four presses go once round the filters: main quests, side quests, finished ones and all.
        // The last press brings back the full list, with which the next device has to begin.
        for (const char* quests : {"The Last Lamp", "Three ways in", "", "Three ways in|The Last Lamp"}) {
            player.Press("ButtonFilter");
            EXPECT_EQ(RowsOf("ListBoxQuests"), quests);
        }
        // An empty list in between must not have shrunk or moved the box.
        EXPECT_EQ(ListBox("ListBoxQuests").m_Extent, place);

        player.Press("ButtonReview");
        ASSERT_EQ(ListBox("lsChoices").GetCount(), 100);
        EXPECT_EQ(player.TextOf(*ListBox("lsChoices").GetSelectedControl()), "Teveth: Line 104");
        // The newest message, in row 99, is selected at first. One step up leads to row 98, which
        // the pointer reaches directly.
        player.HasPointer() ? player.Press(player.Row("lsChoices", 98)) : player.Give(Push::Up);
        EXPECT_EQ(ListBox("lsChoices").m_nSelected, 98);
        if (device == Device::Keys)
            InspectScreen(game, "messages");
        player.Press("ButtonHear");
        player.Press("ButtonBack");
        EXPECT_FALSE(Gui().m_pMessages);
        EXPECT_EQ(player.TextOf("LabelHelp"), "Read again what was said.")
            << "of the button that has the focus";

        player.Press("ButtonPlot");
        EXPECT_EQ(RowsOf("ListBoxTitle"), "Gate key");
        if (device == Device::Keys)
            InspectScreen(game, "plot_items");
        player.Press("ButtonBack");
        player.Press("ButtonExit");
        game.Step();
        EXPECT_FALSE(App().m_bGamePaused);
    }

    // A failed quest leaves the full list and the side quests, and turns up among the finished
    // ones. This loop checks before it presses, so its first entry is the full list and its fourth
    // press returns to it.
    ways.FailQuest();
    ScreenDriver player(game, Device::Keys);
    OpenPage(player, Panel::Journal);
    for (const char* quests : {"The Last Lamp", "The Last Lamp", "", "Three ways in"}) {
        EXPECT_EQ(RowsOf("ListBoxQuests"), quests);
        player.Press("ButtonFilter");
    }
    // The page stays open while the quest goes. Four presses visit each filter once, wherever they
    // begin, and none may still show a row for it. The reference ways isn't used after this.
    Player()->m_pJournal->RemoveQuest(ways.GetResRef());
    for (int filter = 0; filter < 4; ++filter) {
        player.Press("ButtonFilter");
        EXPECT_EQ(RowsOf("ListBoxQuests").find("Three ways in"), std::string::npos);
    }
}

// The name of the cue is put together from the name of the conversation and the sound number
// padded to six digits: "heard" and 17 give heard000017. The wave is long enough to be still
// playing at the last check.
TEST(Messages, ReplayOnlyALineThatWasRecorded) {
    GameBench game({{"heard.texts", "heard 1900 \"You're late.\"\n    sound 17\n"},
                    {"heard.bank", "category Dialog\ncue heard000017\n    sound hum\n"
                                   "wave hum length=20\n    tone pitch=150 decay=20\n"}});
    // Recordings are looked for in a folder of the game's data, and not among the resources.
    const std::filesystem::path voices = "sound/vo/hea";
    std::filesystem::create_directories(voices / "heard");
    // The bench has put the three files side by side in override, so filename() drops the folder
    // for the source, while the target keeps it: override/hum.ogg goes to
    // sound/vo/hea/heard/hum.ogg. The folders must exist before the copy, and the copy must be
    // done before the game looks for the voice.
    for (const std::filesystem::path file : {"heard_xwb.txt", "heard_xsb.txt", "heard/hum.ogg"})
        std::filesystem::copy_file(game.Home() / "override" / file.filename(), voices / file);
    game.NewGame("testyard");
    // The order matters: the newest message is the selected one when the screen opens, so the
    // recorded line comes last and the silent one lies one step above it.
    Campaign()->AddConversationString({}, CExoLocString(QuayName), {});
    Campaign()->AddConversationString({}, CExoLocString(1900), "heard");
    ScreenDriver player(game, Device::Keys);
    OpenPage(player, Panel::Journal);
    player.Press("ButtonReview");
    // Both are references, so that the checks below read the current alpha and the current state
    // of the sound. They hold as long as the message screen is open.
    const float& caption = player.Control("ButtonHear").AsButton()->m_Text.m_Params.m_fAlpha;
    CSoundCue& voice = Gui().m_pMessages->m_VoiceCue;
    EXPECT_EQ(caption, 1);
    EXPECT_FALSE(voice.IsPlaying());
    player.Press("ButtonHear");
    EXPECT_TRUE(voice.IsPlaying());

    player.Give(Push::Up);
    EXPECT_EQ(caption, DisabledAlpha);
    player.Press("ButtonHear");
    EXPECT_TRUE(voice.IsPlaying()) << "the silent line leaves the replay alone";
}

TEST(FollowersScreens, ChooseTheFollowerAndHerModeByEachDevice) {
    constexpr int Ysolt = 0, Attack = 0, Support = 1, Left = 2;
    GameBench game;
    game.NewGame("testyard");
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        // The round before left her in the party, so she has to leave again before the refusal can
        // be checked.
        Player()->SetHenchmanState(Ysolt, 0, Left);
        OpenPage(player, Panel::Henchmen);
        player.Press("1_ButtonHench");
        EXPECT_EQ(player.TextOf("LabelConfirmation"), "This one has left you.");
        player.Press("ButtonOk");

        Player()->SetHenchmanState(Ysolt, 0, HenchmanState::InParty);
        // While the hero is in combat no follower can be chosen. The state is put back before the
        // box is closed, and the selection must still be empty after that.
        Player()->m_nCombatState = 1;
        player.Press("1_ButtonHench");
        EXPECT_EQ(player.TextOf("LabelConfirmation"), FetchText(97960).CStr());
        Player()->m_nCombatState = 0;
        player.Press("ButtonOk");
        EXPECT_EQ(Player()->m_nSelectedHenchman, CPlayerCreature::NoHenchman);

        player.Press("1_ButtonHench");
        EXPECT_EQ(Player()->m_nSelectedHenchman, Ysolt);
        EXPECT_TRUE(Player()->GetHenchmanObject(Ysolt));
        EXPECT_TRUE(CPanelHenchmen::GetQuoteCue().IsPlaying());
        player.Press("ButtonSupport");
        EXPECT_EQ(Player()->GetHenchmanCombatMode(Ysolt), Support);
        player.Press("ButtonAttack");
        EXPECT_EQ(Player()->GetHenchmanCombatMode(Ysolt), Attack);
        player.Press("ButtonBack");
        game.Step();

        // The page is opened a second time with a follower already chosen.
        OpenPage(player, Panel::Henchmen);
        if (device == Device::Keys)
            InspectScreen(game, "followers");
        Gui().NewPanel(Panel::HenchmanMode);
        if (device == Device::Keys)
            InspectScreen(game, "follower_mode");
        player.HasPointer() ? player.Press("lOk") : player.Give(Push::Back);
        EXPECT_FALSE(Gui().GetPanel(Panel::HenchmanMode));
        player.Press("ButtonBack");
        game.Step();
        EXPECT_FALSE(App().m_bGamePaused);
    }
}

TEST(Followers, SetTheModeOfTheTwofoldOneAndOpenTheMerchantsStore) {
    constexpr int SecondForm = 8, Twofold = 10, Merchant = 12, Attack = 0, Support = 1;
    // Row 10 has no button, as its GUIIndex is -1, and its second form is row 8. Row 12 gives just
    // a GUIIndex of 0, which is the button "1_ButtonHench", and takes -1 for the other column from
    // the gaps.
    GameBench game({BenchSource{"followers.table", "columns Henchman GUIIndex:int CombatSubType1:int\n"
                                                   "gaps\n    GUIIndex -1\n    CombatSubType1 -1\n"
                                                   "10 - Two -1 8\n12 - Orsa 0\n"}});
    game.NewGame("testyard");
    ScreenDriver player(game, Device::Keys);
    game.Object("shop").SetTag(CPlayerCreature::HenchmanStoreTag);
    Player()->SetHenchmanState(Merchant, 0, HenchmanState::InParty);
    Player()->SetHenchmanState(Twofold, 1, HenchmanState::InParty);
    Player()->m_aHenchmen[Twofold].m_nCurSubtype = 1;
    OpenPage(player, Panel::Henchmen);
    // The twofold one has no button to press, so she is selected by hand.
    Player()->m_nSelectedHenchman = Twofold;
    player.Press("ButtonSupport");
    EXPECT_EQ(Player()->GetHenchmanCombatMode(Twofold), Support);
    // One press has to set the mode of both rows, 10 and 8, because in a fight it's row 8 whose
    // mode counts.
    EXPECT_EQ(Player()->GetHenchmanCombatMode(SecondForm), Support) << "as which she will fight";
    EXPECT_EQ(player.TextOf("lMode"), "In a fight: support, from behind");
    Player()->m_nSelectedHenchman = SecondForm; // as which she fights
    player.Press("ButtonAttack");
    EXPECT_EQ(Player()->GetHenchmanCombatMode(SecondForm), Attack);
    // With nobody selected, the press on the button below is what chooses the merchant.
    Player()->m_nSelectedHenchman = CPlayerCreature::NoHenchman;

    player.Press("1_ButtonHench");
    player.Press("ButtonD");
    game.Step();
    EXPECT_TRUE(Gui().GetHelpBar()) << "the menu's help bar stays";
    player.Press("1_ButtonHench");
    player.Press("ButtonExit");
    game.Step();
    EXPECT_FALSE(App().m_bGamePaused);
}

TEST(ChapterCards, OutlastAChangeOfAreaButNotTheGame) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    game.NewGame("testyard");
    Gui().ShowChapterScreen({.title = StepsName}, "chapscreen");
    game.ChangeArea("testcell", "start");
    // The card is already up when the area changes. The test waits until the new area is active
    // and then runs on, so a card that was dropped during or soon after loading would be noticed.
    ASSERT_TRUE(game.RunUntil([] { return ActiveArea() && ActiveArea()->GetTag() == "testcell"; }));
    game.Run(2);
    EXPECT_EQ(player.TextOf("TitleLabel"), "The Hundred Steps");

    // The event goes straight to the card and past the devices, which have a test of their own
    // below.
    Gui().m_pChapterScreen->HandleInputEvent(GuiEvent::Accept, GuiPress);
    game.Step();
    EXPECT_FALSE(Gui().m_pChapterScreen);
    EXPECT_FALSE(App().m_bGamePaused);
    EXPECT_NE(App().m_eInputClass, InputClass::Gui);

    Gui().ShowChapterScreen({.title = StepsName}, "chapscreen");
    // Leaving for the menu must take the open card along, although nobody has dismissed it.
    App().SetRebootInfo(std::make_unique<CRebootInfo>(RebootKind::Menu));
    game.Step(2);
    EXPECT_FALSE(Gui().m_pChapterScreen);
}

TEST(ChapterScreens, ShowTheirCardsInTurnByEachDevice) {
    GameBench game;
    game.NewGame("testyard");
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        const bool narrow = device == Device::Mouse;
        // All three cards are handed over before the first is seen, so they have to wait in a
        // queue and appear in this order. The game stays paused until the last one is gone.
        Gui().ShowChapterScreen({.title = QuayName, .text = QuayText}, narrow ? "ChapNarrow" : "chapscreen");
        Gui().ShowChapterScreen({.title = StepsName, .seconds = 1, .skippable = false}, "chapscreen");
        Gui().ShowChapterScreen({.title = QuayName, .skippable = false}, "chapscreen");
        LookAtScreen(game);
        EXPECT_TRUE(App().m_bGamePaused);
        if (narrow || device == Device::Keys)
            InspectScreen(game, narrow ? "chapter_narrow" : "chapter");

        // The second card goes only by itself. The third has no time, and so can be skipped.
        for (int presses = 0; presses < 2; ++presses) {
            // The first press dismisses the first card and brings up the second. The second press
            // hits a card that can't be skipped, so the title has to stay the same.
            player.Press("ButtonDone");
            EXPECT_EQ(player.TextOf("TitleLabel"), "The Hundred Steps");
        }
        game.Run(1);
        EXPECT_EQ(player.TextOf("TitleLabel"), "Lantern Quay");
        player.Press("ButtonDone");
        game.Step();
        EXPECT_FALSE(Gui().m_pChapterScreen);
        EXPECT_FALSE(App().m_bGamePaused);
    }
}
