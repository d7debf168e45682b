#pragma once

// What the player has done so far: kills, tallies, and the entries that scripts keep for the screens.

#include <cstdint>
#include <vector>

class CResGFF;
struct CResStruct;

struct CDefeatedCreature {
    int32_t m_nAppearance = 0;
    int32_t m_nKills = 0;
};

struct CSynergyStorage {
    int32_t m_nSynergy = 0;
    int32_t m_nValue = 0;
};

struct CStatEntry {
    int32_t m_nStrRef = 0; // the entry's text, which is also its id
    int32_t m_nValue = 0;
};

class CPlayerStats {
public:
    // Makes an entry for each row of the table of defeated creatures.
    CPlayerStats();

    // Sets the value of the entry with this id, which is added when there is none.
    void AddEntry(uint32_t id, int value);
    void RemoveEntry(uint32_t id);
    void IncrementDeathCounter(int appearance);

    int Save(CResGFF* file, CResStruct* owner) const;
    int Load(CResGFF* file, CResStruct* owner);

    int32_t m_nKills = 0;
    std::vector<CDefeatedCreature> m_lstDefeatedCreatures;
    std::vector<CSynergyStorage> m_lstSynergies;
    int32_t m_nHits = 0;
    int32_t m_nHitChances = 0;
    int32_t m_nSuccesses = 0;
    int32_t m_nSuccessChances = 0;
    int32_t m_nHighScore = 0;
    std::vector<CStatEntry> m_lstEntries;
    int32_t m_nRomance = 0;

private:
    static void ForEachCounter(auto& stats, auto visit);
};
