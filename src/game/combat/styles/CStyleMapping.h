#pragma once

// The styles that the player has put on the quick slots. The first four slots are the style cross: left,
// right, up and down.

#include <array>
#include <cstdint>

struct CStyleMapping {
    static constexpr int Empty = -1;
    static constexpr int SlotCount = 10;

    CStyleMapping() { m_aSlots.fill(Empty); }

    std::array<int32_t, SlotCount> m_aSlots;
    int32_t m_nCurrent = 0;         // the style to take when a switch couldn't be made at once
    int32_t m_nAvailablePoints = 0; // not yet spent on styles
};
