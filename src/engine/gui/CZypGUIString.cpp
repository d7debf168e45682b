// The text, the font and the rectangle of a GUI string, and its drawing.

#include "engine/gui/CZypGUIStringInternal.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/text/FCString.h"
#include "platform/text/Encodings.h"

namespace {

// DrawLines cuts the drawn text of a line to this many characters, but the line's measured width
// still counts the rest. A line of 200 characters shows its first 127 and is aligned as if all 200
// were there.
constexpr size_t LongestDrawnLine = 127;

} // namespace

CZypGUIString* NewCZypGUIString(const char* text, const char* fontName, const Vector& color) {
    return new CZypGUIStringInternal(text, fontName, color);
}

void ZypFinishGuiStringAsynchReads() {
    CZypGUIStringInternal::ForceAsynchReadsToFinish();
}

CZypGUIStringInternal::CZypGUIStringInternal(const char* text, const char* fontName, const Vector& color)
    : m_scale(WQK_GetFontScale())
    , m_font(m_cCacheFontManager->LoadFont(fontName))
    , m_color(color) {
    // The font slot must be set by now, because SetString hands it to the font manager.
    CZypGUIStringInternal::SetString(text);
}

// --- Text and font.

void CZypGUIStringInternal::SetString(const char* text) {
    PLX::StrCopy(m_text, text, PLX::Utf8ToWide);
    // The terminator is counted here, so "abc" reports 4 and an empty text reports 1.
    m_reportedSize = m_text.size() + 1;
    m_cCacheFontManager->CreateInstance(m_font);
    // An empty list is what tells Draw to wrap again.
    m_lines.clear();
}

// This can only shorten the text. Of ten characters, a size of 4 leaves 4 and a size of 50 leaves
// 10.
short CZypGUIStringInternal::SetStringSize(short size) {
    // Negative sizes become 0 before the conversion to size_t. Otherwise -1 would turn into a huge
    // number and leave the text uncut.
    m_text.resize(std::min<size_t>(m_text.size(), std::max<short>(size, 0)));
    m_reportedSize = m_text.size();
    m_lines.clear();
    return GetStringSize();
}

int CZypGUIStringInternal::SetFontTexture(const char* fontName) {
    // Only a different slot drops the lines, so setting the same font again costs no new wrap.
    if (const int font = m_cCacheFontManager->LoadFont(fontName); font != m_font) {
        m_font = font;
        m_lines.clear();
    }
    return m_font;
}

int CZypGUIStringInternal::GetFontPixelHeight() const {
    return MetaFont() ? FloatToInt(MetaFont()->GetHeight() * WQK_GetFontScale()) : 0;
}

int CZypGUIStringInternal::ForceLoad() {
    // The lock is held until the function returns, so that looking up the cache and loading the
    // characters happen under one lock.
    const auto lock = LockFontLoading();
    CFontCache* cache = m_cCacheFontManager->GetFontCache(m_font);
    // Measuring and drawing use the cache and the meta font without checking them again, so
    // callers must stop when this returns 0.
    if (!cache || !MetaFont())
        return 0;
    cache->LoadChars(m_text.c_str(), MetaFont());
    return 1;
}

// --- The rectangle.

void CZypGUIStringInternal::GetPositionBoundingRect(int& x, int& y) const {
    x = m_x;
    y = m_y;
}

void CZypGUIStringInternal::SetPositionBoundingRect(int x, int y) {
    m_x = x;
    m_y = y;
}

// The cast makes this a division of floats. An x of 160 in a viewport 640 wide gives 0.25, and the
// setter below turns 0.25 back into 160.
void CZypGUIStringInternal::GetPositionBoundingRect(float& x, float& y) const {
    const ZypGUIViewport viewport = ZypGUIGlobals::CurrentViewport();
    x = static_cast<float>(m_x) / viewport.width;
    y = static_cast<float>(m_y) / viewport.height;
}

void CZypGUIStringInternal::SetPositionBoundingRect(float x, float y) {
    const ZypGUIViewport viewport = ZypGUIGlobals::CurrentViewport();
    m_x = FloatToInt(viewport.width * x);
    m_y = FloatToInt(viewport.height * y);
}

void CZypGUIStringInternal::GetSizeBoundingRect(int& width, int& height) const {
    width = m_width;
    height = m_height;
}

void CZypGUIStringInternal::SetSizeBoundingRect(int width, int height) {
    m_width = width;
    m_height = height;
}

void CZypGUIStringInternal::GetSizeBoundingRect(float& width, float& height) const {
    const ZypGUIViewport viewport = ZypGUIGlobals::CurrentViewport();
    width = static_cast<float>(m_width) / viewport.width;
    height = static_cast<float>(m_height) / viewport.height;
}

