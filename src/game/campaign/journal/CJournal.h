#pragma once

// The quests that the player has been given, the oldest first. The player's creature owns the journal, and
// saves each quest as an element of its list "Journal". A quest never leaves the journal.

#include "game/campaign/journal/CQuest.h"

class CResGFF;
struct CResStruct;

class CJournal {
public:
    // Both give null for a quest that is missing or damaged. For a quest that the journal has already, they
    // give that one.
    CQuest* AddQuest(const CResRef& resource);
    CQuest* AddQuest(CResStruct* saved, CResGFF* gff);
    // 0 for an index out of range, and for an element that the file doesn't have.
    int SaveQuest(CResStruct* element, CResGFF* gff, int index) const;
    // Makes the quest inactive. 0 when the journal doesn't have it.
    int RemoveQuest(const CResRef& resource);

    int GetQuestCount() const { return static_cast<int>(m_quests.size()); }
    // All three give null when there is none; the first two also warn. The sorted order is the journal's own.
    CQuest* GetQuest(int index, int sorted = 0) const;
    // The name may be given as the words that the player reads.
    CQuest* GetQuestByName(const CExoLocString& name) const;
    CQuest* GetQuestByResRef(const CResRef& resource) const;

private:
    CQuest* Append(const CResRef& resource, std::unique_ptr<CQuest> quest);

    std::vector<std::unique_ptr<CQuest>> m_quests;
};
