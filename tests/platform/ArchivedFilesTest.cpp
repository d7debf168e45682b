// Files inside archives, as the emulated Windows functions give them.

#include <gtest/gtest.h>
#include <random>
#include <thread>

#include "kit/formats/Archive.h"
#include "platform/files/ArchiveFileSystem.h"
#include "platform/win32/files/Files.h"
#include "platform/win32/threads/Threads.h"
#include "support/TemporaryFolder.h"

namespace {

HANDLE Open(const char* path, DWORD flags = 0) {
    return CreateFileA(path, GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING, flags, nullptr);
}

class ArchivedFiles : public testing::Test {
protected:
    ArchivedFiles() {
        // Paths in the tests are relative, such as Data\*.KEY, so the fixture enters its folder
        // before any file is opened.
        PLX::PrepareMainThread();
        folder.Enter();
    }

    // May be called several times in a test. What was mounted before stays, and a later archive
    // covers files of the same name in earlier ones.
    void Mount(const std::string& name, const std::vector<kit::ArchivedFile>& files) {
        const std::string path = folder.Write(name, kit::WriteArchive(files, 4096));
        PLX::FsApi::Obb::initVfsWithFiles(&path, 1);
    }

    TemporaryFolder folder;
};

kit::Bytes Numbers(size_t count) {
    kit::Bytes bytes(count);
    // The square is shifted and then cut to a byte: bytes 0 to 11 are 0, byte 12 is 144 >> 7 = 1,
    // and byte 200 is 40000 >> 7 = 312, kept as 56.
    for (size_t i = 0; i < count; ++i)
        bytes[i] = static_cast<std::byte>(i * i >> 7);
    return bytes;
}

// Reads at 200 places and tells how many of them were wrong.
int CountFaults(const char* path, const kit::Bytes& expected, unsigned seed) {
    const HANDLE file = Open(path);
    // A wrong size counts as the first fault. Faults are counted and not asserted here, since
    // several threads run this at once and the test checks the sum after joining them.
    int faults = GetFileSize(file, nullptr) != expected.size();
    std::minstd_rand random(seed);
    for (int i = 0; i < 200; ++i) {
        const size_t begin = random() % expected.size();
        // Between 1 and 10,000 bytes, cut at the end of the file so that a full read is due each
        // time: from 49,000 in a file of 50,001 bytes, at most 1,001. The file must not be empty,
        // as its size is a divisor.
        const size_t length = std::min<size_t>(random() % 10'000 + 1, expected.size() - begin);
        kit::Bytes part(length);
        LARGE_INTEGER place;
        place.QuadPart = static_cast<LONGLONG>(begin);
        DWORD count = 0;
        const bool read = SetFilePointerEx(file, place, nullptr, FILE_BEGIN) &&
                          ReadFile(file, part.data(), static_cast<DWORD>(length), &count, nullptr);
        faults += !read || count != length || !std::equal(part.begin(), part.end(), expected.begin() + begin);
    }
    CloseHandle(file);
    return faults;
}

} // namespace

TEST_F(ArchivedFiles, AreReadAnywhereByManyThreads) {
    const kit::Bytes bytes = Numbers(20 * 4096), stored = Numbers(50'001);
    // Both archives hold data/large.bin. The threads compare it with the bytes of the second, so
    // the later one has to win.
    Mount("1.obb", {{"data/large.bin", kit::ToBytes("older")}, {"data/stored.bin", stored, false}});
    Mount("2.obb", {{"data/large.bin", bytes}});
    std::atomic<int> faults = 0;
    std::vector<std::thread> threads;
    for (unsigned i = 0; i < 4; ++i)
        threads.emplace_back([&, i] {
            // Threads 1 and 3 read the large file, 0 and 2 the stored one. Case and slashes differ
            // from the archived names on purpose, as Windows ignores both differences.
            faults += i % 2 ? CountFaults("Data\\LARGE.bin", bytes, i + 1)
                            : CountFaults("DATA/Stored.Bin", stored, i + 1);
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(faults, 0);
}

TEST_F(ArchivedFiles, AreReadWholeInTheBackground) {
    const kit::Bytes bytes = Numbers(10'000);
    Mount("1.obb", {{"rims/main.rim", bytes}});
    const HANDLE file = Open("Rims\\Main.rim", FILE_FLAG_OVERLAPPED | FILE_FLAG_NO_BUFFERING);
    // Larger than the file, because an unbuffered read on Windows asks for whole sectors: 20 * 512
    // = 10,240. The count must still be the file's 10,000.
    kit::Bytes read(10'240);
    OVERLAPPED overlapped{};
    // False is the usual answer of an overlapped read that goes on in the background, not a
    // failure here.
    EXPECT_FALSE(ReadFile(file, read.data(), static_cast<DWORD>(read.size()), nullptr, &overlapped));
    DWORD count = 0;
    // The last argument says not to wait, so the read has to be complete by now.
    EXPECT_TRUE(GetOverlappedResult(file, &overlapped, &count, FALSE));
    read.resize(count);
    EXPECT_TRUE(read == bytes);
    CloseHandle(file);
}

TEST_F(ArchivedFiles, MayBeEmpty) {
    Mount("1.obb", {{"data/empty.txt", {}}});
    const HANDLE file = Open("data\\empty.txt");
    ASSERT_NE(file, INVALID_HANDLE_VALUE);
    EXPECT_EQ(GetFileSize(file, nullptr), 0u);
    CloseHandle(file);
}

TEST_F(ArchivedFiles, AreListedBeforeThoseOfTheDisk) {
    // The brackets must be taken as plain characters, not as a pattern, and the file in the
    // subfolder must not be listed.
    Mount("1.obb",
          {{"data/b.key", Numbers(5)}, {"data/[x].key", Numbers(5)}, {"data/sub/c.key", Numbers(5)}});
    folder.Write("data/a.key", "disk");
    WIN32_FIND_DATAA data;
    const HANDLE search = FindFirstFileA("Data\\*.KEY", &data);
    ASSERT_NE(search, INVALID_HANDLE_VALUE);
    std::string names;
    do {
        names += std::string(data.cFileName) + " ";
    } while (FindNextFileA(search, &data));
    FindClose(search);
    // The archive's files come sorted, with [ before b. The disk's a.key follows them although its
    // name would sort before b.key.
    EXPECT_EQ(names, "[x].key b.key a.key ");
    EXPECT_EQ(GetFileAttributesA("DATA\\B.key"), 0xA0u);
}
