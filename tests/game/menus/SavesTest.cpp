// Saving, loading and dying, as the player does them on the screens.

#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/Saving.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/ingame/CPanelDebug.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/things/CArtPlaceable.h"
#include "platform/host/Identity.h"
#include "platform/host/LinuxSystem.h"
#include "platform/services/CloudSaves.h"
#include "tests/game/campaign/RunningGame.h"
#include "tests/game/support/ScreenDriver.h"
#include "tests/platform/WheelEvent.h"

#include <SDL_events.h>

#include <csignal>
#include <sys/resource.h>

namespace fs = std::filesystem;

namespace {

using Names = std::vector<std::string>;

// Message numbers for TakeMessage. CannotSaveNow has a namesake in AppText, which the quick-key
// test writes with its qualifier, so the two are easily mixed up.
constexpr uint32_t CannotSaveNow = 52795, TooManySaves = 122691, MasterSaveRefused = 130660,
                   CloudFailed = 130721;

// The texts come in the order of m_Items, so a comparison with a Names value checks the order of
// the rows as well as their presence.
Names Rows(const char* list = "ListboxGames") {
    Names names;
    for (CGuiControl* row : ScreenDriver::Control(list).AsListBox()->m_Items)
        names.push_back(ScreenDriver::TextOf(*row));
    return names;
}

// The selected control is dereferenced unchecked, so the list must have a selection when this is
// called.
std::string SelectedRow() {
    return ScreenDriver::TextOf(*ScreenDriver::Control("ListboxGames").AsListBox()->GetSelectedControl());
}

// Up and down move in the list wherever the focus is.
void Select(GameBench& game, ScreenDriver& player, const std::string& text) {
    // With a pointer the row is pressed directly. Otherwise the selection is pushed towards it by
    // comparing ids, which relies on ids growing down the list: from id 1 to id 3 takes two pushes
    // down. The ASSERT at the end leaves only this helper, so a failed selection is recorded but
    // the test goes on.
    CGuiControl& row = player.Row("ListboxGames", text);
    const CGuiListBox& list = *player.Control("ListboxGames").AsListBox();
    if (player.HasPointer()) {
        game.Run(0.3f); // or this would be the second half of a double click
        player.Press(row);
    }
    // Twenty pushes are the limit, so a selection that gets stuck ends in the failed comparison
    // below and not in an endless loop.
    for (int pushes = 0; !player.HasPointer() && list.m_nSelected != row.m_nId && pushes < 20; ++pushes)
        player.Give(list.m_nSelected < row.m_nId ? Push::Down : Push::Up);
    ASSERT_EQ(list.m_nSelected, row.m_nId);
}

// Only left and right lead to a button, since the other directions would change the selection.
void PressButton(ScreenDriver& player, const char* tag) {
    // The button's active flag tells when the focus has arrived. Six pushes without arriving
    // aren't reported here; the button is handed to Press all the same.
    CGuiControl& button = player.Control(tag);
    for (int pushes = 0; !player.HasPointer() && !button.m_nFlags.active && pushes < 6; ++pushes)
        player.Give(Push::Right);
    player.Press(button);
}

// Waits for the fade before looking for the page, so callers can use its controls straight away.
// The ASSERT ends this function, not the test that called it.
void OpenPage(ScreenDriver& player, Panel page) {
    Gui().Open<CPanelInGameLoop>()->SetActivePage(page);
    player.WaitForFade();
    ASSERT_TRUE(Gui().GetPanel(page));
}

// Moves the archive's time of writing into the past, so a larger number means an older save. Saves
// made within one test would otherwise lie too close together for a dependable order.
void Age(const GameBench& game, const std::string& save, int hours) {
    fs::last_write_time(ArchiveOf(game, save), fs::file_time_type::clock::now() - std::chrono::hours(hours));
}

// Both a wait and a check: it runs the game until the player can explore and nothing is paused,
// and returns false if that doesn't happen within the limit.
bool Plays(GameBench& game) {
    return game.RunUntil(
        [] { return App().m_eInputClass == InputClass::Exploration && !App().m_bGamePaused; }, 3);
}

// Expects a running game with a living hero, which is why the tests check Plays before they call
// this again. It returns with the death panel open.
void Die(GameBench& game) {
    Player()->SetHealth(0, true);
    ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::PlayerDeath); }, 15));
    game.Step(2);
}

