/*
 * Keeps the player's tallies and moves them to and from a saved structure. The counters share one
 * list of labels in ForEachCounter, while the labels of the record lists stand in both Save and
 * Load and must agree. The constructor fills the kill list from the rules table, and Load merges
 * saved kills into it but replaces the other two lists.
 */
#include "game/player/CPlayerStats.h"

#include "game/world/SavedFields.h"
#include "game/world/TableRow.h"

#include <algorithm>

namespace {

constexpr uint32_t RecordStructId = 0;
constexpr int AppearanceColumn = 0;

// Each kind of record is a key and a value.
template <class Record>
void SaveRecords(SavedFields& fields, GffLabel list, GffLabel keyLabel, const std::vector<Record>& records) {
    // Walks along with the new elements, of which there are as many as records, so it can't run
    // past the end.
    auto record = records.begin();
    for (SavedFields& element : fields.AddList(list, records.size(), RecordStructId)) {
        // Takes the members in the order of their declaration, as the braces in LoadRecords do. A
        // record must therefore have two members, the key first.
        const auto& [key, value] = *record++;
        element.Write(keyLabel, key);
        element.Write("Data", value);
    }
}

template <class Record>
std::vector<Record> LoadRecords(const SavedFields& fields, GffLabel list, GffLabel keyLabel) {
    std::vector<Record> records;
    for (const SavedFields& element : fields.GetList(list))
        records.push_back({element.Value<int32_t>(keyLabel), element.Value<int32_t>("Data")});
    return records;
}

} // namespace

CPlayerStats::CPlayerStats() {
    for (int row = 0; row < RowCount(RulesTable::DefeatedCreatures); ++row)
        m_lstDefeatedCreatures.push_back(
            {TableRow(RulesTable::DefeatedCreatures, row).Int(AppearanceColumn)});
}

void CPlayerStats::AddEntry(uint32_t id, int value) {
    // Entries hold signed ids, so 4294967295 is kept as -1. RemoveEntry converts in the same way
    // and finds it again.
    const auto text = static_cast<int32_t>(id);
    if (const auto entry = std::ranges::find(m_lstEntries, text, &CStatEntry::m_nStrRef); entry != m_lstEntries.end())
        entry->m_nValue = value;
    else
        m_lstEntries.push_back({text, value});
}

void CPlayerStats::RemoveEntry(uint32_t id) {
    std::erase_if(m_lstEntries, [id](const CStatEntry& entry) { return entry.m_nStrRef == static_cast<int32_t>(id); });
}

// The total also counts a creature whose appearance isn't in the list, so it can exceed the sum of
// the entries.
void CPlayerStats::IncrementDeathCounter(int appearance) {
    ++m_nKills;
    for (CDefeatedCreature& defeated : m_lstDefeatedCreatures)
        if (defeated.m_nAppearance == appearance)
            ++defeated.m_nKills;
}

// A counter added here is both saved and loaded. A changed label no longer finds the value in
// existing saves.
void CPlayerStats::ForEachCounter(auto& stats, auto visit) {
    visit("Kills", stats.m_nKills);
    visit("Romance", stats.m_nRomance);
    visit("Hits", stats.m_nHits);
    visit("HitChances", stats.m_nHitChances);
    visit("Success", stats.m_nSuccesses);
    visit("SuccessChances", stats.m_nSuccessChances);
    visit("HighScore", stats.m_nHighScore);
}

int CPlayerStats::Save(CResGFF* file, CResStruct* owner) const {
    SavedFields fields(file, owner);
    ForEachCounter(*this, fields.Writer());
    SaveRecords(fields, "KillList", "App", m_lstDefeatedCreatures);
    SaveRecords(fields, "SynergyList", "Syn", m_lstSynergies);
    SaveRecords(fields, "ScriptList", "Ref", m_lstEntries);
    return 1;
}

// Saved kills go into the entries that the table has given, or the list would grow with each load.
int CPlayerStats::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    ForEachCounter(*this, fields.Reader());
    for (const CDefeatedCreature& saved : LoadRecords<CDefeatedCreature>(fields, "KillList", "App")) {
        const auto known =
            std::ranges::find(m_lstDefeatedCreatures, saved.m_nAppearance, &CDefeatedCreature::m_nAppearance);
        // An appearance that the table lacks is added. Otherwise the higher count stays: 3 known
        // and 5 saved give 5, and loading again still gives 5 rather than 10.
        if (known == m_lstDefeatedCreatures.end())
            m_lstDefeatedCreatures.push_back(saved);
        else
            known->m_nKills = std::max(known->m_nKills, saved.m_nKills);
    }
    m_lstSynergies = LoadRecords<CSynergyStorage>(fields, "SynergyList", "Syn");
    m_lstEntries = LoadRecords<CStatEntry>(fields, "ScriptList", "Ref");
    return 1;
}
