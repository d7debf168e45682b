/*
 * Implements the Windows file functions on top of FileHANDLE and the platform's path functions.
 * CreateFileA turns the access into a C open mode and wraps the stream. Reads and writes then take
 * one of two ways: TransferNow moves the handle's position and reports at once, while
 * TransferOverlapped also does its work at once but files the outcome as a PLX_PendingIO. That
 * record goes to the thread if there is a completion routine, and otherwise stays with the file
 * until GetOverlappedResult takes it.
 */
#include "platform/win32/files/Files.h"

#include <sys/stat.h>

#include "platform/files/FileSystem.h"
#include "platform/files/Paths.h"
#include "platform/win32/runtime/Runtime.h"
#include "platform/win32/threads/Threads.h"

namespace {

constexpr ULONG_PTR StatusPending = 259;

enum class Direction { Read, Write };

int64_t OffsetOf(const OVERLAPPED& overlapped) {
    // The high half is widened before the shift, or its bits would be lost: high 1 and low 16 give
    // 4294967312. Two halves of 0xFFFFFFFF give -1, which TransferNow treats specially.
    return static_cast<int64_t>(uint64_t{overlapped.OffsetHigh} << 32 | overlapped.Offset);
}

void SetOffset(OVERLAPPED& overlapped, int64_t offset) {
    overlapped.Offset = static_cast<DWORD>(offset);
    overlapped.OffsetHigh = static_cast<DWORD>(static_cast<uint64_t>(offset) >> 32);
}

// Only the listed access values are known; another combination gives null, and CreateFileA then
// fails.
const char* OpenMode(const char* name, DWORD access, DWORD disposition) {
    switch (access) {
    case GENERIC_READ:
    case FILE_READ_DATA:
    case FILE_READ_ATTRIBUTES:
        return "r";
    case GENERIC_WRITE:
    case FILE_WRITE_DATA:
    case FILE_WRITE_ATTRIBUTES:
        return "w";
    case GENERIC_READ | GENERIC_WRITE:
        // Callers use this mode to append, so the contents must stay.
        if (disposition == OPEN_EXISTING)
            return "r+";
        // "r+" fails on a missing file and "w+" empties an existing one, so OPEN_ALWAYS has to
        // look first whether the path exists.
        return disposition == OPEN_ALWAYS && PLX::PLX_GetPathType(name) != PLX::PLX_PATH_NONE ? "r+" : "w+";
    default:
        return nullptr;
    }
}

// The system also opens folders for reading, with a meaningless size. An empty file in an archive reports
// itself as a folder, but is none.
bool IsFolder(FILE* stream) {
    // Archive streams are ruled out first, so fstat is asked only about files on the disk.
    struct stat info;
    return !PLX::FsApi::lookupFile(stream) && fstat(fileno(stream), &info) == 0 && S_ISDIR(info.st_mode);
}

// The shared buffer parameter is not const, but a write only reads from it, which is why WriteFile
// and WriteFileEx may cast const away.
FileHANDLE::Transfer Do(Direction direction, FileHANDLE& file, int64_t offset, void* buffer, DWORD length) {
    return direction == Direction::Read ? file.ReadAt(offset, buffer, length)
                                        : file.WriteAt(offset, buffer, length);
}

// Reads or writes at the handle's position, or at the one that an OVERLAPPED names.
BOOL TransferNow(Direction direction, FileHANDLE& file, void* buffer, DWORD length, DWORD* transferred,
                 OVERLAPPED* overlapped) {
    // A write with offset -1 goes to the handle's own position instead of a named one.
    const bool atPosition = direction == Direction::Write && overlapped && OffsetOf(*overlapped) == -1;
    if (overlapped && !atPosition)
        file.SetPosition(OffsetOf(*overlapped));
    const size_t count = Do(direction, file, file.Position(), buffer, length).count;
    if (transferred)
        *transferred = static_cast<DWORD>(count);
    // Nothing moved although something was asked for: a read at the end of the file, or an error.
    // A transfer of length 0 passes as a success.
    if (length && !count)
        return FALSE;
    // The position advances by what was really moved, even for a short write. If 20 of 50 bytes
    // are written at 100, the position becomes 120 and the result is FALSE.
    file.SetPosition(file.Position() + static_cast<int64_t>(count));
    if (overlapped)
        SetOffset(*overlapped, file.Position());
    // A short read is a success, and the caller learns of it from the count.
    return direction == Direction::Read || count == length;
}

// For a read of 100 bytes, 40 at the end of the file is a success, 0 there is ERROR_HANDLE_EOF,
// and 40 without reaching the end is ERROR_GEN_FAILURE. A short write is a failure in any case.
int32_t StatusOf(Direction direction, const FileHANDLE::Transfer& transfer, DWORD length) {
    if (transfer.count == length || (direction == Direction::Read && transfer.atEnd && transfer.count))
        return ERROR_SUCCESS;
    return direction == Direction::Read && transfer.atEnd ? ERROR_HANDLE_EOF : ERROR_GEN_FAILURE;
}

// Does the operation at once. Its result goes to the thread's next alertable sleep, or waits in the file.
BOOL TransferOverlapped(Direction direction, HANDLE handle, void* buffer, DWORD length,
                        OVERLAPPED* overlapped, LPOVERLAPPED_COMPLETION_ROUTINE routine) {
    auto* file = HANDLE_Mac::From<FileHANDLE>(handle);
    ThreadHANDLE* const thread = routine ? PLX::GetCurrentThreadHANDLE() : nullptr;
    // A routine needs a thread object to be queued on, so a thread without one can't use the Ex
    // forms with a routine.
    if (!file || !overlapped || !file->IsOverlapped() || (routine && !thread)) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return FALSE;
    }
    overlapped->Internal = StatusPending;
    // The offset comes from the OVERLAPPED alone; the handle's position is neither used nor moved.
    // A failed transfer still counts as issued, and its error travels in the record's status.
    const auto transfer = Do(direction, *file, OffsetOf(*overlapped), buffer, length);
    auto operation = std::make_unique<PLX_PendingIO>(PLX_PendingIO{StatusOf(direction, transfer, length),
                                                                   static_cast<int32_t>(transfer.count), file,
                                                                   overlapped, routine});
    // The address is stored while this function still owns the record, because ownership passes on
    // below.
    overlapped->InternalHigh = reinterpret_cast<ULONG_PTR>(operation.get());
    overlapped->Internal = 0;
    if (routine) {
        thread->SignalCompletedIO(operation.release());
        SetLastError(ERROR_SUCCESS);
        return TRUE;
    }
    // The result has to be in place before the event is set, since a thread woken by it may ask
    // for the result immediately.
    file->KeepResult(std::move(operation));
    if (overlapped->hEvent)
        SetEvent(overlapped->hEvent);
    // FALSE with ERROR_IO_PENDING is how Windows reports an operation that was issued, so callers
    // go on to GetOverlappedResult although the work is done.
    SetLastError(ERROR_IO_PENDING);
    return FALSE;
}

