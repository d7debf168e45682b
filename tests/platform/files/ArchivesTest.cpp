// Archives as the game sees them: through the standard file functions.

#include "kit/formats/Archive.h"
#include "platform/files/ArchiveFileSystem.h"
#include "platform/files/FileSystem.h"
#include "platform/files/GameFolders.h"

#include <cstdio>
#include <dlfcn.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <random>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace {

// The sizes below are set against this: 3 * Chunk ends exactly on a chunk, and 2 * Chunk + 5 =
// 8197 leaves five bytes over.
constexpr size_t Chunk = 4096;

// Bytes that shrink to about half, different for each size.
kit::Bytes Mixture(size_t size) {
    std::minstd_rand random(static_cast<unsigned>(size) + 1);
    kit::Bytes bytes(size);
    // Of each 16 bytes, the first eight are random and the last eight repeat them: bytes 8 to 15
    // equal bytes 0 to 7.
    for (size_t i = 0; i < size; ++i)
        bytes[i] = i % 16 < 8 ? static_cast<std::byte>(random() >> 16) : bytes[i - 8];
    return bytes;
}

class Archives : public testing::Test, protected GameFolders {
protected:
    // Each call writes under a new number, so a second archive never overwrites one that is
    // already mounted.
    void Mount(const std::vector<kit::ArchivedFile>& files) {
        const std::string path = folder.Write("bundle/assets/" + std::to_string(++count) + ".obb",
                                              kit::WriteArchive(files, Chunk));
        PLX::FsApi::Obb::initVfsWithFiles(&path, 1);
    }

    int count = 0;
};

// Reads until fread moves nothing, then demands that the cause is the end of the file and not an
// error. A path that can't be opened gives an empty text.
std::string ReadByStream(const char* path, size_t step) {
    std::string text;
    if (FILE* file = fopen(path, "rb")) {
        std::string block(step, '\0');
        while (const size_t moved = fread(block.data(), 1, step, file))
            text.append(block, 0, moved);
        EXPECT_TRUE(feof(file));
        EXPECT_FALSE(ferror(file));
        fclose(file);
    }
    return text;
}

std::string ReadByDescriptor(const char* path, size_t step) {
    std::string text;
    if (const int file = open(path, O_RDONLY | O_CLOEXEC); file >= 0) {
        std::string block(step, '\0');
        for (ssize_t moved; (moved = read(file, block.data(), step)) > 0;)
            text.append(block, 0, moved);
        close(file);
    }
    return text;
}

} // namespace

