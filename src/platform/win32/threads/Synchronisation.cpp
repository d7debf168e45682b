/*
 * Builds Windows mutexes on semaphores, and critical sections and the layer's own lock on
 * recursive pthread mutexes. A mutex handle pairs a semaphore of at most 1 with its owner and a
 * count of repeated acquisitions, so the owner gets in again without touching the semaphore. Each
 * mutex enters a shared list when made and leaves it when destroyed, and opening by name searches
 * that list under its lock. Events are just a flag, and changing one wakes nobody.
 */
#include "platform/win32/threads/Synchronisation.h"

#include <algorithm>
#include <cwchar>
#include <string>
#include <vector>

#include "platform/text/Encodings.h"
#include "platform/win32/threads/Semaphores.h"

namespace {

constexpr int SpinCount = 150;

// Every mutex there is, in the order of their making. Never destroyed, since mutexes may be closed at the
// very end.
struct NamedObjects {
    PLXCriticalSection lock;
    std::vector<MutexHANDLE*> mutexes;
};

NamedObjects& AllNamedObjects() {
    static auto& objects = *new NamedObjects;
    return objects;
}

void InitRecursive(pthread_mutex_t* mutex) {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutex_init(mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
}

// Spins briefly first: a lock that is held for a moment is usually free again before sleeping would pay.
void SpinThenLock(pthread_mutex_t* mutex, uint64_t spins) {
    for (; spins > 0; --spins) {
        if (pthread_mutex_trylock(mutex) == 0)
            return;
    }
    pthread_mutex_lock(mutex);
}

// The name as wide text. A null one stays null.
template <class Function>
HANDLE WithWideName(const char* name, Function function) {
    if (!name)
        return function(nullptr);
    std::wstring wide;
    PLX::StrCopy(wide, name, PLX::Utf8ToWide);
    return function(wide.c_str());
}

} // namespace

SyncPrimitive::SyncPrimitive(const wchar_t* name) {
    // The array starts zeroed and its last element is never written, so a name that is cut off
    // still ends in a terminator.
    if (name)
        wcsncpy(m_name, name, std::size(m_name) - 1);
}

MutexHANDLE::MutexHANDLE(bool owned, const wchar_t* name)
    : SyncPrimitive(name) {
    // A mutex that starts out owned begins at 0, as if its maker had already waited for it.
    MP2P_CreateSemaphore(1, owned ? 0 : 1, &m_semaphore);
    if (owned)
        m_owner = pthread_self();
    auto& all = AllNamedObjects();
    const PLXScopeLock lock(all.lock);
    all.mutexes.push_back(this);
}

MutexHANDLE::~MutexHANDLE() {
    auto& all = AllNamedObjects();
    {
        const PLXScopeLock lock(all.lock);
        // Off the list before the semaphore goes, so a search from then on can't return it.
        std::erase(all.mutexes, this);
    }
    MP2P_DeleteSemaphore(m_semaphore);
}

DWORD MutexHANDLE::WaitForSingleObject(DWORD timeout) {
    // Needs no lock: only the calling thread ever stores its own id, so a match can't change under
    // it.
    if (pthread_equal(m_owner, pthread_self())) {
        ++m_recursion;
        return WAIT_OBJECT_0;
    }
    // INFINITE is 0xFFFFFFFF and is cut to 0x7FFFFFFF, which is MP2P_Forever.
    const auto wait = static_cast<int32_t>(std::min<DWORD>(timeout, MP2P_Forever));
    const int32_t result = MP2P_WaitOnSemaphore(m_semaphore, wait);
    if (result == 0) {
        m_owner = pthread_self();
        m_recursion = 0;
    }
    return result == MP2P_Timeout ? WAIT_TIMEOUT : WAIT_OBJECT_0;
}

DWORD MutexHANDLE::Signal() {
    return ReleaseMutex(ToHandle());
}

DWORD MutexHANDLE::Release() {
    if (!pthread_equal(m_owner, pthread_self()))
        return ERROR_NOT_OWNER;
    // Counts acquisitions beyond the first: after three it is 2, two releases bring it to 0 and
    // the third frees the mutex.
    if (m_recursion > 0) {
        --m_recursion;
    } else {
        // Cleared before the signal; afterwards it could wipe out the id of the thread that gets
        // the mutex next.
        m_owner = 0;
        MP2P_SignalSemaphore(m_semaphore);
    }
    return ERROR_SUCCESS;
}

HANDLE CreateMutexW(SECURITY_ATTRIBUTES* security, BOOL initialOwner, const wchar_t* name) {
    if (security && security->lpSecurityDescriptor)
        return nullptr;
    return (new MutexHANDLE(initialOwner, name))->ToHandle();
}

HANDLE CreateMutexA(SECURITY_ATTRIBUTES* security, BOOL initialOwner, const char* name) {
    return WithWideName(name,
                        [&](const wchar_t* wide) { return CreateMutexW(security, initialOwner, wide); });
}

HANDLE OpenMutexW(DWORD access, BOOL inherit, const wchar_t* name) {
    auto& all = AllNamedObjects();
    const PLXScopeLock lock(all.lock);
    // The oldest mutex of that name is taken, and a null name matches none. The lock is held until
    // the reference is added, and a destructor needs the same lock to take its mutex off the list.
    const auto found = std::find_if(all.mutexes.begin(), all.mutexes.end(), [name](const MutexHANDLE* mutex) {
        return name && wcscmp(mutex->Name(), name) == 0;
    });
    if (found == all.mutexes.end()) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return nullptr;
    }
    (*found)->AddReference();
    return (*found)->ToHandle();
}

