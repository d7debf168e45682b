/*
 * Keeps a save folder in step with a zip document in the cloud store, judging by dates. The local
 * archive carries the date of the document it was last synchronised with. FilesChanged fetches a
 * document that is newer than both the archive and the save; Write packs a folder and sends it.
 * The public operations and FilesChanged hold the mutex from start to end, and Download and Upload
 * count on that lock. New archives and folders are prepared under other names and then renamed
 * into place.
 */
#include "platform/services/CloudManager.h"

#include "platform/app/Application.h"
#include "platform/files/Paths.h"
#include "platform/services/ZipArchive.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>

namespace fs = std::filesystem;

namespace PLX {

static constexpr char Document[] = "cloud.zip";

// The name of the unfinished archive is made from m_archive, which therefore has to be declared
// before it.
CloudManager::CloudManager(std::unique_ptr<CloudStore> store, fs::path archive, fs::path save,
                           bool deleteSave)
    : m_store(std::move(store))
    , m_archive(std::move(archive))
    , m_unfinished(m_archive.string() + ".new")
    , m_save(std::move(save))
    , m_deleteSave(deleteSave) {
    // The store may call from another thread, so the work is passed to the UI thread. The callback
    // holds `this`, so the manager has to outlive the observation.
    m_store->Observe(Document, [this] { PLX_OnUIThread([this] { FilesChanged(); }); });
    // Catches a document that changed before the observation began.
    FilesChanged();
}

std::optional<CloudDate> CloudManager::ArchiveDate() const {
    std::error_code error;
    const CloudDate date = fs::last_write_time(m_archive, error);
    if (!error)
        return date;
    std::fprintf(stderr, "iCloud getResourceValue error %s\n", error.message().c_str());
    return std::nullopt;
}

// The newest date of all files in the folder and below it. A missing or empty folder has none.
std::optional<CloudDate> CloudManager::SaveDate() const {
    std::optional<CloudDate> newest;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(m_save, error), end; !error && entry != end;
         entry.increment(error))
        if (entry->is_regular_file(error))
            newest = std::max(newest, std::optional(entry->last_write_time(error)));
    return newest;
}

static std::string ToText(CloudDate date) {
    const auto time = std::chrono::system_clock::to_time_t(
        std::chrono::time_point_cast<std::chrono::seconds>(std::chrono::file_clock::to_sys(date)));
    tm local{};
    char text[32];
    return std::string(text, std::strftime(text, sizeof text, "%F %T", localtime_r(&time, &local)));
}

void CloudManager::FilesChanged() {
    const std::lock_guard lock(m_mutex);
    const auto date = m_store->ChangeDate(Document);
    if (!date)
        return;
    std::fprintf(stderr, "iCloud filename found '%s'\n", Document);
    // An absent date counts as earlier than any other.
    if (date <= std::max(ArchiveDate(), SaveDate()))
        return;
    std::fprintf(stderr, "Unzipping cloud.zip since it's newer %s\n", ToText(*date).c_str());
    Download(*date);
}

void CloudManager::Download(CloudDate date) {
    PLX_Data data;
    if (!m_store->Retrieve(Document, data))
        return;
    std::error_code error;
    // The archive is replaced only after the save has been unpacked. If that fails, the old
    // archive keeps its date, the document still counts as newer, and the next check tries again.
    if (PLX_WriteFile(m_unfinished, data.Data(), data.Size()) && Unpack(m_unfinished, date)) {
        // Dated before the rename, so that the archive doesn't appear under its final name with
        // the time of the download.
        fs::last_write_time(m_unfinished, date, error);
        fs::rename(m_unfinished, m_archive, error);
        return;
    }
    std::fprintf(stderr, "%s could not be unpacked; the save stays as it was.\n", Document);
    fs::remove(m_unfinished, error);
}

