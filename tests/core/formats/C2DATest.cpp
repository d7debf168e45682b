/*
 * Reads one small table as text and as binary, from a folder, a resource image and the cache, and
 * compares what its cells give. ReadAll turns a table into one string with the value and result of
 * each reading, so that whole tables can be compared at once. Load goes past the resource system
 * and hands a text straight to the parser, for the tests of defaults, empty tables and huge ones.
 * Tables that are loaded by name need their folder or image added first.
 */
#include "core/formats/C2DA.h"

#include "kit/formats/Containers.h"
#include "kit/formats/Table.h"
#include "support/DamagedFiles.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

namespace {

// The cells are picked for what numbers make of them: 010 is 8 as an integer but 10 as a float,
// 0x1F is 31 in both, and 12abc is read up to its first letter. The row gate has two cells for
// three columns.
const kit::Table Lamps{
    .columns = {"Name", "Oil", "Height"},
    .rows = {{"Quay", {"Old Lamp", "0x1F", "2.5"}}, {"steps", {"", "010", "12abc"}}, {"gate", {"abc", "-3"}}},
    .defaultValue = "7"};

std::string ReadAll(const C2DA& table) {
    std::string all;
    const auto add = [&](const auto& value, int result) {
        all += (testing::Message() << value << '=' << result << ' ').GetString();
    };
    CExoString text;
    // Both loops run one past the end, so the answers outside the table are part of the text. The
    // 99s would show if a reading left its output alone.
    for (int row = 0; row <= table.GetNumRows(); ++row) {
        for (int column = 0; column <= table.GetNumColumns(); ++column) {
            int integer = 99;
            float number = 99;
            const int isText = table.GetCExoStringEntry(row, column, &text);
            add(text.CStr(), isText);
            const int isInteger = table.GetINTEntry(row, column, &integer);
            add(integer, isInteger);
            const int isNumber = table.GetFLOATEntry(row, column, &number);
            add(number, isNumber);
        }
        all += '\n';
    }
    return all;
}

class Tables : public testing::Test, protected ResourceLibrary {
protected:
    // Reads a text as a table without a resource.
    static int Load(C2DA& table, std::string_view text) {
        // The last argument says that the bytes are text; 1 stands for binary.
        return table.Load2DArrayDataBytes(text.data(), static_cast<uint32_t>(text.size()), 0);
    }
};

} // namespace

TEST_F(Tables, ReadTheSameOnAllRoads) {
    data.Write("folder/text.2da", kit::WriteTableText(Lamps, "\r\n"));
    data.Write("folder/binary.2da", kit::WriteTableBinary(Lamps));
    data.Write("image.rim", kit::WriteResourceImage({{"padded.2da", kit::WriteTableText(Lamps)}}));
    ASSERT_EQ(resources.AddResourceDirectory("HD0:folder"), 1);
    ASSERT_EQ(resources.AddResourceImageFile("HD0:image", 0, 0, 1), 1);

    const std::string expected = "Old Lamp=1 0=1 0=1 0x1F=1 31=1 31=1 2.5=1 2=1 2.5=1 7=0 7=0 7=0 \n"
                                 "=0 0=0 0=0 010=1 8=1 10=1 12abc=1 12=1 12=1 7=0 7=0 7=0 \n"
                                 "abc=1 0=1 0=1 -3=1 -3=1 -3=1 ";
    const std::string outside = "7=0 7=0 7=0 7=0 7=0 7=0 7=0 7=0 7=0 7=0 7=0 7=0 \n";
    for (const char* name : {"text", "padded", "binary", "binary"}) { // the second time from the cache
        SCOPED_TRACE(name);
        C2DA table(name);
        ASSERT_EQ(table.Load2DArray(), 1);
        // A text row may lack cells, which then hold the default value; a binary one has them all.
        const std::string last = std::string_view(name) == "binary" ? "=0 0=0 0=0 " : "7=1 7=1 7=1 ";
        EXPECT_EQ(ReadAll(table), expected + last + "7=0 7=0 7=0 \n" + outside);
        EXPECT_EQ(table.GetRowIndex("QUAY"), 0);
        EXPECT_EQ(table.GetRowIndex("gate"), 2);
        EXPECT_EQ(table.GetColumnIndex("oil"), 1);
        EXPECT_EQ(table.GetColumnIndex("OIL"), 1);
        EXPECT_EQ(table.GetColumnIndex("lamp"), -1);
        int oil = 0;
        EXPECT_EQ(table.GetINTEntry("Steps", "Oil", &oil), 1);
        EXPECT_EQ(oil, 8);
        // An unknown column gives the default 7 with result 0, and oil no longer holds the 8 from
        // before.
        EXPECT_EQ(table.GetINTEntry("Steps", "Wick", &oil), 0);
        EXPECT_EQ(oil, 7);

        C2DA copy;
        copy.CopyAsFixed(&table);
        // This must be read before the unload. The first 7=0 comes right behind row 0, so what is
        // compared below is the three cells of that row.
        const std::string all = ReadAll(table);
        table.Unload2DArray();
        EXPECT_EQ(table.GetNumRows(), 0);
        const size_t withoutDefaults = all.find(" 7=0");
        EXPECT_EQ(ReadAll(copy).substr(0, withoutDefaults), all.substr(0, withoutDefaults));
        EXPECT_EQ(copy.GetRowIndex("gate"), 2);
    }
}

