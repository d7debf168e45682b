/*
 * Checks threads, mutexes, locks and handles through real threads of the host. PrepareMainThread
 * comes first wherever a test relies on the main thread's identity, last error or message queue.
 * Results from other threads are read after a wait or a join, so the tests need no further
 * synchronisation of their own.
 */
#include "platform/win32/threads/Threads.h"

#include <gtest/gtest.h>
#include <thread>

#include "platform/win32/threads/Synchronisation.h"
#include "platform/win32/window/Messages.h"

TEST(Threads, RunWaitAndKeepTheirOwnState) {
    PLX::PrepareMainThread();
    EXPECT_EQ(GetCurrentThreadId(), 1u);
    EXPECT_EQ(HANDLE_Mac::From(GetCurrentThread_Win32()), PLX::GetThreadHANDLEByID(1));
    SetLastError(7);

    // Leaves a trace in each kind of state that belongs to a thread: its last error, its id and
    // its message queue. The error 9 comes back as the exit code, while the main thread must still
    // see its own 7.
    const auto routine = [](void* argument) -> unsigned {
        SetLastError(9);
        *static_cast<DWORD*>(argument) = GetCurrentThreadId();
        PLX::GetCurrentThreadMsgQueue()->Add({.message = WM_CLOSE}, true);
        return GetLastError();
    };
    DWORD id = 0;
    auto* thread = new ThreadHANDLE(routine, &id, 65536, false, true);
    // The thread does not run before Start, so this wait runs out after 5 milliseconds.
    EXPECT_EQ(WaitForSingleObject(thread->ToHandle(), 5), WAIT_TIMEOUT);
    EXPECT_EQ(thread->ExitCode(), STILL_ACTIVE);
    thread->Start();
    EXPECT_EQ(WaitForSingleObject(thread->ToHandle(), INFINITE), WAIT_OBJECT_0);
    EXPECT_EQ(thread->ExitCode(), 9u);
    EXPECT_EQ(id, thread->Id());
    EXPECT_EQ(GetLastError(), 7u);
    MSG message;
    // The queue can still be read through the object after the thread has ended. The main thread's
    // own queue, checked next, must not have got the message.
    EXPECT_TRUE(thread->MessageQueue()->GetNext(&message, nullptr, 0, 0, true));
    EXPECT_EQ(message.message, WM_CLOSE);
    EXPECT_FALSE(PLX::GetCurrentThreadMsgQueue()->GetNext(&message, nullptr, 0, 0, true));
    EXPECT_TRUE(CloseHandle(thread->ToHandle()));
}

TEST(Threads, OfOtherLibrariesGetAnIdAndNoObject) {
    PLX::PrepareMainThread();
    std::thread([] {
        SetLastError(5); // ignored: nobody prepared this thread
        EXPECT_EQ(GetCurrentThread_Win32(), nullptr);
        EXPECT_GT(GetCurrentThreadId(), 1u);
        EXPECT_EQ(PLX::GetCurrentThreadHANDLE(), nullptr);
        EXPECT_EQ(GetLastError(), 0u);
        // A thread without an object gets the same queue as an id that belongs to no thread.
        EXPECT_EQ(PLX::GetCurrentThreadMsgQueue(), PLX::GetMsgQueueByThreadID(12345));
    }).join();
}

TEST(Mutexes, BelongToTheirOwnerUntilReleasedAsOften) {
    PLX::PrepareMainThread();
    const HANDLE mutex = CreateMutexA(nullptr, TRUE, nullptr);
    // The mutex is already owned since its creation, so this wait returns at once and raises the
    // count to two. Two releases are needed before another thread can get it.
    EXPECT_EQ(WaitForSingleObject(mutex, 0), WAIT_OBJECT_0);
    // Tries the mutex from a new thread. Releasing must succeed exactly when the wait did, and a
    // successful try leaves the mutex free again.
    const auto tryElsewhere = [mutex](DWORD timeout) {
        DWORD result = 0;
        std::thread([&] {
            result = WaitForSingleObject(mutex, timeout);
            EXPECT_EQ(ReleaseMutex(mutex), result == WAIT_OBJECT_0);
        }).join();
        return result;
    };
    EXPECT_TRUE(ReleaseMutex(mutex));
    EXPECT_EQ(tryElsewhere(0), WAIT_TIMEOUT);
    EXPECT_EQ(tryElsewhere(5), WAIT_TIMEOUT);
    EXPECT_TRUE(ReleaseMutex(mutex));
    // The third release is one too many, as the mutex no longer has an owner.
    EXPECT_FALSE(ReleaseMutex(mutex));
    EXPECT_EQ(GetLastError(), ERROR_NOT_OWNER);
    EXPECT_EQ(tryElsewhere(INFINITE), WAIT_OBJECT_0);
    EXPECT_TRUE(CloseHandle(mutex));
}

TEST(Mutexes, AreFoundByName) {
    PLX::PrepareMainThread();
    EXPECT_EQ(OpenMutexA(0, FALSE, "Spiel läuft"), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    const HANDLE made = CreateMutexA(nullptr, FALSE, "Spiel läuft");
    // The wide name finds the mutex that was made under the narrow one, and opening it adds a
    // reference. The mutex therefore outlives the first CloseHandle and its name is gone only
    // after the second.
    const HANDLE opened = OpenMutexW(0, FALSE, L"Spiel läuft");
    EXPECT_EQ(opened, made);
    CloseHandle(made);
    EXPECT_EQ(WaitForSingleObject(opened, 0), WAIT_OBJECT_0); // still there
    CloseHandle(opened);
    EXPECT_EQ(OpenMutexA(0, FALSE, "Spiel läuft"), nullptr);
}

TEST(Locks, LetOneThreadInAtATime) {
    CRITICAL_SECTION section;
    InitializeCriticalSection(&section);
    PLXCriticalSection own;
    int first = 0, second = 0;
    const auto count = [&] {
        for (int i = 0; i < 2000; ++i) {
            EnterCriticalSection(&section);
            // Entering twice checks that the owner does not block itself; it has to leave as
            // often. Two threads of 2000 rounds must give 4000, as increments lost between
            // unprotected threads would make it less.
            EnterCriticalSection(&section);
            ++first;
            LeaveCriticalSection(&section);
            LeaveCriticalSection(&section);
            const PLXScopeLock lock(own);
            ++second;
        }
    };
    std::thread a(count), b(count);
    a.join();
    b.join();
    EXPECT_EQ(first, 4000);
    EXPECT_EQ(second, 4000);
    DeleteCriticalSection(&section);
    EXPECT_EQ(section.LockSemaphore, nullptr);
}

TEST(Handles, ThatNameNoObjectAreHarmless) {
    PLX::PrepareMainThread();
    for (const HANDLE handle : {HANDLE{}, INVALID_HANDLE_VALUE}) {
        EXPECT_TRUE(CloseHandle(handle));
        EXPECT_FALSE(SetEvent(handle));
        EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
        EXPECT_FALSE(ReleaseMutex(handle));
    }
    // A null handle counts as signalled, so even an endless wait returns at once.
    EXPECT_EQ(WaitForSingleObject(nullptr, INFINITE), WAIT_OBJECT_0);
}
