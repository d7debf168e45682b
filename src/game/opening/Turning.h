#pragma once

// How the lamp turns: slowly by itself, and as the player pushes it, with the weight of bronze.

#include "game/opening/Lamp.h"

class Turning {
public:
    // The push is an angular speed that the player asks for, in radians a second; 0 leaves the lamp to
    // itself.
    void Advance(double seconds, float push);
    // The player moves the lamp by hand.
    void Drag(float radians);

    const LampPose& Pose() const { return m_pose; }

private:
    LampPose m_pose;
    float m_speed = 0;
    float m_dragged = 0; // since the last advance
    double m_time = 0;
};
