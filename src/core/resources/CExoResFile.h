#pragma once

// A BIF file: the data of resources whose names stand in a key table.

#include "core/resources/CExoPackedFile.h"

class CExoResFile : public CExoPackedFile {
public:
    explicit CExoResFile(const CExoString& name)
        : CExoPackedFile(name, RESTYPE_BIF) {}

private:
    bool ReadPlaces() override;
};
