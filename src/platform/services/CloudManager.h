#pragma once

// Keeps one folder of saves in step with the document "cloud.zip" of a cloud store.
//
// Every date compared is the cloud's own: the local archive and the files unpacked from it carry the date of
// the document that they came from or went to. Whatever is later than that date is progress of the player.

#include "platform/services/CloudStore.h"

#include <memory>
#include <mutex>

namespace PLX {

class CloudManager {
public:
    // The local archive is a file, the save a folder.
    CloudManager(std::unique_ptr<CloudStore> store, std::filesystem::path archive, std::filesystem::path save,
                 bool deleteSave);

    // Takes over a document that is newer than what stands here.
    void FilesChanged();

    // Packs the folder and sends it. After a failure the cloud keeps the document that it had.
    void Write(const std::filesystem::path& folder);
    void WriteZip();
    void Delete();

private:
    std::optional<CloudDate> LocalDate() const;
    void Download(CloudDate date);
    void Upload();
    bool Unpack(const std::filesystem::path& archive, CloudDate date) const;

    std::mutex m_mutex;
    std::unique_ptr<CloudStore> m_store;
    std::filesystem::path m_archive;
    std::filesystem::path m_save;
    bool m_deleteSave;
};

} // namespace PLX
