/*
 * Puts known files into the player's folders, calls the store and compares what is on the disk
 * afterwards, hidden folders included, so that leftovers show up as well as losses. WriteSave
 * packs the working folder into an archive under saves, and CopyToInProgress unpacks such an
 * archive into the working folder again. Around these two, the tests cover how names become
 * folders, which folders are listed or removed, how saves are ordered and numbered, and how a
 * save's picture is checked. Refused calls are expected to leave the files as they were.
 */
#include "core/formats/CResTGA.h"
#include "core/resources/CResHelper.h"
#include "game/campaign/saves/SaveArchive.h"
#include "game/campaign/saves/SaveList.h"
#include "platform/win32/windows.h"

#include "game/campaign/SaveBench.h"
#include "support/DamagedFiles.h"

using SaveStore = SaveBench;

// A copy may turn out equal to the whole, so reading has to succeed exactly when the bytes are the
// same.
TEST_F(SaveStore, RefusesEveryDamagedArchive) {
    const kit::Bytes whole = kit::WriteSaveArchive(earlier);
    ASSERT_TRUE(ReadSaveArchive(whole));
    ForEachDamagedCopy(whole, [&](std::span<const std::byte> copy) {
        EXPECT_EQ(ReadSaveArchive(copy).has_value(), std::ranges::equal(copy, whole));
    });
}

TEST_F(SaveStore, LeavesTheRunningGameAloneForASaveThatIsNoGood) {
    // Each of these archives also holds a proper save.sav, so it is the second name that makes it
    // bad.
    const auto with = [](const std::string& name) {
        return kit::ToText(kit::WriteSaveArchive({{"save.sav", "x"}, {name, "x"}}));
    };
    const std::string good = with("a");
    // The names lead out of the folder, are empty, or contain a zero byte, for which the length 3
    // is given because the text would end at it otherwise. SAVE.SAV clashes with save.sav once
    // case is ignored. The last four are a good archive with a byte too many, one with a byte too
    // few, one without files, and an empty file.
    for (const std::string& archive :
         {with("..\\x"), with("../x"), with("/x"), with("c:x"), with(".."), with("."), with(""),
          with("SAVE.SAV"), with({"a\0b", 3}), good + "x", good.substr(0, good.size() - 1),
          kit::ToText(kit::WriteSaveArchive({})), std::string()}) {
        const Files before = Both(Working(later), {{"saves/bad/save.sac", archive}});
        SetFiles(before);
        EXPECT_EQ(CopyToInProgress("bad", true), SaveResult::Damaged) << archive;
        // The whole archive has to be judged before the first file of the running game is touched.
        EXPECT_EQ(GetFiles(), before);
    }
    EXPECT_EQ(CopyToInProgress("missing", true), SaveResult::Damaged);
}

TEST_F(SaveStore, ChecksAndLooksIntoASaveWithoutAChange) {
    const Files before = Both(Working(later), Saved("From: Elsewhere", earlier));
    SetFiles(before);
    // With false the save is checked but not unpacked, as the unchanged files show below.
    EXPECT_EQ(CopyToInProgress("From: Elsewhere", false), SaveResult::Ok);
    std::vector<std::byte> campaign;
    const auto read = [&](const CExoString& folder) {
        const CExoString path = g_pExoBase->m_aliasList.ResolveFileName(folder + "save", RESTYPE_SAV);
        return ReadCRCFile(path.CStr(), campaign) == SaveResult::Ok;
    };
    EXPECT_EQ(LookIntoSave("From: Elsewhere", read), SaveResult::Ok);
    EXPECT_EQ(kit::ToText(campaign), "the campaign");
    EXPECT_EQ(GetFiles(), before);
    // A save is found whatever the case of its name. RemoveGame takes a reference that isn't
    // const, hence the variable.
    CExoString name = "from: elsewhere";
    EXPECT_TRUE(RemoveGame(name));
    EXPECT_EQ(GetFiles(), Working(later));
}

// In the first name the leading dot, the slash, the backslash, the colon and the question mark
// each become an underscore, while the second dot stays. In the last one the ü takes two bytes in
// UTF-8, and is dropped whole instead of being cut in half at the limit.
TEST_F(SaveStore, KeepsEverySaveInAFolderOfItsOwn) {
    for (const auto& [text, folder] : {std::pair<std::string, std::string>{"../a\\b: 1?", "_._a_b_ 1_"},
                                       {"two\nlines", "two_lines"},
                                       {std::string(249, 'x') + "ü", std::string(249, 'x')}}) {
        // A half-written file from an interrupted change must not get into the archive, and is
        // gone once the save has been unpacked.
        SetFiles(Both(Working(later), Working({{"save.sav.new", "half"}})));
        ASSERT_EQ(WriteSave(text.c_str(), TakePicture), SaveResult::Ok);
        ASSERT_EQ(CopyToInProgress(text.c_str(), true), SaveResult::Ok);
        EXPECT_EQ(GetFiles(), Both(Working(later), Saved(folder, later)));
    }
    // These can't name a folder of their own, and are refused instead of being altered.
    for (const char* text : {"", ".", ".."})
        EXPECT_EQ(WriteSave(text, TakePicture), SaveResult::CannotOpen);
}

