/*
 * Writes sections and their entries in the given order; nothing is escaped, so a line end in a
 * value would start a new line.
 */
#include "kit/formats/Ini.h"

namespace kit {

Bytes WriteIni(const std::vector<IniSection>& sections, std::string_view lineEnd) {
    ByteWriter out;
    for (const auto& section : sections) {
        out.Text("[").Text(section.name).Text("]").Text(lineEnd);
        for (const auto& [key, value] : section.entries)
            out.Text(key).Text("=").Text(value).Text(lineEnd);
    }
    return out.Take();
}

} // namespace kit
