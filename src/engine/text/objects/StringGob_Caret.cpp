// The caret of a text object, and the editing that happens there.

#include "engine/text/objects/StringGob.h"

#include <cstring>

// Turns line numbers, columns and world points into a caret position, and edits the text there. A
// move ends in PlaceCaret, where the font settles column and x from the line's text, or in
// PlaceCaretAtStart, which needs no text and so also serves the place below the last line. Edits
// change the lines first and then pass through SetCaretColumnPos, because the old column may now
// belong to another line.
void StringGob::PlaceCaret(int line, int column, float x, bool passNewlines) {
    m_caret.line = line;
    m_caret.column = column;
    if (m_font)
        m_font->UpdateCaret(&m_caret, GetTextLine(line), x, passNewlines);
}

void StringGob::PlaceCaretAtStart(int line) {
    m_caret.line = line;
    m_caret.column = 0;
    m_caret.x = 0;
}

int StringGob::SetCaretLinePos(int line) {
    if (line == GetTextLineCount() &&
        (m_lines.empty() || (m_lines.back()->EndsWithNewline() && line < m_lineLimit))) {
        PlaceCaretAtStart(line);
        return 1;
    }
    if (!IsLine(line))
        return 0;

    // A caret's x counts from the left end of its own line, so the difference in room keeps it at
    // the same place in the box. With a width of 10 and centred lines of 4 and 8, the rooms are 3
    // and 1, and x goes from 2 to 4.
    PlaceCaret(line, CCaret::NotPlaced, m_caret.x + RoomLeftOf(m_caret.line) - RoomLeftOf(line), false);
    if (line < m_display.firstVisibleLine)
        ScrollToLine(line);
    else if (line >= EndOfWindow())
        ScrollToLine(line - m_display.visibleLineCount + 1);
    return 1;
}

int StringGob::SetCaretColumnPos(int column) {
    int line = m_caret.line;
    if (!IsLine(line)) {
        PlaceCaretAtStart(line);
        return 1;
    }
    // A negative column counts back from the line's start: -1 after a line of 6 characters becomes
    // column 5 of that line.
    while (column < 0) {
        if (line == 0)
            return 0;
        column += m_lines[--line]->Length();
    }
    // The place after a newline is the start of the next line.
    while (IsLine(line + 1) && column + m_lines[line]->EndsWithNewline() > m_lines[line]->Length())
        column -= m_lines[line++]->Length();
    PlaceCaret(line, std::min(column, m_lines[line]->Length()), FarRight, true);
    return 1;
}

int StringGob::MoveCaretTo(Vector worldPoint) {
    const Vector point = WorldPose().ApplyInverse(worldPoint);
    const float depth = m_pixelOffset - point.y;
    int line = m_display.firstVisibleLine;
    for (float top = RoomAbove(); line < EndOfWindow() && top + m_lines[line]->m_height <= depth;)
        top += m_lines[line++]->m_height;

    if (IsLine(line)) {
        PlaceCaret(line, CCaret::NotPlaced, point.x - RoomLeftOf(line), false);
        return 1;
    }
    if (m_lines.empty())
        PlaceCaretAtStart(0);
    else
        PlaceCaret(GetTextLineCount() - 1, CCaret::NotPlaced, FarRight, false);
    return 0;
}

int StringGob::InsertTextAtCaret(const char* text) {
    const int index = m_caret.line;
    if (IsLine(index)) {
        CStringItem& line = *m_lines[index];
        line.InsertString(text, m_caret.column);
        WrapLines(index);
        if (!m_wraps)
            line.SetString(line.Text(), line.m_visibleLength);
    } else if (index == GetTextLineCount() && index < m_lineLimit) {
        NewLine(text, index);
        WrapLines(index);
    } else {
        return 0;
    }
    ShowAsManyLinesAsYouCan_Temp();
    // If wrapping kept 5 characters here, column 4 plus 3 inserted ones is 7, which becomes column
    // 2 of the next line.
    SetCaretColumnPos(m_caret.column + std::strlen(text));
    return 1;
}

int StringGob::DeleteTextAtCaret(int count) {
    const int index = m_caret.line;
    if (!IsLine(index))
        return 0;
    if (m_caret.column == 0 && count >= m_lines[index]->Length()) {
        DeleteLine(index);
    } else {
        m_lines[index]->DeleteChars(m_caret.column, count);
        UnWrapLines(index);
    }
    SetCaretColumnPos(m_caret.column);
    return 1;
}
