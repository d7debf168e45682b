// NAME.typeface: NAME.otf, a font file of this machine with smaller letters and other digits than it has.
//
//     face PATH          an OpenType font
//     letters 0.9        their size, as a part of the usual one
//     figures .lnum      the ending of the names of other glyphs for the digits
//
// The platform sets the lines of a text as far apart as the text is large, and leaves no room for long
// letters.

#include "kit/Files.h"
#include "kit/baker/Compiler.h"
#include "kit/fonts/Typeface.h"

#include <cmath>

namespace kit {
namespace {

constexpr size_t TableList = 12, TableEntry = 16;

uint32_t ReadNumber(const std::string& font, size_t position, size_t size) {
    uint32_t number = 0;
    for (size_t index = 0; index < size; ++index)
        number = number << 8 | static_cast<uint8_t>(font.at(position + index));
    return number;
}

std::string Number(size_t number, size_t size) {
    std::string bytes;
    while (size-- > 0)
        bytes += static_cast<char>(number >> 8 * size);
    return bytes;
}

// A table's entry in the list: its name, checksum, place and size.
size_t FindEntry(const std::string& font, std::string_view name) {
    for (size_t entry = TableList, left = ReadNumber(font, 4, 2); left > 0; --left, entry += TableEntry)
        if (font.compare(entry, name.size(), name) == 0)
            return entry;
    throw std::out_of_range("no such table");
}

float ReadScale(const SourceLine& line) {
    const float scale = line.Float(1);
    if (!(scale >= 0.5f && scale <= 1))
        line.Fail("letters can be from 0.5 to 1");
    return scale;
}

// Outlines are counted in parts of the em, so finer parts make smaller letters.
void ScaleLetters(std::string& font, float scale) {
    constexpr size_t UnitsPerEm = 18;
    const size_t place = ReadNumber(font, FindEntry(font, "head") + 8, 4) + UnitsPerEm;
    const auto units = std::lround(static_cast<float>(ReadNumber(font, place, 2)) / scale);
    font.replace(place, 2, Number(units, 2));
}

// A new table at the end says which glyph each character has.
void SetGlyphs(std::string& font, const std::map<char32_t, uint32_t>& glyphs) {
    constexpr size_t Header = 12, GroupList = 16, Group = 12;
    constexpr size_t Windows = 3, AllOfUnicode = 10, Groups = 12;
    const size_t size = GroupList + Group * glyphs.size();
    std::string table = Number(0, 2) + Number(1, 2) + Number(Windows, 2) + Number(AllOfUnicode, 2) +
                        Number(Header, 4) + Number(Groups, 2) + Number(0, 2) + Number(size, 4) +
                        Number(0, 4) + Number(glyphs.size(), 4);
    for (const auto& [character, glyph] : glyphs)
        table += Number(character, 4) + Number(character, 4) + Number(glyph, 4);
    font.resize((font.size() + 3) / 4 * 4);
    font.replace(FindEntry(font, "cmap") + 8, 8, Number(font.size(), 4) + Number(table.size(), 4));
    font += table;
}

} // namespace

void CompileTypeface(Job& job) {
    std::string font, path;
    for (const SourceLine& line : job.Lines()) {
        line.EndsAfter(2);
        const std::string& key = line.Word(0);
        if (key == "face") {
            path = line.Word(1);
            font = ReadFile(path).value_or("");
            if (font.empty())
                line.Fail("this machine has no file " + path);
            continue;
        }
        if (font.empty())
            line.Fail("a typeface begins with its face");
        try {
            if (key == "letters")
                ScaleLetters(font, ReadScale(line));
            else if (key == "figures")
                SetGlyphs(font, Typeface(path).GlyphNumbers(line.Word(1)));
            else
                line.Fail("expected 'face', 'letters' or 'figures'");
        } catch (const std::out_of_range&) {
            line.Fail(path + " is no OpenType font");
        }
    }
    if (font.empty())
        job.Place().Fail("a typeface needs a face");
    job.Write(job.Name() + ".otf", ToBytes(font));
}

} // namespace kit
