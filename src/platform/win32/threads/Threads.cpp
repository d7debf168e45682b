/*
 * Runs Windows threads on pthreads. A ThreadHANDLE takes the next id and enters a registry under
 * its lock; ThreadProc then sets up the new thread's variables, waits for Start if it was created
 * suspended, runs the routine, and ends through _endthread or _endthreadex. Threads without an
 * object get only an id, when they first ask, and use the default message queue. Finished reads
 * queue up in the thread's object until an alertable SleepEx runs their completion routines.
 */
#include "platform/win32/threads/Threads.h"

#include <algorithm>
#include <cerrno>
#include <ctime>
#include <map>
#include <string>
#include <unistd.h>

#include "platform/text/Encodings.h"
#include "platform/win32/files/Files.h"
#include "platform/win32/runtime/Runtime.h"
#include "platform/win32/threads/Synchronisation.h"
#include "platform/win32/threads/ThreadStorage.h"
#include "platform/win32/window/Messages.h"

namespace {

constexpr size_t SmallestStack = 0x80000;
constexpr size_t LongestName = 15; // that this system takes

const ThreadVariable<DWORD> stWinThreadID(0);
const ThreadVariable<ThreadHANDLE*> stThreadHandle(nullptr);

// The last id handed out by counting. Ids start at 1, so 0 in stWinThreadID means that the thread
// has none yet.
std::atomic<DWORD> sWinThreadIDCounter = 0;

// Every Windows thread there is. Never destroyed, since threads may end later than this file's objects.
struct ThreadRegistry {
    PLXCriticalSection lock;
    std::map<DWORD, ThreadHANDLE*> byId;
};

ThreadRegistry& threadData() {
    static auto& registry = *new ThreadRegistry;
    return registry;
}

CWin32MSGQueue* DefaultMessageQueue() {
    static CWin32MSGQueue s_defaultMessageQueue;
    return &s_defaultMessageQueue;
}

// When a signal interrupts it, nanosleep writes the remaining time back into `duration`, so the
// loop sleeps only for the rest.
void SleepFor(timespec duration) {
    while (nanosleep(&duration, &duration) != 0 && errno == EINTR) {
    }
}

// A new thread inherits the program's name, which counts as no name. The main thread keeps it, since users
// find the process by it.
bool HasName() {
    char name[200] = "";
    pthread_getname_np(pthread_self(), name, sizeof name);
    // On Linux the main thread's id equals the process id.
    const bool isMainThread = gettid() == getpid();
    return name[0] != 0 &&
           (isMainThread || std::string_view(program_invocation_short_name).substr(0, LongestName) != name);
}

} // namespace

// The lock is held from before pthread_create until the object is in the registry, so ThreadProc
// can't run ahead of m_native, m_thread or the entry. If the thread can't be created, m_thread
// stays 0 and a wait on the object returns at once.
ThreadHANDLE::ThreadHANDLE(Routine routine, void* argument, size_t stackSize, bool beginThread,
                           bool createSuspended)
    : m_id(++sWinThreadIDCounter)
    , m_started(!createSuspended)
    , m_routine(routine)
    , m_argument(argument)
    , m_messageQueue(std::make_unique<CWin32MSGQueue>())
    , m_beginThread(beginThread) {
    // The new thread waits for this lock before it does anything with the object.
    const PLXScopeLock lock(threadData().lock);
    if (m_routine) {
        pthread_attr_t attributes;
        pthread_attr_init(&attributes);
        // A request below 512 KiB, 0 included, is raised to that size.
        pthread_attr_setstacksize(&attributes, std::max(stackSize, SmallestStack));
        if (pthread_create(&m_native, &attributes, ThreadProc, this) != 0)
            m_native = 0;
        pthread_attr_destroy(&attributes);
        m_thread = m_native;
    } else {
        m_thread = pthread_self();
    }
    threadData().byId[m_id] = this;
}

ThreadHANDLE::~ThreadHANDLE() {
    // Does nothing for a thread that has already unregistered itself in ThreadProc.
    Unregister();
    // Nobody joins these threads, so detaching lets the system reclaim them when they end. For an
    // object that only describes a thread, m_native is 0.
    if (m_native)
        pthread_detach(m_native);
    for (PLX_PendingIO* operation : m_completed)
        delete operation;
}

void ThreadHANDLE::Unregister() {
    const PLXScopeLock lock(threadData().lock);
    threadData().byId.erase(m_id);
}

void* ThreadHANDLE::ThreadProc(void* object) {
    auto& thread = *static_cast<ThreadHANDLE*>(object);
    { const PLXScopeLock untilRegistered(threadData().lock); }
    PLXInitAutoTLSStorageForCurrentThread();
    // Must come before OnCreateThread, which would give the thread a second id if it found 0 here.
    stWinThreadID.Get() = thread.m_id;
    stThreadHandle.Get() = &thread;
    PLX::OnCreateThread(thread.m_id <= 1 ? "WinMain" : "Win");
    // Returns at once unless the thread was created suspended. By now a suspended thread is
    // already registered and named.
    thread.m_started.wait(false);

    const unsigned result = thread.m_routine(thread.m_argument);
    // Stored before the thread ends, since _endthread reads the code back from the object.
    thread.m_exitCode = result;
    thread.Unregister();
    if (thread.m_beginThread)
        _endthread();
    _endthreadex(result);
}

void ThreadHANDLE::Start() {
    m_started = true;
    m_started.notify_all();
}