TEST_F(Archives, GiveEveryFileWhole) {
    const std::vector<kit::ArchivedFile> files{
        {"data/small.txt", kit::ToBytes("hello")}, {"data/stored.bin", Mixture(3 * Chunk), false},
        {"data/part.bin", Mixture(2 * Chunk + 5)}, {"data/full chunks.bin", Mixture(3 * Chunk)},
        {"data/large.bin", Mixture(1'000'000)},    {"data/empty.bin", {}},
    };
    Mount(files);
    for (const auto& file : files) {
        SCOPED_TRACE(file.path);
        // The path differs from the archived one in three ways: a drive and folders in front, a
        // backslash for the slash, and a last letter whose bit 0x20 is cleared, which turns t into
        // T. The lookup has to see through all three.
        std::string path = "C:\\EMU\\AppAssets\\" + file.path;
        path[path.find('/')] = '\\';
        path[path.size() - 1] &= ~0x20;
        const std::string text = kit::ToText(file.data);
        // With chunks of 4096 bytes, a step of 1000 needs several reads for one chunk, while a
        // step of 100,000 asks for more than 24 chunks at once.
        for (const size_t step : {size_t{1000}, size_t{100'000}}) {
            EXPECT_TRUE(ReadByStream(path.c_str(), step) == text);
            EXPECT_TRUE(ReadByDescriptor(path.c_str(), step) == text);
        }
        struct stat status;
        ASSERT_EQ(stat(path.c_str(), &status), 0);
        EXPECT_EQ(status.st_size, static_cast<off_t>(text.size()));
        // An archived file without bytes is not reported as a regular file, though stat succeeds
        // and gives it size 0.
        EXPECT_EQ(S_ISREG(status.st_mode), !text.empty());
        EXPECT_GT(status.st_mtime, 1'600'000'000);
    }
}

TEST_F(Archives, AreReadByManyThreadsAtOnce) {
    const kit::Bytes first = Mixture(300'000), second = Mixture(200'000);
    Mount({{"first", first}, {"second", second, false}});
    std::vector<std::thread> threads;
    std::atomic<int> faults = 0;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&, i] {
            const kit::Bytes& bytes = i % 2 ? first : second;
            std::minstd_rand random(i + 1);
            FILE* file = fopen(i % 2 ? "first" : "second", "rb");
            for (int round = 0; round < 200 && file; ++round) {
                // begin stays below the size of the file, but begin + size may pass its end. From
                // 299,000 of 300,000 bytes, a request for 5,000 must give 1,000, the minimum taken
                // below.
                const size_t begin = random() % bytes.size(), size = random() % 20'000;
                kit::Bytes part(size);
                fseek(file, static_cast<long>(begin), SEEK_SET);
                part.resize(fread(part.data(), 1, size, file));
                if (part.size() != std::min(size, bytes.size() - begin) ||
                    !std::equal(part.begin(), part.end(), bytes.begin() + begin))
                    ++faults;
            }
            // A file that didn't open counts as one fault, and the short circuit keeps fclose away
            // from the null pointer. The threads only count; the check waits until all have
            // joined.
            faults += !file || fclose(file) != 0;
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(faults, 0);
}

TEST_F(Archives, ServeAPathFromTheOneMountedLast) {
    // data/a lies in both archives and data/b only in the first, so the second mount has to
    // replace single paths. The glob names data/a once and doesn't go down to data/sub/a.
    Mount({{"data/a", kit::ToBytes("old")}, {"data/b", kit::ToBytes("only")}});
    Mount({{"data/a", kit::ToBytes("new")}, {"data/sub/a", kit::ToBytes("deep")}});
    EXPECT_EQ(ReadByStream("Data\\A", 10), "new");
    EXPECT_EQ(ReadByStream("./data/b", 10), "only");
    EXPECT_EQ(PLX::FsApi::context().pathMap().glob("DATA/*"), (std::vector<std::string>{"data/a", "data/b"}));
}

TEST_F(Archives, FollowTheirOwnRulesAtTheEdgesOfAFile) {
    Mount({{"abc", kit::ToBytes("ab\r\nc")}});
    FILE* file = fopen("abc", "r+");
    ASSERT_TRUE(file);
    EXPECT_EQ(ungetc('x', file), EOF) << "nothing lies before the start";
    EXPECT_EQ(fgetc(file), 'a');
    // ungetc only steps back by one byte here: it reports 'x' as pushed back, but the next fgetc
    // gives the file's 'a' again.
    EXPECT_EQ(ungetc('x', file), 'x');
    EXPECT_EQ(fgetc(file), 'a') << "the file's own byte";

    char text[6] = {};
    // Four before the end of five bytes is position 1. fread passes the carriage return on
    // unchanged.
    EXPECT_EQ(fseek(file, -4, SEEK_END), 0);
    EXPECT_EQ(fread(text, 2, 2, file), 2u);
    EXPECT_STREQ(text, "b\r\nc");
    EXPECT_TRUE(feof(file)) << "known with the last byte";
    EXPECT_EQ(fgetc(file), EOF);

    rewind(file);
    EXPECT_FALSE(feof(file));
    // Unlike fread, fgets makes one line feed of the carriage return and line feed, but the
    // position counts both: three characters read, four bytes passed.
    EXPECT_STREQ(fgets(text, sizeof text, file), "ab\n");
    EXPECT_EQ(ftell(file), 4);
    // A seek past the end succeeds and stops at the end, here 5. One to before the start, 5 - 6,
    // fails and leaves the position alone.
    EXPECT_EQ(fseek(file, 100, SEEK_SET), 0);
    EXPECT_EQ(ftell(file), 5);
    EXPECT_EQ(fseek(file, -6, SEEK_CUR), -1);
    EXPECT_EQ(ftell(file), 5);

    EXPECT_EQ(fwrite("x", 1, 1, file), 0u);
    EXPECT_LT(fprintf(file, "%d", 1), 0);
    EXPECT_EQ(write(fileno(file), "x", 1), 0);
    EXPECT_EQ(fclose(file), 0);
}

TEST_F(Archives, CannotBeChanged) {
    Mount({{"a", kit::ToBytes("archived")}});
    struct Case {
        const char* what;
        int result;
        int error;
    };
    const auto result = [](const char* what, auto call) {
        // A call that succeeds needn't touch errno, so it is cleared first, and copied into the
        // Case before anything else can change it.
        errno = 0;
        const int result = call();
        return Case{what, result, errno};
    };
    // The whole list runs before the loop checks anything. With these flags open fails as if the
    // archive held no such file, while the O_CLOEXEC of ReadByDescriptor is accepted.
    for (const auto& [got, error] : {
             std::pair{result("write access", [] { return access("a", W_OK); }), EROFS},
             {result("execution", [] { return access("a", X_OK); }), EACCES},
             {result("reading", [] { return access("a", R_OK); }), 0},
             {result("remove", [] { return remove("a"); }), EINVAL},
             {result("unlink", [] { return unlink("a"); }), EINVAL},
             {result("rename", [] { return rename("a", "b"); }), EINVAL},
             {result("open to write", [] { return open("a", O_WRONLY); }), ENOENT},
             {result("open to create", [] { return open("a", O_RDWR | O_CREAT, 0600); }), ENOENT},
             {result("open with a further flag", [] { return open("a", O_RDONLY | O_NONBLOCK); }), ENOENT},
         }) {
        SCOPED_TRACE(got.what);
        EXPECT_EQ(got.error, error);
        EXPECT_EQ(got.result, error ? -1 : 0);
    }

    // Writing makes a file on disk instead.
    FILE* file = fopen("a", "wb");
    ASSERT_TRUE(file);
    fputs("on disk", file);
    fclose(file);
    EXPECT_EQ(ReadWholeFile("a"), "on disk");
    EXPECT_EQ(ReadByStream("a", 10), "archived");
}

// Libraries are handed our streams and descriptors and know nothing of the layer.
TEST_F(Archives, DealWithFunctionsThatAreNotReplaced) {
    Mount({{"numbers", kit::ToBytes("12 34\nline\n")}});
    FILE* file = fopen("numbers", "r");
    ASSERT_TRUE(file);
    int a = 0, b = 0;
    EXPECT_EQ(fscanf(file, "%d %d", &a, &b), 2);
    EXPECT_EQ(a * 100 + b, 1234);
    struct stat status;
    EXPECT_EQ(fstat(fileno(file), &status), 0);
    EXPECT_EQ(status.st_size, 11);
    char byte;
    EXPECT_EQ(pread(fileno(file), &byte, 1, 0), -1) << "the descriptor belongs to nothing else";
    const int fd = fileno(file);
    // Found by name at run time, this is the system's own fclose, so the layer has to learn of the
    // closing through the stream itself.
    const auto systemClose = reinterpret_cast<int (*)(FILE*)>(dlsym(RTLD_DEFAULT, "fclose"));
    EXPECT_EQ(systemClose(file), 0);
    EXPECT_FALSE(PLX::FsApi::lookupFile(fd)) << "the archive's file has ended as well";
}

TEST_F(Archives, WithAHugeIndexAreLeftOut) {
    // The single name is 65 << 20 = 68,157,440 characters long, so the index is huge although the
    // data is one byte.
    const std::string path =
        folder.Write("huge.obb", kit::WriteArchive({{std::string(65 << 20, 'x'), Mixture(1)}}));
    PLX::FsApi::Obb::initVfsWithFiles(&path, 1);
    EXPECT_EQ(PLX::FsApi::Obb::unreadableArchive(), path);
}

TEST_F(Archives, SurviveDamage) {
    const kit::Bytes first = Mixture(3 * Chunk), second = Mixture(100);
    const kit::Bytes whole = kit::WriteArchive({{"first", first}, {"second", second, false}}, Chunk);
    std::vector<kit::Bytes> damaged;
    // The cuts are seven bytes apart while fewer than 64 bytes are kept or fewer than 200 are
    // lost, and 1001 apart in between.
    for (size_t size = 0; size < whole.size(); size += size < 64 || whole.size() - size < 200 ? 7 : 1001)
        damaged.emplace_back(whole.begin(), whole.begin() + size);
    // The index and the description of the chunks stand near the end.
    for (size_t place = 0; place < whole.size(); place += whole.size() - place < 400 ? 1 : 301)
        for (const int mask : {0x01, 0x80}) {
            damaged.push_back(whole);
            damaged.back()[place] ^= std::byte(mask);
        }

    const std::string path = folder / "damaged.obb";
    testing::internal::CaptureStderr();
    for (size_t i = 0; i < damaged.size(); ++i) {
        SCOPED_TRACE(i);
        folder.Write("damaged.obb", damaged[i]);
        // A forgotten archive would serve the next round.
        for (const char* name : {"first", "second"})
            PLX::FsApi::context().pathMap().remove(name);
        PLX::FsApi::Obb::initVfsWithFiles(&path, 1);

        FILE* file = fopen("first", "rb");
        if (!file)
            continue;
        kit::Bytes read(first.size() + 1);
        read.resize(fread(read.data(), 1, read.size(), file));
        // Damage may make the file vanish or its reading fail, but bytes that differ from the
        // original must come with an error. The spare byte in the buffer lets a file that is too
        // long show itself.
        EXPECT_TRUE(ferror(file) || read == first);
        fclose(file);
    }
    EXPECT_NE(testing::internal::GetCapturedStderr().find("damaged.obb"), std::string::npos);
}
