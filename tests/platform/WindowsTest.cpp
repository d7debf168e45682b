/*
 * Drives an emulated window with made-up SDL events and checks which Win32 messages reach its
 * procedure. An event goes from the SDL queue through PeekMessageA and GetMessageA to
 * DispatchMessageA, which calls LogMessage; that appends to sLog, and Pump hands the log to the
 * test and empties it. Other tests check the state around the window: coordinates, display
 * settings, keys, extra bytes and the cursor. Since SDL's state and sLog are shared by the whole
 * process, tests put back what they change outside their window. The message box test needs no
 * window.
 */
#include "platform/win32/windows.h"
#include "WheelEvent.h"
#include "pictures/EmulatedDesktop.h"
#include "platform/app/Cursors.h"
#include "platform/app/Displays.h"
#include "platform/win32/user/MessageBoxButtons.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <ostream>

namespace {

// One message as the procedure got it. The comparison lets a test check a whole vector at once,
// and the output operator makes a mismatch readable, in hexadecimal.
struct Received {
    UINT message;
    WPARAM wParam;
    LPARAM lParam;

    friend bool operator==(const Received&, const Received&) = default;
    friend std::ostream& operator<<(std::ostream& out, const Received& r) {
        return out << std::hex << r.message << " (" << r.wParam << ", " << r.lParam << ")";
    }
};
std::vector<Received> sLog;

LRESULT LogMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Logged before the default handling, so messages that it sends to the window in turn come
    // later in the log.
    sLog.push_back({message, wParam, lParam});
    return DefWindowProcA(window, message, wParam, lParam);
}

// Gives each test a fresh window with an empty log. The SDL window and the emulated one both start
// at 640 by 480, so positions map one to one until a test changes either size.
class Windows : public testing::Test {
protected:
    Windows() {
        StartEmulatedDesktop();
        // The 12 extra bytes set the limits that KeepNumbersInTheirExtraBytesOnly checks.
        const WNDCLASSA windowClass{.lpfnWndProc = LogMessage, .cbWndExtra = 12, .lpszClassName = "Game"};
        RegisterClassA(&windowClass);
        window = CreateWindowExW(0, L"Game", L"Title", WS_POPUP, 0, 0, 640, 480, nullptr, nullptr, nullptr,
                                 nullptr);
        SDL_SetWindowSize(window->window, 640, 480);
        MoveWindow(window, 0, 0, 640, 480, TRUE);
        // Takes out the messages that creating and sizing the window caused, so a test sees only
        // its own.
        Pump();
        sLog.clear();
    }
    ~Windows() override {
        // The clip belongs to the desktop and not to the window, so it would otherwise confine the
        // pointer in the next test.
        ClipCursor(nullptr);
        DestroyWindow(window);
    }

    // The loop that a game runs once a frame.
    std::vector<Received> Pump() {
        MSG message;
        // GetMessageA waits when there is nothing to get, so it is called only after a look that
        // leaves the message in the queue. It returns FALSE for WM_QUIT, which ends the loop too.
        while (PeekMessageA(&message, window, 0, 0, PM_NOREMOVE) && GetMessageA(&message, window, 0, 0)) {
            TranslateMessage(&message);
            DispatchMessageA(&message);
        }
        return std::exchange(sLog, {});
    }

