#pragma once

// A file that is compressed in chunks, each on its own, so that a seek costs one chunk at the most.

#include "platform/files/RawCompressed.h"

#include <optional>
#include <vector>

namespace PLX::ObbVfs::Streams::ChunkCompressed {

struct ChunkMetadata {
    uint64_t begin; // from the start of the first chunk
    uint64_t compressedSize;
};

struct StreamMetadata {
    uint64_t compressedBegin = 0;
    uint64_t compressedSize = 0;
    uint64_t uncompressedSize = 0;
    uint64_t uncompressedChunkSize = 0; // of every chunk but the last
    uint64_t lastChunkUncompressedSize = 0;
    std::vector<ChunkMetadata> chunks;
};

// Each 0 for a chunk that doesn't exist.
uint64_t compressedChunkBegin(const StreamMetadata& metadata, uint64_t chunk);
uint64_t compressedChunkSize(const StreamMetadata& metadata, uint64_t chunk);
uint64_t uncompressedChunkSize(const StreamMetadata& metadata, uint64_t chunk);

class Stream : public Streams::Stream {
public:
    // Null when the `size` bytes of the archive from `begin` on hold no valid chunk table.
    static std::unique_ptr<Stream> Open(std::shared_ptr<Streams::Stream> archive, uint64_t begin,
                                        uint64_t size);

    size_t read(void* buffer, size_t count) override;
    uint64_t size() override { return m_metadata.uncompressedSize; }
    uint64_t offset() override;
    void offset(uint64_t position) override;

private:
    Stream(std::shared_ptr<Streams::Stream> archive, StreamMetadata metadata);
    void restartReadOnChunk(uint64_t chunk);

    std::shared_ptr<Streams::Stream> m_archive;
    StreamMetadata m_metadata;
    RawCompressed m_compressor;
    uint64_t m_chunk = 0;
};

// Writes such a file into another stream, from its position on.
class Writer : public Streams::Stream {
public:
    Writer(Streams::Stream& base, uint64_t chunkSize);

    size_t write(const void* data, size_t count) override;
    uint64_t size() override { return m_compressor.size(); }
    uint64_t offset() override { return m_compressor.offset(); }
    void offset(uint64_t) override {}
    void flush() override { m_compressor.flush(); }
    void truncate() override { m_compressor.truncate(); }

    // Ends the file: writes the last chunk and the description. False when not everything was written.
    bool finish();

private:
    bool EndChunk(uint64_t uncompressedSize);

    Streams::Stream& m_base;
    RawCompressor m_compressor;
    StreamMetadata m_metadata;
};

} // namespace PLX::ObbVfs::Streams::ChunkCompressed
