/*
 * Turns a table into one row of weapon numbers per level; reading stops at a row's first missing
 * cell, and that column and those after it stay NoRow.
 */
#include "game/minigame/objects/CMGWeaponStyle.h"

#include "core/formats/C2DA.h"
#include "game/world/TableRow.h"

bool CMGWeaponStyle::Load(const CResRef& name) {
    m_rows.clear();
    C2DA table(name);
    if (!table.Load2DArray())
        return false;
    for (int level = 0; level < table.GetNumRows(); ++level) {
        const TableRow cells(&table, level);
        auto& row = m_rows.emplace_back();
        row.fill(NoRow);
        for (int column = 0; column < ColumnCount && cells.Has(column); ++column)
            row[column] = cells.Int(column);
    }
    return true;
}
