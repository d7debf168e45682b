/*
 * Reads worksheets into C2DA tables, most of them through Load2DArray and the override folder. The
 * workbooks come from the kit, from the Python library xlwt, or from records put together by hand.
 * In each the first row holds the column names and the first column the row names, and neither
 * counts as a cell of the table. The tests that need xlwt are skipped where it is missing.
 */
#include "core/formats/C2DA.h"
#include "core/formats/CExcelReader.h"

#include "kit/formats/Workbook.h"
#include "support/DamagedFiles.h"
#include "support/ResourceLibrary.h"
#include "support/RunProgram.h"

#include <gtest/gtest.h>

namespace {

// Long texts, so that the list of texts is cut in the middle of some.
constexpr std::string_view Writer = R"(
import sys, xlwt
book = xlwt.Workbook()
book.add_sheet('Other').write(0, 0, 'x')
sheet = book.add_sheet('Styles')
sheet.write(0, 1, 'File')
sheet.write(0, 2, 'Value')
for row in range(1, 1500):
    sheet.write(row, 0, 'row%d' % row)
    sheet.write(row, 1, 'lantern %d ' % row + 'x' * (row % 37))
    sheet.write(row, 2, row * 0.25)
sheet.write(1500, 1, xlwt.Formula('1+1'))
sheet.write(1500, 2, '****')
sheet.write_rich_text(1501, 1, [('quay', xlwt.easyfont('bold on')), ' gate'])
sheet.write(1501, 2, 'last')
book.save(sys.argv[1])
)";

class Workbooks : public testing::Test, protected ResourceLibrary {
protected:
    // The result of the query is ignored: what counts is the text, which has to be empty for a
    // cell without a value.
    static std::string Text(const C2DA& table, int row, int column) {
        CExoString text;
        table.GetCExoStringEntry(row, column, &text);
        return text.CStr();
    }
};

} // namespace

TEST_F(Workbooks, GiveTheTableOfAWorksheet) {
    // The first is stored in small sectors, the second in large ones.
    for (const size_t rows : {3, 3000}) {
        SCOPED_TRACE(rows);
        // The first sheet has other contents, so a reader that doesn't look at the names of sheets
        // gives a wrong table.
        std::vector<kit::Worksheet> sheets{{"Other", {{"", "A"}, {"0", "wrong"}}},
                                           {"Styles", {{"", "File", "Value"}}}};
        for (size_t row = 0; row < rows; ++row)
            sheets[1].rows.push_back({"Row" + std::to_string(row), "Lamp " + std::to_string(row), row + 0.5});
        // This row has a marker for an empty cell and then no further cell, and still counts as a
        // row.
        sheets[1].rows.push_back({"short", "****"});
        data.Write("override/rules.xls", kit::WriteWorkbook(sheets));

        C2DA table;
        // The sheet is called "Styles": its name is found whatever the case, as are the columns
        // and rows below.
        ASSERT_EQ(table.Load2DArray("rules", "STYLES"), 1);
        ASSERT_EQ(table.GetNumRows(), static_cast<int>(rows) + 1);
        // "Value" is the third cell of its row but column 1, as the column of row names isn't
        // counted.
        EXPECT_EQ(table.GetColumnIndex("value"), 1);
        EXPECT_EQ(table.GetRowIndex("row2"), 2);
        EXPECT_EQ(Text(table, 2, 0), "Lamp 2");
        EXPECT_EQ(Text(table, 2, 1), "2.5");
        EXPECT_EQ(Text(table, static_cast<int>(rows) - 1, 0), "Lamp " + std::to_string(rows - 1));
        EXPECT_EQ(Text(table, static_cast<int>(rows), 0), "");

        // A workbook without the sheet gives success and an empty table, which also clears the
        // rows from before. Only a missing workbook is a failure.
        EXPECT_EQ(table.Load2DArray("rules", "missing"), 1);
        EXPECT_EQ(table.GetNumRows(), 0);
        EXPECT_EQ(table.Load2DArray("missing", "Styles"), 0);
    }
}

TEST_F(Workbooks, ThatWouldFillTheMemoryGiveAnEmptyTable) {
    // The file holds the long text once, and 4000 cells in 40 rows refer to it. Copied into each
    // cell it would take 120 million characters.
    constexpr char script[] = R"(
import sys, xlwt
book = xlwt.Workbook()
sheet = book.add_sheet('Styles')
for cell in range(4000):
    sheet.write(cell // 100, cell % 100, 'x' * 30000)
book.save(sys.argv[1])
)";
    // Gives the path that the script then writes the real workbook to.
    const std::string workbook = data.Write("override/rules.xls", "");
    if (RunProgram("/usr/bin/python3 " + data.Write("make.py", script) + " " + workbook).code != 0)
        GTEST_SKIP() << "python3-xlwt is missing";
    C2DA table;
    EXPECT_EQ(table.Load2DArray("rules", "Styles"), 1);
    EXPECT_EQ(table.GetNumRows(), 0);
}

