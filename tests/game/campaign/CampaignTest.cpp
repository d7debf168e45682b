// The running game over area changes, saves and cut-scenes.

#include "game/campaign/RunningGame.h"

#include "core/formats/CResGFF.h"
#include "engine/backend/ZyphraWindow.h"
#include "game/ai/CAIMaster.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/cameras/CameraType.h"
#include "game/campaign/advice/CHintSystem.h"
#include "game/campaign/advice/CTutorial.h"
#include "game/campaign/saves/SaveList.h"
#include "game/combat/CFocus.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/ScreenDriver.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/things/CGroundPile.h"
#include "gui/Hooks.h"
#include "kit/Files.h"
#include "kit/formats/SaveArchive.h"
#include "platform/Hooks.h"
#include "platform/app/Application.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/Window.h"
#include "sound/CExoSound.h"

#include <SDL_events.h>

#include <set>

namespace {

// The test of the master save subtracts AmberDrop from these and so gets 0, 1 and 3 for the
// amulet.
constexpr int AmberDrop = 10, SeaGlass = 11, Ember = 13;
constexpr uint16_t SomeVariable = 7;

// Opens the chest, kills the talker, drops an item and sets a variable.
void LeaveTraces(GameBench& game) {
    game.Object("chest").AsCArtPlaceable()->Interact(Player()->GetId());
    // The reward takes some frames to come up. A failed ASSERT in here leaves this helper but not
    // the test that called it.
    ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::Reward); }));
    LookAtScreen(game);
    game.PressKey(SDL_SCANCODE_RETURN);
    game.Creature("talker").SetHealth(0, true);
    CGroundPile& pile = ActiveArea()->AddGroundPile();
    // The test of the area change finds this pile again by its x of 17.
    pile.Init(AmberDrop, 1, {17, 3, 0}, {0, 1, 0});
    pile.Activate();
    Campaign()->m_varTable.SetInt(game.Object("gate").GetId(), SomeVariable, 42);
    // SetHealth alone doesn't finish the death. Waiting for it keeps a half-done one out of
    // whatever is saved next.
    ASSERT_TRUE(game.RunUntil([&] { return game.Creature("talker").GetDead(); }));
}

// A set, so that the tests can compare names without depending on the order of the list.
std::set<std::string> SaveNames() {
    std::set<std::string> names;
    for (const SavedGame& save : ListSaves())
        names.insert(save.name.CStr());
    return names;
}

} // namespace

TEST(Campaign, FindsAnAreaAsItWasLeft) {
    GameBench game;
    game.NewGame("testyard");
    // Ids are kept instead of pointers, as the objects go away with their area: in the other area
    // the chest can't be found. Back here the same ids must lead to the same things.
    const CObjectId chest = game.Object("chest").GetId(), gate = game.Object("gate").GetId();
    const CObjectId talker = game.Object("talker").GetId();
    LeaveTraces(game);
    // Read after LeaveTraces, so that whatever the chest gave is already included.
    const uint32_t silver = Player()->GetMoney();

    // The spelling differs on purpose from the tag checked below: capitals in an area's name make
    // no difference.
    game.ChangeArea("TestCell", "start");
    ASSERT_EQ(ActiveArea()->GetTag(), "testcell");
    EXPECT_EQ(FindObject(chest), nullptr);
    game.Step(3);
    game.ChangeArea("testyard", "behind_wall");

    EXPECT_LT(magnitude(Player()->GetPosition() - Vector{16, 12, 0}), 0.1f);
    EXPECT_TRUE(Campaign()->m_bLoadedFromAreaTransition);
    EXPECT_EQ(Player()->m_sAreaFromTag, "testcell");
    EXPECT_EQ(Player()->GetMoney(), silver);
    game.Step(3);
    ASSERT_EQ(game.Object("chest").GetId(), chest);
    EXPECT_TRUE(game.Object("chest").AsCArtPlaceable()->IsOpen());
    // A dead talker may have been removed meanwhile or still lie there. Either is right, as long
    // as he is not alive again.
    EXPECT_TRUE(!FindCreature(talker) || FindCreature(talker)->GetDead());
    EXPECT_EQ(Campaign()->m_varTable.GetInt(game.Object("gate").GetId(), SomeVariable), 42);
    EXPECT_EQ(game.Object("gate").GetId(), gate);
    // Exactly one: a pile lost on the way gives 0, and one that is both restored and created anew
    // gives 2.
    EXPECT_EQ(std::ranges::count_if(ActiveArea()->GetGroundPiles(),
                                    [](const auto& pile) { return pile->m_vPosition.x == 17; }),
              1);
}

