#pragma once

// What a fight, or one foe, is worth: experience, silver, treasure and a chance of a power-up.
//
// The totals are paid out in passes, usually one for each foe that falls. The weight is the number of passes
// that are left.

#include "core/base/CExoString.h"

class C2DA;
class CGameObject;
class SavedFields;

class CRandomRewards {
public:
    // As the victory animation or music: the usual one.
    static constexpr int UsualVictory = -2;

    // Takes the object's tag as its name and, with m_bRefresh, loads that row of the area's table of rewards.
    void Load(CGameObject* owner);
    // A row that is there makes the record active. The table may be null.
    void Load(const C2DA* table, const CExoString& row);
    // The "RReward" fields of a save or a template.
    void SaveFields(SavedFields& fields) const;
    void LoadFields(const SavedFields& fields);

    // Pays the player the share of so many passes, and drops treasure and perhaps a power-up at the object.
    void DoRewardPass(CGameObject* victim, int passes);

    CExoString m_sName;
    int m_nExperience = 0;
    int m_nSilver = 0;
    int m_nTreasure = 0;    // the cost of all the items that may still drop
    int m_nTreasureCap = 0; // the most that one pass may drop; 0 sets no limit
    CExoString m_sPowerUpClass;
    int m_nPowerUpChance = 0; // in per cent
    int m_nWeight = 0;
    bool m_bRefresh = true;
    bool m_bWeightOverride = false; // The weight doesn't follow the number of foes.
    bool m_bActive = true;
    int m_nVictoryAnimation = UsualVictory;
    int m_nVictoryMusic = UsualVictory;
};
