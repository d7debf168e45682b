/*
 * Answers preference lookups from one JSON object in the user's configuration folder. The first
 * lookup reads and converts the whole file into a map that stays for the rest of the process, and
 * later ones only search it. A missing or unreadable file counts as an empty one, so callers see
 * absent preferences, not errors.
 */
#include "platform/host/Identity.h"
#include "platform/host/LinuxSystem.h"
#include "platform/host/XdgFolder.h"

#include <json/json.h>

#include <cstdio>
#include <fstream>

namespace Host {

static Preference FromJson(const Json::Value& value) {
    switch (value.type()) {
    case Json::booleanValue:
        return value.asBool();
    case Json::intValue:
        return int64_t{value.asInt64()};
    case Json::uintValue:
        return static_cast<int64_t>(value.asUInt64());
    case Json::realValue:
        return value.asDouble();
    case Json::stringValue:
        return value.asString();
    default:
        return {};
    }
}

static bool Parse(std::istream& file, Json::Value& root, std::string& errors) {
    // The parser throws, instead of returning false, when the nesting exceeds its limit. Both
    // failures end up in errors here.
    try {
        return Json::parseFromStream(Json::CharReaderBuilder(), file, &root, &errors);
    } catch (const Json::Exception& tooDeep) {
        errors = tooDeep.what();
        return false;
    }
}

static std::map<std::string, Preference> ReadPreferences() {
    const auto path = XdgFolder("XDG_CONFIG_HOME", ".config") / PathSafeName / "preferences.json";
    std::ifstream file(path);
    if (!file)
        return {};
    Json::Value root;
    std::string errors;
    if (!Parse(file, root, errors) || !root.isObject()) {
        std::fprintf(stderr, "%s holds no preferences: %s\n", path.c_str(), errors.c_str());
        return {};
    }
    std::map<std::string, Preference> preferences;
    for (const auto& key : root.getMemberNames()) {
        // A list or object is stored as an empty Preference, which callers of ReadPreference can't
        // tell from an absent key.
        preferences[key] = FromJson(root[key]);
        if (root[key].isArray() || root[key].isObject())
            std::fprintf(stderr, "The preference %s is no single value, and is ignored.\n", key.c_str());
    }
    return preferences;
}

Preference LinuxSystem::ReadPreference(const std::string& key) {
    static const auto preferences = ReadPreferences();
    const auto found = preferences.find(key);
    return found == preferences.end() ? Preference() : found->second;
}

} // namespace Host
