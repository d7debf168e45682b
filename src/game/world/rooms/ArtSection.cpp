/*
 * Looks up entries by walking the lines of a loaded text, from the section's first line to the
 * next line that opens with "[" or to the end of the text. FindValue does the walking, and Word
 * and the Read overloads turn what it finds into words, numbers and names. Nothing is cached, so
 * each look-up starts again at the first line, and of two entries with the same key the first
 * wins.
 */
#include "game/world/rooms/ArtSection.h"

#include "core/base/CIniParser.h"
#include "platform/text/Ascii.h"

#include <cstdlib>
#include <cstring>
#include <string>

namespace {

constexpr const char* Blanks = " \t";

} // namespace

ArtSection::ArtSection(const CIniParser& parser, std::string_view name)
    : m_parser(parser)
    , m_firstLine(parser.FindSection(('[' + std::string(name) + ']').c_str())) {}

ArtSection ArtSection::WholeText(const CIniParser& parser, const char* text) {
    ArtSection all(parser);
    all.m_firstLine = parser.GetLine(text);
    all.m_wholeText = true;
    return all;
}

const char* ArtSection::FindValue(std::string_view key) const {
    for (const char* line = m_firstLine; line && (m_wholeText || *line != '[');
         line = m_parser.GetNextLine(line)) {
        if (!StartsWithIgnoringCase(line, key))
            continue;
        // A key that is only the start of a longer one fails below: for "camheight", the line
        // "camheightmax=5" leaves "max=5", which doesn't begin with "=".
        const char* rest = line + key.size();
        rest += std::strspn(rest, Blanks);
        if (*rest == '=')
            return rest + 1 + std::strspn(rest + 1, Blanks);
    }
    return nullptr;
}

std::string_view ArtSection::Word(std::string_view key) const {
    const char* value = FindValue(key);
    return value ? std::string_view(value, std::strcspn(value, Blanks)) : std::string_view();
}

size_t ArtSection::Read(std::string_view key, std::initializer_list<float*> numbers) const {
    const char* text = FindValue(key);
    if (!text)
        return 0;
    size_t count = 0;
    for (float* number : numbers) {
        char* end = nullptr;
        const float value = std::strtof(text, &end);
        // Targets before the first bad number stay written: "1 2 x" sets two and leaves the third.
        // "nan" and "inf" parse, but are refused.
        if (end == text || !std::isfinite(value))
            break;
        *number = value;
        text = end;
        ++count;
    }
    return count;
}

void ArtSection::Read(std::string_view key, int& number) const {
    if (float value = 0; Read(key, value))
        number = FloatToInt(value);
}

void ArtSection::Read(std::string_view key, CResRef& name) const {
    if (const std::string_view word = Word(key); !word.empty())
        name = std::string(word).c_str();
}
