/*
 * Checks what the HUD shows while a game runs: bars, timer, status icons, spoken lines, fades and
 * message boxes. Each test starts its own game, sets values on the hero or a panel directly, and
 * then lets frames or seconds pass so that the panels can follow. Several tests rest on the
 * difference between game time, which a pause stops, and screen fades, which go on. The last two
 * tests take pictures: their helpers hand the screen to InspectScreen and then delete the listed
 * panels, so that these don't stand in the next picture.
 */
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CFocus.h"
#include "game/hud/CGuiFade.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/CPanelCurrentSelectedHenchman.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/hud/CPanelPlayerStatus.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/overlays/CPanelFloatingText.h"
#include "game/hud/overlays/Prompts.h"
#include "game/hud/overlays/StyleSwitchPanels.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

namespace {

// A panel that doesn't exist counts as not shown.
bool IsShown(Panel type) {
    return Gui().GetPanel(type) && Gui().GetPanel(type)->GetVisible();
}

CExoLocString Words(const char* text) {
    CExoLocString words;
    words.m_sText = text;
    return words;
}

} // namespace

TEST(Hud, BarsFitTheBasesAndFlashWhatWasLost) {
    GameBench game;
    game.NewGame("testcell");
    CPlayerCreature& hero = *Player();
    // Each bar has its own scale: 2000 health make a width of 300, 500 chi make 85 and 100 focus
    // make 28, that is 0.15, 0.17 and 0.28 for a point.
    hero.SetHealthBase(2000);
    hero.SetChiBase(500);
    hero.m_cFocus->SetStatMax(100);
    hero.SetHealth(2000);
    game.Step(2);

    CPanelCombatHealth& hud = *Gui().Find<CPanelCombatHealth>();
    EXPECT_EQ(hud.m_pbHealth.m_Extent.width, 300);
    EXPECT_EQ(hud.m_pbChi.m_Extent.width, 85);
    EXPECT_EQ(hud.m_pbFocus.m_Extent.width, 28);
    EXPECT_FALSE(hud.m_lHealthFlash.m_nFlags.visible) << "a gain doesn't flash";

    // Copied before the loss, since the filled part shrinks with the health.
    const CGuiExtent full = hud.m_pbHealth.m_Progress.m_Extent;
    hero.SetHealth(1500);
    game.Step(3);
    EXPECT_TRUE(hud.m_lHealthFlash.m_nFlags.visible);
    // The flash covers exactly what was lost: from the new end of the filled part, at 1500 of
    // 2000, to the old one.
    EXPECT_EQ(hud.m_lHealthFlash.m_Extent.left, hud.m_pbHealth.m_Progress.m_Extent.Right());
    EXPECT_EQ(hud.m_lHealthFlash.m_Extent.Right(), full.Right());
    game.Run(1.2f);
    EXPECT_FALSE(hud.m_lHealthFlash.m_nFlags.visible);
}

TEST(Hud, ShowsTheHeroFromItsFirstPicture) {
    GameBench game;
    game.NewGame("testcell");
    // Read from the old panel to have a number to compare with; the check that it is above zero
    // keeps an empty new bar from passing.
    const int health = Gui().Find<CPanelCombatHealth>()->m_pbHealth.m_nCurValue;
    Gui().DeletePanel(Panel::CombatHealth);
    game.Step();
    Gui().CreateAreaHud();
    CPanelCombatHealth& hud = *Gui().Find<CPanelCombatHealth>();
    // Drawn without a step in between, so the new panel must already have the hero's values when
    // it is created.
    hud.Draw(0);
    EXPECT_GT(health, 0);
    EXPECT_EQ(hud.m_pbHealth.m_nCurValue, health);
}

