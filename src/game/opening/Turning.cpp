#include "game/opening/Turning.h"

#include <cmath>
#include <numbers>

void Turning::Drag(float radians) {
    m_dragged += radians;
}

void Turning::Advance(double seconds, float push) {
    constexpr float OwnSpeed = 0.16F;
    constexpr double Weight = 1.4, Grip = 0.12; // seconds until most of a change of speed has come
    const bool isHeld = m_dragged != 0;
    const float wanted = isHeld ? m_dragged / static_cast<float>(seconds) : push != 0 ? push : OwnSpeed;
    const double slowness = isHeld || push != 0 ? Grip : Weight;
    m_speed += (wanted - m_speed) * static_cast<float>(1 - std::exp(-seconds / slowness));
    m_dragged = 0;
    m_time += seconds;

    m_pose.turn =
        std::remainder(m_pose.turn + m_speed * static_cast<float>(seconds), 2 * std::numbers::pi_v<float>);
    // The wind swings it a little, and so does a strong push.
    constexpr double Widest = 0.011;
    m_pose.swing =
        static_cast<float>(Widest * std::sin(m_time * 0.9) * (0.7 + 0.3 * std::sin(m_time * 0.23)));
}
