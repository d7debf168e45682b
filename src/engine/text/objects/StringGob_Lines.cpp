// The lines of a text object: changing and wrapping them, and the window of those that are visible.

#include "engine/text/objects/StringGob.h"

#include <algorithm>

// --- Changing lines.

CStringItem& StringGob::NewLine(const char* text, int at) {
    // Only pointers move here, so references to other lines stay valid, which WrapLines and
    // UnWrapLines rely on.
    CStringItem& line = **m_lines.insert(m_lines.begin() + at, std::make_unique<CStringItem>());
    line.SetString(text);
    Measure(line);
    return line;
}

void StringGob::SetText(const char* text) {
    m_lines.clear();
    AddText(text);
    if (m_caret.line >= GetTextLineCount()) {
        // AddText has left at least one line, so this index is valid. FarRight exceeds the line's
        // length, which makes the check below place the caret at its end.
        m_caret.line = GetTextLineCount() - 1;
        m_caret.column = FarRight;
    }
    if (m_lines[m_caret.line]->Length() < m_caret.column)
        PlaceCaret(m_caret.line, m_caret.column, FarRight, false);
}

void StringGob::AddText(const char* text) {
    if (m_lines.empty())
        NewLine(text, 0);
    else
        m_lines.back()->AppendString(text);
    if (m_wraps) {
        WrapLines(GetTextLineCount() - 1);
        ShowAsManyLinesAsYouCan_Temp();
    }
}

void StringGob::AddLine(const char* text) {
    NewLine(text, GetTextLineCount());
    WrapLines(GetTextLineCount() - 1);
    ShowAsManyLinesAsYouCan_Temp();
}

void StringGob::InsertLine(const char* text, int line) {
    NewLine(text, line);
    ShowAsManyLinesAsYouCan_Temp();
}

void StringGob::SetLine(int line, const char* text) {
    const bool appends = line >= GetTextLineCount();
    while (line >= GetTextLineCount())
        NewLine("", GetTextLineCount());
    m_lines[line]->SetString(text);
    MeasureAfresh(*m_lines[line]);
    if (appends)
        ShowAsManyLinesAsYouCan_Temp();
}

void StringGob::DeleteLine(int line) {
    m_lines.erase(m_lines.begin() + line);
    // With a line above the window gone, the same lines stay visible only if the first index moves
    // back too.
    if (line < m_display.firstVisibleLine)
        m_display.firstVisibleLine--;
    m_display.visibleLineCount = std::max(EndOfWindow() - m_display.firstVisibleLine, 0);
}

// --- Wrapping.

void StringGob::Measure(CStringItem& line) {
    if (m_font)
        m_font->CalculateVisibleStringLengthAndWidth(&line, m_maxWidth);
}

// Measuring alone never makes a line lower.
void StringGob::MeasureAfresh(CStringItem& line) {
    line.m_height = line.m_descent = 0;
    Measure(line);
}

// Returns -1 when the box is too narrow for a single character, and otherwise 0.
int StringGob::WrapLines(int first) {
    // Each pass cuts one line where it stops fitting and puts the rest in front of the next, which
    // the following pass measures, until a line keeps all its text.
    for (int index = first;; index++) {
        CStringItem& line = *m_lines[index];
        Measure(line);
        // One space and then one newline after the visible part stay on this line, so the next
        // doesn't start with them. For "one \ntwo" with 3 visible characters, 5 are kept.
        int kept = std::min(line.m_visibleLength, line.Length());
        for (const char separator : {' ', '\n'})
            kept += line.Text()[kept] == separator;
        // Going on would hand the whole text to the next line again and again.
        if (kept == 0 && line.Length() > 0)
            return -1;
        if (kept == line.Length() || GetTextLineCount() >= m_lineLimit || !m_wraps)
            return 0;

        if (!IsLine(index + 1)) {
            CStringItem& added = NewLine("", index + 1);
            added.m_tag = line.m_tag;
            added.m_state = line.m_state;
        }
        // The rest must be copied before the line is cut, as the cut drops it.
        m_lines[index + 1]->PrependString(line.Text().substr(kept));
        line.SetString(line.Text(), kept);
    }
}

