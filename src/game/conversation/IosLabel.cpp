/*
 * Measures and draws wrapped text with the platform's font, over an optional image. Boxes stay in
 * GUI units up to the calls into PLX, where Across and Down turn them into pixels. IosLabel keeps
 * a filtered text and draws it with a style that is made anew for each frame. BalanceLines stores
 * an indent which Draw then uses, so it has to run again when the text, the extent or the font
 * changes.
 */
#include "game/conversation/IosLabel.h"

#include "core/base/CExoDebug.h"
#include "engine/FrameGlobals.h"
#include "engine/gui/CZypGUIImage.h"
#include "engine/gui/ZypGUI.h"
#include "engine/textures/CZypTexture.h"
#include "platform/opengl/TextDrawing.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <string>

namespace {

int Across(int units) {
    return FloatToInt(static_cast<float>(units) * g_ScrXScale);
}

int Down(int units) {
    return FloatToInt(static_cast<float>(units) * g_ScrYScale);
}

} // namespace

CExoString FilterString(bool flatten, const CExoString& text, size_t size) {
    std::string out;
    for (const char* next = text.CStr(); *next; ++next) {
        const bool isLineEnd = *next == '\n';
        const std::string_view piece = isLineEnd && flatten ? "  " : std::string_view(next, 1);
        // One byte is kept free for the terminator, so a size of 2048 lets 2047 bytes through. The
        // first piece that doesn't fit ends the copy, so nothing after it can slip in.
        if (out.size() + piece.size() >= size)
            break;
        // "a\n\n\nb" becomes "a\n\nb". When flattening, no line end gets into `out`, so this drops
        // nothing.
        if (!isLineEnd || !out.ends_with("\n\n"))
            out += piece;
    }
    while (out.ends_with('\n'))
        out.pop_back();
    return out.c_str();
}

void IosControl::DrawImage(CZypGUIImage* image, const CGuiExtent& box, float alpha) {
    if (!image)
        return;
    ZypTextureMakeCurrent();
    ZypGUIDrawData data;
    data.SetExtent(box.left, box.top, box.width, box.height);
    data.SetColor(NoGuiColor, alpha);
    image->Draw(data);
}

void IosControl::DrawTextWrapped(const CExoString& text, const CGuiExtent& box, const TextStyle& style) {
    const ZypGUIViewport viewport = ZypGUIGlobals::CurrentViewport();
    // The viewport's corner is already in pixels, so the box alone is scaled.
    PLX::PLX_GLDrawTextWrapped(text.CStr(), true, style.fontSize, g_nScreenWidth, g_nScreenHeight,
                               viewport.x + Across(box.left), viewport.y + Down(box.top), Across(box.width),
                               Down(box.height), style.maximumLines, style.centred);
}

// Takes off the same padding as DrawTextWithBackground and passes the same number of lines. If the
// two differed, the size found here wouldn't be the one that is drawn.
int IosControl::GetFittingFontSize(const CExoString& text, const CGuiExtent& box, const TextStyle& style) {
    const auto [padX, padY] = style.padding;
    return PLX::PLX_GLGetWrappedTextSize(text.CStr(), true, style.fontSize, Across(box.width - 2 * padX),
                                         Down(box.height - 2 * padY), style.maximumLines);
}

void IosControl::DrawTextWithBackground(bool clip, CZypGUIImage* image, const CExoString& text,
                                        const CGuiExtent& box, const TextStyle& style) {
    DrawImage(image, box);
    // The GUI's viewports cut off images, but the platform knows nothing of them.
    const ZypGUIViewport viewport = ZypGUIGlobals::CurrentViewport();
    // This has to live until the text is drawn at the end of the function. Declared inside the
    // `if`, it would be gone before that.
    std::optional<PLX::TextRows> rows;
    if (clip)
        rows.emplace(g_nScreenWidth, g_nScreenHeight, viewport.y, viewport.height);
    const auto [padX, padY] = style.padding;
    DrawTextWrapped(text, {box.left + padX, box.top + padY, box.width - 2 * padX, box.height - 2 * padY},
                    style);
}

IosLabel::IosLabel()
    : m_pBackground(LoadPicture("ipho_dialog")) {}

IosLabel::~IosLabel() = default;

std::unique_ptr<CZypGUIImage> IosLabel::LoadPicture(const char* name) {
    return std::unique_ptr<CZypGUIImage>(name ? NewCZypGUIImage(name) : nullptr);
}

void IosLabel::SetImage(const char* name) {
    m_pBackground = LoadPicture(name);
}

void IosLabel::SetFontSize(int size, float padScaleX, float padScaleY) {
    m_nFontSize = size;
    m_fPadScaleX = padScaleX;
    m_fPadScaleY = padScaleY;
}

// The indent is added to the padding across, as it is and without the pad scale. Text height is
// left alone.
IosControl::TextStyle IosLabel::StyleWithIndent(int indent) const {
    constexpr float PaddingX = 15;
    constexpr float PaddingY = 8;
    const GuiPoint padding{FloatToInt(PaddingX * m_fPadScaleX) + indent, FloatToInt(PaddingY * m_fPadScaleY)};
    return {m_nFontSize, padding, m_nTextOption, m_bTextFlag};
}

// First finds the size at which the text fits without an indent, then the fewest lines that keep
// this size, then the widest indent that still keeps both. Narrower lines at the same count come
// out more even.
void IosLabel::BalanceLines() {
    const int size = GetFittingFontSize(m_sString, m_Extent, StyleWithIndent(0));
    int lines = 0;
    const auto keepsSize = [&](int indent) {
        TextStyle style = StyleWithIndent(indent);
        style.maximumLines = lines;
        return GetFittingFontSize(m_sString, m_Extent, style) == size;
    };
    // Ends at m_nTextOption at the latest, as the style is then the one that gave `size`. The
    // lambda sees each new value because it holds `lines` by reference.
    while (!keepsSize(0))
        ++lines;
    // The search by halves relies on an indent that is too wide staying so when it grows. A width
    // of 300 gives the indents 0 to 149, and the max keeps at least 0 among them.
    const auto indents = std::views::iota(0, std::max(m_Extent.width / 2, 1));
    // The point found is the first indent that fails, so the one before it is taken: if 0 to 40
    // keep the size, it is 41 and the result is 40. The loop above has shown that 0 passes, so
    // this can't become -1.
    m_nIndent = static_cast<int>(std::ranges::partition_point(indents, keepsSize) - indents.begin()) - 1;
}

void IosLabel::Draw(float dt) {
    Update(dt);
    DrawTextWithBackground(false, m_pBackground.get(), m_sString, m_Extent, StyleWithIndent(m_nIndent));
}

void IosLabel::PlayClickSound() {
    if (!FindPanel())
        CExoDebug::Assert(__LINE__, __FILE__, "IosLabel::PlayClickSound() The control is in no panel");
    PlaySound(m_nSound);
}
