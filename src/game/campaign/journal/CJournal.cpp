/*
 * Adds quests to the player's journal, finds them and saves them. Both ways in, from a quest
 * resource and from a saved element, look for the quest by its resource name first and then hand
 * what they loaded to one shared step, which stores it or logs the failure. Each quest sits behind
 * its own unique_ptr, so a pointer given out stays good when the vector grows.
 */
#include "game/campaign/journal/CJournal.h"

#include "core/base/CExoBase.h"
#include "core/base/Log.h"
#include "core/formats/CTlkTable.h"
#include "game/world/SavedFields.h"
#include "platform/win32/windows.h"

#include <bit>

namespace {

constexpr uint8_t Male = 0;
constexpr uint8_t Female = 1;

// Leaves the talk table with the gender that it had.
CExoString WordsOf(const CExoLocString& text, uint8_t gender) {
    CTlkTable* table = g_pExoBase->m_pTalkTable;
    const uint8_t before = table ? table->m_nGender : Male;
    CExoString words = text.GetString(gender);
    if (table)
        table->m_nGender = before;
    return words;
}

// Falls back on comparing the words, so that a name given as plain text can match one given by
// string reference. Empty words match nothing, or two names without text would count as the same
// quest.
bool ReadAlike(const CExoLocString& first, const CExoLocString& second) {
    const auto alikeFor = [&](uint8_t gender) {
        const CExoString words = WordsOf(first, gender);
        return !words.IsEmpty() && words == WordsOf(second, gender);
    };
    return first.QuickCompare(second) || alikeFor(Male) || alikeFor(Female);
}

uint64_t Now() {
    FILETIME time;
    GetSystemTimeAsFileTime(&time);
    // FILETIME is two 32-bit halves, the low one first, which is how Windows lays out a 64-bit
    // number.
    return std::bit_cast<uint64_t>(time);
}

} // namespace

CQuest* CJournal::AddQuest(const CResRef& resource) {
    if (CQuest* known = GetQuestByResRef(resource))
        return known;
    CResGFF gff(RESTYPE_QST, "QST ", resource);
    CQuest* quest = Append(resource, gff.IsLoaded() ? CQuest::Load(resource, SavedFields::Top(gff)) : nullptr);
    // Only a quest that is new to the journal is stamped here; a saved one keeps the stamp in its
    // fields.
    if (quest)
        quest->m_nTimeStamp = Now();
    return quest;
}

CQuest* CJournal::AddQuest(CResStruct* saved, CResGFF* gff) {
    const SavedFields fields(gff, saved);
    const CResRef resource = fields.Value<CResRef>("QuestResRef");
    // The quest in the journal wins, and the rest of the saved fields is ignored.
    if (CQuest* known = GetQuestByResRef(resource))
        return known;
    return Append(resource, resource.IsValid() ? CQuest::Load(resource, fields) : nullptr);
}

CQuest* CJournal::Append(const CResRef& resource, std::unique_ptr<CQuest> quest) {
    if (quest)
        return m_quests.emplace_back(std::move(quest)).get();
    LogLine("The quest %s is missing or damaged\n", resource.GetResRefStr());
    return nullptr;
}

int CJournal::SaveQuest(CResStruct* element, CResGFF* gff, int index) const {
    if (index < 0 || index >= GetQuestCount() || gff->GetFieldCount(element) < 0)
        return 0;
    SavedFields fields(gff, element);
    m_quests[index]->Save(fields);
    return 1;
}

int CJournal::RemoveQuest(const CResRef& resource) {
    CQuest* quest = GetQuestByResRef(resource);
    // Clearing the flag instead of erasing keeps the indices of the other quests unchanged.
    if (quest)
        quest->m_bActive = false;
    return quest != nullptr;
}

CQuest* CJournal::GetQuest(int index, int) const {
    if (index >= 0 && index < GetQuestCount())
        return m_quests[index].get();
    CExoDebug::Warning(__LINE__, __FILE__, ("GetQuest(): There is no quest " + CExoString(index)).CStr());
    return nullptr;
}

CQuest* CJournal::GetQuestByName(const CExoLocString& name) const {
    // Of two quests that read alike, the older one is found.
    for (const auto& quest : m_quests)
        if (ReadAlike(quest->GetName(), name))
            return quest.get();
    CExoString warning;
    warning.Format("GetQuestByName(): Quest \"%s\" Not Found!", WordsOf(name, Male).CStr());
    CExoDebug::Warning(__LINE__, __FILE__, warning.CStr());
    return nullptr;
}

CQuest* CJournal::GetQuestByResRef(const CResRef& resource) const {
    for (const auto& quest : m_quests)
        if (quest->GetResRef() == resource)
            return quest.get();
    return nullptr;
}
