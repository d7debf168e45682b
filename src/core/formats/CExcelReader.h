#pragma once

// Tables out of spreadsheet workbooks in the binary format of 1997.
//
// The first row of a worksheet holds the labels of the columns, its first column those of the rows. Texts are
// read when their characters have 8 bits; others are empty.

#include "core/formats/COleReader.h"
#include "core/formats/I2DAProducer.h"

#include <string>
#include <string_view>
#include <vector>

class ByteReader;
class C2DA;

class CExcelReader : private I2DAProducer {
public:
    explicit CExcelReader(char const* path)
        : m_bOpen(m_document.OpenFile(path)) {}

    int FileIsOpen() const { return m_bOpen; }
    // Fills the table from a worksheet, found ignoring case; the last one when several have the name. Without
    // one, or when it would take too much memory, the table stays as it is.
    void ParseFile(char const* sheetName, C2DA* table);

private:
    using Texts = std::vector<std::string>;

    int GetNumColumns() const override;
    int GetNumRows() const override;
    int GetCExoStringEntry(int row, int column, CExoString* out) const override;
    void GetColumnLabel(int column, CExoString* out) const override;
    void GetRowLabel(int row, CExoString* out) const override;

    void ParseTable(ByteReader workbook, std::string_view sheetName, C2DA* table);
    void ReadWorksheet(ByteReader records);
    void ReadCells(uint16_t record, ByteReader body);
    void ReadCell(uint16_t record, ByteReader body, size_t row, size_t column);
    // Nothing happens when the record that the text comes from was too short.
    std::string* SetCell(const ByteReader& body, size_t row, size_t column, std::string text);

    COleReader m_document;
    int m_bOpen;
    Texts m_strings; // that cells share
    std::vector<Texts> m_cells;
    size_t m_cellBytes = 0;                // the memory that the cells have taken
    std::string* m_pFormulaCell = nullptr; // its text follows in a record of its own
};
