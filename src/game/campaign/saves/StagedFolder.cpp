/*
 * Swaps whole folders by renaming, with hidden neighbours for the new and the old state. A
 * StagedFolder first clears up after its predecessor, then collects files in the staged folder,
 * and Commit flushes them before it renames anything. Which of the three paths in Places exist is
 * the whole record of how far a swap got, and Recover works from that alone. Hence the order of
 * the renames and deletions matters throughout.
 */
#include "game/campaign/saves/StagedFolder.h"

#include "core/base/CExoBase.h"
#include "core/base/Log.h"
#include "platform/files/AnyCase.h"
#include "platform/files/Paths.h"

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

namespace {

constexpr const char* StagedEnding = ".tmp";
constexpr const char* OldEnding = ".old";

// A folder may have come with a longer name than we give.
CExoString Hidden(const CExoString& name, const char* ending) {
    // "Save1" becomes ".Save1.tmp" or ".Save1.old". The dot and the ending add 5 to at most 250,
    // which makes 255, the usual limit for a file name.
    return "." + name.Left(StagedFolder::LongestName) + ending;
}

bool Succeeded(const std::error_code& error, const char* action, const fs::path& path) {
    if (error)
        LogLine("Can't %s %s: %s\n", action, path.c_str(), error.message().c_str());
    return !error;
}

// Looks at a link itself, so one whose target is gone still counts. A path that can't be examined
// counts as missing.
bool Exists(const fs::path& path) {
    std::error_code error;
    return fs::exists(fs::symlink_status(path, error));
}

bool Make(const fs::path& folder) {
    std::error_code error;
    fs::create_directories(folder, error);
    return Succeeded(error, "make", folder);
}

bool Rename(const fs::path& from, const fs::path& to) {
    std::error_code error;
    fs::rename(from, to, error);
    return Succeeded(error, "rename", from);
}

// A path that doesn't exist is no error for remove_all, so callers needn't test for it first.
bool Delete(const fs::path& path) {
    std::error_code error;
    fs::remove_all(path, error);
    return Succeeded(error, "delete", path);
}

// Some file systems have no way to flush, and answer EINVAL.
bool Flush(const fs::path& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    // errno is read before close, which may change it.
    const int error = file >= 0 && (fsync(file) == 0 || errno == EINVAL) ? 0 : errno;
    if (file >= 0)
        close(file);
    return Succeeded({error, std::generic_category()}, "flush", path);
}

// Stops at the first entry for which `visit` answers false.
bool ForEachEntry(const fs::path& folder, auto visit) {
    // A refusal by `visit` isn't logged here, while a failure to list is.
    std::error_code error;
    for (fs::directory_iterator entry(folder, error); !error && entry != end(entry); entry.increment(error))
        if (!visit(entry->path()))
            return false;
    return Succeeded(error, "list", folder);
}

} // namespace

// With "Save1" on the disk and "save1" asked for, `old` becomes ".Save1.old". If just that one is
// found later, its stem without the dot gives `folder` the name "Save1" again.
StagedFolder::Places::Places(const CExoString& parent, const CExoString& name)
    : folder(Locate(parent, name))
    , staged(Locate(parent, Hidden(name, StagedEnding)))
    , old(Locate(parent, Hidden(name, OldEnding))) {
    // A folder keeps the case of its name while it stands aside, and when it is restored.
    if (!Exists(old))
        old.replace_filename(Hidden(folder.filename().c_str(), OldEnding).CStr());
    else if (!Exists(folder))
        folder.replace_filename(old.stem().string().substr(1));
}

// Afterwards there is neither a staged folder nor an old one.
bool StagedFolder::Places::Recover() const {
    // An old folder without its successor means that the swap broke off between the renames, so it
    // goes back. If both exist, the new one had already taken its place, and the old one can go.
    const bool restored = !Exists(old) || Exists(folder) || Rename(old, folder);
    // The staged folder must go first, since Discard needs its name for the old one.
    return restored && Delete(staged) && (!Exists(old) || Discard(old));
}

// A folder loses its name first, so that nobody can take what is left of it for whole.
bool StagedFolder::Places::Discard(const fs::path& whole) const {
    // If the deletion is cut short, the rest bears the staged name, and the next Recover deletes
    // it.
    return Rename(whole, staged) && Delete(staged);
}

