/*
 * Reads a board into a list sorted by score, finds a score's place in it and writes it back to the
 * working folder. Load settles both the order and the direction, and GetPosition relies on them.
 */
#include "game/campaign/CScoreList.h"

#include "core/base/CExoBase.h"
#include "game/world/SavedFields.h"
#include "game/campaign/saves/SaveStore.h"
#include "platform/files/Paths.h"

#include <algorithm>

// Separators, colons and dots are refused, so a name can't lead out of the folder: "race" passes,
// "a/race" doesn't.
static bool IsBoardName(const CExoString& board) {
    const std::string_view name = board.CStr();
    return !name.empty() && name.find_first_of("/\\:.") == name.npos;
}

// Success means that the file was loaded, not that it had entries, so a board saved empty still
// hides the shipped one.
static bool ReadEntries(CResGFF& gff, std::vector<CScoreEntry>& entries) {
    for (const SavedFields& entry : SavedFields::Top(gff).GetList("ScoreBoard"))
        entries.push_back({entry.Text("Name"), entry.Value<int>("Score")});
    return gff.IsLoaded();
}

int CScoreList::Load(const CExoString& board, int ascending) {
    m_bAscending = ascending;
    if (!IsBoardName(board))
        return 0;
    const CExoString path = g_pExoBase->m_aliasList.ResolveFileName(WorkingFolder + board, RESTYPE_GFF);
    CResGFF saved;
    if (PLX::PLX_GetPathType(path.CStr()) == PLX::PLX_PATH_FILE)
        saved.GetFileData(path.CStr());
    if (!ReadEntries(saved, m_entries))
        if (CResGFF shipped(RESTYPE_GFF, "GFF ", board); !ReadEntries(shipped, m_entries))
            return 0;
    // Equal scores keep the order in which they were read.
    std::ranges::stable_sort(
        m_entries, [&](int a, int b) { return m_bAscending ? a < b : a > b; }, &CScoreEntry::m_nScore);
    return 1;
}

int CScoreList::Save(const CExoString& board) const {
    CResGFF gff;
    CResStruct top;
    if (!IsBoardName(board) || !gff.CreateGFFFile(&top, "GFF "))
        return 0;
    auto entry = m_entries.begin();
    for (SavedFields& element : SavedFields(&gff, &top).AddList("ScoreBoard", m_entries.size(), 0)) {
        element.WriteText("Name", entry->m_sName);
        element.Write("Score", entry++->m_nScore);
    }
    const auto write = [&](const CExoString& folder) { return gff.WriteGFFFile(folder + board, RESTYPE_GFF); };
    return UpdateWorkingFolder(write) == SaveResult::Ok;
}

int CScoreList::GetPosition(int score) const {
    const int count = static_cast<int>(m_entries.size());
    for (int step = 0; step < count; ++step) {
        // Walks from the lowest score upwards in either direction. With 90, 70, 50 descending and
        // a score of 60, index 2 fails and index 1 is returned.
        const int index = m_bAscending ? step : count - 1 - step;
        if (m_entries[index].m_nScore >= score)
            return index;
    }
    return -1;
}
