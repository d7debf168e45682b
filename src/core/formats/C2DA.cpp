/*
 * Fills a table from text, from binary data or from another I2DAProducer, and answers lookups by
 * index or label. Each way of loading ends in the same form: m_cells holds, row by row, the offset
 * of each cell's text from m_pTexts, so that FindCell serves all the typed reads. Text tables and
 * copies keep their texts in m_ownTexts, while a binary table points into its resource, which
 * therefore stays demanded until Clear.
 */
#include "core/formats/C2DA.h"

#include "core/base/CExoBase.h"
#include "core/formats/CExcelReader.h"
#include "core/formats/TableTokens.h"
#include "platform/ByteReader.h"

#include <strings.h>

#include <algorithm>
#include <cstdlib>

namespace {

constexpr std::string_view EmptyCell = "****";
// Rows may leave their cells out, so a small file can stand for a table of any size.
constexpr size_t MostTextCells = 4 << 20;

CExoString ToString(std::string_view text) {
    return {text.data(), static_cast<int>(text.size())};
}

} // namespace

int C2DA::Load2DArray() {
    Clear();
    if (!m_resource || !m_resource->Demand()) {
        Warn("C2DA::Load2DArray: Failed to demand the 2DA ");
        return 0;
    }
    const bool binary = m_resource->IsBinary();
    const int loaded = Load2DArrayDataBytes(m_resource->Get2DADataPtr(), m_resource->Get2DASize(), binary);
    // Only a binary table still needs the resource, since a text table has copied what it uses.
    // The flag is set after loading, so the calls of Clear during the load can't release the
    // resource early.
    m_bResourceHeld = loaded && binary;
    if (!m_bResourceHeld)
        m_resource->Release();
    return loaded;
}

int C2DA::Load2DArray(const CExoString& workbook, const CExoString& worksheet) {
    const CExoString path = g_pExoBase->m_aliasList.ResolveFileName("Override4:\\" + workbook, RESTYPE_XLS);
    CExcelReader reader(path.CStr());
    if (!reader.FileIsOpen())
        return 0;
    // Emptied only once the workbook is open, so a missing workbook leaves the old table.
    // ParseFile may not touch the table at all, and then it has to be empty.
    Unload2DArray();
    reader.ParseFile(worksheet.CStr(), this);
    return 1;
}

int C2DA::Load2DArrayDataBytes(const char* data, uint32_t size, int binary) {
    Clear();
    // Either reader may stop halfway with some rows added, which is why a failure clears the table
    // again.
    const bool loaded = binary ? ReadBinary(ByteReader(data, size)) : ReadText({data, size});
    if (!loaded)
        Clear();
    return loaded;
}

void C2DA::Warn(const char* message) const {
    CExoString name;
    m_name.CopyToString(name);
    CExoDebug::Warning(__LINE__, __FILE__, (message + name).CStr());
}

bool C2DA::ReadText(std::string_view text) {
    // Resources from a resource image are padded with zeros.
    TableTokens tokens(text.substr(0, text.find('\0')));
    std::string_view token;
    m_sDefault = ToString(tokens.ReadDefaultLine());
    while (tokens.Next(token))
        m_columns.Add(ToString(token).LowerCase());
    if (m_columns.Count() == 0)
        return false;

    // All cells that are left out share the first text.
    if (m_sDefault.CStr() != EmptyCell)
        m_ownTexts.assign(m_sDefault.CStr(), m_sDefault.CStr() + m_sDefault.GetLength());
    // This NUL is needed even without a default, so that offset 0 is always a valid text. With the
    // default "5" the buffer holds two bytes, and the first cell's text begins at offset 2.
    m_ownTexts.push_back('\0');

    while (tokens.GoToNextLine()) {
        // The number of cells once this row is complete: with 3 columns, 3 after the first row and
        // 6 after the second.
        const size_t rowEnd = m_cells.size() + m_columns.Count();
        if (rowEnd > MostTextCells) {
            Warn("C2DA::Load2DArray(): Too many cells in 2DA ");
            return false;
        }
        tokens.Next(token);
        m_rows.Add(ToString(token).LowerCase());
        // Cells beyond the last column are not taken; SkipLine passes over them.
        while (m_cells.size() < rowEnd && tokens.Next(token))
            AddCell(token == EmptyCell ? "" : token);
        if (m_cells.size() < rowEnd)
            Warn("C2DA::Load2DArray(): No row data, using default value in 2DA ");
        // Offset 0 is the default's text, so the cells that are left out read as the default.
        m_cells.resize(rowEnd, 0);
        tokens.SkipLine();
    }
    // Set only now, because the buffer may move while it grows.
    m_pTexts = m_ownTexts.data();
    return m_rows.Count() > 0;
}