    SDL_Event Event(SDL_EventType type) const {
        SDL_Event event{};
        event.type = type;
        event.window.windowID = SDL_GetWindowID(window->window); // at the same place in all of these events
        return event;
    }
    // Presses or releases a key without any text. Characters come from a separate Text event, as
    // SDL reports them.
    void Key(SDL_EventType type, SDL_Scancode scancode, SDL_Keycode key, bool repeat = false) const {
        SDL_Event event = Event(type);
        event.key.state = type == SDL_KEYDOWN ? SDL_PRESSED : SDL_RELEASED;
        event.key.repeat = repeat;
        event.key.keysym = {.scancode = scancode, .sym = key, .mod = 0, .unused = 0};
        SDL_PushEvent(&event);
    }
    void Text(const char* text) const {
        SDL_Event event = Event(SDL_TEXTINPUT);
        SDL_strlcpy(event.text.text, text, sizeof(event.text.text));
        SDL_PushEvent(&event);
    }
    void Motion(int x, int y) const {
        SDL_Event event = Event(SDL_MOUSEMOTION);
        event.motion.x = x;
        event.motion.y = y;
        SDL_PushEvent(&event);
    }
    // The click count is SDL's: 2 arrives as a double click, 1 and 3 as plain presses.
    void Button(SDL_EventType type, int button, int clicks, int x, int y) const {
        SDL_Event event = Event(type);
        event.button.button = button;
        event.button.clicks = clicks;
        event.button.x = x;
        event.button.y = y;
        SDL_PushEvent(&event);
    }
    void Wheel(int x, int y) const {
        SDL_Event event = WheelEvent(x, y, SDL_GetWindowID(window->window));
        SDL_PushEvent(&event);
    }

    HWND window;
};

TEST_F(Windows, TellTheProcedureOfInputPostedMessagesFirst) {
    const LPARAM at = MAKELPARAM(100, 50);
    const auto itself = reinterpret_cast<WPARAM>(window);
    Motion(100, 50);
    Key(SDL_KEYDOWN, SDL_SCANCODE_A, SDLK_a);
    Text("a");
    Key(SDL_KEYDOWN, SDL_SCANCODE_A, SDLK_a, true);
    Key(SDL_KEYUP, SDL_SCANCODE_A, SDLK_a);
    // Two bytes in UTF-8, but one WM_CHAR with the code E9.
    Text("\u00e9");
    Key(SDL_KEYDOWN, SDL_SCANCODE_HOME, SDLK_HOME);
    Button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 1, 100, 50);
    Button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, 2, 100, 50);
    Button(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 1, 100, 50);
    Button(SDL_MOUSEBUTTONUP, SDL_BUTTON_RIGHT, 2, 100, 50);
    Button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_X2, 3, 100, 50);
    Button(SDL_MOUSEBUTTONUP, SDL_BUTTON_X2, 3, 100, 50);
    // There is no Win32 message for a sixth button, so nothing in the list below matches this
    // event.
    Button(SDL_MOUSEBUTTONDOWN, 6, 1, 100, 50);
    Wheel(1, -1);
    // Closing arrives as a press on the close button of the frame and not as WM_QUIT. It is pushed
    // last, yet comes before the other input.
    SDL_Event quit = Event(SDL_QUIT);
    SDL_PushEvent(&quit);
    // Posted after all events were pushed, but delivered first.
    PostMessageA(window, WM_USER, 7, 8);

    // The lParam of a key holds the repeat count 1 in its low word and the scan code above it, 1E
    // for A. 0x40000000 marks a key that was already down, 0x80000000 a release, and 0x01000000 an
    // extended key such as Home. The cast to int32_t extends the sign as a 64-bit LPARAM needs it.
    // The wParam of a button names the buttons held after the event, so releasing the left one
    // leaves MK_RBUTTON. A wheel step is 120 in the high word: 0x78 up, and 0xFF88 for -120.
    const std::vector<Received> expected{
        {WM_USER, 7, 8},
        {WM_NCLBUTTONDOWN, HTCLOSE, 0},
        {WM_MOUSEMOVE, 0, at},
        {WM_SETCURSOR, itself, 1},
        {WM_KEYDOWN, 'A', 0x001E0001},
        {WM_CHAR, 'a', 1},
        {WM_KEYDOWN, 'A', 0x401E0001},
        {WM_KEYUP, 'A', static_cast<int32_t>(0xC01E0001)},
        {WM_CHAR, 0xE9, 1},
        {WM_KEYDOWN, VK_HOME, 0x01470001},
        {WM_LBUTTONDOWN, MK_LBUTTON, at},
        {WM_RBUTTONDBLCLK, MK_LBUTTON | MK_RBUTTON, at},
        {WM_LBUTTONUP, MK_RBUTTON, at},
        {WM_RBUTTONUP, 0, at},
        {WM_XBUTTONDOWN, 0x20000 | MK_XBUTTON2, at},
        {WM_XBUTTONUP, 0x20000, at},
        {WM_MOUSEHWHEEL, 0x00780000, at},
        {WM_MOUSEWHEEL, 0xFF880000, at},
    };
    EXPECT_EQ(Pump(), expected);
}

