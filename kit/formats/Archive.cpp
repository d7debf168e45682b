/*
 * Lays the regions of the files end to end and closes the archive with a zlib block, the index,
 * that says where each region stands. A compressed file repeats that shape on a smaller scale:
 * chunks first, then a block that describes them. Positions count from the start of the archive,
 * so a file is packed only once everything before it has been appended.
 */
#include "kit/formats/Archive.h"

#include <algorithm>
#include <stdexcept>
#include <zlib.h>

namespace kit {
namespace {

Bytes Deflate(std::span<const std::byte> data) {
    Bytes block(compressBound(data.size()));
    // Goes in as the room in the block and comes out as the length that was used, to which the
    // block is then cut.
    uLongf size = block.size();
    if (compress(reinterpret_cast<Bytef*>(block.data()), &size, reinterpret_cast<const Bytef*>(data.data()),
                 data.size()) != Z_OK)
        throw std::runtime_error("zlib can't compress a block");
    block.resize(size);
    return block;
}

// Writes a zlib block, followed by its own position in the archive and its inflated size.
Bytes EndBlock(uint64_t position, ByteWriter description) {
    const Bytes bytes = description.Take();
    return ByteWriter().Append(Deflate(bytes)).U64(position).U64(bytes.size()).Take();
}

// The data of a compressed file that will stand at `position`.
Bytes CompressInChunks(std::span<const std::byte> data, uint64_t chunkSize, uint64_t position) {
    ByteWriter chunks, table;
    const uint64_t fullChunks = data.size() / chunkSize;
    // Runs once more than there are full chunks, so the last entry may be empty: 131,072 bytes in
    // chunks of 65,536 give three entries, the third of size 0.
    for (uint64_t chunk = 0; chunk <= fullChunks; ++chunk) {
        const auto rest = data.subspan(chunk * chunkSize);
        const uint64_t begin = chunks.Size();
        if (!rest.empty())
            chunks.Append(Deflate(rest.first(std::min<uint64_t>(chunkSize, rest.size()))));
        // Unlike the file's position, these offsets count from the start of its own region.
        table.U64(begin).U64(chunks.Size() - begin);
    }
    const uint64_t size = chunks.Size();
    ByteWriter description;
    description.U64(position).U64(size).U64(data.size()).U64(chunkSize).U64(data.size() % chunkSize);
    description.U64(fullChunks + 1).Append(table.Take());
    return chunks.Append(EndBlock(position + size, std::move(description))).Take();
}

std::string ArchivePath(std::string path) {
    path = LowerCase(path);
    std::ranges::replace(path, '\\', '/');
    return path.starts_with("./") ? path.substr(2) : path;
}

} // namespace

Bytes WriteArchive(const std::vector<ArchivedFile>& files, uint64_t chunkSize) {
    if (chunkSize == 0)
        throw std::invalid_argument("an archive needs chunks of at least one byte");
    ByteWriter archive, index;
    index.U64(files.size());
    for (const ArchivedFile& file : files) {
        const uint64_t position = archive.Size();
        const std::string path = ArchivePath(file.path);
        Bytes packed = file.compress ? CompressInChunks(file.data, chunkSize, position) : Bytes();
        // The packed size includes the chunk table, which can outweigh the gain for small files.
        // The two sizes in the index are equal exactly when a file is stored.
        const bool stored = !file.compress || packed.size() >= file.data.size();
        const Bytes& region = stored ? file.data : packed;
        archive.Append(region);
        index.U64(path.size()).Text(path).U64(position).U64(file.data.size()).U64(region.size());
    }
    const uint64_t position = archive.Size();
    return archive.Append(EndBlock(position, std::move(index))).Take();
}

} // namespace kit
