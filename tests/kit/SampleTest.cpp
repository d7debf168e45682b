/*
 * The sample sources are baked whole, and the key of the result is searched for each table name
 * that the sample's own list holds.
 */
#include "kit/SourceText.h"
#include "kit/baker/Baker.h"

#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <set>

TEST(Sample, BakesAndHasEveryTableThatTheGameCountsOn) {
    constexpr size_t headerLines = 2, tablesOfTheGame = 179;
    const std::filesystem::path sources = SAMPLE_FOLDER;
    const auto files = kit::Bake(sources);
    const auto key = kit::ToText(files.at("chitin.key"));

    const auto list = ReadWholeFile(sources / "data/tables.bif/2das.2da");
    const auto rows = kit::ReadSource(list);
    ASSERT_EQ(rows.size(), headerLines + tablesOfTheGame);
    std::set<std::string> missing;
    for (size_t i = headerLines; i < rows.size(); ++i)
        if (key.find(rows[i].Word(1)) == std::string::npos)
            missing.insert(rows[i].Word(1));
    // Comparing sets instead of testing each name makes a failure print all missing tables at
    // once.
    EXPECT_EQ(missing, std::set<std::string>());
}
