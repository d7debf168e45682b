#pragma once

// Plays numbered patterns of rumble on the controllers. The game's tables name them by number.

#include <vector>

class Controllers;

class CControllerRumble {
public:
    static constexpr int PatternCount = 64;
    static constexpr int FirstHeartbeat = 27, LastHeartbeat = 29; // from slow to fast

    explicit CControllerRumble(Controllers& controllers)
        : m_controllers(controllers) {}

    // Plays a pattern `count` times, and once for 0. Returns 0 for an unknown pattern, for a heartbeat that
    // is playing already, and when the player has switched rumble off and it isn't forced.
    int PlayRumblePattern(int pattern, int count = 1, int force = 0);
    void StopRumblePattern(int pattern);

    // Heartbeats follow the real time, and all other patterns the game's.
    void UpdateRumble(float gameStep, float realStep);

private:
    struct Playing {
        int pattern;
        float elapsed;
        float length;
    };

    Controllers& m_controllers;
    std::vector<Playing> m_playing;
};