TEST(Hud, TheCrossFollowsChiThatComesWithALongerBar) {
    constexpr int Bell = 4;
    GameBench game;
    game.NewGame("testcell");
    CPlayerCreature& hero = *Player();
    hero.AddStyle(Bell);
    // The mapping has to be there before SetupIcons, which gives the upper arm of the cross its
    // picture.
    hero.m_cStyleMapping.m_nStyles[CPanelCombatStyleSelector1::Up] = Bell;
    CPanelCombatStyleSelector1& cross = *Gui().m_pStyleSelector;
    cross.SetVisible(true);
    cross.SetupIcons();
    const auto isDimmed = [&] {
        // The dimmed icon is told by its picture, which has another name than the bright one.
        return cross.m_lIcons[cross.Up].m_Border.m_Params.m_FillImage == "ic_belld";
    };
    hero.SetChi(0);
    game.Step(2);
    EXPECT_TRUE(isDimmed());
    hero.SetChi(static_cast<float>(hero.GetChiBase()));
    // The chi and the request to resize the bars arrive in the same frame. The cross must notice
    // the gain even then.
    Gui().Find<CPanelCombatHealth>()->m_bResizeBars = true;
    game.Step(2);
    EXPECT_FALSE(isDimmed());
}

TEST(Hud, TheTimerRunsItsScriptOnceAndStandsStillInAPause) {
    GameBench game;
    game.NewGame("testcell");
    // The script adds one to the chapter, so the chapter counts how often it has run.
    game.Add({"time_is_up.script", "void main() { SetChapter(GetChapter() + 1); }"});
    CPanelCombatHealth& hud = *Gui().Find<CPanelCombatHealth>();
    hud.m_fTimerSeconds = 5;
    hud.m_sTimerFinishScript = "time_is_up";
    hud.m_nTimerState = CPanelCombatHealth::TimerState::SwitchedOn;
    game.Run(0.5f);
    // 4.5 seconds are left, and the label rounds down.
    EXPECT_EQ(ScreenDriver::TextOf(hud.m_lTimer), "00:04");

    App().SetGamePaused(true);
    game.Run(2);
    EXPECT_NEAR(hud.m_fTimerSeconds, 4.5, 0.1);
    App().SetGamePaused(false);
    // Leaves about 4.5 - 4.3 = 0.2 seconds, so the script must not have run yet.
    game.Run(4.3f);
    EXPECT_EQ(Campaign()->m_nChapter, 1);
    // Goes well past zero. A script that ran in each frame after the end would push the chapter
    // beyond 2.
    game.Run(1);
    EXPECT_EQ(Campaign()->m_nChapter, 2);
    EXPECT_FALSE(hud.m_lTimer.m_nFlags.visible);
}

TEST(Hud, EachReasonHidesItsShare) {
    GameBench game;
    game.NewGame("testcell");
    const auto shown = [] {
        return std::tuple(IsShown(Panel::CombatHealth), IsShown(Panel::MiniMap),
                          Gui().m_pStyleSelector->GetVisible());
    };
    EXPECT_EQ(shown(), std::tuple(true, true, false));
    // This reason swaps rather than hides: the map goes and the style cross comes, while the
    // health bars stay.
    Gui().ShowAllInGameGUIs(false, HudHiding::CombatGui);
    EXPECT_EQ(shown(), std::tuple(true, false, true));

    Player()->SetTargetLock(false);
    // Combat still holds during this visit to the menu. Coming back must not show the target's
    // name while there is no lock; taking the lock shows it at once.
    Gui().ShowAllInGameGUIs(false, HudHiding::InGameMenu);
    Gui().ShowAllInGameGUIs(true, HudHiding::InGameMenu);
    EXPECT_FALSE(Gui().m_pSelectedObject->GetVisible())
        << "a prompt stands in the place of the target's name";
    Player()->SetTargetLock(true);
    EXPECT_TRUE(Gui().m_pSelectedObject->GetVisible());

    Gui().ShowAllInGameGUIs(false, HudHiding::Cutscene);
    EXPECT_EQ(shown(), std::tuple(false, false, false));
    // The reasons are kept apart: ending combat during the cutscene shows nothing yet, but when
    // the cutscene ends, the map is back and the cross stays away.
    Gui().ShowAllInGameGUIs(true, HudHiding::CombatGui);
    EXPECT_EQ(shown(), std::tuple(false, false, false));
    Gui().ShowAllInGameGUIs(true, HudHiding::Cutscene);
    EXPECT_EQ(shown(), std::tuple(true, true, false));
}

