// The application from the inside: its reboots, its pauses, and who gets the input.

#include "core/base/CExoBase.h"
#include "core/formats/CTlkTable.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/ArtistOverride.h"
#include "game/app/CAppBase.h"
#include "game/app/CGamePause.h"
#include "game/app/CVorTlkTable.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CFocus.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/world/CArea.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

// Gives the straight distance between the places before and after, not the length of the path. The
// callback has to run the frames itself.
float Walked(const std::function<void()>& steer) {
    const Vector before = Player()->GetPosition();
    steer();
    return magnitude(Player()->GetPosition() - before);
}

// Gives the text with its tokens replaced. The table rewrites the string in place, so it works on
// a copy.
std::string Parsed(const char* text) {
    CExoString parsed = text;
    g_pExoBase->m_pTalkTable->ParseStrInternal(parsed);
    return parsed.CStr();
}

} // namespace

TEST(Application, GoesFromTheFrontEndToTheShippedStartAndBackAndEnds) {
    GameBench game;
    EXPECT_EQ(Campaign(), nullptr);

    // Without an area the bench begins where the shipped game does, on the quay.
    game.NewGame();
    ASSERT_EQ(ActiveArea()->GetTag(), "quay");
    EXPECT_LT(magnitude(Player()->GetPosition() - game.Object("start").GetPosition()), 0.1f);
    EXPECT_TRUE(Gui().m_bInGame);
    EXPECT_FALSE(Campaign()->m_bLoadedFromAreaTransition);
    EXPECT_GT(Walked([&] { game.HoldKey(SDL_SCANCODE_W, 1.5f); }), 3);
    game.Photograph("game_start");

    // The request by itself changes nothing yet: the frames that follow carry it out. The same
    // holds for the reboot info below.
    RequestMainMenu();
    game.Step(2);
    EXPECT_EQ(Campaign(), nullptr);
    EXPECT_FALSE(Gui().m_bInGame);
    EXPECT_EQ(Gui().GetPanel(Panel::LoadingScreen), nullptr);
    EXPECT_FALSE(game.HasEnded());

    App().SetRebootInfo(std::make_unique<CRebootInfo>(RebootKind::Quit));
    game.Step();
    EXPECT_TRUE(game.HasEnded());
}

TEST(Application, StartsWhereAnArtistIsAtWork) {
    GameBench game;
    // The stream is a temporary, so the file is closed and complete by the end of this statement,
    // before it gets read.
    std::ofstream(game.Home() / "artoverride.ini") << "[Override]\nArea=testcell\nPosition=9 6\n";
    const std::unique_ptr<CRebootInfoNewGame> start = ReadArtistOverride();
    ASSERT_TRUE(start);
    // The start point is named as well, but the position from the file goes before it.
    game.NewGame(start->m_sArea.CStr(), "start", *start);
    EXPECT_LT(magnitude(Player()->GetPosition() - Vector{9, 6, 0}), 0.1f);

    // The override holds for the first arrival alone. An area change leads to its own start point,
    // not to (9, 6).
    game.ChangeArea("testyard", "start");
    EXPECT_LT(magnitude(Player()->GetPosition() - game.Object("start").GetPosition()), 0.1f);

    // This start fails for want of its area. Its position must not linger and move the hero of the
    // next new game.
    std::ofstream(game.Home() / "artoverride.ini") << "[Override]\nArea=nowhere\nPosition=9 6\n";
    App().SetRebootInfo(ReadArtistOverride());
    game.Step();
    ASSERT_EQ(Player(), nullptr);
    game.NewGame("testyard", "start");
    EXPECT_LT(magnitude(Player()->GetPosition() - game.Object("start").GetPosition()), 0.1f);
}

