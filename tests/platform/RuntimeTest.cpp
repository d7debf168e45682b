/*
 * Checks C runtime replacements, time conversions, error texts and the reference counting of COM
 * objects against fixed expected values. The tests share no fixture and call the functions
 * directly, mostly at their edges: full buffers, null arguments, sizes that overflow. Two things
 * outlast a test: the random sequence of the main thread and the TZ variable of the process.
 */
#include "platform/win32/runtime/Runtime.h"

#include <cstdlib>
#include <cstring>
#include <ctime>
#include <gtest/gtest.h>
#include <string>
#include <thread>

#include "platform/win32/IUnknown_Mac.h"

TEST(Runtime, ComparesWithoutCase) {
    EXPECT_EQ(_stricmp("abc", "ABD"), -1);
    EXPECT_EQ(_stricmp("Abc", "aBC"), 0);
    EXPECT_EQ(_stricmp("ab", "a"), 1);
    // The same pair gives 1 here and -1 from _strnicmp below. The byte E9 ranks as 233, above the
    // letter a at 97, in the first call, and as if it were the signed -23 in the second.
    EXPECT_EQ(_stricmp("x\xE9", "xA"), 1);
    EXPECT_EQ(_strnicmp("x\xE9", "xA", 2), -1);
    EXPECT_EQ(_strnicmp("abX", "ABY", 2), 0);
    // A negative count compares nothing, so different strings count as equal. Taken as an unsigned
    // size it would be huge and the result would not be 0.
    EXPECT_EQ(_strnicmp("a", "b", -1), 0);
}

TEST(Runtime, FormatsNumbersInAnyRadix) {
    char buffer[40];
    // Only radix 10 writes a minus sign. Other radixes show the 32 bits as unsigned: 0x100000000 -
    // 0xFF = 0xFFFFFF01.
    EXPECT_STREQ(_itoa(-255, buffer, 16), "ffffff01");
    EXPECT_STREQ(_itoa(-255, buffer, 10), "-255");
    // This value has no positive counterpart in 32 bits, so plain negation would overflow.
    EXPECT_STREQ(_itoa(INT32_MIN, buffer, 10), "-2147483648");
    EXPECT_STREQ(_itoa(0, buffer, 2), "0");
}

TEST(Runtime, CutsFormattedTextWithoutATerminator) {
    // The count passed below is 4, so the fifth byte keeps the zero of this initializer. It ends
    // the string for EXPECT_STREQ when the call itself writes no terminator.
    char buffer[5] = "....";
    EXPECT_EQ(_snprintf(buffer, 4, "%s", "abc"), 3);
    EXPECT_STREQ(buffer, "abc");
    // Text of exactly the count still returns its length; one character more returns -1 and leaves
    // the first four.
    EXPECT_EQ(_snprintf(buffer, 4, "%s", "wxyz"), 4);
    EXPECT_STREQ(buffer, "wxyz");
    EXPECT_EQ(_snprintf(buffer, 4, "%s", "12345"), -1);
    EXPECT_STREQ(buffer, "1234");
}

TEST(Runtime, SplitsPaths) {
    // Both kinds of slash separate, and the extension starts at the last dot after the last
    // separator: the dot in dir.d does not count. A path that starts with two backslashes yields
    // the first one as its drive.
    const struct {
        const char *path, *drive, *directory, *name, *extension;
    } cases[] = {
        {"C:\\dir\\sub/file.tar.gz", "C:", "\\dir\\sub/", "file.tar", ".gz"},
        {"\\\\host\\share\\x", "\\", "\\host\\share\\", "x", ""},
        {"file", "", "", "file", ""},
        {"dir.d/.cfg", "", "dir.d/", "", ".cfg"},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.path);
        char drive[3], directory[256], name[256], extension[256];
        _splitpath(expected.path, drive, directory, name, extension);
        EXPECT_STREQ(drive, expected.drive);
        EXPECT_STREQ(directory, expected.directory);
        EXPECT_STREQ(name, expected.name);
        EXPECT_STREQ(extension, expected.extension);
    }
    char name[256];
    // Parts passed as null are skipped, and 1000 characters are cut to 255 plus the terminator.
    _splitpath(std::string(1000, 'n').c_str(), nullptr, nullptr, name, nullptr);
    EXPECT_EQ(strlen(name), 255u);
}

TEST(Runtime, DrawsTheRandomNumbersOfWindowsOnEveryThread) {
    const auto draw = [] {
        EXPECT_EQ(rand_wincompatible(), 41);
        EXPECT_EQ(rand_wincompatible(), 18467);
        EXPECT_EQ(rand_wincompatible(), 6334);
    };
    draw();
    // A new thread starts again at 41. With a state shared by all threads it would go on with the
    // fourth number.
    std::thread(draw).join();
    // Seeding with 1 gives the same sequence as not seeding at all.
    srand_wincompatible(1);
    draw();
}

