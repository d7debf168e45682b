/*
 * Builds the tables that translate between SDL scancodes, US keycodes, Windows virtual keys,
 * Windows scancodes and DirectInput keys. NumbersOf gathers the numbers of one key: letters and
 * digits are computed, the others are looked up in Meanings. MakeKeys does this for each listed
 * scancode and yields the array Keys. Everything is worked out at compile time, so static
 * initializers elsewhere can already read the tables.
 */
#include "platform/app/KeyNumbers.h"

#include "platform/win32/input/DirectInput.h"

#include <SDL_keycode.h>

namespace PLX::SDL {

namespace {

// What one key is called on Windows. A 0 means that it has no code of that kind: PRINTSCREEN has
// no DirectInput key here, and POWER no virtual key. KP_ENTER shares the virtual key 0x0D with
// RETURN and is told apart by the added Secondary flag.
struct Meaning {
    SDL_Scancode scancode;
    uint16_t virtualKey;
    uint8_t directInputKey;
};

// Every key but letters and digits that has a Windows or DirectInput code.
constexpr Meaning Meanings[] = {
    {SDL_SCANCODE_RETURN, 0x0D, DIK_RETURN},
    {SDL_SCANCODE_ESCAPE, 0x1B, DIK_ESCAPE},
    {SDL_SCANCODE_BACKSPACE, 0x08, DIK_BACK},
    {SDL_SCANCODE_TAB, 0x09, DIK_TAB},
    {SDL_SCANCODE_SPACE, 0x20, DIK_SPACE},
    {SDL_SCANCODE_MINUS, 0xBD, DIK_MINUS},
    {SDL_SCANCODE_EQUALS, 0xBB, DIK_EQUALS},
    {SDL_SCANCODE_LEFTBRACKET, 0xDB, DIK_LBRACKET},
    {SDL_SCANCODE_RIGHTBRACKET, 0xDD, DIK_RBRACKET},
    {SDL_SCANCODE_BACKSLASH, 0xDC, DIK_BACKSLASH},
    {SDL_SCANCODE_SEMICOLON, 0xBA, DIK_SEMICOLON},
    {SDL_SCANCODE_APOSTROPHE, 0xDE, DIK_APOSTROPHE},
    {SDL_SCANCODE_GRAVE, 0xC0, DIK_GRAVE},
    {SDL_SCANCODE_COMMA, 0xBC, DIK_COMMA},
    {SDL_SCANCODE_PERIOD, 0xBE, DIK_PERIOD},
    {SDL_SCANCODE_SLASH, 0xBF, DIK_SLASH},
    {SDL_SCANCODE_CAPSLOCK, 0x14, DIK_CAPITAL},
    {SDL_SCANCODE_F1, 0x70, DIK_F1},
    {SDL_SCANCODE_F2, 0x71, DIK_F2},
    {SDL_SCANCODE_F3, 0x72, DIK_F3},
    {SDL_SCANCODE_F4, 0x73, DIK_F4},
    {SDL_SCANCODE_F5, 0x74, DIK_F5},
    {SDL_SCANCODE_F6, 0x75, DIK_F6},
    {SDL_SCANCODE_F7, 0x76, DIK_F7},
    {SDL_SCANCODE_F8, 0x77, DIK_F8},
    {SDL_SCANCODE_F9, 0x78, DIK_F9},
    {SDL_SCANCODE_F10, 0x79, DIK_F10},
    {SDL_SCANCODE_F11, 0x7A, DIK_F11},
    {SDL_SCANCODE_F12, 0x7B, DIK_F12},
    {SDL_SCANCODE_PRINTSCREEN, 0x2C, 0},
    {SDL_SCANCODE_SCROLLLOCK, 0x91, DIK_SCROLL},
    {SDL_SCANCODE_PAUSE, 0x13, DIK_PAUSE},
    {SDL_SCANCODE_INSERT, 0x2D, DIK_INSERT},
    {SDL_SCANCODE_HOME, 0x24, DIK_HOME},
    {SDL_SCANCODE_PAGEUP, 0x21, DIK_PRIOR},
    {SDL_SCANCODE_DELETE, 0x2E, DIK_DELETE},
    {SDL_SCANCODE_END, 0x23, DIK_END},
    {SDL_SCANCODE_PAGEDOWN, 0x22, DIK_NEXT},
    {SDL_SCANCODE_RIGHT, 0x27, DIK_RIGHT},
    {SDL_SCANCODE_LEFT, 0x25, DIK_LEFT},
    {SDL_SCANCODE_DOWN, 0x28, DIK_DOWN},
    {SDL_SCANCODE_UP, 0x26, DIK_UP},
    {SDL_SCANCODE_NUMLOCKCLEAR, 0x90, DIK_NUMLOCK},
    {SDL_SCANCODE_KP_DIVIDE, 0x6F, DIK_DIVIDE},
    {SDL_SCANCODE_KP_MULTIPLY, 0x6A, DIK_MULTIPLY},
    {SDL_SCANCODE_KP_MINUS, 0x6D, DIK_SUBTRACT},
    {SDL_SCANCODE_KP_PLUS, 0x6B, DIK_ADD},
    {SDL_SCANCODE_KP_ENTER, 0x0D | Secondary, DIK_NUMPADENTER},
    {SDL_SCANCODE_KP_1, 0x61, DIK_NUMPAD1},
    {SDL_SCANCODE_KP_2, 0x62, DIK_NUMPAD2},
    {SDL_SCANCODE_KP_3, 0x63, DIK_NUMPAD3},
    {SDL_SCANCODE_KP_4, 0x64, DIK_NUMPAD4},
    {SDL_SCANCODE_KP_5, 0x65, DIK_NUMPAD5},
    {SDL_SCANCODE_KP_6, 0x66, DIK_NUMPAD6},
    {SDL_SCANCODE_KP_7, 0x67, DIK_NUMPAD7},
    {SDL_SCANCODE_KP_8, 0x68, DIK_NUMPAD8},
    {SDL_SCANCODE_KP_9, 0x69, DIK_NUMPAD9},
    {SDL_SCANCODE_KP_0, 0x60, DIK_NUMPAD0},
    {SDL_SCANCODE_KP_PERIOD, 0x6E, DIK_DECIMAL},
    {SDL_SCANCODE_APPLICATION, 0x5D, DIK_APPS},
    {SDL_SCANCODE_POWER, 0, DIK_POWER},
    {SDL_SCANCODE_F13, 0x7C, DIK_F13},
    {SDL_SCANCODE_F14, 0x7D, DIK_F14},
    {SDL_SCANCODE_F15, 0x7E, DIK_F15},
    {SDL_SCANCODE_F16, 0x7F, 0},
    {SDL_SCANCODE_F17, 0x80, 0},
    {SDL_SCANCODE_F18, 0x81, 0},
    {SDL_SCANCODE_F19, 0x82, 0},
    {SDL_SCANCODE_F20, 0x83, 0},
    {SDL_SCANCODE_F21, 0x84, 0},
    {SDL_SCANCODE_F22, 0x85, 0},
    {SDL_SCANCODE_F23, 0x86, 0},
    {SDL_SCANCODE_F24, 0x87, 0},
    {SDL_SCANCODE_EXECUTE, 0x2B, 0},
    {SDL_SCANCODE_HELP, 0x2F, 0},
    {SDL_SCANCODE_MENU, 0x12, 0},
    {SDL_SCANCODE_SELECT, 0x29, 0},
    {SDL_SCANCODE_STOP, 0, DIK_STOP},
    {SDL_SCANCODE_MUTE, 0xAD, DIK_MUTE},
    {SDL_SCANCODE_VOLUMEUP, 0xAF, DIK_VOLUMEUP},
    {SDL_SCANCODE_VOLUMEDOWN, 0xAE, DIK_VOLUMEDOWN},
    {SDL_SCANCODE_KP_COMMA, 0x6C, DIK_NUMPADCOMMA},
    {SDL_SCANCODE_KP_EQUALSAS400, 0, DIK_NUMPADEQUALS},
    {SDL_SCANCODE_SYSREQ, 0, DIK_SYSRQ},
    {SDL_SCANCODE_CANCEL, 0x03, 0},
    {SDL_SCANCODE_CLEAR, 0x0C, 0},
    {SDL_SCANCODE_CRSEL, 0xF7, 0},
    {SDL_SCANCODE_EXSEL, 0xF8, 0},
    {SDL_SCANCODE_LCTRL, 0xA2, DIK_LCONTROL},
    {SDL_SCANCODE_LSHIFT, 0xA0, DIK_LSHIFT},
    {SDL_SCANCODE_LALT, 0xA4, DIK_LMENU},
    {SDL_SCANCODE_LGUI, 0x5B, DIK_LWIN},
    {SDL_SCANCODE_RCTRL, 0xA3, DIK_RCONTROL},
    {SDL_SCANCODE_RSHIFT, 0xA1, DIK_RSHIFT},
    {SDL_SCANCODE_RALT, 0xA5, DIK_RMENU},
    {SDL_SCANCODE_RGUI, 0x5C, DIK_RWIN},
    {SDL_SCANCODE_AUDIONEXT, 0xB0, DIK_NEXTTRACK},
    {SDL_SCANCODE_AUDIOPREV, 0xB1, DIK_PREVTRACK},
    {SDL_SCANCODE_AUDIOSTOP, 0xB2, DIK_MEDIASTOP},
    {SDL_SCANCODE_AUDIOPLAY, 0xB3, DIK_PLAYPAUSE},
    {SDL_SCANCODE_MEDIASELECT, 0xB5, DIK_MEDIASELECT},
    {SDL_SCANCODE_MAIL, 0xB4, DIK_MAIL},
    {SDL_SCANCODE_COMPUTER, 0, DIK_MYCOMPUTER},
    {SDL_SCANCODE_AC_SEARCH, 0xAA, DIK_WEBSEARCH},
    {SDL_SCANCODE_AC_HOME, 0xAC, DIK_WEBHOME},
    {SDL_SCANCODE_AC_BACK, 0xA6, DIK_WEBBACK},
    {SDL_SCANCODE_AC_FORWARD, 0xA7, DIK_WEBFORWARD},
    {SDL_SCANCODE_AC_STOP, 0xA9, DIK_WEBSTOP},
    {SDL_SCANCODE_AC_REFRESH, 0xA8, DIK_WEBREFRESH},
    {SDL_SCANCODE_AC_BOOKMARKS, 0xAB, DIK_WEBFAVORITES},
    {SDL_SCANCODE_SLEEP, 0x5F, DIK_SLEEP},
};

// DirectInput codes of A to Z.
constexpr uint8_t LetterKeys[] = {DIK_A, DIK_B, DIK_C, DIK_D, DIK_E, DIK_F, DIK_G, DIK_H, DIK_I,
                                  DIK_J, DIK_K, DIK_L, DIK_M, DIK_N, DIK_O, DIK_P, DIK_Q, DIK_R,
                                  DIK_S, DIK_T, DIK_U, DIK_V, DIK_W, DIK_X, DIK_Y, DIK_Z};

// The characters of the scancodes from RETURN to SLASH.
constexpr char Punctuation[] = "\r\x1B\b\t -=[]\\#;'`,./";

constexpr bool IsLetter(int scancode) {
    return scancode >= SDL_SCANCODE_A && scancode <= SDL_SCANCODE_Z;
}

// SDL numbers the digit row as on the keyboard, 1 to 9 and then 0, so the range ends with 0.
constexpr bool IsDigit(int scancode) {
    return scancode >= SDL_SCANCODE_1 && scancode <= SDL_SCANCODE_0;
}

constexpr int DigitOf(int scancode) {
    // SDL_SCANCODE_1 is 30 and SDL_SCANCODE_0 is 39: the first gives 1 % 10 = 1, the last 10 % 10
    // = 0.
    return (scancode - SDL_SCANCODE_1 + 1) % 10;
}

// The keycode that a key has on a US keyboard, whatever layout is active. Keys that type a
// character have that character as their code, others the scancode with SDL's marker bit. 0 means
// that the key has no US meaning.
constexpr int UsKeycode(int scancode) {
    if (IsLetter(scancode))
        return 'a' + scancode - SDL_SCANCODE_A;
    if (IsDigit(scancode))
        return '0' + DigitOf(scancode);
    // SEMICOLON is 51 and RETURN 40, so index 11 gives ';'. The string needs one character for
    // each scancode in between, including '#' for the key that US keyboards lack; leaving one out
    // would shift all that follow.
    if (scancode >= SDL_SCANCODE_RETURN && scancode <= SDL_SCANCODE_SLASH)
        return Punctuation[scancode - SDL_SCANCODE_RETURN];
    // Must come before the general rule below: SDL gives Delete the character code 127, not one
    // made from its scancode.
    if (scancode == SDL_SCANCODE_DELETE)
        return SDLK_DELETE;
    // The keys of Japanese, Korean and other layouts, the extra key of European keyboards and the
    // scancodes from APP1 on have no US keycode.
    const bool isForeign = scancode >= SDL_SCANCODE_INTERNATIONAL1 && scancode <= SDL_SCANCODE_LANG9;
    if (isForeign || scancode == SDL_SCANCODE_NONUSBACKSLASH || scancode >= SDL_SCANCODE_APP1)
        return 0;
    // Sets bit 30, which keeps these codes apart from characters: F1, scancode 58, becomes
    // 0x4000003A.
    return SDL_SCANCODE_TO_KEYCODE(scancode);
}

// Each value is the key's position in WindowsScancodes plus 0x100: NUMLOCKCLEAR stands there at
// 0x45 and gives 0x145. 0 means that there is no override.
constexpr uint16_t WinScancodeOverride(int scancode) {
    switch (scancode) {
    case SDL_SCANCODE_NUMLOCKCLEAR:
        return 0x145;
    case SDL_SCANCODE_LGUI:
        return 0x15B;
    case SDL_SCANCODE_RGUI:
        return 0x15C;
    default:
        return 0;
    }
}

constexpr KeyNumbers NumbersOf(int scancode) {
    // Both Windows codes start at 0 and stay so for a key that is neither a letter, a digit nor in
    // Meanings.
    KeyNumbers key{scancode, UsKeycode(scancode), WinScancodeOverride(scancode), 0, 0};
    if (IsLetter(scancode)) {
        // For E, scancode 8, the offset from A is 4: the virtual key is 'E' or 0x45, and the
        // DirectInput key is the fifth of LetterKeys.
        key.virtualKey = static_cast<uint16_t>('A' + scancode - SDL_SCANCODE_A);
        key.directInputKey = LetterKeys[scancode - SDL_SCANCODE_A];
    } else if (IsDigit(scancode)) {
        key.virtualKey = static_cast<uint16_t>('0' + DigitOf(scancode));
        // DirectInput also counts 1 to 9 and then 0, so the offset can be used without DigitOf.
        // DIK_1 is 2, and the 0 key lands on 2 + 9 = 11, which is DIK_0.
        key.directInputKey = static_cast<uint8_t>(DIK_1 + scancode - SDL_SCANCODE_1);
    }
    // Meanings overrides what was set above, so a letter or digit added to it would replace the
    // computed codes.
    for (const Meaning& meaning : Meanings) {
        if (meaning.scancode == scancode) {
            key.virtualKey = meaning.virtualKey;
            key.directInputKey = meaning.directInputKey;
        }
    }
    return key;
}

// In the order of the scancodes, but with the digit 0 before 1 to 9.
constexpr auto MakeKeys() {
    // Both ends are included, and the gaps are scancodes that get no entry. The ranges add up to
    // 26 + 1 + 9 + 90 + 32 + 46 + 8 + 28 = 240. With more keys than that the build fails; with
    // fewer the array would end in zeroed entries.
    constexpr int Ranges[][2] = {{4, 29},    {39, 39},   {30, 38},   {40, 129},
                                 {133, 164}, {176, 221}, {224, 231}, {257, 284}};
    std::array<KeyNumbers, 240> keys{};
    size_t count = 0;
    for (const auto& [first, last] : Ranges)
        for (int scancode = first; scancode <= last; ++scancode)
            keys[count++] = NumbersOf(scancode);
    return keys;
}

} // namespace

// The index isn't the scancode: A, scancode 4, is at 0, the digits 0 to 9 are at 26 to 35, and
// RETURN, scancode 40, is at 36.
constinit const std::array<KeyNumbers, 240> Keys = MakeKeys();

// clang-format off
#define KEY(name) SDL_SCANCODE_##name
// Indexed by the Windows scancode without the 0x100 bit, so below 0x80; 0 means no key. Each row
// holds eight, and its comment gives the first index: A is the seventh in the row of 0x18, so at
// 0x1E. Where the keypad shares a number with a navigation key, the navigation key stands here:
// 0x47 is HOME, not KP_7. Only 5 has its keypad key, at 0x4C.
constinit const std::array<uint16_t, 128> WindowsScancodes{
    0, KEY(ESCAPE), KEY(1), KEY(2), KEY(3), KEY(4), KEY(5), KEY(6), // 0x00
    KEY(7), KEY(8), KEY(9), KEY(0), KEY(MINUS), KEY(EQUALS), KEY(BACKSPACE), KEY(TAB), // 0x08
    KEY(Q), KEY(W), KEY(E), KEY(R), KEY(T), KEY(Y), KEY(U), KEY(I), // 0x10
    KEY(O), KEY(P), KEY(LEFTBRACKET), KEY(RIGHTBRACKET), KEY(RETURN), KEY(LCTRL), KEY(A), KEY(S), // 0x18
    KEY(D), KEY(F), KEY(G), KEY(H), KEY(J), KEY(K), KEY(L), KEY(SEMICOLON), // 0x20
    KEY(APOSTROPHE), KEY(GRAVE), KEY(LSHIFT), KEY(BACKSLASH), KEY(Z), KEY(X), KEY(C), KEY(V), // 0x28
    KEY(B), KEY(N), KEY(M), KEY(COMMA), KEY(PERIOD), KEY(SLASH), KEY(RSHIFT), KEY(PRINTSCREEN), // 0x30
    KEY(LALT), KEY(SPACE), KEY(CAPSLOCK), KEY(F1), KEY(F2), KEY(F3), KEY(F4), KEY(F5), // 0x38
    KEY(F6), KEY(F7), KEY(F8), KEY(F9), KEY(F10), KEY(NUMLOCKCLEAR), KEY(SCROLLLOCK), KEY(HOME), // 0x40
    KEY(UP), KEY(PAGEUP), KEY(KP_MINUS), KEY(LEFT), KEY(KP_5), KEY(RIGHT), KEY(KP_PLUS), KEY(END), // 0x48
    KEY(DOWN), KEY(PAGEDOWN), KEY(INSERT), KEY(DELETE), 0, 0, KEY(NONUSBACKSLASH), KEY(F11), // 0x50
    KEY(F12), KEY(PAUSE), 0, KEY(LGUI), KEY(RGUI), KEY(APPLICATION), 0, 0, // 0x58
    0, 0, 0, 0, KEY(F13), KEY(F14), KEY(F15), KEY(F16), // 0x60
    KEY(F17), KEY(F18), KEY(F19), 0, 0, 0, 0, 0, // 0x68
    KEY(INTERNATIONAL2), 0, 0, KEY(INTERNATIONAL1), 0, 0, 0, 0, // 0x70
    0, KEY(INTERNATIONAL4), 0, KEY(INTERNATIONAL5), 0, KEY(INTERNATIONAL3), 0, 0, // 0x78
};
#undef KEY
// clang-format on

constinit const std::array<uint8_t, 84> UndefinedVirtualKeys = [] {
    // Both ends are included here too, and the ranges add up to exactly 84 codes, so a change to
    // them needs a new array size. The codes come out in ascending order. None of them is used as
    // a virtual key in Meanings or for letters and digits, which must stay so when keys are added.
    constexpr int Ranges[][2] = {{7, 7},     {10, 11},   {14, 15},   {22, 22},   {26, 26},
                                 {58, 64},   {94, 94},   {136, 143}, {146, 159}, {184, 185},
                                 {193, 218}, {224, 225}, {227, 228}, {230, 230}, {232, 245}};
    std::array<uint8_t, 84> keys{};
    size_t count = 0;
    for (const auto& [first, last] : Ranges)
        for (int key = first; key <= last; ++key)
            keys[count++] = static_cast<uint8_t>(key);
    return keys;
}();

} // namespace PLX::SDL
