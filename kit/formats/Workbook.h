#pragma once

// Spreadsheet workbooks in the binary format of 1997: records in a stream of a compound document.

#include "kit/Bytes.h"

#include <variant>

namespace kit {

using WorkbookCell = std::variant<std::string, double>; // an empty text leaves the cell out

struct Worksheet {
    std::string name;
    std::vector<std::vector<WorkbookCell>> rows;
};

// Texts are 8-bit characters. A workbook below 4 kB is stored in the document's small sectors.
Bytes WriteWorkbook(const std::vector<Worksheet>& sheets);

// A compound document that holds one stream.
Bytes WriteCompoundDocument(std::string_view streamName, const Bytes& stream);

} // namespace kit
