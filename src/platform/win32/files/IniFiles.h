#pragma once

// Settings in INI files, through the Windows profile functions.
//
// A file is read once, served from memory and written back whole after every change. Up to 16 files are
// cached, and outside changes to a cached file go unnoticed. Main thread only.

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/win32/WindowsTypes.h"

// Returns the length of the text in the buffer, which is cut to fit. Section and key names ignore case.
DWORD GetPrivateProfileStringA(const char* section, const char* key, const char* defaultText, char* buffer,
                               DWORD size, const char* file);
UINT GetPrivateProfileIntA(const char* section, const char* key, INT defaultValue, const char* file);

// 1 when the value is in the file on the disk. A null value deletes the key and returns 0.
BOOL WritePrivateProfileStringA(const char* section, const char* key, const char* value, const char* file);

// A line of a section: a key with its value, or a blank line, a comment or anything else, kept as it is.
struct IniFileKey {
    std::string text;
    std::optional<std::string> value;
};

struct IniFileSection {
    std::string name;   // with its brackets; empty for the lines before the first section
    std::string suffix; // what follows the name on its line
    std::vector<IniFileKey> keys;
};

class CachedIniFile {
public:
    explicit CachedIniFile(std::string path);
    ~CachedIniFile(); // writes back what wasn't written yet
    CachedIniFile(const CachedIniFile&) = delete;
    CachedIniFile& operator=(const CachedIniFile&) = delete;

    const std::string& Path() const { return m_path; }

    bool GetKeyValue(std::string_view section, std::string_view key, std::string& value) const;
    void SetKeyValue(std::string_view section, std::string_view key, std::string_view value);
    void DeleteKey(std::string_view section, std::string_view key);

    // False when a change couldn't be written. It is then tried again by the next call.
    bool Flush();

    DWORD lastUse = 0;

private:
    void Parse(std::string_view text);
    IniFileSection* FindSection(std::string_view name);

    std::string m_path;
    bool m_dirty = false;
    std::string m_lineBreak = "\r\n";
    std::vector<IniFileSection> m_sections;
};

// The cached file of a native path, which is read on first use.
CachedIniFile& GetCacheFile(const std::string& path);
void CloseIniCache();
