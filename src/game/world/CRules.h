#pragma once

// The rules of the game: its tables, its factions and its dice. The application makes the one instance once
// the resources are there, and keeps it over every reboot. It must go before the resource manager does.

#include "core/formats/CTwoDimArrays.h"
#include "game/animation/CAnimationContainer.h"
#include "game/world/CFactions.h"
#include "game/world/RulesTable.h"

class CRules {
public:
    // False when a table is missing. The others are there all the same.
    bool Load();

    // Null for a table that isn't there.
    C2DA* GetTable(RulesTable table) const { return m_tables.Get2DA(static_cast<int>(table)); }

    // INT_MAX for a level past the last one, and 0 where the table doesn't tell.
    int GetXpNeededForLevel(unsigned char level) const;
    // The row that has the id as its label; rows that have names instead go by their position. -1 for none.
    int GetVisualEffectRowIndex(int id) const;
    // The sum of the dice, drawn from the random numbers that a save keeps. Dice without sides give 0.
    static int RollDice(unsigned char count, unsigned char sides);

    CTwoDimArrays m_tables;
    CFactions m_factions;
    CAnimationContainer m_animations;
};

extern CRules* g_pRules;
