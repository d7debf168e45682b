/*
 * Feeds SDL events to the application and checks what reaches its handlers, the hooks, the window
 * and the queue of Windows messages. ProcessEvents or GetMessageA does the handling, so an event
 * that was pushed has no effect before one of them runs. Handlers and hooks append short words to
 * sLog, which shows their order as well as their number. No test clears sLog, so each body relies
 * on starting with fresh globals.
 */
#include "RunAsGame.h"
#include "VirtualController.h"
#include "platform/Hooks.h"
#include "platform/app/Cursors.h"
#include "platform/app/Displays.h"
#include "platform/app/Folders.h"
#include "platform/app/GameEvents.h"
#include "platform/app/Sdl.h"
#include "platform/host/InstanceLock.h"
#include "platform/win32/windows.h"

#include <SDL.h>

#include <thread>

namespace {
Tovan::Tovan_AppIOS& App() {
    return Tovan::Tovan_AppIOS::Inst();
}

std::string sLog;

// Returns void because ASSERT_TRUE needs that. A failure ends only this function, not the test
// that called it.
void OpenWindow() {
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = DefWindowProcA;
    windowClass.lpszClassName = "Game";
    RegisterClassA(&windowClass);
    ASSERT_TRUE(CreateWindowExW(0, L"Game", L"Game", 0, 0, 0, 640, 480, nullptr, nullptr, nullptr, nullptr));
}

// Needs the main window for its ID. Mouse motion events keep the ID at the same place as window
// events, so Push serves for both.
void Push(uint32_t type, uint8_t windowEvent = 0) {
    SDL_Event event{};
    event.type = type;
    event.window.windowID = SDL_GetWindowID(PLX::PLX_Window::GetMain());
    event.window.event = windowEvent;
    SDL_PushEvent(&event);
}

void LogSoundAndSaves() {
    Hooks().pauseSound = [](bool paused) { sLog += paused ? "pause " : "resume "; };
    Hooks().enteredBackground = [] { sLog += "save "; };
}
} // namespace

TEST(Application, OffersEventsToHandlersInOrderUntilOneConsumesThem) {
    EXPECT_GAME_PASSES([] {
        // True passes the event on and false consumes it: an event with code 0 reaches all
        // handlers, one with code 1 stops at the first.
        const auto log = [](const SDL_Event& event, void* name) {
            if (event.type == SDL_USEREVENT)
                sLog += static_cast<const char*>(name);
            return event.user.code == 0;
        };
        static char first[] = "1", second[] = "2", third[] = "3";
        // Handles whatever the start left in the queue before the handlers are there to see it.
        App().ProcessEvents();
        App().AddEventHandler(log, second, true);
        App().AddEventHandler(log, first, true);
        App().AddEventHandler(log, third, false);
        // All three entries share one function, so the data has to be compared too. Otherwise the
        // wrong entry might go.
        App().RemoveEventHandler(log, second);
        SDL_Event event{};
        event.type = SDL_USEREVENT;
        SDL_PushEvent(&event);
        App().ProcessEvents();
        EXPECT_EQ(sLog, "13");

        event.user.code = 1;
        SDL_PushEvent(&event);
        // The calls are counted: after two that disable, the first that enables changes nothing
        // and the event stays in the queue. The second lets it through, and since its code is 1,
        // only the first handler adds to the log.
        App().EnableEventProcessing(false);
        App().EnableEventProcessing(false);
        App().EnableEventProcessing(true);
        App().ProcessEvents();
        EXPECT_EQ(sLog, "13");
        App().EnableEventProcessing(true);
        App().ProcessEvents();
        EXPECT_EQ(sLog, "131");
    });
}

TEST(Application, PausesAndResumesOnceWhenTheFocusLeavesAndReturns) {
    EXPECT_GAME_PASSES([] {
        OpenWindow();
        LogSoundAndSaves();
        // The return is already in the queue when the loss is handled, with other events between them.
        Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_LOST);
        Push(SDL_MOUSEMOTION);
        Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_GAINED);
        // One call deals with both the loss and the return, and each hook may run only once.
        App().ProcessEvents();
        EXPECT_EQ(sLog, "pause resume ");
    });
}