// The data holds the default and column labels up to a NUL, the number of rows, the row labels
// with a tab after each, a 16-bit offset for each cell, the size of the texts and the texts
// themselves.
bool C2DA::ReadBinary(ByteReader data) {
    const std::string_view all = ByteReader(data).Text(data.Left());
    const size_t labelsEnd = all.find('\0');
    if (labelsEnd == all.npos) {
        CExoDebug::Assert(__LINE__, __FILE__, nullptr);
        return false;
    }
    TableTokens tokens(all.substr(0, labelsEnd));
    std::string_view token;
    m_sDefault = ToString(tokens.ReadDefaultLine());
    while (tokens.Next(token))
        m_columns.Add(ToString(token));
    if (m_columns.Count() == 0)
        return false;

    data.Seek(labelsEnd + 1);
    const auto rowCount = data.Read<uint32_t>();
    // The row count comes from the data, so the loop also ends as soon as the reader runs out.
    for (uint32_t row = 0; row < rowCount && data.Ok(); ++row) {
        m_rows.Add(ToString(data.Text(all.substr(data.Position()).find('\t'))));
        data.Skip(1);
    }
    // Multiplied in 64 bits, as 70000 rows of 70000 columns would overflow 32. The check comes
    // before the resize, so memory is taken only for offsets that the data can hold.
    const uint64_t cellCount = uint64_t(m_rows.Count()) * m_columns.Count();
    if (!data.Ok() || cellCount > data.Left() / sizeof(uint16_t))
        return false;
    m_cells.resize(cellCount);
    for (uint32_t& cell : m_cells)
        cell = data.Read<uint16_t>();
    data.Skip(sizeof(uint16_t)); // the size of the texts
    const std::string_view texts = data.Text(data.Left());
    m_pTexts = texts.data();
    // Each offset must have a NUL at or after it, or reading the cell would run past the data. For
    // the texts "ab", NUL, "cd" the end is 3: offsets 0 to 2 pass, and 3 is refused.
    const size_t textsEnd = texts.rfind('\0') + 1; // 0 when no text ends
    return data.Ok() && std::ranges::all_of(m_cells, [&](uint32_t cell) { return cell < textsEnd; });
}

// The source must be another object, because this table is emptied before the first label is read.
// The default value isn't copied and stays empty.
void C2DA::CopyAsFixed(const I2DAProducer* source) {
    Unload2DArray();
    CExoString text;
    for (int column = 0; column < source->GetNumColumns(); ++column) {
        source->GetColumnLabel(column, &text);
        m_columns.Add(text);
    }
    for (int row = 0; row < source->GetNumRows(); ++row) {
        source->GetRowLabel(row, &text);
        m_rows.Add(text);
        for (int column = 0; column < m_columns.Count(); ++column) {
            source->GetCExoStringEntry(row, column, &text);
            AddCell(text.CStr());
        }
    }
    m_pTexts = m_ownTexts.data();
}

// The offset is noted before the text is appended: with 2 bytes in the buffer, "12" gets offset 2
// and the buffer grows to 5. Callers set m_pTexts when all cells are in.
void C2DA::AddCell(std::string_view text) {
    m_cells.push_back(static_cast<uint32_t>(m_ownTexts.size()));
    m_ownTexts.insert(m_ownTexts.end(), text.begin(), text.end());
    m_ownTexts.push_back('\0');
}

