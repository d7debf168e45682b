#pragma once

// Packed fonts: a description (.ini), a record for each character (.inf), and the glyphs (.bits), of which
// four share a cell at two bits for each pixel. The files belong in the game's folder "fonts".

#include "kit/Bytes.h"

#include <map>

namespace kit {

struct Glyph {
    static constexpr int CellSide = 32;
    static constexpr uint8_t FullLevel = 3;

    uint8_t& At(int x, int y) { return levels.at(y * CellSide + x); }

    // The pen moves by the lead, `width` columns of the cell are drawn, and the pen moves by width and trail.
    int lead = 0;
    int width = 0;
    int trail = 0;
    // The coverage of each pixel of the cell, the top row first.
    std::vector<uint8_t> levels = std::vector<uint8_t>(CellSide * CellSide);
};

struct PackedFont {
    std::map<char32_t, Glyph> glyphs;
    // The distance between lines, in the font's pixels.
    int height = Glyph::CellSide;
    // The size of one such pixel, before the game's own scales.
    float scale = 1;
};

// The three files by their names. The font serves for East Asian characters too.
std::map<std::string, Bytes> WritePackedFont(const std::string& name, const PackedFont& font);

} // namespace kit
