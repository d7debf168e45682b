#include "game/opening/TextLine.h"

#include "platform/opengl/TextDrawing.h"

#include <algorithm>
#include <string_view>

TextLine::TextLine(Loader& loader, IDirect3DDevice9* device, std::string text, const Place& place)
    : m_device(device)
    , m_text(std::move(text))
    , m_place(place)
    , m_shader(loader.PixelShader("text_ps")) {}

void TextLine::Fit(int screenWidth, int screenHeight, float unit) {
    constexpr int SmallestSize = 14;
    constexpr int Margin = 24; // the part of the width that stays free on each side
    constexpr float Finer = 2, LargestSize = 127;
    const int size = std::max(static_cast<int>(m_place.size * unit), SmallestSize);
    // Glyphs are placed on whole pixels, so the text is drawn larger to keep its spacing exact.
    const float scale = std::min(Finer, LargestSize / static_cast<float>(size));
    const auto fine = [&](int length) { return static_cast<int>(static_cast<float>(length) * scale); };
    const int width = fine(screenWidth), height = fine(2 * size), margin = width / Margin;
    m_canvas = Canvas(m_device, width, height, false);
    m_canvas.Begin(m_device);
    PLX::PLX_GLDrawTextWrapped(m_text.c_str(), true, fine(size), width, height, margin, 0, width - 2 * margin,
                               height, 1, true);

    // On whole pixels of the screen, or the letters would be blurred.
    const int top = static_cast<int>(m_place.middle * static_cast<float>(screenHeight)) - size;
    m_area = {0, static_cast<float>(top) / static_cast<float>(screenHeight), 1,
              static_cast<float>(2 * size) / static_cast<float>(screenHeight)};
    constexpr float Seam = 1.5F; // in pixels of the screen
    m_seam = {Seam / static_cast<float>(screenWidth), Seam / static_cast<float>(2 * size), 0, 0};
}

void TextLine::Draw(const Rectangles& rectangles, const D3DXVECTOR4& color) const {
    m_device->SetTexture(0, m_canvas.texture.get());
    SetPixelConstant(m_device, 0, color);
    SetPixelConstant(m_device, 1, m_seam);
    rectangles.Draw(m_shader.get(), m_area, Blend::Over);
}

std::string SpaceOut(const std::string& text) {
    // Blanks of the font itself, which break no line.
    constexpr std::string_view ThinSpace = "\u2009", HairSpace = "\u200A";
    constexpr std::string_view OpenPairs[] = {"VA", "AV", "LV", "AT", "TA", "AY", "LT"};
    std::string spaced;
    for (size_t i = 0; i < text.size(); ++i) {
        spaced += text[i];
        const bool endsLetter = i + 1 < text.size() && (text[i + 1] & 0xC0) != 0x80;
        if (endsLetter)
            spaced +=
                std::ranges::count(OpenPairs, std::string_view(text).substr(i, 2)) ? HairSpace : ThinSpace;
    }
    return spaced;
}
