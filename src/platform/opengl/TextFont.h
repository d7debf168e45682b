#pragma once

// A TrueType font in one size: widths and pictures of its characters.

#include <cstdint>
#include <map>
#include <memory>
#include <string_view>

#include "platform/files/Data.h"

struct FT_FaceRec_;

namespace PLX {

class TextFont {
public:
    // One byte a pixel, rows from the top down, without gaps. Valid until the next picture is asked for.
    struct Bitmap {
        const uint8_t* pixels = nullptr;
        int width = 0;
        int height = 0;
        int left = 0; // from the pen to the left edge
        int top = 0;  // from the baseline up to the upper edge
    };

    // The font file's bytes have to outlive the font. What isn't a font has characters without width.
    TextFont(const PLX_Data& file, int size);
    bool IsUsable() const { return m_face != nullptr; }

    // From one character's start to the next one's; the neighbour counts for the kerning, 0 for none.
    float GetAdvance(char32_t character, char32_t next);
    float GetWidth(std::u32string_view text);
    Bitmap Draw(char32_t character, float shift); // to the right, by a part of a pixel

private:
    struct Glyph {
        unsigned index;
        float advance;
    };

    struct FreeFace {
        void operator()(FT_FaceRec_* face) const;
    };

    const Glyph& Find(char32_t character);

    std::unique_ptr<FT_FaceRec_, FreeFace> m_face;
    std::map<char32_t, Glyph> m_glyphs;
    std::basic_string<uint8_t> m_pixels;
};

} // namespace PLX
