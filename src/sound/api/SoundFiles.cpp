/*
 * Lists the override folders and reads whole sound files into memory.
 */
#include "sound/api/SoundFiles.h"

#include "engine/Hooks.h"

#include <cstdio>

std::vector<std::string> OverrideFolders() {
    std::vector<std::string> folders;
    // The number of folders found so far is the next index to ask for, and the first null ends the
    // list.
    while (const char* folder = g_engineHooks.overridePath(static_cast<int>(folders.size())))
        folders.emplace_back(folder);
    return folders;
}

std::optional<std::string> ReadSoundFile(const std::string& path) {
    FILE* file = fopen(path.c_str(), "rb");
    if (!file)
        return std::nullopt;
    std::string contents;
    char block[16384];
    while (const size_t count = fread(block, 1, sizeof(block), file))
        contents.append(block, count);
    fclose(file);
    return contents;
}
