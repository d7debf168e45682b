/*
 * Checks the Windows-style calls for INI files: changing, adding and deleting keys, reading within
 * a buffer, and what happens when the disk takes no more. Files are kept in memory between calls,
 * so the tests compare both what a read returns and what the file holds. CloseIniCache drops that
 * memory where a test needs the next call to start from the disk.
 */
#include "platform/win32/files/IniFiles.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include "support/TemporaryFolder.h"

namespace {

// The buffer is one character longer than the size passed on, and that extra "#" must survive,
// which shows that nothing is written past the end. The returned length has to point at the
// terminator.
std::string Read(const std::string& file, const char* section, const char* key, DWORD size = 512) {
    std::string buffer(size + 1, '#');
    const DWORD length = GetPrivateProfileStringA(section, key, "(none)", buffer.data(), size, file.c_str());
    EXPECT_EQ(buffer[length], '\0');
    EXPECT_EQ(buffer[size], '#');
    buffer.resize(length);
    return buffer;
}

bool Write(const std::string& file, const char* section, const char* key, const char* value) {
    return WritePrivateProfileStringA(section, key, value, file.c_str());
}

} // namespace

TEST(IniFiles, ChangeOnlyTheKeyWritten) {
    // The first line end decides for the whole file, so mixed ones are made alike, and an empty
    // file gets CR LF. A new key goes to the end of its section, ahead of the next header. An
    // existing header keeps its spelling, whereas a new one is written as passed.
    const struct {
        const char *name, *before, *after;
    } cases[] = {
        {"CR LF", "[Game]\r\nSpeed=1\r\nName=A\r\n", "[Game]\r\nSpeed=9\r\nName=A\r\n"},
        {"LF", "[Game]\nSpeed=1\n[Other]\nSpeed=1\n", "[Game]\nSpeed=9\n[Other]\nSpeed=1\n"},
        {"LF CR", "[Game]\n\rSpeed=1\n\rx=2\n\r", "[Game]\n\rSpeed=9\n\rx=2\n\r"},
        {"blank second line", "[Game]\n\nSpeed=1\n\nx=2\n", "[Game]\n\nSpeed=9\n\nx=2\n"},
        {"bracket in a value", "[Game]\nname=[1]\nSpeed=1\n", "[Game]\nname=[1]\nSpeed=9\n"},
        {"bracket in a comment", "[Game]\n; see [Other]\nSpeed=1\n", "[Game]\n; see [Other]\nSpeed=9\n"},
        {"text before the first section", "; mine\nx\n[Game]\nSpeed=1\n", "; mine\nx\n[Game]\nSpeed=9\n"},
        {"loose lines", "[Game] ; all\nflag\n  \nSpeed=1\n", "[Game] ; all\nflag\n  \nSpeed=9\n"},
        {"mixed line ends", "[Game]\nSpeed=1\r\nx=2\r\n", "[Game]\nSpeed=9\nx=2\n"},
        {"new key", "[Game]\nx=2\n[Other]\ny=3", "[Game]\nx=2\nSpeed=9\n[Other]\ny=3\n"},
        {"new section", "[Other]\ny=3\n", "[Other]\ny=3\n[GAME]\nSpeed=9\n"},
        {"empty file", "", "[GAME]\r\nSpeed=9\r\n"},
    };
    for (const auto& [name, before, after] : cases) {
        SCOPED_TRACE(name);
        TemporaryFolder folder;
        const std::string file = folder.Write("settings.ini", before);
        // Writing twenty times and reloading in between makes small damage add up: a blank line
        // gained per save would appear twenty times. The last round writes the 9 that the table
        // expects.
        for (int start = 0; start < 20; ++start) {
            EXPECT_TRUE(Write(file, "GAME", "Speed", start == 19 ? "9" : "7"));
            CloseIniCache(); // as at the end of the process
        }
        EXPECT_EQ(ReadWholeFile(file), after);
    }
}

TEST(IniFiles, ReadIgnoringCaseAndWithinTheBuffer) {
    TemporaryFolder folder;
    const std::string longText(300, 'v');
    // Two headers that differ only in case act as one section, so Later is found under "Game". The
    // space before the 5 belongs to the text value, but the number is read past it.
    const std::string file =
        folder.Write("s.ini", "[Game]\nSpeed = 5\nLong=" + longText + "\n[GAME]\nLater=1\nword=x");
    EXPECT_EQ(Read(file, "game", "SPEED"), " 5");
    EXPECT_EQ(GetPrivateProfileIntA("game", "speed", 3, file.c_str()), 5u);
    EXPECT_EQ(GetPrivateProfileIntA("game", "word", 3, file.c_str()), 0u);
    EXPECT_EQ(GetPrivateProfileIntA("game", "none", 3, file.c_str()), 3u);
    EXPECT_EQ(Read(file, "Game", "Later"), "1");
    // A size of 128 leaves 127 characters and the terminator. The default is cut the same way:
    // size 4 makes "(none)" into "(no".
    EXPECT_EQ(Read(file, "Game", "Long", 128), std::string(127, 'v'));
    EXPECT_EQ(Read(file, "Game", "none", 4), "(no");
    EXPECT_EQ(Read(folder / "missing.ini", "Game", "Speed"), "(none)");
}

TEST(IniFiles, DeleteAKeyForANullValue) {
    TemporaryFolder folder;
    const std::string file = folder.Write("s.ini", "[a]\nx=1\ny=2\n");
    // Deleting returns FALSE even though the key is gone from the file afterwards, so the result
    // doesn't tell whether it worked.
    EXPECT_FALSE(Write(file, "a", "X", nullptr));
    EXPECT_EQ(ReadWholeFile(file), "[a]\ny=2\n");
}

TEST(IniFiles, TellThatAChangeWasntWrittenAndKeepTheOldFile) {
    signal(SIGXFSZ, SIG_IGN);
    TemporaryFolder folder;
    const std::string text = "[a]\nx=" + std::string(500, '1') + "\n";
    const std::string file = folder.Write("s.ini", text);
    // The text has 507 bytes, so it can't be written again under a limit of 100. Only the soft
    // limit is lowered, which allows it to be raised again below.
    const rlimit full{100, RLIM_INFINITY};
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &full), 0);
    EXPECT_FALSE(Write(file, "a", "y", "2"));
    EXPECT_EQ(ReadWholeFile(file), text);
    // The change that couldn't be saved stays in memory and can be read. The next write that
    // succeeds saves it together with its own, y before z.
    EXPECT_EQ(Read(file, "a", "y"), "2");

    const rlimit enough{RLIM_INFINITY, RLIM_INFINITY};
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &enough), 0);
    EXPECT_TRUE(Write(file, "a", "z", "3"));
    EXPECT_EQ(ReadWholeFile(file), text + "y=2\nz=3\n");
}

TEST(IniFiles, AreKeptSixteenAtATime) {
    TemporaryFolder folder;
    // Each file holds its own number, so a value taken from the wrong file is noticed. Reading
    // starts only after all twenty are written, when the earliest may have to be loaded again.
    for (int i = 0; i < 20; ++i)
        EXPECT_TRUE(Write(folder / std::to_string(i), "a", "x", std::to_string(i).c_str()));
    for (int i = 0; i < 20; ++i)
        EXPECT_EQ(Read(folder / std::to_string(i), "a", "x"), std::to_string(i));
}
