/*
 * Handles the layout, input and drawing of three kinds of buttons. SetExtent places the borders
 * with PlaceBorders and gives the caption the area that this returns, and Draw picks the border by
 * the active flag. Input goes from the derived class down to CGuiControl, which calls the bound
 * handler, so the toggling and the sound come before it. Parameters have to be in place before the
 * layout is computed.
 */
#include "gui/controls/CGuiButton.h"

#include "core/base/CExoDebug.h"
#include "gui/LayoutFields.h"

void CGuiButton::Initialize(const CGuiExtent& extent, const CGuiTextParams& text,
                            const CGuiBorderParams& border, const CGuiBorderParams& hilight) {
    m_Extent = extent;
    m_Border.m_Params = border;
    m_Hilight.m_Params = hilight;
    m_Text.Initialize(PlaceBorders(extent, {&m_Border, &m_Hilight}), text);
}

void CGuiButton::Initialize(const CGuiExtent& extent, const CGuiButton* other) {
    Initialize(extent, other->m_Text.m_Params, other->m_Border.m_Params, other->m_Hilight.m_Params);
}

// The drawables are read first, since CGuiControl::Load calls the virtual SetExtent, which lays
// them out with the parameters they have by then.
void CGuiButton::Load(CResGFF* layout, CResStruct& fields) {
    m_Border.Load(layout, fields, "BORDER");
    m_Hilight.Load(layout, fields, "HILIGHT");
    m_Text.Load(layout, fields, "TEXT");
    CGuiNavigable::Load(layout, fields);
}

void CGuiButton::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    m_Text.SetExtent(PlaceBorders(extent, {&m_Border, &m_Hilight}));
}

// The alternate accept counts only where it does the same as the first.
bool CGuiButton::Accepts(GuiEvent id) const {
    if (id != GuiEvent::AlternateAccept)
        return id == GuiEvent::Accept || id == GuiEvent::Click;
    const CGuiControlEvent* first = FindEvent(GuiEvent::Accept);
    const CGuiControlEvent* second = FindEvent(GuiEvent::AlternateAccept);
    // Both events must be bound, to the same target and handler. Otherwise AlternateAccept still
    // goes on to any handler of its own, but without the sound.
    return first && second && first->target.Get() == second->target.Get() &&
           first->handler == second->handler;
}

void CGuiButton::HandleInputEvent(GuiEvent id, long value) {
    if (IsPress(value) && Accepts(id) && m_pParent) {
        if (!m_pParent->AsCGuiPanel() && !m_pParent->AsCGuiListBox())
            CExoDebug::Assert(__LINE__, __FILE__, "CGuiButton::HandleInputEvent - Afoot is a bad thing");
        PlaySound(m_nSound);
    }
    // A handler may delete the button, so nothing here comes after this call.
    CGuiNavigable::HandleInputEvent(id, value);
}

void CGuiButton::Draw(float dt) {
    Update(dt);
    (m_nFlags.active ? m_Hilight : m_Border).Draw(dt);
    m_Text.Draw(dt);
}

void CGuiButtonToggle::Initialize(const CGuiExtent& extent, const CGuiTextParams& text,
                                  const CGuiBorderParams& border, const CGuiBorderParams& hilight,
                                  const CGuiBorderParams& selected, const CGuiBorderParams& hilightSelected) {
    m_Selected.m_Params = selected;
    m_HilightSelected.m_Params = hilightSelected;
    CGuiButton::Initialize(extent, text, border, hilight);
    // The base has placed only its own two borders, so the layout runs again to place all four and
    // fit the caption to them.
    CGuiButtonToggle::SetExtent(extent);
}

// The pointer's static type chooses this overload: given a CGuiButton pointer, the base version
// runs and the selected looks are not copied. Neither version copies m_bSelected or
// m_nToggleEvent.
void CGuiButtonToggle::Initialize(const CGuiExtent& extent, const CGuiButtonToggle* other) {
    Initialize(extent, other->m_Text.m_Params, other->m_Border.m_Params, other->m_Hilight.m_Params,
               other->m_Selected.m_Params, other->m_HilightSelected.m_Params);
}

void CGuiButtonToggle::Load(CResGFF* layout, CResStruct& fields) {
    m_Selected.Load(layout, fields, "SELECTED");
    m_HilightSelected.Load(layout, fields, "HILIGHTSELECTED");
    m_bSelected = LayoutFields(layout, fields).Flag("ISSELECTED");
    CGuiButton::Load(layout, fields);
}

