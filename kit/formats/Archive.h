#pragma once

// Packed archives (.obb), which hold any files under the paths that the game opens them by.

#include "kit/Bytes.h"

namespace kit {

struct ArchivedFile {
    std::string path; // from the game's folder on: "data/tables.bif"; case and '\' don't matter
    Bytes data;
    bool compress = true; // otherwise the data is stored as it is, and so is data that wouldn't get smaller
};

// Compressed files are cut into chunks of `chunkSize` bytes: a seek costs the game one chunk at the most.
Bytes WriteArchive(const std::vector<ArchivedFile>& files, uint64_t chunkSize = 64 * 1024);

} // namespace kit
