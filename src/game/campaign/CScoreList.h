#pragma once

// A score board that scripts keep. The game's data may bring one with entries; once it has been saved, the
// copy in the working folder counts, and travels with that folder into saves.

#include "core/base/CExoLocString.h"

#include <vector>

struct CScoreEntry {
    CExoLocString m_sName;
    int m_nScore;
};

class CScoreList {
public:
    // Appends the board's entries and sorts the list by score. 0 when there is no such board.
    int Load(const CExoString& board, int ascending);
    // After 0 the board is as it was.
    int Save(const CExoString& board) const;

    // Appends without sorting.
    void Add(CScoreEntry entry) { m_entries.push_back(std::move(entry)); }
    void Clear() { m_entries.clear(); }
    const std::vector<CScoreEntry>& GetEntries() const { return m_entries; }
    // The index of the lowest entry whose score is at least this one, or -1.
    int GetPosition(int score) const;

private:
    std::vector<CScoreEntry> m_entries;
    bool m_bAscending = true;
};
