#pragma once

// Locks: the Windows mutexes, events and critical sections, and the layer's own recursive lock.

#include <atomic>
#include <pthread.h>

#include "platform/win32/Handles.h"

struct MP2P_Semaphore;

struct SECURITY_ATTRIBUTES {
    DWORD nLength;
    void* lpSecurityDescriptor;
    BOOL bInheritHandle;
};
using LPSECURITY_ATTRIBUTES = SECURITY_ATTRIBUTES*;

// What mutexes and events have in common: a name, by which a mutex can be opened.
class SyncPrimitive {
public:
    explicit SyncPrimitive(const wchar_t* name);

    const wchar_t* Name() const { return m_name; }

private:
    wchar_t m_name[MAX_PATH] = {};
};

class MutexHANDLE : public HANDLE_Mac, public SyncPrimitive {
public:
    MutexHANDLE(bool owned, const wchar_t* name);
    ~MutexHANDLE() override;

    // The owner may acquire it again, and then releases it as often.
    DWORD WaitForSingleObject(DWORD timeout) override;
    DWORD Signal() override;

    // 0, or 288 when the calling thread isn't the owner.
    DWORD Release();

private:
    MP2P_Semaphore* m_semaphore = nullptr;
    std::atomic<pthread_t> m_owner = 0;
    int32_t m_recursion = 0;
};

// Only overlapped operations set events, and they have finished by then, so waiting never blocks.
class EventHANDLE : public HANDLE_Mac, public SyncPrimitive {
public:
    explicit EventHANDLE(const wchar_t* name = nullptr)
        : SyncPrimitive(name) {}

    void Set(bool signalled) { m_signalled = signalled; }
    bool IsSet() const { return m_signalled; }

private:
    std::atomic<bool> m_signalled = false;
};

HANDLE CreateMutexA(SECURITY_ATTRIBUTES* security, BOOL initialOwner, const char* name);
HANDLE CreateMutexW(SECURITY_ATTRIBUTES* security, BOOL initialOwner, const wchar_t* name);
HANDLE OpenMutexA(DWORD access, BOOL inherit, const char* name);
HANDLE OpenMutexW(DWORD access, BOOL inherit, const wchar_t* name);
BOOL ReleaseMutex(HANDLE mutex);

BOOL SetEvent(HANDLE event);
BOOL ResetEvent(HANDLE event);

struct CRITICAL_SECTION {
    void* DebugInfo;
    LONG LockCount;
    LONG RecursionCount;
    HANDLE OwningThread;
    HANDLE LockSemaphore;
    ULONG_PTR SpinCount;
};
using LPCRITICAL_SECTION = CRITICAL_SECTION*;
static_assert(sizeof(CRITICAL_SECTION) == 40);

void InitializeCriticalSection(CRITICAL_SECTION* section);
void EnterCriticalSection(CRITICAL_SECTION* section);
void LeaveCriticalSection(CRITICAL_SECTION* section);
void DeleteCriticalSection(CRITICAL_SECTION* section);

// The layer's own lock. A thread that holds it may lock it again.
class PLXCriticalSection {
public:
    PLXCriticalSection() { Init(); }
    ~PLXCriticalSection() { pthread_mutex_destroy(&m_mutex); }
    PLXCriticalSection(const PLXCriticalSection&) = delete;
    PLXCriticalSection& operator=(const PLXCriticalSection&) = delete;

    void Lock();
    void Unlock() { pthread_mutex_unlock(&m_mutex); }

private:
    void Init();

    pthread_mutex_t m_mutex;
    int32_t m_spinCount = 0;
};

// Holds a lock until the end of the scope.
class PLXScopeLock {
public:
    explicit PLXScopeLock(PLXCriticalSection& section)
        : m_section(section) {
        m_section.Lock();
    }
    ~PLXScopeLock() { m_section.Unlock(); }
    PLXScopeLock(const PLXScopeLock&) = delete;
    PLXScopeLock& operator=(const PLXScopeLock&) = delete;

private:
    PLXCriticalSection& m_section;
};
