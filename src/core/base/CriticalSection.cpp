/*
 * Keeps a Windows critical section on the heap behind the caller's handle. A null handle makes
 * freeing do nothing, and freeing sets it back to null; locking and unlocking need a section that
 * exists.
 */
#include "core/base/CriticalSection.h"

#include "platform/win32/threads/Synchronisation.h"

void CreateCriticalSection(void** handle) {
    if (*handle)
        return;
    auto* section = new CRITICAL_SECTION;
    InitializeCriticalSection(section);
    *handle = section;
}

void FreeCriticalSection(void** handle) {
    if (!*handle)
        return;
    auto* section = static_cast<CRITICAL_SECTION*>(*handle);
    DeleteCriticalSection(section);
    delete section;
    *handle = nullptr;
}

void LockCriticalSection(void** handle) {
    EnterCriticalSection(static_cast<CRITICAL_SECTION*>(*handle));
}

void UnlockCriticalSection(void** handle) {
    LeaveCriticalSection(static_cast<CRITICAL_SECTION*>(*handle));
}
