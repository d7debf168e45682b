#pragma once

// Lets a real keyboard type on the game's on-screen keyboard.

// Text in UTF-8, as the player's keyboard layout or input method makes it.
void HandleTypedText(const char* text);

// The key is one of DirectInput's codes. All but backspace are ignored, since characters come as text. False when
// there is no on-screen keyboard to type on.
bool HandleVirtualKeyboardKey(int key);
