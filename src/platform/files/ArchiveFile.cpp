/*
 * Lets a file inside an archive be used both as a descriptor and as a C stream. Reads and seeks of
 * either kind end in read and lseek, which share m_position; read gets its bytes through
 * ReadBuffered, from those read ahead or from the archive. The position stays between 0 and the
 * file's size, which the subtractions here rely on. The archive and the metadata are held by
 * reference and have to outlive the file.
 */
#include "platform/files/ArchiveFile.h"

#include "platform/files/Native.h"

#include <algorithm>
#include <cerrno>

namespace PLX::FsApi::Obb {
namespace {

// Standard functions that we don't replace reach the file through these callbacks of its stream.
ssize_t ReadCookie(void* file, char* buffer, size_t count) {
    return static_cast<File*>(file)->read(buffer, count);
}

int SeekCookie(void* file, off64_t* offset, int whence) {
    const int64_t position = static_cast<File*>(file)->lseek(*offset, whence);
    *offset = position;
    return position < 0 ? -1 : 0;
}

int CloseCookie(void* cookie) {
    auto& file = *static_cast<File*>(cookie);
    if (!file.file())
        return 0; // The file is being destroyed and closes its stream itself.
    // Closing takes the file out of the map, which may hold the last reference; this one keeps it
    // alive until the stream is cleared. Clearing it tells the destructor that no stream is left
    // to close.
    const auto keep = lookupFile(file.fd());
    file.close();
    file.file(nullptr);
    return 0;
}

} // namespace

File::File(FsApi::Vfs& owner, const ObbVfs::ReadVfs& archive, const ObbVfs::FileMetadata& metadata)
    : FsApi::File(owner)
    , m_archive(archive)
    , m_metadata(metadata) {}

File::~File() {
    if (FILE* const stream = file()) {
        // Cleared first, so that CloseCookie, which fclose calls, returns at once.
        file(nullptr);
        Native::fclose(stream);
    }
}

bool File::OpenStream() {
    FILE* const stream =
        fopencookie(this, "r", {.read = ReadCookie, .seek = SeekCookie, .close = CloseCookie});
    if (!stream)
        return false;
    // The stream is unbuffered, so that it and the descriptor share one position.
    std::setvbuf(stream, nullptr, _IONBF, 0);
    file(stream);
    return true;
}

int File::getc() {
    // Unsigned, so that a byte 0xFF gives 255 and not EOF.
    unsigned char byte;
    return read(&byte, 1) == 1 ? byte : EOF;
}

int File::ungetc(int c) {
    return c == EOF || fseek(-1, SEEK_CUR) != 0 ? EOF : c;
}

size_t File::fread(void* buffer, size_t size, size_t count) {
    size_t bytes = 0;
    if (size == 0 || count == 0 || __builtin_mul_overflow(size, count, &bytes))
        return 0;
    const ssize_t moved = read(buffer, bytes);
    // Whole elements count: with 10 bytes left, asking for 3 elements of 4 bytes gives 2, though
    // the position moves by 10.
    return moved > 0 ? static_cast<size_t>(moved) / size : 0;
}

int File::fseek(int64_t offset, int whence) {
    return lseek(offset, whence) < 0 ? -1 : 0;
}

int File::close() {
    context().fileMap().unmap(*this);
    return 0;
}

int64_t File::lseek(int64_t offset, int whence) {
    const auto size = static_cast<int64_t>(m_metadata.uncompressedSize);
    const int64_t from = whence == SEEK_END ? size : whence == SEEK_CUR ? m_position : 0;
    int64_t target = 0;
    if (__builtin_add_overflow(from, offset, &target) || target < 0) {
        errno = EINVAL;
        return -1;
    }
    // A successful seek ends the end-of-file state but doesn't clear an error.
    if (m_state == State::EndOfFile)
        m_state = State::None;
    return m_position = std::min(target, size);
}

ssize_t File::read(void* buffer, size_t count) {
    const uint64_t left = m_metadata.uncompressedSize - m_position;
    const size_t wanted = std::min<uint64_t>(count, left);
    auto* out = static_cast<char*>(buffer);
    size_t total = 0;
    while (total < wanted) {
        const size_t moved = ReadBuffered(out + total, wanted - total);
        if (moved == 0)
            break;
        total += moved;
        m_position += static_cast<int64_t>(moved);
    }
    if (total < wanted) {
        // Bytes that did arrive are still returned; -1 is for none at all.
        m_state = State::Error;
        errno = EIO;
        return total > 0 ? static_cast<ssize_t>(total) : -1;
    }
    if (total == left)
        m_state = State::EndOfFile;
    return static_cast<ssize_t>(total);
}

std::string_view File::buffered() {
    const int64_t begin = m_position - m_aheadBegin;
    if (begin < 0 || begin >= static_cast<int64_t>(m_ahead.size()))
        return {};
    return std::string_view(m_ahead.data(), m_ahead.size()).substr(static_cast<size_t>(begin));
}

size_t File::ReadBuffered(void* buffer, size_t count) {
    constexpr size_t ReadAhead = 8 * 1024;
    // This may give less than asked, and read then calls again: for 10000 bytes with 100 read
    // ahead, the first call gives 100 and the second asks the archive directly for the other 9900.
    if (const auto ahead = buffered(); !ahead.empty())
        return ahead.copy(static_cast<char*>(buffer), count);
    if (count >= ReadAhead)
        return ReadFromArchive(buffer, count);
    m_ahead.resize(std::min<uint64_t>(ReadAhead, m_metadata.uncompressedSize - m_position));
    // Cut to what arrived, so that a failed read leaves no bytes that look like data.
    m_ahead.resize(ReadFromArchive(m_ahead.data(), m_ahead.size()));
    m_aheadBegin = m_position;
    return m_ahead.empty() ? 0 : ReadBuffered(buffer, count);
}

size_t File::ReadFromArchive(void* buffer, size_t count) {
    if (!m_data)
        m_data = m_archive.open(m_metadata);
    if (!m_data)
        return 0;
    const auto position = static_cast<uint64_t>(m_position);
    if (m_data->offset() != position)
        m_data->offset(position);
    // The stream may not have accepted the position, so it is asked once more before the read. A 0
    // from here becomes EIO in read.
    return m_data->offset() == position ? m_data->read(buffer, count) : 0;
}

int File::fstat(struct stat* out) {
    return owner().stat(m_metadata.path, out);
}

} // namespace PLX::FsApi::Obb
