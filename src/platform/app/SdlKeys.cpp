/*
 * Translates between SDL, Windows and DirectInput key numbers, mostly by lookup in static tables.
 * InitKeyTables fills the scancode tables, which don't depend on the layout, and then calls
 * UpdateKeyMap for the virtual keys, which do; a change of layout repeats only that second part.
 * NoteKey maintains a separate record of the keys that are down, which GetKeyboardState hands out.
 */
#include "platform/app/SdlKeys.h"

#include "platform/app/KeyNumbers.h"
#include "platform/app/Sdl.h"

#include <SDL_keyboard.h>

#include <algorithm>
#include <map>
#include <set>

namespace PLX::SDL {

namespace {
// Bit 8 tells an extended key from the plain one with the same low byte: Return is 0x1C, the Enter
// of the numeric pad 0x11C.
constexpr int Extended = 0x100;

std::array<uint16_t, SDL_NUM_SCANCODES> sScanToWinScan;
std::array<uint16_t, 512> sWinScanToScan;
std::array<uint8_t, SDL_NUM_SCANCODES> sScanToDIKey;
std::map<int, uint8_t> sKeyToWinKey;
std::array<int, 256> sWinKeyToKey;
std::array<uint8_t, SDL_NUM_SCANCODES> sFakeKeyboardState;

// Extended and plain scancodes share numbers, and the table lists only the plain key of each such pair.
int ExtendedKey(int scancode) {
    switch (scancode) {
    case SDL_SCANCODE_RETURN:
        return SDL_SCANCODE_KP_ENTER;
    case SDL_SCANCODE_SLASH:
        return SDL_SCANCODE_KP_DIVIDE;
    case SDL_SCANCODE_CAPSLOCK:
        return SDL_SCANCODE_KP_PLUS;
    case SDL_SCANCODE_LCTRL:
        return SDL_SCANCODE_RCTRL;
    case SDL_SCANCODE_LALT:
        return SDL_SCANCODE_RALT;
    default:
        return scancode;
    }
}

// The counterpart for entries that name the extended key. Where the table says HOME, the plain
// code becomes KP_7, while the extended code passes through ExtendedKey unchanged and stays HOME.
int PlainKey(int scancode) {
    switch (scancode) {
    case SDL_SCANCODE_PRINTSCREEN:
        return SDL_SCANCODE_KP_MULTIPLY;
    case SDL_SCANCODE_INSERT:
        return SDL_SCANCODE_KP_0;
    case SDL_SCANCODE_HOME:
        return SDL_SCANCODE_KP_7;
    case SDL_SCANCODE_PAGEUP:
        return SDL_SCANCODE_KP_9;
    case SDL_SCANCODE_DELETE:
        return SDL_SCANCODE_KP_PERIOD;
    case SDL_SCANCODE_END:
        return SDL_SCANCODE_KP_1;
    case SDL_SCANCODE_PAGEDOWN:
        return SDL_SCANCODE_KP_3;
    case SDL_SCANCODE_RIGHT:
        return SDL_SCANCODE_KP_6;
    case SDL_SCANCODE_LEFT:
        return SDL_SCANCODE_KP_4;
    case SDL_SCANCODE_DOWN:
        return SDL_SCANCODE_KP_2;
    case SDL_SCANCODE_UP:
        return SDL_SCANCODE_KP_8;
    default:
        return scancode;
    }
}

void Link(int scancode, int winScancode) {
    sScanToWinScan[scancode] = static_cast<uint16_t>(winScancode);
    sWinScanToScan[winScancode] = static_cast<uint16_t>(scancode);
}

void InitScancodes() {
    constexpr int NumLock = 0x45;
    // Plain codes come first, and a scancode keeps the first code it is linked to. A key without
    // an extended twin turns up again with bit 8 set, is found linked already, and leaves that
    // extended code at 0.
    for (int code = 0; code < 512; ++code) {
        const int low = code & 0xFF;
        // The table has only 128 entries. Codes 0x45 and 0x145 get no link here, only from Keys
        // below if it gives one.
        if (low == NumLock || low >= 0x80)
            continue;
        const int named = WindowsScancodes[low];
        const int scancode = code & Extended ? ExtendedKey(named) : PlainKey(named);
        if (scancode != SDL_SCANCODE_UNKNOWN && sScanToWinScan[scancode] == 0)
            Link(scancode, code);
    }
    for (const KeyNumbers& key : Keys) {
        if (key.winScancode == 0)
            continue;
        // Both old partners must be unlinked first, or a one-way link would remain: if S had code
        // V and W belonged to T, linking S to W sets T's code and V's scancode to 0. Where there
        // is no old partner the index is 0, and the entry for "none" is merely set to 0 again.
        sScanToWinScan[sWinScanToScan[key.winScancode]] = 0;
        sWinScanToScan[sScanToWinScan[key.scancode]] = 0;
        Link(key.scancode, key.winScancode);
    }
}

// Gives the keycodes of a keyboard layout their virtual keys.
class LayoutMap {
public:
    // The order of the passes matters. All US meanings are given out before any position is
    // considered, so a key can't take by position a virtual key that another key earns by its
    // character. On a German layout "z" gets the virtual key of the US Z wherever it lies, while
    // "ö", which no US key types, falls to the last pass.
    LayoutMap() {
        for (const KeyNumbers& key : Keys)
            if (key.keycode != 0 && key.virtualKey != 0)
                m_preferred[key.keycode] = key.virtualKey;
        for (const KeyNumbers& key : Keys)
            GiveUsMeaning(SDL_GetKeyFromScancode(SDL_Scancode(key.scancode)));
        for (const KeyNumbers& key : Keys)
            GivePosition(SDL_GetKeyFromScancode(SDL_Scancode(key.scancode)), key.virtualKey);
    }

