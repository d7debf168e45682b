// How a GUI string breaks into lines, and the size that it would like to have.

#include "engine/gui/CZypGUIStringInternal.h"

#include "core/math/Scalars.h"
#include "engine/FrameGlobals.h"
#include "engine/text/WordWrap.h"

#include <algorithm>

namespace {

// Lines stay this much narrower than the width that they are wrapped at.
constexpr int WrapMargin = 6;
constexpr int NarrowestIdealWidth = 30;
constexpr int IdealWidthTolerance = 5;
// No line is as wide as this, and sums of such widths stay within an int.
constexpr int Unlimited = 1 << 28;

int WholeWidth(float width) {
    return std::clamp(FloatToInt(std::ceil(width)), -Unlimited, Unlimited);
}

} // namespace

std::optional<float> CZypGUIStringInternal::Advance(wchar_t character) const {
    const CMetaFont& font = *MetaFont();
    const CharInfo* glyph = m_cCacheFontManager->GetFontCache(m_font)->GetChar(font.PairOf(character));
    if (!glyph || glyph->IsLoading())
        return std::nullopt;
    return font.ScaleOf(character) * GetFontUnstretchWidth() * (m_scale * glyph->Advance());
}

std::optional<float> CZypGUIStringInternal::AdvanceInLine(wchar_t character) const {
    const std::optional<float> own = Advance(character);
    return own == 0 ? MetaFont()->GetHeight() / 2 : own;
}

float CZypGUIStringInternal::AdvanceFrom(size_t start) const {
    float sum = 0;
    for (const wchar_t character : std::wstring_view(m_text).substr(start))
        if (character != L'\n')
            sum += Advance(character).value_or(0);
    return sum;
}

auto CZypGUIStringInternal::BreakIntoLines(int width) const -> Lines {
    constexpr size_t NoBreak = 0;
    const float limit = static_cast<float>(width) - WrapMargin;
    const wchar_t* text = m_text.c_str();

    Lines lines{{0, 0}};
    size_t breakAt = NoBreak; // The last place where this line may break.
    float lineWidth = 0, widthSinceBreak = 0;
    for (size_t i = 0; i < m_text.size(); i++) {
        const std::optional<float> known = AdvanceInLine(text[i]);
        if (!known)
            return lines;
        const float advance = *known;
        const bool newline = text[i] == L'\n';
        if (newline && i + 1 == m_text.size())
            break;
        if (newline || WordWrap_CanBreakLineAt(text + i, text + lines.back().start)) {
            breakAt = i;
            widthSinceBreak = 0;
        }

        if (newline || lineWidth + advance >= limit) {
            // A word that is too long for a line breaks where it overflows.
            const bool forced = breakAt == NoBreak;
            if (forced)
                widthSinceBreak = 0;
            lines.back().width = FloatToInt(lineWidth - widthSinceBreak);
            lines.push_back({forced ? i + newline : breakAt + IsBlankChar(text[breakAt]), 0});
            breakAt = NoBreak;
            lineWidth = widthSinceBreak;
            while (IsBlankChar(text[i]) && IsBlankChar(text[i + 1]))
                i++;
        }
        lineWidth += advance;
        widthSinceBreak += advance;
    }
    lines.back().width = FloatToInt(lineWidth);
    return lines;
}

auto CZypGUIStringInternal::LinesAt(int width) -> Lines {
    if (!HasTextAndPlace())
        return m_lines;
    return ForceLoad() ? BreakIntoLines(width == OwnWidth ? m_width : width) : Lines();
}

void CZypGUIStringInternal::WrapStrings(int width) {
    if (!HasTextAndPlace())
        return;
    if (width == OwnWidth)
        width = m_width;
    // The message screen has many long texts, and asks to wrap them again and again.
    if (g_fullScreenModal && width >= 1 && width == m_lastWrapWidth && !m_lines.empty())
        return;
    m_lastWrapWidth = g_fullScreenModal ? width : NoWrapWidth;
    m_lines = LinesAt(width);
}

int CZypGUIStringInternal::GetIdealPixelHeight(int width) {
    const size_t count = width == OwnWidth && !m_lines.empty() ? m_lines.size() : LinesAt(width).size();
    return static_cast<int16_t>(count) * GetFontPixelHeight();
}

int CZypGUIStringInternal::GetIdealPixelWidth(int maxLines) {
    if (!ForceLoad())
        return 0;
    const size_t allowed = std::max(maxLines, 1);
    const int guess = std::max(WholeWidth((std::ceil(AdvanceFrom(0)) + 1) / allowed), NarrowestIdealWidth);
    const Lines lines = LinesAt(guess);
    if (lines.size() <= allowed)
        return guess;

    const int lastTwoLines = WholeWidth(AdvanceFrom(lines[lines.size() - 2].start));
    if (lastTwoLines < IdealWidthTolerance)
        return guess + lastTwoLines;
    return SearchWidth(guess + 1, guess + lastTwoLines + IdealWidthTolerance, allowed);
}

int CZypGUIStringInternal::SearchWidth(int least, int most, size_t maxLines) {
    while (least <= most) {
        const int middle = (least + most) / 2;
        if (LinesAt(middle).size() > maxLines)
            least = middle + 1;
        else if (middle - least > IdealWidthTolerance)
            most = middle;
        else
            return middle;
    }
    // No width will do when the text itself has more lines. The best is one at which none of them breaks.
    const int widest = std::ranges::max(LinesAt(Unlimited), {}, &Line::width).width;
    return std::min(widest, Unlimited) + WrapMargin + 1;
}
