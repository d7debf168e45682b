/*
 * Turns the working folder of the running game into saves and back. Saving packs the folder's
 * files into one archive in memory and writes that beside a picture; loading goes the other way
 * through WithFilesOf, which reads and checks the archive before anything is replaced. Both ends
 * change folders through StagedFolder, filled first and committed last, so an early return simply
 * drops the new files. The functions share no variables: their common state is on the disk.
 */
#include "game/campaign/saves/SaveStore.h"

#include "core/base/CExoBase.h"
#include "core/base/Log.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CResRef.h"
#include "game/campaign/saves/SaveArchive.h"
#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/StagedFolder.h"
#include "platform/files/Paths.h"
#include "platform/services/CloudSaves.h"
#include "platform/text/Ascii.h"

#include <algorithm>
#include <list>

namespace fs = std::filesystem;

namespace {

constexpr const char* ScratchAlias = "SCRATCH:";
constexpr const char* CampaignFile = "save.sav";
constexpr const char* ImageFile = "SaveImage.tga";

// That of the whole of a large screen.
constexpr size_t LargestPicture = 64 << 20;

// A TGA file of one pixel.
constexpr uint8_t BlackPicture[] = {0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 0, 32, 8, 0, 0, 0, 255};

CExoString Resolve(const CExoString& name) {
    return g_pExoBase->m_aliasList.ResolveFileName(name, RESTYPE_NONE);
}

// Empty for a name that no save can have.
CExoString FolderOf(const CExoString& name) {
    // An existing folder is taken as it stands; other text first goes through MakeSaveName. So a
    // listed folder and the text typed by a player can come in by the same parameter.
    return SaveExists(name) ? name : MakeSaveName(name);
}

CExoString PathInSave(const CExoString& name, const char* file) {
    const CExoString folder = FolderOf(name);
    return folder.IsEmpty() ? CExoString() : Resolve(SaveAlias + folder + "\\" + file);
}

bool HasCampaign(std::span<const ArchivedFile> files) {
    return std::ranges::any_of(files, [](auto& file) { return EqualsIgnoringCase(file.name, CampaignFile); });
}

// Files that end in ".new" are what is left of writes that never finished.
std::optional<std::vector<std::byte>> PackWorkingFolder() {
    // A list doesn't move its elements as it grows, so whatever refers to the bytes of an earlier
    // file stays valid until the archive is packed.
    std::list<std::vector<std::byte>> contents;
    std::vector<ArchivedFile> files;
    std::error_code error;
    for (fs::directory_iterator entry(StagedFolder::Locate(ScratchAlias, WorkingFolderName), error);
         !error && entry != end(entry); entry.increment(error)) {
        const fs::path& path = entry->path();
        // When the type can't be told, is_directory gives false, and the entry is read like a
        // file. A failure there ends the packing, so no file is left out unnoticed.
        if (std::error_code ignored; entry->is_directory(ignored) || path.extension() == ".new")
            continue;
        if (ReadCRCFile(path.c_str(), contents.emplace_back()) != SaveResult::Ok)
            return std::nullopt;
        files.push_back({path.filename(), contents.back()});
    }
    // An error while listing also ends the loop. Without this test, a folder that was listed
    // halfway would be packed as if it were complete.
    if (error || !HasCampaign(files))
        return std::nullopt;
    // A directory is listed in no particular order; sorting makes the order of the files depend on
    // their names alone.
    std::ranges::sort(files, {}, &ArchivedFile::name);
    return PackSaveArchive(files);
}

// Hands the files of a save to `use`, once all of them have proved whole.
SaveResult WithFilesOf(const CExoString& name, auto use) {
    std::vector<std::byte> archive;
    if (ReadCRCFile(PathInSave(name, SaveArchiveFile).CStr(), archive) == SaveResult::Ok)
        if (const auto files = ReadSaveArchive(archive); files && HasCampaign(*files))
            return use(*files);
    LogLine("The save \"%s\" is missing or damaged\n", name.CStr());
    return SaveResult::Damaged;
}

// Stops at the first file that can't be written. An empty list succeeds, on which
// ClearWorkingFolder relies.
SaveResult Fill(const StagedFolder& folder, std::span<const ArchivedFile> files) {
    if (!folder.IsOpen())
        return SaveResult::CannotOpen;
    const auto write = [&](const ArchivedFile& file) { return folder.Write(file.name, file.contents); };
    return std::ranges::all_of(files, write) ? SaveResult::Ok : SaveResult::CannotWrite;
}

SaveResult Commit(StagedFolder& folder) {
    return folder.Commit() ? SaveResult::Ok : SaveResult::CannotWrite;
}

// Nothing is taken over from the present folder, so files that aren't in the list disappear with
// it.
SaveResult ReplaceWorkingFolder(std::span<const ArchivedFile> files) {
    StagedFolder folder(ScratchAlias, WorkingFolderName);
    const SaveResult result = Fill(folder, files);
    return result == SaveResult::Ok ? Commit(folder) : result;
}

} // namespace

void RecoverSaves() {
    StagedFolder::RecoverAll(SaveAlias);
    StagedFolder::RecoverAll(ScratchAlias);
}

SaveResult UpdateWorkingFolder(const FolderWork& write) {
    StagedFolder folder(ScratchAlias, WorkingFolderName);
    // Checked before `write` is called, so the callback doesn't run without a folder to write to.
    if (!folder.IsOpen())
        return SaveResult::CannotOpen;
    // A single file that no archive can hold would make every later save fail.
    const bool written = write(folder.GetName()) && folder.AllFileNames(IsArchivableName);
    // KeepOtherFiles comes last because it passes over names that are already there. Run earlier,
    // it would bring in old files where `write` is to put new ones.
    return written && folder.KeepOtherFiles() ? Commit(folder) : SaveResult::CannotWrite;
}