TEST(Saves, TheHeroIsBackWhereHeSavedWithEveryDevice) {
    GameBench game;
    game.NewGame("testcell");
    // Counts the saves made so far, and so gives the number expected in the next name. The second
    // device overwrites "Game 1 - 0 h 0 min, level 1" and must leave "Game 2 - 0 h 0 min, level 1"
    // as the one save there is.
    int number = 0;
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        const Vector place = Player()->GetPosition();
        OpenPage(player, Panel::Save);
        // The first device finds nothing to overwrite, so its save goes through without a
        // question. Each later one chooses the save of the device before it and has to confirm.
        if (number == 0) {
            PressButton(player, "ButtonSave");
        } else {
            Select(game, player, "Game");
            PressButton(player, "ButtonSave");
            player.Press("ButtonOk");
        }
        ASSERT_TRUE(Plays(game));
        const std::string name = "Game " + std::to_string(++number) + " - 0 h 0 min, level 1";
        ASSERT_EQ(ListSaves().size(), 1u);
        EXPECT_STREQ(ListSaves()[0].name.CStr(), name.c_str());

        // The hero must first get more than 0.5 away, or the check after loading would pass even
        // if loading moved nobody.
        game.HoldKey(SDL_SCANCODE_W, 0.5f);
        ASSERT_GT(magnitude(Player()->GetPosition() - place), 0.5f);
        OpenPage(player, Panel::Load);
        PressButton(player, "ButtonLoad");
        player.Press("ButtonOk");
        ASSERT_TRUE(Plays(game));
        EXPECT_LT(magnitude(Player()->GetPosition() - place), 0.01f);
    }
}

TEST(Saves, AreListedSortedAndDeletedOnlyByChoice) {
    GameBench game;
    game.NewGame("testcell");
    ASSERT_EQ(game.Save("first"), SaveResult::Ok);
    const fs::path folder = game.Home() / "saves";
    int hours = 0;
    // Each copy is made one hour older than the one before it, from "Quick save" at 1 hour to the
    // last name at 10. "first" keeps its fresh time and is the newest. The names cover the kinds
    // that the two pages treat differently, and some that neither page may show.
    for (const char* name : {"Quick save", "Where you left off", "Game 3", ".hidden", "Autosave 12",
                             "Msav 20", "cloud save", "CAPITALS", "first\\x", "\\x"}) {
        fs::copy(folder / "first", folder / name);
        Age(game, name, ++hours);
    }
    // Counts what lies on the disk, including the folders that the screens don't list, so a
    // deletion that took a hidden neighbour along would be noticed.
    const auto folderCount = [&] { return std::distance(fs::directory_iterator(folder), {}); };

    ScreenDriver keys(game, Device::Keys);
    OpenPage(keys, Panel::Save);
    // Newest first, with ages of 0, 3, 6, 7 and 8 hours below "New save". The quick save, "Where
    // you left off" and the autosave are left out here, though the page for loading shows them
    // further down.
    EXPECT_EQ(Rows(), (Names{"New save", "first", "Game 3", "Msav 20", "cloud save", "CAPITALS"}));
    // No save has been chosen yet, so there is nothing to delete and no question may come up.
    PressButton(keys, "ButtonDelete");
    EXPECT_FALSE(Gui().GetPanel(Panel::Confirmation));
    Select(game, keys, "Game 3");
    // "New save" stays on top while the saves below it turn round. The selection follows the save
    // and not the place: "Game 3" goes from the third row to the fifth and is still selected.
    PressButton(keys, "ButtonRevOrder");
    EXPECT_EQ(Rows(), (Names{"New save", "CAPITALS", "cloud save", "Msav 20", "Game 3", "first"}));
    EXPECT_EQ(SelectedRow(), "Game 3");

    // Whoever holds or hammers the key only opens and closes the question.
    for (const char* button : {"ButtonSave", "ButtonDelete"}) {
        // PressButton opens the question, and five more presses close, open, close, open and close
        // it. The number has to be odd for the question to be gone at the end.
        PressButton(keys, button);
        ASSERT_TRUE(Gui().GetPanel(Panel::Confirmation));
        for (int press = 0; press < 5; ++press)
            game.HoldKey(SDL_SCANCODE_RETURN, 0.2f);
        ASSERT_FALSE(Gui().GetPanel(Panel::Confirmation));
    }
    EXPECT_TRUE(fs::exists(folder / "Game 3"));
    // The hero of a finished game can begin another only as long as his save is there.
    Select(game, keys, "Msav 20");
    // No question follows, because "Msav 20" isn't overwritten: it is still in the list for
    // loading below. The new save gets 21, one above the highest number in the names here.
    PressButton(keys, "ButtonSave");
    ASSERT_TRUE(Plays(game));
    EXPECT_TRUE(SaveExists("Game 21 - 0 h 0 min, level 1"));
    // Turns "first" from one of the newest saves into the oldest, so the next list must show it
    // last, behind "CAPITALS" with its 8 hours.
    Age(game, "first", 24);

    OpenPage(keys, Panel::Load);
    EXPECT_EQ(Rows(), (Names{"Game 21 - 0 h 0 min, level 1", "Quick save", "Where you left off", "Game 3",
                             "Autosave 12", "Msav 20", "cloud save", "CAPITALS", "first"}));
    Select(game, keys, "Msav 20");
    PressButton(keys, "ButtonLoad");
    EXPECT_TRUE(TakeMessage(game, MasterSaveRefused));

    // What is deleted with each device, and what must be selected afterwards: the row that moves
    // up into the gap, or the new last row if the last one went. The pairs build on each other.
    // "CAPITALS" is last only once "first" is gone, and "Game 3" is followed by "Msav 20" only
    // once "Autosave 12" is gone.
    const std::pair<const char*, const char*> doomedAndNext[] = {
        {"first", "CAPITALS"}, {"CAPITALS", "cloud save"}, {"Autosave 12", "Msav 20"}, {"Game 3", "Msav 20"}};
    for (const Device device : AllDevices) {
        const auto [doomed, next] = doomedAndNext[static_cast<size_t>(device)];
        SCOPED_TRACE(doomed);
        ScreenDriver player(game, device);
        // Counted anew for each device, since the one before has removed a folder. Cancelling must
        // leave the number as it is, and confirming must lower it by exactly one.
        const auto before = folderCount();
        Select(game, player, doomed);
        PressButton(player, "ButtonDelete");
        player.Press("ButtonCancel");
        EXPECT_EQ(folderCount(), before);
        PressButton(player, "ButtonDelete");
        player.Press("ButtonOk");
        EXPECT_FALSE(fs::exists(folder / doomed));
        EXPECT_EQ(folderCount(), before - 1);
        EXPECT_EQ(SelectedRow(), next);
    }
}