TEST_F(Windows, HearOnlyOfTheLastOfSeveralMovesInARow) {
    const auto itself = reinterpret_cast<WPARAM>(window);
    Motion(10, 20);
    Motion(30, 40);
    // The wheel event ends the first run of moves. Without it all four would shrink to the last
    // one; with it (30, 40) is kept, and the wheel message reports that place.
    Wheel(0, 1);
    Motion(50, 60);
    Motion(70, 80);
    const std::vector<Received> expected{
        {WM_MOUSEMOVE, 0, MAKELPARAM(30, 40)},
        {WM_SETCURSOR, itself, 1},
        {WM_MOUSEWHEEL, 0x00780000, MAKELPARAM(30, 40)},
        {WM_MOUSEMOVE, 0, MAKELPARAM(70, 80)},
        {WM_SETCURSOR, itself, 1},
    };
    EXPECT_EQ(Pump(), expected);
}

TEST_F(Windows, GetACharacterForBackspaceBeforeOlderInput) {
    // No text event follows, so the WM_CHAR has to come from the key press itself. It carries the
    // lParam of the key, with scan code 0E, where characters from text carry 1. It also overtakes
    // the wheel event, which was already waiting.
    Key(SDL_KEYDOWN, SDL_SCANCODE_BACKSPACE, SDLK_BACKSPACE);
    Wheel(0, 1);
    const auto received = Pump();
    ASSERT_EQ(received.size(), 3u);
    EXPECT_EQ(received[0], (Received{WM_KEYDOWN, VK_BACK, 0x000E0001}));
    EXPECT_EQ(received[1], (Received{WM_CHAR, VK_BACK, 0x000E0001}));
    EXPECT_EQ(received[2].message, WM_MOUSEWHEEL);
}

TEST_F(Windows, AreAskedForMessagesByRange) {
    MSG message;
    Wheel(0, 1);
    Key(SDL_KEYDOWN, SDL_SCANCODE_A, SDLK_a);
    PostMessageA(window, WM_TIMER, 1, 0);
    PostMessageA(window, WM_TIMER, 1, 0); // the same timer: dropped
    PostQuitMessage(3);
    // The range picks the key although the wheel event was pushed before it.
    ASSERT_TRUE(PeekMessageA(&message, window, WM_KEYDOWN, WM_CHAR, PM_REMOVE));
    EXPECT_EQ(message.message, WM_KEYDOWN);
    // Nothing is left in the range but the end of the program, which is in every range.
    ASSERT_TRUE(PeekMessageA(&message, window, WM_KEYDOWN, WM_CHAR, PM_NOREMOVE));
    EXPECT_EQ(message.message, WM_QUIT);
    // Posted messages come first, then the end of the program, then input. The wheel event is the
    // oldest of all and still comes last.
    ASSERT_TRUE(GetMessageA(&message, window, 0, 0));
    EXPECT_EQ(message.message, WM_TIMER);
    // FALSE stands for WM_QUIT here and not for an empty queue. Getting it takes it out, so the
    // loop could go on, as the next call shows.
    EXPECT_FALSE(GetMessageA(&message, window, 0, 0));
    EXPECT_EQ(message.wParam, 0u);
    ASSERT_TRUE(GetMessageA(&message, window, 0, 0));
    EXPECT_EQ(message.message, WM_MOUSEWHEEL);
    EXPECT_FALSE(PeekMessageA(&message, window, 0, 0, PM_REMOVE));
}

