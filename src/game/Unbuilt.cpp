/*
 * Remembers logged names by their text, so a repeated name stays silent.
 */
#include "game/Unbuilt.h"

#include "core/base/Log.h"

#include <set>
#include <string>

void Unbuilt(const char* what) {
    static std::set<std::string> logged;
    if (logged.insert(what).second)
        LogLine("Not built yet: %s", what);
}
