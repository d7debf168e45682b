#pragma once

// A ship's weapons by the level that power-ups have brought them to: a table with a row for each level.

#include "game/minigame/MGParams.h"

#include <vector>

class CMGWeaponStyle {
public:
    enum Column { Primary = 0, Bomb = 1, Third = 2, ColumnCount };

    // Without the table the style is empty.
    bool Load(const CResRef& name);
    int GetLevelCount() const { return static_cast<int>(m_rows.size()); }
    // NoRow for a level that the style lacks.
    int GetWeapon(int level, Column column) const {
        return level >= 0 && level < GetLevelCount() ? m_rows[level][column] : NoRow;
    }

private:
    std::vector<std::array<int, ColumnCount>> m_rows;
};
