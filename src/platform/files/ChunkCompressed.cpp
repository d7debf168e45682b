#include "platform/files/ChunkCompressed.h"

#include "platform/ByteReader.h"
#include "platform/files/EndBlock.h"

#include <algorithm>

namespace PLX::ObbVfs::Streams::ChunkCompressed {

uint64_t compressedChunkBegin(const StreamMetadata& metadata, uint64_t chunk) {
    return chunk < metadata.chunks.size() ? metadata.compressedBegin + metadata.chunks[chunk].begin : 0;
}

uint64_t compressedChunkSize(const StreamMetadata& metadata, uint64_t chunk) {
    return chunk < metadata.chunks.size() ? metadata.chunks[chunk].compressedSize : 0;
}

uint64_t uncompressedChunkSize(const StreamMetadata& metadata, uint64_t chunk) {
    if (chunk >= metadata.chunks.size())
        return 0;
    return chunk + 1 == metadata.chunks.size() ? metadata.lastChunkUncompressedSize
                                               : metadata.uncompressedChunkSize;
}

// Whether every chunk lies in the archive and the sizes agree with each other.
static bool IsValid(const StreamMetadata& metadata, uint64_t archiveSize) {
    const uint64_t fullChunks = metadata.chunks.size() - 1;
    const uint64_t chunkSize = metadata.uncompressedChunkSize;
    if (metadata.chunks.empty() || chunkSize == 0 || metadata.compressedBegin > archiveSize ||
        metadata.lastChunkUncompressedSize > chunkSize ||
        fullChunks > metadata.uncompressedSize / chunkSize ||
        fullChunks * chunkSize + metadata.lastChunkUncompressedSize != metadata.uncompressedSize)
        return false;
    const uint64_t space = archiveSize - metadata.compressedBegin;
    return std::all_of(metadata.chunks.begin(), metadata.chunks.end(), [&](const ChunkMetadata& chunk) {
        return chunk.begin <= space && chunk.compressedSize <= space - chunk.begin;
    });
}

static std::optional<StreamMetadata> ReadMetadata(Streams::Stream& archive, uint64_t end) {
    const auto bytes = readEndBlock(archive, end);
    if (!bytes)
        return std::nullopt;
    ByteReader in(*bytes);
    StreamMetadata metadata;
    metadata.compressedBegin = in.Read<uint64_t>();
    metadata.compressedSize = in.Read<uint64_t>();
    metadata.uncompressedSize = in.Read<uint64_t>();
    metadata.uncompressedChunkSize = in.Read<uint64_t>();
    metadata.lastChunkUncompressedSize = in.Read<uint64_t>();
    const auto count = in.Read<uint64_t>();
    if (!in.Ok() || count > in.Left() / sizeof(ChunkMetadata))
        return std::nullopt;
    metadata.chunks.resize(count);
    for (ChunkMetadata& chunk : metadata.chunks)
        chunk = in.Read<ChunkMetadata>();
    return IsValid(metadata, archive.size()) ? std::optional(std::move(metadata)) : std::nullopt;
}

std::unique_ptr<Stream> Stream::Open(std::shared_ptr<Streams::Stream> archive, uint64_t begin,
                                     uint64_t size) {
    auto metadata = ReadMetadata(*archive, begin + size);
    if (!metadata)
        return nullptr;
    return std::unique_ptr<Stream>(new Stream(std::move(archive), std::move(*metadata)));
}

Stream::Stream(std::shared_ptr<Streams::Stream> archive, StreamMetadata metadata)
    : m_archive(std::move(archive))
    , m_metadata(std::move(metadata))
    , m_compressor(*m_archive, compressedChunkBegin(m_metadata, 0), compressedChunkSize(m_metadata, 0),
                   uncompressedChunkSize(m_metadata, 0)) {}

void Stream::restartReadOnChunk(uint64_t chunk) {
    m_chunk = chunk;
    m_compressor.restartRead(compressedChunkBegin(m_metadata, chunk), compressedChunkSize(m_metadata, chunk),
                             uncompressedChunkSize(m_metadata, chunk));
}

size_t Stream::read(void* buffer, size_t count) {
    auto* out = static_cast<char*>(buffer);
    size_t total = 0;
    while (total < count) {
        if (m_compressor.offset() == m_compressor.size()) {
            if (m_chunk + 1 >= m_metadata.chunks.size())
                break;
            restartReadOnChunk(m_chunk + 1);
            continue;
        }
        const size_t moved = m_compressor.read(out + total, count - total);
        if (moved == 0)
            break;
        total += moved;
    }
    return total;
}

uint64_t Stream::offset() {
    return m_chunk * m_metadata.uncompressedChunkSize + m_compressor.offset();
}

void Stream::offset(uint64_t position) {
    if (position == offset())
        return;
    position = std::min(position, size());
    const uint64_t chunk =
        std::min<uint64_t>(position / m_metadata.uncompressedChunkSize, m_metadata.chunks.size() - 1);
    if (chunk != m_chunk)
        restartReadOnChunk(chunk);
    m_compressor.offset(position - chunk * m_metadata.uncompressedChunkSize);
}

Writer::Writer(Streams::Stream& base, uint64_t chunkSize)
    : m_base(base)
    , m_compressor(base) {
    m_metadata.compressedBegin = base.offset();
    m_metadata.uncompressedChunkSize = chunkSize;
}

size_t Writer::write(const void* data, size_t count) {
    const uint64_t chunkSize = m_metadata.uncompressedChunkSize;
    const uint64_t room = chunkSize - m_compressor.offset() % chunkSize;
    const size_t moved = m_compressor.write(data, std::min<uint64_t>(room, count));
    return moved < room || EndChunk(chunkSize) ? moved : 0;
}

bool Writer::EndChunk(uint64_t uncompressedSize) {
    const bool written = m_compressor.restartWrite();
    const uint64_t end = m_base.offset() - m_metadata.compressedBegin;
    m_metadata.chunks.push_back({m_metadata.compressedSize, end - m_metadata.compressedSize});
    m_metadata.compressedSize = end;
    m_metadata.uncompressedSize += uncompressedSize;
    return written;
}

bool Writer::finish() {
    m_metadata.lastChunkUncompressedSize = m_compressor.offset() % m_metadata.uncompressedChunkSize;
    if (!EndChunk(m_metadata.lastChunkUncompressedSize))
        return false;
    std::vector<uint64_t> values{m_metadata.compressedBegin,           m_metadata.compressedSize,
                                 m_metadata.uncompressedSize,          m_metadata.uncompressedChunkSize,
                                 m_metadata.lastChunkUncompressedSize, m_metadata.chunks.size()};
    for (const ChunkMetadata& chunk : m_metadata.chunks)
        values.insert(values.end(), {chunk.begin, chunk.compressedSize});
    return writeEndBlock(m_base, m_compressor, values);
}

} // namespace PLX::ObbVfs::Streams::ChunkCompressed
