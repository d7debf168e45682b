#pragma once

// Windows threads: their identities, their message queues and the finished reads that wait for them.
//
// The game runs on the main thread, which PrepareMainThread makes Windows thread 1. Threads of other
// libraries get an id when they first ask for one, and no object.

#include <atomic>
#include <deque>
#include <memory>
#include <pthread.h>

#include "platform/win32/Handles.h"

class CWin32MSGQueue;
struct PLX_PendingIO;
struct SDL_Window;

inline constexpr DWORD STILL_ACTIVE = 259;

class ThreadHANDLE : public HANDLE_Mac {
public:
    using Routine = unsigned (*)(void*);

    // Starts a thread, or describes the calling one when there is no routine. `beginThread`: the thread
    // closes its own handle when it ends.
    ThreadHANDLE(Routine routine, void* argument, size_t stackSize, bool beginThread, bool createSuspended);
    ~ThreadHANDLE() override;

    // Waits for the thread's end.
    DWORD WaitForSingleObject(DWORD timeout) override;

    DWORD Id() const { return m_id; }
    DWORD ExitCode() const { return m_exitCode; }
    CWin32MSGQueue* MessageQueue() { return m_messageQueue.get(); }

    // Lets a thread that was created suspended run.
    void Start();

    // Takes a finished operation, to be delivered by this thread's next alertable sleep.
    void SignalCompletedIO(PLX_PendingIO* operation);

    // Delivers the oldest finished operation and returns 0, or 128 when there is none.
    DWORD WaitForPendingIO(DWORD timeout);
    bool HasPendingIO() const { return !m_completed.empty(); }

    // The thread has announced its end: whoever waits for it goes on.
    void MarkEnded() { m_thread = 0; }

private:
    static void* ThreadProc(void* object);
    void Register();
    void Unregister();

    DWORD m_id;
    std::atomic<pthread_t> m_thread = 0;
    pthread_t m_native = 0; // set for threads that this object started
    std::atomic<bool> m_started;
    Routine m_routine;
    void* m_argument;
    std::atomic<DWORD> m_exitCode = STILL_ACTIVE;
    std::deque<PLX_PendingIO*> m_completed;
    std::unique_ptr<CWin32MSGQueue> m_messageQueue;
    bool m_beginThread;
};

namespace PLX {

// Makes the calling thread Windows thread 1. Called once, on the main thread, before any other call of this
// layer.
void PrepareMainThread();

// Gives the calling thread an id if it has none, and a name if it has none.
void OnCreateThread(const char* name);

// Null for a thread that isn't a Windows thread.
ThreadHANDLE* GetCurrentThreadHANDLE();
ThreadHANDLE* GetThreadHANDLEByID(DWORD id);

// Threads that aren't Windows threads share one queue.
CWin32MSGQueue* GetCurrentThreadMsgQueue();
CWin32MSGQueue* GetMsgQueueByThreadID(DWORD id);

// Does nothing: the window code hands the context over.
inline void SetGLContextForThreads(SDL_Window*, void*) {}

} // namespace PLX

HANDLE GetCurrentThread_Win32();
DWORD GetCurrentThreadId();
[[noreturn]] void ExitThread(DWORD code);
void _endthread();
[[noreturn]] void _endthreadex(DWORD code);

void Sleep(DWORD milliseconds);

// When the sleep is alertable and a finished operation waits, its completion routine runs here and the result
// is 192 (WAIT_IO_COMPLETION).
DWORD SleepEx(DWORD milliseconds, BOOL alertable);
