#pragma once

// Camera waypoints that wait for their turn. Each gets the whole seconds of its time before the next one
// starts. The queue goes by the real time, also while the game is paused.

#include "game/world/CObjectId.h"

#include <deque>

class CCutsceneCamera;

class CCutsceneCommandQueue {
public:
    void Add(CObjectId waypoint, float time) { m_commands.push_back({waypoint, time}); }
    // Starts at most one waypoint.
    void Update(CCutsceneCamera& camera);

private:
    struct Command {
        CObjectId waypoint;
        float time;
    };

    std::deque<Command> m_commands;
    uint64_t m_nextCommandTime = 0; // in microseconds
};
