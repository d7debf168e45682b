/*
 * Lays out a list box: the border, the scroll bar beside it, and the rows inside. SetExtent places
 * the frame and ends in OrganizeControls, which measures the rows if the remeasure flag is set and
 * then picks one of three layouts: rows of equal height, one oversized control, or rows with their
 * own heights. Measuring has to come first, since it sets the row height, the page size and the
 * bar's range that placing relies on. Rows out of view are placed too, above or below the inner
 * area. The scroll position is m_nTop, a row index, except for an oversized control, which uses
 * m_nOversizedPos, counted from 1.
 */
#include "gui/controls/CGuiListBox.h"

#include "core/base/Log.h"
#include "gui/controls/CGuiLabel.h"

#include <algorithm>

namespace {

// Meant for positive numbers: 250 by 16 gives 265 / 16 = 16, where plain division would drop the
// last, partly filled line.
int DivideRoundingUp(int number, int divisor) {
    return (number + divisor - 1) / divisor;
}

// The result stays 0 if no row asks for any height; both measuring methods then give up before
// they divide.
int LargestIdealHeight(std::span<CGuiControl* const> rows) {
    int height = 0;
    for (CGuiControl* row : rows)
        height = std::max(height, row->GetIdealHeight());
    return height;
}

} // namespace

void CGuiListBox::SetExtent(const CGuiExtent& extent) {
    constexpr int HintSize = 32;
    m_Extent = extent;
    // Passing false keeps SetScrollBarExtent from calling SetExtent again without end. The bar
    // goes first because the border gets the width that the bar, cut down to the list's width if
    // need be, leaves over.
    SetScrollBarExtent(m_ScrollBar.m_Extent.width, false);
    PlaceBorder();
    m_nListFlags.remeasure = true;
    OrganizeControls();

    const CGuiExtent &bar = m_ScrollBar.m_Extent, &border = m_Border.m_Extent;
    // On a bar 16 wide the offset is (16 - 32) / 2 = -8, so the hint sticks out by 8 on both
    // sides.
    m_ArrowHint.SetExtent({bar.left + (bar.width - HintSize) / 2, border.top + (border.height - HintSize) / 2,
                           HintSize, HintSize});
}

void CGuiListBox::PlaceBorder() {
    const int barWidth = m_ScrollBar.m_Extent.width;
    const int left = m_Extent.left + (m_nListFlags.scrollBarOnLeft ? barWidth : 0);
    // The bar's width is set aside even while the bar is hidden, so rows keep their width when it
    // comes and goes.
    m_Border.SetExtent({left, m_Extent.top, m_Extent.width - barWidth, m_Extent.height});
    m_InnerExtent = m_Border.GetInnerExtent();
}

void CGuiListBox::SetScrollBarExtent(int width, bool relayout) {
    // While the list has no width the call does nothing, relayout included. The bar keeps its old
    // width, which the next SetExtent passes in again.
    if (m_Extent.width == 0)
        return;
    if (width > m_Extent.width) {
        CExoDebug::Warning(
            __LINE__, __FILE__,
            "CGuiListBox::SetScrollBarExtent - the scroll bar really can't be wider than the list box");
        width = m_Extent.width;
    }
    const int left = m_nListFlags.scrollBarOnLeft ? m_Extent.left : m_Extent.Right() - width;
    m_ScrollBar.SetExtent({left, m_Extent.top, width, m_Extent.height});
    if (relayout)
        SetExtent(m_Extent);
}

void CGuiListBox::SetScrollBarOnLeft(bool onLeft) {
    if (std::exchange(m_nListFlags.scrollBarOnLeft, onLeft) != onLeft)
        SetScrollBarExtent(m_ScrollBar.m_Extent.width, true);
}

void CGuiListBox::SetPadding(int padding) {
    if (m_nPadding > m_InnerExtent.width / 2 || m_nPadding > m_InnerExtent.height / 2)
        return CExoDebug::Warning(__LINE__, __FILE__,
                                  "CGuiListBox::SetPadding - uh, where is the control going to go exactly?");
    m_nPadding = static_cast<uint8_t>(padding);
    m_nListFlags.remeasure = true;
    OrganizeControls();
}

