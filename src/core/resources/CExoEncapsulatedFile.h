#pragma once

// A MOD file: resources together with their names.

#include "core/resources/CExoPackedFile.h"

class CExoEncapsulatedFile : public CExoPackedFile {
public:
    explicit CExoEncapsulatedFile(const CExoString& name)
        : CExoPackedFile(name, RESTYPE_MOD) {}

private:
    bool ReadPlaces() override;
};
