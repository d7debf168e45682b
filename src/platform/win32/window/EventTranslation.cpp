/*
 * Turns SDL events into Win32 messages. Init registers ProcessEvent, which hands each event to the
 * translator for its kind. Those for keys, text and the mouse find the window by its SDL number
 * and queue messages for the thread that owns it, so its procedure runs later, while window events
 * act on the window and the application at once. Held buttons, modifiers and the last key press
 * are remembered in plain variables between events, so events must be handled in order and on one
 * thread.
 */
#include "platform/win32/window/Messages.h"

#include "platform/app/Application.h"
#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"
#include "platform/text/Encodings.h"
#include "platform/win32/input/EmulatedMouse.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/MessageLoop.h"
#include "platform/win32/window/Window.h"

#include <SDL.h>

#include <atomic>

namespace {

uint32_t sMouseButton = 0; // bit n - 1 while SDL's button n is down
uint16_t sKeyMod = KMOD_NONE;
// Text events carry no key data, so WM_CHAR for a wide window borrows the lParam of the latest key
// press.
LPARAM sLastKeyDownLParam = 0;

// Set when the application's focus changes, and delivered with the next window event.
std::atomic<bool> sActivateApp = false;
std::atomic<bool> sDeactivateApp = false;

void Queue(HWND_Mac& window, UINT message, WPARAM wParam, LPARAM lParam) {
    MSG entry{.hwnd = &window, .message = message, .wParam = wParam, .lParam = lParam};
    MSG_Mac::AddToQueue(entry, window.ownerThread, false);
}

DWORD GetMouseKeys() {
    struct Key {
        uint32_t state;
        uint32_t mask;
        DWORD key;
    };
    DWORD keys = 0;
    // Each row names a remembered state, the SDL bits to look for and the Win32 flag to add. The
    // left button held with either Ctrl key gives 1 | 8 = 9.
    for (const auto& [state, mask, key] : {
             Key{sMouseButton, SDL_BUTTON_LMASK, MK_LBUTTON},
             Key{sMouseButton, SDL_BUTTON_RMASK, MK_RBUTTON},
             Key{sMouseButton, SDL_BUTTON_MMASK, MK_MBUTTON},
             Key{sMouseButton, SDL_BUTTON_X1MASK, MK_XBUTTON1},
             Key{sMouseButton, SDL_BUTTON_X2MASK, MK_XBUTTON2},
             Key{sKeyMod, KMOD_SHIFT, MK_SHIFT},
             Key{sKeyMod, KMOD_CTRL, MK_CONTROL},
         })
        if (state & mask)
            keys |= key;
    return keys;
}

// Many mouse messages carry a number in the high word of wParam, above the key flags.
WPARAM WithMouseKeys(int high) {
    // The cast makes the shift work on unsigned bits and keeps the sign within the high word: -120
    // with the left button held gives 0xFF880001.
    return (static_cast<DWORD>(high) << 16) | GetMouseKeys();
}

LPARAM ClientPosition(const HWND_Mac& window) {
    POINT point = EmulatedMouse::LogicalPosition();
    window.ConvertCoord(point.x, point.y, HWND_Mac::LogicalScreen, HWND_Mac::LogicalClient);
    // Each coordinate keeps its low 16 bits, so -5 travels as 0xFFFB and must be read back as a
    // signed word.
    return MAKELPARAM(point.x, point.y);
}

void TranslateQuit() {
    // Quitting is posted as a press on the close box of each listed window that has an SDL window,
    // which lets the program run its own closing steps. If there is none, nothing could react, so
    // the application exits here.
    if (!PostMessageA(HWND_BROADCAST, WM_NCLBUTTONDOWN, HTCLOSE, 0))
        Tovan::Tovan_AppIOS::Inst().Exit(0, false, nullptr);
}

void TranslateKey(const SDL_KeyboardEvent& key) {
    // Stored before the checks below, so that mouse messages carry the right flags even after a
    // key that makes no message.
    sKeyMod = key.keysym.mod;
    HWND_Mac* window = HWND_Mac::FromWinID(key.windowID);
    const int virtualKey = PLX::SDL::UnsideWinVirtualKey(PLX::SDL::KeycodeToWinVirtualKey(key.keysym.sym));
    const int scanCode = PLX::SDL::ScancodeToWinScancode(key.keysym.scancode);
    if (!window || virtualKey == 0 || scanCode == 0)
        return;

    // Bit 0 is a repeat count of one, bit 30 says that the key was already down and bit 31 that it
    // is going up. Scan code 0x1E gives 0x001E0001 when pressed, 0x401E0001 when repeated and
    // 0xC01E0001 when released.
    constexpr DWORD PressedOnce = 1, Repeated = 0x40000001, Released = 0xC0000001;
    const bool released = key.type == SDL_KEYUP;
    const DWORD state = released ? Released : key.repeat ? Repeated : PressedOnce;
    // Going through int32_t extends the sign, so a release is a negative lParam, as it is in 32
    // bits.
    const LPARAM lParam = static_cast<int32_t>((static_cast<DWORD>(scanCode) << 16) + state);
    if (!released)
        sLastKeyDownLParam = lParam;
    Queue(*window, released ? WM_KEYUP : WM_KEYDOWN, virtualKey, lParam);
}

void TranslateText(const SDL_TextInputEvent& text) {
    HWND_Mac* window = HWND_Mac::FromWinID(text.windowID);
    if (!window)
        return;
    // A wide window gets one message per UTF-16 unit, so a character beyond U+FFFF arrives as two.
    // Other windows get one message per ANSI byte, and the cast to BYTE keeps 0xE9 from turning
    // into a negative number.
    if (window->unicode) {
        std::u16string units;
        PLX::StrCopy<char16_t, char>(units, text.text, PLX::Utf8ToUtf16);
        for (const char16_t unit : units)
            Queue(*window, WM_CHAR, unit, sLastKeyDownLParam);
    } else {
        std::string bytes;
        PLX::StrCopy<char, char>(bytes, text.text, PLX::Utf8ToAnsi);
        for (const char byte : bytes)
            Queue(*window, WM_CHAR, static_cast<BYTE>(byte), 1);
    }
}

void TranslateMotion(const SDL_MouseMotionEvent& motion) {
    HWND_Mac* window = HWND_Mac::FromWinID(motion.windowID);
    if (!window)
        return;
    // Must come before ClientPosition, which reads the emulated mouse's position.
    EmulatedMouse::Follow(*window, motion);
    Queue(*window, WM_MOUSEMOVE, GetMouseKeys(), ClientPosition(*window));
    // The 1 is HTCLIENT. With it the window, or the default procedure, can choose the cursor after
    // each move.
    Queue(*window, WM_SETCURSOR, reinterpret_cast<WPARAM>(window), 1);
}

struct ButtonMessages {
    UINT press;
    UINT doubleClick;
    UINT release;
    int xButton;
};
constexpr ButtonMessages Buttons[] = {
    {WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, WM_LBUTTONUP, 0}, // in the order of SDL's numbers, from 1
    {WM_MBUTTONDOWN, WM_MBUTTONDBLCLK, WM_MBUTTONUP, 0}, {WM_RBUTTONDOWN, WM_RBUTTONDBLCLK, WM_RBUTTONUP, 0},
    {WM_XBUTTONDOWN, WM_XBUTTONDBLCLK, WM_XBUTTONUP, 1}, {WM_XBUTTONDOWN, WM_XBUTTONDBLCLK, WM_XBUTTONUP, 2},
};

void TranslateButton(const SDL_MouseButtonEvent& button) {
    const bool pressed = button.type == SDL_MOUSEBUTTONDOWN;
    // The range keeps the shift within 32 bits. The state changes before the message is built, so
    // a left press includes MK_LBUTTON in its flags and the release doesn't.
    if (button.button >= 1 && button.button <= 32) {
        const uint32_t bit = SDL_BUTTON(button.button);
        sMouseButton = pressed ? sMouseButton | bit : sMouseButton & ~bit;
    }

    HWND_Mac* window = HWND_Mac::FromWinID(button.windowID);
    if (window)
        EmulatedMouse::Follow(*window, {.x = button.x, .y = button.y});
    else
        window = HWND_Mac::GetKeyFocus();
    if (!window || button.button < 1 || button.button > std::size(Buttons))
        return;

    const ButtonMessages& messages = Buttons[button.button - 1];
    // Only the second click in a row is a double click; a third is sent as a plain press.
    const UINT press = button.clicks == 2 ? messages.doubleClick : messages.press;
    Queue(*window, pressed ? press : messages.release, WithMouseKeys(messages.xButton),
          ClientPosition(*window));
}

void TranslateWheel(const SDL_MouseWheelEvent& wheel) {
    HWND_Mac* window = HWND_Mac::FromWinID(wheel.windowID);
    if (!window)
        return;
    const POINT point = EmulatedMouse::LogicalPosition();
    // Wheel messages carry a screen position, unlike the other mouse messages, so there is no
    // conversion to the client area.
    const LPARAM position = MAKELPARAM(point.x, point.y);
    // One event can scroll both ways and then makes two messages. A step of 1 becomes 120 in the
    // high word.
    if (wheel.x != 0)
        Queue(*window, WM_MOUSEHWHEEL, WithMouseKeys(wheel.x * WHEEL_DELTA), position);
    if (wheel.y != 0)
        Queue(*window, WM_MOUSEWHEEL, WithMouseKeys(wheel.y * WHEEL_DELTA), position);
}

void TranslateWindowEvent(const SDL_WindowEvent& event) {
    HWND_Mac* window = HWND_Mac::FromWinID(event.windowID);
    if (!window)
        return;
    auto& app = Tovan::Tovan_AppIOS::Inst();
    // Comes before the flag is read, so an activation noted during this call is picked up by the
    // same event.
    if (event.event == SDL_WINDOWEVENT_FOCUS_GAINED)
        app.InternalFocus(true);
    // Reading and clearing in one step handles a change once, even if ActivateApp runs on another
    // thread. Activation is handled before the event itself and deactivation after it.
    if (sActivateApp.exchange(false))
        SendNotifyMessageA(window, WM_ACTIVATEAPP, TRUE, 0);

    switch (event.event) {
    case SDL_WINDOWEVENT_MOVED:
        PLX::PLX_NoteWindowMove(event.data1, event.data2);
        window->OnMove();
        break;
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        window->OnResize();
        break;
    case SDL_WINDOWEVENT_ENTER:
    case SDL_WINDOWEVENT_LEAVE:
        MSG_Mac::UpdateMouseMode();
        break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        PLX::PLX_LendPointer(false);
        SendNotifyMessageA(window, WM_ACTIVATE, WA_ACTIVE, 0);
        SendNotifyMessageA(window, WM_SETFOCUS, 0, 0);
        break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        PLX::PLX_LendPointer(true);
        SendNotifyMessageA(window, WM_KILLFOCUS, 0, 0);
        SendNotifyMessageA(window, WM_ACTIVATE, WA_INACTIVE, 0);
        // When the focus merely moves to another window of the program, the application keeps it.
        if (!HWND_Mac::GetKeyFocus())
            app.InternalFocus(false);
        break;
    case SDL_WINDOWEVENT_CLOSE:
        SendNotifyMessageA(window, WM_CLOSE, 0, 0);
        break;
    }

    if (sDeactivateApp.exchange(false))
        SendNotifyMessageA(window, WM_ACTIVATEAPP, FALSE, 0);
}

} // namespace

void MSG_Mac::Init() {
    Tovan::Tovan_AppIOS::Inst().AddEventHandler(ProcessEvent, nullptr, false);
    // Without a rectangle the mouse starts out free to move over all displays.
    ClipCursor(nullptr);
}

void MSG_Mac::ActivateApp(bool activated) {
    (activated ? sActivateApp : sDeactivateApp) = true;
}

bool MSG_Mac::ProcessEvent(const SDL_Event& event, void* userData) {
    switch (event.type) {
    case SDL_QUIT:
        TranslateQuit();
        break;
    case SDL_WINDOWEVENT:
        TranslateWindowEvent(event.window);
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        TranslateKey(event.key);
        break;
    case SDL_TEXTINPUT:
        TranslateText(event.text);
        break;
    case SDL_MOUSEMOTION:
        TranslateMotion(event.motion);
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        TranslateButton(event.button);
        break;
    case SDL_MOUSEWHEEL:
        TranslateWheel(event.wheel);
        break;
    }
    return true;
}
