// From SDL's events to the action records, through the whole input layer.

#include "core/base/CIniParser.h"
#include "core/base/SettingsSerializer.h"
#include "core/formats/CTlkTable.h"
#include "input/CControllerRumble.h"
#include "input/CXbInput.h"
#include "input/HelpScreens.h"
#include "input/Hooks.h"
#include "input/touch/TouchControls.h"
#include "input/touch/TouchTracker.h"
#include "kit/formats/TalkTable.h"
#include "support/ResourceLibrary.h"
#include "tests/platform/RunAsGame.h"
#include "tests/platform/VirtualController.h"

#include <sstream>

namespace {

// The time that each Poll passes on, which makes 20 frames a second.
constexpr float FrameSeconds = 0.05f;

// Only queues the event. The input layer sees it when Poll next processes events, so several keys
// can fall into one frame.
void Key(SDL_Scancode key, bool down) {
    SDL_Event event{.type = down ? SDL_KEYDOWN : SDL_KEYUP};
    event.key.keysym.scancode = key;
    SDL_PushEvent(&event);
}

// SDL counts y from the top and the touch layout from the bottom, so 0.2 is sent as 0.8.
void Finger(Uint32 type, int id, float x, float yFromBottom) {
    SDL_Event event{.tfinger = {.type = type, .fingerId = id, .x = x, .y = 1 - yFromBottom}};
    SDL_PushEvent(&event);
}

void WindowEvent(SDL_WindowEventID kind) {
    SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = static_cast<Uint8>(kind)}};
    SDL_PushEvent(&event);
}

// Holds an input layer and steps it frame by frame. Each of Explore, Fight and UseMenu first polls
// and then reads the actions of its own class, so every call costs one frame. To read a second
// action of the same frame, keep the pointer that they return.
struct Player {
    // Events have to be processed before the update, or a key pushed now would count a frame late.
    int Poll() {
        Tovan::Tovan_AppIOS::Inst().ProcessEvents();
        return input.UpdateGamepads(FrameSeconds);
    }
    CActionTrigger* Explore() { return Poll(), input.GetExplorationInput(); }
    CActionTrigger* Fight() { return Poll(), input.GetCombatInput(); }
    CActionTrigger* UseMenu() { return Poll(), input.GetGUIInput(); }

    // Plays frames such as "+W -W | +S": presses and releases, with a bar before each further frame.
    std::string Play(const std::string& frames, const std::function<int()>& read) {
        // The bar added here ends the last frame, so "| +Space" gives two values: one before the
        // press and one with it.
        std::istringstream words(frames + " |");
        std::string values;
        for (std::string word; words >> word;) {
            if (word == "|")
                values += (values.empty() ? "" : " ") + std::to_string(read());
            else
                Key(SDL_GetScancodeFromName(word.c_str() + 1), word[0] == '+');
        }
        return values;
    }

    // Declared before input, which is built from it: members are constructed in the order of their
    // declaration.
    InputSettings settings;
    CXbInput input{settings};
};

TEST(Input, KeysGiveTheStatesOfButtonsDirectionsAndTaps) {
    EXPECT_GAME_PASSES([] {
        Player player;
        // Each of these polls once and reads one number, and Play calls it at every bar.
        const std::function<int()> evade = [&] {
            return player.Explore()[ExplorationAction::Evade].m_nValue;
        };
        const std::function<int()> taps = [&] {
            return player.Explore()[ExplorationAction::MoveY].m_nTapCount;
        };
        const std::function<int()> vertical = [&] { return player.UseMenu()[GuiAction::Vertical].m_nValue; };
        // A button reads 1 when pressed, 3 while held, 2 when released and 0 at rest. A press and
        // release within one frame still give 1 and then 2. For taps, a second W three frames
        // after the first counts, but not one seven frames after it, nor W after S. Down is
        // negative and Up positive, and a direct change between them gives 4 or 5. The cases share
        // one player, so the fifth opens with idle frames to get away from the taps of the fourth.
        const std::tuple<const char*, std::function<int()>, const char*> cases[] = {
            {"| +Space | | -Space |", evade, "0 1 3 2 0"},
            {"+Space -Space | |", evade, "1 2 0"},
            {"+Space -Space | +Space -Space | |", evade, "1 2 1 2"},
            {"+W | -W | | +W | -W", taps, "0 0 0 1 0"},
            {"| | | | | +W | -W | | | | | | +W | -W", taps, "0 0 0 0 0 0 0 0 0 0 0 0 0 0"},
            {"+S | -S | +W | -W", taps, "0 0 0 0"},
            {"| +Down | | -Down +Up | -Up +Down | -Down |", vertical, "0 -1 -3 4 5 -2 0"},
        };
        for (const auto& [frames, read, values] : cases)
            EXPECT_EQ(player.Play(frames, read), values) << frames;

        Key(SDL_SCANCODE_W, true);
        Key(SDL_SCANCODE_D, true);
        // Two keys at once give 0.707 on each axis, so a diagonal is no longer than a single
        // direction, whose length is 1.
        const CActionTrigger* actions = player.Explore();
        EXPECT_NEAR(actions[ExplorationAction::MoveY].m_fValue, 0.707, 0.001);
        EXPECT_NEAR(actions[ExplorationAction::MoveX].m_fValue, 0.707, 0.001);
        EXPECT_EQ(actions[ExplorationAction::CameraY].m_nValue, 0) << "an axis at rest has no bit set";
    });
}

