#pragma once

// The fields of one struct of a layout. A field that is missing or of another type gives the default, and
// numbers are brought into a range in which the GUI's arithmetic is safe.

#include "core/formats/CResGFF.h"

#include <optional>

class LayoutFields {
public:
    LayoutFields(const CResGFF* layout, CResStruct fields)
        : m_layout(layout)
        , m_fields(fields) {}

    std::optional<CResStruct> FindStruct(GffLabel label) const;
    std::optional<LayoutFields> Struct(GffLabel label) const;

    int32_t Int(GffLabel label, int32_t otherwise = 0) const;
    // A place or size in GUI units. It is cut to 16 bits.
    int32_t Units(GffLabel label) const;
    uint32_t Dword(GffLabel label, uint32_t otherwise) const;
    uint8_t Byte(GffLabel label, uint8_t otherwise = 0) const;
    // The lowest bit of a byte.
    bool Flag(GffLabel label, bool otherwise = false) const { return Byte(label, otherwise) & 1; }
    float Float(GffLabel label, float otherwise) const;
    Vector Color(GffLabel label, const Vector& otherwise) const;
    CResRef Name(GffLabel label, const CResRef& otherwise = {}) const;
    CExoString Text(GffLabel label) const;

private:
    const CResGFF* m_layout;
    CResStruct m_fields;
    mutable int m_found = 0;
};
