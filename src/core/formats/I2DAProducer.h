#pragma once

// Any source of a table: labelled rows and columns of texts. Rows and columns count from 0.

class CExoString;

class I2DAProducer {
public:
    virtual ~I2DAProducer() = default;
    virtual int GetNumColumns() const = 0;
    virtual int GetNumRows() const = 0;
    // 1 when the cell holds a text that isn't empty.
    virtual int GetCExoStringEntry(int row, int column, CExoString* out) const = 0;
    virtual void GetColumnLabel(int column, CExoString* out) const = 0;
    virtual void GetRowLabel(int row, CExoString* out) const = 0;
};