// Without relayout the value stays unchecked until OrganizeControls clamps it. If a remeasure is
// pending, measuring resets m_nTop to 0 and the value is lost.
void CGuiListBox::SetTopVisible(int top, bool relayout) {
    m_nTop = top;
    if (relayout)
        OrganizeControls();
}

// The padding counts once: with 100 inside and a padding of 4, a row of 97 is oversized and one of
// 96 is not.
bool CGuiListBox::IsOversized() const {
    return GetCount() > 0 && !m_nListFlags.unequal && m_nItemHeight + m_nPadding > m_InnerExtent.height;
}

int CGuiListBox::LastTop() const {
    return std::max(GetCount() - m_nRowsPerPage, 0);
}

// The maximum goes first because SetVisibleValue reads it. The bar's current value may exceed the
// new maximum until ShowScrollPosition clamps it.
void CGuiListBox::SetScrollRange(int maximum, int visible) {
    m_ScrollBar.m_nMaxValue = std::max(maximum, 0);
    m_ScrollBar.SetVisibleValue(visible);
}

// Needs the range to be set already. m_nTopValue takes the position unclamped and decides which
// arrows have more to show, while SetCurValue clamps the value that places the thumb.
void CGuiListBox::ShowScrollPosition(int position) {
    m_ScrollBar.m_nTopValue = position;
    m_ScrollBar.SetCurValue(position);
    m_ScrollBar.m_nFlags.visible = m_nListFlags.scrollBarShown =
        m_ScrollBar.m_nMaxValue >= 1 || IsOversized();
}

// Item extents count from the corner of the inner area, unlike those of the bar and the border,
// which share the coordinates of m_Extent.
void CGuiListBox::PlaceItem(int index, int top, int height) {
    m_Items[index]->SetExtent({m_nPadding, top, m_InnerExtent.width - 2 * m_nPadding, height});
}

void CGuiListBox::OrganizeControls() {
    m_ScrollBar.m_nFlags.visible = m_nListFlags.scrollBarShown = false;
    if (GetCount() == 0) {
        if (std::exchange(m_nListFlags.remeasure, false)) {
            SetScrollRange(0, 1);
            ShowScrollPosition(0);
        }
        return;
    }
    // A failed measurement leaves remeasure set, so the next call tries again.
    if (m_nListFlags.remeasure && !(m_nListFlags.unequal ? MeasureUnequal() : MeasureEqual())) {
        SetScrollRange(0, 1);
        return ShowScrollPosition(0);
    }
    m_nListFlags.remeasure = false;
    m_nTop = std::clamp(m_nTop, 0, GetCount() - 1);

    if (m_nListFlags.unequal)
        return OrganizeUnequal();
    if (IsOversized())
        return OrganizeOversized();
    // Keeps the selection on the page: with 4 rows per page and row 7 selected, m_nTop must lie in
    // 4 to 7. A negative lower bound does no harm, as m_nTop is at least 0 by now.
    if (m_nSelected != None)
        m_nTop = std::clamp(m_nTop, m_nSelected - m_nRowsPerPage + 1, m_nSelected);
    ShowScrollPosition(m_nTop);
    PlaceEqualRows();
}

// --- Rows of equal height.

bool CGuiListBox::MeasureEqual() {
    // Puts back the extents that PlaceItem has overwritten before asking for ideal heights.
    // m_SavedExtents must therefore hold an entry for each item, in the same order.
    for (int index = 0; index < GetCount(); ++index)
        m_Items[index]->SetExtent(m_SavedExtents[index]);
    m_nItemHeight = LargestIdealHeight(m_Items);
    m_nTop = 0;
    if (m_nItemHeight == 0)
        return false;

    // A row that fits only without the padding below it still makes a page.
    m_nRowsPerPage = std::max((m_InnerExtent.height - m_nPadding) / (m_nPadding + m_nItemHeight), 1);
    // 10 rows at 4 per page give a range of 6 with 4 visible. With noSelection the range is at
    // least 1, which keeps the bar shown even if the rows fit.
    if (IsOversized())
        MeasureOversized();
    else if (m_nListFlags.noSelection)
        SetScrollRange(std::max(LastTop(), 1), 1);
    else
        SetScrollRange(LastTop(), std::min(m_nRowsPerPage, GetCount()));
    return true;
}