TEST(Hud, StatusIconsShareTheJournalExpireAndMoveUp) {
    GameBench game;
    game.NewGame("testcell");
    CPanelPlayerStatus& icons = *Gui().Find<CPanelPlayerStatus>();
    // An amount of zero gives no icon, and its label must stay hidden as well.
    icons.AddStatus(PlayerStatus::Money, 1, 0);
    EXPECT_FALSE(icons.IsStatusActive(PlayerStatus::Money));
    for (const CGuiControl* amount : icons.m_Controls)
        EXPECT_FALSE(amount->m_nFlags.visible) << "no ground for an amount without a coin";
    // The 1 is the time in seconds and the 25 the amount. The finished task shares the icon of the
    // journal, so it isn't active under its own name.
    icons.AddStatus(PlayerStatus::Money, 1, 25);
    icons.AddStatus(PlayerStatus::JournalUpdated);
    icons.AddStatus(PlayerStatus::TaskCompleted);
    EXPECT_FALSE(icons.IsStatusActive(PlayerStatus::TaskCompleted));

    CGuiExtent journal;
    icons.GetExtentOfStatusIcon(PlayerStatus::JournalUpdated, &journal);
    // The journal stands in second place, below the money. Once the money's second is over, it
    // moves up to 0.
    EXPECT_EQ(journal.top, 37);
    game.Run(1.2f);
    EXPECT_FALSE(icons.IsStatusActive(PlayerStatus::Money));
    ASSERT_TRUE(icons.GetExtentOfStatusIcon(PlayerStatus::JournalUpdated, &journal));
    EXPECT_EQ(journal.top, 0);
}

TEST(Hud, ASpokenLineIsNeverCoveredAndCoversNoLesson) {
    GameBench game;
    game.NewGame("testcell");
    // The short time matters: the loop below runs until this lesson has closed by itself.
    CPanelTextAndImages::ShowFor(0.2f, "Hold Space to block.");
    Gui().Open<CPanelFloatingText>()->SetText(Player()->GetId(), Words("Now the lamp."), {}, 0, false);
    const auto bottomOfLine = [] {
        const CPanelFloatingText& panel = *Gui().Find<CPanelFloatingText>();
        // The label's extent counts from the top of its panel, so both are added.
        return panel.m_Extent.top + panel.m_lText.m_Extent.Bottom();
    };
    int lessonTop = 0;
    while (const CGuiPanel* lesson = Gui().GetPanel(Panel::TextAndImages)) {
        // Remembered before the step, because the step may close the lesson and its panel can't be
        // asked afterwards.
        lessonTop = lesson->m_Extent.top;
        game.Step();
        EXPECT_LE(bottomOfLine(), lessonTop) << "the last frame still shows the lesson";
    }
    // One frame after the lesson has gone, the line may sink into the place that it kept free.
    game.Step();
    EXPECT_GT(bottomOfLine(), lessonTop);

    // The line now has to make room for the help bar instead.
    game.PressKey(SDL_SCANCODE_ESCAPE);
    ASSERT_TRUE(Gui().GetHelpBar()) << "a pause brings it out";
    EXPECT_LE(bottomOfLine(), Gui().GetHelpBar()->m_Extent.top);
}

TEST(Hud, WordsKeepTheirTimeDuringAPause) {
    GameBench game;
    game.NewGame("testcell");
    CPanelTextAndImages::ShowFor(0.3f, "Hold Space to block.");
    auto* line = Gui().Open<CPanelFloatingText>();
    line->SetText(Player()->GetId(), Words("Now the lamp."), {}, 0, false);
    line->m_fSelfDestroyTimer = 0.3f;
    const auto areShown = [] {
        return Gui().GetPanel(Panel::TextAndImages) && Gui().GetPanel(Panel::FloatingText);
    };
    App().SetGamePaused(true);
    // More than three times the 0.3 seconds that both texts have, so either would be gone if its
    // time ran on.
    game.Run(1);
    EXPECT_TRUE(areShown());
    App().SetGamePaused(false);
    game.Run(0.2f);
    EXPECT_TRUE(areShown());
    // Makes 0.5 seconds of game time in all. Each panel is asked for by itself, since areShown is
    // already false when one of them is missing.
    game.Run(0.3f);
    EXPECT_FALSE(Gui().GetPanel(Panel::TextAndImages) || Gui().GetPanel(Panel::FloatingText));
}

