#pragma once

// A fighting style as one creature has it: what it has learned of the style, the factors that the style puts
// on its stats, its resistances, and the models of the style's weapons.

#include "core/base/CExoString.h"
#include "core/resources/CResRef.h"
#include "game/world/CObjectId.h"

#include <memory>
#include <span>
#include <vector>

class CAnimBase;
class CCdTree;
class CResGFF;
struct CResStruct;

// The part that is plain values. The members are named after their fields in a save.
class CStyleDescriptorSimple {
public:
    // A removed style keeps its place in the creature's list, with this bit set in its number.
    static constexpr int32_t RemovedBit = INT32_MIN;

    void Init(int style, uint8_t school);
    int Load(CResGFF* file, CResStruct* fields);
    int Save(CResGFF* file, CResStruct* fields) const;

    bool IsValid() const { return m_nStyleId >= 0; }
    void MarkRemoved() { m_nStyleId |= RemovedBit; }

    int32_t m_nStyleId = RemovedBit;
    uint8_t m_nStyleSchool = 0;
    uint8_t m_nStyleLevel = 1;
    uint32_t m_nStyleAdvanceInfo = 0; // the bits that moves may ask for
    uint64_t m_nStyleLevelInfo = 0;   // the options bought: 5 bits for each of 12 rows

    // The factors on what a move costs, on what it deals, and on what a block absorbs.
    float m_fStyleHealthMod = 1, m_fStyleChiMod = 1, m_fStyleFocusMod = 1, m_fStyleDrunkMod = 1;
    float m_fStyleHealthOpp = 1, m_fStyleChiOpp = 1, m_fStyleFocusOpp = 1, m_fStyleDrunkOpp = 1;
    float m_fStyleEffectOpp = 1;
    float m_fStyleHealthBlk = 1, m_fStyleChiBlk = 1, m_fStyleFocusBlk = 1, m_fStyleDrunkBlk = 1;
    float m_fStyleEffectBlk = 1;

    int32_t m_nVisualEffect = -1; // the crust of a move that names none
    CExoString m_sVisualEffectNode;
    int32_t m_nImpactEffect = -1;
    float m_fSpeedMult = 1;
    float m_fHealSpeed = 1;
    float m_fChiHealCost = 1;
    float m_fTimeSpentInStyle = 0; // seconds
    float m_fChiChMult = 1;
    int32_t m_nNameRef = -1;
    int32_t m_nDescRef = -1;
    CExoString m_sIconRef;
    int32_t m_nDuration = 0; // the uses of a temporary style
    int32_t m_nWeaponCount = 0;
    CExoString m_sWeaponRef;
    int32_t m_nSecWeaponCount = 0;
    CExoString m_sSecWeaponRef;
    float m_fDurationMult = 1, m_fRangeMult = 1, m_fAOEMult = 1;
    int32_t m_nFillByChoices = 0; // the options bought have still to be applied
    bool m_bFirstLoad = true;     // the values of the style list have still to be taken

protected:
    void TakeGroupValues();
    void TakeGroupSecondaryWeapons();
};

struct CStyleResist {
    int32_t m_nStyle; // the kind of attack: a "ResistanceID"
    float m_fAmount;  // the percent that is taken off the damage
};

// The numbers by which effects name a descriptor's values.
enum class StyleStat : int {
    HealthMod = 0,
    ChiMod = 1,
    FocusMod = 2,
    DrunkMod = 3,
    HealthOpp = 4,
    ChiOpp = 5,
    FocusOpp = 6,
    DrunkOpp = 7,
    EffectOpp = 8,
    HealthBlk = 9,
    ChiBlk = 10,
    FocusBlk = 11,
    DrunkBlk = 12,
    EffectBlk = 13,
    SpeedMult = 14,
    HealSpeed = 15,
    ChiChMult = 16,
    RangeMult = 17,
    DurationMult = 18,
    AOEMult = 19,
    ChiHealCost = 20,
    FirstResistance = 1000, // plus the kind
};

// A copy shares the weapons' models.
class CStyleDescriptor : public CStyleDescriptorSimple {
public:
    // Begins the style at level 1. 0 when its weapons couldn't be loaded.
    int Init(int style, uint8_t school, int appearance);
    // 0 when the list of resistances is missing. Loading makes no models.
    int Load(CResGFF* file, CResStruct* fields);
    int Save(CResGFF* file, CResStruct* fields) const;

    // Null for a number that names nothing. A resistance's address holds until the next one is added.
    float* GetStatRef(StyleStat stat);
    // Sets the value or adds to it. A resistance that isn't there yet is added.
    float* ModStat(StyleStat stat, float value, bool set);
    void ModifyResistanceBasedOnAppearance(int appearance);
    // The percent that is taken off what this attacker deals in that style.
    int GetResistances(int attackerStyle, CObjectId attacker) const;

    // Notes which weapons LoadWeapon is to make, after the counts or the names have changed.
    int LoadWeaponDefinition();
    // Makes all weapons anew. When one fails there are none, and the result is 0.
    int LoadWeapon();
    // Gives up the primary weapons, or all of them.
    void Release();
    int FreeWeapon();
    // The present weapons live at least as long as the result does.
    std::shared_ptr<const void> AddRef() const;

    // These are empty while the weapons aren't loaded.
    std::span<const std::unique_ptr<CAnimBase>> GetWeaponModels() const;
    std::span<const std::unique_ptr<CAnimBase>> GetSecWeaponModels() const;
    std::span<CCdTree> GetWeaponCdTrees() const;
    std::span<CCdTree> GetSecWeaponCdTrees() const;

    CResRef m_LoadedWeaponRef;
    int m_nLoadedWeaponCount = 0;
    CResRef m_LoadedSecWeaponRef;
    int m_nLoadedSecWeaponCount = 0;
    std::vector<CStyleResist> m_lResistances;

private:
    struct Weapons;

    void TakeResistances(int row);

    std::shared_ptr<Weapons> m_pWeapons, m_pSecWeapons;
};
