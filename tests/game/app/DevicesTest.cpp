// The mouse, a controller and fingers in the running game.

#include "engine/backend/ZyphraWindow.h"
#include "engine/scene/CZypCamera.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/Arena.h"
#include "game/conversation/CConversation.h"
#include "game/conversation/ConversationPanels.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/support/ScreenDriver.h"
#include "input/CXbInput.h"
#include "input/touch/TouchControls.h"
#include "platform/win32/window/Window.h"
#include "tests/platform/VirtualController.h"

#include <gtest/gtest.h>

namespace {

// Queues the event that SDL sends when the window gains or loses the focus. It takes effect when a
// later frame reads the queue.
void MoveFocus(bool toGame) {
    const auto what = toGame ? SDL_WINDOWEVENT_FOCUS_GAINED : SDL_WINDOWEVENT_FOCUS_LOST;
    SDL_Event event{.window = {.type = SDL_WINDOWEVENT,
                               .windowID = SDL_GetWindowID(hWnd->window),
                               .event = static_cast<Uint8>(what)}};
    SDL_PushEvent(&event);
}

// The middle of a control of the present scheme, in fractions of the window.
SDL_FPoint PlaceOf(const std::string& control) {
    float left, bottom, right, top;
    // The list ends with a null name. Its extents count upwards from the bottom while fingers
    // count downwards, so y is turned over: a control between 0.1 and 0.3 has its middle at 0.8.
    for (int n = 0; const char* name = GetControlName(n, &left, &bottom, &right, &top); ++n)
        if (name == control)
            return {(left + right) / 2, 1 - (bottom + top) / 2};
    // An unknown name ends the test here, before a tap can land in some other place.
    throw std::runtime_error("There is no touch control " + control);
}

// The finger stays down for a frame, so that the game sees a press and not just its end. Two more
// frames let the control act.
void Tap(GameBench& game, const std::string& control, int finger = 0) {
    const auto [x, y] = PlaceOf(control);
    game.FingerDown(x, y, finger);
    game.Step();
    game.FingerUp(x, y, finger);
    game.Step(2);
}

// Holds the stick forward until the condition comes true.
bool WalkByTouch(GameBench& game, const std::function<bool()>& arrived) {
    const auto [x, y] = PlaceOf("LSTICK_SLIDE");
    game.FingerDown(x, y);
    // Forward is up the window, hence the smaller y. The finger is lifted from where it was moved
    // to, also when the condition has not come true within 5 seconds.
    game.FingerMove(x, y - 0.2f);
    const bool hasArrived = game.RunUntil(arrived, 5);
    game.FingerUp(x, y - 0.2f);
    game.Step(2);
    return hasArrived;
}

} // namespace

TEST(Devices, TheMouseIsCapturedOnlyDuringPlayAndNoKeyOutlastsTheFocus) {
    GameBench game;
    MoveFocus(true);
    const auto isCaptured = [&] {
        game.Step(3);
        return App().m_pInput->IsMouseLookOn();
    };
    EXPECT_FALSE(isCaptured()) << "in the main menu";
    game.NewGame("testyard");
    EXPECT_TRUE(isCaptured());
    // Either key takes the game out of play, and Escape brings it back from both. Each key waits
    // for the fade to end, so that it meets a screen that is ready for it.
    for (const SDL_Scancode pauseOrMenu : {SDL_SCANCODE_ESCAPE, SDL_SCANCODE_P}) {
        SCOPED_TRACE(SDL_GetScancodeName(pauseOrMenu));
        game.PressKey(pauseOrMenu);
        EXPECT_FALSE(isCaptured());
        ScreenDriver(game, Device::Keys).WaitForFade();
        game.Step(2);
        game.PressKey(SDL_SCANCODE_ESCAPE);
        ScreenDriver(game, Device::Keys).WaitForFade();
        EXPECT_TRUE(isCaptured());
    }
    CGameObject_AI& talker = *game.Creature("talker").m_pAI;
    ASSERT_TRUE(talker.StartConversation(Player()->GetId(), "testtalk", 0, true));
    EXPECT_FALSE(isCaptured()) << "in a conversation";
    talker.StopConversation();
    EXPECT_TRUE(isCaptured());

    // The key's release goes to the other window. No frame runs until the focus is back.
    game.Key(SDL_SCANCODE_W, true);
    game.Run(0.5f);
    // Both events wait in the queue together, so the loss must be noticed even though the focus is
    // back by the next frame. It leaves the game paused, with the mouse free.
    MoveFocus(false);
    MoveFocus(true);
    EXPECT_FALSE(isCaptured());
    ASSERT_TRUE(App().m_bGamePaused);
    game.PressKey(SDL_SCANCODE_ESCAPE);
    EXPECT_TRUE(isCaptured());
    game.Run(0.5f);
    // W was never released as far as the bench is concerned. If the game still took it for held,
    // the hero would walk on after the pause. The half second before this line lets any leftover
    // motion die down.
    const Vector place = Player()->GetPosition();
    game.Run(0.5f);
    EXPECT_EQ(Player()->GetPosition(), place);
}