// A new save of this name would get an underscore for its colon. As a folder that matches but for
// its case is there already, that one is used and keeps its spelling.
TEST_F(SaveStore, ReplacesAListedSaveWhoseNameItWouldNotHaveMade) {
    SetFiles(Both(Working(later), Saved("from: elsewhere", earlier)));
    ASSERT_EQ(WriteSave("From: Elsewhere", TakePicture), SaveResult::Ok);
    EXPECT_EQ(GetFiles(), Both(Working(later), Saved("from: elsewhere", later)));
}

TEST_F(SaveStore, NeverWritesThroughALink) {
    // This file lies behind all four links, and would change or vanish if one of them were
    // followed.
    const Files before = Both(Working(later), {{"scratch/outside/save.sac", "kept"}});
    SetFiles(before);
    for (const char* link : {"a", ".a.tmp", ".a.old", "b"})
        std::filesystem::create_directory_symlink(root / "scratch/outside", root / "saves" / link);
    EXPECT_EQ(WriteSave("a", TakePicture), SaveResult::Ok);
    CExoString name = "b";
    EXPECT_TRUE(RemoveGame(name));
    // GetFiles doesn't go into linked folders, so finding the files of "a" proves that a real
    // folder has taken the link's place.
    EXPECT_EQ(GetFiles(), Both(before, Saved("a", later)));
}

// The working folder has no save.sav here. That must be noticed before the old save is given up.
TEST_F(SaveStore, NeverReplacesASaveByOneWithoutACampaign) {
    const Files before = Both(Working({{"quay.sav", "x"}}), Saved("a", earlier));
    SetFiles(before);
    EXPECT_EQ(WriteSave("a", TakePicture), SaveResult::CannotRead);
    EXPECT_EQ(GetFiles(), before);
}

// Hidden folders, names with a backslash and plain files are left out, and of "a" and "A", which
// are the same name when case is ignored, one is listed.
TEST_F(SaveStore, ListsAndRemovesOnlyPlainFolders) {
    const Files before = {{"saves/a/x", ""},       {"saves/\\x/x", ""}, {"saves/a\\b/x", ""},
                          {"saves/.hidden/x", ""}, {"saves/file", ""},  {"saves/A/x", ""},
                          {"scratch/x", ""}};
    SetFiles(before);
    const auto saves = ListSaves();
    ASSERT_EQ(saves.size(), 1u);
    EXPECT_STREQ(saves[0].name.CStr(), "a");
    // Names that aren't listed can't be removed either, least of all one that leads out of the
    // saves, such as "../scratch".
    for (CExoString name : {"", ".", "..", "\\x", "a\\b", "a\\", "../scratch", "file", "missing"})
        EXPECT_FALSE(RemoveGame(name)) << name.CStr();
    EXPECT_EQ(GetFiles(), before);
}

// 255 bytes is the longest name that common file systems take, which leaves no room for adding
// anything to it while the folder is replaced.
TEST_F(SaveStore, ReplacesAndRemovesAFolderWhoseNameIsTooLongForOurs) {
    CExoString name = std::string(255, 'x').c_str();
    SetFiles(Both(Working(later), Saved(name.CStr(), earlier)));
    ASSERT_EQ(WriteSave(name, TakePicture), SaveResult::Ok);
    EXPECT_EQ(GetFiles(), Both(Working(later), Saved(name.CStr(), later)));
    EXPECT_TRUE(RemoveGame(name));
    EXPECT_EQ(GetFiles(), Working(later));
}

// A list would stand still while it reads them.
TEST_F(SaveStore, RefusesPicturesOfNoScreensSize) {
    SetFiles(Saved("a", earlier));
    const std::filesystem::path picture = root / "saves/a/saveimage.tga";
    EXPECT_EQ(ValidateSaveImage(GetSaveImagePath("a"), false), SaveResult::Ok);
    // Only the size changes: the file grows to 524,288,000 bytes, and its first seven are the ones
    // that were accepted a moment ago.
    std::filesystem::resize_file(picture, 500 << 20);
    EXPECT_EQ(ValidateSaveImage(GetSaveImagePath("a"), false), SaveResult::CannotRead);
}

