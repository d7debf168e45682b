/*
 * Shows a value as a bar inside a border. Load and the setters store the numbers and leave the
 * rest to SetExtent, which works out the bar's length and either places it at once or queues a
 * slide on m_Progress.
 */
#include "gui/controls/CGuiProgressBar.h"

#include "gui/LayoutFields.h"
#include "gui/controls/GuiAxis.h"

#include <algorithm>

void CGuiProgressBar::Initialize(const CGuiExtent& extent, const CGuiBorderParams& border,
                                 const CGuiBorderParams& progress) {
    m_Border.Initialize(extent, border);
    m_Progress.Initialize(extent, progress);
    SetExtent(extent);
    IgnoreMouse();
}

void CGuiProgressBar::Initialize(const CGuiExtent& extent, const CGuiProgressBar* other) {
    Initialize(extent, other->m_Border.m_Params, other->m_Progress.m_Params);
}

void CGuiProgressBar::Load(CResGFF* layout, CResStruct& fields) {
    const LayoutFields values(layout, fields);
    m_Border.Load(layout, fields, "BORDER");
    m_Progress.Load(layout, fields, "PROGRESS");
    // The maximum has to come first, because SetCurValue clamps to it and it starts at 0.
    SetMaxValue(values.Int("MAXVALUE"));
    SetCurValue(values.Int("CURVALUE"));
    m_bStartFromLeft = values.Flag("STARTFROMLEFT", true);
    CGuiControl::Load(layout, fields);
}

void CGuiProgressBar::SetMaxValue(int maximum) {
    if (maximum < 0 || maximum == m_nMaxValue)
        return;
    m_nMaxValue = maximum;
    SetExtent(m_Extent, 0);
}

void CGuiProgressBar::SetCurValue(int value, float seconds) {
    value = std::clamp(value, 0, m_nMaxValue);
    // Returning here also lets a running slide finish, which SetExtent without a time would
    // cancel.
    if (value == m_nCurValue)
        return;
    m_nCurValue = value;
    SetExtent(m_Extent, seconds);
}

void CGuiProgressBar::SetExtent(const CGuiExtent& extent, float seconds) {
    constexpr int ShortestSliver = 3; // The little that is left must not look like nothing.
    m_Extent = extent;
    m_Border.SetExtent(extent);
    const CGuiExtent inner = m_Border.GetInnerExtent();
    const GuiAxis axis(extent);
    const int room = axis.Length(inner);
    int length = m_nMaxValue > 0 ? GuiAxis::Share(room, m_nCurValue, m_nMaxValue) : room;
    // A value of 1 out of 1000 in a room of 200 comes to less than one pixel but still gets 3.
    if (m_nCurValue > 0)
        length = std::max(length, std::min(room, ShortestSliver));
    // A bar of 50 in a room of 200 starts at 150 when it grows from the far end.
    const CGuiExtent bar = axis.Slice(inner, m_bStartFromLeft ? 0 : room - length, length);

    CGuiEventScheduler& slides = m_Progress.m_EventScheduler;
    // The border has moved already; only the bar slides, starting from its present extent.
    if (seconds != 0)
        return slides.AddEventMove(m_Progress.m_Extent, bar, seconds, 0, GuiEventType::Append);
    // A slide that went on would end at a length that is no longer true.
    slides.CleanLists(CGuiEventScheduler::Moves);
    m_Progress.SetExtent(bar);
}

void CGuiProgressBar::Draw(float dt) {
    Update(dt);
    m_Border.Draw(dt);
    m_Progress.Draw(dt);
}
