#pragma once

// An opacity that falls from 1 to its least value and rises again, every one and a half seconds.

class Pulse {
public:
    constexpr explicit Pulse(float least)
        : m_least(least) {}

    float Advance(float dt) {
        m_secondsLeft -= dt;
        if (m_secondsLeft <= 0) {
            m_rising = !m_rising;
            m_secondsLeft = HalfPeriod;
        }
        const float change = (1 - m_least) * (HalfPeriod - m_secondsLeft) / HalfPeriod;
        return m_rising ? m_least + change : 1 - change;
    }

private:
    static constexpr float HalfPeriod = 0.75f;

    float m_least;
    float m_secondsLeft = HalfPeriod;
    bool m_rising = false;
};
