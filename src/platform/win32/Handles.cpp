/*
 * Passes closing and waiting on to the object behind a handle, and keeps a last error for each
 * thread.
 */
#include "platform/win32/Handles.h"

#include "platform/win32/threads/ThreadStorage.h"

static const ThreadVariable<DWORD> sLastError(ERROR_SUCCESS);

BOOL HANDLE_Mac::CloseHandle() {
    // The count starts at 1, so without AddReference the first close deletes the object.
    if (--m_references == 0)
        delete this;
    return TRUE;
}

BOOL CloseHandle(HANDLE handle) {
    HANDLE_Mac* const object = HANDLE_Mac::From(handle);
    return object ? object->CloseHandle() : TRUE;
}

DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds) {
    HANDLE_Mac* const object = HANDLE_Mac::From(handle);
    return object ? object->WaitForSingleObject(milliseconds) : WAIT_OBJECT_0;
}

void SetLastError(DWORD error) {
    if (PLXAutoTLSIsStorageInitializedForCurrentThread())
        sLastError.Get() = error;
}

DWORD GetLastError() {
    return sLastError.Get();
}