TEST(Campaign, StaysWhereItIsWhenTheWayLeadsNowhere) {
    GameBench game;
    game.NewGame("testcell");
    // An area that doesn't exist, the name of the campaign's own file in the working folder, a
    // path that leads out of the folder, and no name at all. Each has to bring the message and
    // leave the player where he is.
    for (const char* area : {"nowhere", "save", "..\\..\\x", ""}) {
        game.ChangeArea(area, "start");
        EXPECT_TRUE(TakeMessage(game, AppText::AreaMissing)) << area;
        ASSERT_EQ(ActiveArea()->GetTag(), "testcell");
    }
}

TEST(Campaign, ALoadedGameSavesAsItWasSaved) {
    GameBench game;
    game.NewGame("testcell");
    // Leaving one area for another before the save puts the state of both into the working folder,
    // not just that of the active one.
    game.ChangeArea("testyard", "start");
    game.Step(3);
    LeaveTraces(game);
    game.HoldKey(SDL_SCANCODE_W, 0.5f);
    game.Run(1);
    Campaign()->m_nChapter = 3;
    Campaign()->SetAreaStateByTag("steps", 2);
    Campaign()->AddConversationString(CExoLocString("Somebody"), CExoLocString(AppText::Saving), "voice");
    ASSERT_EQ(game.Save("first"), SaveResult::Ok);
    const std::string first = DumpWorkingFolder(game);

    // Changes the chapter and the area, so that the checks after Load can tell a restored game
    // from one that simply went on.
    Campaign()->m_nChapter = 4;
    game.ChangeArea("testcell", "start");
    ASSERT_TRUE(game.Load("first"));
    EXPECT_EQ(Campaign()->m_nChapter, 3);
    EXPECT_FALSE(Campaign()->m_bLoadedFromAreaTransition);
    // Objects that come to life announce themselves, which the next frame would see to.
    AIMaster().ClearAllEvents();
    ASSERT_EQ(game.Save("second"), SaveResult::Ok);
    // Saving straight after loading must write the same contents. Any state that Load drops or
    // Save invents shows up here as a difference.
    EXPECT_EQ(DumpWorkingFolder(game), first);

    // Loading restarts the animations, without their fades. From then on they too are saved as they were.
    ASSERT_TRUE(game.Load("second"));
    AIMaster().ClearAllEvents();
    ASSERT_EQ(game.Save("third"), SaveResult::Ok);
    // Compared inside EXPECT_TRUE, so that a failure doesn't print two whole archives. The dump in
    // the loop of the next test is treated the same way.
    EXPECT_TRUE(ReadWholeFile(ArchiveOf(game, "third")) == ReadWholeFile(ArchiveOf(game, "second")));
}

TEST(Campaign, RefusesADamagedSaveAndGoesOn) {
    GameBench game;
    game.NewGame("testyard");
    ASSERT_EQ(game.Save("good"), SaveResult::Ok);
    const std::string good = ReadWholeFile(ArchiveOf(game, "good"));
    // The real campaign file, from which archives are built below that are whole but lack
    // something else.
    const std::string campaign = ReadWholeFile(game.Home() / "scratch/inprogress/save.sav");
    std::string flipped = good;
    // One flipped bit in the middle leaves the length as it was, so the contents themselves have
    // to be checked to notice it.
    flipped[good.size() / 2] ^= 1;
    game.ChangeArea("testcell", "start");
    const std::string running = DumpWorkingFolder(game);

    const auto archive = [](const std::map<std::string, std::string>& files) {
        return kit::ToText(kit::WriteSaveArchive(files));
    };
    // The third value is what CopyToInProgress should say. It finds broken archives and names that
    // lead out of the folder. The last two archives are sound in themselves and pass it, so Load
    // has to find out that there is no game in them.
    for (const auto& [name, bytes, check] :
         {std::tuple{"a flipped bit", flipped, SaveResult::Damaged},
          {"cut short", good.substr(0, good.size() - 1), SaveResult::Damaged},
          {"a way out", archive({{"save.sav", campaign}, {"..\\x", "x"}}), SaveResult::Damaged},
          {"no campaign in a whole archive", archive({{"save.sav", "junk"}}), SaveResult::Ok},
          {"the active area is missing", archive({{"save.sav", campaign}}), SaveResult::Ok}}) {
        SCOPED_TRACE(name);
        kit::WriteFile(ArchiveOf(game, "good"), bytes);
        EXPECT_EQ(CCampaign::CopyToInProgress("good\\", false), check);
        EXPECT_FALSE(game.Load("good"));
        EXPECT_TRUE(TakeMessage(game, AppText::LoadFailed));
        ASSERT_EQ(ActiveArea()->GetTag(), "testcell");
        // However far the attempt got, the working folder must hold the running game again, or the
        // next save or change of area would mix the two.
        EXPECT_TRUE(DumpWorkingFolder(game) == running);
    }
    EXPECT_EQ(App().m_eInputClass, InputClass::Exploration);
}

