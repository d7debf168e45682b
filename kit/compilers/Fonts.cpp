// NAME.fonts: packed fonts, drawn from font files of this machine. Sizes are pixels of a glyph's cell of 32
// x 32.
//
//     characters 0x20 0x7E     a range of characters, or a single one, for all fonts that follow
//     font NAME
//         face PATH            a font file; later ones fill in what earlier ones lack
//         size 26              the em
//         baseline 24          the rows above the baseline
//         weight 0.2           added to the width of upright strokes
//         tracking 0.5         added to every advance
//         figures .lnum        the ending of the names of other glyphs for the digits
//         height 32            the distance between lines
//         scale 1              how large the game draws a pixel, before its own scales

#include "kit/baker/Compiler.h"
#include "kit/fonts/Typeface.h"

#include <algorithm>
#include <set>

namespace kit {
namespace {

constexpr char32_t LastCharacter = 0xFFFF;
constexpr size_t LongestFontName = 15;

struct FontRecipe {
    std::vector<Typeface> faces;
    Lettering lettering;
    PackedFont font;
};

void ReadSetting(const SourceLine& line, FontRecipe& recipe) {
    line.EndsAfter(2);
    const std::string& key = line.Word(0);
    if (key == "face" && std::filesystem::exists(line.Word(1)))
        recipe.faces.emplace_back(line.Word(1));
    else if (key == "face")
        line.Fail("this machine has no file " + line.Word(1));
    else if (key == "size")
        recipe.lettering.size = line.Float(1);
    else if (key == "baseline")
        recipe.lettering.baseline = line.Integer(1, 0, Glyph::CellSide);
    else if (key == "weight")
        recipe.lettering.weight = line.Float(1);
    else if (key == "tracking")
        recipe.lettering.tracking = line.Float(1);
    else if (key == "figures")
        recipe.lettering.figures = line.Word(1);
    else if (key == "height")
        recipe.font.height = line.Integer(1, 1, UINT8_MAX);
    else if (key == "scale")
        recipe.font.scale = line.Float(1);
    else
        line.Fail("a font has no '" + key + "'");
}

Glyph DrawGlyph(const SourceLine& line, FontRecipe& recipe, char32_t character) {
    char code[16];
    std::snprintf(code, sizeof(code), "0x%X", static_cast<unsigned>(character));
    const auto face = std::ranges::find_if(recipe.faces, [&](const Typeface& f) { return f.Has(character); });
    if (face == recipe.faces.end())
        line.Fail(std::string("no face has character ") + code);
    try {
        return face->Draw(character, recipe.lettering);
    } catch (const std::invalid_argument& error) {
        line.Fail(std::string("character ") + code + ": " + error.what());
    }
}

// The standard library offers this conversion for paths alone.
std::string InUtf8(char32_t character) {
    return std::filesystem::path(std::u32string(1, character)).string();
}

void CompileFont(Job& job, const SourceLine& line, const std::set<char32_t>& characters) {
    line.EndsAfter(2);
    const std::string name = LowerCase(line.Word(1));
    if (name.size() > LongestFontName)
        line.Fail("a font's name has at most 15 characters");
    FontRecipe recipe;
    for (const SourceLine& setting : line.children)
        ReadSetting(setting, recipe);
    for (const char32_t character : characters) {
        recipe.font.glyphs[character] = DrawGlyph(line, recipe, character);
        job.Define(Letter, InUtf8(character));
    }
    for (const auto& [fileName, bytes] : WritePackedFont(name, recipe.font))
        job.Write(fileName, bytes);
    job.Define("font", name);
}

void AddCharacters(const SourceLine& line, std::set<char32_t>& characters) {
    line.EndsAfter(3);
    const char32_t first = line.Integer(1, 1, LastCharacter);
    const char32_t last = line.words.size() > 2 ? line.Integer(2, first, LastCharacter) : first;
    for (char32_t character = first; character <= last; ++character)
        characters.insert(character);
}

} // namespace

void CompileFonts(Job& job) {
    std::set<char32_t> characters;
    for (const SourceLine& line : job.Lines()) {
        if (line.Word(0) == "characters")
            AddCharacters(line, characters);
        else if (line.Word(0) == "font")
            CompileFont(job, line, characters);
        else
            line.Fail("expected 'characters' or 'font'");
    }
}

} // namespace kit
