/*
 * Turns a set of glyphs into the three files of a packed font. WritePackedFont checks the height
 * and every glyph before it builds anything, so the writers can narrow numbers and shift levels
 * without checks of their own. Records and cells agree because both number the glyphs by walking
 * the same ordered map.
 */
#include "kit/formats/PackedFont.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace kit {
namespace {

constexpr size_t PaddedSize = 1024;
constexpr size_t RecordSize = 8;
constexpr size_t CellSize = Glyph::CellSide * Glyph::CellSide;
constexpr size_t Planes = 4;
constexpr size_t BitsPerPlane = 2;

// The size of the levels is tested before their maximum, which is undefined for an empty range.
void Check(char32_t character, const Glyph& glyph) {
    if (character == 0 || !std::in_range<int8_t>(glyph.lead) || !std::in_range<int8_t>(glyph.trail) ||
        glyph.width < 0 || glyph.width > Glyph::CellSide || glyph.levels.size() != CellSize ||
        std::ranges::max(glyph.levels) > Glyph::FullLevel)
        throw std::invalid_argument("a packed font can't hold the glyph of character " +
                                    std::to_string(character));
}

// The height takes the place of the record of character 0. The game reads whole sectors.
Bytes WriteRecords(const PackedFont& font) {
    ByteWriter out;
    out.U8(font.height);
    size_t index = 0;
    for (const auto& [character, glyph] : font.glyphs) {
        // Fills the gap up to offset character * 8: character 1 gets 7 zeros after the height. The
        // ascending keys and the ban on character 0 keep this difference from going below zero.
        out.Zeros(character * RecordSize - out.Size());
        out.U32(index / Planes * CellSize).U8(index % Planes).U8(glyph.lead).U8(glyph.width).U8(glyph.trail);
        ++index;
    }
    return out.Zeros((PaddedSize - out.Size() % PaddedSize) % PaddedSize).Take();
}

Bytes WriteCells(const PackedFont& font) {
    // Rounds up, so 5 glyphs take 2 cells.
    Bytes cells((font.glyphs.size() + Planes - 1) / Planes * CellSize);
    size_t index = 0;
    for (const auto& [character, glyph] : font.glyphs) {
        // Levels of at most 3 stay within their two bits: glyph 6 goes to cell 1, shifted by 4,
        // where level 3 becomes 0x30.
        for (size_t pixel = 0; pixel < CellSize; ++pixel)
            cells[index / Planes * CellSize + pixel] |= std::byte{glyph.levels[pixel]}
                                                        << index % Planes * BitsPerPlane;
        ++index;
    }
    return cells;
}

Bytes WriteDescription(const std::string& name, float scale) {
    std::ostringstream text;
    text.precision(8);
    text << '[' << name << "]\n";
    for (const char* script : {"western", "eastern"})
        text << script << "info=d:\\fonts\\" << name << ".inf{" << scale << "}\n"
             << script << "bits=d:\\fonts\\" << name << ".bits\n";
    text << "easternoffset=0\n";
    return ToBytes(text.str());
}

} // namespace

std::map<std::string, Bytes> WritePackedFont(const std::string& name, const PackedFont& font) {
    if (!std::in_range<uint8_t>(font.height))
        throw std::invalid_argument("the height of a packed font is one byte");
    for (const auto& [character, glyph] : font.glyphs)
        Check(character, glyph);
    return {{name + ".ini", WriteDescription(name, font.scale)},
            {name + ".inf", WriteRecords(font)},
            {name + ".bits", WriteCells(font)}};
}

} // namespace kit
