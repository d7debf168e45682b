// The sample game's data, read by the system itself.

#include "core/formats/C2DA.h"
#include "core/formats/CTlkTable.h"
#include "core/formats/CTwoDimArrays.h"
#include "core/names/CNameGen.h"

#include "sample/SampleFolders.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

class SampleGame : public testing::Test, protected ResourceLibrary {
protected:
    // A fatal failure here keeps the test bodies from running, so they can count on the key table.
    void SetUp() override {
        std::filesystem::current_path(SampleFiles());
        ASSERT_EQ(resources.AddFixedKeyTableFile("HD0:CHITIN"), 1);
    }
};

TEST_F(SampleGame, HasItsTables) {
    CTwoDimArrays tables;
    EXPECT_EQ(tables.Load2DArrays(), 1);
    EXPECT_NE(tables.Get2DA(0), nullptr);
    // 178 is the last table, and an index one past it gives null.
    EXPECT_NE(tables.Get2DA(178), nullptr);
    EXPECT_EQ(tables.Get2DA(179), nullptr);
    EXPECT_NE(tables.GetItemsTable(), nullptr);
}

TEST_F(SampleGame, HasItsTexts) {
    CIniParser ini;
    CTlkTable texts(ini);
    ASSERT_EQ(texts.OpenFile("HD0:dialog"), 1);
    EXPECT_STREQ(texts.GetSimpleString(1000, 1, 0).CStr(), "Lantern Quay");
    EXPECT_STREQ(texts.GetSimpleString(115425, 1, 0).CStr(), "Tap the screen");
    // The last argument alone must change this entry's text.
    EXPECT_STRNE(texts.GetSimpleString(1010, 1, 1).CStr(), texts.GetSimpleString(1010, 1, 0).CStr());
}

TEST_F(SampleGame, MakesUpNames) {
    CNameGen names;
    // Names have to be at least four long for each kind; the kind is cast below because a uint8_t
    // would print as a character.
    for (const uint8_t kind : {0, 1, 2})
        EXPECT_GE(names.GetRandomName(0, kind).GetLength(), 4) << int(kind);
}
