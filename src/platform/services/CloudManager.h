#pragma once

// Keeps one save folder in step with the document "cloud.zip" of a cloud store.
//
// All dates come from the cloud document: the local archive and the files unpacked from it carry the date of
// the document that they came from or went to. A later date in the save folder means that the player has
// progressed there since.

#include "platform/services/CloudStore.h"

#include <memory>
#include <mutex>

namespace PLX {

class CloudManager {
public:
    // Downloads a document that is newer than the local one, now and whenever one arrives, so the object must
    // live as long as its store calls back. With `deleteSave` an unpacked document replaces the save folder
    // as a whole, otherwise only the files that it holds.
    CloudManager(std::unique_ptr<CloudStore> store, std::filesystem::path archive, std::filesystem::path save,
                 bool deleteSave);

    // Packs the folder and sends it. After a failure the cloud keeps the document that it had.
    bool Write(const std::filesystem::path& folder);
    // Sends the archive as it is.
    void WriteZip();
    void Delete();

private:
    void FilesChanged();
    void Download(CloudDate date);
    // Uploads the archive. `lastDate` is the date of the last synchronised document.
    bool Upload(std::optional<CloudDate> lastDate);
    bool Unpack(const std::filesystem::path& archive, CloudDate date) const;

    std::optional<CloudDate> ArchiveDate() const;
    std::optional<CloudDate> SaveDate() const;

    std::mutex m_mutex;
    std::unique_ptr<CloudStore> m_store;
    std::filesystem::path m_archive;
    std::filesystem::path m_unfinished;
    std::filesystem::path m_save;
    bool m_deleteSave;
};

} // namespace PLX
