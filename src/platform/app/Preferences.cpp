#include "platform/app/Preferences.h"

#include "platform/host/System.h"

namespace PLX {

bool PLX_GetPrefBool(const char* key, bool defaultValue) {
    const auto value = Host::CurrentSystem().ReadPreference(key);
    if (const auto* flag = std::get_if<bool>(&value))
        return *flag;
    if (const auto* number = std::get_if<int64_t>(&value))
        return *number != 0;
    if (const auto* number = std::get_if<double>(&value))
        return *number != 0;
    return defaultValue;
}

long long PLX_GetPrefInt(const char* key, long long defaultValue) {
    const auto value = Host::CurrentSystem().ReadPreference(key);
    if (const auto* number = std::get_if<int64_t>(&value))
        return *number;
    // Beyond these bounds the conversion has no result.
    if (const auto* number = std::get_if<double>(&value); number && *number > -0x1p63 && *number < 0x1p63)
        return static_cast<long long>(*number);
    return defaultValue;
}

std::string PLX_GetPrefString(const char* key, const char* defaultValue) {
    const auto value = Host::CurrentSystem().ReadPreference(key);
    const auto* text = std::get_if<std::string>(&value);
    return text ? *text : defaultValue;
}

} // namespace PLX
