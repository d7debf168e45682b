/*
 * Lays out and draws a text within a border, in three forms. The plain label gives the text the
 * room that its border leaves. The highlighted one fits the text to two borders and draws one of
 * them, chosen by the active flag. The scrolling one takes its height from the text and slides
 * through its window a little in each Draw; the measured font height sets its pace, so the text
 * has to be set before it can move.
 */
#include "gui/controls/CGuiLabel.h"

void CGuiLabel::Initialize(const CGuiExtent& extent, const CGuiTextParams& text,
                           const CGuiBorderParams& border) {
    m_Extent = extent;
    // The border goes first, since the text is fitted into the inner extent that it leaves.
    m_Border.Initialize(extent, border);
    m_Text.Initialize(m_Border.GetInnerExtent(), text);
    IgnoreMouse();
}

void CGuiLabel::Initialize(const CGuiExtent& extent, const CGuiLabel* other) {
    Initialize(extent, other->m_Text.m_Params, other->m_Border.m_Params);
}

void CGuiLabel::Load(CResGFF* layout, CResStruct& fields) {
    m_Text.Load(layout, fields, "TEXT");
    m_Border.Load(layout, fields, "BORDER");
    CGuiControl::Load(layout, fields);
}

void CGuiLabel::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    m_Border.SetExtent(extent);
    m_Text.SetExtent(m_Border.GetInnerExtent());
}

void CGuiLabel::Draw(float dt) {
    Update(dt);
    m_Border.Draw(dt);
    m_Text.Draw(dt);
}

void CGuiLabelHilight::Initialize(const CGuiExtent& extent, const CGuiTextParams& text,
                                  const CGuiBorderParams& border, const CGuiBorderParams& hilight) {
    m_Extent = extent;
    m_Border.Initialize(extent, border);
    m_Hilight.Initialize(extent, hilight);
    m_Text.Initialize(PlaceBorders(extent, {&m_Border, &m_Hilight}), text);
    // The flags that aren't named fall back to their defaults, which undoes the constructor's
    // IgnoreMouse. Focus and visibility survive.
    m_nFlags = {.active = m_nFlags.active, .visible = m_nFlags.visible};
}

void CGuiLabelHilight::Initialize(const CGuiExtent& extent, const CGuiLabelHilight* other) {
    Initialize(extent, other->m_Text.m_Params, other->m_Border.m_Params, other->m_Hilight.m_Params);
}

void CGuiLabelHilight::Load(CResGFF* layout, CResStruct& fields) {
    m_Hilight.Load(layout, fields, "HILIGHT");
    CGuiLabel::Load(layout, fields);
}

void CGuiLabelHilight::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    m_Text.SetExtent(PlaceBorders(extent, {&m_Border, &m_Hilight}));
}

void CGuiLabelHilight::Draw(float dt) {
    Update(dt);
    (m_nFlags.active ? m_Hilight : m_Border).Draw(dt);
    m_Text.Draw(dt);
}

void CGuiLabelScrolling::SetStrRef(uint32_t strRef) {
    m_Text.m_Params.SetStrRef(strRef);
    FitToText();
}

void CGuiLabelScrolling::SetString(const CExoString& text) {
    m_Text.m_Params.SetText(text);
    FitToText();
}

void CGuiLabelScrolling::FitToText() {
    // The width is kept, so it has to be right before the text is set.
    SetExtent({0, 0, m_Extent.width, m_Text.GetIdealHeight(CZypGUIString::OwnWidth)});
    m_nFontHeight = m_Text.GetFontHeight();
    m_nNumLines = m_nFontHeight > 0 ? m_Extent.height / m_nFontHeight : 0;
}

void CGuiLabelScrolling::OnDoneScroll() {
    // The direction is cleared before the call, so a handler can start a new run without having it
    // undone here.
    m_nScrollDirection = Stopped;
    m_done.Call(this, GuiPress);
}

bool CGuiLabelScrolling::HasFurtherToGo() const {
    if (m_Extent.height <= m_ViewPort.height)
        return m_Extent.top >= 0;
    // Upwards, a text 300 high in a window of 100 moves on while its bottom is at 100 or below,
    // and so ends with its top at -201.
    return m_nScrollDirection == Downwards ? m_Extent.top < 0 : m_Extent.Bottom() >= m_ViewPort.height;
}

void CGuiLabelScrolling::Scroll(float dt) {
    // Only whole units move the label, and the rest is carried over. With 2 lines a second, a font
    // height of 16 and a frame of 0.05 seconds this adds 1.6: the label moves by 1 and keeps 0.6.
    m_fScrollFraction += m_fScrollSpeed * static_cast<float>(m_nFontHeight) * dt;
    if (m_fScrollFraction <= 1)
        return;
    const int units = static_cast<int>(m_fScrollFraction);
    m_fScrollFraction -= static_cast<float>(units);
    SetExtent({m_Extent.left, m_Extent.top + m_nScrollDirection * units, m_Extent.width, m_Extent.height});
}

void CGuiLabelScrolling::Draw(float dt) {
    // The handler that OnDoneScroll calls may delete this label, so nothing of it is touched
    // afterwards without a check.
    const SafePointer<CGuiControl> self = this;
    Update(dt);
    if (m_fScrollDelay > 0)
        m_fScrollDelay -= dt;
    else if (HasFurtherToGo())
        Scroll(dt);
    else if (m_nScrollDirection != Stopped)
        OnDoneScroll();
    if (!self)
        return;

    const auto [left, top, width, height] = m_ViewPort;
    if (ZypGUISetupViewport(left, top, width, height, CGuiDrawable::NO_COLOURING, false, 1)) {
        m_Border.Draw(dt);
        m_Text.Draw(dt);
        ZypGUICloseViewport();
    }
}
