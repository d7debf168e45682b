#pragma once

// The styles that the player has put on the style cross and the number keys, and his unspent style points.

#include <array>
#include <cstdint>

class SavedFields;

class CStyleMapping {
public:
    static constexpr int SlotCount = 10;
    static constexpr int32_t Empty = -1;
    // The first four slots are the arms of the cross.
    enum Slot : int { Left = 0, Right = 1, Up = 2, Down = 3 };

    CStyleMapping() { m_nStyles.fill(Empty); }

    void Save(SavedFields map) const;
    void Load(const SavedFields& map);

    std::array<int32_t, SlotCount> m_nStyles;
    int32_t m_nCurrent = 0; // the style to take when a mapped one can't be switched to at once
    int32_t m_nAvailablePoints = 0;
};
