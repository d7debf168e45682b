#pragma once

#include "platform/files/Streams.h"

#include <zlib.h>

namespace PLX::ObbVfs::Streams {

// Reads one zlib block that lies in another stream. Seeking back inflates again from the start of the block.
//
// The last bytes are handed out only after the block's checksum was right. A damaged block gives 0 with EIO.
class RawCompressed : public Stream {
public:
    RawCompressed(Stream& base, uint64_t begin, uint64_t compressedSize, uint64_t size);
    ~RawCompressed() override;
    RawCompressed(const RawCompressed&) = delete;
    RawCompressed& operator=(const RawCompressed&) = delete;

    // Goes on to another block of the same stream.
    void restartRead(uint64_t begin, uint64_t compressedSize, uint64_t size);

    size_t read(void* buffer, size_t count) override;
    uint64_t size() override { return m_size; }
    uint64_t offset() override { return m_position; }
    void offset(uint64_t position) override;

private:
    void fillBuffer();
    void skip(uint64_t count);

    Stream& m_base;
    uint64_t m_begin = 0;
    uint64_t m_compressedSize = 0;
    uint64_t m_size = 0;
    uint64_t m_compressedPosition = 0;
    uint64_t m_position = 0;
    z_stream m_zlib{};
    size_t m_bufferSize = 0;
    std::unique_ptr<Bytef[]> m_buffer;
    bool m_ended = false; // at the end of the block, or at a fault in it
};

// Writes zlib blocks into another stream, from its position on.
class RawCompressor : public Stream {
public:
    explicit RawCompressor(Stream& base);
    ~RawCompressor() override;
    RawCompressor(const RawCompressor&) = delete;
    RawCompressor& operator=(const RawCompressor&) = delete;

    size_t write(const void* data, size_t count) override;
    // Ends the block. What is written next starts another one, right after it.
    bool restartWrite();

    // The bytes written so far, over all blocks.
    uint64_t size() override { return m_position; }
    uint64_t offset() override { return m_position; }
    void offset(uint64_t) override {}
    void flush() override { m_base.flush(); }
    void truncate() override { m_base.truncate(); }

private:
    bool Deflate(int flush);

    Stream& m_base;
    uint64_t m_position = 0;
    z_stream m_zlib{};
    bool m_pending = false;
};

} // namespace PLX::ObbVfs::Streams