TEST(Hud, AHintDoesNotComeBackAfterAScene) {
    GameBench game;
    game.NewGame("testcell");
    // Five seconds are far more than the few frames below, so it is the scene that ends the hint
    // and not its time.
    CPanelTextAndImages::ShowFor(5, "Hold Space to block.");
    Campaign()->StartCutscene({}, false, true);
    game.Step(2);
    Campaign()->EndCutscene(false, true, true);
    game.Step();
    EXPECT_FALSE(Gui().GetPanel(Panel::TextAndImages));
}

TEST(ScreenFade, RunsDuringAPauseAndHoldsTheInputUntilItHasLifted) {
    GameBench game;
    game.NewGame("testcell");
    App().SetGamePaused(true);
    // The first number is the delay and the second the length, so this fade starts at once,
    // although the game is paused.
    Gui().SetFade(FadeOut, 0, 0.5f, {0, 0, 0});
    game.Run(0.2f);
    EXPECT_NEAR(Gui().m_pFade->m_fAlpha, 0.6f, 0.1f);
    game.Run(0.5f);
    EXPECT_TRUE(Gui().IsFadeDone());
    // A finished fade out stays and keeps the screen covered; the input class remains Gui even
    // when the pause is over.
    EXPECT_EQ(game.Look().At(GameBench::Width / 2, GameBench::Height / 2), Color{});
    App().SetGamePaused(false);
    game.Step();
    EXPECT_EQ(App().m_eInputClass, InputClass::Gui);

    // Waits 0.5 seconds and lifts in 0.2: at 0.3 it still covers the screen, and at 0.8 it is gone
    // and the input is back with the game.
    Gui().SetFade(FadeIn, 0.5f, 0.2f, {0, 0, 0});
    game.Run(0.3f);
    EXPECT_EQ(Gui().m_pFade->m_fAlpha, 1);
    game.Run(0.5f);
    EXPECT_FALSE(Gui().m_pFade);
    EXPECT_EQ(App().m_eInputClass, InputClass::Exploration);
}

TEST(MessageBox, IsAnsweredWithEachDevice) {
    GameBench game;
    game.NewGame("testcell");
    game.Add({"declined.script", "void main() { SetChapter(GetChapter() + 1); }"});
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        for (const auto& [button, runsScript] : {std::pair{"ButtonOk", false}, {"ButtonCancel", true}}) {
            // Read again in each round, because every cancel before it has raised the chapter.
            // Adding runsScript expects one more for the cancel button and nothing for the other.
            const int chapter = Campaign()->m_nChapter;
            CPanelConfirmation& box = CPanelConfirmation::Ask("Go on?");
            box.m_ScriptOnCancel = "declined";
            // The box takes the pause, and its answer must give it back whichever button is
            // pressed.
            box.DoAutoPause();
            game.Step(2);
            EXPECT_TRUE(App().m_bGamePaused);
            player.Press(button);
            game.Step();
            EXPECT_FALSE(Gui().GetPanel(Panel::Confirmation));
            EXPECT_FALSE(App().m_bGamePaused);
            EXPECT_EQ(Campaign()->m_nChapter, chapter + runsScript);
        }
    }
    const int chapter = Campaign()->m_nChapter;
    // Escape counts as the cancel button and runs the script too. A box that only tells something
    // is simply closed by it.
    CPanelConfirmation::Ask("Go on?").m_ScriptOnCancel = "declined";
    game.Step(2);
    game.PressKey(SDL_SCANCODE_ESCAPE);
    EXPECT_EQ(Campaign()->m_nChapter, chapter + 1);
    CPanelConfirmation::Tell("Go on.");
    game.Step(2);
    game.PressKey(SDL_SCANCODE_ESCAPE);
    EXPECT_FALSE(Gui().GetPanel(Panel::Confirmation));
    // Without a space there is no place to break the line, and the box must still come out with a
    // width.
    const CGuiExtent wide = CPanelConfirmation::Tell(std::string(200, 'W').c_str()).m_Extent;
    EXPECT_GT(wide.width, 0) << "a word that no line can hold";
}