TEST_F(Tables, MayBeLoadedAgain) {
    data.Write("folder/binary.2da", kit::WriteTableBinary(Lamps));
    ASSERT_EQ(resources.AddResourceDirectory("HD0:folder"), 1);
    C2DA table("binary");
    EXPECT_EQ(table.Load2DArray(), 1);
    // A second load replaces the rows; adding to them would give 6.
    EXPECT_EQ(table.Load2DArray(), 1);
    EXPECT_EQ(table.GetNumRows(), 3);
}

TEST_F(Tables, UnderstandTheWaysToWriteADefault) {
    for (const auto& [line, expected] :
         std::initializer_list<std::pair<std::string, std::string>>{{"DEFAULT: 5 ignored", "5"},
                                                                    {"default 5", "5"},
                                                                    {"Default :5", "5"},
                                                                    {"DEFAULT : 5", "5"},
                                                                    {"DEFAULT: \"two words\"", "two words"},
                                                                    {"DEFAULT: ****", "****"},
                                                                    {"", ""}}) {
        SCOPED_TRACE(line);
        C2DA table;
        ASSERT_EQ(Load(table, "\n \t\n" + line + "\n\nA B\n\n0 x\n"), 1);
        CExoString text;
        EXPECT_EQ(table.GetCExoStringEntry(5, "a", &text), 0);
        EXPECT_STREQ(text.CStr(), expected.c_str());
        EXPECT_EQ(table.GetNumColumns(), 2);
        // Row 0 has only its cell for A, so B takes the default, which counts as a text unless it
        // is empty or ****.
        const bool hasText = !expected.empty() && expected != "****";
        EXPECT_EQ(table.GetCExoStringEntry(0, "B", &text), hasText) << "a cell that is missing";
    }
}

TEST_F(Tables, StayEmptyWithoutColumnsOrRows) {
    for (const char* text : {"", "\n\n", "DEFAULT: 3\n", "A B C\n \n"}) {
        SCOPED_TRACE(text);
        C2DA table;
        EXPECT_EQ(Load(table, text), 0);
        EXPECT_EQ(table.GetNumColumns(), 0);
        // The 5 must be overwritten by 0, even where the text gave 3 as its default.
        int value = 5;
        EXPECT_EQ(table.GetINTEntry(0, 0, &value), 0);
        EXPECT_EQ(value, 0);
    }
    data.Write("folder/wrong.2da", "2DA V1.0\nA\n0 x\n");
    ASSERT_EQ(resources.AddResourceDirectory("HD0:folder"), 1);
    for (const char* name : {"wrong", "missing"})
        EXPECT_EQ(C2DA(name).Load2DArray(), 0) << name;
}

TEST_F(Tables, OfFewBytesStaySmall) {
    const auto table = [](size_t columns, size_t rows) {
        // The rows get a name and no cells, so each cell falls back on the 3000 characters of the
        // default: 1500 * 1500 * 3000 is 6.75 GB.
        std::string text = "DEFAULT: " + std::string(3000, 'x') + "\n";
        for (size_t i = 0; i < columns + rows; ++i)
            text += i < columns ? "c " : "\nr";
        return text;
    };
    C2DA sparse;
    ASSERT_EQ(Load(sparse, table(1500, 1500).c_str()), 1)
        << "a copy of the default for each cell would take 6 GB";
    CExoString cell;
    sparse.GetCExoStringEntry(1499, 1499, &cell);
    EXPECT_EQ(cell.GetLength(), 3000);
    // About 123 KB of text would ask for 900 million cells, and that is refused.
    EXPECT_EQ(Load(sparse, table(30000, 30000).c_str()), 0);
}

TEST_F(Tables, SurviveDamagedFiles) {
    const ExpectedAssertions assertions;
    for (const int binary : {0, 1})
        ForEachDamagedCopy(binary ? kit::WriteTableBinary(Lamps) : kit::WriteTableText(Lamps),
                           [&](std::span<const std::byte> bytes) {
                               C2DA table;
                               table.Load2DArrayDataBytes(reinterpret_cast<const char*>(bytes.data()),
                                                          static_cast<uint32_t>(bytes.size()), binary);
                               // The text isn't compared: loading and reading only have to come
                               // through, whatever the bytes say.
                               ReadAll(table);
                           });
}
