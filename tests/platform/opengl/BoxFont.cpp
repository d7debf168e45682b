/*
 * Builds a small TrueType font in memory, table by table. One pass over the glyphs gives their
 * outlines, offsets and widths, and the character map points at glyphs by their index in that
 * list. A directory with the place and length of each table comes first in the result, then the
 * tables themselves.
 */
#include "platform/opengl/BoxFont.h"

#include <utility>

namespace {

// The em has 1000 units, so a tenth of the font size is 100.
constexpr int Tenth = 100;
constexpr int BoxHeight = 8 * Tenth;

struct Glyph {
    int width;
    bool hasBox;
};
constexpr Glyph Glyphs[] = {{10 * Tenth, false}, {10 * Tenth, true}, {20 * Tenth, true}};

struct Characters {
    uint32_t first;
    uint32_t last;
    uint32_t glyph;
};
// Sorted by character, as the format requires. What isn't listed, such as the blank, gets glyph 0.
constexpr Characters Map[] = {{0x21, 0xFF, 1}, {0x20AC, 0x20AC, 2}, {0x3000, 0xFFFF, 1}};

kit::Bytes Words(std::initializer_list<int> words) {
    kit::ByteWriter out;
    for (const int word : words)
        out.BigEndian(static_cast<int16_t>(word));
    return out.Take();
}

// One contour around the box, its points as steps from one to the next.
kit::Bytes Outline(int width) {
    const int right = width - Tenth;
    kit::ByteWriter out;
    out.Append(Words({1, Tenth, 0, right, BoxHeight, 3, 0}));
    out.Text("\1\1\1\1");
    // For a width of 1000 the corners are (100, 0), (100, 800), (900, 800) and (900, 0).
    out.Append(Words({Tenth, 0, right - Tenth, 0}));
    out.Append(Words({0, BoxHeight, 0, -BoxHeight}));
    return out.Take();
}

kit::Bytes CharacterMap() {
    // In this format all characters of a group share one glyph.
    constexpr int ManyToOne = 13;
    kit::ByteWriter out;
    out.Append(Words({0, 1, 0, 6, 0, 12, ManyToOne, 0}));
    out.BigEndian(static_cast<uint32_t>(16 + 12 * std::size(Map))).BigEndian(0U);
    out.BigEndian(static_cast<uint32_t>(std::size(Map)));
    for (const auto& [first, last, glyph] : Map)
        out.BigEndian(first).BigEndian(last).BigEndian(glyph);
    return out.Take();
}

} // namespace

kit::Bytes WriteBoxFont() {
    kit::ByteWriter places, outlines, widths;
    for (const auto& [width, hasBox] : Glyphs) {
        places.BigEndian(static_cast<uint32_t>(outlines.Size()));
        widths.Append(Words({width, hasBox ? Tenth : 0}));
        if (hasBox)
            outlines.Append(Outline(width));
    }
    // One offset more than there are glyphs, to give the last one an end: 0, 0, 34, 68. Equal
    // neighbours mean a glyph without an outline.
    places.BigEndian(static_cast<uint32_t>(outlines.Size()));

    constexpr int Count = std::size(Glyphs);
    const std::pair<const char*, kit::Bytes> tables[] = {
        {"cmap", CharacterMap()},
        {"glyf", outlines.Take()},
        {"head", Words({1, 0, 1, 0, 0, 0, 0x5F0F,     0x3CF5,    0, 10 * Tenth, 0, 0, 0, 0,
                        0, 0, 0, 0, 0, 0, 20 * Tenth, BoxHeight, 0, 1,          2, 1, 0})},
        {"hhea", Words({1, 0, BoxHeight, 0, 0, 20 * Tenth, 0, 0, 20 * Tenth, 1, 0, 0, 0, 0, 0, 0, 0, Count})},
        {"hmtx", widths.Take()},
        {"loca", places.Take()},
        {"maxp", Words({1, 0, Count, 4, 1, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0})},
    };
    kit::ByteWriter directory, data;
    // The last three numbers follow from seven tables of 16 bytes each: 4 * 16, the exponent of 4,
    // and 7 * 16 - 64. They change with the number of tables.
    directory.Append(Words({1, 0, std::size(tables), 64, 2, 48}));
    for (const auto& [name, bytes] : tables) {
        const size_t start = 12 + 16 * std::size(tables) + data.Size();
        directory.Text(name).BigEndian(0U).BigEndian(static_cast<uint32_t>(start));
        directory.BigEndian(static_cast<uint32_t>(bytes.size()));
        // Fills up to a multiple of four, so 54 bytes get 2 more. The length in the directory
        // leaves these out.
        data.Append(bytes).Zeros(-bytes.size() % 4);
    }
    return directory.Append(data.Take()).Take();
}
