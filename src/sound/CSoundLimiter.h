#pragma once

// Keeps crowds from drowning a fight in noise: only so many sounds of a kind may start within a few frames.
// Callers ask before they start such a sound, and count it when they do.

#include <array>
#include <cstdint>
#include <vector>

class CCreature;

namespace LimitedSound {
enum : uint32_t { Footstep = 0, Attack = 1, Swing = 2, Landing = 3, BlockOrHit = 4, Count };
}

class CSoundLimiter_Category {
public:
    CSoundLimiter_Category(uint32_t frames, uint32_t maximum)
        : m_counts(frames)
        , m_nMaximum(maximum) {}

    void Update();
    void Increment();
    bool UnderLimit() const { return m_nTotal < m_nMaximum; }

private:
    std::vector<uint32_t> m_counts; // one for each frame of the window
    uint32_t m_nFrame = 0;
    uint32_t m_nTotal = 0;
    uint32_t m_nMaximum;
};

class CSoundLimiter {
public:
    CSoundLimiter();

    // Once a frame.
    void Update();
    // An index that is no LimitedSound is neither counted nor limited.
    void Increment(uint32_t index);
    int UnderLimit_WithCreatureCheck(uint32_t index, CCreature* creature) const;

private:
    std::array<CSoundLimiter_Category, LimitedSound::Count> m_categories;
};