TEST(Devices, TheWheelBringsOutThePointerForPauseAndMenu) {
    GameBench game;
    game.NewGame("testyard");
    // Clicks with the mouse on the place of a touch control, turned from fractions of the window
    // into pixels.
    const auto click = [&](const char* control) {
        const auto [x, y] = PlaceOf(control);
        game.Click(static_cast<int>(x * GameBench::Width), static_cast<int>(y * GameBench::Height));
        game.Step();
    };
    const auto isPointerOut = [&] {
        game.Step();
        return !App().m_pInput->IsMouseLookOn();
    };
    click("BACK");
    EXPECT_FALSE(Gui().GetPanel(Panel::InGameLoop)) << "this click is a blow, not one on a hidden button";

    // The wheel frees the pointer, and from then on the same places answer to clicks. A key for
    // walking captures the mouse again.
    game.TurnWheel(-1);
    EXPECT_TRUE(isPointerOut());
    game.PressKey(SDL_SCANCODE_W);
    EXPECT_FALSE(isPointerOut()) << "who plays on gets the mouse back";

    game.TurnWheel(-1);
    game.Step();
    // The same button pauses and goes on. The pointer and the help bar are there in the pause and
    // gone after it.
    for (const bool paused : {true, false}) {
        click("START");
        EXPECT_EQ(App().m_bGamePaused, paused);
        EXPECT_EQ(isPointerOut(), paused);
        EXPECT_EQ(Gui().GetPanel(Panel::HelpBar) != nullptr, paused);
    }
    game.PressKey(SDL_SCANCODE_ESCAPE);
    EXPECT_NE(ScreenDriver::TextOf("LabelHelp").find("Escape"), std::string::npos) << "it tells how to go on";
    CPanelTextAndImages::ShowFor(5, "Walk with W, and turn with the mouse.");
    game.Step();
    // Screen coordinates grow downwards, so the lesson's bottom may at most touch the top of the
    // help bar.
    EXPECT_LE(Gui().GetPanel(Panel::TextAndImages)->m_Extent.Bottom(), Gui().GetHelpBar()->m_Extent.top)
        << "it covers no lesson";
    click("BACK");
    EXPECT_TRUE(Gui().GetPanel(Panel::InGameLoop));
}

TEST(Devices, AControllerPluggedInDuringAFightStrikesAndRumbles) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 31.5f, 0});
    ASSERT_TRUE(game.BeginFight());
    const float health = foe.m_fHealth;

    // The controller comes into being after the fight has begun, and the frame after it lets the
    // game find it.
    VirtualController pad;
    game.Step();
    pad.Press(SDL_CONTROLLER_BUTTON_A);
    EXPECT_TRUE(game.RunUntil([&] { return foe.m_fHealth < health; }, 2));
    pad.Press(SDL_CONTROLLER_BUTTON_A, false);
    // A second without blows, so that a rumble left over from the strike is not taken for a
    // heartbeat.
    game.Run(1);

    // Waits for a rumble to begin within 0.2 s and then to end within a second. Before the first
    // command the text is empty, and "0 0" means that both motors are off, so either counts as
    // rest. A rumble that never stops is no beat.
    const auto beatsOnce = [&] {
        const auto rests = [&] { return pad.rumble.empty() || pad.rumble == "0 0"; };
        return game.RunUntil(std::not_fn(rests), 0.2f) && game.RunUntil(rests, 1);
    };
    EXPECT_FALSE(beatsOnce());
    Player()->SetHealth(5, true);
    EXPECT_TRUE(beatsOnce()) << "the heartbeat warns of low health";
    // The health stays at 5 throughout, so it is the cut-scene alone that silences the heartbeat.
    Campaign()->StartCutscene({}, false, true);
    EXPECT_FALSE(beatsOnce());
    Campaign()->EndCutscene(false, true, true);
    EXPECT_TRUE(beatsOnce()) << "and does so again after a cut-scene";
}

