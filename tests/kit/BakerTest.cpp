/*
 * Runs the whole baker over small sets of sources written out in the tests, and compares the files
 * or the complaints that come back. BakeTexts lays the sources in a temporary folder and returns
 * the baked files by path, while ComplaintAbout turns a refusal into text. The first tests look
 * into containers, tables, talk tables and drawings, and the next ones pin the wording, place and
 * order of complaints. The last test keeps one cache folder through several bakes and records what
 * is compiled again, so its steps build on one another.
 */
#include "kit/BakerBench.h"

#include <gtest/gtest.h>

#include <mutex>
#include <set>

namespace {

// Keeps the order in which the baked files are iterated. The first test compares the result with a
// sorted list, so the order counts as well as the names.
std::vector<std::string> Paths(const kit::BakedFiles& files) {
    std::vector<std::string> paths;
    for (const auto& [path, bytes] : files)
        paths.push_back(path);
    return paths;
}

// Searches the raw bytes, zero bytes included, for text that is stored as it is. A hit tells that
// the text is there, not where.
bool Holds(const kit::Bytes& bytes, std::string_view text) {
    return kit::ToText(bytes).find(text) != std::string::npos;
}

} // namespace

TEST(KitBaker, MakesContainersAndCompilesReadableForms) {
    // contents.txt maps source folders to places: Rules goes into a bif, quay into a rim, "texts
    // ." puts its files at the top and "movies -" leaves the folder out. The table begins with a
    // UTF-8 byte order mark, which must not keep the "#" after it from starting a comment.
    const auto files = BakeTexts({
        {"contents.txt", "Rules Data/Tables.bif\nquay data/quay-a.rim\ntexts .\nmovies -\n"},
        {"Rules/deep/Items.table",
         "\xEF\xBB\xBF# Some editors begin a file so.\ncolumns A:template\n0 - mara\n"},
        {"quay/mara.cre.fields", "GFF \"CRE \"\nBYTE Level 3\n"},
        {"texts/readme.txt", "as it is"},
        {"texts/notes.md", "not part of the game"},
        {"quay/mara.cre.fields~", "an editor's copy"},
        {"movies/broken.table", ""},
        {".hidden/broken.table", ""},
    });
    // The list is complete, so it also shows what must be absent: notes.md, the copy whose name
    // ends in "~" and both empty tables named broken yield neither a file nor a complaint.
    EXPECT_EQ(Paths(files),
              (std::vector<std::string>{"chitin.key", "data/quay-a.rim", "data/tables.bif", "readme.txt"}));
    // The key names the bif in lower case and with a backslash, though contents.txt writes
    // Data/Tables.bif.
    EXPECT_TRUE(Holds(files.at("chitin.key"), "data\\tables.bif"));
    EXPECT_TRUE(Holds(files.at("chitin.key"), "items"));
    EXPECT_TRUE(Holds(files.at("data/quay-a.rim"), "CRE V3.2"));
    EXPECT_EQ(kit::ToText(files.at("readme.txt")), "as it is");
}

TEST(KitBaker, FillsGapsOfTablesAndTurnsNamesIntoNumbers) {
    // The gaps row fills Reach with 1.5 wherever a row leaves it out, and "rows 4" adds the rows 0
    // and 3 that aren't written. "+" takes the number after 1, so the row pole is 2, and that is
    // what the cell pole becomes in the column Next:styles. In the column Name:text the same word
    // is looked up among the texts and becomes 77. Rows without a name are labelled with their
    // number.
    const auto files = BakeTexts({
        {"words.texts", "pole 77 \"Lamp Pole\"\n"},
        {"styles.table", "columns Name:text Reach:float Next:styles\n"
                         "gaps    -         1.5\n"
                         "rows 4\n"
                         "1 fists -         0.8         pole\n"
                         "+ pole\n"
                         "    Name pole\n"},
    });
    EXPECT_EQ(kit::ToText(files.at("styles.2da")), "2DA V2.0\n\tName\tReach\tNext\n"
                                                   "0\t****\t1.5\t****\n"
                                                   "fists\t****\t0.8\t2\n"
                                                   "pole\t77\t1.5\t****\n"
                                                   "3\t****\t1.5\t****\n");
}

