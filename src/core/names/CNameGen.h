#pragma once

// Generates names letter by letter, from the probability of each letter after the two before it. It uses the
// base library's random numbers, so a seed always gives the same names.

#include "core/names/CResLTR.h"
#include "core/resources/CResHelper.h"

class CNameGen : public CResHelper<CResLTR, RESTYPE_LTR> {
public:
    static constexpr uint16_t TableFamiliar = 0xFFFE, TableAnimal = 0xFFFF;

    ~CNameGen() override { Unload(); }

    // Reads a letter table. 0 when it doesn't exist.
    int LoadNameTable(const CExoString& name);

    // Table 0 is "china" and 1 "japan"; the kind is 0 male, 1 female or 2 a family's name. Empty for what
    // doesn't exist.
    CExoString GetRandomName(uint16_t table, uint8_t kind);
    // From the table that was loaded last. No name of the table "NameFilter" comes out.
    CExoString GetRandomName();

private:
    void Unload();

    bool m_bLoaded = false;
};