TEST(Campaign, ARefusedSaveLeavesTheMenuItsMusic) {
    GameBench game;
    // No game has been started, so this is the menu's music. The second that runs after the
    // refusal gives a change of music time to show.
    const int music = g_pExoSound->GetMusicVariation();
    ASSERT_NE(music, NoVariation);
    EXPECT_FALSE(game.Load("missing"));
    game.Run(1);
    EXPECT_EQ(g_pExoSound->GetMusicVariation(), music);
}

TEST(Campaign, SavesByItselfOnlyWhenThatIsSafe) {
    GameBench game;
    game.NewGame("testcell");
    Campaign()->StartCutscene({}, false, true);
    // Every kind of request comes at once during a scene, where saving is not possible. The quick
    // save is refused with a message, while the other two wait.
    Campaign()->m_bAutoSaveRequest = g_wqkQuickSave = true;
    Campaign()->m_plotPointRequest = PlotPointRequest{CExoLocString("The gate")};
    Hooks().enteredBackground();
    game.Step();
    EXPECT_TRUE(TakeMessage(game, AppText::CannotSaveNow));
    EXPECT_TRUE(SaveNames().empty());

    Campaign()->EndCutscene(false, true, true);
    game.Step(3);
    // The automatic save and the one of the plot point are made up after the scene. The quick save
    // is not among them: the message has settled that request.
    EXPECT_EQ(SaveNames(), (std::set<std::string>{"Autosave 1 - Test Cell, 0 h 0 min", "PP_The gate"}));

    // The key replaces the quick save. The background and the closed window leave that alone, and replace
    // a save of their own.
    game.PressKey(SDL_SCANCODE_F5);
    const std::string quickSave = ReadWholeFile(ArchiveOf(game, "Quick save"));
    const std::function<void()> ways[] = {Hooks().enteredBackground, [&] {
                                              SDL_Event quit{.type = SDL_QUIT};
                                              SDL_PushEvent(&quit);
                                              game.Step();
                                          }};
    std::string before;
    for (const auto& save : ways) {
        game.Step(2);
        save();
        // The exchange hands over what was read in the round before and keeps the new contents. In
        // the first round that is empty, so the save has to exist. In the second it has to differ,
        // so it was written again.
        EXPECT_NE(std::exchange(before, ReadWholeFile(ArchiveOf(game, "Where you left off"))),
                  ReadWholeFile(ArchiveOf(game, "Where you left off")));
    }
    EXPECT_TRUE(game.HasEnded());
    // The automatic one, the plot point, the quick save and the place left off, which both ways
    // share.
    EXPECT_EQ(SaveNames().size(), 4);
    EXPECT_EQ(ReadWholeFile(ArchiveOf(game, "Quick save")), quickSave);
}

TEST(Campaign, AnAutomaticSaveLeavesTheBoxThatIsUpItsPointer) {
    GameBench game;
    game.NewGame("testcell");
    Options().m_bShowTutorials = true;
    // The box and the request for a save come from the same script, so the save is made while the
    // box is up and needs its pointer.
    game.RunScript("void main() { ShowTutorial(0, text.ok); RequestAutoSave(); }");
    game.Step(2);
    ASSERT_TRUE(Gui().GetPanel(Panel::Confirmation));
    ASSERT_FALSE(SaveNames().empty());
    // It is shown while the count is 0 or more.
    EXPECT_GE(ShowCursor_Win32(true), 1);
}

