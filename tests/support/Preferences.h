#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>

// Stores the player's preferences of this test, as JSON. Most are read once: write them first.
inline void WritePreferences(const char* json) {
    const auto folder = std::filesystem::path(getenv("XDG_CONFIG_HOME")) / "brelvandor";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "preferences.json") << json;
}
