/*
 * Checks how the game's paths become native ones and how the file functions act on them. Paths in
 * the known folders of C:\Emu lead into the folders that GameFolders sets up before each test,
 * with their letters made small; other absolute paths just have their backslashes turned. The
 * later tests create, fill and delete folders through such paths and look at the disk to see where
 * things went.
 */
#include "platform/files/Paths.h"

#include "platform/app/Folders.h"
#include "platform/files/GameFolders.h"

#include <gtest/gtest.h>

using namespace PLX;

class Paths : public testing::Test, protected GameFolders {};

TEST_F(Paths, OfTheGameLeadToItsFolders) {
    const std::string data = PLX_GetAppDataPath(), documents = PLX_GetAppDataParentPath(),
                      temp = PLX_GetAppTempPath();
    // A folder's name counts only as a whole: AppDataParent isn't AppData with a tail, and
    // AppAssetsX is no known folder, so its letters stay.
    const std::pair<std::string, std::string> cases[] = {
        {"C:\\Emu\\AppAssets\\Data\\Chitin.KEY", "./data/chitin.key"},
        {"c:/emu/appassets", "."},
        {"C:\\EMU\\AppData\\Saves\\Slot 1\\Save.SAC", data + "/saves/slot 1/save.sac"},
        {"C:\\Emu\\AppData", data},
        {"C:\\Emu\\AppDataParent\\cloud.zip", documents + "/cloud.zip"},
        {"C:\\Emu\\AppTemp\\Unzip\\", temp + "/unzip/"},
        {"C:\\Emu\\TovanAssets\\Fonts\\Main.ttf", "./tovanassets/fonts/main.ttf"},
        {"C:\\Emu\\TovanData\\Prefs.ini", data + "/tovan/prefs.ini"},
        {"C:\\Emu\\AppAssetsX\\Y", "C:/Emu/AppAssetsX/Y"},
        {"C:\\Emu\\", "C:/Emu/"},
        {"D:\\Games\\X", "D:/Games/X"},
        {"Movies\\Intro.BIK", "Movies/Intro.BIK"},
        {"/var/Some/File", "/var/Some/File"},
        {"", ""},
    };
    for (const auto& [path, native] : cases)
        EXPECT_EQ(PLX_ToNativePath(path), native) << path;

    // With a game folder as the current one, relative paths are made lower case too;
    // Movies\Intro.BIK above kept its letters.
    PLX_SetCurrentDir("C:\\Emu\\AppData");
    EXPECT_EQ(PLX_ToNativePath("Saves\\Slot.SAV"), "saves/slot.sav");
}

TEST_F(Paths, FitBuffersOrAreCut) {
    char small[5] = "????";
    // Five bytes hold four characters and the terminator, so a/bcdef is cut to a/bc.
    EXPECT_STREQ(PLX_EmuToNativePath(small, sizeof small, "a\\bcdef"), "a/bc");
    EXPECT_STREQ(PLX_EmuToNativePath(small, 1, "a"), "");
    EXPECT_STREQ(PLX_EmuToNativePath(small, sizeof small, nullptr), "");

    char buffer[1024];
    EXPECT_TRUE(DOS2POSIXPath("a\\b", buffer));
    EXPECT_STREQ(buffer, "a/b");
    // 1024 characters need 1025 bytes with the terminator. This function doesn't cut: it fails and
    // empties the buffer.
    EXPECT_FALSE(DOS2POSIXPath(std::string(1024, 'a').c_str(), buffer));
    EXPECT_STREQ(buffer, "");
}

TEST_F(Paths, TakeFoldersAndFilesThroughTheirLives) {
    const std::string slot = "C:\\Emu\\AppData\\Saves\\Slot 1\\";
    EXPECT_TRUE(PLX_CreateDir(slot));
    EXPECT_EQ(PLX_GetPathType(slot), PLX_PATH_DIRECTORY);
    EXPECT_TRUE(PLX_WriteFile(slot + "Save.SAC", "hello", 5));
    EXPECT_EQ(ReadWholeFile(PLX_GetAppDataPath() + "/saves/slot 1/save.sac"), "hello");

    PLX_PathInfo info;
    ASSERT_TRUE(PLX_GetPathInfo(slot + "SAVE.sac", info));
    EXPECT_EQ(info.type, PLX_PATH_FILE);
    EXPECT_EQ(info.size, 5u);
    EXPECT_GT(info.modificationTime, 1'600'000'000);

    // A file stands where the folder should go, or above it, and neither call may succeed.
    EXPECT_FALSE(PLX_CreateDir(slot + "save.sac"));
    EXPECT_FALSE(PLX_CreateDir(slot + "save.sac\\below"));
    EXPECT_FALSE(PLX_DeleteDir(slot + "save.sac", false));
    EXPECT_FALSE(PLX_DeleteFile(slot));
    EXPECT_FALSE(PLX_DeleteDir(slot, false)) << "it isn't empty";
    EXPECT_TRUE(PLX_DeleteFile(slot + "save.sac"));
    EXPECT_TRUE(PLX_DeleteFile(slot + "save.sac")) << "nothing is left to delete";
    EXPECT_TRUE(PLX_DeleteDir(slot, false));
    EXPECT_EQ(PLX_GetPathType(slot), PLX_PATH_NONE);
}

TEST_F(Paths, AFullDiskIsNoSuccess) {
    // /dev/full can be opened, but writing to it fails with ENOSPC. Five bytes may wait in a
    // buffer, so the failure can come as late as the flush or the close and must still be
    // reported.
    EXPECT_FALSE(PLX_WriteFile("/dev/full", "hello", 5));
}

TEST_F(Paths, QuittingDeletesOnlyWhatTheProcessMade) {
    const std::string temp = PLX_GetAppTempPath();
    EXPECT_TRUE(PLX_CreateDir("C:\\Emu\\AppTemp\\A\\B"));
    EXPECT_TRUE(PLX_WriteFile("C:\\Emu\\AppTemp\\A\\B\\file", "x", 1));
    PLX_FileQuit();
    EXPECT_FALSE(std::filesystem::exists(temp));
    EXPECT_EQ(ReadWholeFile(sentinel), "x");
}
