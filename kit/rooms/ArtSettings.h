#pragma once

// An area's art settings (.art): a section for each room, with its camera, fog, sea and wind, and the kinds
// of grass. In a source they are fields with the keys of that file, in lower case.

#include "kit/baker/Compiler.h"
#include "kit/formats/Ini.h"
#include "kit/shapes/Builder.h"

namespace kit {

void ReadRoomSettings(Job& job, shapes::Call& call, IniSection& section);

// Adds the entries that the section doesn't have itself.
void InheritSettings(IniSection& section, const IniSection& common);

class GrassSettings {
public:
    void Read(Job& job, shapes::Call& call, uint32_t surface);

    // "scene", and one for each kind.
    std::vector<IniSection> Sections() &&;

private:
    std::string m_texture;
    std::vector<IniSection> m_kinds;
};

} // namespace kit
