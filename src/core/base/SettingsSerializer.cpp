/*
 * Reads and writes settings by section and key in an ini file whose path is kept in one place, set
 * by Init and used by later reads and writes. Reads go through the ini cache, so Init empties it
 * before switching files. The getters fall back to the caller's default and then hand the result
 * to the writers, which compare before they touch the file. While ShippedSettings::s_inUse is set,
 * reads turn to the game's own folder.
 */
#include "core/base/SettingsSerializer.h"

#include "platform/files/Paths.h"
#include "platform/host/Identity.h"
#include "platform/win32/files/IniFiles.h"
#include "platform/win32/runtime/Runtime.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>

namespace {

constexpr char GameFolder[] = "C:\\Emu\\AppAssets";
constexpr char DebugSection[] = "Debug";

std::string FileIn(const std::string& folder) {
    return folder + "\\" + Host::ProductName + ".ini";
}

// Built on first use with the default folder, so a read before Init has a path too.
std::string& SettingsFile() {
    static std::string file = FileIn(SettingsSerializer::PlayerFolder);
    return file;
}

bool CopySettings(const std::string& from, const std::string& to) {
    PLX::PLX_PathInfo info;
    if (!PLX::PLX_GetPathInfo(from, info) || info.type != PLX::PLX_PATH_FILE)
        return false;
    std::string text(info.size, '\0');
    // A short read fails here, before the target is touched.
    return PLX::PLX_ReadFile(from, text.data(), text.size()) == text.size() &&
           PLX::PLX_ReplaceFile(to, text.data(), text.size());
}

std::optional<std::string> ReadValue(char const* section, char const* key) {
    const std::string file = ShippedSettings::s_inUse ? FileIn(GameFolder) : SettingsFile();
    std::string value;
    if (!GetCacheFile(PLX::PLX_ToNativePath(file)).GetKeyValue(section, key, value))
        return std::nullopt;
    return value;
}

bool IsWrittenBack(char const* section, bool noWriteBack) {
    return !noWriteBack && !ShippedSettings::s_inUse && _stricmp(section, DebugSection) != 0;
}

} // namespace

int SettingsSerializer::Init(char const* folder) {
    // What was read before may be out of date after the copy.
    CloseIniCache();
    SettingsFile() = FileIn(folder);
    // Tested before the copy, which would create the file and hide that this is the first run.
    g_IsFirstRun = PLX::PLX_GetPathType(SettingsFile()) != PLX::PLX_PATH_FILE;
    return !g_IsFirstRun || CopySettings(FileIn(GameFolder), SettingsFile());
}

int SettingsSerializer::GetSetting(char const* section, char const* key, int fallback, bool,
                                   bool noWriteBack) {
    const std::string text = ReadValue(section, key).value_or("");
    char* end = nullptr;
    const long number = std::strtol(text.c_str(), &end, 10);
    // Text after the digits is dropped: "12abc" gives 12, while "abc" or a missing key gives the
    // fallback.
    const int value =
        end == text.c_str() ? fallback : static_cast<int>(std::clamp<long>(number, INT_MIN, INT_MAX));
    if (IsWrittenBack(section, noWriteBack))
        WriteSetting(section, key, value);
    return value;
}

std::string SettingsSerializer::GetSettingText(char const* section, char const* key, char const* fallback,
                                               bool noWriteBack) {
    // Only a missing key takes the fallback; an empty value stays empty.
    const std::string value = ReadValue(section, key).value_or(fallback);
    if (IsWrittenBack(section, noWriteBack))
        WriteSettingText(section, key, value.c_str());
    return value;
}

void SettingsSerializer::WriteSetting(char const* section, char const* key, int value, bool) {
    WriteSettingText(section, key, std::to_string(value).c_str());
}

void SettingsSerializer::WriteSettingText(char const* section, char const* key, char const* value) {
    // A missing key yields no value, which differs from any text, so even "" is written for a new
    // key.
    if (ReadValue(section, key) != value)
        WritePrivateProfileStringA(section, key, value, SettingsFile().c_str());
}
