/*
 * Compares reading, finding and opening files through the ordinary C and POSIX calls with doing
 * the same through the Native functions, or with bare zlib. Each measurement writes its files into
 * a workplace first and, where it needs an archive, mounts it before the comparison starts. Files
 * in the archive are then opened by name like any others. The reading tests share one loop and one
 * buffer, so only the calls under test differ.
 */
#include "bench/Measure.h"
#include "bench/Workplace.h"
#include "kit/formats/Archive.h"
#include "platform/files/ArchiveFileSystem.h"
#include "platform/files/Native.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <random>
#include <zlib.h>

namespace Native = PLX::FsApi::Native;

namespace {

// Used for the archive and for the separate zlib chunks, so both sides work on pieces of the same
// size.
constexpr size_t Chunk = 256 * 1024;
constexpr size_t Block = 64 * 1024;

// The archive has to be written in full before it's mounted, so a caller passes all its files at
// once.
void Mount(const std::vector<kit::ArchivedFile>& files) {
    const std::string path = std::filesystem::absolute("measure.obb");
    Workplace::Write(path, kit::WriteArchive(files, Chunk));
    PLX::FsApi::Obb::initVfsWithFiles(&path, 1);
}

// Compresses to less than half, as game data does: new bytes between short repetitions.
kit::Bytes GameLikeData(size_t size) {
    // The fixed seed gives the same bytes in every run, which keeps the results comparable.
    std::minstd_rand random(1);
    const auto below = [&](size_t limit) { return (random() >> 8) % limit; };
    kit::Bytes bytes;
    // A pass adds at most 6 + 19 = 25 bytes, so the last one can't outgrow this reserve.
    bytes.reserve(size + 32);
    while (bytes.size() < size) {
        for (size_t count = 1 + below(6); count > 0; --count)
            bytes.push_back(static_cast<std::byte>(below(256)));
        // At least one new byte was added before, so the limit is never zero and the distance
        // never reaches before the beginning. A distance shorter than the count repeats bytes just
        // written: distance 1 repeats the last byte.
        const size_t distance = 1 + below(std::min<size_t>(bytes.size(), 30'000));
        for (size_t count = 4 + below(16); count > 0; --count)
            bytes.push_back(bytes[bytes.size() - distance]);
    }
    bytes.resize(size);
    return bytes;
}

// Both sides read into the same memory: how fast it is depends on where it lies.
alignas(4096) char block[Block];

// Open may return a FILE pointer or a descriptor, as long as read and close take the same. The
// loop stops at 0, the end of the file, and at a negative result of read.
template <class Open, class Read, class Close>
void ReadThrough(Open open, Read read, Close close) {
    auto file = open();
    while (read(block, file) > 0)
        ;
    close(file);
}

} // namespace

MEASURE(FilesLargeFromArchive) {
    const Workplace workplace;
    const kit::Bytes data = GameLikeData(64 << 20);
    std::vector<std::vector<Bytef>> chunks;
    // 64 MiB are exactly 256 chunks, so the last one is full too and compress never reads past the
    // data.
    for (size_t begin = 0; begin < data.size(); begin += Chunk) {
        // First the room for the worst case; compress replaces it with the real size, to which the
        // chunk is then cut.
        uLongf size = compressBound(Chunk);
        auto& chunk = chunks.emplace_back(size);
        compress(chunk.data(), &size, reinterpret_cast<const Bytef*>(data.data()) + begin, Chunk);
        chunk.resize(size);
    }
    Mount({{"large", data}});
    Compare({
        .what = "reading 64 MB from an archive",
        .against = "inflating the same bytes with zlib",
        .ours =
            [] {
                ReadThrough([] { return std::fopen("large", "rb"); },
                            [](char* block, FILE* file) { return std::fread(block, 1, Block, file); },
                            [](FILE* file) { std::fclose(file); });
            },
        .theirs =
            [&] {
                std::vector<Bytef> out(Chunk);
                for (const auto& chunk : chunks) {
                    // Set anew for every chunk, because uncompress takes the room from it and
                    // writes the length of its output back.
                    uLongf size = out.size();
                    uncompress(out.data(), &size, chunk.data(), chunk.size());
                }
            },
        .aim = 0.9,
    });
}

MEASURE(FilesPlain) {
    const Workplace workplace;
    // A file of zeros is enough here, since nothing is decompressed. Each pass takes 1,024 full
    // reads of 64 KiB and one more that finds the end.
    Workplace::Write("plain", kit::Bytes(64 << 20));
    Compare({
        .what = "reading 64 MB of a plain file with fread",
        .against = "the system's fread",
        .ours =
            [] {
                ReadThrough([] { return std::fopen("plain", "rb"); },
                            [](char* block, FILE* file) { return std::fread(block, 1, Block, file); },
                            [](FILE* file) { std::fclose(file); });
            },
        .theirs =
            [] {
                ReadThrough([] { return Native::fopen("plain", "rb"); },
                            [](char* block, FILE* file) { return Native::fread(block, 1, Block, file); },
                            [](FILE* file) { Native::fclose(file); });
            },
        .aim = 0.95,
        .rounds = 101,
        .processorTime = true,
    });
    // The same without the buffering of stdio, so every block is a call of its own to read.
    Compare({
        .what = "reading 64 MB of a plain file by descriptor",
        .against = "the system's read",
        .ours =
            [] {
                ReadThrough([] { return ::open("plain", O_RDONLY); },
                            [](char* block, int file) { return ::read(file, block, Block); },
                            [](int file) { ::close(file); });
            },
        .theirs =
            [] {
                ReadThrough([] { return Native::open("plain", O_RDONLY); },
                            [](char* block, int file) { return Native::read(file, block, Block); },
                            [](int file) { Native::close(file); });
            },
        .aim = 0.95,
        .rounds = 101,
        .processorTime = true,
    });
}

MEASURE(FilesManyNames) {
    const Workplace workplace;
    constexpr int Count = 10'000;
    std::vector<kit::ArchivedFile> files;
    std::vector<std::string> archived, plain;
    std::filesystem::create_directories("disk/textures");
    // Each picture exists twice, with one byte: picture 7 is packed/textures/picture7.tga in the
    // archive and disk/textures/picture7.tga on disk. Both sides thus look up equally many names,
    // which differ only in their first folder.
    for (int i = 0; i < Count; ++i) {
        const std::string name = "textures/picture" + std::to_string(i) + ".tga";
        files.push_back({"packed/" + name, kit::ToBytes("x")});
        archived.push_back("packed/" + name);
        plain.push_back("disk/" + name);
        Workplace::Write(plain.back(), files.back().data);
    }
    Mount(files);
    Compare({
        .what = "stat of 10,000 archived names",
        .against = "the system's stat on disk",
        .ours =
            [&] {
                // The word struct is needed, because stat is also the name of the function.
                struct stat status;
                for (const std::string& path : archived)
                    ::stat(path.c_str(), &status);
            },
        .theirs =
            [&] {
                struct stat status;
                for (const std::string& path : plain)
                    Native::stat(path.c_str(), &status);
            },
        .aim = 1,
    });
    // Nothing is read, so this measures finding the name and making and closing the stream.
    Compare({
        .what = "fopen of 10,000 archived names",
        .against = "the system's fopen on disk",
        .ours =
            [&] {
                for (const std::string& path : archived)
                    std::fclose(std::fopen(path.c_str(), "rb"));
            },
        .theirs =
            [&] {
                for (const std::string& path : plain)
                    Native::fclose(Native::fopen(path.c_str(), "rb"));
            },
        .aim = 1,
    });
    Compare({
        .what = "open of 10,000 archived names",
        .against = "the system's open on disk",
        .ours =
            [&] {
                for (const std::string& path : archived)
                    ::close(::open(path.c_str(), O_RDONLY));
            },
        .theirs =
            [&] {
                for (const std::string& path : plain)
                    Native::close(Native::open(path.c_str(), O_RDONLY));
            },
        .aim = 1,
    });
}
