/*
 * Takes the events of the list and turns them into selection, scrolling and calls of handlers.
 * Pointer events go to the captured object, or else to the one that HitCheckMouse found, unless
 * they are part of dragging the list. The others first move the selection or the view, then reach
 * the row that is selected by then, and last the list's own handler. Dragging and held directions
 * feed new events into HandleInputEvent, so these take the same path as real ones. A handler may
 * delete the list, hence the checks of a SafePointer between the steps.
 */
#include "gui/controls/CGuiListBox.h"

#include "engine/FrameGlobals.h"
#include "gui/CGuiManager.h"
#include "gui/controls/GuiAxis.h"
#include "input/CActionTrigger.h"

#include <algorithm>

namespace {

enum : int { Backwards = -1, Forwards = 1 };

// A pointer that moves less than this while it is down is still clicking.
constexpr int DragThreshold = 4;

bool CanRepeat(GuiEvent id) {
    return id == GuiEvent::Up || id == GuiEvent::Down || id == GuiEvent::PageUp || id == GuiEvent::PageDown;
}

} // namespace

// The list answers for its rows: it returns itself, and remembers the row or bar under the pointer
// for HandlePointer to pass the event on.
CGuiObject* CGuiListBox::HitCheckMouse(int x, int y) {
    m_pMouseOverObject = nullptr;
    if (!CGuiControl::HitCheckMouse(x, y))
        return nullptr;
    if (m_ScrollBar.m_nFlags.visible)
        m_pMouseOverObject = m_ScrollBar.HitCheckMouse(x, y);
    if (m_pMouseOverObject || !m_InnerExtent.Contains(x, y))
        return this;

    // The selected row wins on the line that it shares with a neighbour.
    x -= m_InnerExtent.left;
    // The rows' extents count from the corner of the item area. With that corner at (40, 20), a
    // pointer at (50, 35) is tested as (10, 15).
    y -= m_InnerExtent.top;
    if (CGuiControl* selected = GetSelectedControl())
        m_pMouseOverObject = selected->HitCheckMouse(x, y);
    for (int index = 0; index < GetCount() && !m_pMouseOverObject; ++index)
        m_pMouseOverObject = m_Items[index]->HitCheckMouse(x, y);
    return this;
}

void CGuiListBox::HandleInputEvent(GuiEvent id, long value) {
    if (id == GuiEvent::PrimaryButton || IsPointerEvent(id))
        return HandlePointer(id, value);

    const SafePointer<CGuiControl> self = this;
    // This comes first, so that the row which has just been selected gets the event, not the one
    // that was left.
    Navigate(id, value);
    if (self && CanRepeat(id))
        Repeat(id, value);
    // Navigate has already used the position. The row and the list's handler get 0 in its place.
    if (id == GuiEvent::ValueChanged)
        value = 0;
    if (CGuiControl* selected = self ? GetSelectedControl() : nullptr)
        selected->HandleInputEvent(id, value);
    if (self)
        CGuiControl::HandleInputEvent(id, value);
}

// --- The pointer.

void CGuiListBox::HandlePointer(GuiEvent id, long value) {
    // A captured object gets the events even when the pointer has moved off it.
    if (m_pCapturedObject)
        m_pMouseOverObject = m_pCapturedObject;
    if (HandleDrag(id, value))
        return;
    const SafePointer<CGuiControl> self = this;
    if (m_pMouseOverObject)
        m_pMouseOverObject->HandleInputEvent(id, value);
    if (self && id == GuiEvent::Wheel)
        TurnWheel();
    if (self)
        CGuiControl::HandleInputEvent(id, value);
}

bool CGuiListBox::IsSliderHeld() const {
    CGuiControl* held = m_pCapturedObject ? m_pCapturedObject->AsCGuiControl() : nullptr;
    return held && held->AsSlider();
}

