#pragma once

// One gem: a copy of its definition, with up to three effects that work on the player while it is set in the
// amulet. A gem belongs either to the player's list of gems or to the amulet.

#include "core/resources/CResRef.h"

#include <vector>

class CPlayerCreature;
class CResGFF;
struct CResStruct;

struct CGemEffect {
    int32_t m_nType = 0; // a row of the table of effects
    int32_t m_nValue = 0;
    int32_t m_nCurrentValue = 0;
    float m_fDuration = 0; // in seconds
};

class CGem {
public:
    static constexpr int NoGem = -1;

    CGem() = default;
    // An unused gem of this row of the table of gems, or an empty one when there is no such row.
    explicit CGem(int gemIndex);

    // Both use the struct "Gem" within the one given, and give 1 on success.
    int Save(CResGFF* file, CResStruct* owner) const;
    int Load(CResGFF* file, CResStruct* owner);

    // An empty name gives the model of an ordinary pile.
    void SetModel(const CExoString& model);
    // Takes the gem's index, texts, pictures and price from its row of the table of items.
    void ReadItem(int itemRow);

    void OnEquip(CPlayerCreature* player) const;
    void OnUnequip(CPlayerCreature* player) const;

    bool CheckIsUsed() const;
    // No kind of gem is bound to the amulet for good.
    bool GetIsPermanent() const { return false; }
    bool IsCombatOnly() const;

    int32_t m_nItemId = 0;
    int32_t m_nGemIndex = NoGem;
    int32_t m_nNameStrRef = 0;
    int32_t m_nDescStrRef = 0;
    CResRef m_Icon;
    CExoString m_sModel;
    int32_t m_nCost = 0;
    int32_t m_nLevel = 0;
    int32_t m_nUpgradeCost = 0;
    int32_t m_nUpgrade = 0; // the gem that this one can be made into
    int32_t m_nUniqueSet = 0;
    std::vector<CGemEffect> m_EffectList;
    int32_t m_nMinAlignment = 0;
    int32_t m_nMaxAlignment = 0;
    int32_t m_nAlignmentStrRef = 0; // what a player of the wrong alignment is told
};
