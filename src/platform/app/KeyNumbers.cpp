#include "platform/app/KeyNumbers.h"

#include <SDL_keycode.h>

namespace PLX::SDL {

namespace {

struct Meaning {
    SDL_Scancode scancode;
    uint16_t virtualKey;
    uint8_t directInputKey;
};

// Letters and digits aside, every key that Windows or DirectInput has a number for.
constexpr Meaning kMeanings[] = {
    {SDL_SCANCODE_RETURN, 0x0D, 0x1C},
    {SDL_SCANCODE_ESCAPE, 0x1B, 0x01},
    {SDL_SCANCODE_BACKSPACE, 0x08, 0x0E},
    {SDL_SCANCODE_TAB, 0x09, 0x0F},
    {SDL_SCANCODE_SPACE, 0x20, 0x39},
    {SDL_SCANCODE_MINUS, 0xBD, 0x0C},
    {SDL_SCANCODE_EQUALS, 0xBB, 0x0D},
    {SDL_SCANCODE_LEFTBRACKET, 0xDB, 0x1A},
    {SDL_SCANCODE_RIGHTBRACKET, 0xDD, 0x1B},
    {SDL_SCANCODE_BACKSLASH, 0xDC, 0x2B},
    {SDL_SCANCODE_SEMICOLON, 0xBA, 0x27},
    {SDL_SCANCODE_APOSTROPHE, 0xDE, 0x28},
    {SDL_SCANCODE_GRAVE, 0xC0, 0x29},
    {SDL_SCANCODE_COMMA, 0xBC, 0x33},
    {SDL_SCANCODE_PERIOD, 0xBE, 0x34},
    {SDL_SCANCODE_SLASH, 0xBF, 0x35},
    {SDL_SCANCODE_CAPSLOCK, 0x14, 0x3A},
    {SDL_SCANCODE_F1, 0x70, 0x3B},
    {SDL_SCANCODE_F2, 0x71, 0x3C},
    {SDL_SCANCODE_F3, 0x72, 0x3D},
    {SDL_SCANCODE_F4, 0x73, 0x3E},
    {SDL_SCANCODE_F5, 0x74, 0x3F},
    {SDL_SCANCODE_F6, 0x75, 0x40},
    {SDL_SCANCODE_F7, 0x76, 0x41},
    {SDL_SCANCODE_F8, 0x77, 0x42},
    {SDL_SCANCODE_F9, 0x78, 0x43},
    {SDL_SCANCODE_F10, 0x79, 0x44},
    {SDL_SCANCODE_F11, 0x7A, 0x57},
    {SDL_SCANCODE_F12, 0x7B, 0x58},
    {SDL_SCANCODE_PRINTSCREEN, 0x2C, 0},
    {SDL_SCANCODE_SCROLLLOCK, 0x91, 0x46},
    {SDL_SCANCODE_PAUSE, 0x13, 0xC5},
    {SDL_SCANCODE_INSERT, 0x2D, 0xD2},
    {SDL_SCANCODE_HOME, 0x24, 0xC7},
    {SDL_SCANCODE_PAGEUP, 0x21, 0xC9},
    {SDL_SCANCODE_DELETE, 0x2E, 0xD3},
    {SDL_SCANCODE_END, 0x23, 0xCF},
    {SDL_SCANCODE_PAGEDOWN, 0x22, 0xD1},
    {SDL_SCANCODE_RIGHT, 0x27, 0xCD},
    {SDL_SCANCODE_LEFT, 0x25, 0xCB},
    {SDL_SCANCODE_DOWN, 0x28, 0xD0},
    {SDL_SCANCODE_UP, 0x26, 0xC8},
    {SDL_SCANCODE_NUMLOCKCLEAR, 0x90, 0x45},
    {SDL_SCANCODE_KP_DIVIDE, 0x6F, 0xB5},
    {SDL_SCANCODE_KP_MULTIPLY, 0x6A, 0x37},
    {SDL_SCANCODE_KP_MINUS, 0x6D, 0x4A},
    {SDL_SCANCODE_KP_PLUS, 0x6B, 0x4E},
    {SDL_SCANCODE_KP_ENTER, 0x0D | kSecondary, 0x9C},
    {SDL_SCANCODE_KP_1, 0x61, 0x4F},
    {SDL_SCANCODE_KP_2, 0x62, 0x50},
    {SDL_SCANCODE_KP_3, 0x63, 0x51},
    {SDL_SCANCODE_KP_4, 0x64, 0x4B},
    {SDL_SCANCODE_KP_5, 0x65, 0x4C},
    {SDL_SCANCODE_KP_6, 0x66, 0x4D},
    {SDL_SCANCODE_KP_7, 0x67, 0x47},
    {SDL_SCANCODE_KP_8, 0x68, 0x48},
    {SDL_SCANCODE_KP_9, 0x69, 0x49},
    {SDL_SCANCODE_KP_0, 0x60, 0x52},
    {SDL_SCANCODE_KP_PERIOD, 0x6E, 0x53},
    {SDL_SCANCODE_APPLICATION, 0x5D, 0xDD},
    {SDL_SCANCODE_POWER, 0, 0xDE},
    {SDL_SCANCODE_F13, 0x7C, 0x64},
    {SDL_SCANCODE_F14, 0x7D, 0x65},
    {SDL_SCANCODE_F15, 0x7E, 0x66},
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
    {SDL_SCANCODE_STOP, 0, 0x95},
    {SDL_SCANCODE_MUTE, 0xAD, 0xA0},
    {SDL_SCANCODE_VOLUMEUP, 0xAF, 0xB0},
    {SDL_SCANCODE_VOLUMEDOWN, 0xAE, 0xAE},
    {SDL_SCANCODE_KP_COMMA, 0x6C, 0xB3},
    {SDL_SCANCODE_KP_EQUALSAS400, 0, 0x8D},
    {SDL_SCANCODE_SYSREQ, 0, 0xB7},
    {SDL_SCANCODE_CANCEL, 0x03, 0},
    {SDL_SCANCODE_CLEAR, 0x0C, 0},
    {SDL_SCANCODE_CRSEL, 0xF7, 0},
    {SDL_SCANCODE_EXSEL, 0xF8, 0},
    {SDL_SCANCODE_LCTRL, 0xA2, 0x1D},
    {SDL_SCANCODE_LSHIFT, 0xA0, 0x2A},
    {SDL_SCANCODE_LALT, 0xA4, 0x38},
    {SDL_SCANCODE_LGUI, 0x5B, 0xDB},
    {SDL_SCANCODE_RCTRL, 0xA3, 0x9D},
    {SDL_SCANCODE_RSHIFT, 0xA1, 0x36},
    {SDL_SCANCODE_RALT, 0xA5, 0xB8},
    {SDL_SCANCODE_RGUI, 0x5C, 0xDC},
    {SDL_SCANCODE_AUDIONEXT, 0xB0, 0x99},
    {SDL_SCANCODE_AUDIOPREV, 0xB1, 0x90},
    {SDL_SCANCODE_AUDIOSTOP, 0xB2, 0xA4},
    {SDL_SCANCODE_AUDIOPLAY, 0xB3, 0xA2},
    {SDL_SCANCODE_MEDIASELECT, 0xB5, 0xED},
    {SDL_SCANCODE_MAIL, 0xB4, 0xEC},
    {SDL_SCANCODE_COMPUTER, 0, 0xEB},
    {SDL_SCANCODE_AC_SEARCH, 0xAA, 0xE5},
    {SDL_SCANCODE_AC_HOME, 0xAC, 0xB2},
    {SDL_SCANCODE_AC_BACK, 0xA6, 0xEA},
    {SDL_SCANCODE_AC_FORWARD, 0xA7, 0xE9},
    {SDL_SCANCODE_AC_STOP, 0xA9, 0xE8},
    {SDL_SCANCODE_AC_REFRESH, 0xA8, 0xE7},
    {SDL_SCANCODE_AC_BOOKMARKS, 0xAB, 0xE6},
    {SDL_SCANCODE_SLEEP, 0x5F, 0xDF},
};

// DirectInput codes of A to Z.
constexpr uint8_t kLetterKeys[] = {0x1E, 0x30, 0x2E, 0x20, 0x12, 0x21, 0x22, 0x23, 0x17,
                                   0x24, 0x25, 0x26, 0x32, 0x31, 0x18, 0x19, 0x10, 0x13,
                                   0x1F, 0x14, 0x16, 0x2F, 0x11, 0x2D, 0x15, 0x2C};

// The characters of the scancodes from RETURN to SLASH.
constexpr char kPunctuation[] = "\r\x1B\b\t -=[]\\#;'`,./";

constexpr bool IsLetter(int scancode) {
    return scancode >= SDL_SCANCODE_A && scancode <= SDL_SCANCODE_Z;
}

constexpr bool IsDigit(int scancode) {
    return scancode >= SDL_SCANCODE_1 && scancode <= SDL_SCANCODE_0;
}

constexpr int DigitOf(int scancode) {
    return (scancode - SDL_SCANCODE_1 + 1) % 10;
}

constexpr int UsKeycode(int scancode) {
    if (IsLetter(scancode))
        return 'a' + scancode - SDL_SCANCODE_A;
    if (IsDigit(scancode))
        return '0' + DigitOf(scancode);
    if (scancode >= SDL_SCANCODE_RETURN && scancode <= SDL_SCANCODE_SLASH)
        return kPunctuation[scancode - SDL_SCANCODE_RETURN];
    if (scancode == SDL_SCANCODE_DELETE)
        return SDLK_DELETE;
    const bool isForeign = scancode >= SDL_SCANCODE_INTERNATIONAL1 && scancode <= SDL_SCANCODE_LANG9;
    if (isForeign || scancode == SDL_SCANCODE_NONUSBACKSLASH || scancode >= SDL_SCANCODE_APP1)
        return 0;
    return SDL_SCANCODE_TO_KEYCODE(scancode);
}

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
    KeyNumbers key{scancode, UsKeycode(scancode), WinScancodeOverride(scancode), 0, 0};
    if (IsLetter(scancode)) {
        key.virtualKey = static_cast<uint16_t>('A' + scancode - SDL_SCANCODE_A);
        key.directInputKey = kLetterKeys[scancode - SDL_SCANCODE_A];
    } else if (IsDigit(scancode)) {
        key.virtualKey = static_cast<uint16_t>('0' + DigitOf(scancode));
        key.directInputKey = static_cast<uint8_t>(scancode - SDL_SCANCODE_1 + 2);
    }
    for (const Meaning& meaning : kMeanings) {
        if (meaning.scancode == scancode) {
            key.virtualKey = meaning.virtualKey;
            key.directInputKey = meaning.directInputKey;
        }
    }
    return key;
}

// In the order of the scancodes, but with the digit 0 before 1 to 9.
constexpr auto MakeKeys() {
    constexpr int kRanges[][2] = {{4, 29},    {39, 39},   {30, 38},   {40, 129},
                                  {133, 164}, {176, 221}, {224, 231}, {257, 284}};
    std::array<KeyNumbers, 240> keys{};
    size_t count = 0;
    for (const auto& [first, last] : kRanges)
        for (int scancode = first; scancode <= last; ++scancode)
            keys[count++] = NumbersOf(scancode);
    return keys;
}

} // namespace