TEST(Application, GivesANewGameTheChosenHero) {
    constexpr int Ysolt = 11, LampPole = 1, Cinder = 2;
    CRebootInfoNewGame hero;
    hero.m_nAppearance = Ysolt;
    hero.m_nGender = Gender::Female;
    hero.m_sPlayerName = "Maren";
    // The numbers differ within each group, so that two values that got exchanged on the way would
    // show.
    hero.m_nBody = 4, hero.m_nMind = 3, hero.m_nSpirit = 2;
    hero.m_nHealth = 140, hero.m_nFocus = 130, hero.m_nChi = 110;
    hero.m_nFirstStyle = LampPole, hero.m_nSecondStyle = Cinder;
    GameBench game;
    game.NewGame("testcell", "", hero);

    // All of it has to outlast an area change.
    game.ChangeArea("testyard", "start");
    const CPlayerCreature& player = *Player();
    EXPECT_EQ(player.GetAppearanceType(), Ysolt);
    EXPECT_EQ(player.GetGender(), Gender::Female);
    EXPECT_EQ(Parsed("<PlayerName>"), "Maren");
    EXPECT_EQ((std::array{player.m_nBody, player.m_nMind, player.m_nSpirit}), (std::array{4u, 3u, 2u}));
    EXPECT_EQ((std::array{player.GetHealthBase(), player.GetChiBase()}), (std::array{140u, 110u}));
    // The current values have to match too: the hero arrives with full health, focus and chi, not
    // just with the right limits.
    EXPECT_EQ((std::array{player.m_fHealth, player.m_cFocus->m_fStatCur, player.m_fChi}),
              (std::array{140.f, 130.f, 110.f}));
    EXPECT_EQ(player.GetNumValidStyles(), 2);
    EXPECT_EQ(player.GetCurrentStyle(), LampPole);
}

TEST(Application, ARebootThatFailsEndsInTheFrontEndWithAMessage) {
    GameBench game;
    game.NewGame("testcell");
    auto request = std::make_unique<CRebootInfoNewGame>();
    request->m_sArea = "nowhere";
    // The new request replaces a running game. When it fails, that game is not taken up again: the
    // campaign is gone and a message box stands in the front end.
    App().SetRebootInfo(std::move(request));
    game.Step(2);

    EXPECT_EQ(Campaign(), nullptr);
    const auto* box = Gui().Find<CPanelConfirmation>();
    ASSERT_NE(box, nullptr);
    EXPECT_EQ(box->m_LabelConfirmation.m_Text.m_Params.m_sText, FetchText(AppText::NewGameFailed));
}

TEST(Application, ANameCanSpeakOfOthersButNotOfItself) {
    // Text 1900 names both the object and the player, and below the hero is made to be both, with
    // this text as the name.
    GameBench game({{"odd.texts", "odd 1900 \"<ObjectName>, friend of <PlayerName>\"\n"}});
    game.NewGame("testcell");
    App().m_pTalkTable->m_oidTokenObject = Player()->GetId();
    Player()->m_sFullName = CExoLocString(1900);
    // The name unfolds once to "<ObjectName>, friend of <PlayerName>". Both tokens now ask for the
    // name that is just being unfolded, and each gives an empty text. Otherwise the replacement
    // would never end.
    EXPECT_EQ(Parsed("Welcome, <PlayerName>"), "Welcome, , friend of ");
}

TEST(Application, PlaysByKeysPadAndTouchInTurnAndNamesTheirControls) {
    GameBench game;
    game.NewGame("testyard");
    EXPECT_GT(Walked([&] { game.HoldKey(SDL_SCANCODE_W, 0.5f); }), 1);
    // The token follows the device used last: "F" after a key, "Y" after the stick and the words
    // for the button after a finger.
    EXPECT_EQ(Parsed("<KeyFocus>"), "F");
    const float heading = Yaw(MainCamera()->GetLookDir());
    for (int frame = 0; frame < 5; ++frame, game.Step())
        game.TurnMouse(20, 0);
    // The remainder brings the difference into the range from -180 to 180, so a turn from 359 to 2
    // degrees counts as 3 and not as 357.
    EXPECT_GT(std::abs(std::remainder(Yaw(MainCamera()->GetLookDir()) - heading, 360.f)), 3);

    EXPECT_GT(Walked([&] {
                  game.PadAxis(SDL_CONTROLLER_AXIS_LEFTY, -1);
                  game.Run(0.5f);
                  // An axis keeps its value until it is told another, so the stick has to be
                  // centred again.
                  game.PadAxis(SDL_CONTROLLER_AXIS_LEFTY, 0);
              }),
              1);
    EXPECT_EQ(Parsed("<KeyFocus>"), "Y");
    // The hero comes to rest first, or the way left over from the stick would count for the
    // finger.
    game.Run(0.5f);

    EXPECT_GT(Walked([&] {
                  // The finger goes down and then moves up the window, which pushes the stick
                  // forward. The frame in between lets the game see where the touch began.
                  game.FingerDown(0.2f, 0.7f);
                  game.Step();
                  game.FingerMove(0.2f, 0.5f);
                  game.Run(0.5f);
                  game.FingerUp(0.2f, 0.5f);
              }),
              1);
    EXPECT_EQ(Parsed("<KeyFocus>"), "the Focus button");

    // A controller that goes while it is in use stops the game.
    game.PressPadButton(SDL_CONTROLLER_BUTTON_DPAD_DOWN);
    game.UnplugPad();
    game.Step(2);
    EXPECT_NE(Gui().GetPanel(Panel::InputPanic), nullptr);
    EXPECT_TRUE(App().m_bGamePaused);
}

