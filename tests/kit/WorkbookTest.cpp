/*
 * Writes two workbooks with the kit and has a Python script read them through xlrd, so the format
 * is judged by a reader that shares no code with the writer. The script prints a line for each
 * file, and the test compares both lines at the end.
 */
#include "kit/formats/Workbook.h"

#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

constexpr std::string_view Reader = R"(
import sys, xlrd
for name in sys.argv[1:]:
    sheet = xlrd.open_workbook(name).sheet_by_name('Styles')
    print(sheet.nrows, sheet.cell_value(1, 1), sheet.cell_value(1, 2), sheet.cell_value(sheet.nrows - 1, 1))
)";

} // namespace

TEST(KitWorkbook, IsReadByACommonTool) {
    if (std::system("/usr/bin/python3 -c 'import xlrd' 2>/dev/null") != 0)
        GTEST_SKIP() << "python3-xlrd is missing";
    // One stays below the limit for small sectors. The other needs several records for its texts.
    std::vector<kit::Worksheet> sheets{{"Other", {{"x"}}},
                                       {"Styles", {{"", "File", "Value"}, {"0", "quay", 1.5}}}};
    TemporaryFolder folder;
    folder.Write("small.xls", kit::WriteWorkbook(sheets));
    // The small file is written before the sheet grows. Two rows are there already, so the large
    // sheet has 2 + 3000 = 3002 rows, the first number the script prints for it.
    for (int i = 1; i <= 3000; ++i)
        sheets[1].rows.push_back({std::to_string(i), "lantern " + std::to_string(i), double(i)});
    folder.Write("large.xls", kit::WriteWorkbook(sheets));
    folder.Write("read.py", Reader);

    const std::string command =
        "cd " + folder.Path().string() + " && /usr/bin/python3 read.py small.xls large.xls >out";
    ASSERT_EQ(std::system(command.c_str()), 0);
    EXPECT_EQ(ReadWholeFile(folder / "out"), "2 quay 1.5 quay\n3002 quay 1.5 lantern 3000\n");
}
