/*
 * Builds the stream of a workbook and wraps it in a compound document. The sheets are encoded
 * first, because that fills the table of shared strings, which has to stand before them in the
 * stream. Then come the workbook's own records, with a blank offset for each sheet, and finally
 * the encoded sheets, whose places are filled in as they are appended.
 */
#include "kit/formats/Workbook.h"

#include <algorithm>
#include <map>
#include <stdexcept>
#include <utility>

namespace kit {

namespace {

// The format allows this many bytes in the body of a record, without the four bytes of type and
// size.
constexpr size_t LongestRecord = 8224;

enum Record : uint16_t {
    EndOfPart = 0x000A,
    Continue = 0x003C,
    BoundSheet = 0x0085,
    SharedStrings = 0x00FC,
    SharedLabel = 0x00FD,
    Dimensions = 0x0200,
    Number = 0x0203,
    BeginOfPart = 0x0809,
};

void WriteRecord(ByteWriter& out, Record record, ByteWriter body) {
    const size_t size = body.Size();
    out.U16(record).U16(size).Append(body.Take());
}

void WriteBegin(ByteWriter& out, uint16_t kind) {
    WriteRecord(out, BeginOfPart,
                ByteWriter().U16(0x0600).U16(kind).U16(0x0DBB).U16(1996).U32(0).U32(0x0600));
}

// Texts that cells share, by number.
class StringTable {
public:
    // Equal texts get one number, counted from 0 in order of first use, but each call counts as a
    // use. The record of strings states both totals.
    uint32_t Number(const std::string& text) {
        ++m_uses;
        const auto [entry, isNew] = m_numbers.try_emplace(text, m_numbers.size());
        if (isNew)
            m_texts.push_back(text);
        return entry->second;
    }

    // A record that gets too long goes on in another one, always between two texts.
    void Write(ByteWriter& out) const {
        Record record = SharedStrings;
        ByteWriter body;
        body.U32(m_uses).U32(m_texts.size());
        for (const auto& text : m_texts) {
            // The three extra bytes are the length and a flag that says the characters have 8
            // bits. The longest text that fits thus has 8221 characters.
            const size_t size = text.size() + 3;
            if (size > LongestRecord)
                throw std::invalid_argument("a cell's text is too long");
            if (body.Size() + size > LongestRecord) {
                // The exchange hands over the full body and leaves an empty one for the record
                // that continues it. The two counts stand only in the first record.
                WriteRecord(out, record, std::exchange(body, {}));
                record = Continue;
            }
            body.U16(text.size()).U8(0).Text(text);
        }
        WriteRecord(out, record, std::move(body));
    }

private:
    size_t m_uses = 0;
    std::map<std::string, uint32_t> m_numbers;
    std::vector<std::string> m_texts;
};

// Encodes one sheet on its own and adds its texts to the shared table, so all sheets must pass
// through here before that table is written.
Bytes WriteSheet(const Worksheet& sheet, StringTable& strings) {
    constexpr uint16_t worksheet = 0x10;
    ByteWriter out;
    WriteBegin(out, worksheet);
    size_t columns = 0;
    for (const auto& row : sheet.rows)
        columns = std::max(columns, row.size());
    // The bounds are the first row and column and the ones after the last, so rows of unequal
    // length count by the longest.
    WriteRecord(out, Dimensions, ByteWriter().U32(0).U32(sheet.rows.size()).U16(0).U16(columns).U16(0));
    for (size_t row = 0; row < sheet.rows.size(); ++row)
        for (size_t column = 0; column < sheet.rows[row].size(); ++column) {
            const auto& cell = sheet.rows[row][column];
            ByteWriter body;
            body.U16(row).U16(column).U16(0);
            if (const auto* number = std::get_if<double>(&cell))
                WriteRecord(out, Number, body.Number(*number));
            else if (const auto& text = std::get<std::string>(cell); !text.empty())
                WriteRecord(out, SharedLabel, body.U32(strings.Number(text)));
        }
    WriteRecord(out, EndOfPart, {});
    return out.Take();
}

} // namespace

Bytes WriteWorkbook(const std::vector<Worksheet>& sheets) {
    constexpr uint16_t workbook = 5;
    StringTable strings;
    std::vector<Bytes> parts;
    for (const auto& sheet : sheets)
        parts.push_back(WriteSheet(sheet, strings));

    ByteWriter out;
    WriteBegin(out, workbook);
    std::vector<size_t> offsets; // where each sheet's place in the stream has to be filled in
    for (const auto& sheet : sheets) {
        // Skips the type and size of the coming record, to point at the zero that begins its body.
        offsets.push_back(out.Size() + 4);
        WriteRecord(out, BoundSheet, ByteWriter().U32(0).U16(0).U8(sheet.name.size()).U8(0).Text(sheet.name));
    }
    strings.Write(out);
    WriteRecord(out, EndOfPart, {});
    for (size_t i = 0; i < parts.size(); ++i) {
        // The size before appending is where the sheet's first record will stand.
        out.SetU32(offsets[i], out.Size());
        out.Append(parts[i]);
    }
    return WriteCompoundDocument("Workbook", out.Take());
}

} // namespace kit