constinit const std::array<KeyNumbers, 240> kKeys = MakeKeys();

constinit const std::array<uint8_t, 128> kWindowsScancodes = [] {
    // clang-format off
    constexpr SDL_Scancode none = SDL_SCANCODE_UNKNOWN;
    constexpr SDL_Scancode codes[128] = {
        none, SDL_SCANCODE_ESCAPE, SDL_SCANCODE_1, SDL_SCANCODE_2, SDL_SCANCODE_3, SDL_SCANCODE_4, SDL_SCANCODE_5,
        SDL_SCANCODE_6,
        SDL_SCANCODE_7, SDL_SCANCODE_8, SDL_SCANCODE_9, SDL_SCANCODE_0, SDL_SCANCODE_MINUS, SDL_SCANCODE_EQUALS,
        SDL_SCANCODE_BACKSPACE, SDL_SCANCODE_TAB,
        // 0x10
        SDL_SCANCODE_Q, SDL_SCANCODE_W, SDL_SCANCODE_E, SDL_SCANCODE_R, SDL_SCANCODE_T, SDL_SCANCODE_Y, SDL_SCANCODE_U,
        SDL_SCANCODE_I,
        SDL_SCANCODE_O, SDL_SCANCODE_P, SDL_SCANCODE_LEFTBRACKET, SDL_SCANCODE_RIGHTBRACKET, SDL_SCANCODE_RETURN,
        SDL_SCANCODE_LCTRL, SDL_SCANCODE_A, SDL_SCANCODE_S,
        // 0x20
        SDL_SCANCODE_D, SDL_SCANCODE_F, SDL_SCANCODE_G, SDL_SCANCODE_H, SDL_SCANCODE_J, SDL_SCANCODE_K, SDL_SCANCODE_L,
        SDL_SCANCODE_SEMICOLON,
        SDL_SCANCODE_APOSTROPHE, SDL_SCANCODE_GRAVE, SDL_SCANCODE_LSHIFT, SDL_SCANCODE_BACKSLASH, SDL_SCANCODE_Z,
        SDL_SCANCODE_X, SDL_SCANCODE_C, SDL_SCANCODE_V,
        // 0x30
        SDL_SCANCODE_B, SDL_SCANCODE_N, SDL_SCANCODE_M, SDL_SCANCODE_COMMA, SDL_SCANCODE_PERIOD, SDL_SCANCODE_SLASH,
        SDL_SCANCODE_RSHIFT, SDL_SCANCODE_PRINTSCREEN,
        SDL_SCANCODE_LALT, SDL_SCANCODE_SPACE, SDL_SCANCODE_CAPSLOCK, SDL_SCANCODE_F1, SDL_SCANCODE_F2, SDL_SCANCODE_F3,
        SDL_SCANCODE_F4, SDL_SCANCODE_F5,
        // 0x40
        SDL_SCANCODE_F6, SDL_SCANCODE_F7, SDL_SCANCODE_F8, SDL_SCANCODE_F9, SDL_SCANCODE_F10, SDL_SCANCODE_NUMLOCKCLEAR,
        SDL_SCANCODE_SCROLLLOCK, SDL_SCANCODE_HOME,
        SDL_SCANCODE_UP, SDL_SCANCODE_PAGEUP, SDL_SCANCODE_KP_MINUS, SDL_SCANCODE_LEFT, SDL_SCANCODE_KP_5,
        SDL_SCANCODE_RIGHT, SDL_SCANCODE_KP_PLUS, SDL_SCANCODE_END,
        // 0x50
        SDL_SCANCODE_DOWN, SDL_SCANCODE_PAGEDOWN, SDL_SCANCODE_INSERT, SDL_SCANCODE_DELETE, none, none,
        SDL_SCANCODE_NONUSBACKSLASH, SDL_SCANCODE_F11,
        SDL_SCANCODE_F12, SDL_SCANCODE_PAUSE, none, SDL_SCANCODE_LGUI, SDL_SCANCODE_RGUI, SDL_SCANCODE_APPLICATION,
        none, none,
        // 0x60
        none, none, none, none, SDL_SCANCODE_F13, SDL_SCANCODE_F14, SDL_SCANCODE_F15, SDL_SCANCODE_F16,
        SDL_SCANCODE_F17, SDL_SCANCODE_F18, SDL_SCANCODE_F19, none, none, none, none, none,
        // 0x70
        SDL_SCANCODE_INTERNATIONAL2, none, none, SDL_SCANCODE_INTERNATIONAL1, none, none, none, none,
        none, SDL_SCANCODE_INTERNATIONAL4, none, SDL_SCANCODE_INTERNATIONAL5, none, SDL_SCANCODE_INTERNATIONAL3, none,
        none,
    };
    // clang-format on
    std::array<uint8_t, 128> table{};
    for (size_t index = 0; index < table.size(); ++index)
        table[index] = static_cast<uint8_t>(codes[index]);
    return table;
}();

constinit const std::array<uint8_t, 84> kUndefinedVirtualKeys = [] {
    constexpr int kRanges[][2] = {{7, 7},     {10, 11},   {14, 15},   {22, 22},   {26, 26},
                                  {58, 64},   {94, 94},   {136, 143}, {146, 159}, {184, 185},
                                  {193, 218}, {224, 225}, {227, 228}, {230, 230}, {232, 245}};
    std::array<uint8_t, 84> keys{};
    size_t count = 0;
    for (const auto& [first, last] : kRanges)
        for (int key = first; key <= last; ++key)
            keys[count++] = static_cast<uint8_t>(key);
    return keys;
}();

} // namespace PLX::SDL
