#include "game/opening/Turning.h"

#include <cmath>
#include <numbers>

void Turning::Advance(double seconds, std::optional<float> push) {
    constexpr float OwnSpeed = 0.16F;
    constexpr double Weight = 1.4, Grip = 0.12; // seconds until most of a change of speed has come
    const double slowness = push ? Grip : Weight;
    m_speed += (push.value_or(OwnSpeed) - m_speed) * static_cast<float>(1 - std::exp(-seconds / slowness));
    m_time += seconds;

    m_pose.turn =
        std::remainder(m_pose.turn + m_speed * static_cast<float>(seconds), 2 * std::numbers::pi_v<float>);
    // The wind swings it a little.
    constexpr double Widest = 0.011;
    m_pose.swing =
        static_cast<float>(Widest * std::sin(m_time * 0.9) * (0.7 + 0.3 * std::sin(m_time * 0.23)));
}