TEST(Application, StandsStillButRepaintsAndServesOtherThreadsUntilTheFocusReturns) {
    EXPECT_GAME_PASSES([] {
        OpenWindow();
        VirtualController controller;
        XINPUT_VIBRATION vibration{100, 200};
        XInputSetState(0, &vibration);
        LogSoundAndSaves();
        std::atomic<bool> repainted = false;
        App().SetRepainter([&] { repainted = true; });
        std::jthread player([&] {
            // IsFocused turns false once the main thread has handled the loss. From then on it is
            // inside ProcessEvents, waiting for the return.
            while (App().IsFocused())
                SDL_Delay(1);
            // Runs on the waiting main thread, which shows that it still serves others. Clearing
            // the flag right before the push keeps an earlier repaint from ending the next loop.
            PLX::PLX_OnUIThread([&] {
                repainted = false;
                Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_EXPOSED);
            });
            while (!repainted)
                SDL_Delay(1);
            PLX::PLX_OnUIThread([] { Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_GAINED); });
        });
        Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_LOST);
        // Doesn't return before the player thread has pushed the gain of focus; "resume" would be
        // missing otherwise.
        App().ProcessEvents();
        ASSERT_EQ(sLog, "pause resume ");
        // The rumble of 100 and 200 has to stop with the loss of focus, and nothing starts it
        // again on return.
        EXPECT_EQ(controller.rumble, "0 0");
    });
}

TEST(Application, ClosesWhileItIsOutOfFocus) {
    EXPECT_GAME_PASSES([] {
        OpenWindow();
        Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_LOST);
        Push(SDL_QUIT);
        Push(SDL_MOUSEMOTION);
        MSG message{};
        // The quit arrives as WM_NCLBUTTONDOWN. No gain of focus was pushed, so the wait has to
        // end by the quit alone, with g_FocusLost still set.
        while (message.message != WM_NCLBUTTONDOWN)
            GetMessageA(&message, nullptr, 0, 0);
        EXPECT_TRUE(g_FocusLost);
    });
}

TEST(Application, SavesWhenTheWindowIsMinimised) {
    EXPECT_GAME_PASSES([] {
        OpenWindow();
        LogSoundAndSaves();
        // No loss of focus is pushed: minimising alone has to pause and save. Restoring and the
        // gain of focus together resume only once.
        Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_MINIMIZED);
        Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_RESTORED);
        Push(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_GAINED);
        App().ProcessEvents();
        EXPECT_EQ(sLog, "pause save resume ");
    });
}

// Two games would write over each other's saves.
TEST(Application, DoesNotStartTwice) {
    // This process keeps the lock while EXPECT_EXIT runs the game in a child process, which must
    // find it taken and end with 1.
    ASSERT_TRUE(Host::TakeInstanceLock(PLX::PLX_GetAppDataParentPath()));
    EXPECT_EXIT(RunAsGame([] {}), testing::ExitedWithCode(1), "already running");
}

TEST(Application, KeepsAltEnterForTheFullScreen) {
    EXPECT_GAME_PASSES([] {
        OpenWindow();
        App().ProcessEvents();
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.state = SDL_PRESSED;
        event.key.windowID = SDL_GetWindowID(PLX::PLX_Window::GetMain());
        event.key.keysym = {SDL_SCANCODE_RETURN, SDLK_RETURN, KMOD_LALT, 0};
        // The same key press comes twice: the first fills the screen, the second goes back. Both
        // the stored setting and the window's own flag have to follow.
        for (const bool fullScreen : {true, false}) {
            SDL_PushEvent(&event);
            App().ProcessEvents();
            EXPECT_EQ(PLX::PLX_GetDesktopFullScreen(), fullScreen);
            const bool fills = SDL_GetWindowFlags(PLX::PLX_Window::GetMain()) & SDL_WINDOW_FULLSCREEN;
            EXPECT_EQ(fills, fullScreen);
        }
        MSG message{};
        // The range covers WM_KEYDOWN, WM_KEYUP and WM_CHAR, so the game sees nothing of the two
        // presses.
        EXPECT_FALSE(PeekMessageA(&message, nullptr, WM_KEYDOWN, WM_CHAR, PM_REMOVE));
    });
}

