/*
 * Reads the index of a packed archive into a map from path to place and sizes, and opens single
 * files from it. Open checks each entry against the archive's length before it hands out the
 * object. The map doesn't change after that, so pointers from lookup stay valid as long as the
 * ReadVfs.
 */
#include "platform/files/Archive.h"

#include "platform/ByteReader.h"
#include "platform/files/ChunkCompressed.h"
#include "platform/files/EndBlock.h"

namespace PLX::ObbVfs {

// The index has no flag for this: equal sizes mean stored as it is.
bool compressed(const FileMetadata& file) {
    return file.uncompressedSize != file.compressedSize;
}

static FileMetadata ReadFileMetadata(ByteReader& in) {
    FileMetadata file;
    file.path = in.Text(in.Read<uint64_t>());
    file.offset = in.Read<uint64_t>();
    file.uncompressedSize = in.Read<uint64_t>();
    file.compressedSize = in.Read<uint64_t>();
    return file;
}

std::unique_ptr<ReadVfs> ReadVfs::Open(std::shared_ptr<Streams::Stream> archive) {
    const uint64_t archiveSize = archive->size();
    const auto bytes = Streams::readEndBlock(*archive, archiveSize);
    if (!bytes)
        return nullptr;
    auto vfs = std::make_unique<ReadVfs>();
    ByteReader in(*bytes);
    for (auto count = in.Read<uint64_t>(); count > 0; --count) {
        FileMetadata file = ReadFileMetadata(in);
        // The offset is checked first, so the subtraction can't wrap around as a sum could. In an
        // archive of 100 bytes, offset 90 leaves 10, and a size of 20 is refused.
        if (!in.Ok() || file.offset > archiveSize || file.compressedSize > archiveSize - file.offset)
            return nullptr;
        std::string path = file.path;
        vfs->m_index.emplace(std::move(path), std::move(file));
    }
    if (!in.Ok())
        return nullptr;
    vfs->m_archive = std::move(archive);
    return vfs;
}

const FileMetadata* ReadVfs::lookup(const std::string& path) const {
    const auto found = m_index.find(path);
    return found == m_index.end() ? nullptr : &found->second;
}

std::unique_ptr<Streams::Stream> ReadVfs::open(const FileMetadata& file) const {
    if (!compressed(file))
        return std::make_unique<Streams::Sub>(m_archive, file.offset, file.uncompressedSize);
    auto stream = Streams::ChunkCompressed::Stream::Open(m_archive, file.offset, file.compressedSize);
    // The file's own description has to agree with the index about the size.
    return stream && stream->size() == file.uncompressedSize ? std::move(stream) : nullptr;
}

} // namespace PLX::ObbVfs
