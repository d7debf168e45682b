#pragma once

// The player's folders of saves, as the tests of the store see them: past the code under test.

#include "game/campaign/saves/SaveStore.h"
#include "platform/files/Paths.h"

#include "kit/formats/SaveArchive.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <fstream>
#include <unistd.h>

using Files = std::map<std::string, std::string>; // contents by path

class SaveBench : public testing::Test, protected ResourceLibrary {
protected:
    // Makes these the only files that the player has.
    void SetFiles(const Files& files) const {
        for (const char* folder : {"saves", "scratch"}) {
            std::filesystem::remove_all(root / folder);
            std::filesystem::create_directory(root / folder);
        }
        for (const auto& [path, contents] : files) {
            std::filesystem::create_directories((root / path).parent_path());
            std::ofstream(root / path, std::ios::binary) << contents;
        }
    }

    // With those in hidden folders, unless `visibleOnly`.
    Files GetFiles(bool visibleOnly = false) const {
        Files files;
        for (const char* folder : {"saves", "scratch"}) {
            for (const auto& entry : std::filesystem::recursive_directory_iterator(root / folder)) {
                const std::string path = entry.path().lexically_relative(root);
                if (entry.is_regular_file() && !(visibleOnly && path.find("/.") != path.npos))
                    files[path] = ReadWholeFile(entry.path());
            }
        }
        return files;
    }

    static Files Working(const Files& game) {
        Files files;
        for (const auto& [name, contents] : game)
            files["scratch/inprogress/" + name] = contents;
        return files;
    }

    static Files Saved(const std::string& name, const Files& game) {
        return {{"saves/" + name + "/save.sac", kit::ToText(kit::WriteSaveArchive(game))},
                {"saves/" + name + "/saveimage.tga", "picture"}};
    }

    static Files Both(Files first, Files second) {
        first.merge(second);
        return first;
    }

    // Not by a stream, whose calls FailingDisk would spoil: it is meant for those of the store.
    static void TakePicture(const char* path) {
        const int file = creat(PLX::PLX_ToNativePath(path).c_str(), 0600);
        write(file, "picture", 7);
        close(file);
    }

    const std::filesystem::path root = PLX::PLX_ToNativePath("C:\\Emu\\AppData");
    const Files earlier = {{"save.sav", "the campaign"}, {"quay.sav", "the quay"}, {"empty.gff", ""}};
    const Files later = {{"save.sav", "the campaign, later"}, {"steps.sav", "the steps"}};
};