TEST(Saves, TheLoadScreenLeadsAsItsLayoutSays) {
    GameBench game;
    game.NewGame("testcell");
    ASSERT_EQ(game.Save("only"), SaveResult::Ok);
    ScreenDriver player(game, Device::Keys);
    OpenPage(player, Panel::Load);
    CGuiNavigable& load = *player.Control("ButtonLoad").AsNavigable();
    CGuiNavigable& back = *player.Control("ButtonBack").AsNavigable();
    // Builds the chain Load, Master, Back. A push to the right from Load has to pass through the
    // hidden button and follow that button's own link to Back.
    load.SetMoveToControl(GuiDirection::Right, &player.Control("ButtonMaster")); // which is hidden
    player.Control("ButtonMaster").AsNavigable()->SetMoveToControl(GuiDirection::Right, &back);
    back.SetMoveToControl(GuiDirection::Right, nullptr);
    // The first push reaches Back. The second finds no link to the right of it and must leave the
    // focus there.
    for (int push = 0; push < 2; ++push) {
        player.Give(Push::Right);
        EXPECT_TRUE(back.m_nFlags.active);
    }
}

TEST(Saves, WhatCannotBeSavedCostsNoOldSave) {
    GameBench game;
    game.NewGame("testyard");
    ASSERT_EQ(game.Save("old"), SaveResult::Ok);
    ScreenDriver player(game, Device::Keys);
    // Stops right after the button for saving. With a living hero the question is then open, so
    // the test can change the conditions before it confirms; with a dead one a refusal is expected
    // in its place.
    const auto overwrite = [&] {
        OpenPage(player, Panel::Save);
        Select(game, player, "old");
        PressButton(player, "ButtonSave");
    };

    overwrite();
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered, to 1024 bytes for a file. The hard limit keeps its value,
    // because an ordinary process couldn't raise it again afterwards.
    const rlimit fullDisk{1024, usual.rlim_max};
    // Writing past the limit raises SIGXFSZ, which ends the process by default. With the signal
    // ignored, the write fails with an error that the game can report.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &fullDisk);
    player.Press("ButtonOk");
    // The limit holds for every file the process writes, so it is lifted again before anything
    // else is checked.
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_TRUE(TakeMessage(game, SaveFailedText));
    // One folder means that the failed attempt has left no half-written save beside "old". That
    // "old" itself can still be read is shown by loading it further down.
    EXPECT_EQ(std::distance(fs::directory_iterator(game.Home() / "saves"), {}), 1);
    EXPECT_TRUE(Plays(game));

    // The page is opened without waiting for the death panel, so the refusal must come from the
    // hero's state and not from the screen he is on.
    Player()->SetHealth(0, true);
    overwrite();
    EXPECT_TRUE(TakeMessage(game, CannotSaveNow));
    ASSERT_TRUE(game.Load("old"));

    OpenPage(player, Panel::Save);
    // Makes 3995 folders, named 1 to 3995, which are 3996 together with "old". The page is already
    // open by then, so the check has to take in folders that appeared after it was opened.
    for (int folder = 1; folder < 3996; ++folder)
        fs::create_directory(game.Home() / "saves" / std::to_string(folder));
    PressButton(player, "ButtonSave");
    // The text is read while the message is still up, before TakeMessage deals with it. It must
    // name how many saves to delete, here one.
    EXPECT_NE(player.TextOf("LabelConfirmation").find("Delete 1,"), std::string::npos);
    EXPECT_TRUE(TakeMessage(game, TooManySaves));
}