bool CGuiListBox::HandleDrag(GuiEvent id, long value) {
    const int coordinate = GuiAxis(m_ScrollBar.m_Extent).Along(PointerPosition());
    switch (id) {
    case GuiEvent::Click:
        // A click during a drag ends here, so that letting go doesn't activate a row.
        return m_bDragging;
    case GuiEvent::LeftButtonDown:
        m_bDragging = false;
        m_press = Press{coordinate, m_ScrollBar.m_nCurValue};
        // The scroll bar deals with a press on itself, so the list must not be dragged as well.
        if (m_pMouseOverObject == &m_ScrollBar)
            m_press.reset();
        return false;
    case GuiEvent::MouseMove:
        // The release goes elsewhere when the pointer has left a list that didn't capture it.
        if (!CGuiManager::m_MouseInfo.m_bPrimaryDown &&
            !(CGuiManager::m_MouseInfo.m_nReleased & CGuiMouseInfo::Primary))
            m_press.reset();
        // With a press at 100, a pointer at 103 is still clicking, and at 104 it drags. Once
        // dragging has begun the threshold no longer counts, so the pointer can go back to where
        // it started.
        if (!m_press || !m_nListFlags.scrollBarShown || IsSliderHeld() ||
            (!m_bDragging && std::abs(coordinate - m_press->coordinate) < DragThreshold))
            return false;
        m_bDragging = true;
        // The row loses the pointer here, and so gets neither the moves nor the release that
        // follow.
        m_pMouseOverObject = m_pCapturedObject = nullptr;
        Drag(coordinate - m_press->coordinate);
        return true;
    case GuiEvent::LeftButtonUp:
        m_press.reset();
        if (!std::exchange(m_bDragging, false))
            return false;
        m_pMouseOverObject = nullptr;
        // The parents may still hold the capture for this list, although its own was cleared when
        // the drag began.
        ReleaseMouse(m_pCapturedObject);
        CGuiControl::HandleInputEvent(id, value);
        return true;
    default:
        return false;
    }
}

// Needs m_press to be set. The distance counts from the press and not from the last move, so
// rounding doesn't add up. On a vertical bar, a screen 768 high and one line per page, moving down
// by 40 takes 10 positions off the one at the press; on a screen 1536 high it takes off 5.
void CGuiListBox::Drag(int distance) {
    // The speed was chosen for a screen of 1024 x 768.
    constexpr float PositionsPerUnit = 0.25f, UsualWidth = 1024, UsualHeight = 768;
    const float scale = m_ScrollBar.m_Extent.IsVertical() ? UsualHeight / static_cast<float>(g_nScreenHeight)
                                                          : UsualWidth / static_cast<float>(g_nScreenWidth);
    const float change =
        static_cast<float>(distance) * PositionsPerUnit * scale * static_cast<float>(m_nLinesPerPage);
    const int before = m_ScrollBar.m_nCurValue;
    m_ScrollBar.SetCurValue(m_press->scrollPosition - static_cast<int>(change));
    // Only a position that really changed is reported, and that event then scrolls the rows
    // through Navigate.
    if (m_ScrollBar.m_nCurValue != before)
        HandleInputEvent(GuiEvent::ValueChanged, m_ScrollBar.m_nCurValue);
}

void CGuiListBox::TurnWheel() {
    CGuiMouseInfo& pointer = CGuiManager::m_MouseInfo;
    if (!(pointer.m_nFlags & CGuiMouseInfo::WheelTurned))
        return;
    // The turn is used up even if this list can't scroll, so that it isn't counted twice.
    pointer.m_nFlags &= ~CGuiMouseInfo::WheelTurned;

    const bool up = IsPositive(pointer.m_nWheel);
    const bool hasMore =
        up ? m_ScrollBar.m_nTopValue >= 1 : m_ScrollBar.m_nTopValue < m_ScrollBar.m_nMaxValue;
    if (!m_nListFlags.scrollBarShown || m_ScrollBar.m_nMaxValue < 1 || !hasMore)
        return;
    // An oversized label moves by a line through the same event as a key. Other lists move the top
    // by one row.
    if (IsOversized())
        HandleInputEvent(up ? GuiEvent::Up : GuiEvent::Down, GuiPress);
    else
        ScrollToRow(m_nTop + (up ? Backwards : Forwards));
}

// --- Keys, buttons and the scroll bar.