void C2DA::Clear() {
    m_sDefault = CExoString();
    m_rows = m_columns = {};
    m_cells = {};
    m_ownTexts = {};
    m_pTexts = nullptr;
    // Testing and resetting the flag in one step gives one release for each demand, however often
    // Clear runs.
    if (std::exchange(m_bResourceHeld, false))
        m_resource->Release();
}

void C2DA::Unload2DArray() {
    // Remembered here because Clear resets the flag.
    const bool held = m_bResourceHeld;
    Clear();
    if (held)
        SetResRef(CResRef());
}

const char* C2DA::FindCell(int row, int column) const {
    if (row < 0 || row >= m_rows.Count() || column < 0 || column >= m_columns.Count())
        return nullptr;
    // In a table of 4 columns, row 2 and column 1 lie at entry 9.
    return m_pTexts + m_cells[size_t(row) * m_columns.Count() + column];
}

int C2DA::GetCExoStringEntry(int row, int column, CExoString* out) const {
    const char* cell = FindCell(row, column);
    *out = cell ? CExoString(cell) : m_sDefault;
    // A cell left out of a text table points to the default's text, so it gives 1 unless that text
    // is empty.
    return cell && *cell;
}

// A label that isn't found becomes -1, for which FindCell returns null, so the read gives the
// default and 0.
int C2DA::GetCExoStringEntry(const CExoString& row, const CExoString& column, CExoString* out) const {
    return GetCExoStringEntry(GetRowIndex(row), GetColumnIndex(column), out);
}

int C2DA::GetCExoStringEntry(int row, const CExoString& column, CExoString* out) const {
    return GetCExoStringEntry(row, GetColumnIndex(column), out);
}

int C2DA::GetCExoStringEntry(const CExoString& row, int column, CExoString* out) const {
    return GetCExoStringEntry(GetRowIndex(row), column, out);
}

int C2DA::GetINTEntry(int row, int column, int* out) const {
    const char* cell = FindCell(row, column);
    *out = cell ? static_cast<int>(std::strtol(cell, nullptr, 0)) : m_sDefault.AsINT();
    return cell && *cell;
}

int C2DA::GetINTEntry(const CExoString& row, const CExoString& column, int* out) const {
    return GetINTEntry(GetRowIndex(row), GetColumnIndex(column), out);
}

int C2DA::GetINTEntry(int row, const CExoString& column, int* out) const {
    return GetINTEntry(row, GetColumnIndex(column), out);
}

int C2DA::GetINTEntry(const CExoString& row, int column, int* out) const {
    return GetINTEntry(GetRowIndex(row), column, out);
}

int C2DA::GetFLOATEntry(int row, int column, float* out) const {
    const char* cell = FindCell(row, column);
    *out = cell ? std::strtof(cell, nullptr) : m_sDefault.AsFLOAT();
    return cell && *cell;
}

int C2DA::GetFLOATEntry(int row, const CExoString& column, float* out) const {
    return GetFLOATEntry(row, GetColumnIndex(column), out);
}

int C2DA::Labels::Find(const CExoString& label) const {
    const auto isEqual = [&](const CExoString& other) { return strcasecmp(other.CStr(), label.CStr()) == 0; };
    // The bound also covers an empty list. With duplicate labels the remembered one is still the
    // first, since labels are only appended.
    if (m_lastFound < m_labels.size() && isEqual(m_labels[m_lastFound]))
        return static_cast<int>(m_lastFound);
    const auto found = std::ranges::find_if(m_labels, isEqual);
    if (found == m_labels.end())
        return -1;
    m_lastFound = found - m_labels.begin();
    return static_cast<int>(m_lastFound);
}

CExoString C2DA::Labels::Get(int index) const {
    return index >= 0 && index < Count() ? m_labels[index] : CExoString();
}
