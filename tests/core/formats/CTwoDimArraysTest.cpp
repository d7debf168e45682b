/*
 * Loads a list of four tables, two of which can't be found, and checks that the others keep the
 * number of their row. A second round repeats this after everything was unloaded. At the end,
 * asking for a table that is no longer loaded must give null and assert once.
 */
#include "core/formats/CTwoDimArrays.h"

#include "core/formats/C2DA.h"
#include "kit/formats/Table.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

TEST(MasterList, KeepsTheNumbersOfTablesThatAreMissing) {
    ResourceLibrary library;
    const auto table = [](const char* label) {
        return kit::WriteTableText({.columns = {"A"}, .rows = {{label, {"x"}}}});
    };
    // Row 3 names a missing workbook but still loads, as last.2da is there; row 1 has no file name
    // to fall back on.
    library.data.Write("tables/2das.2da",
                       kit::WriteTableText({.columns = {"File", "UseExcel", "Workbook", "Worksheet"},
                                            .rows = {{"0", {"first", "0"}},
                                                     {"1", {"", "1", "missing", "sheet"}},
                                                     {"2", {"missing", "0"}},
                                                     {"3", {"last", "1", "missing", "sheet"}}}}));
    library.data.Write("tables/first.2da", table("one"));
    library.data.Write("tables/last.2da", table("two"));

    CTwoDimArrays tables;
    EXPECT_EQ(tables.Load2DArrays(), 0) << "there is no list yet";
    library.resources.AddResourceDirectory("HD0:tables");
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(tables.Load2DArrays(), 0) << "two tables are missing";
        ASSERT_NE(tables.Get2DA(0), nullptr);
        EXPECT_EQ(tables.Get2DA(0)->GetRowIndex("one"), 0);
        for (const int missing : {-1, 1, 2, 4})
            EXPECT_EQ(tables.Get2DA(missing), nullptr) << missing;
        // The appearance table comes from row 3 of the list, whose file has the label two.
        ASSERT_NE(tables.GetAppearanceTable(), nullptr);
        EXPECT_EQ(tables.GetAppearanceTable()->GetRowIndex("two"), 0);
        tables.Unload2DArrays();
        EXPECT_EQ(tables.Get2DA(0), nullptr);
    }
    // Starts only here, so that the one text counted is from GetItemsTable.
    const ExpectedAssertions assertions;
    EXPECT_EQ(tables.GetItemsTable(), nullptr);
    EXPECT_EQ(assertions.texts.size(), 1u);
}
