// The standard functions on plain files, as the linker replaces them.

#include "platform/files/Paths.h"
#include "support/TemporaryFolder.h"

#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <functional>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

TEST(FileFunctions, EndEveryLineInOneLineFeed) {
    TemporaryFolder folder;
    const std::string path = folder.Write("lines", "a\r\nb\rc\n\nlast");
    FILE* file = fopen(path.c_str(), "rb");
    ASSERT_TRUE(file);
    std::vector<std::string> lines;
    // A buffer of four holds three characters and the terminator, so "last" comes in two pieces.
    // Each of \r\n, \r and \n ends a line, even though the stream is opened as binary.
    for (char line[4]; fgets(line, sizeof line, file);)
        lines.push_back(line);
    EXPECT_EQ(lines, (std::vector<std::string>{"a\n", "b\n", "c\n", "\n", "las", "t"}));
    char line[] = "x";
    // The stream is at its end here, yet a size of 1 still gives an empty string, and a size of 0
    // gives null.
    EXPECT_STREQ(fgets(line, 1, file), "");
    EXPECT_FALSE(fgets(line, 0, file));
    fclose(file);
}

TEST(FileFunctions, ReadAndWriteByDescriptor) {
    TemporaryFolder folder;
    folder.Enter();
    const int file = open("a\\b", O_RDWR | O_CREAT, 0600);
    EXPECT_LT(file, 0) << "the folder doesn't exist yet";
    ASSERT_EQ(mkdir("a", 0700), 0);
    // A umask of 022 leaves 0640 as it is, which the check of the mode below needs; 077 would make
    // it 0600.
    const int made = open("a\\b", O_RDWR | O_CREAT, 0640);
    ASSERT_GE(made, 0);
    EXPECT_EQ(write(made, "hello", 5), 5);
    // From offset 1 of "hello", three bytes are "ell"; the fourth, zeroed byte of text ends the
    // string.
    EXPECT_EQ(lseek(made, 1, SEEK_SET), 1);
    char text[4] = {};
    EXPECT_EQ(read(made, text, 3), 3);
    EXPECT_STREQ(text, "ell");
    struct stat status;
    EXPECT_EQ(fstat(made, &status), 0);
    EXPECT_EQ(status.st_size, 5);
    EXPECT_EQ(status.st_mode & 0777, 0640u);
    EXPECT_EQ(close(made), 0);

    EXPECT_EQ(rename("a\\b", "a\\c"), 0);
    EXPECT_EQ(access("a\\b", F_OK), -1);
    EXPECT_EQ(errno, ENOENT);
    EXPECT_EQ(unlink("a\\c"), 0);
    // rmdir takes only an empty folder, so this also shows that rename left nothing behind and
    // unlink removed the file.
    EXPECT_EQ(rmdir("a"), 0);
}

// Players copy game data from systems that don't tell upper from lower case.
TEST(FileFunctions, FindFilesInAnyCase) {
    TemporaryFolder folder;
    folder.Write("Movies/Intro.BIK", "film");
    folder.Enter();
    const auto exists = [](const char* path) { return access(path, R_OK) == 0; };
    EXPECT_TRUE(exists("Movies/Intro.BIK"));
    EXPECT_TRUE(exists("movies\\intro.bik"));
    EXPECT_TRUE(exists("./MOVIES/INTRO.bik"));
    EXPECT_TRUE(exists((folder / "movies/intro.bik").c_str()));
    EXPECT_FALSE(exists("movies/outro.bik"));

    // A file made a moment later is found too, and one in its own letters comes first.
    EXPECT_TRUE(PLX::PLX_WriteFile("movies/outro.bik", "end", 3));
    // The existing Movies folder is used for the new file, while the file's own name keeps the
    // letters it was written with.
    EXPECT_EQ(ReadWholeFile(folder / "Movies/outro.bik"), "end");
    EXPECT_TRUE(exists("movies/OUTRO.bik"));
    EXPECT_EQ(rename("MOVIES/outro.BIK", "movies/end.bik"), 0);
    EXPECT_EQ(ReadWholeFile(folder / "Movies/end.bik"), "end");
    // Intro.BIK and intro.bik now lie side by side, which needs a disk that tells the cases apart.
    folder.Write("Movies/intro.bik", "other");
    char text[6] = {};
    EXPECT_EQ(PLX::PLX_ReadFile("movies/intro.bik", text, 5), 5u);
    EXPECT_STREQ(text, "other");
}

// A second file beside the player's own would hide it.
TEST(FileFunctions, WriteOverAFileOfAnotherCase) {
    const std::pair<const char*, std::function<bool()>> writers[] = {
        {"fopen", [] { return PLX::PLX_WriteFile("settings.ini", "new", 3); }},
        {"open",
         [] {
             const int file = open("settings.ini", O_WRONLY | O_CREAT | O_TRUNC, 0600);
             return write(file, "new", 3) == 3 && close(file) == 0;
         }},
        {"replace", [] { return PLX::PLX_ReplaceFile("settings.ini", "new", 3); }},
    };
    for (const auto& [name, write] : writers) {
        SCOPED_TRACE(name);
        // Each way of writing gets a fresh folder, so the new text can't come from the one before.
        TemporaryFolder folder;
        folder.Write("Settings.ini", "old");
        folder.Enter();
        EXPECT_TRUE(write());
        EXPECT_EQ(ReadWholeFile(folder / "Settings.ini"), "new");
        EXPECT_FALSE(std::filesystem::exists(folder / "settings.ini"));
    }
}