HANDLE OpenMutexA(DWORD access, BOOL inherit, const char* name) {
    return WithWideName(name, [&](const wchar_t* wide) { return OpenMutexW(access, inherit, wide); });
}

BOOL ReleaseMutex(HANDLE handle) {
    auto* mutex = HANDLE_Mac::From<MutexHANDLE>(handle);
    const DWORD error = mutex ? mutex->Release() : ERROR_INVALID_HANDLE;
    SetLastError(error);
    return error == ERROR_SUCCESS;
}

static BOOL ChangeEvent(HANDLE handle, bool signalled) {
    auto* event = HANDLE_Mac::From<EventHANDLE>(handle);
    if (event)
        event->Set(signalled);
    SetLastError(event ? ERROR_SUCCESS : ERROR_INVALID_HANDLE);
    return event != nullptr;
}

BOOL SetEvent(HANDLE event) {
    return ChangeEvent(event, true);
}

BOOL ResetEvent(HANDLE event) {
    return ChangeEvent(event, false);
}

void InitializeCriticalSection(CRITICAL_SECTION* section) {
    auto* mutex = new pthread_mutex_t;
    InitRecursive(mutex);
    *section = {};
    // Filled in only now, because clearing the structure would lose the pointer. The field carries
    // a pthread mutex here.
    section->LockSemaphore = mutex;
    section->SpinCount = SpinCount;
}

void EnterCriticalSection(CRITICAL_SECTION* section) {
    SpinThenLock(static_cast<pthread_mutex_t*>(section->LockSemaphore), section->SpinCount);
}

void LeaveCriticalSection(CRITICAL_SECTION* section) {
    pthread_mutex_unlock(static_cast<pthread_mutex_t*>(section->LockSemaphore));
}

void DeleteCriticalSection(CRITICAL_SECTION* section) {
    // Null after an earlier deletion, which clears the structure, so a second one does nothing.
    if (auto* mutex = static_cast<pthread_mutex_t*>(section->LockSemaphore)) {
        pthread_mutex_destroy(mutex);
        delete mutex;
    }
    *section = {};
}

void PLXCriticalSection::Init() {
    InitRecursive(&m_mutex);
    m_spinCount = SpinCount;
}

void PLXCriticalSection::Lock() {
    SpinThenLock(&m_mutex, static_cast<uint64_t>(m_spinCount));
}