    const std::map<int, uint16_t>& Result() const { return m_result; }

private:
    static bool IsSecondary(uint16_t virtualKey) { return virtualKey & Secondary; }

    // Replaces whatever the keycode held. The cast drops the Secondary bit, so a spare key is
    // found in the set and isn't handed out twice.
    void Give(int keycode, uint16_t virtualKey) {
        m_result[keycode] = virtualKey;
        m_spare.erase(static_cast<uint8_t>(virtualKey));
    }

    // Compares without the Secondary bit: 0x800D also counts as holding 0x0D.
    bool IsTaken(uint16_t virtualKey) const {
        return std::any_of(m_result.begin(), m_result.end(), [&](const auto& entry) {
            return static_cast<uint8_t>(entry.second) == static_cast<uint8_t>(virtualKey);
        });
    }

    // A key that types the same character as some US key gets that key's virtual key.
    void GiveUsMeaning(int keycode) {
        const auto preferred = m_preferred.find(keycode);
        if (keycode == 0 || preferred == m_preferred.end())
            return;
        const auto held = m_result.find(keycode);
        if (held == m_result.end() || (IsSecondary(held->second) && !IsSecondary(preferred->second)))
            Give(keycode, preferred->second);
    }

    // Any other key gets the virtual key of its position on the keyboard, or a spare one when that is taken.
    void GivePosition(int keycode, uint16_t virtualKey) {
        const auto held = m_result.find(keycode);
        // A key with a primary virtual key is settled. One with a secondary may still exchange it
        // for the primary of its position.
        const bool holdsOne = held != m_result.end();
        if (keycode == 0 || (holdsOne && !IsSecondary(held->second)))
            return;
        if (virtualKey == 0 || IsTaken(virtualKey)) {
            if (m_spare.empty())
                return;
            // The lowest spare, marked Secondary so that the test below refuses it to a key that
            // already holds one. When the spares run out, a key without a virtual key stays
            // without.
            virtualKey = *m_spare.begin() | Secondary;
        }
        if (!holdsOne || !IsSecondary(virtualKey))
            Give(keycode, virtualKey);
    }