TEST_F(Windows, HaveTheirOwnCoordinates) {
    MoveWindow(window, 0, 0, 1024, 768, TRUE);
    // The window is now 1024 units wide on 640 pixels, a factor of 1.6: 320 becomes 512 and 240
    // becomes 384.
    Button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 1, 320, 240);
    EXPECT_EQ(Pump(), (std::vector<Received>{{WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(512, 384)}}));
    POINT cursor;
    ASSERT_TRUE(GetCursorPos(&cursor));
    EXPECT_EQ(std::pair(cursor.x, cursor.y), std::pair(512, 384));

    const RECT clip{0, 0, 100, 200};
    // Moves the pointer at once, without an event. The right and bottom edges lie outside the
    // clip, so (512, 384) ends at (99, 199).
    ClipCursor(&clip);
    GetCursorPos(&cursor);
    EXPECT_EQ(std::pair(cursor.x, cursor.y), std::pair(99, 199));
    // Scaled first and clipped afterwards: 600 becomes 960 and is held at 99, while 10 becomes 16
    // and stays.
    Button(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 1, 600, 10);
    EXPECT_EQ(Pump(), (std::vector<Received>{{WM_LBUTTONUP, 0, MAKELPARAM(99, 16)}}));
}

TEST_F(Windows, MapThePointerToThePictureBetweenTheBarsOnAnyDisplay) {
    MoveWindow(window, 0, 0, 240, 240, TRUE);
    window->display = PLX::PLX_Display::NativeToEmu(1);
    EXPECT_LT(window->display, PLX::PLX_Display::GetCount());
    // The square picture fills the height of 480 at a factor of 2, which leaves bars of (640 -
    // 480) / 2 = 80 pixels on both sides. So x is (100 - 80) / 2 = 10 and y is 40 / 2 = 20.
    Button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 1, 100, 40);
    EXPECT_EQ(Pump(), (std::vector<Received>{{WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(10, 20)}}));
}

TEST_F(Windows, KeepTheirLogicalSizeInFullScreenAndBack) {
    window->ConfigureLogical(true, 800, 600, -1);
    for (const bool fullScreen : {true, false}) {
        SCOPED_TRACE(fullScreen);
        PLX::PLX_SetDesktopFullScreen(fullScreen);
        EXPECT_EQ(bool(SDL_GetWindowFlags(window->window) & SDL_WINDOW_FULLSCREEN), fullScreen);
        // Drops whatever the switch itself sent, so that only the click is left for the comparison
        // below.
        Pump();
        RECT rect;
        GetWindowRect(window, &rect);
        EXPECT_EQ(std::pair(rect.right, rect.bottom), std::pair(800, 600));
        int width, height;
        SDL_GetWindowSize(window->window, &width, &height);
        // The middle of the window is the middle of the picture whatever the size of the screen or
        // its bars, so the expected place is (400, 300) in both modes.
        Button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 1, width / 2, height / 2);
        EXPECT_EQ(Pump(), (std::vector<Received>{{WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(400, 300)}}));
    }
}

TEST_F(Windows, TakeTheSizeOfADisplaySetting) {
    SDL_DisplayMode desktop;
    SDL_GetDesktopDisplayMode(0, &desktop);
    DEVMODEA mode{.dmSize = sizeof(DEVMODEA)};
    ASSERT_TRUE(EnumDisplaySettingsA(nullptr, ENUM_CURRENT_SETTINGS, &mode));
    EXPECT_EQ(mode.dmPelsWidth, desktop.w);
    EXPECT_EQ(mode.dmPelsHeight, desktop.h);
    EXPECT_TRUE(EnumDisplaySettingsA(nullptr, 0, &mode));
    // Returning FALSE for a number past the last mode is what ends a game's loop over the modes.
    EXPECT_FALSE(EnumDisplaySettingsA(nullptr, 1000, &mode));

    mode.dmPelsWidth = 800;
    mode.dmPelsHeight = 600;
    const SDL_GLContext context = SDL_GL_CreateContext(window->window); // settings name no window
    for (const auto& [flags, result] :
         {std::pair(CDS_TEST, DISP_CHANGE_FAILED), {CDS_FULLSCREEN, DISP_CHANGE_SUCCESSFUL}}) {
        // CDS_TEST reports a failure and leaves the window at 640 by 480. Only the second round
        // may resize it, which the comparison below checks in both directions.
        EXPECT_EQ(ChangeDisplaySettingsA(&mode, flags), result);
        RECT rect;
        GetWindowRect(window, &rect);
        EXPECT_EQ(rect.right == 800 && rect.bottom == 600, result == DISP_CHANGE_SUCCESSFUL);
    }
    SDL_GL_DeleteContext(context);
}

