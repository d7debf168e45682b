#pragma once

// Windows files and directory searches.
//
// Paths may be Windows paths under the emulated roots or native ones; files inside the mounted archives are
// found like files on the disk. Failures are reported by the result and, where it says so, by GetLastError.

#include <cstdio>
#include <memory>
#include <vector>

#include "platform/win32/Handles.h"
#include "platform/win32/threads/Synchronisation.h"

inline constexpr DWORD GENERIC_READ = 0x80000000;
inline constexpr DWORD GENERIC_WRITE = 0x40000000;
inline constexpr DWORD FILE_READ_DATA = 0x0001;
inline constexpr DWORD FILE_WRITE_DATA = 0x0002;
inline constexpr DWORD FILE_READ_ATTRIBUTES = 0x0080;
inline constexpr DWORD FILE_WRITE_ATTRIBUTES = 0x0100;

inline constexpr DWORD FILE_SHARE_READ = 1;
inline constexpr DWORD FILE_SHARE_WRITE = 2;

inline constexpr DWORD CREATE_NEW = 1;
inline constexpr DWORD CREATE_ALWAYS = 2;
inline constexpr DWORD OPEN_EXISTING = 3;
inline constexpr DWORD OPEN_ALWAYS = 4;
inline constexpr DWORD TRUNCATE_EXISTING = 5;

inline constexpr DWORD FILE_ATTRIBUTE_READONLY = 0x01;
inline constexpr DWORD FILE_ATTRIBUTE_HIDDEN = 0x02;
inline constexpr DWORD FILE_ATTRIBUTE_SYSTEM = 0x04;
inline constexpr DWORD FILE_ATTRIBUTE_DIRECTORY = 0x10;
inline constexpr DWORD FILE_ATTRIBUTE_ARCHIVE = 0x20;
inline constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;
inline constexpr DWORD INVALID_FILE_ATTRIBUTES = 0xFFFFFFFF;
inline constexpr DWORD INVALID_FILE_SIZE = 0xFFFFFFFF;

inline constexpr DWORD FILE_FLAG_SEQUENTIAL_SCAN = 0x08000000;
inline constexpr DWORD FILE_FLAG_RANDOM_ACCESS = 0x10000000;
inline constexpr DWORD FILE_FLAG_NO_BUFFERING = 0x20000000;
inline constexpr DWORD FILE_FLAG_OVERLAPPED = 0x40000000;

inline constexpr DWORD FILE_BEGIN = 0;
inline constexpr DWORD FILE_CURRENT = 1;
inline constexpr DWORD FILE_END = 2;

struct OVERLAPPED {
    ULONG_PTR Internal;     // 259 while the operation is being issued, then 0
    ULONG_PTR InternalHigh; // the operation's record until its result is collected
    DWORD Offset;
    DWORD OffsetHigh;
    HANDLE hEvent;
};
using LPOVERLAPPED = OVERLAPPED*;
static_assert(sizeof(OVERLAPPED) == 32);

using LPOVERLAPPED_COMPLETION_ROUTINE = void (*)(DWORD status, DWORD count, OVERLAPPED* overlapped);

class FileHANDLE;

// One overlapped operation: done at once, but its result is handed out later.
struct PLX_PendingIO {
    int32_t status; // 0, 31 for a failure, 38 for nothing left to read
    int32_t count;
    FileHANDLE* file;
    OVERLAPPED* overlapped;
    LPOVERLAPPED_COMPLETION_ROUTINE routine;
};

class FileHANDLE : public HANDLE_Mac {
public:
    FileHANDLE(FILE* stream, DWORD access, DWORD flags);
    ~FileHANDLE() override;

    // 0 when the last reference goes and the file can't be closed properly: what was written may be lost.
    BOOL CloseHandle() override;

    bool IsOverlapped() const { return (m_flags & FILE_FLAG_OVERLAPPED) != 0; }
    int64_t Position() const { return m_position; }
    void SetPosition(int64_t position) { m_position = position; }

    struct Transfer {
        size_t count = 0;
        bool atEnd = false; // there was less to read
    };
    // Both leave the handle's own position alone.
    Transfer ReadAt(int64_t offset, void* buffer, size_t length);
    Transfer WriteAt(int64_t offset, const void* data, size_t length);

    // -1 when it can't be found out.
    int64_t Size();