TEST_F(Workbooks, OfACommonToolAreRead) {
    if (std::system("/usr/bin/python3 -c 'import xlwt' 2>/dev/null") != 0)
        GTEST_SKIP() << "python3-xlwt is missing";
    data.Write("write.py", Writer);
    // Creates the folder, which the script needs for saving its file.
    data.Write("override/empty", "");
    ASSERT_EQ(std::system("/usr/bin/python3 write.py override/tool.xls"), 0);

    C2DA table;
    ASSERT_EQ(table.Load2DArray("tool", "Styles"), 1);
    // The rows 1 to 1501 of the sheet, without the headings in row 0. Row r of the sheet is
    // therefore row r - 1 of the table.
    ASSERT_EQ(table.GetNumRows(), 1501);
    for (int row = 1; row < 1500; ++row) {
        ASSERT_EQ(Text(table, row - 1, 0),
                  "lantern " + std::to_string(row) + " " + std::string(row % 37, 'x'));
        float value = 0;
        ASSERT_EQ(table.GetFLOATEntry(row - 1, "Value", &value), 1);
        // Quarters of this size are exact in a float, so no tolerance is needed.
        ASSERT_EQ(value, row * 0.25f);
    }
    EXPECT_EQ(Text(table, 1499, 1), "");
    // The text has two differently formatted parts, which must come out as one.
    EXPECT_EQ(Text(table, 1500, 0), "quay gate");
    EXPECT_EQ(Text(table, 1500, 1), "last");
}

TEST_F(Workbooks, HoldNumbersAndFormulasInManyForms) {
    kit::ByteWriter stream;
    const auto add = [&](uint16_t record, kit::ByteWriter body) {
        // The size has to be taken before Take empties the body.
        const size_t size = body.Size();
        stream.U16(record).U16(size).Append(body.Take());
    };
    const auto cell = [](uint16_t row, uint16_t column) {
        return kit::ByteWriter().U16(row).U16(column).U16(0);
    };
    // Fills the eight bytes where a formula otherwise keeps its result as a double. The 0xFFFF at
    // the end says that it is something else, and `kind` says what.
    const auto special = [&](uint16_t column, uint8_t kind, uint8_t value) {
        return cell(2, column).U8(kind).U8(0).U8(value).Zeros(3).U16(0xFFFF);
    };
    add(0x0809, kit::ByteWriter().Zeros(16));
    // The number is where the sheet's own records begin: 16 + 4 for the first record with its
    // head, 9 + 4 for this one, and 4 for the end record without a body. It must change if
    // anything is put in front.
    add(0x0085, kit::ByteWriter().U32(16 + 4 + 9 + 4 + 4).U16(0).U8(1).U8(0).Text("S"));
    add(0x000A, {});
    add(0x0809, kit::ByteWriter().Zeros(16));
    for (const uint16_t column : {1, 2, 3, 4})
        add(0x0204, cell(0, column).U16(1).U8(0).Text("A"));
    // Three numbers in one record: 5, -1.25 as hundredths, and the upper half of a double. Then one by
    // itself.
    const uint32_t half = std::bit_cast<uint64_t>(0.5) >> 32;
    // The flag 2 marks a whole number and 1 marks hundredths, with the value in the bits above. So
    // 5 << 2 | 2 is 5, and -125 with both flags is -1.25. The record names its first column at the
    // start and its last, 3, at the end.
    add(0x00BD, kit::ByteWriter()
                    .U16(1)
                    .U16(1)
                    .U16(0)
                    .U32(5 << 2 | 2)
                    .U16(0)
                    .U32(-125u << 2 | 3)
                    .U16(0)
                    .U32(half)
                    .U16(3));
    add(0x027E, cell(1, 4).U32(7 << 2 | 2));
    // The text of this result comes in a record of its own. The shared formula stands between the
    // two, so the reader must remember which cell is waiting.
    add(0x0006, special(1, 0, 0));
    add(0x04BC, kit::ByteWriter().Zeros(8)); // a formula that cells share
    add(0x0207, kit::ByteWriter().U16(4).U8(0).Text("text"));
    add(0x0006, special(2, 1, 1));
    add(0x0006, special(3, 2, 0));
    add(0x0006, cell(2, 4).Number(2.25));
    add(0x00BE, kit::ByteWriter().U16(3).U16(1).U16(0).U16(0).U16(2));
    add(0x000A, {});
    data.Write("override/forms.xls", kit::WriteCompoundDocument("Workbook", stream.Take()));

    C2DA table;
    ASSERT_EQ(table.Load2DArray("forms", "S"), 1);
    ASSERT_EQ(table.GetNumRows(), 3) << "the last row has only empty cells";
    std::string all;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            all += Text(table, row, column) + ' ';
    // A blank follows each cell: one after 2.25 and four for the empty last row make five.
    EXPECT_EQ(all, "5 -1.25 0.5 7 text 1 ERROR 2.25     ");
}

TEST_F(Workbooks, SurviveDamage) {
    ForEachDamagedCopy(kit::WriteWorkbook({{"Styles", {{"", "A", "B"}, {"0", "x", 1.0}, {"1", "y", 2.0}}}}),
                       [&](std::span<const std::byte> bytes) {
                           // Each copy replaces the one before, and CExcelReader opens the file by
                           // its name, without the resource manager.
                           data.Write("damaged.xls", bytes);
                           C2DA table;
                           CExcelReader("damaged.xls").ParseFile("Styles", &table);
                       });
}
