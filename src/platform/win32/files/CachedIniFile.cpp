/*
 * Holds an ini file in memory as an ordered list of sections and lines, so that single keys can be
 * read, set or deleted while the other lines keep their place. The constructor parses the file
 * once, and lookups and changes then work on that list alone. A change only marks the object
 * dirty; Flush, which the destructor also calls, writes the whole list back as one new text.
 */
#include <algorithm>

#include "platform/files/Data.h"
#include "platform/files/Paths.h"
#include "platform/win32/files/IniFiles.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

// The sizes are compared first, so the comparison stays inside both views, which need not end in a
// zero.
bool SameName(std::string_view a, std::string_view b) {
    return a.size() == b.size() && _strnicmp(a.data(), b.data(), static_cast<ptrdiff_t>(a.size())) == 0;
}

// Sections are stored with their brackets, so a name is wrapped before it is compared. The
// nameless section that holds lines above the first header therefore matches no lookup.
std::string InBrackets(std::string_view name) {
    return "[" + std::string(name) + "]";
}

// The sequence at the first end of a line. Two equal bytes are a blank line, not one sequence.
std::string FindLineBreak(std::string_view text) {
    const size_t first = text.find_first_of("\r\n");
    if (first == std::string_view::npos)
        return "\r\n";
    text.remove_prefix(first);
    // LF CR is one sequence unless another LF follows: "\n\r\n" is a bare LF and then a blank line
    // ended by CR LF, so the result is LF alone.
    const bool isPair = text.starts_with("\r\n") || (text.starts_with("\n\r") && !text.starts_with("\n\r\n"));
    return std::string(text.substr(0, isPair ? 2 : 1));
}

// Takes the next line off the text. Lines may end in CR, LF or CR LF, or in the file's own sequence.
std::string_view TakeLine(std::string_view& text, std::string_view lineBreak) {
    // The last line may have no break; the end is then the size of the text and the whole rest is
    // taken.
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    const auto line = text.substr(0, end);
    text.remove_prefix(end);
    if (text.starts_with("\r\n") || (lineBreak.size() == 2 && text.starts_with(lineBreak)))
        text.remove_prefix(2);
    else if (!text.empty())
        text.remove_prefix(1);
    return line;
}

IniFileSection ParseHeader(std::string_view line) {
    // The line must not be empty. "[Video] ; main" splits into "[Video]" and " ; main"; without a
    // closing bracket the whole line becomes the name.
    const size_t nameLength = std::min(line.find(']'), line.size() - 1) + 1;
    return {std::string(line.substr(0, nameLength)), std::string(line.substr(nameLength)), {}};
}

IniFileKey ParseLine(std::string_view line) {
    const size_t equals = line.find('=');
    // A missing value marks a comment, a blank line or other text without '='. Flush writes such a
    // line back as it was.
    if (equals == std::string_view::npos || line.starts_with(';'))
        return {std::string(line), std::nullopt};
    // "Width = 640" gives the name "Width" and the value " 640", as only blanks before the '=' are
    // dropped. For "=5" the search finds nothing, and npos + 1 wraps to 0, an empty name.
    const size_t nameLength = line.substr(0, equals).find_last_not_of(" \t") + 1;
    return {std::string(line.substr(0, nameLength)), std::string(line.substr(equals + 1))};
}

} // namespace

CachedIniFile::CachedIniFile(std::string path)
    : m_path(std::move(path)) {
    PLX::PLX_Data data;
    if (data.ReadFile(m_path.c_str(), false))
        Parse({data.Data(), data.Size()});
}

CachedIniFile::~CachedIniFile() {
    Flush();
}

void CachedIniFile::Parse(std::string_view text) {
    m_lineBreak = FindLineBreak(text);
    while (!text.empty()) {
        const auto line = TakeLine(text, m_lineBreak);
        if (line.starts_with('[')) {
            m_sections.push_back(ParseHeader(line));
            continue;
        }
        if (m_sections.empty())
            m_sections.emplace_back();
        // Without a section a line is only kept, never looked up.
        m_sections.back().keys.push_back(ParseLine(line));
    }
}

IniFileSection* CachedIniFile::FindSection(std::string_view name) {
    const std::string header = InBrackets(name);
    const auto found = std::find_if(m_sections.begin(), m_sections.end(), [&](const IniFileSection& section) {
        return SameName(section.name, header);
    });
    return found == m_sections.end() ? nullptr : &*found;
}

bool CachedIniFile::GetKeyValue(std::string_view section, std::string_view key, std::string& value) const {
    const std::string header = InBrackets(section);
    // Sections may repeat: if the first one lacks the key, later ones of the same name are
    // searched too. On failure the caller's value stays untouched.
    for (const IniFileSection& candidate : m_sections) {
        if (!SameName(candidate.name, header))
            continue;
        for (const IniFileKey& line : candidate.keys) {
            if (line.value && SameName(line.text, key)) {
                value = *line.value;
                return true;
            }
        }
    }
    return false;
}

void CachedIniFile::SetKeyValue(std::string_view section, std::string_view key, std::string_view value) {
    m_dirty = true;
    IniFileSection* found = FindSection(section);
    if (!found)
        found = &m_sections.emplace_back(IniFileSection{InBrackets(section), "", {}});
    for (IniFileKey& line : found->keys) {
        if (line.value && SameName(line.text, key)) {
            line.value = value;
            return;
        }
    }
    found->keys.push_back({std::string(key), std::string(value)});
}

void CachedIniFile::DeleteKey(std::string_view section, std::string_view key) {
    m_dirty = true;
    if (IniFileSection* found = FindSection(section)) {
        const auto line =
            std::find_if(found->keys.begin(), found->keys.end(),
                         [key](const IniFileKey& candidate) { return SameName(candidate.text, key); });
        if (line != found->keys.end())
            found->keys.erase(line);
    }
}

bool CachedIniFile::Flush() {
    if (!m_dirty)
        return true;
    std::string text;
    for (const IniFileSection& section : m_sections) {
        if (!section.name.empty())
            text += section.name + section.suffix + m_lineBreak;
        for (const IniFileKey& line : section.keys)
            text += line.text + (line.value ? "=" + *line.value : "") + m_lineBreak;
    }
    // A failed write leaves the object dirty, so the next Flush tries again.
    m_dirty = !PLX::PLX_ReplaceFile(m_path, text.data(), text.size());
    return !m_dirty;
}
