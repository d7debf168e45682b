/*
 * Turns a value into the place of a thumb on a track, and a pointer position back into a value.
 * Changes of value, maximum or extent all end in SetExtent, which lays out the track and thumb
 * again. Input takes two paths: pointer events need the parent's mouse capture and report
 * ValueChanged, while steps change the value and play a sound.
 */
#include "gui/controls/CGuiSlider.h"

#include "gui/LayoutFields.h"
#include "gui/controls/GuiAxis.h"

#include <algorithm>

void CGuiSlider::Initialize(const CGuiExtent& extent, const CGuiBorderParams& border,
                            const CGuiBorderParams& hilight, const CResRef& thumb) {
    m_Border.Initialize(extent, border);
    m_Hilight.Initialize(extent, hilight);
    m_Thumb.Initialize(extent, GuiImageValues{thumb});
    // The thumb has just been given the whole track. Its own length is known only now that its
    // picture is set.
    SetExtent(extent);
}

void CGuiSlider::Initialize(const CGuiExtent& extent, const CGuiSlider* other) {
    Initialize(extent, other->m_Border.m_Params, other->m_Hilight.m_Params, other->m_Thumb.m_Params.m_Image);
}

void CGuiSlider::Load(CResGFF* layout, CResStruct& fields) {
    m_Border.Load(layout, fields, "BORDER");
    m_Hilight.Load(layout, fields, "HILIGHT");
    m_Thumb.Load(layout, fields, "THUMB");
    // The maximum comes first, because SetCurValue cuts the value to it.
    SetMaxValue(LayoutFields(layout, fields).Int("MAXVALUE"));
    SetCurValue(LayoutFields(layout, fields).Int("CURVALUE"));
    CGuiNavigable::Load(layout, fields);
}

void CGuiSlider::SetMaxValue(int maximum) {
    if (maximum < 0 || maximum == m_nMaxValue)
        return;
    m_nMaxValue = maximum;
    SetExtent(m_Extent);
}

void CGuiSlider::SetCurValue(int value) {
    m_nCurValue = std::clamp(value, 0, m_nMaxValue);
    SetExtent(m_Extent);
}

void CGuiSlider::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    m_Border.SetExtent(extent);
    m_Hilight.SetExtent(extent);
    const GuiAxis axis(extent);
    // The thumb can travel the track less its own length. With a track of 200, a thumb of 20 and
    // value 5 of 10, it starts 180 * 5 / 10 = 90 along.
    const int length = std::min(axis.Length(m_Thumb.GetImageExtent()), axis.Length(extent));
    m_Thumb.SetExtent(
        axis.Slice(extent, GuiAxis::Share(axis.Length(extent) - length, m_nCurValue, m_nMaxValue), length));
}

int CGuiSlider::GetValueFromPosition(int position) const {
    const GuiAxis axis(m_Extent);
    // The inverse of the thumb's placing, rounded down: 100 along that track gives 10 * 100 / 180
    // = 5. Positions beyond the travel give 0 or the maximum.
    return GuiAxis::Share(m_nMaxValue, position - axis.Start(m_Extent),
                          axis.Length(m_Extent) - axis.Length(m_Thumb.m_Extent));
}

void CGuiSlider::HandleInputEvent(GuiEvent id, long value) {
    // A handler of ValueChanged may destroy the slider, so the base class gets the event only if
    // it is still there.
    const SafePointer<CGuiControl> self = this;
    if (IsRawPointerEvent(id) && m_pParent)
        HandlePointer(id);
    else if (IsStep(value))
        Step(id);
    if (self)
        CGuiNavigable::HandleInputEvent(id, value);
}

void CGuiSlider::HandlePointer(GuiEvent id) {
    if (id == GuiEvent::LeftButtonDown)
        m_pParent->CaptureMouse(this);
    // Moves count only during a drag that began with a press on this slider.
    if (m_pParent->m_pCapturedObject != this)
        return;
    if (id == GuiEvent::LeftButtonUp)
        m_pParent->ReleaseMouse(this);
    else if (id == GuiEvent::LeftButtonDown || id == GuiEvent::MouseMove)
        FollowPointer();
}

void CGuiSlider::FollowPointer() {
    const int before = m_nCurValue;
    SetCurValue(GetValueFromPosition(GuiAxis(m_Extent).Along(PointerPosition())));
    // Read before the parent is told, so that both receivers get the same value.
    const int value = m_nCurValue;
    if (value == before)
        return;
    const SafePointer<CGuiControl> self = this;
    m_pParent->HandleInputEvent(GuiEvent::ValueChanged, value);
    if (self)
        CallHandler(GuiEvent::ValueChanged, value);
}

void CGuiSlider::Step(GuiEvent direction) {
    const bool vertical = m_Extent.IsVertical();
    const int before = m_nCurValue;
    // A value left above a lowered maximum drops to that maximum on a step either way.
    if (direction == (vertical ? GuiEvent::Down : GuiEvent::Right))
        SetCurValue(before < m_nMaxValue ? before + 1 : m_nMaxValue);
    else if (direction == (vertical ? GuiEvent::Up : GuiEvent::Left))
        SetCurValue(before - 1);
    if (m_nCurValue != before)
        PlaySound(m_nChangeSound);
}

void CGuiSlider::Draw(float dt) {
    Update(dt);
    m_Border.Draw(dt);
    m_Thumb.Draw(dt);
}