void CGuiListBox::PlaceEqualRows() {
    const int step = m_nPadding + m_nItemHeight;
    // With 110 inside, a padding of 4 and 4 rows of 20, 110 - 4 - 96 leaves 10: each row in view
    // gets 2 more and the first two another 1, so the page ends exactly at 110. A lone row that
    // fits only without its lower padding would make this negative, hence the 0.
    const int spare = std::max(m_InnerExtent.height - m_nPadding - m_nRowsPerPage * step, 0);
    // Rows above the page get no spare room, so whole steps lead back to row 0 and row m_nTop
    // lands at the padding.
    int top = m_nPadding - m_nTop * step;
    for (int index = 0; index < GetCount(); ++index) {
        int height = m_nItemHeight;
        // The rows in view share the room that is left over.
        if (const int row = index - m_nTop; row >= 0 && row < m_nRowsPerPage)
            height += spare / m_nRowsPerPage + (row < spare % m_nRowsPerPage);
        PlaceItem(index, top, height);
        top += height + m_nPadding;
    }
}

// --- One label that is higher than the list.

void CGuiListBox::MeasureOversized() {
    const int area = std::max(m_InnerExtent.height, 1);
    const CGuiLabel* label = m_Items[0]->AsLabel();
    const int lineHeight = label ? label->m_Text.GetFontHeight() : 0;
    if (lineHeight > 0) {
        // An area of 100 with lines of 16 holds 6 whole lines, 96 in height, so no page ends in a
        // cut line.
        m_nLinesPerPage = std::max(area / lineHeight, 1);
        m_nOversizedVisible = m_nLinesPerPage * lineHeight;
        // A height of 250 becomes 16 lines, 256. Rounding can only raise it, so IsOversized still
        // holds afterwards.
        m_nItemHeight = DivideRoundingUp(m_nItemHeight, lineHeight) * lineHeight;
    } else {
        LogLine("%s", label ? "!!! An oversized label without font height!\n"
                            : "!!! An oversized control that doesn't use a label!!");
        m_nLinesPerPage = 1;
        m_nOversizedVisible = area;
    }
    if (m_nLinesPerPage == 1)
        SetScrollRange(m_nItemHeight, area);
    else
        SetScrollRange(m_nItemHeight - m_nOversizedVisible, m_nOversizedVisible);
}

int CGuiListBox::LastOversizedPosition() const {
    if (m_InnerExtent.height <= 0)
        return 1;
    // The inner quotient gives back the line height, or the whole area without one. 16 lines at 6
    // per page leave positions 1 to 11.
    const int lines = DivideRoundingUp(m_nItemHeight, m_nOversizedVisible / m_nLinesPerPage);
    return std::max(lines - m_nLinesPerPage + 1, 1);
}

void CGuiListBox::OrganizeOversized() {
    if (GetCount() > 1)
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CGuiListBox::OrganizeOversized - this is not intended to be used with more than "
                           "one control at this point");
    const int last = LastOversizedPosition();
    m_nOversizedPos = std::clamp(m_nOversizedPos, 1, last);
    const int linesAbove = m_nOversizedPos - 1;
    // The last position aligns the control's lower end with the list instead of counting lines. It
    // also covers the case of a single position, where last - 1 below would divide by 0.
    if (m_nOversizedPos == last) {
        ShowScrollPosition(m_ScrollBar.m_nMaxValue);
        PlaceItem(0, m_InnerExtent.height - m_nItemHeight - m_nPadding, m_nItemHeight);
    } else {
        // At position 3, with lines of 16 and a padding of 4, 32 are hidden and the control starts
        // at -28. The bar shows 2 * (256 - 96) / 10 = 32.
        const int hidden = linesAbove * (m_nOversizedVisible / m_nLinesPerPage);
        ShowScrollPosition(
            static_cast<int>(int64_t{linesAbove} * (m_nItemHeight - m_nOversizedVisible) / (last - 1)));
        PlaceItem(0, linesAbove == 0 ? 0 : m_nPadding - hidden, m_nItemHeight);
    }
}

// --- Rows that keep their own heights.

bool CGuiListBox::MeasureUnequal() {
    constexpr int Tolerance = 5;
    // The last row's height is left out unless it is the only row.
    m_nItemHeight = LargestIdealHeight(std::span(m_Items).first(std::max(GetCount() - 1, 1)));
    m_nTop = 0;
    m_nBottom = None;
    m_nListFlags.anchoredAtTop = true;
    if (m_nItemHeight == 0)
        return false;
    m_nRowsPerPage = std::max((m_Extent.height + Tolerance) / m_nItemHeight, 1);
    // The bar's maximum is the first top row that brings the last row wholly into view.
    SetScrollRange(FindUnequalTop(GetCount() - 1, true), m_nRowsPerPage);
    return true;
}