TEST(Campaign, AsksBeforeAClosedWindowLosesWhatCannotBeSaved) {
    GameBench game;
    game.NewGame("testcell");
    // The open scene is what prevents saving, so that closing the window would lose the game and
    // has to ask first.
    Campaign()->StartCutscene({}, false, true);
    const auto push = [](SDL_WindowEventID kind) {
        SDL_Event event{.window{.type = SDL_WINDOWEVENT,
                                .windowID = SDL_GetWindowID(hWnd->window),
                                .event = static_cast<uint8_t>(kind)}};
        SDL_PushEvent(&event);
    };
    push(SDL_WINDOWEVENT_FOCUS_GAINED);
    const auto closeWindow = [&] {
        SDL_Event quit{.type = SDL_QUIT};
        SDL_PushEvent(&quit);
        game.Step();
    };
    ScreenDriver player(game, Device::Mouse);
    // With a script registered, a click could skip the scene. The clicks that answer the question
    // must not get through to it.
    Campaign()->m_cRegisteredScript = CResRef("ends_the_scene");
    // The left button presses Cancel, and the right one has to dismiss the question as well. Both
    // let the game go on.
    for (const int button : {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT}) {
        closeWindow();
        EXPECT_TRUE(App().m_bGamePaused);
        EXPECT_EQ(player.TextOf("LabelConfirmation"), FetchText(AppText::QuitQuestion).CStr());
        LookAtScreen(game);
        player.Focus(player.Control("ButtonCancel"));
        for (const bool down : {true, false}) {
            game.MouseButton(button, down);
            game.Step(2);
        }
        EXPECT_FALSE(App().m_bGamePaused);
        EXPECT_TRUE(Campaign()->m_cRegisteredScript.IsValid()) << "The answer has skipped the scene.";
        ASSERT_FALSE(game.HasEnded());
    }

    // Who stays finds the game as he left it when he comes back from another window.
    auto& app = Tovan::Tovan_AppIOS::Inst();
    // Stands in for the player's return: it queues the gained focus, which Step has to take in
    // before it comes back. The old repainter is restored afterwards, so that later events don't
    // queue any more of them.
    const auto repainter = app.SetRepainter([&] { push(SDL_WINDOWEVENT_FOCUS_GAINED); });
    push(SDL_WINDOWEVENT_EXPOSED);
    push(SDL_WINDOWEVENT_FOCUS_LOST);
    game.Step();
    EXPECT_TRUE(app.IsFocused()) << "a frame ran without the player";
    app.SetRepainter(repainter);

    // The scene may wait for the answer to an offer.
    App().DoMGEncounter(nullptr, 0, "testyard", "start");
    // The keys are pressed while the offer is up, and then the window is closed. The question goes
    // in front of the offer, and after Cancel the offer has to be back with its button and its
    // picture.
    game.PressKey(SDL_SCANCODE_F5);
    game.PressKey(SDL_SCANCODE_F9);
    closeWindow();
    EXPECT_EQ(player.TextOf("LabelConfirmation"), FetchText(AppText::QuitQuestion).CStr());
    player.Press("ButtonCancel");
    EXPECT_EQ(player.TextOf("ButtonOk"), FetchText(AppText::StartFlight).CStr());
    EXPECT_TRUE(Gui().GetPanel(Panel::Static)) << "the offer's picture";
    Gui().DeletePanel(Panel::Confirmation);
    game.Step();

    closeWindow();
    // The second close follows at once, with no time for the question to be seen, so it doesn't
    // count as an answer.
    closeWindow();
    ASSERT_FALSE(game.HasEnded()) << "Nobody can have read the question.";
    // Time passes without a frame while the player is in another window.
    static uint32_t later;
    // Static, so that the lambda can read it without capturing anything. The clock jumps ahead by
    // 1000 ticks, after which another close counts as insisting.
    later = g_guiHooks.tickCount() + 1000;
    g_guiHooks.tickCount = [] { return later; };
    closeWindow();
    EXPECT_TRUE(game.HasEnded()) << "Who insists isn't asked again.";
    EXPECT_TRUE(SaveNames().empty());
}