TEST(Devices, FingersAloneWalkLookTalkAndPause) {
    GameBench game;
    game.NewGame("testyard");
    CCreature& talker = game.Creature("talker");
    talker.SetPositionFar({10, 14, 0}, 1);
    // The talker stands in the hero's way, and walking up is enough to have it selected: no other
    // control is touched before the talk begins.
    ASSERT_TRUE(WalkByTouch(game, [&] { return Player()->GetIsInUseRange(talker.GetId()); }));
    ASSERT_EQ(Player()->GetSelectedObjectId(), talker.GetId());

    const auto conversation = [&] { return talker.m_pAI->GetConversation(); };
    Tap(game, "A");
    ASSERT_TRUE(game.RunUntil(conversation, 3));
    game.Step(2);
    game.Tap(0.5f, 0.4f);
    game.Step();
    ASSERT_TRUE(conversation()->IsOfferingReplies()) << "a tap skips the line";
    game.Run(0.4f);
    // The reply's extent is given in the units of the GUI's own screen. Its middle is divided by
    // that screen's size, since a tap takes fractions of the window.
    const CGuiExtent goodbye = Gui().Find<CPanelConversationReply>()->m_replies.GetReplyExtent(true, 1);
    game.Tap(static_cast<float>(goodbye.left + goodbye.width / 2) / CManagerVorlings::ScreenWidth,
             static_cast<float>(goodbye.top + goodbye.height / 2) / CManagerVorlings::ScreenHeight);
    game.Run(1);
    ASSERT_FALSE(conversation());

    const float heading = Yaw(MainCamera()->GetLookDir());
    game.FingerDown(0.5f, 0.4f);
    // The finger moves by 0.02 of the width in each of five frames, from 0.5 to 0.6, as a drag and
    // not as a jump.
    for (int step = 1; step <= 5; ++step, game.Step())
        game.FingerMove(0.5f + 0.02f * static_cast<float>(step), 0.4f);
    game.FingerUp(0.6f, 0.4f);
    game.Step(2);
    EXPECT_GT(std::abs(std::remainder(Yaw(MainCamera()->GetLookDir()) - heading, 360.f)), 10);

    for (const bool paused : {true, false}) {
        Tap(game, "START");
        EXPECT_EQ(App().m_bGamePaused, paused);
    }
    Tap(game, "SAVE");
    EXPECT_TRUE(Campaign()->GetMostRecentSavegame().GetLength() > 0);
    Tap(game, "BACK");
    EXPECT_TRUE(Gui().GetPanel(Panel::InGameLoop));
}

TEST(Devices, FingersAloneWinAFightAndTheirControlsShowOnlyWhileTheyAreUsed) {
    GameBench game;
    game.NewGame("testyard", "before_arena");
    // Reads the colour in the middle of the strike button's place. It differs from the bare scene
    // while the button is drawn.
    const auto strikeButton = [&] {
        const Picture picture = game.Look();
        const auto [x, y] = PlaceOf("A");
        return picture.At(static_cast<int>(x * GameBench::Width), static_cast<int>(y * GameBench::Height));
    };
    const Color bare = strikeButton();
    // A tap beside the buttons is enough to bring out the controls, and a key press hides them
    // again.
    game.Tap(0.6f, 0.4f);
    EXPECT_NE(strikeButton(), bare);
    game.PressKey(SDL_SCANCODE_Z);
    EXPECT_EQ(strikeButton(), bare);

    // The id is kept and not a pointer, so the foe is looked up anew each time in the loop below.
    const CObjectId foe = game.Object("foe").GetId();
    ASSERT_TRUE(WalkByTouch(game, [] { return Player()->IsInCombatMode(); }));
    game.Run(2);
    game.Photograph("touch_fight");

    const auto [x, y] = PlaceOf("B");
    // Blocking lasts for as long as it is held, so the finger stays down until the status shows.
    game.FingerDown(x, y);
    EXPECT_TRUE(game.RunUntil([] { return Player()->GetStatus(Status::Blocking); }, 1));
    game.FingerUp(x, y);

    // One thumb rests on the stick while the other strikes.
    game.FingerDown(0.1f, 0.8f);
    // Finger 1 strikes while finger 0 keeps its hold on the stick, so neither may end the other's
    // touch. The limit of 200 taps lets the test fail, and not hang, if the foe never falls.
    for (int taps = 0; taps < 200 && !FindCreature(foe)->IsDeadOrDying(); ++taps)
        Tap(game, "A", 1);
    game.FingerUp(0.1f, 0.8f);
    ASSERT_TRUE(FindCreature(foe)->IsDeadOrDying());
    // The fight is over for the player when the controls are those of exploration again, which may
    // take a while after the foe's death.
    EXPECT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Exploration; }, 15));
}