void CGuiListBox::Navigate(GuiEvent id, long value) {
    // A slider among the rows reports its value with the same event as the scroll bar.
    if (id == GuiEvent::ValueChanged && !IsSliderHeld())
        ScrollToValue(static_cast<int>(value));
    else if ((id == GuiEvent::PageUp || id == GuiEvent::PageDown) && value == GuiPress)
        Page(id == GuiEvent::PageUp ? Backwards : Forwards);
    else if (id == GuiEvent::StepUp || (id == GuiEvent::Up && IsStep(value)))
        Step(Backwards);
    else if (id == GuiEvent::StepDown || (id == GuiEvent::Down && IsStep(value)))
        Step(Forwards);
}

void CGuiListBox::ScrollToValue(int value) {
    if (IsOversized())
        ScrollToLine(value / (m_nOversizedVisible / m_nLinesPerPage) + 1);
    else
        ScrollToRow(value);
}

void CGuiListBox::Page(int direction) {
    if (IsOversized())
        ScrollToLine(m_nOversizedPos + direction * m_nLinesPerPage);
    else
        ScrollToRow(m_nTop + direction * m_nRowsPerPage);
}

void CGuiListBox::Step(int direction) {
    const int count = GetCount();
    // Without a selection the first step only selects the first row, whichever way it goes.
    if (m_nSelected == None && !m_nListFlags.noSelection)
        return SetSelectedControl(0, direction == Forwards && count > 1 ? WithSound : Silently);
    if (IsOversized())
        return ScrollToLine(m_nOversizedPos + direction);
    if (m_nSelected == None)
        return ScrollToRow(m_nTop + direction);

    const int next = m_nSelected + direction;
    if (GetControl(next))
        SetSelectedControl(next, WithSound);
    else if (m_nListFlags.looping && count > 1)
        SetSelectedControl((next + count) % count, WithSound);
}

// The selection moves along, and so keeps its place on the screen.
void CGuiListBox::ScrollToRow(int top) {
    // Among unequal rows the top may already lie beyond the bar's maximum. Taking the larger of
    // both keeps it from jumping back.
    top = std::clamp(top, 0, m_nListFlags.unequal ? std::max(m_ScrollBar.m_nMaxValue, m_nTop) : LastTop());
    const int moved = top - m_nTop;
    m_nTop = top;
    m_nListFlags.anchoredAtTop = true;
    m_nBottom = None;
    // With the top going from 2 to 5, a selected row 4 becomes 7, or the last row if there are
    // fewer. None is left out of the clamp, whose upper limit would be -1 in an empty list.
    const int selected = m_nSelected == None ? None : std::clamp(m_nSelected + moved, 0, GetCount() - 1);
    if (selected != m_nSelected)
        SetSelectedControl(selected, Silently);
    else
        OrganizeControls();
}

void CGuiListBox::ScrollToLine(int position) {
    m_nOversizedPos = position;
    OrganizeControls();
}

void CGuiListBox::Repeat(GuiEvent id, long value) {
    if (IsStep(value)) {
        m_fRepeatTimer = m_fRepeatInterval;
    } else if (std::abs(value) == ACTION_RELEASED) {
        ClearAutoScroll();
    } else if (std::abs(value) == ACTION_HELD && m_fRepeatTimer <= 0) {
        // With a ramp of 1 second and an interval of 0.2, about five steps go by at the first
        // pace. After that a speed-up of 2 would make the interval 0.1, then 0.05.
        m_fRepeatRamp -= m_fRepeatInterval;
        if (m_fRepeatRamp <= 0)
            m_fRepeatInterval /= m_fRepeatSpeedUp;
        // By as much as this step is late, the next one comes earlier, so that the pace is the same at any frame rate.
        const float late = std::max(m_fRepeatTimer, -m_fRepeatInterval);
        const SafePointer<CGuiControl> self = this;
        // Sent as a new press, which enters Repeat again and sets the timer to the full interval.
        // If that is 0.2 and the step was 0.03 late, the next is due in 0.17. The sign of the
        // value is kept.
        HandleInputEvent(id, value > 0 ? GuiPress : -GuiPress);
        if (self)
            m_fRepeatTimer += late;
    }
}

void CGuiListBox::ClearAutoScroll() {
    // An infinite timer never runs out, so a direction that is still held does nothing until it is
    // pressed again.
    m_fRepeatTimer = RepeatOff;
    m_fRepeatInterval = m_fRepeatIntervalInit;
    m_fRepeatRamp = m_fRepeatRampInit;
}
