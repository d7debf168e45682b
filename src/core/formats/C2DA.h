#pragma once

// Tables of the game's rules: texts in labelled rows and columns, read as text, integer or number.
//
// Labels are found ignoring case. A read always sets its out value. A cell outside the table, or under a
// label that isn't there, reads as the table's default value with the result 0; an empty cell reads as 0 or
// "" with the result 0; everything else gives 1, also a text that is no number, which reads as 0.

#include "core/formats/CRes2DA.h"
#include "core/formats/I2DAProducer.h"
#include "core/resources/CResHelper.h"

#include <string_view>
#include <vector>

class ByteReader;

class C2DA : public CResHelper<CRes2DA, RESTYPE_2DA>, public I2DAProducer {
public:
    C2DA() = default;
    // Binds the table to its resource; Load2DArray() reads it.
    explicit C2DA(const CResRef& name, int request = 0) { SetResRef(name, request); }
    ~C2DA() override { Unload2DArray(); }

    // Reads the bound resource. 1 on success; otherwise the table is empty.
    int Load2DArray();
    // Reads a worksheet of a workbook in the override folder. 0 when there is no such workbook; a missing
    // worksheet gives an empty table.
    int Load2DArray(const CExoString& workbook, const CExoString& worksheet);
    // Reads what follows the header. The cells of a binary table stay where they are: the data must outlive
    // the table.
    int Load2DArrayDataBytes(const char* data, uint32_t size, int binary);
    // Takes over all labels and cells of another table.
    void CopyAsFixed(const I2DAProducer* source);
    // A table that was using its resource forgets the name too.
    void Unload2DArray();

    int GetNumColumns() const override { return m_columns.Count(); }
    int GetNumRows() const override { return m_rows.Count(); }
    // -1 when there is none.
    int GetColumnIndex(const CExoString& label) const { return m_columns.Find(label); }
    int GetRowIndex(const CExoString& label) const { return m_rows.Find(label); }
    // Empty outside the table.
    void GetColumnLabel(int column, CExoString* out) const override { *out = m_columns.Get(column); }
    void GetRowLabel(int row, CExoString* out) const override { *out = m_rows.Get(row); }

    int GetCExoStringEntry(int row, int column, CExoString* out) const override;
    int GetCExoStringEntry(const CExoString& row, const CExoString& column, CExoString* out) const;
    int GetCExoStringEntry(int row, const CExoString& column, CExoString* out) const;
    int GetCExoStringEntry(const CExoString& row, int column, CExoString* out) const;

    // Decimal, hexadecimal ("0x1F") or octal ("017"); what follows the number is ignored.
    int GetINTEntry(int row, int column, int* out) const;
    int GetINTEntry(const CExoString& row, const CExoString& column, int* out) const;
    int GetINTEntry(int row, const CExoString& column, int* out) const;
    int GetINTEntry(const CExoString& row, int column, int* out) const;

    int GetFLOATEntry(int row, int column, float* out) const;
    int GetFLOATEntry(int row, const CExoString& column, float* out) const;

private:
    class Labels {
    public:
        void Add(CExoString label) { m_labels.push_back(std::move(label)); }
        int Count() const { return static_cast<int>(m_labels.size()); }
        // The first that is equal, ignoring case, or -1.
        int Find(const CExoString& label) const;
        CExoString Get(int index) const;

    private:
        std::vector<CExoString> m_labels;
        // Callers tend to ask for the same label again and again.
        mutable size_t m_lastFound = 0;
    };

    bool ReadBinary(ByteReader data);
    bool ReadText(std::string_view text);
    void AddCell(std::string_view text);
    void Clear();
    void Warn(const char* message) const; // about this resource
    // Null outside the table.
    const char* FindCell(int row, int column) const;

    CExoString m_sDefault;
    Labels m_rows, m_columns;
    // Where each cell's text begins, row by row. The texts end in NUL and lie in the resource or are our own.
    std::vector<uint32_t> m_cells;
    const char* m_pTexts = nullptr;
    std::vector<char> m_ownTexts;
    bool m_bResourceHeld = false;
};
