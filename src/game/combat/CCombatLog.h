#pragma once

// A debugging record of fights, experience and money. Its lines go to the core's debug print.

#include "core/base/CExoString.h"

// Rows of the combat log's table, which gives each kind of line its tag. Scripts name further rows.
enum class CombatLogRow {
    Memory = 0,
    PlayerCombatMode = 1,
    KillExperience = 13,
    ScriptExperience = 14,
    Money = 15
};

class CCombatLog {
public:
    // The row's tag and the texts that aren't empty, separated by commas.
    static void LogMessage(CombatLogRow row, const CExoString& a, const CExoString& b = {},
                           const CExoString& c = {}, const CExoString& d = {});
    static void LogMemory();
};