TEST(HudScreens, ShowWhatTheyName) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    game.NewGame();
    game.Creature("ysolt").SetPosition(Player()->GetPosition() + Vector{1.5f, 4, 0});
    // The 0.3 seconds give new panels time to settle before the picture. The parts of the HUD that
    // aren't listed stay for the following pictures.
    const auto photograph = [&](const char* name, std::initializer_list<Panel> panels) {
        game.Run(0.3f);
        InspectScreen(game, name);
        for (const Panel type : panels)
            Gui().DeletePanel(type);
    };

    CPanelPlayerStatus& icons = *Gui().Find<CPanelPlayerStatus>();
    // The icons last one second, so the picture has to be taken soon after.
    for (const PlayerStatus status :
         {PlayerStatus::JournalUpdated, PlayerStatus::LevelUp, PlayerStatus::Good, PlayerStatus::Money})
        icons.AddStatus(status, 1, 120);
    Gui().m_pSelectedObject->SetCurrentSelectedObject(Player());
    Gui().Open<CGuiAreaTransition>()->SetAreaTransitionText(Words("The Hundred Steps"));
    Gui().Open<CPanelHint>()->SetHintText(122732);
    Gui().Open<CPanelTextAndImages>()->SetText(
        "Walk with W, A, S and D. The light shows the way to the old lamplighter.", true);
    photograph("hud_exploring", {Panel::AreaTransition, Panel::Hint, Panel::TextAndImages});

    Player()->m_nCombatState = 1;
    Player()->ClearPassiveSelection(true);
    // Brings out the style cross in place of the map. It isn't taken back, so the later pictures
    // show the fighting HUD as well.
    Gui().ShowAllInGameGUIs(false, HudHiding::CombatGui);
    Gui().m_pStyleSelector->SetToStyleId(Player()->GetCurrentStyle());
    Gui().Open<CPanelFloatingText>()->SetText(game.Creature("ysolt").GetId(),
                                              Words("You're late, lad. The tide isn't."), {}, 0, true);
    Gui().Open<CPanelTextAndImages>()->SetText("Hold Space to block.", true);
    Gui().NewPanel(Panel::FocusMode);
    photograph("hud_fighting", {Panel::FloatingText, Panel::TextAndImages, Panel::FocusMode});

    CPanelCombatHealth& hud = *Gui().Find<CPanelCombatHealth>();
    // Set directly and hidden again after the picture, because the counter belongs to the health
    // panel, which isn't deleted.
    hud.m_lCounter.m_nFlags.visible = true;
    hud.m_nCounter = 3;
    Gui().Open<CPanelTextAndImages>()->SetText("Three waders are left.", true);
    Gui().Open<CPanelImprovWeapon>()->InitWeapon("ui_i_hint", 5);
    EXPECT_EQ(Gui().m_pStyleSelector->m_fAlpha, 1) << "only the signs of the cross are dimmed, and only once";
    photograph("hud_weapon", {Panel::TextAndImages, Panel::ImprovWeapon});
    hud.m_lCounter.m_nFlags.visible = false;

    // Out of the way for the aiming picture only; it comes back right after.
    Gui().m_pSelectedObject->SetVisible(false);
    for (const Panel type : {Panel::FreeTargetMode, Panel::FocusTime, Panel::RingScrolling})
        Gui().NewPanel(type);
    photograph("hud_aiming", {Panel::FreeTargetMode, Panel::FocusTime, Panel::RingScrolling});
    Gui().m_pSelectedObject->SetVisible(true);
    Gui().NewPanel(Panel::StyleSwitchBig);
    photograph("style_switch", {Panel::StyleSwitchBig});
    Gui().NewPanel(Panel::InputPanic);
    photograph("hud_controller_lost", {Panel::InputPanic});
    CPanelConfirmation::Tell(SaveFailedText);
    photograph("message_box", {Panel::Confirmation});
    Gui().Open<CPanelTutorial>()->SetImage("ui_e3_focus");
    photograph("tutorial_picture", {Panel::Tutorial});
    Gui().NewPanel(Panel::SaveInProgress);
    photograph("save_notice", {Panel::SaveInProgress});
}

