/*
 * Checks the base object's type table, random numbers, aliases and folder lists, along with the
 * hash and the debug calls. Tests that go through g_pExoBase make a BaseLibrary first, whose data
 * folder takes the files they write. Assertions and warnings are collected by guard objects, which
 * must live while the calls are made.
 */
#include "core/base/CExoArrayList.h"
#include "core/base/CExoFile.h"
#include "core/base/CExoHash.h"
#include "support/BaseLibrary.h"

#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

// The hash ends at the terminator, so a length of 10 for "abc" changes nothing. Both lines are
// checked when compiling.
static_assert(CExoHash::Hash("abc", 3) == 0xCA6598D0 && CExoHash::Hash("abc", 10) == 0xCA6598D0);
static_assert(CExoHash::Hash("", 4) == 0);

static std::vector<std::string> DirectoryList(const char* directory, RESTYPE type, int directories) {
    CExoArrayList<CExoString> list;
    g_pExoBase->GetDirectoryList(&list, directory, type, directories, 1);
    std::vector<std::string> names;
    for (const CExoString& name : list)
        names.push_back(name.CStr());
    return names;
}

TEST(CExoBase, KnowsResourceTypesBothWays) {
    EXPECT_STREQ(CExoBase::GetResourceExtension(2017).CStr(), "2da");
    EXPECT_STREQ(CExoBase::GetResourceExtension(3032).CStr(), "sac");
    EXPECT_EQ(CExoBase::GetResTypeFromExtension("TGA"), RESTYPE_TGA);
    for (const RESTYPE unknown : std::initializer_list<RESTYPE>{6, RESTYPE_NONE})
        EXPECT_STREQ(CExoBase::GetResourceExtension(unknown).CStr(), "");
    // A part of an extension isn't enough here: "tg" doesn't find TGA.
    for (const char* unknown : {"xyz", "", "tg"})
        EXPECT_EQ(CExoBase::GetResTypeFromExtension(unknown), RESTYPE_NONE);
}

TEST(CExoBase, DrawsTheSameNumbersFromTheSameSeed) {
    BaseLibrary library;
    g_pExoBase->m_nRandomSeed = 0;
    // The values depend on the seed and on this order of calls, so another draw in between would
    // break them.
    EXPECT_EQ(g_pExoBase->Random(), 0u);
    EXPECT_EQ(g_pExoBase->Random(), 346u);
    EXPECT_EQ(g_pExoBase->Random(100), 30u);
}

TEST(CExoAliasList, ResolvesNames) {
    BaseLibrary library;
    const CExoAliasList& aliases = g_pExoBase->m_aliasList;
    struct Case {
        const char* name;
        RESTYPE type;
        const char* path;
    };
    // A type adds its extension and RESTYPE_NONE adds nothing. A name without a colon, or with
    // nothing before it, gives an empty path instead of a file in the current folder.
    for (const auto& [name, type, path] :
         {Case{"HD0:foo", RESTYPE_TXT, "foo.txt"}, // nobody registers HD0
          Case{"SAVE:game1", RESTYPE_NONE, "C:\\Emu\\AppData\\saves\\game1"},
          Case{"scratch:\\INPROGRESS\\save", RESTYPE_SAV, "C:\\Emu\\AppData\\scratch\\INPROGRESS\\save.sav"},
          Case{"OVERRIDE:", RESTYPE_NONE, "override\\"}, // a part of the name is enough
          Case{"foo", RESTYPE_TXT, ""}, Case{":foo", RESTYPE_TXT, ""}})
        EXPECT_STREQ(aliases.ResolveFileName(name, type).CStr(), path);
}

TEST(CExoAliasList, FirstOfTwoEqualNamesWins) {
    CExoAliasList aliases;
    aliases.Add("abc", "first");
    aliases.Add("ABC", "second\\");
    aliases.Add("ab", "third");
    aliases.Add("none", "");
    // The length 3 cuts "abc:file" down to the alias. A path without a backslash at its end gets
    // one, except the empty path, which stays empty.
    EXPECT_STREQ(aliases.GetAliasPath("abc:file", 3).CStr(), "first\\");
    EXPECT_STREQ(aliases.GetAliasPath("AB", 0).CStr(), "third\\");
    EXPECT_STREQ(aliases.GetAliasPath("none", 0).CStr(), "");
}

TEST(CExoBase, ListsFoldersInOrder) {
    BaseLibrary library;
    // Written out of order and in mixed case, because the lists must come back sorted and in lower
    // case. The file in "Deep" must not turn up among those of its parent.
    for (const char* file : {"override/B.TGA", "override/a.tga", "override/c.txt", "override/Deep/d.tga"})
        library.data.Write(file, "x");
    using Names = std::vector<std::string>;
    EXPECT_EQ(DirectoryList("OVERRIDE:", RESTYPE_TGA, 0), (Names{"a.tga", "b.tga"}));
    EXPECT_EQ(DirectoryList("OVERRIDE:", RESTYPE_NONE, 0), (Names{"a.tga", "b.tga", "c.txt"}));
    // When folders are asked for, the type doesn't filter them.
    EXPECT_EQ(DirectoryList("OVERRIDE:", RESTYPE_TGA, 1), (Names{"deep"}));
    EXPECT_EQ(DirectoryList("HD0:override", RESTYPE_TXT, 0), (Names{"c.txt"}));
    EXPECT_EQ(DirectoryList("HD0:", RESTYPE_NONE, 1), (Names{"override"}));
    EXPECT_EQ(DirectoryList("HD0:nowhere", RESTYPE_NONE, 0), (Names{}));
}

TEST(CExoDebug, AssertionsAreShownAndTheProgramGoesOn) {
    const ExpectedAssertions assertions;
    CExoDebug::Assert(1, "", "Something()");
    // A null text is shown as an empty one, without the usual heading.
    CExoDebug::Assert(1, "", nullptr);
    EXPECT_EQ(assertions.texts,
              (std::vector<std::string>{"An Assertion failed\nProgrammer says: Something()", ""}));
    // Just the length is checked, since the time itself changes.
    EXPECT_EQ(CExoDebug::GetCurrentTimeStamp("").GetLength(), 19);
}

TEST(CExoDebug, TestsHearAssertionsAndWarnings) {
    CExoArrayList<int> list;
    // No ExpectedAssertions lives here, so the assertion counts as a failure of the test, and this
    // macro expects exactly that.
    EXPECT_NONFATAL_FAILURE(list[7] = 1, "An assertion failed");

    const RecordedWarnings warnings;
    CExoDebug::Warning(1, "", "Something odd");
    EXPECT_EQ(warnings.texts, std::vector<std::string>{"Something odd"});
}
