#pragma once

#include "platform/host/System.h"

namespace Host {

// A Linux desktop, with files where the XDG base directories say.
class LinuxSystem : public System {
public:
    std::string ExecutablePath() override;
    // The executable's folder, unless the environment names another.
    std::string BundleFolder() override;
    std::string DocumentsFolder() override;
    std::string MakeTemporaryFolder() override;
    std::vector<std::string> PreferredLocalizations() override;
    Preference ReadPreference(const std::string& key) override;
    std::string DeviceModel() override;
    int LogicalProcessors() override;
    uint64_t FreeMemory() override;
    std::string SystemVersion() override;
    bool OpenUrl(const std::string& url) override;
};

} // namespace Host
