/*
 * Shows the name of one object in a label that fills the panel. SetCurrentSelectedObject does its
 * work only when the object's id changes: it sets the text, fits the height to it and switches the
 * panel's opacity. Brightness is a matter of the label's own scheduler, which Pulse uses too.
 */
#include "game/hud/CPanelCurrentSelectedObject.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/world/CGameObject.h"

namespace {

constexpr int ShiftToLeft = 170;
constexpr int Top = 7;
constexpr float Step = 0.1f;
constexpr float FadeSeconds = 0.125f;

void Brighten(CGuiLabel& label) {
    const float alpha = label.m_Border.m_Params.m_fAlpha;
    // The time shrinks with the way left to go: from 0.6 it takes 0.4 * 0.125 = 0.05 seconds, and
    // from full brightness none.
    label.m_EventScheduler.AddEventFade(alpha, 1, Step, (1 - alpha) * FadeSeconds, 0, GuiEventType::Replace);
}

} // namespace

CPanelCurrentSelectedObject::CPanelCurrentSelectedObject(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_curselobj");
    InitControl(m_lName, "LabelCurSelObj");
    StopLoadFromLayout();
    m_lName.m_Text.m_Params.SetText("");
    m_fAlpha = 0;
    MoveTo(*this, m_Extent.left - ShiftToLeft, Top);
}

void CPanelCurrentSelectedObject::SetExtent(const CGuiExtent& extent) {
    CGuiPanel::SetExtent(extent);
    // The label's extent is relative to the panel, hence the zero corner.
    m_lName.SetExtent({0, 0, extent.width, extent.height});
}

void CPanelCurrentSelectedObject::SetCurrentSelectedObject(CGameObject* object) {
    const CObjectId id = object ? object->GetId() : CObjectId();
    // While the same object stays selected its name isn't read again.
    if (std::exchange(m_nShownObjectId, id) == id)
        return;

    CGuiTextParams& text = m_lName.m_Text.m_Params;
    const bool hadName = !text.m_sText.IsEmpty();
    text.SetText(object ? object->GetFullName().GetString(0) : CExoString());
    // Both no object and an object without a name end here.
    if (text.m_sText.IsEmpty()) {
        if (hadName)
            m_lName.m_EventScheduler.AddEventFade(m_lName.m_Border.m_Params.m_fAlpha, 0, Step, FadeSeconds, 0,
                                                  GuiEventType::Replace);
        return SetAlphaAtOnce(m_EventScheduler, 0);
    }
    m_lName.m_nFlags.visible = true;
    Brighten(m_lName);
    Resize(*this, m_Extent.width,
           HeightOfText(m_lName.m_Text) + m_lName.m_Border.m_Params.GetBorderDim() / 2);
    SetAlphaAtOnce(m_EventScheduler, 1);
}

void CPanelCurrentSelectedObject::Pulse() {
    constexpr float Resting = 0.7f, BrightSeconds = 5;
    if (m_lName.m_Text.m_Params.m_sText.IsEmpty())
        return;
    Brighten(m_lName);
    // Appended, so that the brightening just scheduled survives; the name dims to 0.7 after five
    // seconds.
    m_lName.m_EventScheduler.AddEventFade(1, Resting, Step, FadeSeconds, BrightSeconds, GuiEventType::Append);
}

void CPanelCurrentSelectedObject::Draw(float dt) {
    if (!Gui().GetPanel(Panel::FloatingText))
        CGuiPanel::Draw(dt);
}
