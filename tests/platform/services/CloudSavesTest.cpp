/*
 * Plays the exchange of saves between computers through one shared cloud folder, which holds a
 * single archive, cloud.zip. Starts run in processes of their own through Computer, while the
 * test's process prepares files before them and compares folders after them. File dates decide
 * whether the document or the local save counts as newer, so the tests set the document's date by
 * hand instead of waiting. The last test drives a CloudManager directly, with a folder that
 * refuses to save.
 */
#include "platform/services/CloudSaves.h"
#include "Computer.h"
#include "platform/RunAsGame.h"
#include "platform/services/CloudFolder.h"
#include "platform/services/CloudManager.h"

#include <minizip/zip.h>

#include <fstream>
#include <map>

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {

using Files = std::map<std::string, std::string>;

// Both computers prefer the same cloud folder, so what one sends is what the other finds at its
// next start. Their own data stays apart.
class CloudSaves : public testing::Test {
protected:
    CloudSaves() {
        desktop.Prefer("CloudFolder", cloud.Path());
        laptop.Prefer("CloudFolder", cloud.Path());
    }

    static void Start() { PLX_CloudInit("saves/cloud save", false); }

    static fs::path SaveOn(const Computer& computer) { return computer.Data() / "saves/cloud save"; }

    static void Write(const fs::path& folder, const Files& files) {
        for (const auto& [name, text] : files) {
            // Names may hold folders, as "parts/\xC3\xA4.res" does, and an ofstream doesn't make
            // them.
            fs::create_directories((folder / name).parent_path());
            std::ofstream(folder / name) << text;
        }
    }

    static Files Read(const fs::path& folder) {
        Files files;
        std::error_code error;
        // The error code turns a missing folder into an empty map instead of an exception. Empty
        // folders don't show in the result either, as only regular files are entered.
        for (const auto& entry : fs::recursive_directory_iterator(folder, error))
            if (entry.is_regular_file())
                files[entry.path().lexically_relative(folder)] = ReadWholeFile(entry);
        return files;
    }

    // Dates that leave no doubt, whatever the file system's precision.
    void DateDocument(std::chrono::hours fromNow) const {
        fs::last_write_time(cloud.Path() / "cloud.zip", fs::file_time_type::clock::now() + fromNow);
    }

    void WriteZip(const Files& files) const {
        // Packs with minizip itself, so a test can choose names such as "../outside". Creating the
        // archive anew replaces the document that was there.
        const zipFile zip = zipOpen((cloud / "cloud.zip").c_str(), APPEND_STATUS_CREATE);
        for (const auto& [name, text] : files) {
            zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 9);
            zipWriteInFileInZip(zip, text.data(), static_cast<unsigned>(text.size()));
            zipCloseFileInZip(zip);
        }
        zipClose(zip, nullptr);
    }

    TemporaryFolder cloud;
    Computer desktop;
    Computer laptop;
};

} // namespace

