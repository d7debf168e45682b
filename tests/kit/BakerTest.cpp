#include "kit/baker/Baker.h"

#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

std::vector<std::string> Paths(const kit::BakedFiles& files) {
    std::vector<std::string> paths;
    for (const auto& [path, bytes] : files)
        paths.push_back(path);
    return paths;
}

bool Holds(const kit::Bytes& bytes, std::string_view text) {
    return kit::ToText(bytes).find(text) != std::string::npos;
}

} // namespace

TEST(KitBaker, MakesContainersAndCompilesReadableForms) {
    TemporaryFolder folder;
    folder.Write("Data/Tables.bif/rules/Items.2da", "2DA V2.0\n A\n0 1\n");
    folder.Write("Data/Tables.bif/start.ncs.txt", "RETURN\n");
    folder.Write("Data/quay-a.rim/mara.cre.txt", "GFF \"CRE \"\nBYTE Level 3\n");
    folder.Write("dialog.tlk.txt", "1 \"lad\"\n2 \"same\"\n");
    folder.Write("dialogf.tlk.txt", "1 \"lass\"\n");
    folder.Write("readme.txt", "as it is");
    folder.Write("notes.md", "not part of the game");
    folder.Write(".hidden/file.2da", "");

    const auto files = kit::Bake(folder.Path());
    EXPECT_EQ(Paths(files), (std::vector<std::string>{"chitin.key", "data/quay-a.rim", "data/tables.bif",
                                                      "dialog.tlk", "dialogf.tlk", "readme.txt"}));
    EXPECT_TRUE(Holds(files.at("chitin.key"), "data\\tables.bif"));
    EXPECT_TRUE(Holds(files.at("chitin.key"), "items"));
    EXPECT_TRUE(Holds(files.at("data/tables.bif"), "NCS V1.0B"));
    EXPECT_TRUE(Holds(files.at("data/quay-a.rim"), "CRE V3.2"));
    EXPECT_TRUE(Holds(files.at("dialogf.tlk"), "lasssame"));
    EXPECT_EQ(kit::ToText(files.at("readme.txt")), "as it is");
}

TEST(KitBaker, LeavesDrawingsAndFilmsToTheirCompiler) {
    TemporaryFolder folder;
    folder.Write("movies/opening.mkv.film", "a graph");
    folder.Write("movies/lamps.svg", "only for the film");
    folder.Write("quay.tga.svg", "a drawing");
    EXPECT_TRUE(kit::Bake(folder.Path()).empty());

    const auto files = kit::Bake(folder.Path(), [](const std::filesystem::path& source) {
        return kit::ToBytes("made of " + source.filename().string());
    });
    EXPECT_EQ(Paths(files), (std::vector<std::string>{"movies/opening.mkv", "quay.tga"}));
    EXPECT_EQ(kit::ToText(files.at("quay.tga")), "made of quay.tga.svg");
}

TEST(KitBaker, NamesTheSourceThatItCannotCompile) {
    TemporaryFolder folder;
    const auto source = folder.Write("a.rim/start.ncs.txt", "NOP\nNAP\n");
    try {
        kit::Bake(folder.Path());
        FAIL();
    } catch (const std::invalid_argument& error) {
        EXPECT_EQ(error.what(), source + ": line 2: \"NAP\" is no instruction");
    }
}