TEST(Saves, ADamagedOneLeavesTheRunningGameWhole) {
    GameBench game;
    game.NewGame("testyard");
    ASSERT_EQ(game.Save("damaged"), SaveResult::Ok);
    // Half an archive still exists and has a name in the list, so the damage comes to light only
    // when it is loaded.
    fs::resize_file(ArchiveOf(game, "damaged"), fs::file_size(ArchiveOf(game, "damaged")) / 2);
    // The chest is opened after the save and then left behind in another area. Its state now
    // exists only in the running game, and a failed load that cleared this too early would lose
    // it.
    game.Object("chest").AsCArtPlaceable()->Interact(Player()->GetId());
    game.Run(2);
    game.ChangeArea("testcell", "start");

    ScreenDriver player(game, Device::Keys);
    OpenPage(player, Panel::Load);
    PressButton(player, "ButtonLoad");
    player.Press("ButtonOk");
    EXPECT_EQ(player.TextOf("LabelConfirmation"), "The saved game damaged is missing or damaged.");
    // The first ButtonOk agreed to load, and this one closes the message about the failure. The
    // page for loading is still there and has to be left by its own button.
    player.Press("ButtonOk");
    PressButton(player, "ButtonBack");
    ASSERT_TRUE(Plays(game));
    // Going back to the yard brings up the state that was put aside there. A closed chest would
    // mean that the failed load had thrown it away or replaced it.
    game.ChangeArea("testyard", "start");
    game.Step(3);
    EXPECT_TRUE(game.Object("chest").AsCArtPlaceable()->IsOpen());
}

TEST(Saves, TheQuickKeysSaveAndLoad) {
    GameBench game;
    game.NewGame("testcell");
    // Loading comes first, while there is no quick save. The key must answer with a message and
    // leave the game playable.
    game.PressKey(SDL_SCANCODE_F9);
    EXPECT_TRUE(TakeMessage(game, AppText::SaveUnusable)) << "There was nothing to load yet.";
    ASSERT_TRUE(Plays(game));
    const Vector place = Player()->GetPosition();
    game.PressKey(SDL_SCANCODE_F5);
    ASSERT_TRUE(SaveExists(QuickSaveName()));
    game.HoldKey(SDL_SCANCODE_W, 0.5f);
    ASSERT_GT(magnitude(Player()->GetPosition() - place), 0.5f);
    game.PressKey(SDL_SCANCODE_F9);
    ASSERT_TRUE(Plays(game));
    EXPECT_LT(magnitude(Player()->GetPosition() - place), 0.01f);
}

