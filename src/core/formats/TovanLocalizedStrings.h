#pragma once

// A text file with one text on each line; a file may hold the lines of several languages one after another.

#include "core/base/CExoString.h"

#include <vector>

class TovanLocalizedStrings {
public:
    // A missing file has no lines.
    explicit TovanLocalizedStrings(char const* path, bool = false);

    int GetCount() const { return static_cast<int>(m_lines.size()); }
    // The line with its line break, for the player's language when each language has `stride` lines. Empty
    // behind the last line.
    CExoString GetString(int index, int stride) const;

private:
    std::vector<CExoString> m_lines;
};
