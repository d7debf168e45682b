/*
 * Checks files that are written, read in place and read in the background, both when used well and
 * when misused. Put and Get open a file by alias name, do one thing and close it, so each step
 * sees what the last one left on the disk. Background reads are started with ReadAsync and polled
 * until they are complete.
 */
#include "core/base/CExoFile.h"
#include "core/base/Hooks.h"
#include "support/BaseLibrary.h"

#include <gtest/gtest.h>

static uint32_t Put(const char* name, uint32_t access, std::string_view text) {
    CExoFile file(name, RESTYPE_TXT, access);
    const uint32_t written = file.Write(text.data(), 1, text.size());
    EXPECT_TRUE(file.Close());
    return written;
}

static std::string Get(const char* name) {
    CExoFile file(name, RESTYPE_TXT, CExoFile::ACCESSMODE_READ, 1);
    // A missing file has the size -1, which becomes an empty text here.
    std::string text(std::max<int64_t>(file.GetSize(), 0), 0);
    // Cuts the text to what was really read.
    text.resize(file.Read(text.data(), 1, text.size()));
    return text;
}

TEST(CExoFile, WritesAppendsAndReads) {
    BaseLibrary library;
    // Appending creates the file if it isn't there yet.
    EXPECT_EQ(Put("SAVE:notes", CExoFile::ACCESSMODE_APPEND, "first "), 6u);
    EXPECT_EQ(Put("SAVE:notes", CExoFile::ACCESSMODE_APPEND, "second"), 6u);
    EXPECT_EQ(Get("SAVE:notes"), "first second");
    Put("SAVE:notes", CExoFile::ACCESSMODE_WRITE, "new");
    EXPECT_EQ(Get("SAVE:notes"), "new");
}

TEST(CExoFile, ReadsFromAPlace) {
    BaseLibrary library;
    library.data.Write("numbers.txt", "0123456789");
    CExoFile file("HD0:numbers", RESTYPE_TXT, CExoFile::ACCESSMODE_READ);
    char text[8] = {};
    // Four bytes before the end of ten is position 6, so the rest is "6789".
    EXPECT_TRUE(file.Seek(-4, 2));
    // Asks for three elements of two bytes, but four bytes are left. The result counts bytes, not
    // elements, or it would be 2.
    EXPECT_EQ(file.Read(text, 2, 3), 4u);
    EXPECT_STREQ(text, "6789");
    EXPECT_FALSE(file.Seek(-1, 0));
}

TEST(CExoFile, MisuseGivesNothing) {
    BaseLibrary library;
    // Static, because the lambda below captures nothing and can still reach it.
    static std::string logged;
    g_coreHooks.log = [](char const* line) { logged += line; };
    char text[4];
    CExoFile missing("HD0:missing", RESTYPE_TXT, CExoFile::ACCESSMODE_READ);
    EXPECT_FALSE(missing.IsOpen());
    EXPECT_EQ(missing.GetSize(), -1);
    EXPECT_EQ(missing.Read(text, 1, 4), 0u);
    // One line in all: opening logs the failure, while asking for the size and reading add
    // nothing.
    EXPECT_EQ(logged, "CExoFile(missing.txt): FAILED: No such file or directory\n");

    // Two calls below assert: writing to a file opened for reading, and a background read of a
    // file that wasn't opened for one.
    const ExpectedAssertions assertions;
    library.data.Write("file.txt", "text");
    CExoFile readable("HD0:file", RESTYPE_TXT, CExoFile::ACCESSMODE_READ);
    EXPECT_EQ(readable.Write(text, 1, 4), 0u);
    readable.ReadAsync(text);
    EXPECT_EQ(assertions.texts.size(), 2u);
    EXPECT_EQ(Get("HD0:file"), "text");
}

TEST(CExoFile, ReadsWholeInTheBackground) {
    BaseLibrary library;
    for (const auto& [size, alignedSize] : {std::pair{1000, 1024}, {2048, 2048}, {0, 0}}) {
        library.data.Write("image.txt", std::string(size, 'x'));
        CExoFile file("HD0:image", RESTYPE_TXT, CExoFile::ACCESSMODE_READ, 0, 1);
        ASSERT_EQ(file.GetSizeSectorAligned(), alignedSize);
        // The filler shows that the read itself sets the bytes after the text to zero: with 1000
        // bytes, the last 24 of 1024.
        std::string buffer(alignedSize, '?');
        file.ReadAsync(buffer.data());
        while (!file.ReadAsyncComplete(0))
            ;
        EXPECT_FALSE(file.ReadAsyncFailed());
        EXPECT_EQ(buffer, std::string(size, 'x') + std::string(alignedSize - size, 0));
        EXPECT_TRUE(file.CloseAsync());
        EXPECT_FALSE(file.IsOpen());
    }
}

// Whoever polls for the end must learn that there is nothing in the buffer.
TEST(CExoFile, TellsWhenABackgroundReadFailed) {
    BaseLibrary library;
    const std::string path = library.data.Write("image.txt", std::string(5000, 'x'));
    CExoFile file("HD0:image", RESTYPE_TXT, CExoFile::ACCESSMODE_READ, 0, 1);
    std::string buffer(file.GetSizeSectorAligned(), '?');
    // Shortened after opening, so the read expects 5000 bytes and finds 3000.
    std::filesystem::resize_file(path, 3000);
    file.ReadAsync(buffer.data());
    while (!file.ReadAsyncComplete(0))
        ;
    EXPECT_TRUE(file.ReadAsyncFailed());

    // Goes out of scope without waiting for its read. The buffer is declared earlier and so is
    // destroyed later, which keeps it there for a read still under way.
    CExoFile abandoned("HD0:image", RESTYPE_TXT, CExoFile::ACCESSMODE_READ, 0, 1);
    abandoned.ReadAsync(buffer.data());
}
