#pragma once

// The game, run as the program runs it, while a player on another thread watches the window and acts.

#include "pictures/PictureBench.h"

#include <SDL_events.h>

class Viewer {
public:
    static constexpr int Width = 320;
    static constexpr int Height = 180;

    // What the window shows. Waits for a picture that is newer than the last one.
    Picture Look();
    // Looks until the picture is as wanted; fails the test when it never is.
    Picture LookUntil(const char* what, bool (*isWanted)(const Picture&));

    void Tap(SDL_Scancode key, SDL_Keycode code);
    void Resize(int width, int height);
    void SwitchFullScreen();
    void Tell(SDL_WindowEventID event);
    void Close();

private:
    void Press(SDL_Scancode key, SDL_Keycode code, Uint16 modifiers, bool down);
};

// Never returns: the process ends with the game's exit code. `play` ends the game in the end.
[[noreturn]] void RunGame(void (*play)(Viewer& player));
