#pragma once

#include <SDL_events.h>

// A turn of the mouse's wheel, to be pushed. Where SDL 2 is a layer over SDL 3, the turn of a pushed event comes out
// of the place that it names for the pointer.
inline SDL_Event WheelEvent(int x, int y, Uint32 window = 0) {
    return {.wheel = {.type = SDL_MOUSEWHEEL, .windowID = window, .x = x, .y = y, .mouseX = x, .mouseY = y}};
}
