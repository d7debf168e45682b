/*
 * Turns the fields of a call into entries of ini sections. ReadFields looks each field up in a
 * table of keys, and TextOf checks its value against that key and writes it as text; a wrong field
 * fails at its own place in the source. Room settings go into a section that the caller holds, and
 * InheritSettings fills its gaps afterwards. GrassSettings gathers a section with each Read, until
 * Sections hands them over behind a heading.
 */
#include "kit/rooms/ArtSettings.h"

#include <sstream>

namespace kit {

namespace {

struct Key {
    std::string_view name; // '#' stands for a digit
    size_t numbers;        // 0: the name of a texture
};

// One '#' takes one digit: "campoint#" lets campoint0 to campoint9 through, while campoint12
// becomes "campoint##" and is refused.
constexpr Key RoomKeys[] = {
    {"camfov", 1},        {"camdistance", 1},       {"camheight", 1},        {"camtargetoffset", 1},
    {"camtranstime", 1},  {"camheightmax", 1},      {"camtransitions", 2},   {"camgroundfollow", 1},
    {"campointcount", 1}, {"campoint#", 9},         {"camstationary", 1},    {"camallowfirstperson", 1},
    {"camtargettype", 1}, {"camtargetdistance", 1}, {"camstartposition", 1}, {"camtargetdistancemin", 1},
    {"campathoffset", 3}, {"camfarclip", 1},        {"fogcolor", 3},         {"fognear", 1},
    {"fogfar", 1},        {"oceanon", 1},           {"oceanfresnel", 1},     {"oceanheight", 1},
    {"oceanclip", 2},     {"oceantiling", 1},       {"oceanbump", 0},        {"oceanenv", 0},
    {"oceanmin", 3},      {"oceanmax", 3},          {"wave#height", 1},      {"wave#offset", 1},
    {"wave#freq", 1},     {"wave#dirx", 1},         {"wave#diry", 1},        {"flarecolor", 3},
    {"flarescale", 1},    {"winddir", 3},           {"windvar", 2},          {"windupdate", 1},
};

constexpr Key GrassKeys[] = {
    {"grassdensity", 1},     {"grasssize", 1},    {"grasssize_rand", 1},
    {"grassprobability", 4}, {"grassfalloff", 2},
};

std::string TextOf(Job& job, const shapes::Value& value, const Key& key) {
    if (key.numbers == 0) {
        job.Refer(value.where, "texture", value.Word());
        return value.Word();
    }
    if (value.Numbers().size() != key.numbers)
        value.where.Fail("this setting has " + std::to_string(key.numbers) + " numbers");
    // The stream writes six significant digits, so 0.1234567 becomes 0.123457.
    std::ostringstream text;
    for (const float number : value.Numbers())
        text << ' ' << number;
    // Drops the space before the first number. There is at least one number, as a key without any
    // has returned above.
    return text.str().substr(1);
}

bool Has(const IniSection& section, const std::string& key) {
    return std::ranges::any_of(section.entries, [&](const auto& entry) { return entry.first == key; });
}

void ReadFields(Job& job, shapes::Call& call, std::span<const Key> keys, IniSection& section) {
    for (const auto& [name, value] : call.Fields()) {
        std::string pattern = name;
        std::ranges::replace_if(
            pattern, [](char c) { return c >= '0' && c <= '9'; }, '#');
        const auto key = std::ranges::find(keys, pattern, &Key::name);
        if (key == keys.end())
            value.where.Fail("there is no setting \"" + name + "\"");
        // This also refuses what the section held before the call, so InheritSettings has to come
        // after the reading.
        if (Has(section, name))
            value.where.Fail("\"" + name + "\" is set twice");
        section.entries.emplace_back(name, TextOf(job, value, *key));
    }
}

} // namespace

void ReadRoomSettings(Job& job, shapes::Call& call, IniSection& section) {
    ReadFields(job, call, RoomKeys, section);
}

void InheritSettings(IniSection& section, const IniSection& common) {
    for (const auto& entry : common.entries)
        if (!Has(section, entry.first))
            section.entries.push_back(entry);
}

void GrassSettings::Read(Job& job, shapes::Call& call, uint32_t surface) {
    const std::string texture = call.Get("texture").Word();
    if (!m_texture.empty() && texture != m_texture)
        call.Source().Fail("all grass of a place has one texture");
    job.Refer(call.Source(), "texture", m_texture = texture);

    // Counted from 0 with at least two digits: the first kind is grass00, the eleventh grass10.
    const std::string number = std::to_string(m_kinds.size());
    m_kinds.push_back(
        {(number.size() < 2 ? "grass0" : "grass") + number, {{"grassid", std::to_string(surface)}}});
    ReadFields(job, call, GrassKeys, m_kinds.back());
}

std::vector<IniSection> GrassSettings::Sections() && {
    // The count is worked out before the insertion, so it leaves "scene" itself out. Without any
    // kinds, "scene" still comes, with a count of 0.
    m_kinds.insert(m_kinds.begin(),
                   {"scene", {{"grasstexture", m_texture}, {"grasscount", std::to_string(m_kinds.size())}}});
    return std::move(m_kinds);
}

} // namespace kit
