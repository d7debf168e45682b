#include "game/Unbuilt.h"

#include <cstdio>
#include <set>
#include <string>

void Unbuilt(const char* what) {
    static std::set<std::string> logged;
    if (logged.insert(what).second)
        std::fprintf(stderr, "Not built yet: %s\n", what);
}
