/*
 * Checks the Windows-style file search on real files: which names a pattern finds, in what order,
 * with which details, and which error a failed search leaves. NamesFor turns a whole search into
 * one string, so a table of patterns can be compared in one step. MatchName, the name comparison,
 * is also tested by itself without any files.
 */
#include <gtest/gtest.h>

#include "platform/win32/files/Files.h"
#include "platform/win32/threads/Threads.h"
#include "support/TemporaryFolder.h"

namespace {

// FindFirstFileA already delivers the first hit, hence the do-while. The error is read directly
// after the loop, before FindClose, to prove that the search ended for lack of names and not
// through a failure.
std::string NamesFor(const std::string& pattern) {
    std::string names;
    WIN32_FIND_DATAA data;
    const HANDLE search = FindFirstFileA(pattern.c_str(), &data);
    if (search == INVALID_HANDLE_VALUE)
        return "error " + std::to_string(GetLastError());
    do {
        names += std::string(data.cFileName) + " ";
    } while (FindNextFileA(search, &data));
    EXPECT_EQ(GetLastError(), ERROR_NO_MORE_FILES);
    EXPECT_TRUE(FindClose(search));
    return names;
}

} // namespace

TEST(FileSearch, ListsWhatFitsInOrder) {
    PLX::PrepareMainThread();
    TemporaryFolder folder;
    for (const char* name : {"b.sav", "A.SAV", "notes", "[old]/x.sav", "[old]/[y].txt"})
        folder.Write(name, "12345");
    // Names come in byte order, so "[" stands between "A" and "b", while matching ignores case.
    // "*" includes the two dot entries and "*.*" doesn't, though it does find names without a dot.
    // Square brackets are ordinary characters, not a set to choose from.
    const struct {
        const char *pattern, *names;
    } cases[] = {
        {"*", ". .. A.SAV [old] b.sav notes "},
        {"*.*", "A.SAV [old] b.sav notes "},
        {"*.SAV", "A.SAV b.sav "},
        {"?.sav", "A.SAV b.sav "},
        {"*t*", "notes "},
        {"notes", "notes "},
        {"[old]", "[old] "},
        {"[old]\\*.sav", "x.sav "},
        {"[old]\\[*", "[y].txt "},
        {"*.exe", "error 2"},
        {"missing", "error 2"},
        {"[old]\\", "error 87"},
    };
    for (const auto& [pattern, names] : cases) {
        SCOPED_TRACE(pattern);
        EXPECT_EQ(NamesFor(folder / pattern), names);
    }
}

TEST(FileSearch, TellsSizesKindsAndTimes) {
    TemporaryFolder folder;
    folder.Write("f", "12345");
    WIN32_FIND_DATAA data;
    const HANDLE search = FindFirstFileA((folder / "f").c_str(), &data);
    ASSERT_NE(search, INVALID_HANDLE_VALUE);
    EXPECT_EQ(data.nFileSizeLow, 5u);
    EXPECT_EQ(data.dwFileAttributes, 0xA0u);
    // The high half counts steps of 2^32 times 100 ns, about 429 seconds, from 1601, which puts
    // this bound in 2014.
    EXPECT_GT(data.ftLastWriteTime.dwHighDateTime, 0x01D00000u); // this century
    FindClose(search);
}

TEST(FileSearch, MatchesNamesLikeWindows) {
    const struct {
        const char *name, *pattern;
        bool fits;
    } cases[] = {
        {"Save.SAV", "*.sav", true}, {"ab", "ab?c", true},   {"abc", "ab", false},    {"abc", "*.sav", false},
        {"none", "*.*", true},       {"a.b.c", "*.c", true}, {"a.b.c", "*.b", false}, {"ab", "abc", false},
    };
    for (const auto& [name, pattern, fits] : cases)
        EXPECT_EQ(MatchName(name, pattern), fits) << name << " " << pattern;
}