TEST(KitBaker, FillsWhatALanguageLacksFromEnglish) {
    const auto files = BakeTexts({
        {"dialog.talk", "languages de\n"},
        {"a.texts", "lad 1 \"lad\"\n female \"lass\"\n touch \"tap\"\n de \"Junge\"\nsame 2 \"same\"\n"},
    });
    // The texts lie one after another in the file, so a single search covers both entries and
    // their order.
    EXPECT_TRUE(Holds(files.at("dialog.tlk"), "ladsame"));
    EXPECT_TRUE(Holds(files.at("dialogf.tlk"), "lasssame"));
    // German has no female form of lad, yet its own "Junge" goes before the English "lass". Only
    // "same", which has no German at all, is taken from English.
    EXPECT_TRUE(Holds(files.at("de/dialogf.tlk"), "Jungesame"));
    EXPECT_EQ(kit::ToText(files.at("dialog.tlk_touch")), "1,\"tap\"\n");
}

TEST(KitBaker, DrawingsKeepTheirColourWhereTheyAreThin) {
    const std::string thinOrange = R"(<rect width="1" height="1" fill="#ff5500" opacity="0.2"/>)";
    // The tag is left open so that each drawing can add its own size, or close it at once as the
    // sheet does.
    const std::string svg = R"(<svg xmlns="http://www.w3.org/2000/svg")";
    const auto files = BakeTexts({
        {"plain.tga.svg", svg + R"( width="1" height="1">)" + thinOrange + "</svg>"},
        {"a.sheet.svg", svg + R"(><svg id="cut" width="1" height="1">)" + thinOrange + "</svg></svg>"},
    });
    // The colour #ff5500 is stored as blue 00, green 55, red FF, and the opacity as 0.2 * 255 =
    // 51, or 33 in hex. If the colour were multiplied by the opacity, red would be 33 as well. The
    // length 4 must be given because the first byte is zero, where a plain C string would end.
    for (const char* name : {"plain.tga", "cut.tga"})
        EXPECT_TRUE(Holds(files.at(name), {"\x00\x55\xFF\x33", 4})) << name;
}

TEST(KitBaker, RefusesWhatIsMalformedOrRefersToNothing) {
    const std::pair<SourceTexts, const char*> cases[] = {
        {{{"a.table", "0 - rubbish\n"}}, "a.table:1: a table begins with \"columns\""},
        {{{"a.2da", "rubbish\n"}}, "a.2da:1: nothing would check this table: write it as a.table"},
        {{{"a.table", "columns A:int\n0 - 1.5\n"}}, "a.table:2: \"1.5\" is not a whole number"},
        {{{"a.table", "columns A\n0 - 1 2\n"}}, "a.table:2: \"2\" is one word too many"},
        {{{"a.table", "columns A\n1 -\n0 -\n+ -\n"}}, "a.table:4: row 1 is there twice"},
        {{{"a.table", "columns A:a\n0 x y\n"}}, "a.table:2: the table a has no row \"y\""},
        {{{"a.table", "columns A:text\n0 x y\n"}}, "a.table:2: there is no text \"y\""},
        {{{"a.table", "columns A:gems|plot_items\n0 x plot_item\n"}},
         "a.table:2: \"plot_item\" is none of gems|plot_items"},
        {{{"a.table", "columns A\nrefers_to quest\n0 lost\n"}}, "a.table:3: there is no quest \"lost\""},
        {{{"a.table", "columns A:model\n\n0 - hero\n1 - lamp\n"}, {"Lamp.mdl", ""}},
         "a.table:3: there is no model \"hero\""},
        {{{"a.rim/x.txt", ""}, {"b.bif/x.txt", ""}},
         "b.bif/x.txt: the resource x.txt is also made by a.rim/x.txt"},
        {{{"a.gff.fields", "GFF \"GFF \"\nBYTE A 1\nINT A 2\n"}},
         "a.gff.fields: line 3: the label A is there twice"},
        {{{"d.talk", ""}, {"a.texts", "a 1 \"A\"\nb 1 \"B\"\n"}},
         "a.texts:2: this is the number of \"a\" already"},
        {{{"d.talk", ""}, {"a.texts", "a \"A\"\n  xx \"B\"\n"}},
         "a.texts:2: \"xx\" means nothing here, and is none of the languages"},
        {{{"d.talk", ""}, {"a.texts", "a \"A\"\nb \"Caf\xE9\"\n"}},
         "a.texts:2: a letter here isn't UTF-8: save the file in that encoding"},
        {{{"a.mkv.film", "# a film\nmovie=gone.svg, null\n"}}, "a.mkv.film:2: there is no file \"gone.svg\""},
        {{{"contents.txt", ""}, {"quay/a.txt", ""}}, "contents.txt doesn't name the folder of quay/a.txt"},
    };
    // The whole message must match, so any change of wording in the baker or its compilers has to
    // be repeated in the table above.
    for (const auto& [sources, complaint] : cases)
        EXPECT_EQ(ComplaintAbout(sources), complaint);

    // Versions of ffmpeg differ in what follows.
    const std::string brokenDrawing = ComplaintAbout(
        {{"a.paint", "picture a size=1\n    let colour=drawing(\"b.svg\",at)"}, {"b.svg", "<svg"}});
    EXPECT_TRUE(brokenDrawing.starts_with("b.svg: ffmpeg says: Error parsing svg")) << brokenDrawing;
}

