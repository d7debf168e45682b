#include "platform/host/LinuxSystem.h"

#include "platform/host/Identity.h"
#include "platform/host/XdgFolder.h"
#include "platform/text/Ascii.h"

#include <SDL_cpuinfo.h>
#include <SDL_locale.h>
#include <SDL_misc.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>

#include <pwd.h>
#include <sys/utsname.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Host {

// The value of an environment variable that names a folder by its full path, else nothing.
static fs::path FolderVariable(const char* name) {
    const char* value = std::getenv(name);
    return value && value[0] == '/' ? fs::path(value) : fs::path();
}

fs::path XdgFolder(const char* variable, const char* belowHome) {
    if (auto folder = FolderVariable(variable); !folder.empty())
        return folder;
    auto home = FolderVariable("HOME");
    if (const passwd* user = home.empty() ? getpwuid(getuid()) : nullptr)
        home = user->pw_dir;
    return home / belowHome;
}

std::string LinuxSystem::ExecutablePath() {
    std::error_code error;
    return fs::read_symlink("/proc/self/exe", error).string();
}

std::string LinuxSystem::BundleFolder() {
    std::error_code error;
    if (const char* named = std::getenv(kBundleVariable); named && *named) {
        const fs::path folder = fs::canonical(named, error);
        return error ? named : folder.string();
    }
    return fs::path(ExecutablePath()).parent_path().string();
}

std::string LinuxSystem::DocumentsFolder() {
    const fs::path folder = XdgFolder("XDG_DATA_HOME", ".local/share") / kPathSafeName;
    std::error_code error;
    if (fs::create_directories(folder, error))
        fs::permissions(folder, fs::perms::owner_all, error);
    return folder.string();
}

std::string LinuxSystem::MakeTemporaryFolder() {
    for (const fs::path& parent :
         {FolderVariable("TMPDIR"), FolderVariable("XDG_RUNTIME_DIR"), fs::path("/tmp")}) {
        std::string folder = (parent / kPathSafeName).string() + "-XXXXXX";
        if (!parent.empty() && mkdtemp(folder.data()))
            return folder;
    }
    return {};
}

// "zh" and "CN" give "zh-Hans_CN": for Chinese the country tells the script.
static std::string LocalizationName(const SDL_Locale& locale) {
    const std::string country = locale.country ? locale.country : "";
    std::string name = locale.language;
    if (name == "zh")
        name += country == "TW" || country == "HK" || country == "MO" ? "-Hant" : "-Hans";
    return country.empty() ? name : name + "_" + country;
}

// Whether the game data has texts in the language, with its script ("zh-hans") or without. English needs no
// folder.
static bool HasTexts(const fs::path& texts, std::string name) {
    name.erase(std::min(name.find('_'), name.size()));
    name = AsciiLowerCase(name);
    std::error_code error;
    return name == "en" || fs::is_directory(texts / name, error) ||
           fs::is_directory(texts / name.substr(0, name.find('-')), error);
}

std::vector<std::string> LinuxSystem::PreferredLocalizations() {
    const std::unique_ptr<SDL_Locale, void (*)(void*)> locales(SDL_GetPreferredLocales(), SDL_free);
    const fs::path texts = fs::path(BundleFolder()) / "tovanassets";
    std::vector<std::string> names;
    for (const SDL_Locale* locale = locales.get(); locale && locale->language; ++locale)
        if (auto name = LocalizationName(*locale); HasTexts(texts, name))
            names.push_back(std::move(name));
    return names;
}

std::string LinuxSystem::DeviceModel() {
    const Preference model = ReadPreference(kPreferenceDeviceModel);
    const auto* text = std::get_if<std::string>(&model);
    return text ? *text : std::string();
}

int LinuxSystem::LogicalProcessors() {
    return SDL_GetCPUCount();
}

uint64_t LinuxSystem::FreeMemory() {
    std::ifstream file("/proc/meminfo");
    for (std::string key; file >> key; file.ignore(256, '\n'))
        if (uint64_t kilobytes = 0; key == "MemAvailable:" && file >> kilobytes)
            return kilobytes * 1024;
    return 0;
}

std::string LinuxSystem::SystemVersion() {
    utsname system{};
    return uname(&system) == 0 ? std::string(system.sysname) + " " + system.release : std::string();
}

bool LinuxSystem::OpenUrl(const std::string& url) {
    return SDL_OpenURL(url.c_str()) == 0;
}

} // namespace Host
