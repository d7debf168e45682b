/*
 * Supplies the defaults of Stream, the loops that complete partial transfers, and Sub, which shows
 * a range of a shared stream as a stream of its own. Sub keeps its own position and sets that of
 * the base anew for each transfer, so several parts can take turns on one base.
 */
#include "platform/files/Streams.h"

#include <algorithm>
#include <cerrno>

namespace PLX::ObbVfs::Streams {

size_t Stream::read(void*, size_t) {
    errno = EACCES;
    return 0;
}

size_t Stream::write(const void*, size_t) {
    errno = EACCES;
    return 0;
}

size_t Stream::readAt(uint64_t position, void* buffer, size_t count) {
    offset(position);
    return read(buffer, count);
}

bool readAll(Stream& stream, void* buffer, size_t count) {
    for (auto* out = static_cast<char*>(buffer); count > 0;) {
        // Zero means the end or an error alike, and going on would loop forever.
        const size_t moved = stream.read(out, count);
        if (moved == 0)
            return false;
        out += moved;
        count -= moved;
    }
    return true;
}

bool writeAll(const void* data, size_t count, Stream& stream) {
    for (auto* in = static_cast<const char*>(data); count > 0;) {
        const size_t moved = stream.write(in, count);
        if (moved == 0)
            return false;
        in += moved;
        count -= moved;
    }
    return true;
}

Sub::Sub(std::shared_ptr<Stream> base, uint64_t begin, uint64_t size)
    : m_base(std::move(base))
    , m_begin(begin)
    , m_size(size) {}

// A part of 50 bytes that begins at 100 and stands at 40 answers a read of 20 with the 10 bytes
// from 140 on. The next read gives 0.
size_t Sub::read(void* buffer, size_t count) {
    const size_t moved =
        m_base->readAt(m_begin + m_position, buffer, std::min<uint64_t>(count, m_size - m_position));
    m_position += moved;
    return moved;
}

size_t Sub::write(const void* data, size_t count) {
    m_base->offset(m_begin + m_position);
    const size_t moved = m_base->write(data, std::min<uint64_t>(count, m_size - m_position));
    m_position += moved;
    return moved;
}

void Sub::offset(uint64_t position) {
    m_position = std::min(position, m_size);
}

void Sub::truncate() {
    m_size = m_position;
    // The base is cut as well, so whatever follows the part in it is lost.
    m_base->offset(m_begin + m_position);
    m_base->truncate();
}

} // namespace PLX::ObbVfs::Streams
