/*
 * Hands screen names and activations to a replaceable client, which by default appends them to a
 * log. The tracking identifier from PLX_AnalyticsInit is kept for later screens, and until there
 * is one they are dropped.
 */
#include "platform/services/Analytics.h"

#include "platform/app/Application.h"
#include "platform/app/Folders.h"
#include "platform/services/AnalyticsClients.h"

#include <cstdio>
#include <ctime>

using namespace PLX;

namespace {

// The default client only writes a local log: nothing leaves this computer. The log is plain text, so the social
// token and the second client's key stay out of it.
class AnalyticsLog : public AnalyticsClients {
public:
    void SendScreen(const std::string& trackingIdentifier, const std::string& screen) override {
        Write("screen", trackingIdentifier, screen);
    }
    void SendActivation(const std::string&) override { Write("activation"); }
    void StartSecondClient(const std::string&) override { Write("start"); }

private:
    // The log is opened and closed for each event, so no line waits in a buffer. Fields without a
    // value stay empty between their tabs: an activation has only the time and the event. If the
    // log can't be opened the event is lost.
    static void Write(const char* event, const std::string& identifier = "", const std::string& detail = "") {
        const std::string path = PLX_GetAppDataParentPath() + "/analytics.log";
        FILE* file = std::fopen(path.c_str(), "a");
        if (!file)
            return;
        std::fprintf(file, "%lld\t%s\t%s\t%s\n", static_cast<long long>(time(nullptr)), identifier.c_str(),
                     event, detail.c_str());
        std::fclose(file);
    }
};

std::unique_ptr<AnalyticsClients>& Clients() {
    static std::unique_ptr<AnalyticsClients> clients = std::make_unique<AnalyticsLog>();
    return clients;
}

std::string sTrackingIdentifier;

} // namespace

void PLX::ReplaceAnalyticsClients(std::unique_ptr<AnalyticsClients> clients) {
    Clients() = std::move(clients);
}

void PLX_AnalyticsInit(const char* trackingIdentifier, const char* socialToken, const char* secondKey) {
    // Has to be stored before the first screen is reported, which reads it. Null keeps an earlier
    // identifier.
    if (trackingIdentifier)
        sTrackingIdentifier = trackingIdentifier;
    PLX_AnalyticsTrackScreen("Main Menu");
    // The callback owns a copy of the token, as the caller's string may be gone when it runs. It
    // asks for the client only then, so a replacement made in between gets the activation.
    if (socialToken)
        PLX_ObserveActivation([token = std::string(socialToken)] { Clients()->SendActivation(token); });
    if (secondKey)
        Clients()->StartSecondClient(secondKey);
}

void PLX_AnalyticsTrackScreen(const char* name) {
    if (!sTrackingIdentifier.empty())
        Clients()->SendScreen(sTrackingIdentifier, name);
}
