#pragma once

// A creature's template ("CRE "): what stays the same through its life, unless a script overrides it.

#include "core/math/Vector.h"
#include "game/world/ObjectTemplate.h"

class CResCreature final : public ObjectTemplate {
public:
    static constexpr uint32_t UsualStatBase = 10;

    explicit CResCreature(const CResRef& name);

    uint8_t m_nGender = 0;
    int32_t m_nAppearance = 0;
    int32_t m_nHeadType = -1; // -1: the first head that fits the body
    Vector m_vDecalTint{1, 1, 1};
    uint32_t m_nHealthBase = UsualStatBase;
    uint32_t m_nChiBase = UsualStatBase;
    uint32_t m_nFocusBase = UsualStatBase;
    uint32_t m_nDrunkBase = UsualStatBase;
    CExoString m_sSoundSet;
    uint32_t m_nExperienceValue = 0;
    int32_t m_nRank = 0; // a row of RulesTable::Ranks
    int32_t m_nAutoBalance = 0;
};
