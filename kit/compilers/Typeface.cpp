// NAME.typeface: NAME.otf, a font file of this machine whose letters are smaller than it makes them.
//
//     face PATH          an OpenType font
//     letters 0.9        their size, as a part of the usual one
//
// The platform sets the lines of a text as far apart as the text is large, and leaves no room for long
// letters.

#include "kit/Files.h"
#include "kit/baker/Compiler.h"

#include <cmath>

namespace kit {
namespace {

constexpr size_t TABLE_LIST = 12, TABLE_ENTRY = 16;

uint32_t ReadNumber(const std::string& font, size_t position, size_t size) {
    uint32_t number = 0;
    for (size_t index = 0; index < size; ++index)
        number = number << 8 | static_cast<uint8_t>(font.at(position + index));
    return number;
}

size_t FindTable(const std::string& font, std::string_view name) {
    for (size_t entry = TABLE_LIST, left = ReadNumber(font, 4, 2); left > 0; --left, entry += TABLE_ENTRY)
        if (font.compare(entry, name.size(), name) == 0)
            return ReadNumber(font, entry + 8, 4);
    throw std::out_of_range("no such table");
}

// Outlines are counted in parts of the em, so finer parts make smaller letters.
void ScaleLetters(std::string& font, float scale) {
    constexpr size_t UNITS_PER_EM = 18;
    const size_t place = FindTable(font, "head") + UNITS_PER_EM;
    const auto units = std::lround(static_cast<float>(ReadNumber(font, place, 2)) / scale);
    font.at(place) = static_cast<char>(units >> 8);
    font.at(place + 1) = static_cast<char>(units);
}

} // namespace

void CompileTypeface(Job& job) {
    std::string font;
    for (const SourceLine& line : job.Lines()) {
        line.EndsAfter(2);
        if (line.Word(0) == "face") {
            font = ReadFile(line.Word(1)).value_or("");
            if (font.empty())
                line.Fail("this machine has no file " + line.Word(1));
        } else if (line.Word(0) == "letters") {
            const float scale = line.Float(1);
            if (!(scale >= 0.5f && scale <= 1))
                line.Fail("letters can be from 0.5 to 1");
            try {
                ScaleLetters(font, scale);
            } catch (const std::out_of_range&) {
                line.Fail("this needs the face of an OpenType font before it");
            }
        } else {
            line.Fail("expected 'face' or 'letters'");
        }
    }
    if (font.empty())
        job.Place().Fail("a typeface needs a face");
    job.Write(job.Name() + ".otf", ToBytes(font));
}

} // namespace kit
