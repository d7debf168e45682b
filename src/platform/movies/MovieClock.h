#pragma once

// The time of a movie: that of its sound, or of the system's clock where there is none.
//
// The sound is heard in blocks, so between them, and after its end, the system's clock goes on from there.

#include "platform/sound/Voice.h"

#include <chrono>

namespace PLX {

class MovieClock {
public:
    // The system's clock. A test may put its own in its place.
    static inline double (*SystemSeconds)() = [] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    };

    explicit MovieClock(Sound::Voice& voice)
        : m_voice(voice) {}

    double GetSeconds() {
        const double heard = m_voice.GetPlayedSeconds();
        if (heard != m_heard)
            SetBase(m_heard = heard);
        return m_base + (m_paused ? 0 : SystemSeconds() - m_since);
    }

    void Pause(bool pause) {
        if (pause == m_paused)
            return;
        SetBase(GetSeconds());
        m_paused = pause;
        m_voice.Pause(pause);
    }

private:
    void SetBase(double seconds) {
        m_base = seconds;
        m_since = SystemSeconds();
    }

    Sound::Voice& m_voice;
    double m_heard = 0;
    double m_base = 0;
    double m_since = SystemSeconds();
    bool m_paused = false;
};

} // namespace PLX
