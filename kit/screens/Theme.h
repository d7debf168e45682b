#pragma once

// The styles and colours of all files NAME.theme, and the settings that a control gathers from them.
// README.md in this folder describes the form.

#include "kit/baker/Compiler.h"

#include <array>

namespace kit {

// What has been said about one control, or about a part of one such as its border. Later settings replace earlier
// ones. Whoever writes the control takes those that it knows; what is left over is a mistake.
class Settings {
public:
    void Set(const std::string& name, const SourceLine& line) { m_values[name] = line; }
    Settings& Part(const std::string& name, const SourcePlace& namedAt);

    std::optional<SourceLine> Take(const std::string& name);
    // A flag is its name alone, or its name and "no".
    bool TakeFlag(const std::string& name);
    int32_t TakeNumber(const std::string& name, int32_t otherwise, int32_t lowest, int32_t highest);
    // Empty for a part that nothing has been said about.
    Settings TakePart(const std::string& name);
    bool HasPart(const std::string& name) const { return m_parts.contains(name); }
    // `what` names the thing in the complaint: "a label".
    void RefuseTheRest(const std::string& what) const;

    SourcePlace place;

private:
    std::map<std::string, SourceLine> m_values;
    std::map<std::string, Settings> m_parts;
};

class Theme {
public:
    explicit Theme(Job& job);

    // Takes the styles and colours among the lines, and returns the other lines.
    std::vector<SourceLine> Learn(const std::vector<SourceLine>& lines);

    // Applies the style that this word of the line names.
    void ApplyStyle(Settings& settings, const SourceLine& line, size_t word) const;
    // Applies the styles that the line names from this word on, and then the settings below the line.
    void ApplyRest(Settings& settings, const SourceLine& line, size_t firstWord) const;
    // The colour that the line's second word names. "none" is -1 in each channel.
    std::array<float, 3> Colour(const SourceLine& line) const;

private:
    void ApplySetting(Settings& settings, const SourceLine& line) const;

    std::map<std::string, SourceLine> m_styles;
    std::map<std::string, std::array<float, 3>> m_colours{{"none", {-1, -1, -1}}};
    mutable int m_depth = 0; // of styles that are being applied
};

} // namespace kit