TEST(Input, APressBelongsToTheClassThatSawItBegin) {
    EXPECT_GAME_PASSES([] {
        Player player;
        const auto accept = [&] { return player.UseMenu()[GuiAction::Accept].m_nValue; };
        EXPECT_EQ(
            player.Play("| +Space", [&] { return player.Explore()[ExplorationAction::Evade].m_nValue; }),
            "0 1");
        // Space is still down from exploration. The menu reads 0 for it, and 0 again at its
        // release; only a press made in the menu counts, and the last one is left down on purpose.
        EXPECT_EQ(player.Play("| -Space | +Space | -Space | +Space", accept), "0 0 1 2 1");
        // Combat, unlike the menu, does read a key that is already down: as held, 3, and then as
        // released, 2.
        EXPECT_EQ(player.Play("| -Space", [&] { return player.Fight()[CombatAction::Block].m_nValue; }),
                  "3 2");
        // While the player types, Space belongs to the text and must not accept anything.
        g_inputHooks.isTyping = [] { return true; };
        EXPECT_EQ(player.Play("| +Space", accept), "0 0");
    });
}

TEST(Input, NoKeyStaysDownWhenTheFocusIsLostAndTheGamePausesOnce) {
    EXPECT_GAME_PASSES([] {
        Player player;
        Key(SDL_SCANCODE_W, true);
        EXPECT_EQ(player.Explore()[ExplorationAction::MoveY].m_fValue, 1);
        // The loss of focus is told twice, by the system's call and by SDL's event, and yet the
        // pause must be pressed once and released in the next frame. W has sent no release, so the
        // input layer itself has to let go of it.
        Tovan::Tovan_AppIOS::Inst().InternalFocus(false);
        WindowEvent(SDL_WINDOWEVENT_FOCUS_LOST);
        WindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
        const CActionTrigger* actions = player.Explore();
        EXPECT_EQ(actions[ExplorationAction::MoveY].m_fValue, 0);
        EXPECT_EQ(actions[ExplorationAction::Pause].m_nValue, ACTION_PRESSED);
        EXPECT_EQ(player.Explore()[ExplorationAction::Pause].m_nValue, ACTION_RELEASED);
    });
}

TEST(Input, TheMouseTurnsTheCameraOnlyWhileItIsHeld) {
    EXPECT_GAME_PASSES([] {
        Player player;
        for (const bool held : {false, true}) {
            player.input.SetMouseLook(held);
            SDL_Event event{.motion = {.type = SDL_MOUSEMOTION, .xrel = 100, .yrel = -50}};
            SDL_PushEvent(&event);
            const CActionTrigger* actions = player.Explore();
            // 100 to the right turns by 36 and 50 up by -18, or 0.36 for each unit of motion. When
            // the mouse isn't held, the same motion gives 0.
            EXPECT_FLOAT_EQ(actions[ExplorationAction::CameraX].m_fValue, held ? 36 : 0);
            EXPECT_FLOAT_EQ(actions[ExplorationAction::CameraY].m_fValue, held ? -18 : 0);
        }
    });
}

TEST(Input, AHeldStickTurnsAsFarInASecondAtAnyFrameRate) {
    EXPECT_GAME_PASSES([] {
        Player player;
        VirtualController controller;
        player.Poll();
        controller.Move(SDL_CONTROLLER_AXIS_RIGHTX, 32767);
        for (const int framesPerSecond : {15, 30, 144}) {
            Tovan::Tovan_AppIOS::Inst().ProcessEvents();
            // Passes its own frame time instead of using Poll. The turn per frame shrinks as the
            // rate grows, 30 at 15 frames and 15 at 30, so that each second adds up to 450.
            player.input.UpdateGamepads(1.0f / static_cast<float>(framesPerSecond));
            const float turn = player.input.GetExplorationInput()[ExplorationAction::CameraX].m_fValue;
            EXPECT_NEAR(turn * static_cast<float>(framesPerSecond), 450, 1) << framesPerSecond;
        }
    });
}

