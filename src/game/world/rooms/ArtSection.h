#pragma once

// One section of a settings text. Unlike the parser's own look-ups, it finds sections and keys by their whole
// names, so that "camheight" is never answered by "camheightmax". Case is ignored.
//
// A read changes its target only when the entry is there and holds what is asked for. The parser must outlive
// the section.

#include "core/math/Vector.h"
#include "core/resources/CResRef.h"

#include <initializer_list>
#include <string_view>

class CIniParser;

class ArtSection {
public:
    ArtSection(const CIniParser& parser, std::string_view name);
    // All entries of the text that the parser has just loaded, whatever their sections. The text may be null.
    static ArtSection WholeText(const CIniParser& parser, const char* text);

    bool Exists() const { return m_firstLine != nullptr; }
    // The first word of the value, or an empty text.
    std::string_view Word(std::string_view key) const;

    // Fills as many of the numbers as the entry has, and gives how many that were.
    size_t Read(std::string_view key, std::initializer_list<float*> numbers) const;
    bool Read(std::string_view key, float& number) const { return Read(key, {&number}) == 1; }
    void Read(std::string_view key, Vector& vector) const { Read(key, {&vector.x, &vector.y, &vector.z}); }
    void Read(std::string_view key, int& number) const;
    void Read(std::string_view key, CResRef& name) const;

private:
    explicit ArtSection(const CIniParser& parser)
        : m_parser(parser) {}

    // Null without the entry.
    const char* FindValue(std::string_view key) const;

    const CIniParser& m_parser;
    const char* m_firstLine = nullptr;
    bool m_wholeText = false;
};
