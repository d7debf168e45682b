#pragma once

// The definitions of all gems, one for each row of the table of gems. The application makes the one instance
// once the rules are loaded, and again after a reboot.

#include "game/player/gems/CGem.h"

class C2DA;

class CGemRepository {
public:
    CGemRepository() { LoadGem2DA(); }

    int GetGemCount() const { return static_cast<int>(m_gems.size()); }
    // Copies a definition. False, with the gem unchanged, for an index that there isn't.
    bool GetGemByIndex(int index, CGem* out) const;

private:
    void LoadGem2DA();
    static void AddEffect(CGem& gem, const C2DA& table, const char* column);

    std::vector<CGem> m_gems;
};