    std::map<int, uint16_t> m_preferred;
    std::map<int, uint16_t> m_result;
    std::set<uint8_t> m_spare{UndefinedVirtualKeys.begin(), UndefinedVirtualKeys.end()};
};
} // namespace

void InitKeyTables() {
    InitScancodes();
    for (const KeyNumbers& key : Keys)
        sScanToDIKey[key.scancode] = key.directInputKey;
    // Asks SDL for the current layout, so Init calls this function only after SDL_Init.
    UpdateKeyMap();
}

void UpdateKeyMap() {
    const LayoutMap layout;
    sKeyToWinKey.clear();
    sWinKeyToKey.fill(0);
    for (const auto& [keycode, virtualKey] : layout.Result()) {
        const auto code = static_cast<uint8_t>(virtualKey);
        sKeyToWinKey[keycode] = code;
        // A primary key overwrites, a secondary one only fills a gap. If keycodes A and B hold
        // 0x0D and 0x800D, both translate to 0x0D, but 0x0D leads back to A in either order.
        if (!(virtualKey & Secondary) || sWinKeyToKey[code] == 0)
            sWinKeyToKey[code] = keycode;
    }
}

void NoteKey(int scancode, bool pressed) {
    // Runs as the event enters SDL's queue, so the state can be ahead of the events already taken
    // out. Here and in the lookups below, at() throws for an index outside the table.
    sFakeKeyboardState.at(scancode) = pressed;
}

int ScancodeToWinScancode(int scancode) {
    return sScanToWinScan.at(scancode);
}

int WinScancodeToScancode(int winScancode) {
    return sWinScanToScan.at(winScancode);
}

int ScancodeToDirectInputKey(int scancode) {
    return sScanToDIKey.at(scancode);
}

int DirectInputKeyToKeycode(int key) {
    const auto found = std::ranges::find(Keys, key, &KeyNumbers::directInputKey);
    // Key 0 needs its own test, since the search could match an entry that has no DirectInput
    // code.
    return key == 0 || found == Keys.end() ? 0 : SDL_GetKeyFromScancode(SDL_Scancode(found->scancode));
}

int UsKeycodeToDirectInputKey(int keycode) {
    const auto found = std::ranges::find(Keys, keycode, &KeyNumbers::keycode);
    return found == Keys.end() ? 0 : found->directInputKey;
}

int WinVirtualKeyToKeycode(int virtualKey) {
    switch (virtualKey) {
    // The general Shift, Control and Alt are answered with the left key: 0x10 looks up 0xA0.
    case 0x10:
        return sWinKeyToKey[0xA0];
    case 0x11:
        return sWinKeyToKey[0xA2];
    case 0x12:
        return sWinKeyToKey[0xA4];
    default:
        return sWinKeyToKey.at(virtualKey);
    }
}

int KeycodeToWinVirtualKey(int keycode) {
    const auto found = sKeyToWinKey.find(keycode);
    return found == sKeyToWinKey.end() ? 0 : found->second;
}

int UnsideWinVirtualKey(int virtualKey) {
    constexpr int FirstSided = 0xA0;
    constexpr int LastSided = 0xA5;
    constexpr int Shift = 0x10;
    if (virtualKey < FirstSided || virtualKey > LastSided)
        return virtualKey;
    // The sided codes come in left and right pairs, so halving the offset merges them: 0xA3 gives
    // 0x10 + 3 / 2 = 0x11.
    return Shift + (virtualKey - FirstSided) / 2;
}

const uint8_t* Internal::GetKeyboardState(int* count) {
    if (count)
        *count = static_cast<int>(sFakeKeyboardState.size());
    // Points at the live array, not a copy: it stays valid, and later calls of NoteKey show
    // through it.
    return sFakeKeyboardState.data();
}

} // namespace PLX::SDL