TEST_F(CloudSaves, TravelToTheOtherComputerAndBack) {
    // One file is large, one is empty, and one lies in a subfolder under a name beyond ASCII.
    const Files first{{"game.sav", std::string(100'000, 'a')}, {"empty", ""}, {"parts/\xC3\xA4.res", "1"}};
    Write(desktop.Data() / "saves/000001 - game", first);
    EXPECT_PASSES_ON(desktop, [&] {
        Start();
        EXPECT_TRUE(PLX_CloudAvailable());
        PLX_CloudWriteDirectory((desktop.Data() / "saves/000001 - game").c_str());
    });
    // Sending a folder also brings the computer's own cloud save up to date, so it is compared
    // before the laptop starts.
    EXPECT_EQ(Read(SaveOn(desktop)), first);
    EXPECT_PASSES_ON(laptop, Start);
    EXPECT_EQ(Read(SaveOn(laptop)), first);

    const Files second{{"game.sav", "b"}, {"new", "2"}};
    Write(laptop.Data() / "saves/000002", second);
    EXPECT_PASSES_ON(laptop, [&] {
        Start();
        PLX_CloudWriteDirectory((laptop.Data() / "saves/000002").c_str());
    });
    DateDocument(1h);
    EXPECT_PASSES_ON(desktop, Start);
    // The newer document is laid over the old save: "game.sav" is replaced and "new" is added,
    // while "empty" and "parts", which the second folder lacks, stay.
    EXPECT_EQ(Read(SaveOn(desktop)),
              (Files{{"game.sav", "b"}, {"new", "2"}, {"empty", ""}, {"parts/\xC3\xA4.res", "1"}}));
}

TEST_F(CloudSaves, NeverReplaceNewerProgress) {
    Write(desktop.Data() / "saves/game", {{"game.sav", "sent"}});
    EXPECT_PASSES_ON(desktop, [&] {
        Start();
        PLX_CloudWriteDirectory((desktop.Data() / "saves/game").c_str());
        // Changes the save after it was sent, so the next start finds a document that lacks this
        // progress.
        Write(SaveOn(desktop), {{"game.sav", "played on"}});
        // Another save goes to the cloud; the player still has this one only here.
        PLX_CloudWriteDirectory((desktop.Data() / "saves/game").c_str());
    });
    EXPECT_PASSES_ON(desktop, Start);
    EXPECT_EQ(Read(SaveOn(desktop)), (Files{{"game.sav", "played on"}}));

    // What the sync program brings late is older than what was played here.
    Write(SaveOn(laptop), {{"game.sav", "played here"}});
    DateDocument(-1h);
    EXPECT_PASSES_ON(laptop, Start);
    EXPECT_EQ(Read(SaveOn(laptop)), (Files{{"game.sav", "played here"}}));
}

TEST_F(CloudSaves, StayWholeWhenTheDocumentIsDamagedOrHostile) {
    const fs::path outside = cloud.Path() / "outside";
    // A zip archive ends with a record of at least 22 bytes that leads to its directory. Cutting
    // 30 bytes takes that record away.
    const auto truncate = [&] {
        WriteZip({{"game.sav", std::string(5000, 'x')}, {"other", "y"}});
        fs::resize_file(cloud.Path() / "cloud.zip", fs::file_size(cloud.Path() / "cloud.zip") - 30);
    };
    // The first entry is a 30-byte header, an 8-byte name and a few bytes of data, and the second
    // has a header and a 5-byte name. Byte 80 is therefore inside the packed data of "other".
    // Since "game.sav" before it is intact, unpacking straight into the save would already have
    // replaced it.
    const auto spoil = [&] {
        WriteZip({{"game.sav", "x"}, {"other", std::string(5000, 'y')}});
        std::fstream file(cloud.Path() / "cloud.zip", std::ios::in | std::ios::out);
        file.seekp(80) << "?????";
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"cut", truncate},
        {"altered", spoil},
        {"huge",
         [&] {
             // These 129 MiB of one letter pack into a small document, so the size of cloud.zip
             // doesn't tell how much would come out.
             WriteZip({{"game.sav", std::string(129 << 20, 'x')}});
         }},
        {"parent folder",
         [&] {
             WriteZip({{"game.sav", "x"}, {"../outside", "x"}});
         }},
        {"parent folder on the way",
         [&] {
             WriteZip({{"game.sav", "x"}, {"a/../../outside", "x"}});
         }},
        {"parent folder as on Windows",
         [&] {
             WriteZip({{"game.sav", "x"}, {"..\\outside", "x"}});
         }},
        {"whole path",
         [&] {
             // Joining a folder and an absolute path with the / of std::filesystem gives the
             // absolute path alone, so the folder wouldn't hold this entry in.
             WriteZip({{"game.sav", "x"}, {outside, "x"}});
         }},
    };
    Write(SaveOn(desktop), {{"game.sav", "old"}});
    for (const auto& [name, prepare] : cases) {
        SCOPED_TRACE(name);
        prepare();
        DateDocument(1h);
        // The hour ahead makes the document count as new, so it is really tried. The start must
        // report the failure and still end normally.
        EXPECT_EXIT(desktop.Run(Start), testing::ExitedWithCode(0), "could not be unpacked");
        // Reads all of the game's data rather than the save alone, so files left behind by a
        // half-finished unpacking would show too.
        EXPECT_EQ(Read(desktop.Data()), (Files{{"saves/cloud save/game.sav", "old"}}));
        EXPECT_FALSE(fs::exists(outside));
    }
    WriteZip({{"game.sav", "mended"}});
    // Later than each refused document, which were dated one hour ahead.
    DateDocument(2h);
    EXPECT_PASSES_ON(desktop, Start);
    EXPECT_EQ(Read(desktop.Data()), (Files{{"saves/cloud save/game.sav", "mended"}}));
}

TEST_F(CloudSaves, ArriveWhileTheGameRuns) {
    EXPECT_PASSES_ON(desktop, [&] {
        // Static, because the function given to RunAsGame captures nothing and can still reach
        // static variables.
        static const fs::path save = SaveOn(desktop) / "game.sav";
        static const auto arrive = [&] { WriteZip({{"game.sav", "new"}}); };
        RunAsGame([] {
            arrive();
            // Only handling events can end this loop: the document is written after the game has
            // started, and no further call asks for it.
            while (!fs::exists(save))
                Tovan::Tovan_AppIOS::Inst().ProcessEvents();
        });
    });
}

TEST_F(CloudSaves, KeepTheDocumentWhenPackingOrSendingFails) {
    // Refuses to store anything and never reports a change, so the manager gets no call from the
    // folder in between.
    struct FullCloud : PLX::CloudFolder {
        using CloudFolder::CloudFolder;
        bool Save(const std::string&, const PLX::PLX_Data&) override { return false; }
        void Observe(const std::string&, std::function<void()>) override {}
    };
    const TemporaryFolder home;
    home.Write("game/game.sav", "new");
    const auto write = [&](const char* folder) {
        PLX::CloudManager manager(std::make_unique<FullCloud>(cloud.Path()), home / "cloud.zip",
                                  home / "save", false);
        manager.Write(home / folder);
    };
    WriteZip({{"game.sav", "first"}});
    DateDocument(-2h);
    const std::string document = ReadWholeFile(cloud / "cloud.zip");
    // A missing folder fails at packing, while "game" can be packed and fails at sending. Both
    // must leave the document as it was, byte for byte.
    write("missing");
    write("game");
    EXPECT_EQ(ReadWholeFile(cloud / "cloud.zip"), document);
    EXPECT_EQ(Read(home.Path() / "save"), (Files{{"game.sav", "first"}}));

    // The archive that didn't get there is later than this document, which still counts as new.
    WriteZip({{"game.sav", "second"}});
    // The document fetched before was two hours old, this one is one hour old and the archive that
    // wasn't sent is from just now. Measured against that archive, the document would wrongly seem
    // old.
    DateDocument(-1h);
    write("missing");
    EXPECT_EQ(Read(home.Path() / "save"), (Files{{"game.sav", "second"}}));
}
