#pragma once

#include <SDL_events.h>

// A turn of the mouse's wheel, to be pushed. Where SDL 2 is a layer over SDL 3, a pushed event's turn is
// read from where the pointer's place stands.
inline SDL_Event WheelEvent(int x, int y, Uint32 window = 0) {
    return {.wheel = {.type = SDL_MOUSEWHEEL, .windowID = window, .x = x, .y = y, .mouseX = x, .mouseY = y}};
}
