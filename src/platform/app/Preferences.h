#pragma once

// The player's preferences: preferences.json in the configuration folder, one JSON object. The program only
// reads them, once. Any thread may ask.

#include <string>

namespace PLX {

// Returns the default when the key is absent or holds neither a boolean nor a number.
bool PLX_GetPrefBool(const char* key, bool defaultValue);
// Returns the default when the key is absent or holds no number. A string of digits isn't a number.
long long PLX_GetPrefInt(const char* key, long long defaultValue);
std::string PLX_GetPrefString(const char* key, const char* defaultValue);

} // namespace PLX
