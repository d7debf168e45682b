/*
 * Finds a worksheet in the workbook stream of a compound document and hands its cells to a C2DA.
 * ParseTable goes through the leading records for the sheet's offset and the shared texts, then
 * ReadWorksheet collects the cells in m_cells. Last, the reader passes itself to CopyAsFixed,
 * which fetches labels and cells through the I2DAProducer methods. Those methods rely on the size
 * check made just before that call.
 */
#include "core/formats/CExcelReader.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "core/formats/WorkbookStrings.h"
#include "platform/ByteReader.h"

#include <strings.h>

namespace {

// The records that the reader acts on. Others are passed over by the length that follows each
// record's number.
enum Record : uint16_t {
    Formula = 0x0006,
    EndOfPart = 0x000A,
    Continue = 0x003C,
    BoundSheet = 0x0085,
    PackedNumbers = 0x00BD,
    Blanks = 0x00BE,
    SharedStrings = 0x00FC,
    SharedLabel = 0x00FD,
    BlankCell = 0x0201,
    BlankCell2 = 0x0202,
    Label = 0x0204,
    FormulaText = 0x0207,
    PackedNumber = 0x027E,
    BeginOfPart = 0x0809,
    Number = 0x0203,
    Number2 = 0x0003,
    Number3 = 0x0103,
    Number4 = 0x0303,
};

// Cells may share one long text and lie far apart, so a small workbook can stand for a table of any size.
constexpr size_t MostCellBytes = 64 << 20;

std::string ToText(double number) {
    CExoString text;
    // Whole numbers come out without a decimal point, so 3.0 becomes "3", and rounding to ten
    // digits turns 0.1 + 0.2 into "0.3".
    text.Format("%.10g", number);
    return text.CStr();
}

// Unpacks a number stored as 30 bits of an integer or of a double, optionally multiplied by 100.
double Unpack(uint32_t packed) {
    // The two lowest bits are flags and the rest is the number. 4939 is 1234 * 4 + 3, so both
    // flags are set and the result is 12.34. Without the flag for whole numbers, the 30 bits are
    // the top of a double whose other 34 bits are zero.
    constexpr uint32_t hundredfold = 1, whole = 2;
    const double number = packed & whole ? static_cast<int32_t>(packed) >> 2
                                         : std::bit_cast<double>(uint64_t(packed & ~3u) << 32);
    return packed & hundredfold ? number * 0.01 : number;
}

struct FormulaResult {
    enum Kind : uint8_t { Text = 0, Truth = 1, Error = 2 };

    // The eight bytes are a double, unless they end in this marker.
    bool IsSpecial() const { return mark == 0xFFFF; }

    // The fields before the mark have a meaning only when IsSpecial() holds; otherwise they are
    // bytes of the double.
    Kind kind;
    uint8_t unused1;
    uint8_t truth;
    uint8_t unused2[3];
    uint16_t mark;
};
static_assert(sizeof(FormulaResult) == sizeof(double));

// The string of a result of the kind Text follows in the next record.
std::string ToText(const FormulaResult& result) {
    if (!result.IsSpecial())
        return ToText(std::bit_cast<double>(result));
    return result.kind == FormulaResult::Truth   ? std::to_string(result.truth)
           : result.kind == FormulaResult::Error ? "ERROR"
                                                 : "";
}

} // namespace

void CExcelReader::ParseFile(char const* sheetName, C2DA* table) {
    while (const auto entry = m_document.ReadDirectory()) {
        if (entry->type != COleRecord::Stream || !(entry->name == "Workbook"))
            continue;
        const auto stream = m_document.Read(*entry);
        ParseTable(ByteReader(stream), sheetName, table);
    }
}

// The workbook begins with the names of its sheets and the texts that they share.
void CExcelReader::ParseTable(ByteReader workbook, std::string_view sheetName, C2DA* table) {
    // The scan moves a copy, so workbook keeps its own state for the seek to the sheet.
    ByteReader in = workbook;
    std::vector<std::byte> strings;
    std::vector<size_t> seams;
    uint32_t sheet = 0;
    for (uint16_t record = 0, list = 0; in.Ok() && record != EndOfPart;) {
        record = in.Read<uint16_t>();
        ByteReader body(in.Bytes(in.Read<uint16_t>()));
        // A Continue record belongs to the record before it, so list keeps the last number that
        // was not Continue.
        if (record != Continue)
            list = record;
        if (list == SharedStrings) {
            // Notes where each continuation starts in the joined bytes: if the first record had
            // 8000 bytes, the first seam is 8000.
            if (record == Continue)
                seams.push_back(strings.size());
            const auto bytes = body.Bytes(body.Left());
            strings.insert(strings.end(), bytes.begin(), bytes.end());
        } else if (record == BoundSheet) {
            const auto offset = body.Read<uint32_t>();
            body.Skip(sizeof(uint16_t)); // kind and visibility
            const auto length = body.Read<uint8_t>();
            const bool wide = body.Read<uint8_t>();
            const auto name = body.Text(length);
            // The lengths must agree first, so "Item" doesn't match "Items".
            if (!wide && name.size() == sheetName.size() &&
                strncasecmp(name.data(), sheetName.data(), name.size()) == 0)
                sheet = offset;
        }
    }
    // Offset 0 is the start of the workbook's own records, so it can stand for a sheet that wasn't
    // found.
    if (sheet == 0 || !workbook.Seek(sheet))
        return;
    // Needed before the worksheet is read, because cells of the kind SharedLabel copy their text
    // from here.
    m_strings = ReadSharedStrings(ByteReader(strings), seams);
    ReadWorksheet(workbook);
    if (m_cellBytes > MostCellBytes)
        CExoDebug::Warning(__LINE__, __FILE__,
                           ("This worksheet is too large: " + std::string(sheetName)).c_str());
    else if (m_cells.size() > 1 && m_cells[0].size() > 1)
        table->CopyAsFixed(this);
}

