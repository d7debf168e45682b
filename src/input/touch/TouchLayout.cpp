/*
 * Reads the text of a touch layout into lists of controls, one for each scheme and variant.
 * LoadTouchLayout picks the text and ParseTouchLayout feeds it line by line to a LayoutReader,
 * which remembers the current scheme and control, so the order of lines matters: a control belongs
 * to the scheme line before it, and a texture to the control before it. Variants that the text
 * leaves out are then filled in from the normal one.
 */
#include "input/touch/TouchLayout.h"

#include "core/base/Log.h"
#include "platform/files/Data.h"

#include <algorithm>
#include <optional>
#include <span>
#include <sstream>

namespace {

// ReadName turns a position in these tables into the enum's value, so their order must match
// TouchScheme, TouchVariant and TouchControlType.
constexpr const char* SchemeNames[] = {"exploration", "combat", "gui", "minigame"};
constexpr const char* VariantNames[] = {"normal", "left", "expert"};
constexpr const char* TypeNames[TOUCH_TYPE_COUNT] = {
    "A",
    "B",
    "X",
    "Y",
    "AX",
    "L",
    "R",
    "BLACK",
    "WHITE",
    "START",
    "BACK",
    "DPAD_U",
    "DPAD_D",
    "DPAD_L",
    "DPAD_R",
    "LSTICK_SLIDE",
    "RSTICK_SLIDE",
    "ATTACK_SLIDE",
    "STYLE_SLIDE",
    "SAVE",
    "HELP",
};

// What the built-in layout gives each scheme of play. Menus need no controls, since their own buttons are
// touched.
constexpr char BuiltInControls[] = R"(
control LSTICK_SLIDE 0 0 0.45 0.8
control RSTICK_SLIDE 0.45 0 1 0.8
control A 0.83 0.03 0.92 0.19
control B 0.91 0.19 1 0.35
control X 0.75 0.19 0.84 0.35
control Y 0.83 0.35 0.92 0.51
control START 0.51 0.88 0.58 1
control HELP 0.42 0.88 0.49 1
)";

template <class Enum>
std::optional<Enum> ReadName(std::istream& words, std::span<const char* const> names) {
    std::string word;
    words >> word;
    const auto found = std::ranges::find(names, word);
    return found == names.end() ? std::nullopt : std::optional(static_cast<Enum>(found - names.begin()));
}

class LayoutReader {
public:
    bool ReadLine(const std::string& line) {
        // Whatever follows a # is a comment. A line with nothing else counts as read, so it isn't
        // logged.
        std::istringstream words(line.substr(0, line.find('#')));
        std::string keyword;
        if (!(words >> keyword))
            return true;
        return keyword == "scheme"    ? ReadScheme(words)
               : keyword == "control" ? ReadControl(words)
                                      : keyword == "texture" && ReadTexture(words);
    }

    TouchLayout layout;

private:
    bool ReadScheme(std::istream& words) {
        const auto scheme = ReadName<TouchScheme>(words, SchemeNames);
        const auto variant = ReadName<TouchVariant>(words, VariantNames);
        // After a scheme line that can't be read this is null, and the controls below it are
        // refused instead of landing in the scheme before.
        m_scheme = scheme && variant ? &layout[{*scheme, *variant}] : nullptr;
        m_control = nullptr;
        return m_scheme;
    }

    bool ReadControl(std::istream& words) {
        m_control = nullptr;
        const auto type = ReadName<TouchControlType>(words, TypeNames);
        TouchBox box{};
        if (!m_scheme || !type || !(words >> box.x0 >> box.y0 >> box.x1 >> box.y1))
            return false;
        int placement = -1;
        // The placement may be missing, but any other word here, or a placement without a number,
        // spoils the whole line.
        if (std::string keyword; words >> keyword && (keyword != "placement" || !(words >> placement)))
            return false;
        // The pointer holds only until the list grows again, which is why ReadControl clears it
        // first and sets it anew.
        m_control = &m_scheme->emplace_back(TouchControl{*type, box, placement});
        return true;
    }

    bool ReadTexture(std::istream& words) {
        size_t state = 0;
        return m_control && words >> state && state < m_control->textures.size() &&
               words >> m_control->textures[state];
    }

    std::vector<TouchControl>* m_scheme = nullptr;
    TouchControl* m_control = nullptr;
};

std::vector<TouchControl> Mirrored(std::vector<TouchControl> controls) {
    // The edges trade places so that x0 stays the smaller: a box from 0.83 to 0.92 becomes one
    // from 0.08 to 0.17.
    for (TouchControl& control : controls)
        control.box = {1 - control.box.x1, control.box.y0, 1 - control.box.x0, control.box.y1};
    return controls;
}

} // namespace

const char* TouchControl::Name() const {
    return TypeNames[type];
}

TouchLayout ParseTouchLayout(std::string_view text) {
    LayoutReader reader;
    std::istringstream lines{std::string(text)};
    for (std::string line; std::getline(lines, line);)
        if (!reader.ReadLine(line))
            LogLine("controls.txt: this line is skipped: %s\n", line.c_str());

    for (size_t index = 0; index < std::size(SchemeNames); ++index) {
        const auto scheme = static_cast<TouchScheme>(index);
        const auto& normal = reader.layout[{scheme, TouchVariant::Normal}];
        // try_emplace leaves a variant alone that the text has given. The reference to the normal
        // list stays valid meanwhile, since inserting into a std::map doesn't move its other
        // entries.
        reader.layout.try_emplace({scheme, TouchVariant::Expert}, normal);
        reader.layout.try_emplace({scheme, TouchVariant::LeftHanded}, Mirrored(normal));
    }
    return reader.layout;
}

TouchLayout LoadTouchLayout() {
    for (const char* path :
         {"C:\\Emu\\AppData\\override\\controls.txt", "C:\\Emu\\AppAssets\\uioverride\\controls.txt"}) {
        // The first file that can be read wins outright; the two aren't merged.
        if (PLX::PLX_Data file; file.ReadFile(path, false)) {
            file.ConvertNewlines();
            return ParseTouchLayout({file.Data(), file.Size()});
        }
    }
    std::string text;
    for (const std::string scheme : {"exploration", "combat", "minigame"})
        text += "scheme " + scheme + " normal" + BuiltInControls;
    return ParseTouchLayout(text);
}