TEST(Saves, TheQuickKeysSayWhereTheyCannotWork) {
    GameBench game;
    game.NewGame("testcell");
    // Cutscenes allow neither saving nor loading. There is no quick save either, so getting
    // CannotLoadNow and not SaveUnusable shows that the state of the game is checked before the
    // save is looked for.
    Campaign()->StartCutscene({}, false, true);
    game.Step(2);
    game.PressKey(SDL_SCANCODE_F5);
    EXPECT_TRUE(TakeMessage(game, AppText::CannotSaveNow));
    game.PressKey(SDL_SCANCODE_F9);
    EXPECT_TRUE(TakeMessage(game, AppText::CannotLoadNow));
    EXPECT_FALSE(SaveExists(QuickSaveName()));
}

TEST(Saves, OneIsCopiedToTheCloudUnlessItIsDamaged) {
    // The preferences' file may have been read already, for an earlier test.
    struct Desktop : Host::LinuxSystem {
        explicit Desktop(std::string folder)
            : cloud(std::move(folder)) {}
        // Answers for the cloud folder alone and passes every other key on to the real system, so
        // the rest of the game's preferences work as usual.
        Host::Preference ReadPreference(const std::string& key) override {
            return key == Host::PreferenceCloudFolder ? cloud : LinuxSystem::ReadPreference(key);
        }
        Host::Preference cloud;
    };
    // Declared before the game, so that it is destroyed after it and the folder is still there
    // while the game shuts down.
    TemporaryFolder cloud;
    Host::ReplaceSystem(std::make_unique<Desktop>(cloud.Path().string()));
    GameBench game;
    PLX_CloudInit("saves/cloud save", false);
    game.NewGame("testcell");
    for (const char* name : {"good", "bad"})
        ASSERT_EQ(game.Save(name), SaveResult::Ok);
    // The archive is cut after the save has succeeded, so the list still offers "bad" and the
    // fault must be found when it is copied.
    fs::resize_file(ArchiveOf(game, "bad"), 10);

    ScreenDriver player(game, Device::Pad);
    OpenPage(player, Panel::Save);
    // No save is chosen yet, so there is nothing to copy and the button must be hidden. Choosing a
    // row below makes it available.
    EXPECT_FALSE(player.Control("ButtonCloud").m_nFlags.visible);
    // The order matters: "good" is copied first and "bad" must then fail. Comparing the cloud save
    // with "good" afterwards shows that the failed copy hasn't replaced the earlier one.
    for (const char* name : {"good", "bad"}) {
        Select(game, player, name);
        PressButton(player, "ButtonCloud");
        player.Press("ButtonOk");
    }
    EXPECT_TRUE(TakeMessage(game, CloudFailed));
    InspectScreen(game, "save_with_cloud");
    EXPECT_TRUE(fs::exists(cloud.Path() / "cloud.zip"));
    EXPECT_EQ(ReadWholeFile(ArchiveOf(game, "cloud save")), ReadWholeFile(ArchiveOf(game, "good")));

    // Deleting the local cloud save must remove the copy in the cloud folder as well.
    Select(game, player, "cloud save");
    PressButton(player, "ButtonDelete");
    player.Press("ButtonOk");
    EXPECT_FALSE(fs::exists(cloud.Path() / "cloud.zip"));
}

TEST(Death, LeadsToTheLatestSaveTheLoadScreenAndTheMenu) {
    GameBench game;
    game.NewGame("testcell");
    ASSERT_EQ(game.Save("only"), SaveResult::Ok);
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        // Each device goes through three deaths, one for each button of the death screen. Every
        // round ends in a running game, which the next death needs, and all of them load the same
        // save.
        Die(game);
        player.Press("ButtonReload");
        ASSERT_TRUE(Plays(game));
        ASSERT_FALSE(Player()->IsDeadOrDying());

        Die(game);
        player.Press("ButtonLoad");
        // Leaving the page for loading must lead back to the death screen, since there is no
        // living hero to return to.
        PressButton(player, "ButtonBack"); // which needn't wait until the screen has faded in
        ASSERT_TRUE(Gui().GetPanel(Panel::PlayerDeath));
        player.Press("ButtonLoad");
        player.WaitForFade();
        PressButton(player, "ButtonLoad");
        ASSERT_TRUE(Plays(game));

        Die(game);
        player.Press("ButtonQuit");
        game.Run(0.3f);
        // Quitting must have ended the campaign before the main menu is used. The save is then
        // loaded from there, after one visit that is broken off with the back button.
        ASSERT_FALSE(Campaign());
        player.Press(player.Row("ListBoxButtons", "Load"));
        PressButton(player, "ButtonBack");
        game.Run(0.3f);
        player.Press(player.Row("ListBoxButtons", "Load"));
        PressButton(player, "ButtonLoad");
        ASSERT_TRUE(Plays(game));
        EXPECT_FALSE(Gui().GetPanel(Panel::HelpBar));
    }
}

