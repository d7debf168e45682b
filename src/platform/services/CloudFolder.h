#pragma once

#include "platform/services/CloudStore.h"

namespace PLX {

// A plain folder as the store, which any file-sync program can carry. Its last part is made when it's
// missing.
class CloudFolder : public CloudStore {
public:
    explicit CloudFolder(std::filesystem::path folder);

    bool IsUsable() const;

    std::vector<CloudDocument> List() override;
    bool Retrieve(const std::string& name, PLX_Data& data) override;
    std::optional<CloudDate> Save(const std::string& name, const PLX_Data& data) override;
    void Delete(const std::string& name) override;
    void Observe(std::function<void()> changed) override;

private:
    std::filesystem::path m_folder;
};

} // namespace PLX
