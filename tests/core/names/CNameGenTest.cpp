/*
 * Draws random names from letter tables that the fixture writes to disk, and checks how they
 * depend on the seed, the name filter and the state of the files. The fixture registers the folder
 * with the resource manager, and each generator finds its tables and the filter there by name.
 */
#include "core/names/CNameGen.h"

#include "kit/formats/LetterTable.h"
#include "kit/formats/Table.h"
#include "support/DamagedFiles.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

class Names : public testing::Test, protected ResourceLibrary {
protected:
    Names() {
        data.Write("names/chinal.ltr",
                   kit::LearnNames({"Teveth", "Sefath", "Seveth", "O'reth", "Arefa"}).Write());
        // Nothing was learnt here, so this table exists but yields no letters.
        data.Write("names/japanm.ltr", kit::LetterTable(3).Write());
        resources.AddResourceDirectory("HD0:names");
    }

    static std::vector<std::string> Make(CNameGen& names, int count) {
        std::vector<std::string> made;
        for (int i = 0; i < count; ++i)
            made.push_back(names.GetRandomName(0, 2).CStr());
        return made;
    }
};

} // namespace

TEST_F(Names, FollowTheSeed) {
    CNameGen first, second;
    // The seed is shared by all generators, so it must be set again before the second one can
    // repeat the first. The list below also depends on how many random numbers each name uses up.
    g_pExoBase->m_nRandomSeed = 5;
    const auto made = Make(first, 6);
    EXPECT_EQ(made, (std::vector<std::string>{"Areth", "Teveth", "Arefath", "Sefa", "Teveth", "O'refa"}));
    g_pExoBase->m_nRandomSeed = 5;
    EXPECT_EQ(Make(second, 6), made);
}

TEST_F(Names, LeaveOutTheRefusedOnes) {
    CNameGen names;
    const auto before = Make(names, 300);
    // Without this the later check could pass just because the name never came up.
    ASSERT_TRUE(std::ranges::count(before, "Teveth"));
    data.Write("filter/namefilter.2da",
               kit::WriteTableText({.columns = {"Name"}, .rows = {{"0", {""}}, {"1", {"TEVETH"}}}}));
    // The generator has already made names by now, so it must notice a filter that arrives later.
    // The filter's spelling differs in case from the name.
    resources.AddResourceDirectory("HD0:filter");
    const auto after = Make(names, 300);
    EXPECT_FALSE(std::ranges::count(after, "Teveth"));
    EXPECT_FALSE(std::ranges::count(after, ""));
}

TEST_F(Names, AreEmptyWithoutAUsefulTable) {
    CNameGen names;
    EXPECT_STREQ(names.GetRandomName().CStr(), "");
    EXPECT_STREQ(names.GetRandomName(0, 3).CStr(), "") << "no such kind";
    EXPECT_STREQ(names.GetRandomName(2, 0).CStr(), "") << "no such table";
    EXPECT_STREQ(names.GetRandomName(CNameGen::TableAnimal, 0).CStr(), "") << "no such file";
    EXPECT_STREQ(names.GetRandomName(1, 0).CStr(), "") << "no letter ever comes";
}

TEST_F(Names, SurviveDamagedFiles) {
    kit::LetterTable letters(2);
    for (const auto place : {kit::LetterTable::Start, kit::LetterTable::Middle, kit::LetterTable::End})
        for (const int a : {0, 1}) {
            std::ranges::fill(letters.Group(place), 0.6f);
            std::ranges::fill(letters.Group(place, {a}), 0.6f);
            std::ranges::fill(letters.Group(place, {a, 0}), 0.6f);
        }
    // The resulting name isn't checked, only that the call comes back.
    ForEachDamagedCopy(letters.Write(), [&](std::span<const std::byte> bytes) {
        data.Write("names/animal.ltr", bytes);
        CNameGen names;
        names.GetRandomName(CNameGen::TableAnimal, 0);
    });
}
