/*
 * Reads single cells from the tables of rules. Each read first has Find check the table, the row
 * and the column, and falls back when that or the conversion of the cell fails.
 */
#include "game/world/TableRow.h"

#include "core/formats/C2DA.h"
#include "game/world/CRules.h"

TableRow::TableRow(RulesTable table, int row)
    : TableRow(g_pRules->GetTable(table), row) {}

bool TableRow::Exists() const {
    return m_table && m_row >= 0 && m_row < m_table->GetNumRows();
}

bool TableRow::Has(Column column) const {
    CExoString text;
    const int position = Find(column);
    return position >= 0 && m_table->GetCExoStringEntry(m_row, position, &text);
}

int TableRow::Int(Column column, int usual) const {
    // Stays unset until GetINTEntry succeeds, so it may be used only behind that test.
    int value;
    const int position = Find(column);
    return position >= 0 && m_table->GetINTEntry(m_row, position, &value) ? value : usual;
}

float TableRow::Float(Column column, float usual) const {
    float value;
    const int position = Find(column);
    return position >= 0 && m_table->GetFLOATEntry(m_row, position, &value) ? value : usual;
}

CExoString TableRow::Text(Column column) const {
    CExoString text;
    if (const int position = Find(column); position >= 0)
        m_table->GetCExoStringEntry(m_row, position, &text);
    return text;
}

int TableRow::Find(Column column) const {
    if (!Exists())
        return -1;
    // A label takes precedence over a number. Either result is checked against the table's width:
    // with 5 columns, 0 to 4 pass and 5 gives -1.
    const int position = column.label ? m_table->GetColumnIndex(column.label) : column.position;
    return position >= 0 && position < m_table->GetNumColumns() ? position : -1;
}

int RowCount(RulesTable table) {
    const C2DA* rows = g_pRules->GetTable(table);
    return rows ? rows->GetNumRows() : 0;
}
