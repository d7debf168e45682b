#pragma once

#include "kit/formats/Archive.h"
#include "platform/files/ArchiveFileSystem.h"
#include "support/TemporaryFolder.h"

// Packs a folder into an archive in the game's data and mounts that, as the game does at its start. The files
// are then found below the folder's own name. The chunks are small, so that reads and seeks cross them.
inline void MountFolder(const std::filesystem::path& folder, const TemporaryFolder& data) {
    constexpr uint64_t ChunkSize = 16 * 1024;
    std::vector<kit::ArchivedFile> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file())
            files.push_back({entry.path().lexically_relative(folder.parent_path()),
                             kit::ToBytes(ReadWholeFile(entry.path()))});
    const std::string archive = data.Write("packed.obb", kit::WriteArchive(files, ChunkSize));
    PLX::FsApi::Obb::initVfsWithFiles(&archive, 1);
}