TEST(Input, AControllerPluggedInLaterPlaysRumblesAndIsMissedWhenItGoes) {
    EXPECT_GAME_PASSES([] {
        Player player;
        // A frame without any controller comes first, so that both below are plugged in while the
        // input is running.
        player.Fight();
        VirtualController earlier, controller;
        // This one comes and goes without a poll in between, and must not keep the other from
        // being used.
        earlier.Unplug();
        // 3000 of 32767 is about 0.09. So small a movement must neither move the player nor make
        // the controller the device last used.
        controller.Move(SDL_CONTROLLER_AXIS_LEFTX, 3000);
        EXPECT_EQ(player.Fight()[CombatAction::MoveX].m_fValue, 0) << "within the dead zone";
        EXPECT_EQ(InputSettings::GetLastUsedDevice(), 0);
        controller.Move(SDL_CONTROLLER_AXIS_LEFTX, -32767);
        controller.Press(SDL_CONTROLLER_BUTTON_X);
        const CActionTrigger* actions = player.Fight();
        EXPECT_FLOAT_EQ(actions[CombatAction::MoveX].m_fValue, -1);
        EXPECT_EQ(actions[CombatAction::SecondAttack].m_nValue, ACTION_PRESSED);
        EXPECT_EQ(InputSettings::GetLastUsedDevice(), 1);

        CControllerRumble rumble(player.input.GetControllers());
        // With rumble disallowed, a plain call plays nothing, and a pattern number past the end is
        // refused too. With both further arguments set to 1 the pattern plays all the same.
        g_inputHooks.allowsRumble = [] { return false; };
        EXPECT_EQ(rumble.PlayRumblePattern(5), 0);
        EXPECT_EQ(rumble.PlayRumblePattern(CControllerRumble::PatternCount, 1, 1), 0);
        EXPECT_EQ(rumble.PlayRumblePattern(5, 1, 1), 1);
        // Each round is five frames of 0.05 s. The pattern still runs after 0.25 s and has stopped
        // the motors by 0.5 s.
        for (const char* motors : {"65535 0", "0 0"}) {
            for (int frame = 0; frame < 5; ++frame) {
                player.Fight();
                rumble.UpdateRumble(FrameSeconds, FrameSeconds);
            }
            EXPECT_EQ(controller.rumble, motors);
        }

        // X is still held at this moment. Its loss must arrive as a release, or the attack would
        // stay pressed. Poll reports the missing controller with 1, and only once.
        controller.Unplug();
        EXPECT_EQ(player.Poll(), 1);
        EXPECT_EQ(player.input.GetCombatInput()[CombatAction::SecondAttack].m_nValue, ACTION_RELEASED);
        EXPECT_EQ(player.Poll(), 0);
    });
}