SaveResult ClearWorkingFolder() {
    // Commits an empty folder. Until a campaign file is written there, PackWorkingFolder fails and
    // no save can be made.
    return ReplaceWorkingFolder({});
}

SaveResult WriteSave(const CExoString& name, const std::function<void(const char* path)>& takePicture) {
    const CExoString folderName = FolderOf(name);
    if (folderName.IsEmpty())
        return SaveResult::CannotOpen;
    // Packing comes before the staged folder is opened, so a working folder that can't be read
    // leaves the place of the saves untouched.
    const auto archive = PackWorkingFolder();
    if (!archive) {
        LogLine("The working folder can't be packed into the save \"%s\"\n", folderName.CStr());
        return SaveResult::CannotRead;
    }
    StagedFolder folder(SaveAlias, folderName);
    if (!folder.IsOpen())
        return SaveResult::CannotOpen;
    folder.KeepCaseOf(folderName);

    // The load screen refuses a save without a picture, and none can be taken while the device is lost.
    const CExoString picture = Resolve(folder.GetName() + ImageFile);
    takePicture(picture.CStr());
    // The callback returns nothing, so the file itself has to show whether there is a picture. The
    // staged folder began empty, so a picture found here can't come from the save that is being
    // replaced.
    const bool hasPicture = PLX::PLX_GetPathType(picture.CStr()) == PLX::PLX_PATH_FILE ||
                            folder.Write(AsciiLowerCase(ImageFile), std::as_bytes(std::span(BlackPicture)));
    return hasPicture && folder.Write(SaveArchiveFile, *archive) ? Commit(folder) : SaveResult::CannotWrite;
}

SaveResult CopyToInProgress(const CExoString& name, bool unpack) {
    return WithFilesOf(name,
                       [&](auto& files) { return unpack ? ReplaceWorkingFolder(files) : SaveResult::Ok; });
}

SaveResult LookIntoSave(const CExoString& name, const FolderWork& read) {
    return WithFilesOf(name, [&](auto& files) {
        // This folder is never committed: its destructor deletes it when the lambda returns.
        // `read` must therefore finish with the files before it returns.
        const StagedFolder folder(ScratchAlias, "look");
        const SaveResult result = Fill(folder, files);
        return result == SaveResult::Ok && !read(folder.GetName()) ? SaveResult::Damaged : result;
    });
}

int RemoveGame(CExoString& name) {
    // The right side is worked out before `name` changes, so `folder` gets the plain name and
    // `name` the one with the alias. The caller's string is changed even when nothing is removed.
    const CExoString folder = std::exchange(name, SaveAlias + name);
    if (PLX_CloudAvailable() && folder.CompareNoCase(CloudSaveName))
        PLX_CloudDelete();
    return SaveExists(folder) && StagedFolder::Remove(SaveAlias, folder);
}

CExoString GetSaveImagePath(const CExoString& name) {
    return PathInSave(name, ImageFile);
}

SaveResult ValidateSaveImage(const CExoString& path, bool stage) {
    std::vector<std::byte> picture;
    // The limit of 64 << 20 is 67,108,864 bytes, enough for 4096 x 4096 pixels of 4 bytes, leaving
    // aside the header.
    if (const SaveResult result = ReadCRCFile(path.CStr(), picture, LargestPicture);
        result != SaveResult::Ok || !stage)
        return result;
    // ReadCRCFile accepts an empty file, but no texture can come of one.
    if (picture.empty())
        return SaveResult::CannotRead;

    FILE* copy = std::fopen(Resolve("SCRATCH:SaveImage.tga").CStr(), "wb");
    if (!copy)
        return SaveResult::CannotOpen;
    const bool written = std::fwrite(picture.data(), 1, picture.size(), copy) == picture.size();
    // Buffered bytes may reach the disk only at closing, so fclose can fail after a good fwrite.
    // It stands first in the condition so that the file is closed in either case.
    if (std::fclose(copy) != 0 || !written)
        return SaveResult::CannotWrite;
    // Once the resource can be found, the directory isn't added again; later calls just overwrite
    // the file.
    if (!g_pExoResMan->Exists("SaveImage", RESTYPE_TGA))
        g_pExoResMan->AddResourceDirectory(ScratchAlias);
    return SaveResult::Ok;
}

// Computes no checksum, whatever the name says: callers must judge the contents themselves. After
// any failure `contents` is empty.
SaveResult ReadCRCFile(const char* path, std::vector<std::byte>& contents, size_t largest) {
    contents.clear();
    PLX::PLX_PathInfo info;
    if (!PLX::PLX_GetPathInfo(path, info) || info.type != PLX::PLX_PATH_FILE)
        return SaveResult::CannotOpen;
    // Tested before the buffer is made, so an oversized file costs no memory.
    if (info.size > largest)
        return SaveResult::CannotRead;
    contents.resize(info.size);
    // An empty file is Ok without a read. A file that has become shorter since its size was asked
    // gives fewer bytes and fails.
    if (contents.empty() || PLX::PLX_ReadFile(path, contents.data(), contents.size()) == contents.size())
        return SaveResult::Ok;
    contents.clear();
    return SaveResult::CannotRead;
}