TEST(KitBaker, TellsTheMistakesOfAllFilesAtOnce) {
    // A broken file must not hide the mistakes of the others. The complaints don't follow the
    // paths: g.texts comes before f.conversation, and b.table, which refers to other sources,
    // comes last. A change in the order of the baker's steps therefore shows here.
    EXPECT_EQ(ComplaintAbout({
                  {"a.table", "columns A\none - 1\n"},
                  {"b.table", "columns A:table B:model C:material\n0 - a hero oak\n"},
                  {"c.materials", "oak\n    textures \"\n"},
                  {"d.talk", ""},
                  {"e.texts", "word \"Word\n"},
                  {"f.conversation", "say \"A\"\n  goto lost\n"},
                  {"g.texts", "sign \"<\"\n"},
              }),
              "a.table:2: \"one\" is not a whole number\n"
              "c.materials:2: a quote isn't closed\n"
              "e.texts:1: a quote isn't closed\n"
              "g.texts:1: there is no token \"<\" in the table stringtokens\n"
              "f.conversation:2: there is no label \"lost\"\n"
              "b.table:2: there is no model \"hero\"")
        << "the table and the material aren't missing: they only can't be baked";
}

TEST(KitBaker, BakesAgainOnlyWhatAChangeReaches) {
    using Compiled = std::set<std::string>;
    const TemporaryFolder cache;
    std::mutex mutex;
    Compiled compiled;
    kit::BakeOptions options{.cacheFolder = cache.Path(), .onCompile = [&](const std::string& path) {
                                 // The lock keeps the set whole if files are compiled on several
                                 // threads at once.
                                 const std::lock_guard lock(mutex);
                                 compiled.insert(path);
                             }};
    SourceTexts sources = {{"a.table", "columns A:text B:names\n0 - word -\n"},
                           {"b.names", "Teveth Ysolt\n"},
                           {"c.texts", "word 5 \"Word\"\n"}};
    // Each time the sources lie in another folder, and the result must be that of baking without a cache.
    const auto bake = [&] {
        compiled.clear();
        // The second bake has default options, so it neither uses this cache nor adds to the set
        // of compiled paths.
        EXPECT_EQ(BakeTexts(sources, options), BakeTexts(sources));
        return compiled;
    };
    EXPECT_EQ(bake(), (Compiled{"a.table", "b.names"}));
    EXPECT_EQ(bake(), Compiled{});
    sources["c.texts"] = "word 6 \"Word\"\n";
    // The table holds the number of the text, so turning 5 into 6 reaches a.table though its own
    // source is unchanged. b.names doesn't refer to the text and stays cached.
    EXPECT_EQ(bake(), Compiled{"a.table"});
    options.version = "next";
    // Another version makes the existing entries useless, so both files are compiled again with
    // the same sources.
    EXPECT_EQ(bake().size(), 2u);
    // The entries are halved in place. The bake after it must notice this and compile again, and
    // the comparison inside the lambda shows that no damaged data gets into the result.
    for (const auto& entry : std::filesystem::directory_iterator(cache.Path()))
        std::filesystem::resize_file(entry, entry.file_size() / 2);
    EXPECT_EQ(bake().size(), 2u) << "entries that are cut short";
}
