/*
 * Checks the tables that translate SDL scancodes and keycodes to Windows scancodes, DirectInput
 * keys and virtual keys, and back where the way back is unique.
 */
#include "RunAsGame.h"
#include "platform/app/Sdl.h"

#include <SDL_keyboard.h>

using namespace PLX::SDL;

TEST(KeyMap, TranslatesBetweenKeyNumbers) {
    EXPECT_GAME_PASSES([] {
        // Windows marks an extended key with 0x100, DirectInput with 0x80: keypad Enter is 0x11C
        // in one and 0x1C + 0x80 = 0x9C in the other. Num Lock is an exception, with 0x145 against
        // a plain 0x45.
        struct Scan {
            SDL_Scancode scancode;
            int windows;
            int directInput;
        };
        for (const auto& [scancode, windows, directInput] : {Scan{SDL_SCANCODE_RETURN, 0x1C, 0x1C},
                                                             {SDL_SCANCODE_KP_ENTER, 0x11C, 0x9C},
                                                             {SDL_SCANCODE_HOME, 0x147, 0xC7},
                                                             {SDL_SCANCODE_KP_7, 0x47, 0x47},
                                                             {SDL_SCANCODE_NUMLOCKCLEAR, 0x145, 0x45},
                                                             {SDL_SCANCODE_LGUI, 0x15B, 0xDB},
                                                             {SDL_SCANCODE_0, 0x0B, 0x0B}}) {
            SCOPED_TRACE(scancode);
            EXPECT_EQ(ScancodeToWinScancode(scancode), windows);
            EXPECT_EQ(WinScancodeToScancode(windows), scancode);
            EXPECT_EQ(ScancodeToDirectInputKey(scancode), directInput);
        }

        EXPECT_EQ(KeycodeToWinVirtualKey('a'), 'A');
        EXPECT_EQ(WinVirtualKeyToKeycode('A'), 'a');
        // The virtual key for Shift names no side, so it comes back as the left one. Return and
        // keypad Enter share 0x0D, and the way back yields Return.
        EXPECT_EQ(WinVirtualKeyToKeycode(0x10), SDLK_LSHIFT);
        EXPECT_EQ(WinVirtualKeyToKeycode(0x0D), SDLK_RETURN);
        EXPECT_EQ(KeycodeToWinVirtualKey(SDLK_KP_ENTER), 0x0D);
        // The first key without a number on Windows takes the smallest spare one.
        EXPECT_EQ(KeycodeToWinVirtualKey('#'), 7);
        // Right Control becomes plain Control; keys without sides pass unchanged.
        EXPECT_EQ(UnsideWinVirtualKey(0xA3), 0x11);
        EXPECT_EQ(UnsideWinVirtualKey('A'), 'A');
    });
}
