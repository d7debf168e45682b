/*
 * Places and draws a scroll bar's arrows, trough and thumb, and turns pointer input into events
 * for the parent. SetExtent lays out the parts and PlaceThumb turns the values into pixels;
 * GetValueFromPosition goes the other way during a drag. Pressing the button decides between a
 * drag and a click, and m_swallowsClick carries that decision to the events that follow.
 */
#include "gui/controls/CGuiScrollBar.h"

#include "gui/LayoutFields.h"
#include "gui/controls/GuiAxis.h"

#include <algorithm>

namespace {

// A pointer that strays further to the side lets the thumb jump back.
constexpr int DragReach = 30;

// Measures only across the bar, so a pointer beyond its ends still drags. A vertical bar from 100
// to 116 reaches from 70 to 146.
bool IsWithinReach(const CGuiExtent& bar, GuiPoint pointer) {
    if (bar.IsVertical())
        return pointer.x >= bar.left - DragReach && pointer.x <= bar.Right() + DragReach;
    return pointer.y >= bar.top - DragReach && pointer.y <= bar.Bottom() + DragReach;
}

} // namespace

void CGuiScrollBar::Initialize(const CGuiExtent& extent, const CGuiBorderParams& trough, const CResRef& arrow,
                               const CResRef& thumb) {
    m_Border.Initialize(extent, trough);
    m_Arrow.Initialize(extent, GuiImageValues{arrow});
    m_Thumb.Initialize(extent, GuiImageValues{thumb});
    SetExtent(extent);
}

void CGuiScrollBar::Initialize(const CGuiExtent& extent, const CGuiScrollBar* other) {
    Initialize(extent, other->m_Border.m_Params, other->m_Arrow.m_Params.m_Image,
               other->m_Thumb.m_Params.m_Image);
}

void CGuiScrollBar::Load(CResGFF* layout, CResStruct& fields) {
    const LayoutFields values(layout, fields);
    m_Border.Load(layout, fields, "BORDER");
    m_Arrow.Load(layout, fields, "DIR");
    m_Thumb.Load(layout, fields, "THUMB");
    // Set before the two calls below, which both read it. A negative maximum leaves the old one in
    // place.
    if (const int maximum = values.Int("MAXVALUE"); maximum >= 0)
        m_nMaxValue = maximum;
    SetCurValue(values.Int("CURVALUE"));
    SetVisibleValue(values.Int("VISIBLEVALUE"));
    m_bArrowsOnly = values.Flag("DRAWMODE");
    CGuiControl::Load(layout, fields);
}

void CGuiScrollBar::SetCurValue(int value) {
    // Gives 0 even for a negative maximum, with which std::clamp would have its bounds crossed.
    m_nCurValue = std::max(std::min(value, m_nMaxValue), 0);
    // Lays out even if the value is the same, since a list writes m_nMaxValue directly and the
    // thumb has to follow.
    SetExtent(m_Extent);
}

void CGuiScrollBar::SetVisibleValue(int count) {
    // A count of 0 stands only while the maximum is 0 too; otherwise the thumb would have no
    // length.
    if (count != m_nVisibleValue)
        m_nVisibleValue = count < 0 || (count == 0 && m_nMaxValue != 0) ? 1 : count;
    SetExtent(m_Extent);
}

void CGuiScrollBar::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    const auto [left, top, width, height] = extent;
    const CGuiExtent picture = m_Arrow.GetImageExtent();
    const int arrowHeight = std::min(picture.height, width);
    if (extent.IsVertical()) {
        // Half the height at most, so that the arrows of a short bar don't overlap.
        const int length = std::min(arrowHeight, height / 2);
        const int breadth = std::min(picture.width, width);
        // For a width of 16 this is 5 + 3 = 8, so the trough runs from 4 to 12.
        const int troughWidth = width / 3 + width / 5;
        m_nearArrow = {left + (width - breadth) / 2, top, breadth, length};
        m_Border.SetExtent(
            {left + width / 2 - troughWidth / 2, top + length, troughWidth, height - 2 * length});
    } else {
        const int length = std::min(picture.width, width / 2);
        const int breadth = std::min(arrowHeight, height);
        m_nearArrow = {left, top + (height - breadth) / 2, length, breadth};
        m_Border.SetExtent({left + length, top, width - 2 * length, height});
    }
    // Comes last because the thumb is placed inside the trough set above.
    PlaceThumb();
}

void CGuiScrollBar::PlaceThumb() {
    const CGuiExtent trough = m_Border.GetInnerExtent();
    const GuiAxis axis(m_Extent);
    const int room = axis.Length(trough);
    // With 4 rows visible and a maximum of 6, the thumb takes 4 / 10 of the room: 80 of 200. At
    // value 3 it starts at 120 * 3 / 6 = 60. The wider type keeps the sum from overflowing.
    const int length = m_nMaxValue > 0
                           ? GuiAxis::Share(room, m_nVisibleValue, int64_t{m_nVisibleValue} + m_nMaxValue)
                           : room;
    m_Thumb.SetExtent(axis.Slice(trough, GuiAxis::Share(room - length, m_nCurValue, m_nMaxValue), length));
}

