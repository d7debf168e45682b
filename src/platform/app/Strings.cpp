/*
 * Answers look-ups of localized texts from a map in memory. FindAssets lists the files for a
 * relative path in order of preference, Load reads them in that order and keeps the first text of
 * each key, and ExpandReferences then puts in the texts named in braces. The first look-up fills
 * the map, and so does the next one after a reload request, so a change of languages shows only
 * after such a request. One mutex guards the map; the request just sets an atomic flag.
 */
#include "platform/app/Strings.h"

#include "platform/app/Application.h"
#include "platform/app/Folders.h"
#include "platform/files/Paths.h"
#include "platform/text/Encodings.h"

#include <json/json.h>

#include <atomic>
#include <cstdio>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>

namespace PLX {

namespace {
// Texts that refer to each other in a circle would grow without end.
constexpr size_t LongestText = 64 * 1024;
// Needed besides the length limit: a text A that reads "{A}" is replaced by itself and doesn't
// grow, so only this count ends the loop.
constexpr int MostReferences = 1000;
constexpr int PathIsFile = 1;
constexpr int PathIsFolder = 2;

// For a language with a script code, the folder from PLX_LanguageFolder comes before the one named
// by the plain code. Until the application object exists, English stands in for the player's
// languages.
std::vector<std::string> FindAssets(const std::string& relativePath, size_t maximum) {
    const std::vector<PLX_Language> onlyEnglish{PLX_LANGUAGE_ENGLISH};
    const auto& languages = PLX_AppBase::smCreated ? Tovan::Tovan_AppIOS::Inst().Languages() : onlyEnglish;
    std::vector<std::string> folders;
    for (const PLX_Language language : languages) {
        if (*PLX_LanguageToScriptCode(language))
            folders.push_back(Internal::PLX_LanguageFolder(language));
        folders.push_back(PLX_LanguageToCode(language));
    }
    folders.push_back("global");

    std::vector<std::string> found;
    for (const auto& folder : folders) {
        if (found.size() == maximum)
            break;
        auto path = PLX_GetTovanAssetsPath() + "/" + folder + "/" + relativePath;
        if (PLX_GetPathType(path.c_str()) == PathIsFile)
            found.push_back(std::move(path));
    }
    return found;
}

std::string ReadText(const std::string& path) {
    std::string text;
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "rb"),
                                                     [](FILE* f) { return fclose(f); });
    char block[4096];
    for (size_t count; file && (count = std::fread(block, 1, sizeof block, file.get())) > 0;)
        text.append(block, count);
    return text;
}

class StringData {
public:
    static StringData& Inst() {
        static StringData data;
        return data;
    }

    void Reload() { m_reload = true; }

    std::string Get(const std::string& key, const char* defaultText) {
        const std::lock_guard lock(m_mutex);
        // The flag is cleared before the load, so a request that arrives during it stays set and
        // makes the next look-up load again.
        if (m_reload.exchange(false))
            Load();
        const auto found = m_texts.find(key);
        if (found != m_texts.end())
            return found->second;
        return defaultText ? defaultText : "";
    }

private:
    void Load() {
        m_texts.clear();
        // The files of App all come before those of PLX, so a key in both has App's text, even one
        // from "global". The maximum of -1 becomes the largest size_t, which means no limit.
        for (const char* table : {"App", "PLX"})
            for (const auto& path :
                 FindAssets(PLX_NormalizePath((std::string("String/") + table + ".json").c_str()), -1))
                AddFile(path);
        for (auto& [key, text] : m_texts)
            ExpandReferences(text);
    }

    // The first file that defines a key wins.
    void AddFile(const std::string& path) {
        const std::string text = ReadText(path);
        const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
        Json::Value root;
        // After a syntax error, the members parsed before it are still used.
        try {
            reader->parse(text.data(), text.data() + text.size(), &root, nullptr);
        } catch (const Json::Exception&) {
            // Nested too deeply.
        }
        if (!root.isObject())
            return;
        for (const auto& key : root.getMemberNames()) {
            const auto& value = root[key];
            // Numbers and booleans are taken as text, while asString would throw for arrays and
            // objects. An empty text is left out, so that a later file or the caller's default can
            // supply the key.
            if (value.isConvertibleTo(Json::stringValue) && !value.asString().empty())
                m_texts.emplace(key, value.asString());
        }
    }

    // With "Bo" for Name, "Hi {Name}!" has open 3 and close 8; these 6 characters become "Bo" and
    // the search goes on at 3, so references inside the inserted text are expanded too. An unknown
    // name keeps its braces, and the search goes on behind it.
    void ExpandReferences(std::string& text) const {
        size_t position = 0;
        for (int references = 0; references < MostReferences && text.size() < LongestText;) {
            const size_t open = text.find('{', position);
            const size_t close = text.find('}', open);
            if (open == std::string::npos || close == std::string::npos)
                return;
            position = close;
            const auto found = m_texts.find(text.substr(open + 1, close - open - 1));
            if (found == m_texts.end())
                continue;
            // A copy, since a text may refer to itself.
            text.replace(open, close - open + 1, std::string(found->second));
            position = open;
            ++references;
        }
    }

    std::mutex m_mutex;
    std::atomic<bool> m_reload = true;
    std::map<std::string, std::string> m_texts;
};
} // namespace

std::string PLX_FindAsset(const char* relativePath) {
    const auto found = FindAssets(relativePath, 1);
    return found.empty() ? std::string() : found.front();
}

std::vector<PLX_Language> Internal::PLX_GetAssetsLanguages() {
    std::vector<PLX_Language> languages;
    for (int language = 0; language < PLX_LANGUAGE_COUNT; ++language) {
        const auto folder = PLX_GetTovanAssetsPath() + "/" + PLX_LanguageFolder(PLX_Language(language));
        if (PLX_GetPathType(folder.c_str()) == PathIsFolder)
            languages.push_back(PLX_Language(language));
    }
    return languages;
}

std::string PLX_GetAssetStr(const char* key, const char* defaultText) {
    return StringData::Inst().Get(key, defaultText);
}

char* PLX_GetAssetStr(char* buffer, size_t size, const char* key, const char* defaultText) {
    StrCopy(buffer, size, PLX_GetAssetStr(key, defaultText));
    return buffer;
}

void PLX_ReloadStrAssets() {
    StringData::Inst().Reload();
}

void PLX_DebugInit() {}

void PLX_LogInit() {}

} // namespace PLX
