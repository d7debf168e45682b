#include "kit/formats/PackedFont.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace kit {
namespace {

constexpr size_t PADDED_SIZE = 1024;
constexpr size_t RECORD_SIZE = 8;
constexpr size_t CELL_SIZE = Glyph::CELL_SIDE * Glyph::CELL_SIDE;
constexpr size_t PLANES = 4;
constexpr size_t BITS_PER_PLANE = 2;

void Check(char32_t character, const Glyph& glyph) {
    if (character == 0 || !std::in_range<int8_t>(glyph.lead) || !std::in_range<int8_t>(glyph.trail) ||
        glyph.width < 0 || glyph.width > Glyph::CELL_SIDE || glyph.levels.size() != CELL_SIZE ||
        std::ranges::max(glyph.levels) > Glyph::FULL_LEVEL)
        throw std::invalid_argument("a packed font can't hold the glyph of character " +
                                    std::to_string(character));
}

// The height takes the place of the record of character 0. The game reads whole sectors.
Bytes WriteRecords(const PackedFont& font) {
    ByteWriter out;
    out.U8(font.height);
    size_t index = 0;
    for (const auto& [character, glyph] : font.glyphs) {
        out.Zeros(character * RECORD_SIZE - out.Size());
        out.U32(index / PLANES * CELL_SIZE).U8(index % PLANES).U8(glyph.lead).U8(glyph.width).U8(glyph.trail);
        ++index;
    }
    return out.Zeros((PADDED_SIZE - out.Size() % PADDED_SIZE) % PADDED_SIZE).Take();
}

Bytes WriteCells(const PackedFont& font) {
    Bytes cells((font.glyphs.size() + PLANES - 1) / PLANES * CELL_SIZE);
    size_t index = 0;
    for (const auto& [character, glyph] : font.glyphs) {
        for (size_t pixel = 0; pixel < CELL_SIZE; ++pixel)
            cells[index / PLANES * CELL_SIZE + pixel] |= std::byte{glyph.levels[pixel]}
                                                         << index % PLANES * BITS_PER_PLANE;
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
