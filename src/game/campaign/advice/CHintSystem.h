#pragma once

// Lines of advice that scripts put on the screen, one after the other, without stopping the game.

#include <cstdint>
#include <deque>

class CHint {
public:
    explicit CHint(uint32_t stringReference)
        : m_nId(stringReference) {}

    // Queues the hint, to be shown for so many seconds.
    void Post(float delay) const;

private:
    uint32_t m_nId;
};

class CHintSystem {
public:
    void Add(uint32_t stringReference, float seconds);
    void Update(float seconds);

private:
    struct Waiting {
        uint32_t stringReference;
        float secondsLeft;
        bool shown = false;
    };

    std::deque<Waiting> m_queue;
    bool m_bFadingOut = false;
};