TEST(Input, FingersRunStrikeEvadeAndAskForHelp) {
    EXPECT_GAME_PASSES([] {
        Player player;
        // The rectangles are fractions of the screen, with y from the bottom. B lies on top of
        // ATTACK_SLIDE. NONSENSE is no known control, so the texture after it must not replace the
        // "lit" one of B.
        TouchTracker::Instance() = TouchTracker(ParseTouchLayout(R"(
            scheme combat normal
            control LSTICK_SLIDE 0 0 0.5 1
            control ATTACK_SLIDE 0.5 0 1 1   # under the buttons
            control B 0.9 0 1 0.2
            texture 1 lit
            control NONSENSE 0 0 1 1
            texture 1 lost
            control HELP 0.4 0.9 0.6 1
            scheme exploration normal
            control X 0 0 0 0 placement 5)"));
        player.Fight();
        EXPECT_FALSE(AreTouchControlsShown());

        Finger(SDL_FINGERDOWN, 1, 0.2f, 0.2f);
        // A slide of 0.06 upwards gives half of the full speed.
        Finger(SDL_FINGERMOTION, 1, 0.2f, 0.26f);
        Finger(SDL_FINGERDOWN, 2, 0.95f, 0.1f);
        const CActionTrigger* actions = player.Fight();
        EXPECT_NEAR(actions[CombatAction::MoveY].m_fValue, 0.5, 0.001);
        EXPECT_EQ(actions[CombatAction::Block].m_nValue, ACTION_PRESSED);
        EXPECT_TRUE(AreTouchControlsShown() && GetControlTouched(2));
        EXPECT_STREQ(GetControlTexture(2, 1), "lit");

        // A tap on the free part of the slide strikes, and its place is kept in GUI units: 0.75 of
        // 640 is 480, and half of 480 is 240.
        Finger(SDL_FINGERDOWN, 3, 0.75f, 0.5f);
        Finger(SDL_FINGERUP, 3, 0.75f, 0.5f);
        EXPECT_EQ(player.Fight()[CombatAction::FirstAttack].m_nValue, ACTION_PRESSED);
        int x = 0, y = 0;
        EXPECT_TRUE(GetLastCombatTouch(&x, &y));
        EXPECT_EQ(std::pair(x, y), std::pair(480, 240));

        // Down and up lie 0.2 apart, which makes this a swipe to the left and no second strike.
        // FirstAttack only reads as released from the tap before.
        Finger(SDL_FINGERDOWN, 3, 0.75f, 0.5f);
        Finger(SDL_FINGERUP, 3, 0.55f, 0.5f);
        EXPECT_EQ(player.Fight()[CombatAction::FirstAttack].m_nValue, ACTION_RELEASED);
        float swipeX = 0, swipeY = 0;
        EXPECT_TRUE(GetCombatSwipe(&swipeX, &swipeY));
        EXPECT_FLOAT_EQ(swipeX, -1);
        // Reading the swipe uses it up, and a swipe leaves no touch to read either.
        EXPECT_FALSE(GetCombatSwipe(&swipeX, &swipeY) || GetLastCombatTouch(&x, &y));

        Finger(SDL_FINGERDOWN, 4, 0.5f, 0.95f);
        EXPECT_EQ(player.Fight()[CombatAction::Pause].m_nValue, ACTION_PRESSED);
        EXPECT_EQ(g_helpScreenIndex, 1);

        player.Explore();
        // The layout gave X an empty rectangle with a placement, so there is nothing to touch
        // until this call sets one. The finger in it then opens the map and must not count as
        // looking around.
        SetControlPlacement(PLACEMENT_MINIMAP, 0.8f, 0.8f, 1, 1);
        Finger(SDL_FINGERDOWN, 5, 0.9f, 0.9f);
        actions = player.Explore();
        EXPECT_EQ(actions[ExplorationAction::MapKey].m_nValue, ACTION_PRESSED);
        EXPECT_EQ(actions[ExplorationAction::Look].m_nValue, ACTION_UP);
    });
}

TEST(Input, HelpThatAConversationAsksForPausesTheGameAfterIt) {
    EXPECT_GAME_PASSES([] {
        Player player;
        player.UseMenu();
        g_HelpButtonPressed = true;
        // Reads three frames. The first shows nothing yet, the second presses the pause and the
        // third releases it.
        EXPECT_EQ(player.Play("| |", [&] { return player.Explore()[ExplorationAction::Pause].m_nValue; }),
                  "0 1 2");
        EXPECT_EQ(g_helpScreenIndex, 1);
    });
}

TEST(InputSettings, AreKeptByNameWhereThereIsOneAndSurviveNonsense) {
    ResourceLibrary library;
    // The name of a key lies at 130287 plus its scan code. Only these three texts exist, so the
    // other settings have to be saved and found again without a name.
    constexpr uint32_t forward = 130556, keyI = 130287 + DIK_I, lookSpeed = 130554;
    library.data.Write("texts.tlk",
                       kit::WriteTalkTable({{forward, {"Forward"}}, {keyI, {"I"}}, {lookSpeed, {"Look"}}}));
    library.data.Write("rules/stringtokens.2da", "2DA V2.0\n\nToken\n0 Name\n");
    library.resources.AddResourceDirectory("HD0:rules");
    CIniParser switches;
    CTlkTable texts(switches);
    ASSERT_EQ(texts.OpenFile("HD0:texts"), 1);
    g_pExoBase->m_pTalkTable = &texts;
    SettingsSerializer::Init(library.data.Path().c_str());

    InputSettings changed, loaded;
    // Covers a key with a name, a key taken away from an action that has no name here, and two
    // options. All must come back equal.
    changed.SetKeySetting(KeyAction::Forward, 1, DIK_I);
    changed.SetKeySetting(KeyAction::A, 2, KeyCode::None);
    changed.SetOption(InputOption::LookSpeed, 7);
    changed.SetOption(InputOption::AutoRun, 1);
    changed.Save();
    loaded.Load();
    EXPECT_EQ(loaded, changed);
    EXPECT_EQ(SettingsSerializer::GetSettingText("Config1", "Forward", ""), "I");

    SettingsSerializer::WriteSettingText("Config1", "Forward", "no key");
    SettingsSerializer::WriteSetting("InputOptions", "Look", 99);
    // Starts from the defaults again, so that what the first Load left behind can't hide a
    // failure.
    loaded = {};
    loaded.Load();
    // Text that names no key leaves the default, W, and an option beyond its range is brought down
    // to 10.
    EXPECT_EQ(loaded.GetKeySetting(KeyAction::Forward, 1), DIK_W);
    EXPECT_EQ(loaded.GetOption(InputOption::LookSpeed), 10);
}

} // namespace