TEST_F(SaveStore, SortsByTime) {
    SetFiles(Working(later));
    EXPECT_TRUE(FindMostRecentSave("gone").IsEmpty());
    WriteSave("b", TakePicture);
    WriteSave("a", TakePicture);
    // The folders are equally new, as after a backup has been restored.
    std::filesystem::last_write_time(root / "saves/b/save.sac",
                                     std::chrono::file_clock::now() - std::chrono::hours(5));
    // With true the oldest comes first. Since b's archive was set back by five hours, it is the
    // archive's time that counts, not the folder's.
    EXPECT_STREQ(ListSaves(true).at(0).name.CStr(), "b");
    // Nobody goes on from a night that was played to its end.
    WriteSave("Msav 1", TakePicture);
    std::filesystem::last_write_time(root / "saves/Msav 1/save.sac",
                                     std::chrono::file_clock::now() + std::chrono::hours(1));
    // A name without a save leads to the newest one, which is "a" because the still newer "Msav 1"
    // is passed over. A name that has a save is given back as it was asked for.
    EXPECT_STREQ(FindMostRecentSave("gone").CStr(), "a");
    EXPECT_STREQ(FindMostRecentSave("B").CStr(), "B");

    // In this notation -2 means two hours ahead of universal time.
    setenv("TZ", "TEST-2", 1);
    tzset();
    FILETIME time;
    TimetToFileTime(1'167'609'599, &time); // a second before 2007 in universal time
    // Local time is 01:59:59 on 1 January 2007. From the top the fields are the year counted from
    // 2006, month, day, hour, minute and second, so the year, month, day and hour are each 1.
    EXPECT_EQ(packFileTime(time), 1u << 26 | 1u << 22 | 1u << 17 | 1u << 12 | 59u << 6 | 59u);
}

TEST_F(SaveStore, NamesANewSaveAfterTheHighestNumber) {
    // The new number is one above the highest found. Hidden folders and other prefixes don't
    // count, but those of automatic saves and "msav" do: 3, 12 and 20 give 21. Numbers may exceed
    // 32 bits, while one too large for 64 bits is passed over. The prefix is compared in its
    // cleaned form, so "A/B" finds "a_b 1" and goes on with 2.
    const struct {
        std::vector<std::string> folders;
        const char* prefix;
        const char* expected;
    } cases[] = {
        {{".game 7", "other 9", "game"}, "Game", "Game 1 0_05"},
        {{"game 3 x", "auto 12", "msav20"}, "Game", "Game 21 0_05"},
        {{"my game  +4"}, "Game", "Game 5 0_05"},
        {{"game 2147483647"}, "Game", "Game 2147483648 0_05"},
        {{"game 99999999999999999999", "game 4611686018427387904 0_05"},
         "Game",
         "Game 4611686018427387905 0_05"},
        {{"a_b 1 0_05"}, "A/B", "A_B 2 0_05"},
        {{" 1 0_05"}, "", " 2 0_05"},
    };
    for (const auto& [folders, prefix, expected] : cases) {
        Files files;
        for (const std::string& folder : folders)
            files["saves/" + folder + "/x"];
        SetFiles(files);
        EXPECT_STREQ(MakeNewSaveName(prefix, "Auto", "0:05").CStr(), expected);
    }
}

// The callback makes no picture, yet the save succeeds and has one that can be shown. With true a
// valid picture is also copied to scratch/saveimage.tga, where the game finds it as a resource.
// With false it is merely checked.
TEST_F(SaveStore, StagesThePictureOfASaveThatCouldNotTakeOne) {
    SetFiles(Working(later));
    ASSERT_EQ(WriteSave("a", [](const char*) {}), SaveResult::Ok);
    EXPECT_EQ(ValidateSaveImage(GetSaveImagePath("b"), true), SaveResult::CannotOpen);
    EXPECT_EQ(ValidateSaveImage(GetSaveImagePath("a"), false), SaveResult::Ok);
    EXPECT_FALSE(GetFiles().contains("scratch/saveimage.tga"));
    ASSERT_EQ(ValidateSaveImage(GetSaveImagePath("a"), true), SaveResult::Ok);

    struct Picture : CResHelper<CResTGA, RESTYPE_TGA> {
        bool IsReadable() { return m_resource->Demand() && m_resource->Release() == 0; }
    } picture;
    picture.SetResRef("SaveImage");
    EXPECT_TRUE(picture.IsReadable());
}
