#pragma once

// Tables of texts with labelled rows and columns, in both forms that the system reads.

#include "kit/Bytes.h"

namespace kit {

struct TableRow {
    std::string label;
    std::vector<std::string>
        cells; // an empty cell is ""; missing ones at the end are left out of the text form
};

struct Table {
    std::vector<std::string> columns;
    std::vector<TableRow> rows;
    std::string defaultValue = {}; // no default line when empty
};

Bytes WriteTableText(const Table& table, std::string_view lineEnd = "\n");

// Cells of equal text share their bytes. Labels hold no blanks; missing cells are empty.
Bytes WriteTableBinary(const Table& table);

} // namespace kit
