/*
 * Reads the table of death types into rows of six integers and hands out copies of them.
 */
#include "game/effects/visual/CDyingEffects.h"

#include "core/formats/C2DA.h"
#include "game/world/TableRow.h"

void CDyingEffects::Load() {
    C2DA table("dyingType");
    m_rows.assign(table.Load2DArray() ? table.GetNumRows() : 0, {});
    // Cell 0 comes from column 1, cell 5 from column 6.
    for (int row = 0; row < GetRowCount(); ++row)
        for (int cell = 0; cell < Row::ColumnCount; ++cell)
            m_rows[row].m_cells[cell] = TableRow(&table, row).Int(cell + 1);
}

CDyingEffects::Row CDyingEffects::GetRow(int deathType) const {
    if (m_rows.empty())
        return {};
    return m_rows[deathType >= 0 && deathType < GetRowCount() ? deathType : 0];
}
