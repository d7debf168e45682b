/*
 * Draws a line and edits its text, clamping places because insert and erase of std::string throw
 * beyond the end.
 */
#include "engine/text/objects/CStringItem.h"

#include "engine/text/CZypFont.h"

#include <algorithm>

void CStringItem::Render(CZypFont* font, int x, int y) {
    font->TextOutA(m_text.c_str(), m_visibleLength, x, y);
}

void CStringItem::InsertString(std::string_view text, int at) {
    m_text.insert(std::clamp(at, 0, Length()), text);
}

void CStringItem::DeleteChars(int at, int count) {
    m_text.erase(std::clamp(at, 0, Length()), std::max(count, 0));
}
