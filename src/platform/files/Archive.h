#pragma once

// Packed archives (.obb): many files in one, each stored as it is or compressed in chunks.
//
// The index is at the end of the archive, and is read once and validated against the archive's length. A
// compressed file's own description is validated when it is opened. An archive may be used from several
// threads at once, each opened file from one.

#include "platform/files/Streams.h"

#include <string>
#include <unordered_map>

namespace PLX::ObbVfs {

struct FileMetadata {
    std::string path; // as FsApi::normalizePath makes it
    uint64_t offset;
    uint64_t uncompressedSize;
    uint64_t compressedSize;
};

bool compressed(const FileMetadata& file);

class ReadVfs {
public:
    // Null when the index can't be read.
    static std::unique_ptr<ReadVfs> Open(std::shared_ptr<Streams::Stream> archive);

    const std::unordered_map<std::string, FileMetadata>& fileMetadataUOMap() const { return m_index; }

    // Null for a path that isn't in the index. The comparison is exact.
    const FileMetadata* lookup(const std::string& path) const;
    // Null for a damaged file.
    std::unique_ptr<Streams::Stream> open(const FileMetadata& file) const;

private:
    std::shared_ptr<Streams::Stream> m_archive;
    std::unordered_map<std::string, FileMetadata> m_index;
};

} // namespace PLX::ObbVfs
