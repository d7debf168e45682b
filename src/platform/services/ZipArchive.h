#pragma once

#include <filesystem>

namespace PLX {

// Packs everything below the folder. False when not all of it reached the archive, which is then of no use.
bool ZipFolder(const std::filesystem::path& folder, const std::filesystem::path& archive);

// Unpacks into the folder, over files that are there. False for a damaged or huge archive and for one that
// names a place outside the folder; some files may have been written by then, all of them inside.
bool UnzipArchive(const std::filesystem::path& archive, const std::filesystem::path& folder);

} // namespace PLX