TEST(Death, LeadsBackIntoTheGameThatWasLoadedNotIntoANewerOne) {
    GameBench game;
    // The yard is saved second and is therefore the newer save. The older one is loaded on
    // purpose, so a reload that simply took the latest would end up in the wrong area.
    for (const char* area : {"testcell", "testyard"}) {
        game.NewGame(area);
        ASSERT_EQ(game.Save(area), SaveResult::Ok);
    }
    RequestLoadGame("testcell");
    ASSERT_TRUE(Plays(game));
    Die(game);
    ScreenDriver(game, Device::Keys).Press("ButtonReload");
    ASSERT_TRUE(Plays(game));
    EXPECT_EQ(ActiveArea()->GetTag(), "testcell");
}

TEST(SaveScreens, ShowTheSavesWithTheirPictures) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    // No game has been started and nothing saved, so the list is empty and the focus has to be on
    // the button that leads back.
    player.Press(player.Row("ListBoxButtons", "Load"));
    game.Run(1.2f);
    InspectScreen(game, "load_empty");
    EXPECT_TRUE(player.Control("ButtonBack").m_nFlags.active);
    player.Give(Push::Back);

    game.NewGame("testyard");
    Die(game);
    game.Run(2);
    InspectScreen(game, "death");
    // This hero has no save to return to. Once the message is closed, the death screen must still
    // be there.
    player.Press("ButtonReload");
    player.Press("ButtonOk");
    EXPECT_TRUE(Gui().GetPanel(Panel::PlayerDeath));

    game.NewGame("testyard");
    game.Look(); // Creatures get their light when a frame is drawn.
    ASSERT_EQ(game.Save("Game 1 - 0 h 5 min, level 1"), SaveResult::Ok);
    Age(game, "Game 1 - 0 h 5 min, level 1", 1);
    // The second save is made in another area so that its picture differs from the first, which
    // the comparison of previews below depends on.
    game.ChangeArea("quay", "start");
    game.Run(0.5f);
    game.Look();
    ASSERT_EQ(game.Save("Game 128 - 11 h 48 min, level 12"), SaveResult::Ok);
    // Ten copies, numbered 2 to 11 and as many hours old, make twelve saves with the two real
    // ones. Sorted by age, "Game 128" comes first and "Game 1" second, so the two different
    // pictures are neighbours.
    for (int number = 2; number < 12; ++number) {
        const std::string name =
            number == 3 ? "Msav 3 Corin"
                        : "Autosave " + std::to_string(number) + " - The Hundred Steps, 1 h 48 min";
        fs::copy(ArchiveOf(game, "Game 1 - 0 h 5 min, level 1").parent_path(), game.Home() / "saves" / name);
        Age(game, name, number);
    }
    OpenPage(player, Panel::Save);
    InspectScreen(game, "save");
    Gui().Find<CPanelInGameLoop>()->SetActivePage(Panel::Load);
    game.Run(1);
    InspectScreen(game, "load");

    const CGuiExtent frame = player.Control("LabelPicture").m_Extent;
    // Reads one pixel, in the middle of the picture's width and a quarter down its height. Layouts
    // count in 640 by 480, so the place is scaled to the bench's size: an x of 320 becomes half of
    // Width.
    const auto lookAtPreview = [&] {
        return game.Look().At((frame.left + frame.width / 2) * GameBench::Width / 640,
                              (frame.top + frame.height / 4) * GameBench::Height / 480);
    };
    const auto first = lookAtPreview();
    player.Give(Push::Down);
    EXPECT_NE(lookAtPreview(), first);
    player.Give(Push::Up);
    EXPECT_EQ(lookAtPreview(), first);

    // The wheel also presses the triggers, which change the page.
    ScreenDriver(game, Device::Mouse).Focus(player.Row("ListboxGames", 1));
    // One notch down must move the top of the list from row 0 to row 1. The page is checked as
    // well, since the triggers could have turned it.
    SDL_Event wheel = WheelEvent(0, -1);
    SDL_PushEvent(&wheel);
    game.Step(2);
    ASSERT_TRUE(Gui().GetPanel(Panel::Load));
    EXPECT_EQ(player.Control("ListboxGames").AsListBox()->m_nTop, 1);
}

