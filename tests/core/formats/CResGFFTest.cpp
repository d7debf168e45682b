/*
 * Sends trees of GFF structs through CResGFF and compares them with what the kit's own reader and
 * writer make of them. WriteTree and ReadTree work on a CResGFF in memory, while ReadBack parses a
 * written file without it. Data comes in by GetFileData or through the resource manager, and
 * writing to a GFF that was loaded from a resource changes only its own copy. Other tests alter
 * single bytes or cut files short, and expect the data to be refused or its sound links to be
 * read.
 */
#include "core/formats/CResGFF.h"

#include "core/formats/GffTrees.h"
#include "support/DamagedFiles.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <sys/resource.h>

namespace {

// Values such as 200 in a byte, 65000 in a word and 0xFFFFFFFE in 32 bits would come out negative
// if they were read as signed. The label Tag stands at two depths, and one list and one struct are
// empty. Items has to remain the last field, since a test adds to it through fields.back().
constexpr std::string_view GffWithEveryType = R"(GFF "CRE "
BYTE      Level 200
CHAR      Mood -3
WORD      Coins 65000
DWORD     Owner 0xFFFFFFFE
INT       Debt -70000
DWORD64   Born -2
FLOAT     Height 1.5
STRING    Tag "mara"
STRING    Empty ""
NAME      Template lantern_of_quay1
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
        8 {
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

kit::GffStruct EveryType() {
    return kit::ParseGffText(GffWithEveryType).top;
}

// More of everything than a new file has room for.
kit::GffStruct LargeTree() {
    kit::GffStruct top = EveryType();
    std::vector<kit::GffStruct> areas;
    // Each area brings a label of its own and three structs, itself and its two exits: 300 more
    // labels and 900 more structs.
    for (int i = 0; i < 300; ++i) {
        const std::string number = std::to_string(i);
        areas.push_back(kit::GffStruct(i)
                            .Int("Number", i)
                            .String("Label" + number, "the area of number " + number)
                            .List("Exits", {kit::GffStruct(1).Int("To", i + 1), kit::GffStruct(2)}));
    }
    return top.List("Areas", areas);
}

class Gff : public testing::Test, protected ResourceLibrary {
protected:
    void SetUp() override {
        data.Write("loose/tree.cre", kit::WriteGff("CRE ", EveryType()));
        ASSERT_EQ(g_pExoResMan->AddResourceDirectory("HD0:loose"), 1);
    }

    // The local top hides the member of that name and is filled by CreateGFFFile before WriteTree
    // starts from it. A failed ASSERT only leaves this function, and the calling test goes on.
    static void Create(CResGFF& gff, const kit::GffStruct& tree) {
        CResStruct top;
        ASSERT_EQ(gff.CreateGFFFile(&top, "CRE "), 1);
        WriteTree(gff, top, tree);
    }

    // The kit parses the file here, so an error that CResGFF makes both in writing and in reading
    // can't hide. The result is empty if parsing fails.
    std::optional<kit::GffFile> ReadBack(std::string_view name) const {
        return kit::ReadGff(kit::ToBytes(ReadWholeFile(data / name)));
    }

    // Index 0 is the top struct of every GFF, so one handle serves all the objects in these tests.
    static inline CResStruct top{0};
};

} // namespace

TEST_F(Gff, WritesTreesThatOthersRead) {
    const kit::GffStruct tree = LargeTree();
    CResGFF gff;
    Create(gff, tree);
    EXPECT_EQ(ReadTree(gff, top, tree), tree) << "before it is written";
    ASSERT_EQ(gff.WriteGFFFile("HD0:save", RESTYPE_SAV), 1);

    const auto file = ReadBack("save.sav");
    ASSERT_TRUE(file);
    EXPECT_EQ(file->fileType, "CRE ");
    EXPECT_EQ(file->top, tree);
    EXPECT_EQ(std::filesystem::file_size(data / "save.sav"), kit::WriteGff("CRE ", tree).size())
        << "blocks that moved must leave no holes";

    void* block = nullptr;
    int size = 0;
    ASSERT_EQ(gff.WriteGFFToPointer(&block, size), 1);
    EXPECT_EQ(std::string(static_cast<char*>(block), size), ReadWholeFile(data / "save.sav"));
    // WriteGFFToPointer hands over an array of char that the caller has to free.
    delete[] static_cast<char*>(block);
}

TEST_F(Gff, ReadsResourcesAndAddsToACopy) {
    kit::GffStruct tree = EveryType();
    CResGFF gff(RESTYPE_CRE, "CRE ", "tree");
    ASSERT_TRUE(gff.IsLoaded());
    EXPECT_EQ(ReadTree(gff, top, tree), tree);

    const kit::GffStruct addition = kit::GffStruct().Int("Added", 5).Struct("Extra", EveryType());
    WriteTree(gff, top, addition);
    CResList items;
    CResStruct item;
    ASSERT_EQ(gff.GetList(&items, &top, "Items"), 1);
    ASSERT_EQ(gff.AddListElement(&item, &items, 9), 1);
    EXPECT_EQ(gff.GetListCount(&items), 2u);
    tree.fields.back().children.emplace_back(9);
    tree.fields.insert(tree.fields.end(), addition.fields.begin(), addition.fields.end());
    ASSERT_EQ(gff.WriteGFFFile("HD0:copy", RESTYPE_CRE), 1);
    const auto file = ReadBack("copy.cre");
    ASSERT_TRUE(file);
    EXPECT_EQ(file->top, tree);

    // A fresh reader gets the 17 fields of the resource, against 19 in gff, so the additions
    // stayed in its own copy.
    const CResGFF again(RESTYPE_CRE, "CRE ", "tree");
    EXPECT_EQ(gff.GetFieldCount(&top), again.GetFieldCount(&top) + 2);
}

TEST_F(Gff, ServesSeveralReadersOfOneResource) {
    auto first = std::make_unique<CResGFF>(RESTYPE_CRE, "CRE ", "tree");
    CResGFF second(RESTYPE_CRE, "CRE ", "tree");
    EXPECT_FALSE(CResGFF(RESTYPE_CRE, "GUI ", "tree").IsLoaded());
    EXPECT_EQ(ReadTree(*first, top, EveryType()), EveryType());
    first.reset();
    EXPECT_EQ(ReadTree(second, top, EveryType()), EveryType());
    EXPECT_NE(second.Demand(), nullptr);
}

TEST_F(Gff, GivesDefaultsForWhatIsNotThere) {
    const CResGFF loaded(RESTYPE_CRE, "CRE ", "tree"), missing(RESTYPE_CRE, "CRE ", "nowhere"),
        otherKind(RESTYPE_CRE, "GUI ", "tree");
    EXPECT_FALSE(missing.IsLoaded());
    EXPECT_FALSE(otherKind.IsLoaded());
    const CResStruct invalid;
    // Labels are compared with their case, so level doesn't find Level. Tag is there but is a
    // string, which none of the calls below accepts.
    const struct {
        const char* what;
        const CResGFF& gff;
        const CResStruct* owner;
        const char* label;
    } cases[] = {
        {"unknown label", loaded, &top, "level"},      {"other type", loaded, &top, "Tag"},
        {"invalid struct", loaded, &invalid, "Level"}, {"null struct", loaded, nullptr, "Level"},
        {"null label", loaded, &top, nullptr},         {"empty GFF", missing, &top, "Level"},
    };
    for (const auto& [what, gff, owner, label] : cases) {
        SCOPED_TRACE(what);
        // found, list and out all begin as if something had been found, so the calls have to reset
        // them.
        int found = 1;
        EXPECT_EQ(gff.ReadFieldBYTE(owner, label, found, 9), 9);
        EXPECT_EQ(found, 0);
        found = 1;
        EXPECT_TRUE(gff.ReadFieldCResRef(owner, label, found, "other") == "other");
        EXPECT_EQ(found, 0);
        CResList list{top, 0};
        EXPECT_EQ(gff.GetList(&list, owner, label), 0);
        EXPECT_EQ(gff.GetListCount(&list), 0u);
        CResStruct out = top;
        EXPECT_EQ(gff.GetListElement(&out, &list, 0), 0);
        EXPECT_EQ(out.index, CResGFF::NotFound);
    }
}

TEST_F(Gff, CutsLongLabelsAndFindsTheFirstOfEqualOnes) {
    CResGFF gff;
    Create(gff, kit::GffStruct().Int("Twice", 1).Int("Twice", 2));
    // Labels keep 16 characters, so this one is stored as SixteenCharacter. A label to look up is
    // cut likewise, which is why SixteenCharactersAndOther finds it too.
    ASSERT_EQ(gff.WriteFieldINT(&top, 3, "SixteenCharactersAndMore"), 1);
    int found = 0;
    EXPECT_EQ(gff.ReadFieldINT(&top, "Twice", found, 0), 1);
    EXPECT_EQ(gff.ReadFieldINT(&top, "SixteenCharacter", found, 0), 3);
    EXPECT_EQ(gff.ReadFieldINT(&top, "SixteenCharactersAndOther", found, 0), 3);
    EXPECT_EQ(gff.GetFieldCount(&top), 3);
    EXPECT_EQ(gff.GetFieldType(&top, nullptr, 2), GffType::Int);

    CResStruct out;
    EXPECT_EQ(CResGFF().CreateGFFFile(&out, "CRE"), 0);
    EXPECT_EQ(out.index, CResGFF::NotFound);
}

TEST_F(Gff, KeepsTheOldFileWhenTheDiskIsFull) {
    // A limit for the size of files, with its signal ignored, fails writes as a full disk does.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &before), 0);
    for (const kit::GffStruct& tree : {EveryType(), LargeTree()}) {
        data.Write("full/save.sav", "the old save");
        CResGFF gff;
        Create(gff, tree);
        // Only the soft limit goes down, since a lowered hard limit can't be raised again without
        // privileges. Even the small tree is over 500 bytes: 56 for the header, 5 * 12 for
        // structs, 22 * 12 for fields and 21 * 16 for labels make 716.
        const rlimit full{500, before.rlim_max};
        ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &full), 0);
        const int written = gff.WriteGFFFile("HD0:full\\save", RESTYPE_SAV);
        // The limit applies to the whole process, so it is lifted before anything else is written.
        setrlimit(RLIMIT_FSIZE, &before);

