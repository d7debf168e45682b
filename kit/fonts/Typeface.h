#pragma once

// A font file of this machine, drawn by FreeType into the glyphs of a packed font.

#include "kit/formats/PackedFont.h"

#include <map>
#include <memory>

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace kit {

// In pixels of the cell.
struct Lettering {
    float size = 24;    // The em.
    int baseline = 24;  // The rows above it.
    float weight = 0;   // This is added to the width of upright strokes.
    float tracking = 0; // This is added to every advance.
    // The ending of the names of other glyphs for the digits, such as ".lnum", where the face has them.
    std::string figures;
};

class Typeface {
public:
    // Throws std::invalid_argument for a file that is no font.
    explicit Typeface(const std::string& path);

    bool Has(char32_t character) const;
    // The number of each character's glyph in the font file. `figures` is that of a Lettering.
    std::map<char32_t, uint32_t> GlyphNumbers(const std::string& figures) const;
    // Throws std::invalid_argument for a glyph that doesn't fit its cell.
    Glyph Draw(char32_t character, const Lettering& lettering);

private:
    struct Closer {
        void operator()(FT_LibraryRec_* library) const;
        void operator()(FT_FaceRec_* face) const;
    };

    std::unique_ptr<FT_LibraryRec_, Closer> m_library;
    std::unique_ptr<FT_FaceRec_, Closer> m_face;
};

} // namespace kit
