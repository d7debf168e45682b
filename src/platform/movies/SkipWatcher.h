#pragma once

// Detects that the player wants to skip a movie: a key or button is both pressed and released during it.

#include <cstdint>
#include <vector>

union SDL_Event;

struct EventUserData {
    struct Press {
        uint16_t type; // SDL's, of the pressing
        int32_t device;
        int32_t button;

        bool operator==(const Press&) const = default;
    };

    // An event handler of the application with this record as its user data.
    static bool EventHandler(const SDL_Event& event, void* state);
    bool Handle(const SDL_Event& event);

    uint8_t stop = 0;
    uint8_t quit = 0;
    uint64_t skipTime = 0; // of SDL's performance counter: earlier releases don't count
    std::vector<Press> presses;
    bool inShortcut = false; // the last key was pressed with Ctrl or Shift, whose releases then don't skip

private:
    // Consumes the release of a press made during the movie. Other releases are passed on, since the game saw
    // their presses.
    bool Release(const Press& press);
};