int CGuiScrollBar::GetValueFromPosition(int position) const {
    const GuiAxis axis(m_Extent);
    const int arrow = axis.Length(m_nearArrow);
    // The way the thumb can travel. A bar of 232 at 0, with arrows of 16 and a thumb of 80, leaves
    // 120, so position 76 gives 6 * (76 - 16) / 120 = 3.
    const int range = axis.Length(m_Extent) - axis.Length(m_Thumb.m_Extent) - 2 * arrow;
    return range < 2
               ? 0
               : GuiAxis::Share(m_nMaxValue, position - std::max(axis.Start(m_Extent) + arrow, 0), range);
}

std::optional<CGuiExtent> CGuiScrollBar::ArrowAt(End end) const {
    // Goes by the list's own m_nTopValue, not by the clamped value that places the thumb.
    const bool hasMore = m_nMaxValue >= 1 && (end == End::Near ? m_nTopValue > 0 : m_nTopValue < m_nMaxValue);
    if (m_bArrowsOnly && !hasMore)
        return std::nullopt;
    const GuiAxis axis(m_Extent);
    const int length = axis.Length(m_nearArrow);
    // The offset counts from the near arrow: on a bar of 232 with arrows of 16 the far one starts
    // 216 further on.
    return axis.Slice(m_nearArrow, end == End::Near ? 0 : axis.Length(m_Extent) - length, length);
}

bool CGuiScrollBar::IsOverArrow(End end, GuiPoint point) const {
    const auto arrow = ArrowAt(end);
    return arrow && arrow->Contains(point.x, point.y);
}

void CGuiScrollBar::Draw(float dt) {
    Update(dt);
    if (!m_bArrowsOnly) {
        m_Border.Draw(dt);
        m_Thumb.Draw(dt);
    }
    const uint8_t farFlip = m_Extent.IsVertical() ? GuiFlip::Vertical : GuiFlip::Horizontal;
    for (const End end : {End::Near, End::Far}) {
        if (const auto place = ArrowAt(end)) {
            // One image serves both ends, so flip and place are set anew before each drawing.
            m_Arrow.m_Params.m_nFlip = end == End::Far ? farFlip : uint8_t{GuiFlip::None};
            m_Arrow.SetExtent(*place);
            m_Arrow.Draw(dt);
        }
    }
}

void CGuiScrollBar::HandleInputEvent(GuiEvent id, long value) {
    if (!m_nFlags.visible)
        return;
    // The parent's handlers may destroy this bar, so the base handler runs only if it is still
    // there.
    const SafePointer<CGuiControl> self = this;
    const GuiPoint pointer = PointerPosition();
    // A panel would hand these events straight back, so only a list hears of the held arrows.
    if (IsPointerAction(id) && m_pParent && m_pParent->AsCGuiListBox() && !m_swallowsClick) {
        if (IsOverArrow(End::Near, pointer))
            m_pParent->HandleInputEvent(GuiEvent::Up, value);
        else if (IsOverArrow(End::Far, pointer))
            m_pParent->HandleInputEvent(GuiEvent::Down, value);
    } else if (IsRawPointerEvent(id) && m_pParent && !m_bArrowsOnly) {
        HandleDrag(id, pointer);
    } else if (id == GuiEvent::Click && m_pParent && !m_swallowsClick) {
        HandleClick(pointer);
    }
    if (self)
        CGuiControl::HandleInputEvent(id, value);
}

void CGuiScrollBar::HandleDrag(GuiEvent id, GuiPoint pointer) {
    const GuiAxis axis(m_Extent);
    if (id == GuiEvent::LeftButtonDown) {
        // Stays set until the next press, so neither a held arrow nor the final click acts when a
        // drag ends over an arrow.
        m_swallowsClick = m_Thumb.m_Extent.Contains(pointer.x, pointer.y);
        m_nDragOffset.reset();
        if (m_swallowsClick)
            m_nDragOffset = axis.Along(pointer) - axis.Start(m_Thumb.m_Extent);
        m_nDragStartValue = m_nCurValue;
    } else if (id == GuiEvent::LeftButtonUp) {
        m_nDragOffset.reset();
    } else if (id == GuiEvent::MouseMove && m_nDragOffset && m_pParent->m_pCapturedObject) {
        // Many small moves map to the same value, and the parent hears only of a real change.
        const int before = m_nCurValue;
        SetCurValue(IsWithinReach(m_Extent, pointer)
                        ? GetValueFromPosition(axis.Along(pointer) - *m_nDragOffset)
                        : m_nDragStartValue);
        if (m_nCurValue != before)
            m_pParent->HandleInputEvent(GuiEvent::ValueChanged, m_nCurValue);
    }
}

void CGuiScrollBar::HandleClick(GuiPoint pointer) {
    const GuiAxis axis(m_Extent);
    // The arrows are tested first because they also lie before and after the thumb and would
    // otherwise turn the page.
    const bool onNearArrow = IsOverArrow(End::Near, pointer);
    if (onNearArrow || IsOverArrow(End::Far, pointer)) {
        // A list has stepped already, when the button went down.
        if (!m_pParent->AsCGuiListBox())
            m_pParent->HandleInputEvent(onNearArrow ? GuiEvent::StepUp : GuiEvent::StepDown, GuiPress);
    } else if (!m_bArrowsOnly && axis.Along(pointer) < axis.Start(m_Thumb.m_Extent)) {
        m_pParent->HandleInputEvent(GuiEvent::PageUp, GuiPress);
    } else if (!m_bArrowsOnly && axis.Along(pointer) > axis.End(m_Thumb.m_Extent)) {
        m_pParent->HandleInputEvent(GuiEvent::PageDown, GuiPress);
    }
}