int CGuiListBox::GetTopForVisibleUnequal(int index) const {
    return FindUnequalTop(index, m_nListFlags.hidesCutRows);
}

// Walks up from the row until the room is used up. With 100 inside, a padding of 4 and rows of 30,
// the room of 102 takes three steps of 34: for row 9 the answer is 7, or 6 if a cut row may show
// at the top. A row too high for the list is its own top.
int CGuiListBox::FindUnequalTop(int index, bool hidesCutRows) const {
    constexpr int Tolerance = 6; // by which the rows may overflow
    if (index < 0)
        return index;
    index = std::min(index, GetCount() - 1);
    int room = m_InnerExtent.height + Tolerance - m_nPadding;
    for (int row = index; row >= 0; --row) {
        room -= m_nPadding + m_Items[row]->m_Extent.height;
        if (room < 0)
            return hidesCutRows && row != index ? row + 1 : row;
    }
    return 0;
}

bool CGuiListBox::IsControlFullyInView(const CGuiControl* control) const {
    const int index = IndexOf(control);
    return index != None && GetTopForVisibleUnequal(index) <= m_nTop;
}

void CGuiListBox::OrganizeUnequal() {
    // The row count may have shrunk since m_nBottom was set, and PlaceUnequalRows uses it as an
    // index.
    m_nBottom = std::min(m_nBottom, GetCount() - 1);
    if (m_nSelected != None)
        FollowSelectionUnequal();
    PlaceUnequalRows();

    // Only now is it known whether the row at the top has pushed the selection out at the bottom.
    if (m_nSelected > m_nBottom && !m_nListFlags.hidesCutRows && !m_bSelectFromPointer) {
        // The selection now lies below m_nBottom, so this pass makes it the bottom row and anchors
        // the layout there.
        FollowSelectionUnequal();
        PlaceUnequalRows();
    }
    ShowScrollPosition(m_nTop);
}

// A selection above the page becomes its top row, one below it the bottom row. Otherwise the top
// moves down just far enough to show it, and not at all if the pointer made the selection.
void CGuiListBox::FollowSelectionUnequal() {
    const bool isBelow = !m_nListFlags.hidesCutRows && m_nBottom != None && m_nSelected > m_nBottom;
    m_nListFlags.anchoredAtTop = m_nSelected < m_nTop || !isBelow;
    if (m_nSelected < m_nTop)
        m_nTop = m_nSelected;
    else if (isBelow)
        m_nBottom = m_nSelected;
    else if (!m_bSelectFromPointer)
        m_nTop = std::max(m_nTop, GetTopForVisibleUnequal(m_nSelected));
}

void CGuiListBox::PlaceUnequalRows() {
    const auto rowAt = [this](int index) -> const CGuiExtent& { return m_Items[index]->m_Extent; };
    const bool fromTop = m_nListFlags.anchoredAtTop || m_nBottom < 0;
    const int anchor = fromTop ? m_nTop : m_nBottom;
    int top = fromTop ? m_nPadding : m_InnerExtent.height - rowAt(anchor).height - m_nPadding;
    // Goes back from the anchor to row 0: with row 2 at 4 and rows of 30 and 50 above it, row 0
    // starts at 4 - 34 - 54 = -84.
    for (int index = 0; index < anchor; ++index)
        top -= rowAt(index).height + m_nPadding;
    for (int index = 0; index < GetCount(); ++index) {
        PlaceItem(index, top, rowAt(index).height);
        top += rowAt(index).height + m_nPadding;
    }

    // The page grows from the anchor over the neighbours that fit whole. The anchor counts as
    // shown even if it doesn't fit.
    m_nTop = m_nBottom = anchor;
    while (fromTop && m_nBottom + 1 < GetCount() && rowAt(m_nBottom + 1).Bottom() <= m_InnerExtent.height)
        ++m_nBottom;
    while (!fromTop && m_nTop > 0 && rowAt(m_nTop - 1).top >= 0)
        --m_nTop;
}
