/*
 * Counts the starts of each kind of sound over a sliding window of frames, and answers whether one
 * more fits. Update moves the windows on by a frame.
 */
#include "sound/CSoundLimiter.h"

#include "sound/Hooks.h"

#include <utility>

void CSoundLimiter_Category::Update() {
    // The next slot holds the oldest frame, so its count leaves the total: with 15 slots, a start
    // counts until the fifteenth update after it.
    m_nFrame = (m_nFrame + 1) % m_counts.size();
    m_nTotal -= std::exchange(m_counts[m_nFrame], 0);
}

void CSoundLimiter_Category::Increment() {
    ++m_counts[m_nFrame];
    ++m_nTotal;
}

// For each LimitedSound: the window in frames, and the most sounds within it.
CSoundLimiter::CSoundLimiter()
    : m_categories{{{15, 5}, {20, 2}, {20, 2}, {20, 2}, {20, 3}}} {}

void CSoundLimiter::Update() {
    for (CSoundLimiter_Category& category : m_categories)
        category.Update();
}

void CSoundLimiter::Increment(uint32_t index) {
    if (index < LimitedSound::Count)
        m_categories[index].Increment();
}

int CSoundLimiter::UnderLimit_WithCreatureCheck(uint32_t index, CCreature* creature) const {
    return index >= LimitedSound::Count || (creature && g_soundHooks.isAlwaysHeard(creature)) ||
           m_categories[index].UnderLimit();
}