TEST(Application, StandsStillUntilEveryReasonToPauseIsGone) {
    GameBench game;
    game.NewGame("testcell");
    // Runs one frame and tells whether the world's clock has moved on in it.
    const auto runs = [&] {
        const uint64_t before = WorldTimer().GetSnapshotTime();
        game.Step();
        return WorldTimer().GetSnapshotTime() != before;
    };
    // A CGamePause is a reason to pause for as long as it lives, and the optionals let each end at
    // a moment of its own. With the first gone and the plain pause lifted, the second still holds
    // the game.
    std::optional<CGamePause> first(std::in_place), second(std::in_place);
    first.reset();
    App().SetGamePaused(false);
    EXPECT_FALSE(runs());
    // A screen that keeps the pause that it found must not make it last.
    App().SetGamePaused(true);
    second.reset();
    EXPECT_TRUE(runs());

    App().SetGamePaused(true);
    // The other way round, a reason that comes and goes must not lift a pause that was set before
    // it.
    first.emplace();
    first.reset();
    EXPECT_FALSE(runs());
    // A new area starts with the clock running, whatever pause was set in the old one.
    game.ChangeArea("testyard", "start");
    EXPECT_TRUE(runs());
}

TEST(Application, APauseHoldsTheSeaAndThePeople) {
    GameBench game;
    game.NewGame();
    game.Run(2);
    // Compares two pictures half a second apart and looks for a single pixel in the middle third
    // whose green has changed by more than a small flicker would.
    const auto moves = [&] {
        constexpr int Plainly = 24;
        const Picture before = game.Look();
        game.Run(0.5f);
        const Picture after = game.Look();
        // The bars and the words lie at the edges.
        for (int y = after.height / 3; y < after.height * 2 / 3; ++y)
            for (int x = 0; x < after.width; ++x)
                if (std::abs(before.At(x, y).g - after.At(x, y).g) > Plainly)
                    return true;
        return false;
    };
    EXPECT_TRUE(moves());
    App().SetGamePaused(true);
    // One frame passes, so that the first picture already shows the paused state.
    game.Step();
    EXPECT_FALSE(moves());
    App().SetGamePaused(false);
    EXPECT_TRUE(moves());
}

TEST(Application, FocusModeSlowsOthersByTheFactorThatItLaterUndoes) {
    GameBench game;
    game.NewGame("testyard");
    CCreature& other = game.Creature("talker");
    Player()->m_cFocus->m_fFocusTimeFactor = 0.25f;
    App().ActivateFocusMode(Player()->GetId());
    EXPECT_FLOAT_EQ(other.m_fTimeFactor, 0.25f);
    EXPECT_FLOAT_EQ(Player()->m_fTimeFactor, 1);
    game.Step();
    EXPECT_NEAR(CombatTimer().GetElapsedSeconds(), WorldTimer().GetElapsedSeconds() / 4, 1e-4);

    // The factor changes while the mode is on. The end has to undo the 0.25 that was applied:
    // undone by the new 0.5, the other's factor would come out as 0.5 instead of 1.
    Player()->m_cFocus->m_fFocusTimeFactor = 0.5f;
    App().DeactivateFocusMode();
    // A second call must do nothing, or the factor would be undone twice and rise to 4.
    App().DeactivateFocusMode();
    EXPECT_FLOAT_EQ(other.m_fTimeFactor, 1);
    EXPECT_FALSE(App().IsInFocusMode());
}
