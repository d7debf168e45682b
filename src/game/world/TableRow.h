#pragma once

// One row of a table of rules. A column is named by its label, or by an enumeration of the table's positions.
//
// A cell that is empty or isn't there gives the usual value, and so does every cell of a row or a table that
// isn't there.

#include "core/base/CExoString.h"
#include "game/world/RulesTable.h"

#include <type_traits>

class C2DA;

class TableRow {
public:
    struct Column {
        Column(const char* columnLabel)
            : label(columnLabel) {}
        template <class Position>
        requires std::is_enum_v<Position> || std::is_integral_v<Position> Column(Position columnPosition)
            : position(static_cast<int>(columnPosition)) {}

        const char* label = nullptr;
        int position = -1;
    };

    TableRow(const C2DA* table, int row)
        : m_table(table)
        , m_row(row) {}
    TableRow(RulesTable table, int row);

    bool Exists() const;
    int Index() const { return m_row; }

    bool Has(Column column) const;
    int Int(Column column, int usual = 0) const;
    float Float(Column column, float usual = 0) const;
    CExoString Text(Column column) const;

private:
    // -1 where the cell isn't there.
    int Find(Column column) const;

    const C2DA* m_table;
    int m_row;
};

// 0 for a table that isn't there.
int RowCount(RulesTable table);
