/*
 * Wraps one Win32 file handle for either synchronous access or a single overlapped read of the
 * whole file. The constructor resolves the name, picks the flags and opens the handle; m_pAsync
 * exists only in the background mode and decides whether Read() or ReadAsync() is accepted. There,
 * ReadAsync() starts the transfer, ReadAsyncComplete() is called until it gives true, and
 * ReadAsyncFailed() then tells the outcome.
 */
#include "core/base/CExoFile.h"

#include "core/base/CExoBase.h"
#include "core/base/Log.h"
#include "platform/win32/files/Files.h"

#include <cerrno>
#include <cstring>

// Background reads are whole sectors, so the buffer is larger than the file.
static constexpr int SectorSize = 1024;

// The state of the background read. Both flags start true, so that asking before any read returns
// at once and reports missing data. The system uses `overlapped` during the transfer, so it must
// stay at its address until then.
struct CExoFile::AsyncRead {
    bool complete = true;
    bool failed = true; // nothing was read yet
    int64_t size = 0;
    int64_t alignedSize = 0;
    void* buffer = nullptr;
    OVERLAPPED overlapped{};
};

// ACCESSMODE_APPEND has all bits set and would pass the GENERIC_WRITE test too. It has to be
// checked first, or appending would empty the file.
static DWORD Disposition(uint32_t access) {
    if (access == CExoFile::ACCESSMODE_APPEND)
        return OPEN_ALWAYS;
    return access & GENERIC_WRITE ? CREATE_ALWAYS : OPEN_EXISTING;
}

// ReadFile() calls a started transfer pending, GetOverlappedResult() calls an unfinished one
// incomplete. Neither is a failure.
static bool IsUnderWay(DWORD error) {
    return error == ERROR_IO_PENDING || error == ERROR_IO_INCOMPLETE;
}

CExoFile::CExoFile(const CExoString& name, RESTYPE type, uint32_t access, int sequential, int async)
    : m_hFile(INVALID_HANDLE_VALUE)
    , m_bWrite(access & GENERIC_WRITE)
    , m_sFileName(g_pExoBase->m_aliasList.ResolveFileName(name, type)) {
    DWORD flags = sequential ? FILE_FLAG_SEQUENTIAL_SCAN : FILE_FLAG_RANDOM_ACCESS;
    if (async) {
        m_pAsync = std::make_unique<AsyncRead>();
        if (m_bWrite) {
            // The handle stays invalid after this, so the object behaves like a file that couldn't
            // be opened.
            CExoDebug::Assert(__LINE__, __FILE__,
                              "CExoFile::CExoFile() Asynchrounous write access not supported");
            return;
        }
        // Unbuffered reads must ask for whole sectors, which is why alignedSize exists. These
        // flags replace the sequential or random hint.
        flags = FILE_FLAG_OVERLAPPED | FILE_FLAG_NO_BUFFERING;
    }

    errno = 0;
    m_hFile =
        CreateFileA(m_sFileName.CStr(), access == ACCESSMODE_APPEND ? GENERIC_READ | GENERIC_WRITE : access,
                    FILE_SHARE_READ, nullptr, Disposition(access), flags, nullptr);
    if (!IsOpen()) {
        LogLine("CExoFile(%s): FAILED: %s\n", m_sFileName.CStr(), std::strerror(errno));
        return;
    }
    if (access == ACCESSMODE_APPEND)
        Seek(0, FILE_END);
    if (m_pAsync) {
        m_pAsync->size = GetSize();
        // Rounds up: 2,500 bytes become 3,523 / 1,024 = 3 sectors, or 3,072 bytes.
        m_pAsync->alignedSize = (m_pAsync->size + SectorSize - 1) / SectorSize * SectorSize;
    }
}

CExoFile::~CExoFile() {
    Close();
}

bool CExoFile::IsOpen() const {
    return m_hFile != INVALID_HANDLE_VALUE;
}

int64_t CExoFile::GetSize() const {
    DWORD high = 0;
    const DWORD low = GetFileSize(m_hFile, &high);
    // INVALID_FILE_SIZE can also be the low half of a real size above 4 GB, so the last error has
    // to decide.
    const bool failed = low == INVALID_FILE_SIZE && GetLastError() != ERROR_SUCCESS;
    return failed ? -1 : int64_t{high} << 32 | low;
}

