#pragma once

// A player who has no patience with films: whenever one is shown, they press a key. The game stands still
// during a film, so the player's clock is a thread of its own. It only rings; the key is pressed on the
// game's thread.

#include <thread>

union SDL_Event;

class MovieSkipper {
public:
    MovieSkipper();
    ~MovieSkipper();
    MovieSkipper(const MovieSkipper&) = delete;
    MovieSkipper& operator=(const MovieSkipper&) = delete;

private:
    static bool OnEvent(const SDL_Event& event, void* skipper);
    void Act();

    bool m_holdsKey = false;
    std::jthread m_clock;
};
