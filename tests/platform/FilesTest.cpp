/*
 * Checks the Windows-style file calls against real files in a temporary folder: opening, seeking,
 * reading, writing, overlapped reads and work on paths. The fixture prepares the main thread and
 * wraps the long calls, and results are compared by reading the file back whole or by the last
 * error. Overlapped reads report through Note into a shared list or through an event. Several
 * expectations describe how these calls behave here, so they are the reference when changing them.
 */
#include "platform/win32/files/Files.h"

#include <csignal>
#include <cstring>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include "platform/win32/runtime/Runtime.h"
#include "platform/win32/threads/Threads.h"
#include "support/TemporaryFolder.h"

namespace {

class WindowsFiles : public testing::Test {
protected:
    WindowsFiles() { PLX::PrepareMainThread(); }

    static HANDLE Open(const std::string& path, DWORD access, DWORD disposition = OPEN_EXISTING,
                       DWORD flags = 0) {
        return CreateFileA(path.c_str(), access, 0, nullptr, disposition, flags, nullptr);
    }
    static BOOL Write(HANDLE file, std::string_view text) {
        return WriteFile(file, text.data(), static_cast<DWORD>(text.size()), nullptr, nullptr);
    }
    // Gives the new position, or -1 if the move is refused; position is not set by this code
    // beforehand and is read only on success.
    static int64_t Seek(HANDLE file, int64_t distance, DWORD method) {
        LARGE_INTEGER by, position;
        by.QuadPart = distance;
        return SetFilePointerEx(file, by, &position, method) ? position.QuadPart : -1;
    }

    TemporaryFolder folder;
};

// What completion routines were told.
struct Outcome {
    DWORD status, count;
};
// A completion routine gets no pointer for the test's own data, so its results go into this
// global. Nothing clears it, and the test that uses it expects it to start empty.
std::vector<Outcome> outcomes;

void Note(DWORD status, DWORD count, OVERLAPPED* overlapped) {
    EXPECT_EQ(overlapped->InternalHigh, 0u);
    outcomes.push_back({status, count});
}

} // namespace

TEST_F(WindowsFiles, AppendKeepsWhatIsThere) {
    for (const char* text : {"one", "two"}) {
        // OPEN_ALWAYS creates the log in the first round and opens it in the second. Asking for
        // reading as well as writing keeps the contents, and the seek to the end makes "two"
        // follow "one".
        const HANDLE file = Open(folder / "log", GENERIC_READ | GENERIC_WRITE, OPEN_ALWAYS);
        ASSERT_NE(file, INVALID_HANDLE_VALUE);
        EXPECT_GE(Seek(file, 0, FILE_END), 0);
        EXPECT_TRUE(Write(file, text));
        EXPECT_TRUE(CloseHandle(file));
    }
    EXPECT_EQ(ReadWholeFile(folder / "log"), "onetwo");

    // Opening for writing alone empties an existing file, even with OPEN_EXISTING. Code that wants
    // to keep the contents has to ask for read access too.
    CloseHandle(Open(folder / "log", GENERIC_WRITE));
    EXPECT_EQ(ReadWholeFile(folder / "log"), "");
}

TEST_F(WindowsFiles, ReadAndWriteAtTheirOwnPosition) {
    const HANDLE file = Open(folder / "f", GENERIC_READ | GENERIC_WRITE, CREATE_ALWAYS);
    EXPECT_TRUE(Write(file, "0123456789"));
    EXPECT_EQ(GetFileSize(file, nullptr), 10u);
    EXPECT_EQ(Seek(file, -3, FILE_END), 7);
    char buffer[16] = "";
    DWORD count = 0;
    EXPECT_TRUE(ReadFile(file, buffer, sizeof buffer, &count, nullptr));
    EXPECT_EQ(std::string_view(buffer, count), "789");
    // At the end of the file a read returns FALSE with a count of 0, so callers can't take FALSE
    // alone for a broken file.
    EXPECT_FALSE(ReadFile(file, buffer, sizeof buffer, &count, nullptr));
    EXPECT_EQ(count, 0u);
    // The position is 10 after the reads, so this extends the file and leaves it at 12. The
    // refused seek below doesn't move it, which is why the unknown method reports 12.
    EXPECT_TRUE(Write(file, "ab"));

    EXPECT_EQ(Seek(file, -1, FILE_BEGIN), -1);
    EXPECT_EQ(GetLastError(), ERROR_NEGATIVE_SEEK);
    EXPECT_EQ(Seek(file, 5, 7), 12); // an unknown method stays

    // A read at an explicit offset advances both the structure and the file's own position from 4
    // to 6. The "X" written next therefore replaces the 6.
    OVERLAPPED at{.Offset = 4};
    EXPECT_TRUE(ReadFile(file, buffer, 2, &count, &at));
    EXPECT_EQ(std::string_view(buffer, 2), "45");
    EXPECT_EQ(at.Offset, 6u);
    EXPECT_TRUE(Write(file, "X"));
    CloseHandle(file);
    EXPECT_EQ(ReadWholeFile(folder / "f"), "012345X789ab");
}