TEST(Campaign, AMasterSaveGivesItsHeroToANewGame) {
    constexpr int Lass = 1;
    GameBench game;
    CRebootInfoNewGame hero = GameBench::Hero();
    hero.m_nAppearance = Lass;
    game.NewGame("testcell", "", hero);
    Player()->m_nBody = 17;
    Player()->SetHealthBase(100);
    Campaign()->m_nChapter = 5;
    // What the gems give stays behind with them. The hero has less left than that.
    for (const int gem : {AmberDrop, SeaGlass, Ember}) {
        // The gem goes into the inventory first and is moved to the amulet from there.
        Player()->AcquireItem(gem, 1, true);
        ASSERT_TRUE(Player()->MoveGemFromInventoryToAmulet(0, gem - AmberDrop));
    }
    // 5 is less than the gems add. If they were taken off for the save without care, health would
    // fall below zero and the hero would die.
    Player()->SetHealth(5);
    Player()->SetChi(5);
    Player()->m_cFocus->SetStatCur(5);
    ASSERT_EQ(Campaign()->SaveMorvMaster(), SaveResult::Ok);
    EXPECT_TRUE(App().m_bMasterSave);
    // The gems are worth 3 here: the running hero keeps his 20, while the new game further down
    // starts with 17.
    EXPECT_EQ(Player()->m_nBody, 20);
    EXPECT_EQ(Player()->m_fHealth, 5);
    EXPECT_EQ(Player()->m_fChi, 5);
    EXPECT_EQ(Player()->m_cFocus->m_fStatCur, 5);
    EXPECT_FALSE(Player()->IsDeadOrDying());

    // The load is merely requested here and carried out in the next frame, hence the Step before
    // anything is read.
    RequestLoadGame(ListSaves().at(0).name, true);
    game.Step();
    ASSERT_NE(Player(), nullptr);
    EXPECT_EQ(ActiveArea()->GetTag(), "quay");
    // The hero comes along, but the story starts again: the chapter is 1 and not the 5 set above.
    EXPECT_EQ(Campaign()->m_nChapter, 1);
    game.ChangeArea("testcell", "start");
    EXPECT_EQ(Player()->m_nBody, 17);
    EXPECT_EQ(Player()->GetAppearanceType(), Lass);
    EXPECT_TRUE(App().m_bMasterGame);
    EXPECT_EQ(Options().GetCombatDifficulty(), Difficulty::Master);

    // An ordinary new game has to clear the master state, which would otherwise stay on with its
    // difficulty.
    game.NewGame("testcell");
    EXPECT_FALSE(App().m_bMasterGame);
    EXPECT_EQ(Options().GetCombatDifficulty(), Difficulty::Normal);
}

TEST(Campaign, CutscenesNestAndGiveBackWhatTheyTook) {
    GameBench game;
    game.NewGame("testyard");
    CCampaign& campaign = *Campaign();
    // An end without a scene must not be counted, or the starts that follow would be one short.
    campaign.EndCutscene(true, true, true);
    campaign.StartCutscene(game.Object("talker").GetId(), false, true, 90, 10);
    campaign.StartCutscene(game.Object("talker").GetId(), true, false);
    campaign.CutsceneEnableAllTriggers(false);
    const Vector start = Player()->GetPosition();
    game.HoldKey(SDL_SCANCODE_W, 0.3f);
    // Two scenes are open and this ends one. The player still can't walk, and camera, triggers and
    // health display stay as the scene has them.
    campaign.EndCutscene(true, false, true);
    game.HoldKey(SDL_SCANCODE_W, 0.3f);
    EXPECT_LT(magnitude(Player()->GetPosition() - start), 0.01f);
    EXPECT_EQ(CurrentCameraType(), CameraType::Cutscene);
    EXPECT_FALSE(game.Object("mat").IsActive());
    EXPECT_FALSE(Gui().GetPanel(Panel::CombatHealth)->GetVisible());

    // The script notes whether it runs as the registered one and then registers itself again. That
    // is why the skip panel has to be back after the click.
    game.Add({"skip.script", "void main() { SetIntVarLocal(self, 1, GetRunningRegisteredScript()); "
                             "SetRegisteredScript(\"skip\"); }"});
    campaign.m_cRegisteredScript = "skip";
    game.Click(400, 270);
    EXPECT_EQ(game.RunScript("int main() { return GetIntVarLocal(self, 1); }"), 1);
    game.Run(0.7f);
    EXPECT_EQ(Gui().GetPanel(Panel::CutsceneSkip)->m_fAlpha, 1) << "the next scene can be skipped too";

    campaign.CutsceneEnableAllTriggers(true);
    // Ends the outer scene. The camera goes back to exploration, and the walk below shows that the
    // keys work again.
    campaign.EndCutscene(false, true, false);
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::Exploration; }));
    game.Step(2);
    game.HoldKey(SDL_SCANCODE_W, 0.5f);
    EXPECT_GT(magnitude(Player()->GetPosition() - start), 1);

    // One that a script leaves open doesn't follow the player, and its triggers work when he comes back.
    campaign.StartCutscene({}, false, true);
    // Switched off and not on again, as a script might leave it. Coming back to the area has to
    // show the mat active all the same.
    campaign.CutsceneEnableAllTriggers(false);
    game.ChangeArea("testcell", "start");
    game.ChangeArea("testyard", "start");
    EXPECT_FALSE(Campaign()->IsInCutscene());
    EXPECT_TRUE(game.Object("mat").IsActive());
}

