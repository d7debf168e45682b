/*
 * Inflates and deflates zlib blocks that lie inside another stream. Reading pulls compressed bytes
 * through fillBuffer and inflates them straight into the caller's buffer; writing deflates into a
 * small block on the stack and passes that on to the base. One z_stream serves block after block,
 * as restartRead and restartWrite reset it instead of building a new one. The base is held by
 * reference and must outlive both classes.
 */
#include "platform/files/RawCompressed.h"

#include <algorithm>
#include <cerrno>
#include <climits>

namespace PLX::ObbVfs::Streams {

// Compressed bytes are read in pieces of this size: large enough to make system calls rare, small enough for
// the processor's cache.
static constexpr size_t BufferSize = 128 * 1024;

RawCompressed::RawCompressed(Stream& base, uint64_t begin, uint64_t compressedSize, uint64_t size)
    : m_base(base) {
    inflateInit(&m_zlib);
    restartRead(begin, compressedSize, size);
}

RawCompressed::~RawCompressed() {
    inflateEnd(&m_zlib);
}

// The buffer only grows: a block of 5,000 bytes gets 5,000, a later one of 300,000 gets 131,072,
// and smaller ones after that reuse it. Setting avail_in to 0 drops input left from the block
// before.
void RawCompressed::restartRead(uint64_t begin, uint64_t compressedSize, uint64_t size) {
    m_begin = begin;
    m_compressedSize = compressedSize;
    m_size = size;
    m_compressedPosition = m_position = 0;
    m_zlib.avail_in = 0;
    if (const size_t wanted = std::min<uint64_t>(BufferSize, compressedSize); wanted > m_bufferSize) {
        m_buffer = std::make_unique_for_overwrite<Bytef[]>(wanted);
        m_bufferSize = wanted;
    }
    m_ended = inflateReset(&m_zlib) != Z_OK;
}

// Keeps its own place in the base, which others may move. With nothing left to read avail_in stays
// 0, and inflate then reports an error if it can't go on.
void RawCompressed::fillBuffer() {
    const uint64_t left = m_compressedSize - m_compressedPosition;
    const size_t count =
        m_base.readAt(m_begin + m_compressedPosition, m_buffer.get(), std::min<uint64_t>(m_bufferSize, left));
    m_compressedPosition += count;
    m_zlib.next_in = m_buffer.get();
    m_zlib.avail_in = static_cast<uInt>(count);
}

size_t RawCompressed::read(void* buffer, size_t count) {
    count = std::min<uint64_t>(count, m_size - m_position);
    if (count == 0)
        return 0;
    size_t total = 0;
    m_zlib.next_out = static_cast<Bytef*>(buffer);
    // After the last byte the loop goes on, with no room for output if need be, until zlib has
    // checked the checksum. With a size of 10, a second read of 8 is cut to 2 and returns only
    // after Z_STREAM_END. A block that holds more or less than m_size fails here too.
    while (!m_ended && (total < count || m_position == m_size)) {
        if (m_zlib.avail_in == 0)
            fillBuffer();
        const uInt room = static_cast<uInt>(std::min<size_t>(count - total, UINT_MAX));
        m_zlib.avail_out = room;
        const int result = inflate(&m_zlib, Z_NO_FLUSH);
        total += room - m_zlib.avail_out;
        m_position += room - m_zlib.avail_out;
        m_ended = result != Z_OK;
        const bool whole = result == Z_STREAM_END && m_position == m_size;
        if (m_ended && !whole) {
            errno = EIO;
            return 0;
        }
    }
    return total;
}

// Going from 50,000 to 20,000 restarts the block and inflates 20,000 bytes into scratch space, in
// reads of 16,384 and 3,616.
void RawCompressed::offset(uint64_t position) {
    position = std::min(position, m_size);
    if (position < m_position)
        restartRead(m_begin, m_compressedSize, m_size);
    skip(position - m_position);
}

void RawCompressed::skip(uint64_t count) {
    Bytef scratch[16 * 1024];
    while (count > 0) {
        const size_t moved = read(scratch, std::min<uint64_t>(count, sizeof scratch));
        if (moved == 0)
            return;
        count -= moved;
    }
}

RawCompressor::RawCompressor(Stream& base)
    : m_base(base) {
    deflateInit(&m_zlib, Z_DEFAULT_COMPRESSION);
}

RawCompressor::~RawCompressor() {
    // Ends a block still open, so the base receives bytes even here.
    restartWrite();
    deflateEnd(&m_zlib);
}

size_t RawCompressor::write(const void* data, size_t count) {
    // avail_in is a uInt. A larger request is taken in part, and writeAll comes back with the
    // rest.
    count = std::min<size_t>(count, UINT_MAX);
    m_zlib.next_in = static_cast<Bytef*>(const_cast<void*>(data));
    m_zlib.avail_in = static_cast<uInt>(count);
    if (count == 0 || !Deflate(Z_NO_FLUSH))
        return 0;
    m_pending = true;
    m_position += count;
    return count;
}

bool RawCompressor::restartWrite() {
    m_zlib.avail_in = 0;
    // Without pending data nothing is finished, so a second call adds no empty block.
    const bool written = !m_pending || Deflate(Z_FINISH);
    m_pending = false;
    flush();
    return deflateReset(&m_zlib) == Z_OK && written;
}

bool RawCompressor::Deflate(int flush) {
    Bytef block[16 * 1024];
    do {
        m_zlib.next_out = block;
        m_zlib.avail_out = sizeof block;
        // Z_BUF_ERROR is no failure: it comes when the output filled the block exactly and the
        // next round finds nothing to do.
        if (deflate(&m_zlib, flush) == Z_STREAM_ERROR ||
            !writeAll(block, sizeof block - m_zlib.avail_out, m_base)) {
            errno = EIO;
            return false;
        }
    } while (m_zlib.avail_out == 0);
    return true;
}

} // namespace PLX::ObbVfs::Streams
