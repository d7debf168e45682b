#pragma once

// Texts of [section] and key=value lines.

#include "kit/Bytes.h"

namespace kit {

struct IniSection {
    std::string name;
    std::vector<std::pair<std::string, std::string>> entries;
};

Bytes WriteIni(const std::vector<IniSection>& sections, std::string_view lineEnd = "\r\n");

} // namespace kit