BOOL TransferEither(Direction direction, HANDLE handle, void* buffer, DWORD length, DWORD* transferred,
                    OVERLAPPED* overlapped) {
    // For an overlapped file the count stays 0 here; the real one comes from GetOverlappedResult.
    if (transferred)
        *transferred = 0;
    auto* file = HANDLE_Mac::From<FileHANDLE>(handle);
    if (!file || !buffer)
        return FALSE;
    if (file->IsOverlapped())
        return TransferOverlapped(direction, handle, buffer, length, overlapped, nullptr);
    return TransferNow(direction, *file, buffer, length, transferred, overlapped);
}

} // namespace

HANDLE CreateFileA(const char* name, DWORD access, DWORD share, SECURITY_ATTRIBUTES* security,
                   DWORD disposition, DWORD flags, HANDLE templateFile) {
    if (!name) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return INVALID_HANDLE_VALUE;
    }
    const char* const mode = OpenMode(name, access, disposition);
    FILE* const stream = mode ? fopen(name, mode) : nullptr;
    if (!stream)
        return INVALID_HANDLE_VALUE;
    // The stream is not owned by a handle yet, so it has to be closed by hand on this path.
    if (IsFolder(stream)) {
        fclose(stream);
        return INVALID_HANDLE_VALUE;
    }
    return (new FileHANDLE(stream, access, flags))->ToHandle();
}

BOOL ReadFile(HANDLE file, void* buffer, DWORD length, DWORD* bytesRead, OVERLAPPED* overlapped) {
    return TransferEither(Direction::Read, file, buffer, length, bytesRead, overlapped);
}

BOOL WriteFile(HANDLE file, const void* data, DWORD length, DWORD* bytesWritten, OVERLAPPED* overlapped) {
    return TransferEither(Direction::Write, file, const_cast<void*>(data), length, bytesWritten, overlapped);
}

BOOL ReadFileEx(HANDLE file, void* buffer, DWORD length, OVERLAPPED* overlapped,
                LPOVERLAPPED_COMPLETION_ROUTINE routine) {
    return TransferOverlapped(Direction::Read, file, buffer, length, overlapped, routine);
}