        EXPECT_EQ(written, 0);
        EXPECT_EQ(ReadWholeFile(data / "full/save.sav"), "the old save");
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(data / "full"), {}), 1);
        EXPECT_EQ(gff.WriteGFFFile("HD0:full\\save", RESTYPE_SAV), 1) << "once there is room again";
        EXPECT_EQ(ReadBack("full/save.sav")->top, tree);
    }
}

TEST_F(Gff, LoadsWholeFilesOnly) {
    const kit::GffStruct tree = EveryType();
    const auto file = kit::WriteGff("CRE ", kit::GffStruct(tree).Void("Fill", kit::Bytes(500)));
    for (size_t size = 0; size < file.size(); ++size) {
        const auto path = data.Write("cut.sav", std::span(file).first(size));
        CResGFF gff;
        ASSERT_EQ(gff.GetFileData(path.c_str()), 4) << size;
        ASSERT_FALSE(gff.IsLoaded());
    }
    CResGFF gff;
    auto otherVersion = file;
    // The type takes bytes 0 to 3 and the version 4 to 7, so this alters the last character of the
    // version.
    otherVersion[7] = std::byte('3');
    EXPECT_EQ(gff.GetFileData(data.Write("other.sav", otherVersion).c_str()), 4);
    EXPECT_EQ(gff.GetFileData((data / "nowhere.sav").c_str()), 1);
    EXPECT_EQ(gff.GetFileData((data / "loose").c_str()), 2) << "a folder";
    const auto path = data.Write("whole.sav", file);
    EXPECT_EQ(gff.GetFileData(path.c_str()), 0);
    EXPECT_EQ(ReadTree(gff, top, tree), tree);
    EXPECT_EQ(gff.GetFileData(path.c_str()), 4) << "it holds data already";
}

