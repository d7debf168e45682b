#pragma once

// The engine bench for the GUI and its text: a frame in the GUI layer, and a font whose letters are plain
// blocks. A virtual pixel is one of the screen, until a test sets the scales.

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/gui/CZypGUIImage.h"
#include "engine/gui/CZypGUIString.h"
#include "engine/support/TextureBench.h"
#include "kit/formats/PackedFont.h"

// A block that is 6 wide with a pixel on either side, so its advance is 8.
inline kit::Glyph BlockGlyph(int rows) {
    kit::Glyph glyph{.lead = 1, .width = 6, .trail = 1};
    for (int y = 0; y < rows; y++)
        for (int x = 0; x < glyph.width; x++)
            glyph.At(x, y) = kit::Glyph::FullLevel;
    return glyph;
}

// Lines are 10 apart. 'B' is 4 high, the space is empty, and the rest of ASCII is 8 high.
inline kit::PackedFont BlockFont() {
    kit::PackedFont font{.height = 10};
    for (char32_t character = ' '; character <= '~'; character++)
        font.glyphs[character] = BlockGlyph(character == ' ' ? 0 : character == 'B' ? 4 : 8);
    return font;
}

inline void AddBlockFont(EngineBench& bench, const std::string& name,
                         const kit::PackedFont& font = BlockFont()) {
    for (const auto& [fileName, bytes] : kit::WritePackedFont(name, font))
        bench.AddFile("fonts/" + fileName, bytes);
}

class GuiBench : public TextureBench {
public:
    explicit GuiBench(int width = 64, int height = 64, std::string_view settings = {})
        : TextureBench(width, height, settings) {
        g_ScrXScale = g_ScrYScale = 1;
    }

    void AddFont(const std::string& name, const kit::PackedFont& font = BlockFont()) {
        AddBlockFont(*this, name, font);
    }

    Picture GuiFrame(const std::function<void()>& draw, Color background = {}) {
        return Frame(
            [&] {
                ZypGUIPerFrameSetup();
                ZypGUIStartLayer();
                draw();
                ZypGUIStopLayer();
            },
            background);
    }
};

// White, with its rectangle in the top left corner.
inline std::unique_ptr<CZypGUIString> MakeString(const std::string& text, const char* font, int width,
                                                 int height = 0) {
    std::unique_ptr<CZypGUIString> string(NewCZypGUIString(text.c_str(), font, {1, 1, 1}));
    string->SetSizeBoundingRect(width, height);
    return string;
}