TEST_F(Windows, TellHeldKeysFromThoseThatAreSwitchedOn) {
    // The top bit stands for a key that is down, the lowest for one that is switched on. SHORT is
    // signed, hence the cast.
    constexpr SHORT Held = static_cast<SHORT>(0x8000);
    for (const auto& [event, state] : {std::pair(SDL_KEYDOWN, Held), {SDL_KEYUP, SHORT{0}}}) {
        Key(event, SDL_SCANCODE_A, SDLK_a);
        // Pushing only queues the event, so it has to be processed before the key's state is read.
        Pump();
        EXPECT_EQ(GetAsyncKeyState('A'), state);
    }
    // Sets the modifiers without any key event. Caps Lock then reads as switched on but not held,
    // and the right Shift alone counts as VK_SHIFT.
    SDL_SetModState(static_cast<SDL_Keymod>(KMOD_CAPS | KMOD_RSHIFT));
    EXPECT_EQ(GetAsyncKeyState(VK_CAPITAL), 1);
    EXPECT_EQ(GetAsyncKeyState(VK_SHIFT), Held);
    EXPECT_EQ(GetAsyncKeyState(VK_CONTROL), 0);
    // SDL keeps the modifiers for the whole process, so they would reach the tests that follow.
    SDL_SetModState(KMOD_NONE);
}

TEST_F(Windows, ConvertCharactersForAProcedureOfTheOtherKind) {
    const auto procedure = reinterpret_cast<LONG_PTR>(LogMessage);
    // Installs LogMessage as a procedure for wide characters and returns the value of the
    // previous, narrow one. The two values differ although both lead to LogMessage, because each
    // also tells which characters its procedure expects.
    const LONG_PTR ansi = SetWindowLongPtrW(window, GWLP_WNDPROC, procedure);
    const LONG_PTR wide = GetWindowLongPtrA(window, GWLP_WNDPROC);
    EXPECT_NE(ansi, wide);

    // In the code page 1252 the euro is 0x80.
    CallWindowProcA(wide, window, WM_SYSCHAR, 0x50080, 0);
    CallWindowProcA(wide, window, WM_CHAR, 0x80, 0);
    CallWindowProcW(ansi, window, WM_SYSCHAR, 0x520AC, 0);
    CallWindowProcA(wide, window, WM_MDICREATE, 0, 0);
    // Only the low word of WM_SYSCHAR is converted: 0x50080 becomes 0x520AC on the way to the wide
    // procedure, and back on the way to the narrow one, with the 5 above it kept. WM_CHAR passes
    // as it is, and WM_MDICREATE does not reach the procedure at all.
    EXPECT_EQ(
        std::exchange(sLog, {}),
        (std::vector<Received>{{WM_SYSCHAR, 0x520AC, 0}, {WM_CHAR, 0x80, 0}, {WM_SYSCHAR, 0x50080, 0}}));

    EXPECT_EQ(SetWindowLongPtrA(window, GWLP_WNDPROC, procedure), wide);
    EXPECT_EQ(GetWindowLongPtrA(window, GWLP_WNDPROC), ansi); // the slot that it had before
}

TEST_F(Windows, KeepNumbersInTheirExtraBytesOnly) {
    EXPECT_EQ(SetWindowLongPtrA(window, 4, -5), 0);
    EXPECT_EQ(GetWindowLongPtrA(window, 4), -5);
    // A value takes 8 of the 12 bytes, so 4 is the last offset that fits and 5 would end at 13.
    // Adding 8 to 0x7FFFFFFF would overflow an int. Refused writes and reads both give 0.
    for (const int outside : {5, 12, 0x7FFFFFFF, -1}) {
        EXPECT_EQ(SetWindowLongPtrA(window, outside, 1), 0);
        EXPECT_EQ(GetWindowLongPtrA(window, outside), 0);
    }
}

