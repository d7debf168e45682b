#pragma once

#include <memory>
#include <string>

namespace PLX {

// The services that analytics reports to.
class AnalyticsClients {
public:
    virtual ~AnalyticsClients() = default;

    virtual void SendScreen(const std::string& trackingIdentifier, const std::string& screen) = 0;
    virtual void SendActivation(const std::string& socialToken) = 0;
    virtual void StartSecondClient(const std::string& key) = 0;
};

// Puts others in the place of the log file analytics.log in the documents folder.
void ReplaceAnalyticsClients(std::unique_ptr<AnalyticsClients> clients);

} // namespace PLX
