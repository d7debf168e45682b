#pragma once

// The ways in which creatures die: the rows of the table "dyingType". An appearance names one as its
// "DeathType". The application holds the one instance.

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

class CDyingEffects {
public:
    class Row {
    public:
        static constexpr int ColumnCount = 6;

        // By the column's position in the table, from 1 to 6, or an enumeration of those.
        template <class Column>
        int32_t operator[](Column column) const {
            return m_cells.at(static_cast<size_t>(column) - 1);
        }

    private:
        friend class CDyingEffects;

        std::array<int32_t, ColumnCount> m_cells{};
    };

    // Without the table there are no rows.
    void Load();
    void Unload() { m_rows.clear(); }

    int GetRowCount() const { return static_cast<int>(m_rows.size()); }
    // A type that the table lacks gets the first row, or zeros when there is none.
    Row GetRow(int deathType) const;

private:
    std::vector<Row> m_rows;
};
