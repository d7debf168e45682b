#pragma once

// Lets a real keyboard type on the game's on-screen keyboard.

// The key is one of DirectInput's codes. Those of anything but digits, letters, space and backspace are
// ignored. False when there is no on-screen keyboard to type on.
bool HandleVirtualKeyboardKey(int key, bool shift);

// The character that a key types, or 0.
char CharacterOfKey(int key, bool shift);