TEST_F(Gff, TakesStructsOfOneField) {
    // A struct with one field holds the index of that field itself, where a larger one holds an
    // offset into a block of indices.
    const auto inner = kit::GffStruct(1).Int("Only", 1);
    const auto file = kit::WriteGff("CRE ", kit::GffStruct().Struct("A", inner).Struct("B", inner));
    EXPECT_EQ(CResGFF().GetFileData(data.Write("good.sav", file).c_str()), 0);
}

// Their loader would never come to an end.
TEST_F(Gff, RefusesStructsThatContainThemselves) {
    // The header and three structs of 12 bytes put the first field at 92 and its data at 100. That
    // is the struct index of Inner, and the last 4 bytes of the file are the index in Deeper. A
    // zero in either leads back to struct 0, the top.
    constexpr size_t firstField = 56 + 3 * 12, fieldData = 8;
    const auto file = kit::WriteGff(
        "CRE ", kit::GffStruct().Struct("Inner", kit::GffStruct(1).List("Deeper", {kit::GffStruct(2)})));
    CResGFF good;
    EXPECT_EQ(good.GetFileData(data.Write("good.sav", file).c_str()), 0);
    for (const size_t place : {firstField + fieldData, file.size() - 4}) {
        SCOPED_TRACE(place);
        auto damaged = file;
        damaged[place] = std::byte(0);
        CResGFF gff;
        EXPECT_EQ(gff.GetFileData(data.Write("damaged.sav", damaged).c_str()), 4);
    }
}

