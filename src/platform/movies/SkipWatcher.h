#pragma once

// Notices during a movie that the player wants to skip it: something pressed since its start is released
// again.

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

private:
    // False for the release of what was pressed before the movie: others wait for it.
    bool Release(const Press& press);
};
