/*
 * Serves the profile functions from a table of parsed files. A call with complete arguments
 * converts the path, gets the file's object from GetCacheFile and works on it in memory; reading a
 * number goes through reading a string. A reference from GetCacheFile lasts only until a later
 * call evicts that file, so it is used at once and not kept.
 */
#include "platform/win32/files/IniFiles.h"

#include <array>
#include <cstdlib>
#include <cstring>

#include "platform/files/Paths.h"
#include "platform/text/Encodings.h"
#include "platform/win32/runtime/Runtime.h"

static std::array<std::unique_ptr<CachedIniFile>, 16> gCachedFiles;

CachedIniFile& GetCacheFile(const std::string& path) {
    [[maybe_unused]] static const int registered = atexit(CloseIniCache);
    // Takes the first free slot of the cache, or else the least recently used one.
    auto* place = &gCachedFiles.front();
    for (auto& file : gCachedFiles) {
        if (file && _stricmp(file->Path().c_str(), path.c_str()) == 0) {
            file->lastUse = GetTickCount();
            return *file;
        }
        // Once place points at an empty slot this stays false, so the first empty slot wins. With
        // last uses 50 and 20 and then an empty slot, place moves from the first to the second to
        // the third.
        if (*place && (!file || file->lastUse < (*place)->lastUse))
            place = &file;
    }
    place->reset(); // writes itself back before another file is read
    *place = std::make_unique<CachedIniFile>(path);
    (*place)->lastUse = GetTickCount();
    return **place;
}

void CloseIniCache() {
    for (auto& file : gCachedFiles)
        file.reset();
}

DWORD GetPrivateProfileStringA(const char* section, const char* key, const char* defaultText, char* buffer,
                               DWORD size, const char* file) {
    std::string value;
    // A null argument counts as not found, and no file is loaded for it.
    const bool found =
        section && key && file && GetCacheFile(PLX::PLX_ToNativePath(file)).GetKeyValue(section, key, value);
    if (!found && defaultText)
        value = defaultText;
    PLX::StrCopy(buffer, size, value);
    return size ? static_cast<DWORD>(strlen(buffer)) : 0;
}

UINT GetPrivateProfileIntA(const char* section, const char* key, INT defaultValue, const char* file) {
    char text[256];
    // An empty value gives the default just as a missing key does, but text without a leading
    // number, such as "abc", gives 0.
    if (GetPrivateProfileStringA(section, key, "", text, sizeof text, file) == 0)
        return static_cast<UINT>(defaultValue);
    return static_cast<UINT>(strtol(text, nullptr, 10));
}

BOOL WritePrivateProfileStringA(const char* section, const char* key, const char* value, const char* file) {
    if (!section || !key || !file)
        return FALSE;
    CachedIniFile& ini = GetCacheFile(PLX::PLX_ToNativePath(file));
    if (!value) {
        ini.DeleteKey(section, key);
        ini.Flush();
        return FALSE;
    }
    ini.SetKeyValue(section, key, value);
    return ini.Flush();
}
