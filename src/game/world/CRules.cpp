/*
 * Loads the rule tables and answers questions that need more than a plain lookup, with fallbacks
 * for missing tables and rows.
 */
#include "game/world/CRules.h"

#include "core/base/CExoBase.h"
#include "core/formats/C2DA.h"

#include <cctype>
#include <climits>

CRules* g_pRules = nullptr;

bool CRules::Load() {
    m_factions.Reset();
    // Loaded before the && below, which would otherwise skip one of the two loads when the other
    // fails.
    const bool hasAnimations = m_animations.Load();
    return m_tables.Load2DArrays() && hasAnimations;
}

int CRules::GetXpNeededForLevel(unsigned char level) const {
    constexpr int ExperienceColumn = 0;
    const C2DA* table = GetTable(RulesTable::Levels);
    if (!table)
        return 0;
    if (level >= table->GetNumRows())
        return INT_MAX;
    int experience;
    return table->GetINTEntry(level, ExperienceColumn, &experience) ? experience : 0;
}

int CRules::GetVisualEffectRowIndex(int id) const {
    const C2DA* table = GetTable(RulesTable::VisualEffects);
    if (!table)
        return -1;
    if (const int row = table->GetRowIndex(CExoString(id)); row >= 0)
        return row;
    CExoString label;
    table->GetRowLabel(id, &label);
    // A label that starts with a digit is another effect's id. If row 7 is labelled "12", id 7
    // gives -1, not 7.
    return label.IsEmpty() || std::isdigit(static_cast<unsigned char>(label[0])) ? -1 : id;
}

int CRules::RollDice(unsigned char count, unsigned char sides) {
    int sum = 0;
    for (int die = 0; sides > 0 && die < count; ++die)
        sum += static_cast<int>(g_pExoBase->Random(sides)) + 1;
    return sum;
}
