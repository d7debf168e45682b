#pragma once

// The fields of one struct of a GFF, for loaders that take a default for whatever is missing.
//
//     for (const GffFields& item : GffFields(gff).List("Items"))
//         Add(item.Name("Template"), item.Byte("Count", 1));
//
// It borrows the GFF.

#include "core/formats/CResGFF.h"

#include <vector>

class GffFields {
public:
    // The top-level struct.
    explicit GffFields(const CResGFF& gff)
        : m_gff(&gff) {
        gff.GetTopLevelStruct(&m_struct);
    }
    GffFields(const CResGFF& gff, CResStruct owner)
        : m_gff(&gff)
        , m_struct(owner) {}

    uint8_t Byte(GffLabel label, uint8_t otherwise = 0) const {
        return Read(&CResGFF::ReadFieldBYTE, label, otherwise);
    }
    int32_t Int(GffLabel label, int32_t otherwise = 0) const {
        return Read(&CResGFF::ReadFieldINT, label, otherwise);
    }
    uint64_t DWord64(GffLabel label, uint64_t otherwise = 0) const {
        return Read(&CResGFF::ReadFieldDWORD64, label, otherwise);
    }
    float Float(GffLabel label, float otherwise = 0) const {
        return Read(&CResGFF::ReadFieldFLOAT, label, otherwise);
    }
    CResRef Name(GffLabel label) const { return Read(&CResGFF::ReadFieldCResRef, label, CResRef()); }
    CExoString String(GffLabel label) const {
        return Read(&CResGFF::ReadFieldCExoString, label, CExoString());
    }
    CExoLocString Localized(GffLabel label) const {
        return Read(&CResGFF::ReadFieldCExoLocString, label, CExoLocString());
    }

    // An element that is damaged is there all the same, and has no fields.
    std::vector<GffFields> List(GffLabel label) const {
        CResList list;
        m_gff->GetList(&list, &m_struct, label);
        std::vector<GffFields> elements(m_gff->GetListCount(&list), GffFields(*m_gff, CResStruct()));
        for (uint32_t i = 0; i < elements.size(); ++i)
            m_gff->GetListElement(&elements[i].m_struct, &list, i);
        return elements;
    }

private:
    template <class Reader, class T>
    T Read(Reader reader, GffLabel label, const T& otherwise) const {
        int found;
        return (m_gff->*reader)(&m_struct, label, found, otherwise);
    }

    const CResGFF* m_gff;
    CResStruct m_struct;
};
