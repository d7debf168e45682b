#pragma once

#include <string_view>

#include <json/value.h>

namespace PLX {

// Null for a text that isn't JSON.
Json::Value ParseJson(std::string_view text);

} // namespace PLX
