#pragma once

// How the lamp turns: slowly by itself, and as the player pushes it, with the weight of bronze.

#include "game/opening/Lamp.h"

#include <optional>

class Turning {
public:
    // The push is the angular speed that the player asks for, in radians a second. Without one the lamp is
    // left to itself.
    void Advance(double seconds, std::optional<float> push);

    const LampPose& Pose() const { return m_pose; }

private:
    LampPose m_pose;
    float m_speed = 0;
    double m_time = 0;
};
