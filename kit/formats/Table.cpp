/*
 * Writes a table either as text, with cells between tabs, or in the binary form, where labels are
 * followed by 16-bit offsets into a pool of texts. Both share the optional default line. The
 * binary writer collects labels, offsets and pool separately and joins them at the end, once their
 * sizes have been checked.
 */
#include "kit/formats/Table.h"

#include <map>
#include <stdexcept>

namespace kit {

namespace {

constexpr size_t PartLimit = 65536;

// Quotes keep an empty text or one with blanks together as one token. A quote within the text
// would end it early, hence the exception.
std::string Token(const std::string& text) {
    if (text.find('"') != std::string::npos)
        throw std::invalid_argument("a table can't hold a quote: " + text);
    return text.empty() || text.find_first_of(" \t\r\n") != std::string::npos ? '"' + text + '"' : text;
}

std::string Cell(const std::string& text) {
    return text.empty() ? "****" : Token(text);
}

void WriteDefault(ByteWriter& out, const Table& table, std::string_view lineEnd) {
    if (!table.defaultValue.empty())
        out.Text("DEFAULT: ").Text(Token(table.defaultValue)).Text(lineEnd);
}

void WriteLabel(ByteWriter& out, const std::string& label) {
    if (label.empty() || label.find_first_of(" \t\r\n\"") != std::string::npos)
        throw std::invalid_argument("a binary table can't hold the label \"" + label + "\"");
    out.Text(label).Text("\t");
}

} // namespace

Bytes WriteTableText(const Table& table, std::string_view lineEnd) {
    ByteWriter out;
    out.Text("2DA V2.0").Text(lineEnd);
    WriteDefault(out, table, lineEnd);
    for (const auto& column : table.columns)
        out.Text("\t").Text(Token(column));
    out.Text(lineEnd);
    for (const auto& row : table.rows) {
        out.Text(Token(row.label));
        for (const auto& cell : row.cells)
            out.Text("\t").Text(Cell(cell));
        out.Text(lineEnd);
    }
    return out.Take();
}

Bytes WriteTableBinary(const Table& table) {
    ByteWriter out, offsets, texts;
    out.Text("2DA V2.b\n");
    WriteDefault(out, table, "\n");
    const size_t labelsBegin = out.Size();
    for (const auto& column : table.columns)
        WriteLabel(out, column);
    // The zero byte marks the end of the column labels; the row labels follow the count without
    // such a mark.
    out.U8(0).U32(table.rows.size());

    std::map<std::string, size_t> places;
    for (const auto& row : table.rows) {
        WriteLabel(out, row.label);
        for (size_t column = 0; column < table.columns.size(); ++column) {
            // The columns decide how many cells a row has here: missing ones become empty and
            // surplus ones are dropped.
            const std::string text = column < row.cells.size() ? row.cells[column] : "";
            // Cells "a", "bc", "a" get the offsets 0, 2 and 0, as each pooled text ends in a zero
            // byte.
            const auto [place, isNew] = places.try_emplace(text, texts.Size());
            if (isNew)
                texts.Text(text).U8(0);
            offsets.U16(place->second);
        }
    }
    // Offsets may have been cut to 16 bits above, but then the pool is too large as well and
    // nothing is returned.
    if (out.Size() - labelsBegin >= PartLimit || texts.Size() >= PartLimit)
        throw std::invalid_argument("the table is too large for the binary form");
    const size_t textSize = texts.Size();
    return out.Append(offsets.Take()).U16(textSize).Append(texts.Take()).Take();
}

} // namespace kit