TEST_F(Windows, AreGoneOnceDestroyed) {
    // Taken before the window goes, to check that its context can still be passed in afterwards:
    // setting the gamma fails, releasing works.
    const HDC context = GetDC(window);
    PostMessageA(window, WM_USER, 0, 0);
    EXPECT_TRUE(DestroyWindow(window));
    EXPECT_FALSE(DestroyWindow(window));
    MSG message{.hwnd = window, .message = WM_USER};
    EXPECT_EQ(DispatchMessageA(&message), 0);
    // Asks for the messages of all windows and finds none, so the posted WM_USER went with its
    // window.
    EXPECT_FALSE(PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE));
    EXPECT_TRUE(sLog.empty());

    uint16_t ramp[3 * 256] = {};
    EXPECT_FALSE(SetDeviceGammaRamp(context, ramp));
    EXPECT_EQ(ReleaseDC(window, context), 1);
}

TEST_F(Windows, ShowTheCursorWhileItsCounterIsNotNegative) {
    // There are no system cursors without a screen.
    const uint8_t pixels[1] = {};
    // Static because SetCursor leaves it as the current cursor when the test ends. Eight pixels in
    // one row need one byte each for data and mask.
    static PLX::Cursor cursor(
        {.id = 1, .frames = {SDL_CreateCursor(pixels, pixels, 8, 1, 0, 0)}, .sequence = {0}});
    const auto isVisible = [] { return SDL_ShowCursor(SDL_QUERY) == SDL_ENABLE; };
    SetCursor(&cursor);

    struct Step {
        BOOL show;
        int count;
        bool visible;
    };
    // The counter starts at 0, so two hides need two shows before the cursor appears again.
    for (const auto& [show, count, visible] :
         {Step{FALSE, -1, false}, {FALSE, -2, false}, {TRUE, -1, false}, {TRUE, 0, true}}) {
        EXPECT_EQ(ShowCursor(show), count);
        EXPECT_EQ(isVisible(), visible);
    }
    // Without a cursor nothing is visible even though the counter is 0. The return value is the
    // cursor that was set before.
    EXPECT_EQ(SetCursor(nullptr), &cursor);
    EXPECT_FALSE(isVisible());
    EXPECT_EQ(SetCursor(&cursor), nullptr);
    EXPECT_TRUE(isVisible());
}

TEST(MessageBoxButtons, StandFromLastToFirst) {
    constexpr uint32_t Return = SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
    constexpr uint32_t Escape = SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;
    using Buttons = std::vector<std::pair<int, uint32_t>>;
    // The Return flag marks the default button and Escape marks Cancel. MB_DEFBUTTON2 with Yes and
    // No picks No, which stands first because the order is reversed. A third default among two
    // buttons leaves none with Return. The last three types are not supported and give an empty
    // list.
    const std::pair<UINT, Buttons> cases[] = {
        {MB_OK, {{IDOK, Return}}},
        {MB_YESNO | MB_DEFBUTTON2 | MB_ICONERROR, {{IDNO, Return}, {IDYES, 0}}},
        {MB_OKCANCEL | MB_DEFBUTTON3, {{IDCANCEL, Escape}, {IDOK, 0}}},
        {MB_CANCELTRYCONTINUE, {{IDCONTINUE, 0}, {IDTRYAGAIN, 0}, {IDCANCEL, Return | Escape}}},
        {MB_YESNO | 8, {{IDNO, 0}, {IDYES, Return}}}, // the bit has no meaning
        {MB_OK | MB_HELP, {}},
        {MB_OK | MB_DEFBUTTON4, {}},
        {7, {}},
    };
    for (const auto& [type, expected] : cases) {
        SCOPED_TRACE(type);
        Buttons placed;
        for (const auto& [button, flags] : PlaceMessageBoxButtons(type))
            placed.emplace_back(button->result, flags);
        EXPECT_EQ(placed, expected);
    }
}

} // namespace
