/*
 * Takes a GFF source through the text parser, the binary writer and the binary reader, and expects
 * the same tree at the end. The same source then serves to check that shortened files are refused,
 * and small faulty sources show which line the parser names.
 */
#include "kit/formats/Gff.h"

#include <gtest/gtest.h>

namespace {

// Holds values near the limits of their types, both forms of LOCALIZED, by number and by text, and
// nested lists, among them an empty list and a struct without fields.
constexpr std::string_view GffWithEveryType = R"(GFF "CRE "
BYTE      Level 200
CHAR      Mood -3
WORD      Coins 65000
DWORD     Owner 0xFFFFFFFE
INT       Debt -70000
DWORD64   Born -2
FLOAT     Height 1.5
STRING    Tag "a \"b\"\nc"
NAME      Template lantern
VOID      Marks 0 255 7
VECTOR    Position 1 -2.5 3
QUATERNION Facing 1 0 0 0.5
LOCALIZED Title 1042
LOCALIZED Greeting "Well met."
STRUCT    Home 2 {
    LIST Rooms {
        7 {
            STRING Tag "inner"
            LIST Doors {
            }
        }
        8 {          # a struct without fields
        }
    }
}
LIST      Items {
    1 {
        BYTE Count 1
        BYTE Worn 0
    }
}
)";

} // namespace

TEST(KitGff, ReadsBackWhatItWrites) {
    const auto source = kit::ParseGffText(GffWithEveryType);
    // The count covers the top level only; fields inside Home and Items belong to their own
    // structs.
    ASSERT_EQ(source.top.fields.size(), 16u);
    const auto file = kit::ReadGff(kit::WriteGff(source.fileType, source.top));
    ASSERT_TRUE(file);
    EXPECT_EQ(file->fileType, "CRE ");
    EXPECT_EQ(file->top, source.top);
    // The path goes from Home to its first field Rooms, and to the first struct in that list.
    EXPECT_EQ(file->top.Find("Home")->children[0].fields[0].children[0].Find("Tag")->text, "inner");
}

TEST(KitGff, RefusesEveryCutFile) {
    const auto source = kit::ParseGffText(GffWithEveryType);
    const auto whole = kit::WriteGff(source.fileType, source.top);
    // Tries each length from 0 to one byte less than the whole, so even the loss of the last byte
    // must be noticed.
    for (size_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(kit::ReadGff(std::span(whole).first(size))) << size;
}

TEST(KitGff, NamesTheLineThatItCannotRead) {
    for (const auto& [text, complaint] : {
             std::pair("GFF \"CRE \"\nBYTE Level 256", "line 2: 256 is out of range"),
             std::pair("GFF \"CRE \"\n\nSTRUCT Home 1 {", "line 3: this block isn't closed"),
             std::pair("GFF \"CRE \"\nBITE Level 2", "line 2: \"BITE\" is no type of field"),
         }) {
        try {
            kit::ParseGffText(text);
            // Unlike FAIL, this lets the loop go on to the other sources.
            ADD_FAILURE() << text;
        } catch (const std::invalid_argument& error) {
            EXPECT_STREQ(error.what(), complaint);
        }
    }
}