BOOL WriteFileEx(HANDLE file, const void* data, DWORD length, OVERLAPPED* overlapped,
                 LPOVERLAPPED_COMPLETION_ROUTINE routine) {
    return TransferOverlapped(Direction::Write, file, const_cast<void*>(data), length, overlapped, routine);
}

BOOL GetOverlappedResult(HANDLE handle, OVERLAPPED* overlapped, DWORD* count, BOOL wait) {
    auto* file = HANDLE_Mac::From<FileHANDLE>(handle);
    if (!file || !overlapped) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    if (wait && overlapped->hEvent)
        WaitForSingleObject(overlapped->hEvent, INFINITE);
    // Transfers finish inside the issuing call, so this state shows only while another thread is
    // still in that call.
    if (overlapped->Internal == StatusPending) {
        SetLastError(wait ? ERROR_INTERNAL_ERROR : ERROR_IO_INCOMPLETE);
        return FALSE;
    }
    // Taking the result removes it from the file, so it can be collected once. Without a record
    // the call succeeds with a count of 0.
    const auto operation = file->TakeResult(overlapped);
    // The record is freed when this function returns, so its address must not stay behind.
    overlapped->InternalHigh = 0;
    if (count)
        *count = operation ? static_cast<DWORD>(operation->count) : 0;
    const auto status = operation ? static_cast<DWORD>(operation->status) : ERROR_SUCCESS;
    SetLastError(status);
    return status == ERROR_SUCCESS;
}

BOOL CancelIo(HANDLE file) {
    return FALSE;
}

DWORD GetFileSize(HANDLE handle, DWORD* high) {
    auto* file = HANDLE_Mac::From<FileHANDLE>(handle);
    const int64_t size = file ? file->Size() : -1;
    if (size < 0) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return INVALID_FILE_SIZE;
    }
    // A size of 5368709120 is returned as high 1 and low 1073741824.
    if (high)
        *high = static_cast<DWORD>(size >> 32);
    // A low half of 0xFFFFFFFF looks like INVALID_FILE_SIZE; the cleared error lets the caller
    // tell such a size from a failure.
    SetLastError(ERROR_SUCCESS);
    return static_cast<DWORD>(size);
}

// Changes only the handle's stored position. The stream itself moves at the next transfer, so a
// position beyond the end is accepted here.
BOOL SetFilePointerEx(HANDLE handle, LARGE_INTEGER distance, LARGE_INTEGER* newPosition, DWORD method) {
    auto* file = HANDLE_Mac::From<FileHANDLE>(handle);
    if (!file) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    int64_t position = file->Position();
    if (method == FILE_BEGIN)
        position = distance.QuadPart;
    else if (method == FILE_CURRENT)
        position += distance.QuadPart;
    else if (method == FILE_END)
        position = file->Size() + distance.QuadPart;
    // From position 100 a distance of -150 would give -50; the call fails and the old position
    // stays.
    if (position < 0) {
        SetLastError(ERROR_NEGATIVE_SEEK);
        return FALSE;
    }
    file->SetPosition(position);
    if (newPosition)
        newPosition->QuadPart = position;
    SetLastError(ERROR_SUCCESS);
    return TRUE;
}

BOOL DeleteFileA(const char* path) {
    if (!path)
        return FALSE;
    // Only files are deleted: a folder is reported as not found, just like a missing path.
    if (PLX::PLX_GetPathType(path) != PLX::PLX_PATH_FILE) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return FALSE;
    }
    if (!PLX::PLX_DeleteFile(path)) {
        SetLastError(ERROR_ACCESS_DENIED);
        return FALSE;
    }
    return TRUE;
}

DWORD GetFileAttributesA(const char* path) {
    PLX::PLX_PathInfo info;
    if (!path || !PLX::PLX_GetPathInfo(path, info)) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return INVALID_FILE_ATTRIBUTES;
    }
    return PLX::PLX_PathInfoToWinFileAttr(info);
}

BOOL CreateDirectoryA(const char* path, SECURITY_ATTRIBUTES* security) {
    if (!path)
        return FALSE;
    // An existing folder gets its own error, so that callers can tell it from a folder that
    // couldn't be created.
    if (PLX::PLX_GetPathType(path) == PLX::PLX_PATH_DIRECTORY) {
        SetLastError(ERROR_ALREADY_EXISTS);
        return FALSE;
    }
    return PLX::PLX_CreateDir(path);
}
