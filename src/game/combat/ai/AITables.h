#pragma once

// The columns, by position, of the tables that the combat AI reads.

#include "game/world/TableRow.h"

enum class RankColumn {
    Heal = 1,
    Focus = 2,
    Evade = 3,
    Boss = 4,
    Reflex = 5,
    SlamChance = 6,
    EvadeChance = 7,
    FastBlockChance = 8,
};

enum class DifficultyColumn {
    Aggressiveness = 9, // added to each foe's
    IdleFactor = 10,
    ExtraRange = 11, // added to the distances from which foes start their attacks
};

// The row of the present difficulty.
TableRow DifficultyRow();
