/*
 * Reads a text file into lines on construction and gives them out by index, moved on to the block
 * of the player's language.
 */
#include "core/formats/TovanLocalizedStrings.h"

#include "core/base/Hooks.h"
#include "platform/files/Data.h"

#include <algorithm>
#include <string_view>

TovanLocalizedStrings::TovanLocalizedStrings(char const* path, bool) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    PLX::PLX_Data file;
    if (!file.ReadFile(path, false))
        return;
    file.ConvertNewlines();
    std::string_view rest(file.Data(), file.Size());
    if (rest.starts_with(byteOrderMark))
        rest.remove_prefix(byteOrderMark.size());
    while (!rest.empty()) {
        // Each line keeps its line break. When none is left, size - 1 plus 1 takes the whole rest,
        // so an unfinished last line counts too.
        const auto line = rest.substr(0, std::min(rest.find('\n'), rest.size() - 1) + 1);
        m_lines.emplace_back(line.data(), static_cast<int>(line.size()));
        rest.remove_prefix(line.size());
    }
}

// French, Italian, German and Spanish follow English.
static int GetLanguageNumber() {
    const std::string_view folder = g_coreHooks.localizationFolderName();
    int number = 0;
    // The first letters are left out, so that "German" and "german" both match.
    for (const auto part : {"rench", "talian", "erman", "panish"}) {
        ++number;
        if (folder.find(part) != folder.npos)
            return number;
    }
    return 0;
}

CExoString TovanLocalizedStrings::GetString(int index, int stride) const {
    const int line = index + stride * GetLanguageNumber();
    return line >= 0 && line < GetCount() ? m_lines[line] : CExoString();
}