// Polls until MarkEnded sets m_thread to 0. A timeout of 0 only tests the state, without sleeping.
// The unsigned difference stays right when the tick count wraps: from 0xFFFFFFF0 to 0x10 is 32 ms.
DWORD ThreadHANDLE::WaitForSingleObject(DWORD timeout) {
    const DWORD start = GetTickCount();
    while (m_thread != 0) {
        if (timeout != INFINITE && GetTickCount() - start >= timeout)
            return WAIT_TIMEOUT;
        SleepFor({0, 1});
    }
    return WAIT_OBJECT_0;
}

void ThreadHANDLE::SignalCompletedIO(PLX_PendingIO* operation) {
    m_completed.push_back(operation);
}

DWORD ThreadHANDLE::WaitForPendingIO(DWORD timeout) {
    if (m_completed.empty())
        return 128;
    // Taken off the queue before its routine runs, so a routine that itself sleeps alertably gets
    // the next operation, not this one again. The operation is deleted on return.
    const std::unique_ptr<PLX_PendingIO> operation(m_completed.front());
    m_completed.pop_front();
    operation->overlapped->InternalHigh = 0;
    operation->routine(static_cast<DWORD>(operation->status), static_cast<DWORD>(operation->count),
                       operation->overlapped);
    return 0;
}

namespace PLX {

void PrepareMainThread() {
    PLXCreateAutoTLSStorageIndex();
    // Keeps the block if this thread has already touched a variable, since preparing it again
    // would reset the values.
    if (!PLXAutoTLSIsStorageInitializedForCurrentThread())
        PLXInitAutoTLSStorageForCurrentThread();
    // Without a routine the object describes the calling thread. It gets id 1 because nothing has
    // drawn from the counter yet.
    static ThreadHANDLE mainThread(nullptr, nullptr, 0, false, false);
    stThreadHandle.Get() = &mainThread;
    stWinThreadID.Get() = mainThread.Id();
    OnCreateThread("main");
}

void OnCreateThread(const char* name) {
    DWORD& id = stWinThreadID.Get();
    if (id == 0)
        id = ++sWinThreadIDCounter;
    if (HasName())
        return;
    std::string text = name;
    // Thread 7 named "Win" becomes "Win (Win 7)"; thread 1 keeps the bare name.
    if (id > 1)
        text += StringF("%s(Win %u)", text.empty() ? "" : " ", id);
    // The call refuses longer names instead of shortening them, hence the cut: "Non-PLX (Win 12)"
    // loses its closing bracket.
    pthread_setname_np(pthread_self(), text.substr(0, LongestName).c_str());
}

ThreadHANDLE* GetThreadHANDLEByID(DWORD id) {
    auto& registry = threadData();
    const PLXScopeLock lock(registry.lock);
    const auto found = registry.byId.find(id);
    return found == registry.byId.end() ? nullptr : found->second;
}

ThreadHANDLE* GetCurrentThreadHANDLE() {
    return GetThreadHANDLEByID(GetCurrentThreadId());
}

// An id that isn't in the registry, such as that of an ended thread, gives the shared default
// queue.
CWin32MSGQueue* GetMsgQueueByThreadID(DWORD id) {
    ThreadHANDLE* const thread = GetThreadHANDLEByID(id);
    return thread ? thread->MessageQueue() : DefaultMessageQueue();
}

CWin32MSGQueue* GetCurrentThreadMsgQueue() {
    return GetMsgQueueByThreadID(GetCurrentThreadId());
}

} // namespace PLX

HANDLE GetCurrentThread_Win32() {
    if (ThreadHANDLE* const thread = stThreadHandle.Get())
        return thread->ToHandle();
    if (stWinThreadID.Get() == 0 && sWinThreadIDCounter != 0) {
        PLX::OnCreateThread("Non-PLX");
        return nullptr;
    }
    ThreadHANDLE* const main = PLX::GetThreadHANDLEByID(1);
    return main ? main->ToHandle() : nullptr;
}

DWORD GetCurrentThreadId() {
    DWORD& id = stWinThreadID.Get();
    if (id == 0) {
        // Before any id has been counted out, the caller is taken for thread 1, and the counter
        // doesn't move.
        if (sWinThreadIDCounter == 0)
            id = 1;
        else
            PLX::OnCreateThread("Non-PLX");
    }
    return id;
}

// Ending the thread this way also runs the destructors of its pthread keys, which frees its block
// of variables.
void ExitThread(DWORD code) {
    pthread_exit(reinterpret_cast<void*>(uintptr_t{code}));
}

void _endthread() {
    ThreadHANDLE* const thread = stThreadHandle.Get();
    if (!thread)
        return;
    // Read first, so that the object isn't touched after its handle is closed.
    const DWORD code = thread->ExitCode();
    thread->CloseHandle();
    ExitThread(code);
}

void _endthreadex(DWORD code) {
    if (ThreadHANDLE* const thread = stThreadHandle.Get())
        thread->MarkEnded();
    ExitThread(code);
}

void Sleep(DWORD milliseconds) {
    SleepEx(milliseconds, FALSE);
}

DWORD SleepEx(DWORD milliseconds, BOOL alertable) {
    ThreadHANDLE* const thread = alertable ? PLX::GetCurrentThreadHANDLE() : nullptr;
    // A waiting operation replaces the sleep, and each call delivers just one. One that arrives
    // during the sleep below waits for the next alertable call.
    if (thread && thread->HasPendingIO()) {
        thread->WaitForPendingIO(0);
        return WAIT_IO_COMPLETION;
    }
    // 1500 ms becomes 1 s and 500,000,000 ns. 0 becomes 1 ns, so the thread still enters the
    // sleep.
    SleepFor({milliseconds / 1000, milliseconds ? milliseconds % 1000 * 1'000'000L : 1});
    return 0;
}