void CZypGUIStringInternal::SetSizeBoundingRect(float width, float height) {
    const ZypGUIViewport viewport = ZypGUIGlobals::CurrentViewport();
    m_width = FloatToInt(viewport.width * width);
    m_height = FloatToInt(viewport.height * height);
}

// --- Drawing. From here on, distances are pixels of the screen.

void CZypGUIStringInternal::Draw(float alpha) {
    if (!HasTextAndPlace())
        return;
    // Lines that an earlier WrapStrings made are used as they are, even if they were wrapped at
    // another width than the rectangle's.
    if (m_lines.empty())
        WrapStrings(OwnWidth);
    // The list can still be empty after wrapping, when the font isn't usable. The glyphs are asked
    // for even when the lines are old, since the drawing needs them too.
    if (m_lines.empty() || !ForceLoad())
        return;

    // The device's viewport clips the text, and it can't begin off the screen.
    const ZypGUIViewport box = ZypGUIGlobals::CurrentViewport();
    // A box at x 600 that is 100 wide ends at 640 on a screen of that width, so the device gets a
    // viewport 40 wide.
    const int right = std::min(g_nScreenWidth, box.x + box.width);
    const int bottom = std::min(g_nScreenHeight, box.y + box.height);
    // The fields of a device viewport are unsigned, so a negative corner or size would become a
    // huge one.
    if (box.x < 0 || box.y < 0 || right <= box.x || bottom <= box.y)
        return;

    IDirect3DDevice9& device = *D3DRender::cm_lpd3dDevice;
    // The device's viewport is kept here and put back after the lines, so that later drawing isn't
    // clipped to this box.
    D3DVIEWPORT9 outer;
    device.GetViewport(&outer);
    const D3DVIEWPORT9 inner{DWORD(box.x), DWORD(box.y), DWORD(right - box.x), DWORD(bottom - box.y), 0, 1};
    device.SetViewport(&inner);
    DrawLines(box, bottom, PackRoundedColor(m_color, ZypGUIGlobals::Opacity() * alpha));
    device.SetViewport(&outer);
}

float CZypGUIStringInternal::VerticalOffset() const {
    // With a height of 100, three lines of 20 and a scale of 1, the room is 40, so Middle starts
    // at 20 and Bottom at 40. Text taller than the rectangle makes the room negative and starts
    // above it.
    const float room = g_ScrYScale * (m_height - static_cast<float>(GetFontPixelHeight()) * GetNumLines());
    switch (GetAlignmentVertical()) {
    case TextAlignment::Middle:
        return room / 2;
    case TextAlignment::Bottom:
        return room;
    default:
        return 0;
    }
}

int CZypGUIStringInternal::HorizontalOffset(const Line& line) const {
    // A line's width counts the newline that it begins with, though that isn't drawn.
    const float newline = m_text[line.start] == L'\n' ? AdvanceInLine(L'\n').value_or(0) : 0;
    const float room = g_ScrXScale * (static_cast<float>(m_width) - (line.width - newline));
    // A line of 30 in a width of 100 starts at 35 when centred and at 70 when right-aligned, at a
    // scale of 1. A line of 120 starts at -10 when centred, but at 0 when right-aligned, so its
    // beginning stays in the rectangle.
    switch (GetAlignmentHorizontal()) {
    case TextAlignment::Centre:
        return FloatToInt(room / 2);
    case TextAlignment::Right:
        return std::max(0, FloatToInt(room));
    default:
        return 0;
    }
}

// Lines begin on whole pixels, which keeps the letters sharp.
void CZypGUIStringInternal::DrawLines(const ZypGUIViewport& box, int bottom, uint32_t color) const {
    CFontCache* cache = m_cCacheFontManager->GetFontCache(m_font);
    const float lineHeight = GetFontPixelHeight() * g_ScrYScale;
    const float left = std::trunc(m_x * g_ScrXScale) + box.x;
    float exactTop = g_ScrYScale * m_y + box.y + VerticalOffset();
    float top = std::round(g_ScrYScale * m_y) + box.y + std::round(VerticalOffset());

    for (size_t i = 0; i < m_lines.size() && top <= bottom; i++) {
        const Line& line = m_lines[i];
        // Lines that end above the screen are skipped but still move the position on. Those below
        // the box end the loop.
        if (exactTop >= -lineHeight && line.width != 0) {
            // A line ends where the next begins, and the last one runs to the end of the text.
            const size_t end = i + 1 < m_lines.size() ? m_lines[i + 1].start : m_text.size();
            const std::wstring text = m_text.substr(line.start, std::min(end - line.start, LongestDrawnLine));
            DisplayPackedFontTextIfReady(D3DRender::cm_lpd3dDevice, cache, MetaFont(), text.c_str(), color,
                                         left + HorizontalOffset(line), top,
                                         GetFontUnstretchWidth() * m_scale, m_scale);
        }
        exactTop += lineHeight;
        top = std::round(exactTop);
    }
}