int64_t CExoFile::GetSizeSectorAligned() const {
    if (m_pAsync)
        return m_pAsync->alignedSize;
    CExoDebug::Assert(__LINE__, __FILE__,
                      "CExoFile::GetSizeSectorAligned() Only valid for asynchronous reading.");
    return GetSize();
}

uint32_t CExoFile::Read(void* buffer, uint32_t size, uint32_t count) {
    if (m_pAsync) {
        CExoDebug::Assert(__LINE__, __FILE__,
                          "CExoFile::Read() Aynchronous reading not implemented for partial file reading");
        return 0;
    }
    DWORD bytesRead = 0;
    if (!IsOpen() || !ReadFile(m_hFile, buffer, size * count, &bytesRead, nullptr))
        return 0;
    return bytesRead;
}

uint32_t CExoFile::Write(const void* buffer, uint32_t size, uint32_t count) {
    if (!m_bWrite) {
        CExoDebug::Assert(__LINE__, __FILE__, "CExoFile::Write() File not opened with write privileges.");
        return 0;
    }
    DWORD bytesWritten = 0;
    if (!IsOpen() || !WriteFile(m_hFile, buffer, size * count, &bytesWritten, nullptr))
        return 0;
    return bytesWritten;
}

bool CExoFile::Seek(int64_t offset, int origin) {
    LARGE_INTEGER distance;
    distance.QuadPart = offset;
    return IsOpen() && SetFilePointerEx(m_hFile, distance, nullptr, origin);
}

void CExoFile::ReadAsync(void* buffer) {
    if (!m_pAsync) {
        CExoDebug::Assert(__LINE__, __FILE__,
                          "CExoFile::ReadAsync() File not opened for Asynchronous reading.");
        return;
    }
    // Set before the checks, so that a file that isn't open ends up as complete and failed instead
    // of being waited for.
    m_pAsync->complete = m_pAsync->failed = true;
    m_pAsync->buffer = buffer;
    if (!IsOpen())
        return;
    if (reinterpret_cast<uintptr_t>(buffer) % 4)
        CExoDebug::Assert(__LINE__, __FILE__, nullptr);

    m_pAsync->overlapped = {};
    // Even a read that finishes at once is left incomplete here, because ReadAsyncComplete() has
    // to collect its byte count and zero the tail.
    const bool started = ReadFile(m_hFile, buffer, m_pAsync->alignedSize, nullptr, &m_pAsync->overlapped) ||
                         IsUnderWay(GetLastError());
    m_pAsync->complete = m_pAsync->failed = !started;
}

bool CExoFile::ReadAsyncComplete(int wait) {
    if (!m_pAsync) {
        CExoDebug::Assert(__LINE__, __FILE__,
                          "CExoFile::ReadAsyncComplete() File not opened for Asynchronous reading.");
        return false;
    }
    if (m_pAsync->complete)
        return true;

    DWORD bytesRead = 0;
    const bool succeeded = GetOverlappedResult(m_hFile, &m_pAsync->overlapped, &bytesRead, wait);
    if (!succeeded && IsUnderWay(GetLastError()))
        return false;

    m_pAsync->complete = true;
    // The count is compared with the real size, not the aligned one, since the last sector is
    // usually partial. With 2,500 bytes read into 3,072, the remaining 572 are zeroed.
    m_pAsync->failed = !succeeded || bytesRead < m_pAsync->size;
    if (!m_pAsync->failed)
        std::memset(static_cast<char*>(m_pAsync->buffer) + bytesRead, 0, m_pAsync->alignedSize - bytesRead);
    return succeeded;
}

bool CExoFile::ReadAsyncFailed() const {
    return m_pAsync && m_pAsync->failed;
}

bool CExoFile::CloseAsync() {
    if (m_pAsync)
        Close();
    return true;
}

bool CExoFile::Close() {
    if (m_pAsync && !m_pAsync->complete)
        CancelIo(m_hFile);
    m_pAsync.reset();
    // The handle is marked invalid as it is closed, so a second Close(), such as the destructor's,
    // does nothing and gives true.
    return !IsOpen() || CloseHandle(std::exchange(m_hFile, INVALID_HANDLE_VALUE));
}
