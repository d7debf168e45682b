/*
 * Gathers styles and colours from the theme files and applies them to Settings. Learn keeps a
 * style as its source line, and the styles that it builds on are looked up only when it is
 * applied, so they may be defined later. ApplyStyle, ApplyRest and ApplySetting call each other
 * down through bases and parts. Settings are taken out as they are read, which lets RefuseTheRest
 * find what nobody wanted.
 */
#include "kit/screens/Theme.h"

#include <algorithm>

namespace kit {
namespace {

constexpr std::string_view Parts[] = {"border",   "hilight", "selected", "hilight_selected",
                                      "progress", "item",    "scrollbar"};
constexpr int DeepestStyle = 32;

// "FF8000" gives 1, 128 / 255 (about 0.5) and 0. The digits are checked first, so stoi can't
// throw.
std::optional<std::array<float, 3>> ParseColour(const std::string& text) {
    if (text.size() != 6 || text.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos)
        return std::nullopt;
    const auto channel = [&](size_t at) { return static_cast<float>(std::stoi(text.substr(at, 2), nullptr, 16)) / 255; };
    return std::array{channel(0), channel(2), channel(4)};
}

} // namespace

// Makes the part if there is none yet. Its place moves to the latest mention, while its earlier
// settings stay.
Settings& Settings::Part(const std::string& name, const SourcePlace& namedAt) {
    Settings& part = m_parts[name];
    part.place = namedAt;
    return part;
}

std::optional<SourceLine> Settings::Take(const std::string& name) {
    auto entry = m_values.extract(name);
    return entry ? std::optional(std::move(entry.mapped())) : std::nullopt;
}

bool Settings::TakeFlag(const std::string& name) {
    const auto line = Take(name);
    // A second word other than "no" is refused, because the line is then expected to end after the
    // first.
    if (line)
        line->EndsAfter(line->words.size() > 1 && line->Word(1) == "no" ? 2 : 1);
    return line && line->words.size() == 1;
}

int32_t Settings::TakeNumber(const std::string& name, int32_t otherwise, int32_t lowest, int32_t highest) {
    const auto line = Take(name);
    if (!line)
        return otherwise;
    line->EndsAfter(2);
    return static_cast<int32_t>(line->Integer(1, lowest, highest));
}

Settings Settings::TakePart(const std::string& name) {
    auto entry = m_parts.extract(name);
    return entry ? std::move(entry.mapped()) : Settings();
}

void Settings::RefuseTheRest(const std::string& what) const {
    // The setting may stand in a style, so the complaint also tells who used it.
    const std::string user = " (for " + place.file + ":" + std::to_string(place.number) + ")";
    // Fail doesn't return, so only the first leftover is reported, plain settings before parts.
    for (const auto& [name, line] : m_values)
        line.Fail(what + " has no setting \"" + name + "\"" + user);
    for (const auto& [name, part] : m_parts)
        part.place.Fail(what + " has no \"" + name + "\"" + user);
}

Theme::Theme(Job& job) {
    for (const Source& source : job.ReadAll(".theme"))
        for (const SourceLine& line : Learn(source.Lines()))
            line.Fail("a theme holds only colours and styles");
}

std::vector<SourceLine> Theme::Learn(const std::vector<SourceLine>& lines) {
    std::vector<SourceLine> others;
    for (const SourceLine& line : lines) {
        bool isNew = true;
        if (line.Word(0) == "style") {
            // emplace leaves an earlier entry alone and reports the clash. As "none" is in the
            // colours from the start, it can't be defined anew.
            isNew = m_styles.emplace(line.Word(1), line).second;
        } else if (line.Word(0) == "colour") {
            const auto colour = ParseColour(line.Word(2));
            if (!colour)
                line.Fail("a colour is six hexadecimal digits");
            line.EndsAfter(3);
            isNew = m_colours.emplace(line.Word(1), *colour).second;
        } else {
            others.push_back(line);
        }
        if (!isNew)
            line.Fail("there is a " + line.Word(0) + " \"" + line.Word(1) + "\" already");
    }
    return others;
}

void Theme::ApplyStyle(Settings& settings, const SourceLine& line, size_t word) const {
    const auto style = m_styles.find(line.Word(word));
    if (style == m_styles.end())
        line.Fail("there is no style \"" + line.Word(word) + "\"");
    // A loop is recognised by its depth alone: 32 styles within each other are accepted, the next
    // is refused.
    if (++m_depth > DeepestStyle)
        line.Fail("the style \"" + line.Word(word) + "\" builds on itself");
    // Words 0 and 1 are "style" and its own name; those from 2 on are the styles that it builds
    // on.
    ApplyRest(settings, style->second, 2);
    --m_depth;
}

void Theme::ApplyRest(Settings& settings, const SourceLine& line, size_t firstWord) const {
    // The named styles go first, so that the settings below the line replace theirs.
    for (size_t word = firstWord; word < line.words.size(); ++word)
        ApplyStyle(settings, line, word);
    for (const SourceLine& child : line.children)
        ApplySetting(settings, child);
}

void Theme::ApplySetting(Settings& settings, const SourceLine& line) const {
    const std::string& name = line.Word(0);
    if (std::ranges::count(Parts, name)) {
        // A part that names styles starts afresh; otherwise it is amended.
        if (line.words.size() > 1)
            settings.TakePart(name);
        return ApplyRest(settings.Part(name, line), line, 1);
    }
    if (!line.children.empty())
        line.children.front().Fail("nothing can stand below \"" + name + "\"");
    // This is a short form for the border's fill and leaves the rest of the border as it was.
    // Readers of the line look from word 1 on, so its first word doesn't matter.
    if (name == "picture")
        settings.Part("border", line).Set("fill", line);
    else
        settings.Set(name, line);
}

std::array<float, 3> Theme::Colour(const SourceLine& line) const {
    line.EndsAfter(2);
    // Names come before digits, so a colour that is named "ABCDEF" wins over the digits.
    if (const auto named = m_colours.find(line.Word(1)); named != m_colours.end())
        return named->second;
    const auto colour = ParseColour(line.Word(1));
    if (!colour)
        line.Fail("there is no colour \"" + line.Word(1) + "\"");
    return *colour;
}

} // namespace kit