void CGuiButtonToggle::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    m_Text.SetExtent(PlaceBorders(extent, {&m_Border, &m_Hilight, &m_Selected, &m_HilightSelected}));
}

void CGuiButtonToggle::HandleInputEvent(GuiEvent id, long value) {
    // A key also reports that it is held and released, which must not toggle again.
    if ((IsPress(value) || IsStep(value)) && (id == GuiEvent::Click || id == m_nToggleEvent))
        m_bSelected = !m_bSelected;
    CGuiButton::HandleInputEvent(id, value);
}

void CGuiButtonToggle::Draw(float dt) {
    if (!m_bSelected)
        return CGuiButton::Draw(dt);
    // The base Draw calls Update itself, so either path advances the scheduler once.
    Update(dt);
    (m_nFlags.active ? m_HilightSelected : m_Selected).Draw(dt);
    m_Text.Draw(dt);
}

// This clears the icon's parameters, so InitializeIcon has to come afterwards. The button lies at
// the origin until its owner calls SetExtent.
void CGuiIconTextButton::Initialize(const CGuiText& text, const CGuiBorder& border, const CGuiBorder& hilight,
                                    int width, int height, bool pulse) {
    m_Text = text;
    m_Border = border;
    m_Hilight = hilight;
    m_Hilight.m_Params.SetPulsingAlpha(pulse, true, false);
    m_Icon.m_Params = {};
    m_IconHilight.m_Params = {};
    m_IconHilight.m_Params.SetPulsingAlpha(pulse, false, true);
    SetExtent({0, 0, width, height});
}

void CGuiIconTextButton::InitializeIcon(const CResRef& icon, const CResRef& hilight, bool pulse) {
    m_Icon.m_Params.SetFillImage(icon);
    m_IconHilight.m_Params.SetFillImage(hilight);
    m_IconHilight.m_Params.SetPulsingAlpha(pulse, false, true);
}

// The overlay comes first here and the icon third, unlike in the shorter overload; all are
// CResRefs, so the compiler can't catch a swap.
void CGuiIconTextButton::InitializeIcon(const CResRef& overlay, const CResRef& hilight, const CResRef& icon,
                                        bool pulse, FillStyle fillStyle) {
    for (CGuiBorder* layer : {&m_Icon, &m_IconHilight, &m_IconOverlay})
        layer->m_Params.m_nFillStyle = fillStyle;
    m_IconOverlay.m_Params.SetFillImage(overlay);
    InitializeIcon(icon, hilight, pulse);
}

void CGuiIconTextButton::Initialize(const CGuiExtent&, const CGuiTextParams&, const CGuiBorderParams&,
                                    const CGuiBorderParams&) {
    CExoDebug::Assert(__LINE__, __FILE__, "CGuiIconTextLabel::Initialize - don't call this");
}

void CGuiIconTextButton::Initialize(const CGuiExtent&, const CGuiButton*) {
    CExoDebug::Assert(__LINE__, __FILE__, "CGuiInGameItemEntry::Initialize - don't call this");
}

void CGuiIconTextButton::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    // A fixed icon keeps the size that m_Icon already has, so that must be set before the layout.
    const int iconWidth = m_bFixedIconSize ? m_Icon.m_Extent.width : extent.height;
    const int iconHeight = m_bFixedIconSize ? m_Icon.m_Extent.height : extent.height;
    PlaceBorders({extent.left, extent.top, iconWidth, iconHeight}, {&m_Icon, &m_IconHilight, &m_IconOverlay});
    // With left 10, width 200 and height 40 a square icon takes 40 by 40, and the rest starts at
    // 50 and is 160 wide. A fixed icon 32 wide leaves 168 from 42.
    const CGuiExtent rest{extent.left + iconWidth, extent.top, extent.width - iconWidth, extent.height};
    m_Text.SetExtent(PlaceBorders(rest, {&m_Border, &m_Hilight}));
}

void CGuiIconTextButton::Draw(float dt) {
    (m_nFlags.active ? m_Hilight : m_Border).Draw(dt);
    m_Icon.Draw(dt);
    m_IconOverlay.Draw(dt);
    if (m_nFlags.active)
        m_IconHilight.Draw(dt);
    m_Text.Draw(dt);
}
