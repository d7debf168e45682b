#include "kit/fonts/Typeface.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

namespace kit {
namespace {

constexpr int Side = Glyph::CellSide;
// FreeType counts outlines and exact advances in these parts of a pixel.
constexpr float OutlineUnit = 64;
constexpr float AdvanceUnit = 65536;
// The columns on either side of a glyph into which the game's smoothing spreads.
constexpr int Margin = 1;

// From 0 to 1 for each pixel of a cell.
using Coverage = std::array<float, Side * Side>;

constexpr struct {
    int x, y;
    int weight;
} SMOOTHING[] = {{0, 0, 4}, {1, 0, 1}, {-1, 0, 1}, {0, 1, 1}, {0, -1, 1}};

bool IsInCell(int x, int y) {
    return x >= 0 && x < Side && y >= 0 && y < Side;
}

// How bright the game shows a pixel: it blurs the levels, bends them by a curve, and darkens the faintest.
float Shown(Glyph& glyph, int x, int y) {
    int sum = 0;
    for (const auto& tap : SMOOTHING)
        if (IsInCell(x + tap.x, y + tap.y))
            sum += tap.weight * glyph.At(x + tap.x, y + tap.y);
    const float alpha = std::pow(std::min(sum / (6.0f * Glyph::FullLevel), 1.0f), 1.6f);
    return alpha * std::min(4 * alpha, 1.0f);
}

float ErrorAround(Glyph& glyph, const Coverage& wanted, int x, int y) {
    float error = 0;
    for (const auto& tap : SMOOTHING)
        if (IsInCell(x + tap.x, y + tap.y))
            error +=
                std::pow(Shown(glyph, x + tap.x, y + tap.y) - wanted[(y + tap.y) * Side + x + tap.x], 2.0f);
    return error;
}

// Plain rounding to four levels would lose hairlines to the game's smoothing. So each pixel in turn takes the
// level with which it and its neighbours are shown most truly.
void ChooseLevels(Glyph& glyph, const Coverage& wanted) {
    constexpr int Rounds = 4;
    std::ranges::transform(wanted, glyph.levels.begin(),
                           [](float c) { return std::lround(c * Glyph::FullLevel); });
    for (int round = 0; round < Rounds; ++round) {
        for (int y = 0; y < Side; ++y) {
            for (int x = 0; x < Side; ++x) {
                if (wanted[y * Side + x] == 0)
                    continue;
                std::array<float, Glyph::FullLevel + 1> errors;
                for (uint8_t level = 0; level < errors.size(); ++level) {
                    glyph.At(x, y) = level;
                    errors[level] = ErrorAround(glyph, wanted, x, y);
                }
                glyph.At(x, y) = std::ranges::min_element(errors) - errors.begin();
            }
        }
    }
}

FT_UInt GlyphIndex(FT_Face face, char32_t character, const std::string& figures) {
    constexpr const char* Digits[] = {"zero", "one", "two",   "three", "four",
                                      "five", "six", "seven", "eight", "nine"};
    const bool isDigit = character >= '0' && character <= '9';
    const FT_UInt variant =
        isDigit ? FT_Get_Name_Index(face, (Digits[character - '0'] + figures).c_str()) : 0;
    return variant ? variant : FT_Get_Char_Index(face, character);
}

Coverage PlaceInCell(const FT_Bitmap& bitmap, int top) {
    // Light letters on a dark ground look thinner than they are, because pixels blend in the screen's own
    // curve.
    constexpr float Gamma = 0.8f;
    Coverage coverage{};
    for (unsigned y = 0; y < bitmap.rows; ++y)
        for (unsigned x = 0; x < bitmap.width; ++x)
            coverage[(top + y) * Side + Margin + x] =
                std::pow(bitmap.buffer[y * bitmap.pitch + x] / 255.0f, Gamma);
    return coverage;
}

} // namespace

void Typeface::Closer::operator()(FT_LibraryRec_* library) const {
    FT_Done_FreeType(library);
}

void Typeface::Closer::operator()(FT_FaceRec_* face) const {
    FT_Done_Face(face);
}

Typeface::Typeface(const std::string& path) {
    FT_Library library = nullptr;
    FT_Init_FreeType(&library);
    m_library.reset(library);
    FT_Face face = nullptr;
    if (FT_New_Face(library, path.c_str(), 0, &face))
        throw std::invalid_argument("there is no font at " + path);
    m_face.reset(face);
}

bool Typeface::Has(char32_t character) const {
    return FT_Get_Char_Index(m_face.get(), character) != 0;
}

std::map<char32_t, uint32_t> Typeface::GlyphNumbers(const std::string& figures) const {
    std::map<char32_t, uint32_t> numbers;
    FT_UInt glyph = 0;
    for (FT_ULong character = FT_Get_First_Char(m_face.get(), &glyph); glyph;
         character = FT_Get_Next_Char(m_face.get(), character, &glyph))
        numbers[character] = GlyphIndex(m_face.get(), character, figures);
    return numbers;
}

Glyph Typeface::Draw(char32_t character, const Lettering& lettering) {
    // Light hinting puts the baseline and the tops of letters on whole pixels, and leaves their widths alone.
    if (FT_Set_Char_Size(m_face.get(), 0, std::lround(lettering.size * OutlineUnit), 0, 0) ||
        FT_Load_Glyph(m_face.get(), GlyphIndex(m_face.get(), character, lettering.figures),
                      FT_LOAD_TARGET_LIGHT | FT_LOAD_FORCE_AUTOHINT | FT_LOAD_NO_BITMAP))
        throw std::invalid_argument("its outline can't be loaded");
    FT_GlyphSlotRec& drawn = *m_face->glyph;

    // Advances are whole pixels. What the rounding adds or takes is shared between the two sides.
    const float exactAdvance = drawn.linearHoriAdvance / AdvanceUnit + lettering.weight;
    const int advance = std::lround(exactAdvance + lettering.tracking);
    FT_Outline_EmboldenXY(&drawn.outline, std::lround(lettering.weight * OutlineUnit), 0);
    FT_Outline_Translate(&drawn.outline, std::lround((advance - exactAdvance) / 2 * OutlineUnit), 0);
    if (FT_Render_Glyph(&drawn, FT_RENDER_MODE_NORMAL))
        throw std::invalid_argument("its outline can't be drawn");

    Glyph glyph;
    glyph.lead = drawn.bitmap_left - Margin;
    glyph.width = drawn.bitmap.width + 2 * Margin;
    glyph.trail = advance - glyph.lead - glyph.width;
    const int top = lettering.baseline - drawn.bitmap_top, bottom = top + drawn.bitmap.rows;
    if (glyph.width > Side || top < 0 || bottom > Side)
        throw std::invalid_argument("it doesn't fit its cell: it is " + std::to_string(glyph.width) +
                                    " wide and reaches from row " + std::to_string(top) + " to " +
                                    std::to_string(bottom));
    ChooseLevels(glyph, PlaceInCell(drawn.bitmap, top));
    return glyph;
}

} // namespace kit
