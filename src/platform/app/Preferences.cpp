/*
 * Reads a preference through the host system and hands it out as the type asked for. Each getter
 * tries the kinds of value it accepts and otherwise returns its default, after WarnUnlessAbsent
 * has reported a value of the wrong kind.
 */
#include "platform/app/Preferences.h"

#include "platform/host/System.h"

#include <cstdio>
#include <mutex>
#include <set>

namespace PLX {

// Tells the player once of a preference that is set, but to the wrong kind of value.
static void WarnUnlessAbsent(const char* key, const Host::Preference& value, const char* wanted) {
    static std::mutex mutex;
    static std::set<std::string> warned;
    // The lock covers the shared set and the printing. An absent key isn't entered in the set; a
    // key once warned of stays silent, whichever getter asks next.
    const std::lock_guard lock(mutex);
    if (!std::holds_alternative<std::monostate>(value) && warned.insert(key).second)
        std::fprintf(stderr, "The preference %s must be %s, and is ignored.\n", key, wanted);
}

bool PLX_GetPrefBool(const char* key, bool defaultValue) {
    const auto value = Host::CurrentSystem().ReadPreference(key);
    if (const auto* flag = std::get_if<bool>(&value))
        return *flag;
    if (const auto* number = std::get_if<int64_t>(&value))
        return *number != 0;
    // 0.5 counts as true, since nothing is rounded first.
    if (const auto* number = std::get_if<double>(&value))
        return *number != 0;
    WarnUnlessAbsent(key, value, "true or false");
    return defaultValue;
}

long long PLX_GetPrefInt(const char* key, long long defaultValue) {
    const auto value = Host::CurrentSystem().ReadPreference(key);
    if (const auto* number = std::get_if<int64_t>(&value))
        return *number;
    // A double beyond these bounds can't be converted.
    if (const auto* number = std::get_if<double>(&value); number && *number > -0x1p63 && *number < 0x1p63)
        return static_cast<long long>(*number);
    // NaN fails both comparisons above and ends here, as does 1e300. A double within the bounds
    // loses its fraction, so -2.9 gives -2.
    WarnUnlessAbsent(key, value, "a whole number");
    return defaultValue;
}

std::string PLX_GetPrefString(const char* key, const char* defaultValue) {
    const auto value = Host::CurrentSystem().ReadPreference(key);
    if (const auto* text = std::get_if<std::string>(&value))
        return *text;
    WarnUnlessAbsent(key, value, "a text");
    return defaultValue;
}

} // namespace PLX