// Each case alters one link of a file: "B" then leads to what "A" has, or to nothing. The rest is read as ever, and what
// is added to "B" isn't found in "A".
TEST_F(Gff, ReadsLinksThatAreSharedOrLeadNowhere) {
    const auto one = kit::GffStruct(1).Int("Old", 5);
    const auto lists = kit::GffStruct().List("A", {}).List("B", {}).Int("Last", 7);
    const auto filled = kit::GffStruct().List("A", {one}).List("B", {one}).Int("Last", 7);
    const auto structs = kit::GffStruct().Struct("A", one).Struct("B", one).Int("Last", 7);
    // Gives the offset of B's data in the file. With one struct and B as field 1 that is 56 + 12 +
    // 12 + 8 = 88. Where A has a struct, its field Old comes before B, which is then field 2: 56 +
    // 36 + 24 + 8 = 124.
    const auto linkOfB = [](size_t structCount, size_t field) {
        return 56 + 12 * structCount + 12 * field + 8;
    };
    // The link of a list is an offset into the block of list indices, and 200 lies past its end.
    // The link of a struct is a struct index, and 3 is one too many for structs 0 to 2.
    const struct {
        const char* what;
        const kit::GffStruct& tree;
        size_t place;
        uint8_t link;
        bool exists;
    } cases[] = {
        {"the block of an empty list", lists, linkOfB(1, 1), 0, true},
        {"no block", lists, linkOfB(1, 1), 200, false},
        {"the block of a list", filled, linkOfB(3, 2), 0, true},
        {"the same struct", structs, linkOfB(3, 2), 1, true},
        {"no struct", structs, linkOfB(3, 2), 3, false},
    };
    for (const auto& [what, tree, place, link, exists] : cases) {
        SCOPED_TRACE(what);
        auto file = kit::WriteGff("CRE ", tree);
        // Makes sure that the byte really changes; otherwise the case would test an intact file.
        ASSERT_NE(file[place], std::byte(link));
        file[place] = std::byte(link);
        CResGFF gff;
        ASSERT_EQ(gff.GetFileData(data.Write("linked.sav", file).c_str()), 0);
        kit::GffStruct expected = tree;
        if (!exists)
            expected.fields.erase(expected.fields.begin() + 1);
        EXPECT_EQ(ReadTree(gff, top, tree), expected);
        if (!exists)
            continue;

        CResStruct added;
        CResList list;
        if (gff.GetFieldType(&top, "B") == GffType::List) {
            ASSERT_EQ(gff.GetList(&list, &top, "B"), 1);
            ASSERT_EQ(gff.AddListElement(&added, &list, 9), 1);
            expected.fields[1].children.emplace_back(9);
            // Element 0 is the struct just added if the list was empty, or else the one that A has
            // too. Only B changes in expected, so a write that reached A would fail the
            // comparison.
            ASSERT_EQ(gff.GetListElement(&added, &list, 0), 1);
        } else {
            ASSERT_EQ(gff.GetStructFromStruct(&added, &top, "B"), 1);
        }
        ASSERT_EQ(gff.WriteFieldINT(&added, 6, "New"), 1);
        expected.fields[1].children[0].Int("New", 6);
        ASSERT_EQ(gff.WriteGFFFile("HD0:again", RESTYPE_SAV), 1);
        EXPECT_EQ(ReadBack("again.sav")->top, expected);
    }
}

TEST_F(Gff, LetsASubclassNameItsFileType) {
    struct Template : CResGFF {
        Template()
            : CResGFF("CRE ") {}
    } creature;
    g_pExoResMan->SetResObject("tree", RESTYPE_CRE, &creature);
    ASSERT_TRUE(creature.Demand());
    EXPECT_GT(creature.GetFieldCount(&top), 0);
    // Undoes Demand and SetResObject in reverse order while the local object still exists.
    creature.Release();
    g_pExoResMan->ReleaseResObject(&creature);
}

TEST_F(Gff, SurvivesDamagedFiles) {
    const kit::GffStruct tree = EveryType();
    int loaded = 0;
    ForEachDamagedCopy(kit::WriteGff("CRE ", tree), [&](std::span<const std::byte> bytes) {
        data.Write("loose/tree.cre", bytes);
        CResGFF gff(RESTYPE_CRE, "CRE ", "tree");
        loaded += gff.IsLoaded();
        // First from the resource's own bytes, then from the copy that is made to write.
        ReadTree(gff, top, tree);
        WriteTree(gff, top, tree);
        ReadTree(gff, top, tree);
        void* block = nullptr;
        int size = 0;
        if (gff.WriteGFFToPointer(&block, size))
            delete[] static_cast<char*>(block);
    });
    // If nearly all the damaged copies were refused, the reads and writes above would test little.
    EXPECT_GT(loaded, 300);
}