TEST(MasterSaveScreens, ShowTheHeroAndBeginANewGameWithHim) {
    GameBench game;
    game.NewGame("testcell");
    // Unusual values, so that the hero can be recognised on the screen and in the new game. The
    // front end is entered only after he has been saved.
    Player()->m_nBody = 17;
    Player()->SetHealthBase(270);
    ASSERT_EQ(Campaign()->SaveMorvMaster(), SaveResult::Ok);
    const uint32_t money = Player()->GetMoney();
    App().SetRebootInfo(std::make_unique<CRebootInfo>(RebootKind::FrontEnd));
    game.Step(3);

    ScreenDriver keys(game, Device::Keys);
    keys.Press(keys.Row("ListBoxButtons", "New game"));
    ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::CharacterSelect); }));
    game.Run(1.2f);
    // Each device opens the screen and cancels, so the next one starts from the character
    // selection again.
    for (const Device device : AllDevices) {
        ScreenDriver player(game, device);
        player.Press("ButtonMaster");
        EXPECT_EQ(player.TextOf("lBodyStat"), "17");
        EXPECT_EQ(player.TextOf("lSilver"), "Silver: " + std::to_string(money));
        player.Press("bCancel");
        ASSERT_FALSE(Gui().GetPanel(Panel::Master));
    }
    keys.Press("ButtonMaster");
    WaitForModel(game);
    InspectScreen(game, "master");
    keys.Press("bAccept");
    // The right button declines the question. The same click must not reach the screen underneath,
    // or that would close too.
    game.Click(GameBench::Width / 2, GameBench::Height / 2, SDL_BUTTON_RIGHT);
    ASSERT_FALSE(Gui().GetPanel(Panel::Confirmation));
    ASSERT_TRUE(Gui().GetPanel(Panel::Master)) << "The click that declined has closed the screen too.";
    keys.Press("bAccept");
    keys.Press("ButtonOk");
    ASSERT_TRUE(game.RunUntil([] { return Player(); }));
    EXPECT_EQ(Player()->m_nBody, 17);
    EXPECT_TRUE(App().m_bMasterGame);
}

TEST(DebugScreens, TurnTheirPagesAndLogTheChosenCommand) {
    GameBench game;
    game.NewGame("testcell");
    const fs::path folder = "override"; // among the game's data, which is the current folder
    fs::create_directory(folder);
    // The middle section has no file and must be passed over. The first one names a file that
    // isn't written here, so its page has a title but no commands. The line ends differ between
    // the two files, so both kinds have to be read.
    std::ofstream(folder / "debugpanel.ini")
        << "[More cheats]\r\nfile=more\r\n[No page]\r\n[Cheats]\r\nfile=cheats\r\n";
    std::ofstream(folder / "cheats.ini") << "[Heal]\ncommand=Heal\n[God t/f]\ncommand=God";
    const auto open = [&] {
        Gui().m_pDebugPanel = Gui().Add<CPanelDebug>(PanelFlag::None);
        App().SetGamePaused(true);
        game.Step(2);
    };
    open();
    ScreenDriver player(game, Device::Pad);
    EXPECT_EQ(player.TextOf("lTitle"), "More cheats");
    // Going back from the first page wraps round to the last, "Cheats". Only two pages name a
    // file, so turning in either direction would end there.
    player.Give(Push::PreviousTab);
    EXPECT_EQ(Rows("lsChoices"), (Names{"Heal", "God t/f"}));
    InspectScreen(game, "debug");
    player.Press(player.Row("lsChoices", "God"));
    // The command goes into the log with a 1 behind it, which the entry marked "t/f" adds to the
    // plain "God" of the file.
    EXPECT_NE(ReadWholeFile("logs/d3d.log").find("Debug command: God 1\n"), std::string::npos);
    EXPECT_TRUE(Plays(game));

    // Choosing a command has closed the panel and let the game run on, so it is opened afresh for
    // touch. There the title turns the page and the legend closes the panel.
    open();
    ScreenDriver fingers(game, Device::Touch);
    fingers.Press("lTitle");
    EXPECT_EQ(Rows("lsChoices"), (Names{"Heal", "God t/f"}));
    fingers.Press("lLegend");
    EXPECT_TRUE(Plays(game));
}

} // namespace