void CExcelReader::ReadWorksheet(ByteReader records) {
    m_cells.clear();
    m_pFormulaCell = nullptr;
    m_cellBytes = 0;
    int depth = 0; // charts stand inside the sheet, as parts of their own
    // The first record must open the sheet's part. Anything else leaves the depth below 1 and ends
    // the loop at once.
    do {
        const auto record = records.Read<uint16_t>();
        const ByteReader body(records.Bytes(records.Read<uint16_t>()));
        if (record == BeginOfPart)
            ++depth;
        else if (record == EndOfPart)
            --depth;
        else if (depth == 1)
            ReadCells(record, body);
    } while (records.Ok() && depth > 0 && m_cellBytes <= MostCellBytes);
}

void CExcelReader::ReadCells(uint16_t record, ByteReader body) {
    constexpr size_t formatSize = sizeof(uint16_t);
    // This record has no row or column, so it is handled before they are read. Without a waiting
    // cell it falls through to ReadCell, which ignores it.
    if (record == FormulaText && m_pFormulaCell) {
        *m_pFormulaCell = ReadWorkbookString(body);
        return;
    }
    const auto row = body.Read<uint16_t>();
    auto column = body.Read<uint16_t>();
    switch (record) {
    case BlankCell:
    case BlankCell2:
        SetCell(body, row, column, "");
        return;
    case Blanks:
        // Jumps to the last two bytes. Setting only the last column is enough, since SetCell
        // widens the row with empty cells up to it. With fewer than two bytes left nothing is
        // skipped, the read fails and SetCell does nothing.
        body.Skip(body.Left() - std::min(body.Left(), sizeof column));
        column = body.Read<uint16_t>(); // the last one
        SetCell(body, row, column, "");
        return;
    case PackedNumbers:
        // Each number takes 6 bytes, a format and a value. Of 20 bytes left, three numbers take
        // 18, and the remaining 2 end the loop.
        while (body.Left() >= formatSize + sizeof(uint32_t)) {
            body.Skip(formatSize);
            SetCell(body, row, column++, ToText(Unpack(body.Read<uint32_t>())));
        }
        return;
    }

    body.Skip(formatSize);
    ReadCell(record, body, row, column);
}

void CExcelReader::ReadCell(uint16_t record, ByteReader body, size_t row, size_t column) {
    std::string text;
    switch (record) {
    case SharedLabel: {
        const auto number = body.Read<uint32_t>();
        if (number >= m_strings.size())
            return;
        text = m_strings[number];
        break;
    }
    case Label:
        text = ReadWorkbookString(body);
        break;
    case Number:
    case Number2:
    case Number3:
    case Number4:
        text = ToText(body.Read<double>());
        break;
    case PackedNumber:
        text = ToText(Unpack(body.Read<uint32_t>()));
        break;
    case Formula: {
        const auto result = body.Read<FormulaResult>();
        // A text result is stored as "" for now. The pointer is set after SetCell, which resets
        // it, and is null if the cell was refused, so the text that follows is then ignored.
        std::string* cell = SetCell(body, row, column, ToText(result));
        if (result.IsSpecial() && result.kind == FormulaResult::Text)
            m_pFormulaCell = cell;
        return;
    }
    default:
        return;
    }
    SetCell(body, row, column, std::move(text));
}

std::string* CExcelReader::SetCell(const ByteReader& body, size_t row, size_t column, std::string text) {
    constexpr size_t mostColumns = 256;
    // Growing the vectors below may move the strings, so the pointer into them is dropped first.
    m_pFormulaCell = nullptr;
    if (!body.Ok() || column >= mostColumns)
        return nullptr;
    if (m_cells.size() <= row)
        m_cells.resize(row + 1);
    if (m_cells[row].size() <= column) {
        // Counts the cells that the row gains, not just the one being set: going from 2 cells to
        // column 9 adds 8 strings.
        m_cellBytes += (column + 1 - m_cells[row].size()) * sizeof(std::string);
        m_cells[row].resize(column + 1);
    }
    // The size is taken before the text is moved away.
    m_cellBytes += text.size();
    return &(m_cells[row][column] = std::move(text));
}

int CExcelReader::GetNumColumns() const {
    // The first row alone sets the width; cells further right in later rows are not copied.
    return static_cast<int>(m_cells[0].size()) - 1;
}

int CExcelReader::GetNumRows() const {
    return static_cast<int>(m_cells.size()) - 1;
}

int CExcelReader::GetCExoStringEntry(int row, int column, CExoString* out) const {
    // Steps over the labels: row 0, column 0 of the table is m_cells[1][1]. Rows may be shorter
    // than the first one, and a missing cell gives "" and 0.
    const Texts& cells = m_cells[row + 1];
    const size_t place = column + 1;
    const bool exists = place < cells.size();
    *out = exists && cells[place] != "****" ? cells[place].c_str() : "";
    return exists;
}

void CExcelReader::GetColumnLabel(int column, CExoString* out) const {
    *out = m_cells[0][column + 1].c_str();
}

void CExcelReader::GetRowLabel(int row, CExoString* out) const {
    // A row that the sheet skipped has no cells at all, not even a label.
    const Texts& cells = m_cells[row + 1];
    *out = cells.empty() ? "" : cells[0].c_str();
}
