#pragma once

// Kernel handles and the calling thread's last error.
//
// A HANDLE points to one of these counted objects: a thread, a mutex, an event or a file. The values 0 and -1
// are never objects, and closing them succeeds.

#include "platform/win32/WindowsTypes.h"

inline constexpr DWORD WAIT_OBJECT_0 = 0;
inline constexpr DWORD WAIT_IO_COMPLETION = 192;
inline constexpr DWORD WAIT_TIMEOUT = 258;

inline constexpr DWORD ERROR_SUCCESS = 0;
inline constexpr DWORD ERROR_FILE_NOT_FOUND = 2;
inline constexpr DWORD ERROR_PATH_NOT_FOUND = 3;
inline constexpr DWORD ERROR_ACCESS_DENIED = 5;
inline constexpr DWORD ERROR_INVALID_HANDLE = 6;
inline constexpr DWORD ERROR_NO_MORE_FILES = 18;
inline constexpr DWORD ERROR_GEN_FAILURE = 31;
inline constexpr DWORD ERROR_HANDLE_EOF = 38;
inline constexpr DWORD ERROR_INVALID_PARAMETER = 87;
inline constexpr DWORD ERROR_INSUFFICIENT_BUFFER = 122;
inline constexpr DWORD ERROR_NEGATIVE_SEEK = 131;
inline constexpr DWORD ERROR_ALREADY_EXISTS = 183;
inline constexpr DWORD ERROR_NOT_OWNER = 288;
inline constexpr DWORD ERROR_IO_INCOMPLETE = 996;
inline constexpr DWORD ERROR_IO_PENDING = 997;
inline constexpr DWORD ERROR_INTERNAL_ERROR = 1359;

class HANDLE_Mac {
public:
    HANDLE_Mac() = default;
    HANDLE_Mac(const HANDLE_Mac&) = delete;
    HANDLE_Mac& operator=(const HANDLE_Mac&) = delete;

    virtual DWORD WaitForSingleObject(DWORD timeout) { return WAIT_OBJECT_0; }
    virtual DWORD WaitForSingleObjectEx(DWORD timeout) { return WAIT_OBJECT_0; }
    virtual DWORD Signal() { return 0; }

    // Drops one reference, and deletes the object with the last.
    virtual BOOL CloseHandle();
    virtual ~HANDLE_Mac() = default;

    void AddReference() { ++m_references; }
    HANDLE ToHandle() { return this; }

    // The object behind a handle, or null for 0 and -1.
    static HANDLE_Mac* From(HANDLE handle) {
        return handle == INVALID_HANDLE_VALUE ? nullptr : static_cast<HANDLE_Mac*>(handle);
    }

    // The same, or null when the handle is of another kind.
    template <class Kind>
    static Kind* From(HANDLE handle) {
        return dynamic_cast<Kind*>(From(handle));
    }

protected:
    int32_t m_references = 1;
};

BOOL CloseHandle(HANDLE handle);

// Returns 0 when signalled and 258 on a time-out. INFINITE waits without limit.
DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds);

// A thread without storage of its own (see ThreadStorage.h) keeps no error: setting it is then ignored.
void SetLastError(DWORD error);
DWORD GetLastError();