bool CloudManager::Write(const fs::path& folder) {
    const std::lock_guard lock(m_mutex);
    // Has to be read before the rename, which brings in an archive with a new date. Upload
    // compares the save with the old one.
    const auto lastDate = ArchiveDate();
    std::error_code error;
    if (ZipFolder(folder, m_unfinished))
        fs::rename(m_unfinished, m_archive, error);
    else
        error = std::make_error_code(std::errc::io_error);
    if (!error)
        return Upload(lastDate);
    std::fprintf(stderr, "%s could not be packed; the cloud keeps its save.\n", folder.c_str());
    fs::remove(m_unfinished, error);
    return false;
}

void CloudManager::WriteZip() {
    const std::lock_guard lock(m_mutex);
    Upload(ArchiveDate());
}

bool CloudManager::Upload(std::optional<CloudDate> lastDate) {
    PLX_Data data;
    std::optional<CloudDate> date;
    if (data.ReadFile(m_archive.c_str(), false) && m_store->Save(Document, data))
        date = m_store->ChangeDate(Document);
    std::error_code error;
    if (!date) {
        std::fprintf(stderr, "%s could not be sent; the cloud keeps its save.\n", Document);
        // The new archive must not be mistaken for the last synchronised document.
        if (lastDate)
            fs::last_write_time(m_archive, *lastDate, error);
        else
            fs::remove(m_archive, error);
        return false;
    }
    // With the same date on both sides, FilesChanged doesn't take this upload for news. If the
    // last synchronisation was at 10:00, a save from 10:00 is replaced below, while one from 10:30
    // stays.
    fs::last_write_time(m_archive, *date, error);
    // The local save is updated too, unless the player has progressed in it. If that fails the archive is
    // removed, so that the next start tries again.
    if (SaveDate() <= lastDate && !Unpack(m_archive, *date))
        fs::remove(m_archive, error);
    return true;
}

// Only the document in the store goes; the local archive and the save stay.
void CloudManager::Delete() {
    const std::lock_guard lock(m_mutex);
    m_store->Delete(Document);
}

// Gives the save the document's date, so that files written later by the game stand out as
// progress.
static void SetDates(const fs::path& folder, CloudDate date) {
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error))
        fs::last_write_time(entry->path(), date, error);
}

// Replaces a folder by a finished one, and restores the old folder when that fails.
static bool ReplaceFolder(const fs::path& finished, const fs::path& target, const fs::path& aside) {
    std::error_code error;
    // A folder left over from an interrupted run would make the rename below fail.
    fs::remove_all(aside, error);
    fs::rename(target, aside, error);
    // This call sets the error anew, so a target that didn't exist before isn't a failure.
    fs::rename(finished, target, error);
    if (error) {
        fs::rename(aside, target, error);
        return false;
    }
    fs::remove_all(aside, error);
    return true;
}

bool CloudManager::Unpack(const fs::path& archive, CloudDate date) const {
    // The game ignores save folders whose names start with a dot.
    const fs::path hidden = m_save.parent_path() / ("." + m_save.filename().string());
    // A save folder saves/game is prepared as saves/.game.new, and the old one is set aside as
    // saves/.game.old. They share a parent folder, so they can simply be renamed.
    const fs::path unpacked = hidden.string() + ".new";
    std::error_code error;
    fs::remove_all(unpacked, error);
    fs::create_directories(unpacked, error);
    // Unless the old save is to be deleted, the archive is unpacked over a copy of it, and files
    // that the archive lacks are kept.
    if (!m_deleteSave && fs::exists(m_save, error))
        fs::copy(m_save, unpacked, fs::copy_options::recursive | fs::copy_options::skip_symlinks, error);
    if (!error && UnzipArchive(archive, unpacked)) {
        SetDates(unpacked, date);
        if (ReplaceFolder(unpacked, m_save, hidden.string() + ".old"))
            return true;
    }
    fs::remove_all(unpacked, error);
    return false;
}

} // namespace PLX
