#pragma once

// A place in an area together with a direction to face, as scripts know it.

#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

class CResGFF;
struct CResStruct;

class CScriptLocation {
public:
    // Null changes nothing.
    void CopyScriptLocation(const CScriptLocation* source);
    // The comparison is exact. Null equals no location.
    bool Equals(const CScriptLocation* other) const;

    int SaveLocation(CResGFF* file, CResStruct* owner) const;
    int LoadLocation(CResGFF* file, CResStruct* owner);

    Vector m_vPosition{};
    Vector m_vOrientation{};
    CObjectId m_oidArea;
};
