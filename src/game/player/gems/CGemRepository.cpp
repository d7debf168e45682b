/*
 * Builds one gem definition for each row of the gem table by walking the items, since it is the
 * item that names its gem's row, and then hands out copies by index.
 */
#include "game/player/gems/CGemRepository.h"

#include "core/formats/C2DA.h"
#include "game/world/CRules.h"
#include "game/world/TableRow.h"
#include "game/world/aspects/CInventorySlot.h"

void CGemRepository::LoadGem2DA() {
    // Sized by the gem table, so a row that no gem item names keeps a default gem.
    m_gems.resize(RowCount(RulesTable::Gems));
    for (int item = 0; item < RowCount(RulesTable::Items); ++item) {
        const TableRow row(RulesTable::Gems, TableRow(RulesTable::Items, item).Int(ItemColumn::Row));
        if (GetItemType(item) != ItemType::Gem || !row.Exists())
            continue;

        // Emptied first, so that when two items name the same row the later one replaces the
        // earlier, and their effects don't pile up.
        CGem& gem = m_gems[row.Index()] = {};
        gem.ReadItem(item);
        gem.m_nLevel = row.Int("Level");
        gem.m_nUpgradeCost = row.Int("UpgradeCost");
        gem.m_nUpgrade = row.Int("Upgrade");
        gem.m_nUniqueSet = row.Int("UniqueSet");
        gem.m_nMinAlignment = row.Int("MinAlignment");
        gem.m_nMaxAlignment = row.Int("MaxAlignment");
        gem.m_nAlignmentStrRef = row.Int("AlignmentSRTREF");
        for (const char* column : {"Effect0", "Effect1", "Effect2"})
            AddEffect(gem, *g_pRules->GetTable(RulesTable::Gems), column);
    }
}

// The effect's value and duration stand in the two columns after the named one.
void CGemRepository::AddEffect(CGem& gem, const C2DA& table, const char* column) {
    // The row comes from the gem's own index, so that must be set before effects are added.
    const TableRow row(&table, gem.m_nGemIndex);
    const int first = table.GetColumnIndex(column);
    // A number below 1 means no effect. If "Effect1" is column 7, the value comes from column 8
    // and the duration from 9.
    if (row.Int(first) >= 1)
        gem.m_EffectList.push_back({row.Int(first), row.Int(first + 1), row.Int(first + 1), row.Float(first + 2)});
}

bool CGemRepository::GetGemByIndex(int index, CGem* out) const {
    if (index < 0 || index >= GetGemCount() || !out)
        return false;
    *out = m_gems[index];
    return true;
}
