#pragma once

#include "platform/services/CloudStore.h"

namespace PLX {

// A plain folder as the store, which any file-sync program can carry.
class CloudFolder : public CloudStore {
public:
    explicit CloudFolder(std::filesystem::path folder);

    // Makes the folder in an existing one. False when it can't be used.
    bool Open() const;

    std::optional<CloudDate> ChangeDate(const std::string& name) override;
    bool Retrieve(const std::string& name, PLX_Data& data) override;
    bool Save(const std::string& name, const PLX_Data& data) override;
    void Delete(const std::string& name) override;
    void Observe(const std::string& name, std::function<void()> changed) override;

private:
    std::filesystem::path m_folder;
};

} // namespace PLX