TEST(Campaign, ThePlayerComesBackFromAFollowersShapeAfterASave) {
    GameBench game;
    game.NewGame("testcell");
    const int ownLook = Player()->GetAppearanceType();
    const int ownStyles = Player()->GetNumValidStyles();
    // An odd value, so that his own health can be told apart when he gets his shape back.
    Player()->m_fHealth = 77;
    Player()->SetHenchmanState(0, 0, HenchmanState::InParty);
    ASSERT_TRUE(Player()->ActivateHenchman(0, 0, Player()->GetPosition(), xaxis, false, {}, true, false));
    const CCreature* companion = Player()->GetHenchmanObject(0);
    const uint32_t health = Player()->GetHealthBase();
    Campaign()->PolymorphPlayerToHenchman(0);
    game.Step(2);
    EXPECT_EQ(Player()->GetHenchmanObject(0), companion) << "a script can still send his double away";
    EXPECT_NE(Player()->GetAppearanceType(), ownLook);
    Player()->AddMoney(5, false);
    game.RunScript("void main() { AddItem(GetPlayer(), items.stair_legs); }");
    const uint32_t silver = Player()->GetMoney();
    // Saved and loaded in the follower's shape, so his own looks, styles and health have to come
    // back from the save and not from memory.
    ASSERT_EQ(game.Save("other"), SaveResult::Ok);
    ASSERT_TRUE(game.Load("other"));
    ASSERT_TRUE(Player()->m_bPolymorphed);

    Campaign()->PolymorphPlayerToHenchman(-1);
    EXPECT_EQ(Player()->GetAppearanceType(), ownLook);
    EXPECT_EQ(Player()->GetNumValidStyles(), ownStyles);
    // The item taken in the other shape raises the base by 15. The gain goes on top of his own
    // values, so his health is 77 + 15 = 92 and not the follower's.
    EXPECT_EQ(Player()->GetHealthBase(), health + 15) << "what he has learnt is his";
    EXPECT_EQ(Player()->m_fHealth, 77 + 15);
    EXPECT_EQ(Player()->GetMoney(), silver);
    game.Step(2);
}

TEST(Campaign, TeachesEachLessonOnceAndShowsHintsInTurn) {
    constexpr uint32_t Lesson = AppText::CannotSaveNow;
    GameBench game;
    game.NewGame("testcell");
    CTutorial::ShowTutorial(eTutorial::Screen, Lesson);
    EXPECT_FALSE(TakeMessage(game, Lesson)) << "The option is off.";
    Options().m_bShowTutorials = true;
    CTutorial::ShowTutorial(eTutorial{0x8000000}, Lesson);
    EXPECT_TRUE(App().m_bGamePaused);
    EXPECT_TRUE(TakeMessage(game, Lesson));
    game.ChangeArea("testyard", "start");
    // Another area doesn't bring the lesson back. ShowTutorialForce below shows it regardless of
    // what has been taught.
    CTutorial::ShowTutorial(eTutorial::Screen, Lesson);
    EXPECT_FALSE(TakeMessage(game, Lesson));
    CTutorial::ShowTutorialForce(eTutorial::Screen, Lesson);
    EXPECT_TRUE(TakeMessage(game, Lesson));

    CHint(Lesson).Post(1);
    CHint(AppText::LoadFailed).Post(1);
    // Two hints of 1 s in turn last 2 s, so one is still up at 1.8 s and none at 2.2 s. Shown
    // together, both would be gone at the first check.
    game.Run(1.8f);
    EXPECT_NE(Gui().Find<CPanelHint>(), nullptr);
    game.Run(0.4f);
    EXPECT_EQ(Gui().Find<CPanelHint>(), nullptr);
}