TEST(HudScreens, NoticesAndCoversShowWhatTheyName) {
    constexpr int Ysolt = 0;
    constexpr uint32_t ChiIsSpentText = 122732;
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    game.Add({"slides.table", "columns Image:texture Seconds:int Skippable:int\n0 quay load_quay 5 1\n"});
    game.NewGame("testyard");
    game.Creature("talker").SetPosition({18, 2, 0}); // He looks like the follower.
    // Lets no time pass before the picture, unlike the helper of the test above. Whatever has to
    // move or fade in must be brought to its place first, and each listed panel must be visible
    // already.
    const auto photograph = [&](const char* name, std::initializer_list<Panel> panels) {
        for (const Panel type : panels)
            EXPECT_TRUE(IsShown(type)) << name << ": " << static_cast<int>(type);
        InspectScreen(game, name);
        for (const Panel type : panels)
            Gui().DeletePanel(type);
    };

    Player()->SetHenchmanState(Ysolt, 0, HenchmanState::InParty);
    Player()->SetCurrentlySelectedHenchman(Ysolt, 0, {}, Player()->GetId(), true);
    // These frames let the follower's panel appear before it is asked for below.
    game.Step(2);
    Gui().Open<CPanelCutsceneSkip>()->m_lXText.m_Text.m_Params.SetStrRef(AppText::SkipCutscene);
    Gui().NewPanel(Panel::Paused);
    Player()->m_fChi = 0;
    Gui().Open<CPanelHint>()->SetHintText(ChiIsSpentText);
    // These two would still be fading in, so their alpha is set to full straight away. The check
    // stops the test before a missing panel is used.
    for (const Panel fadingIn : {Panel::SelectedHenchman, Panel::Paused}) {
        ASSERT_TRUE(Gui().GetPanel(fadingIn));
        SetAlphaAtOnce(Gui().GetPanel(fadingIn)->m_EventScheduler, 1);
    }
    // No frame runs after the panels are opened, so the floaties are updated by hand.
    CFloatyManager::Update();
    photograph("paused", {Panel::SelectedHenchman, Panel::CutsceneSkip, Panel::Paused, Panel::Hint});

    Gui().Open<CGuiAreaTransition>()->SetAreaTransitionText(Words("The Hundred Steps"));
    CFloatyManager::Update();
    photograph("way_out", {Panel::AreaTransition});

    Gui().Open<CPanelStyleFlash>()->Flash("ic_snuffer", {100, 160, 48, 64});
    photograph("style_flash", {Panel::StyleFlash});
    Gui().NewPanel(Panel::StyleTraining);
    Gui().NewPanel(Panel::StyleTrainingPopup);
    photograph("style_training", {Panel::StyleTraining, Panel::StyleTrainingPopup});

    // In another form the style page is closed, and a notice stands over the menu instead. The
    // flag is taken back after the picture, so that the later ones show the hero as usual.
    Player()->m_bPolymorphed = true;
    Gui().Open<CPanelInGameLoop>()->SetActivePage(Panel::Style);
    game.Run(2);
    photograph("page_closed", {Panel::E3Disabled, Panel::InGameLoop});
    Player()->m_bPolymorphed = false;

    Gui().NewPanel(Panel::LoadingScreen, CPanelLoadingScreen::ForSaving);
    photograph("autosave", {Panel::LoadingScreen});
    Gui().NewPanel(Panel::HideLoad);
    photograph("short_loading", {Panel::HideLoad});
    OpenLoadingScreen(LoadingSteps::Game);
    // Half of the steps, so that the picture shows loading under way.
    AdvanceLoadingScreen(LoadingSteps::Game / 2);
    photograph("loading", {Panel::LoadingScreen});

    game.RunScript(R"(void main() { SplashScreens("slides"); })");
    // The slides are held apart from the panels, so they are checked here and the helper gets an
    // empty list.
    EXPECT_TRUE(Gui().m_pSplashScreens);
    photograph("slide_show", {});
}
