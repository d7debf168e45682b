/*
 * Measures and renders single characters with FreeType, on font bytes that belong to the caller.
 * Find looks up each character once and keeps its index and advance, which the measuring and the
 * drawing both start from. Without a face, widths are zero and pictures empty, so callers can go
 * on without a check.
 */
#include "platform/opengl/TextFont.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace PLX {
namespace {

// Hinting would fit the shapes to whole pixels and spoil the shifts by parts of one, and an
// embedded bitmap has no outline to move.
constexpr FT_Int32 LoadFlags = FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP;
constexpr float Unit = 64; // FreeType counts in parts of a pixel.

FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library created = nullptr;
        FT_Init_FreeType(&created);
        return created;
    }();
    return library;
}

} // namespace

void TextFont::FreeFace::operator()(FT_Face face) const {
    FT_Done_Face(face);
}

TextFont::TextFont(const PLX_Data& file, int size) {
    FT_Face face = nullptr;
    const auto* bytes = reinterpret_cast<const FT_Byte*>(file.Data());
    if (FT_New_Memory_Face(Library(), bytes, static_cast<FT_Long>(file.Size()), 0, &face) != 0)
        return;
    m_face.reset(face);
    FT_Select_Charmap(face, FT_ENCODING_UNICODE);
    constexpr int DotsPerInch = 72; // Makes the size one in pixels.
    FT_Set_Char_Size(face, 0, size * 64, DotsPerInch, DotsPerInch);
}

const TextFont::Glyph& TextFont::Find(char32_t character) {
    const auto [found, isNew] = m_glyphs.try_emplace(character);
    Glyph& glyph = found->second;
    if (isNew && m_face) {
        glyph.index = FT_Get_Char_Index(m_face.get(), character);
        if (FT_Load_Glyph(m_face.get(), glyph.index, LoadFlags) == 0)
            glyph.advance = static_cast<float>(m_face->glyph->advance.x) / Unit;
    }
    return glyph;
}

float TextFont::GetAdvance(char32_t character, char32_t next) {
    const Glyph& glyph = Find(character);
    FT_Vector kerning = {};
    // Unfitted kerning isn't rounded to whole pixels, like the advances. An advance of 10 with a
    // kerning of -32 units gives 9.5.
    if (next && m_face)
        FT_Get_Kerning(m_face.get(), glyph.index, Find(next).index, FT_KERNING_UNFITTED, &kerning);
    return glyph.advance + static_cast<float>(kerning.x) / Unit;
}

float TextFont::GetWidth(std::u32string_view text) {
    float width = 0;
    for (size_t i = 0; i < text.size(); ++i)
        width += GetAdvance(text[i], i + 1 < text.size() ? text[i + 1] : 0);
    return width;
}

TextFont::Bitmap TextFont::Draw(char32_t character, float shift) {
    // A face has a single slot, which each load overwrites, so a known character is loaded again
    // too. This also undoes the shift of an earlier picture.
    if (!m_face || FT_Load_Glyph(m_face.get(), Find(character).index, LoadFlags) != 0)
        return {};
    const FT_GlyphSlot slot = m_face->glyph;
    // A shift of 0.25 becomes 16 units.
    FT_Outline_Translate(&slot->outline, static_cast<FT_Pos>(shift * Unit), 0);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0)
        return {};
    const FT_Bitmap& bitmap = slot->bitmap;
    m_pixels.clear();
    // The pitch can be larger than the width, so the rows are copied one by one without their
    // padding.
    for (unsigned row = 0; row < bitmap.rows; ++row)
        m_pixels.append(bitmap.buffer + static_cast<ptrdiff_t>(row) * bitmap.pitch, bitmap.width);
    return {m_pixels.data(), static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows), slot->bitmap_left,
            slot->bitmap_top};
}

} // namespace PLX
