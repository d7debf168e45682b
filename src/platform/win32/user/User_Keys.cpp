/*
 * Answers questions about keys from SDL's state at the time of the call, not from queued messages.
 * GetAsyncKeyState handles mouse buttons, modifiers and lock keys by name and looks up other codes
 * as keyboard keys.
 */
#include "platform/win32/user/User.h"

#include "platform/app/Sdl.h"
#include "platform/text/Encodings.h"

#include <SDL_keyboard.h>
#include <SDL_mouse.h>

#include <cwchar>

namespace {

// The top bit of a SHORT, so a state is negative while the key is down.
constexpr SHORT Down = static_cast<SHORT>(0x8000);

bool IsButtonDown(uint32_t mask) {
    return PLX::SDL::Internal::GetMouseState(nullptr, nullptr) & mask;
}

bool HasModifier(int mask) {
    return PLX::SDL::Internal::GetModState() & mask;
}

bool IsKeyDown(SDL_Scancode key) {
    return PLX::SDL::Internal::GetKeyboardState(nullptr)[key];
}

SHORT State(bool down, bool toggled = false) {
    return static_cast<SHORT>((down ? Down : 0) | (toggled ? 1 : 0));
}

} // namespace

SHORT GetAsyncKeyState(int virtualKey) {
    switch (virtualKey) {
    case VK_LBUTTON:
        return State(IsButtonDown(SDL_BUTTON_LMASK));
    case VK_RBUTTON:
        return State(IsButtonDown(SDL_BUTTON_RMASK));
    case VK_MBUTTON:
        return State(IsButtonDown(SDL_BUTTON_MMASK));
    case VK_XBUTTON1:
        return State(IsButtonDown(SDL_BUTTON_X1MASK));
    case VK_XBUTTON2:
        return State(IsButtonDown(SDL_BUTTON_X2MASK));
    // The SDL masks for Shift, Ctrl and Alt cover the left and right keys, so either one counts.
    case VK_SHIFT:
        return State(HasModifier(KMOD_SHIFT));
    case VK_CONTROL:
        return State(HasModifier(KMOD_CTRL));
    case VK_MENU:
        return State(HasModifier(KMOD_ALT));
    // A lock key has two answers: the key itself sets the top bit and the lock sets bit 0. Held
    // down with the lock on, it gives 0x8001.
    case VK_CAPITAL:
        return State(IsKeyDown(SDL_SCANCODE_CAPSLOCK), HasModifier(KMOD_CAPS));
    case VK_NUMLOCK:
        return State(IsKeyDown(SDL_SCANCODE_NUMLOCKCLEAR), HasModifier(KMOD_NUM));
    }
    if (virtualKey < 0 || virtualKey > 0xFF)
        return 0;
    return State(IsKeyDown(SDL_GetScancodeFromKey(PLX::SDL::WinVirtualKeyToKeycode(virtualKey))));
}

std::string GetKeyNameTextU(LONG lParam) {
    // Bits 16 to 23 hold the scan code and bit 24 marks an extended key, so nine bits are kept:
    // 0x011D0001 gives 0x11D.
    const int winScancode = (lParam >> 16) & 0x1FF;
    return SDL_GetScancodeName(static_cast<SDL_Scancode>(PLX::SDL::WinScancodeToScancode(winScancode)));
}

int GetKeyNameTextW(LONG lParam, LPWSTR buffer, int size) {
    if (!buffer || size <= 0)
        return 0;
    PLX::StrCopy<wchar_t, char>(buffer, size, GetKeyNameTextU(lParam), PLX::Utf8ToWide);
    // Counts what is in the buffer, which may be less than the full name.
    return static_cast<int>(std::wcslen(buffer));
}
