#pragma once

// What the platform layer needs from the desktop, behind one interface. Tests replace the object before its
// first use.

#include <cstdint>
#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace Host {

// Nothing, where a preference is absent or holds a list or an object.
using Preference = std::variant<std::monostate, bool, int64_t, double, std::string>;

class System {
public:
    virtual ~System() = default;

    // The running program's real path.
    virtual std::string ExecutablePath() = 0;
    // The real path of the folder with the game's data.
    virtual std::string BundleFolder() = 0;
    // An existing folder that belongs to this program; what the player keeps lies below it.
    virtual std::string DocumentsFolder() = 0;
    // A new empty folder on each call, which only this user can enter. It is for the caller to remove;
    // one that a killed process has left behind is removed by the next call.
    virtual std::string MakeTemporaryFolder() = 0;

    // The player's languages that the game data has texts for, most preferred first: "de_AT", "zh-Hans_CN".
    virtual std::vector<std::string> PreferredLocalizations() = 0;
    virtual Preference ReadPreference(const std::string& key) = 0;

    // Hardware names such as "iPad4,4" make the interface small or medium; others don't.
    virtual std::string DeviceModel() = 0;
    virtual int LogicalProcessors() = 0;
    // In bytes; 0 when unknown.
    virtual uint64_t FreeMemory() = 0;
    virtual std::string SystemVersion() = 0;

    virtual bool OpenUrl(const std::string& url) = 0;
};

System& CurrentSystem();
void ReplaceSystem(std::unique_ptr<System> system);

} // namespace Host