TEST_F(WindowsFiles, OverlappedReadsCompleteOnlyInAnAlertableSleep) {
    const HANDLE file =
        Open(folder.Write("f", std::string(100, 'x')), GENERIC_READ, OPEN_EXISTING, FILE_FLAG_OVERLAPPED);
    char buffer[200];
    // The file has 100 bytes: a read at 90 gets the last 10, and one at 100 gets nothing and ends
    // with ERROR_HANDLE_EOF. Both structures must outlive their routines, as Note receives
    // pointers to them.
    OVERLAPPED middle{.Offset = 90}, end{.Offset = 100};
    EXPECT_TRUE(ReadFileEx(file, buffer, 100, &middle, Note));
    EXPECT_TRUE(ReadFileEx(file, buffer, 100, &end, Note));
    // A plain sleep runs no routine. Each alertable one below runs a single routine in the order
    // of the reads, and with none left the sleep returns 0.
    EXPECT_EQ(SleepEx(1, FALSE), 0u);
    EXPECT_TRUE(outcomes.empty());

    EXPECT_EQ(SleepEx(0, TRUE), WAIT_IO_COMPLETION);
    ASSERT_EQ(outcomes.size(), 1u);
    EXPECT_EQ(outcomes[0].status, 0u);
    EXPECT_EQ(outcomes[0].count, 10u);
    EXPECT_EQ(SleepEx(0, TRUE), WAIT_IO_COMPLETION);
    ASSERT_EQ(outcomes.size(), 2u);
    EXPECT_EQ(outcomes[1].status, ERROR_HANDLE_EOF);
    EXPECT_EQ(outcomes[1].count, 0u);
    EXPECT_EQ(SleepEx(0, TRUE), 0u);
    CloseHandle(file);
}

TEST_F(WindowsFiles, OverlappedReadsWithoutARoutineTellTheirResultWhenAsked) {
    const HANDLE file = Open(folder.Write("f", "abcdef"), GENERIC_READ, OPEN_EXISTING, FILE_FLAG_OVERLAPPED);
    EventHANDLE event;
    OVERLAPPED overlapped{.Offset = 2, .hEvent = event.ToHandle()};
    char buffer[4];
    // The read reports itself as pending although its event is already set, so callers have to
    // take the result from GetOverlappedResult. From offset 2 that is the four bytes "cdef".
    EXPECT_FALSE(ReadFile(file, buffer, 4, nullptr, &overlapped));
    EXPECT_EQ(GetLastError(), ERROR_IO_PENDING);
    EXPECT_TRUE(event.IsSet());
    DWORD count = 0;
    EXPECT_TRUE(GetOverlappedResult(file, &overlapped, &count, TRUE));
    EXPECT_EQ(std::string_view(buffer, count), "cdef");
    // The result is handed out once; asking again succeeds with a count of 0.
    EXPECT_TRUE(GetOverlappedResult(file, &overlapped, &count, FALSE));
    EXPECT_EQ(count, 0u);

    EXPECT_FALSE(ReadFile(file, buffer, 4, nullptr, &overlapped)); // never asked for
    CloseHandle(file);
}

TEST_F(WindowsFiles, TellWhenTheDiskDoesntTakeEverything) {
    // Exceeding the file size limit raises this signal, which ends the process by default.
    // Ignored, it lets the write fail with an error instead.
    signal(SIGXFSZ, SIG_IGN);
    const HANDLE file = Open(folder / "save", GENERIC_WRITE, CREATE_ALWAYS);
    const rlimit limit{1000, RLIM_INFINITY};
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &limit), 0);
    // 600 bytes fit under the limit of 1000. The next 600 have room for only 400, and a partly
    // written block must count as a failure; after that not even one byte fits.
    EXPECT_TRUE(Write(file, std::string(600, 'a')));
    EXPECT_FALSE(Write(file, std::string(600, 'b')));
    EXPECT_FALSE(Write(file, "c"));
    CloseHandle(file);
}

TEST_F(WindowsFiles, RefuseWhatCantBeOpened) {
    // 55 is a marker: the failed opens up to the next check leave the last error as it was. Only
    // the null path below sets one.
    SetLastError(55);
    EXPECT_EQ(Open(folder / "missing", GENERIC_READ), INVALID_HANDLE_VALUE);
    EXPECT_EQ(Open(folder / "missing", GENERIC_READ | GENERIC_WRITE), INVALID_HANDLE_VALUE);
    EXPECT_EQ(Open(folder.Path(), GENERIC_READ), INVALID_HANDLE_VALUE); // a folder
    EXPECT_EQ(Open(folder / "x", 0), INVALID_HANDLE_VALUE);
    EXPECT_EQ(GetLastError(), 55u);
    EXPECT_EQ(CreateFileA(nullptr, GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0, nullptr),
              INVALID_HANDLE_VALUE);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PARAMETER);
}

TEST_F(WindowsFiles, AreMadeLookedAtAndDeletedByPath) {
    const std::string inner = folder / "a/b";
    // Neither a nor b exists yet, so one call makes the whole path.
    EXPECT_TRUE(CreateDirectoryA(inner.c_str(), nullptr));
    EXPECT_FALSE(CreateDirectoryA(inner.c_str(), nullptr));
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    EXPECT_EQ(GetFileAttributesA(inner.c_str()), 0x30u);
    const std::string file = folder.Write("a/b/f", "x");
    EXPECT_EQ(GetFileAttributesA(file.c_str()), 0xA0u);
    // A folder with a file in it can't be removed, and DeleteFileA doesn't take folders, so the
    // file has to go first.
    EXPECT_FALSE(RemoveDirectoryA(inner.c_str()));
    EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);
    EXPECT_FALSE(DeleteFileA(inner.c_str()));
    EXPECT_TRUE(DeleteFileA(file.c_str()));
    EXPECT_FALSE(DeleteFileA(file.c_str()));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    EXPECT_TRUE(RemoveDirectoryA(inner.c_str()));
    EXPECT_EQ(GetFileAttributesA(inner.c_str()), INVALID_FILE_ATTRIBUTES);
}