StagedFolder::StagedFolder(const CExoString& parent, const CExoString& name)
    : m_places(parent, name)
    , m_stagedName(parent + Hidden(name, StagedEnding) + "\\")
    , m_open(m_places.Recover() && Make(m_places.staged)) {}

StagedFolder::~StagedFolder() {
    if (m_open)
        Delete(m_places.staged);
}

bool StagedFolder::Write(const std::string& file, std::span<const std::byte> contents) const {
    const fs::path path = m_places.staged / file;
    // An empty span may have no address, which the C library doesn't accept.
    const void* data = contents.empty() ? static_cast<const void*>("") : contents.data();
    if (m_open && PLX::PLX_WriteFile(path, data, contents.size()))
        return true;
    LogLine("Can't write %s\n", path.c_str());
    return false;
}

bool StagedFolder::AllFileNames(bool (*test)(const std::string& name)) const {
    return ForEachEntry(m_places.staged, [&](const fs::path& file) { return test(file.filename()); });
}

bool StagedFolder::KeepOtherFiles() const {
    const auto keep = [&](const fs::path& file) {
        const fs::path kept = m_places.staged / file.filename();
        std::error_code error;
        // Subfolders are skipped without a failure, so they don't pass into the new folder.
        if (Exists(kept) || fs::is_directory(file, error))
            return true;
        // A link costs no copying, but both names then share one file: writing to it in place
        // would change the old state too. Where linking fails, the copy sets `error` anew.
        fs::create_hard_link(file, kept, error);
        if (error)
            fs::copy_file(file, kept, error);
        return Succeeded(error, "keep", file);
    };
    return m_open && (!Exists(m_places.folder) || ForEachEntry(m_places.folder, keep));
}

void StagedFolder::KeepCaseOf(const CExoString& name) {
    if (!Exists(m_places.folder))
        m_places.folder.replace_filename(name.CStr());
}

bool StagedFolder::Commit() {
    const auto& [folder, staged, old] = m_places;
    // Contents first, then the folder that lists them. If the rename reached the disk before the
    // data, a crash could leave a folder of incomplete files under the real name.
    if (!m_open || !ForEachEntry(staged, Flush) || !Flush(staged))
        return false;
    const bool replacing = Exists(folder);
    if (replacing && !Rename(folder, old))
        return false;
    if (!Rename(staged, folder)) {
        // Puts the old folder back under its name and deletes the staged one.
        m_places.Recover();
        return false;
    }
    // From here the destructor has nothing to delete, and Write refuses.
    m_open = false;
    // The old state stays until the new name is sure to be on the disk.
    if (Flush(folder.parent_path()) && replacing)
        m_places.Discard(old);
    // The new folder is in place even if the last flush failed. In that case the old one stays
    // until the next Recover.
    return true;
}

void StagedFolder::RecoverAll(const CExoString& parent) {
    // Names are gathered first because Recover renames and deletes entries of the folder being
    // listed. A name found twice, as .tmp and as .old, does no harm: the second round finds
    // nothing to do.
    std::vector<std::string> names;
    ForEachEntry(Locate(parent, ""), [&](const fs::path& path) {
        // ".Save1.tmp" has the stem ".Save1" and gives "Save1". "...tmp" would give ".", the
        // parent itself, and is left out.
        const std::string stem = path.stem();
        if (stem.size() > 1 && stem.starts_with('.') && !stem.starts_with("..") &&
            stem.find('\\') == stem.npos &&
            (path.extension() == StagedEnding || path.extension() == OldEnding))
            names.push_back(stem.substr(1));
        return true;
    });
    for (const std::string& name : names)
        Places(parent, name.c_str()).Recover();
}

bool StagedFolder::Remove(const CExoString& parent, const CExoString& name) {
    const Places places(parent, name);
    // An old folder left behind would be restored by a later Recover, and the removed folder would
    // come back.
    if (!places.Recover() || !Exists(places.folder))
        return false;
    places.Discard(places.folder);
    // What counts is that the name is gone, even if deleting the renamed rest has failed.
    return !Exists(places.folder);
}

fs::path StagedFolder::Locate(const CExoString& parent, const CExoString& name) {
    const std::string native =
        PLX::PLX_ToNativePath(g_pExoBase->m_aliasList.ResolveFileName(parent + name, RESTYPE_NONE).CStr());
    // A folder that doesn't exist yet isn't found in any case, and keeps the path as it was
    // converted.
    return PLX::FsApi::findAnyCase(native).value_or(native);
}