    // Results of overlapped operations wait here until they are asked for, or the file is closed.
    void KeepResult(std::unique_ptr<PLX_PendingIO> operation);
    std::unique_ptr<PLX_PendingIO> TakeResult(const OVERLAPPED* overlapped);

private:
    enum class Use { None, Read, Write };
    bool Seek(int64_t offset, Use use);
    Transfer Finish(int64_t offset, size_t length, size_t count);
    bool Close();

    FILE* m_stream;
    DWORD m_access;
    DWORD m_flags;
    int64_t m_position = 0;
    std::vector<std::unique_ptr<PLX_PendingIO>> m_results;

    // Where the stream stands, so that reading on needs no seek.
    Use m_lastUse = Use::None;
    int64_t m_streamPosition = 0;
};

// The access decides: reading needs an existing file, writing creates or empties it. Reading and writing
// together keeps the contents when the disposition is OPEN_EXISTING or OPEN_ALWAYS.
HANDLE CreateFileA(const char* name, DWORD access, DWORD share, SECURITY_ATTRIBUTES* security,
                   DWORD disposition, DWORD flags, HANDLE templateFile);

// For an overlapped file both work like their Ex forms without a routine. A read at the end of the file gives
// 0, and so does a write that didn't reach the disk in full.
BOOL ReadFile(HANDLE file, void* buffer, DWORD length, DWORD* bytesRead, OVERLAPPED* overlapped);
BOOL WriteFile(HANDLE file, const void* data, DWORD length, DWORD* bytesWritten, OVERLAPPED* overlapped);

// The routine runs on this thread, inside an alertable SleepEx. Without one, GetOverlappedResult tells the
// outcome.
BOOL ReadFileEx(HANDLE file, void* buffer, DWORD length, OVERLAPPED* overlapped,
                LPOVERLAPPED_COMPLETION_ROUTINE routine);
BOOL WriteFileEx(HANDLE file, const void* data, DWORD length, OVERLAPPED* overlapped,
                 LPOVERLAPPED_COMPLETION_ROUTINE routine);
BOOL GetOverlappedResult(HANDLE file, OVERLAPPED* overlapped, DWORD* count, BOOL wait);

// Always returns 0: operations complete when they are issued, so there is never one to cancel.
BOOL CancelIo(HANDLE file);

DWORD GetFileSize(HANDLE file, DWORD* high);
BOOL SetFilePointerEx(HANDLE file, LARGE_INTEGER distance, LARGE_INTEGER* newPosition, DWORD method);

BOOL DeleteFileA(const char* path);
DWORD GetFileAttributesA(const char* path);
BOOL CreateDirectoryA(const char* path, SECURITY_ATTRIBUTES* security);

// The runtime's search record, with times in seconds since 1970.
struct _finddata_t {
    uint32_t attrib;
    int64_t time_create;
    int64_t time_access;
    int64_t time_write;
    int64_t size;
    char name[MAX_PATH];
};
static_assert(sizeof(_finddata_t) == 304 && offsetof(_finddata_t, size) == 32 &&
              offsetof(_finddata_t, name) == 40);

struct WIN32_FIND_DATAA {
    DWORD dwFileAttributes;
    FILETIME ftCreationTime;
    FILETIME ftLastAccessTime;
    FILETIME ftLastWriteTime;
    DWORD nFileSizeHigh;
    DWORD nFileSizeLow;
    DWORD dwReserved0;
    DWORD dwReserved1;
    char cFileName[MAX_PATH];
    char cAlternateFileName[14];
};
using WIN32_FIND_DATA = WIN32_FIND_DATAA;
using LPWIN32_FIND_DATAA = WIN32_FIND_DATAA*;
static_assert(sizeof(WIN32_FIND_DATAA) == 320 && offsetof(WIN32_FIND_DATAA, cFileName) == 44);

// A search is a snapshot: "." and ".." for the patterns "*" and "?", then the files of archives, then those
// of the disk, each by name. Only the last part of the path may have wildcards.
intptr_t _findfirst(const char* pattern, _finddata_t* record);
int _findnext(intptr_t search, _finddata_t* record);
int _findclose(intptr_t search);

HANDLE FindFirstFileA(const char* pattern, WIN32_FIND_DATAA* data);
BOOL FindNextFileA(HANDLE search, WIN32_FIND_DATAA* data);
BOOL FindClose(HANDLE search);

// Whether a name fits a lower-case pattern of '*' and '?', ignoring its case. "*.*" fits every name.
bool MatchName(const char* name, const char* pattern);
