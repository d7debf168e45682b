#pragma once

// The time of a movie: that of its sound, or of the system's clock where there is none.
//
// The sound is heard in blocks, so between them, and after its end, the system's clock goes on from there.

#include "platform/sound/Voice.h"

#include <chrono>

namespace PLX {

class MovieClock {
public:
    explicit MovieClock(Sound::Voice& voice)
        : m_voice(voice) {}

    double GetSeconds() {
        const double heard = m_voice.GetPlayedSeconds();
        if (heard != m_heard)
            SetBase(m_heard = heard);
        return m_base + (m_paused ? 0 : std::chrono::duration<double>(Clock::now() - m_since).count());
    }

    void Pause(bool pause) {
        if (pause == m_paused)
            return;
        SetBase(GetSeconds());
        m_paused = pause;
        m_voice.Pause(pause);
    }

private:
    using Clock = std::chrono::steady_clock;

    void SetBase(double seconds) {
        m_base = seconds;
        m_since = Clock::now();
    }

    Sound::Voice& m_voice;
    double m_heard = 0;
    double m_base = 0;
    Clock::time_point m_since = Clock::now();
    bool m_paused = false;
};

} // namespace PLX
