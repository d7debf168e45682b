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
    const int size = std::max(static_cast<int>(m_place.size * unit), SmallestSize);
    const int height = 2 * size;
    m_canvas = Canvas(m_device, screenWidth, height, false);
    m_canvas.Begin(m_device);
    const int margin = screenWidth / Margin;
    PLX::PLX_GLDrawTextWrapped(m_text.c_str(), true, size, screenWidth, height, margin, 0,
                               screenWidth - 2 * margin, height, 1, true);

    // On whole pixels, or the letters would be blurred.
    const int top = static_cast<int>(m_place.middle * static_cast<float>(screenHeight)) - size;
    m_area = {0, static_cast<float>(top) / static_cast<float>(screenHeight), 1,
              static_cast<float>(height) / static_cast<float>(screenHeight)};
}

void TextLine::Draw(const Rectangles& rectangles, const D3DXVECTOR4& color) const {
    m_device->SetTexture(0, m_canvas.texture.get());
    SetPixelConstant(m_device, 0, color);
    SetPixelConstant(
        m_device, 1,
        {1.5F / static_cast<float>(m_canvas.width), 1.5F / static_cast<float>(m_canvas.height), 0, 0});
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
