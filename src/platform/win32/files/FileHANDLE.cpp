/*
 * Wraps a C stream as a Windows file handle with explicit offsets. ReadAt and WriteAt go through
 * Seek, which moves the stream only when needed, and then through Finish, which records where the
 * stream now stands. The handle also owns the results of overlapped operations until they are
 * collected.
 */
#include <algorithm>

#include "platform/win32/files/Files.h"

FileHANDLE::FileHANDLE(FILE* stream, DWORD access, DWORD flags)
    : m_stream(stream)
    , m_access(access)
    , m_flags(flags) {
    // The file is unbuffered, so that each write reports its own failure.
    constexpr DWORD Writing = GENERIC_WRITE | FILE_WRITE_DATA | FILE_WRITE_ATTRIBUTES;
    if (m_access & Writing)
        setvbuf(m_stream, nullptr, _IONBF, 0);
}

FileHANDLE::~FileHANDLE() {
    Close();
}

// Other references keep the stream open. The last one closes it here and not in the destructor,
// which could not report a failure.
BOOL FileHANDLE::CloseHandle() {
    const bool closed = m_references > 1 || Close();
    HANDLE_Mac::CloseHandle();
    return closed;
}

bool FileHANDLE::Close() {
    if (!m_stream)
        return true;
    const bool closed = fclose(m_stream) == 0;
    if (!closed)
        perror("fclose");
    // The stream is gone even if fclose failed, so a second Close must find nothing to do.
    m_stream = nullptr;
    return closed;
}

bool FileHANDLE::Seek(int64_t offset, Use use) {
    // A change between reading and writing needs a seek even at the same offset, because C
    // requires one between the two on a shared stream.
    if (m_lastUse == use && m_streamPosition == offset)
        return true;
    // If the seek fails the position is unknown, and None forces a new seek next time.
    m_lastUse = Use::None;
    if (fseeko(m_stream, offset, SEEK_SET) != 0)
        return false;
    m_lastUse = use;
    m_streamPosition = offset;
    return true;
}

FileHANDLE::Transfer FileHANDLE::Finish(int64_t offset, size_t length, size_t count) {
    // A read of 100 bytes at offset 50 that gets 30 leaves the stream at 80 and, at the end of the
    // file, returns 30 with atEnd set.
    m_streamPosition = offset + static_cast<int64_t>(count);
    if (count == length)
        return {count, false};
    m_lastUse = Use::None; // the next seek clears the stream's state
    return {count, feof(m_stream) != 0};
}

FileHANDLE::Transfer FileHANDLE::ReadAt(int64_t offset, void* buffer, size_t length) {
    if (!Seek(offset, Use::Read))
        return {};
    return Finish(offset, length, fread(buffer, 1, length, m_stream));
}

FileHANDLE::Transfer FileHANDLE::WriteAt(int64_t offset, const void* data, size_t length) {
    if (!Seek(offset, Use::Write))
        return {};
    return Finish(offset, length, fwrite(data, 1, length, m_stream));
}

int64_t FileHANDLE::Size() {
    const off_t before = ftello(m_stream);
    if (before < 0 || fseeko(m_stream, 0, SEEK_END) != 0)
        return -1;
    // The stream is moved behind Seek's back, so the next transfer has to seek again.
    m_lastUse = Use::None;
    const off_t size = ftello(m_stream);
    return fseeko(m_stream, before, SEEK_SET) == 0 ? size : -1;
}

void FileHANDLE::KeepResult(std::unique_ptr<PLX_PendingIO> operation) {
    // Drops an uncollected result of the same OVERLAPPED, so that each one has at most one record
    // here.
    TakeResult(operation->overlapped);
    m_results.push_back(std::move(operation));
}

std::unique_ptr<PLX_PendingIO> FileHANDLE::TakeResult(const OVERLAPPED* overlapped) {
    const auto found = std::find_if(m_results.begin(), m_results.end(), [overlapped](const auto& operation) {
        return operation->overlapped == overlapped;
    });
    if (found == m_results.end())
        return nullptr;
    auto operation = std::move(*found);
    m_results.erase(found);
    return operation;
}