TEST(Application, TakesTextOnlyWhereItIsAskedFor) {
    EXPECT_GAME_PASSES([] {
        EXPECT_FALSE(SDL_IsTextInputActive()) << "An input method would keep the keys that steer the hero.";
        static std::string typed;
        Hooks().textTyped = [](const char* text) { typed += text; };
        SDL_Event event{.text = {.type = SDL_TEXTINPUT, .text = "é"}};
        SDL_PushEvent(&event);
        App().ProcessEvents();
        EXPECT_EQ(typed, "é");
    });
}

TEST(Application, RunsTheWindowCallsOfOtherThreadsOnTheUIThread) {
    EXPECT_GAME_PASSES([] {
        OpenWindow();
        constexpr int Threads = 8;
        constexpr int Calls = 50;
        std::atomic<int> running = Threads;
        std::atomic<int> right = 0;
        std::vector<std::thread> threads;
        for (int index = 0; index < Threads; ++index) {
            threads.emplace_back([&] {
                for (int call = 0; call < Calls; ++call) {
                    SDL_Rect bounds{};
                    PLX::SDL::Internal::SetWindowTitle(PLX::PLX_Window::GetMain(), "Game");
                    // A call counts as right only if all four answers are, so the full count is 8
                    // * 50 = 400.
                    right += PLX::SDL::Internal::GetDisplayBounds(0, &bounds) == 0 && bounds.w > 0 &&
                             PLX::Cursor::Visible() && PLX::PLX_OnUIThread([] { return App().IsUIThread(); });
                }
                --running;
            });
        }
        // The threads' calls need this thread to handle them. Joining at once would leave both
        // sides waiting for each other.
        while (running > 0)
            App().ProcessEvents();
        for (auto& thread : threads)
            thread.join();
        EXPECT_EQ(right, Threads * Calls);
    });
}

TEST(Application, AnimatesACursorOfSeveralFrames) {
    EXPECT_GAME_PASSES([] {
        const uint8_t pixels[1] = {};
        SDL_Cursor* const frames[] = {SDL_CreateCursor(pixels, pixels, 8, 1, 0, 0),
                                      SDL_CreateCursor(pixels, pixels, 8, 1, 0, 0)};
        static PLX::Cursor animated(
            {.id = 1, .frames = {frames[0], frames[1]}, .sequence = {0, 1}, .delays = {1, 1}});
        static PLX::Cursor still({.id = 2, .frames = {frames[0]}, .sequence = {0}});
        animated.Activate();
        // The animation starts with frame 0, so the order 1, 0, 1 also shows that it begins again
        // after its last frame.
        for (const int frame : {1, 0, 1}) {
            while (SDL_GetCursor() != frames[frame])
                App().ProcessEvents();
            // By then the next frame waits for this thread, which must not wait for it in turn.
            SDL_Delay(10);
            PLX::Cursor::Show(true);
        }
        still.Activate();
        EXPECT_EQ(SDL_GetCursor(), frames[0]);
    });
}

TEST(Application, ReplacesTheStatementsOfAFewShaders) {
    const std::string dot = "r7.y = dot(vec3(r1), vec3(vs_c[22]));";
    struct Case {
        const char* shader;
        std::string text;
        std::string expected; // Empty where the text stays as it is.
    };
    // In turn: only the first of two equal statements is replaced; another shader keeps the same
    // statement; the right shader without the statement stays as it is; and a second shader has a
    // replacement of its own.
    for (const auto& [shader, text, expected] :
         {Case{"Water_OceanPlaneVP", "a;" + dot + dot, "a;r7.y = r1.z;" + dot},
          {"OceanPlane", dot, ""},
          {"Water_OceanPlaneVP", "a;", ""},
          {"TintedDecalPS", "precision lowp float;", "precision highp float;"}}) {
        SCOPED_TRACE(shader);
        const char* const result = Tovan::MorvTranslationOverrideProc("", shader, false, text.c_str());
        // Null means that nothing was replaced, and it is compared as an empty text.
        EXPECT_EQ(result ? result : "", expected);
    }
}