void StringGob::UnWrapLines(int index) {
    CStringItem& line = *m_lines[index];
    MeasureAfresh(line);
    if (!IsLine(index + 1) || line.Text()[std::min(line.m_visibleLength, line.Length())] == '\n')
        return;
    CStringItem& next = *m_lines[index + 1];
    // The whole next line is pulled up and emptied, and WrapLines hands back what doesn't fit. If
    // nothing comes back, that line is deleted.
    line.AppendString(next.Text());
    next.SetString("");
    WrapLines(index);
    if (next.Length() == 0)
        DeleteLine(index + 1);
}

// --- The window.

void StringGob::RecalcDisplayData() {
    m_totalHeight = 0;
    for (const auto& line : m_lines) {
        Measure(*line);
        // ScrollToPixel compares its depth with this sum, so it should be current before such a
        // scroll.
        m_totalHeight += line->m_height;
    }
    ShowAsManyLinesAsYouCan_Temp();
}

float StringGob::HeightLimit() const {
    constexpr float LeastHeight = -0.000005f, Tolerance = 0.001f, Unlimited = 10000000;
    // A limit of 0 is a real one, while the initial -0.00001 lies below LeastHeight and means no
    // limit. The tolerance keeps rounding from dropping a line that fits exactly.
    return m_maxHeight > LeastHeight ? m_maxHeight + Tolerance : Unlimited;
}

int StringGob::EndOfWindow() const {
    return std::min(m_display.firstVisibleLine + m_display.visibleLineCount, GetTextLineCount());
}

// A line that doesn't exist has no width.
float StringGob::RoomLeftOf(int line) const {
    return (m_maxWidth - (IsLine(line) ? m_lines[line]->m_visibleWidth : 0)) * m_alignment;
}

void StringGob::ShowAsManyLinesAsYouCan_Temp() {
    // The part of the first line that is scrolled away takes no room in the box, so the limit
    // grows by it.
    const float limit = HeightLimit() + (m_scrollsByPixel ? m_pixelOffset : 0);
    float height = 0;
    // A text that scrolls by pixels also shows the line that crosses the limit.
    const auto takeLines = [&](int line, int step) {
        int count = 0;
        for (; IsLine(line) && height + (m_scrollsByPixel ? 0 : m_lines[line]->m_height) <= limit;
             line += step) {
            height += m_lines[line]->m_height;
            count++;
        }
        return count;
    };
    // Both calls add to the same height, so the second counts the lines above that would fit in
    // the room left over. With a limit of 10, lines of 3 and only two lines from the first visible
    // one on, 2 are visible and 3 fit. The visible height has to be stored between the calls.
    m_display.visibleLineCount = takeLines(m_display.firstVisibleLine, 1);
    m_visibleHeight = height;
    m_display.fittingLineCount = m_display.visibleLineCount + takeLines(m_display.firstVisibleLine - 1, -1);
}

int StringGob::ScrollToLine(int line) {
    line = std::clamp(line, 0, GetTextLineCount());
    // A window that reached the last line may have had room to spare.
    const bool mayGrow = line < m_display.firstVisibleLine && EndOfWindow() == GetTextLineCount();
    m_display.firstVisibleLine = line;
    // Otherwise the old count stays. If the window showed the last 2 lines with room for 4, moving
    // it up needs a new count to fill that room.
    if (mayGrow)
        ShowAsManyLinesAsYouCan_Temp();
    return line;
}

int StringGob::ScrollToPixel(int pixel) {
    m_scrollsByPixel = true;
    m_pixelOffset = 0;
    const float depth = pixel * PixelSize;
    float above = 0;
    for (int line = 0; depth < m_totalHeight && IsLine(line); above += m_lines[line++]->m_height) {
        if (above + m_lines[line]->m_height > depth) {
            m_pixelOffset = depth - above;
            ShowAsManyLinesAsYouCan_Temp();
            ScrollToLine(line);
            return -1;
        }
    }
    // A depth at or past the total height skips the loop and shows the last line from its top, as
    // the offset is still 0.
    ScrollToLine(GetTextLineCount() - 1);
    return -1;
}
