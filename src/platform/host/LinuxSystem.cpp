#include "platform/host/LinuxSystem.h"

#include "platform/host/Identity.h"
#include "platform/host/XdgFolder.h"
#include "platform/text/Ascii.h"

#include <SDL_cpuinfo.h>
#include <SDL_misc.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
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
    if (const char* named = std::getenv(BundleVariable); named && *named) {
        const fs::path folder = fs::canonical(named, error);
        return error ? named : folder.string();
    }
    return fs::path(ExecutablePath()).parent_path().string();
}

std::string LinuxSystem::DocumentsFolder() {
    const fs::path folder = XdgFolder("XDG_DATA_HOME", ".local/share") / PathSafeName;
    std::error_code error;
    if (fs::create_directories(folder, error))
        fs::permissions(folder, fs::perms::owner_all, error);
    return folder.string();
}

// Each running game holds a lock on its temporary folder. Returns the descriptor that holds it, or -1.
static int LockFolder(const fs::path& folder) {
    const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (descriptor < 0)
        return -1;
    struct stat status {};
    if (flock(descriptor, LOCK_EX | LOCK_NB) == 0 && fstat(descriptor, &status) == 0 &&
        status.st_uid == geteuid() && status.st_nlink > 0)
        return descriptor;
    close(descriptor);
    return -1;
}

// Removes the temporary folders of runs that were killed.
static void RemoveAbandonedFolders(const fs::path& parent, const std::string& prefix) {
    std::error_code error, ignored;
    for (fs::directory_iterator entry(parent, error), end; !error && entry != end; entry.increment(error)) {
        if (!entry->path().filename().string().starts_with(prefix))
            continue;
        if (const int lock = LockFolder(entry->path()); lock >= 0) {
            fs::remove_all(entry->path(), ignored);
            close(lock);
        }
    }
}

std::string LinuxSystem::MakeTemporaryFolder() {
    // A game that starts at the same moment may take a new folder for abandoned before it is locked.
    constexpr int Attempts = 3;
    const std::string prefix = std::string(PathSafeName) + "-run-";
    for (const fs::path& parent :
         {FolderVariable("TMPDIR"), FolderVariable("XDG_RUNTIME_DIR"), fs::path("/tmp")}) {
        if (parent.empty())
            continue;
        RemoveAbandonedFolders(parent, prefix);
        for (int attempt = 0; attempt < Attempts; ++attempt) {
            std::string folder = (parent / prefix).string() + "XXXXXX";
            if (mkdtemp(folder.data()) && LockFolder(folder) >= 0) // The lock lasts as long as the process.
                return folder;
        }
    }
    return {};
}

// The player's locales in the usual order: the list in LANGUAGE, then the locale for messages.
static std::vector<std::string> PreferredLocales() {
    std::vector<std::string> locales;
    const char* list = std::getenv("LANGUAGE");
    std::istringstream names(list ? list : "");
    for (std::string name; std::getline(names, name, ':');)
        if (!name.empty())
            locales.push_back(name);
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        if (const char* name = std::getenv(variable); name && *name) {
            locales.emplace_back(name);
            break;
        }
    }
    return locales;
}

// "zh_CN.UTF-8" gives "zh-Hans_CN": for Chinese the country tells the script.
static std::string LocalizationName(const std::string& locale) {
    std::string name = locale.substr(0, locale.find_first_of(".@"));
    if (name == "zh" || name.starts_with("zh_"))
        name.insert(2, name == "zh_TW" || name == "zh_HK" || name == "zh_MO" ? "-Hant" : "-Hans");
    return name;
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
    const fs::path texts = fs::path(BundleFolder()) / "tovanassets";
    std::vector<std::string> names;
    for (const std::string& locale : PreferredLocales())
        if (auto name = LocalizationName(locale); HasTexts(texts, name))
            names.push_back(std::move(name));
    return names;
}

std::string LinuxSystem::DeviceModel() {
    const Preference model = ReadPreference(PreferenceDeviceModel);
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