TEST(Runtime, AlignsMemory) {
    for (const size_t alignment : {1, 16, 64, 4096}) {
        void* block = _aligned_malloc(10, alignment);
        // Blocks are aligned to 16 at least, even when 1 is asked for.
        EXPECT_EQ(reinterpret_cast<uintptr_t>(block) % std::max<size_t>(alignment, 16), 0u);
        memset(block, 1, 10);
        _aligned_free(block);
    }
    // Adding room for the alignment to this size would wrap around to a small number, so the
    // request has to fail.
    EXPECT_EQ(_aligned_malloc(SIZE_MAX - 8, 16), nullptr);
    _aligned_free(nullptr);
}

TEST(Runtime, ConvertsTimes) {
    FILETIME time;
    TimetToFileTime(1'000'000'000, &time); // 9 September 2001, a Sunday
    SYSTEMTIME parts;
    ASSERT_TRUE(FileTimeToSystemTime(&time, &parts));
    EXPECT_EQ(parts.wYear, 2001);
    EXPECT_EQ(parts.wMonth, 9);
    EXPECT_EQ(parts.wDay, 9);
    EXPECT_EQ(parts.wDayOfWeek, 0);
    EXPECT_EQ(parts.wHour, 1);
    EXPECT_EQ(parts.wMinute, 46);
    EXPECT_EQ(parts.wSecond, 40);

    FILETIME later;
    parts.wMilliseconds = 250;
    ASSERT_TRUE(SystemTimeToFileTime(&parts, &later));
    // The two times differ by just the 250 milliseconds set above.
    EXPECT_EQ(CompareFileTime(&time, &later), -1);
    ASSERT_TRUE(FileTimeToSystemTime(&later, &parts));
    EXPECT_EQ(parts.wMilliseconds, 250);
    EXPECT_EQ(CompareFileTime(&time, nullptr), 0);
}

TEST(Runtime, ShowsLocalTimeInEverySeason) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    // The C library takes over the changed TZ here. The zone is one hour ahead of UTC in winter
    // and two in summer, so 10:30 becomes 11:30 or 12:30.
    tzset();
    SYSTEMTIME summer{2024, 7, 0, 10, 10, 30, 0, 0}, winter{2024, 1, 0, 10, 10, 30, 0, 0}, local;
    ASSERT_TRUE(SystemTimeToTzSpecificLocalTime(nullptr, &summer, &local));
    EXPECT_EQ(local.wHour, 12);
    ASSERT_TRUE(SystemTimeToTzSpecificLocalTime(nullptr, &winter, &local));
    EXPECT_EQ(local.wHour, 11);
    TIME_ZONE_INFORMATION zone{};
    zone.Bias = 120;
    ASSERT_TRUE(SystemTimeToTzSpecificLocalTime(&zone, &summer, &local));
    EXPECT_EQ(local.wHour, 12);
}

TEST(Runtime, ExplainsErrorsWithinTheBuffer) {
    char* text = nullptr;
    // With the allocating flag the function stores the address of a new block in text, so it gets
    // the address of that pointer. The caller frees the block.
    FormatMessageA(FORMAT_MESSAGE_ALLOCATE_BUFFER | FORMAT_MESSAGE_FROM_SYSTEM, nullptr, 5, 0,
                   reinterpret_cast<char*>(&text), 0, nullptr);
    EXPECT_STREQ(text, "Win32 error #5");
    LocalFree(text);
    char small[6] = "";
    FormatMessageA(FORMAT_MESSAGE_FROM_SYSTEM, nullptr, 5, 0, small, sizeof small, nullptr);
    // Six bytes hold five characters and the terminator.
    EXPECT_STREQ(small, "Win32");
}

TEST(ComObjects, DieWithTheirLastReference) {
    // Reports its life through a flag outside itself, which can still be read after the object has
    // deleted itself.
    struct Object : IUnknown_Mac {
        explicit Object(bool& alive)
            : m_alive(alive) {
            m_alive = true;
        }
        ~Object() override { m_alive = false; }
        bool& m_alive;
    };
    bool alive = false;
    auto* object = new Object(alive);
    void* same = nullptr;
    // A successful query adds a reference to the one from creation, so it takes two calls of
    // Release to delete the object. The failed query below adds none and clears the pointer.
    EXPECT_EQ(object->QueryInterface(IID_IUnknown, &same), S_OK);
    EXPECT_EQ(same, object);
    EXPECT_EQ(object->QueryInterface(PLX::PLX_uuidof<IStream>::uuid, &same), E_NOINTERFACE);
    EXPECT_EQ(same, nullptr);
    EXPECT_EQ(object->Release(), 1u);
    EXPECT_TRUE(alive);
    EXPECT_EQ(object->Release(), 0u);
    EXPECT_FALSE(alive);
}
