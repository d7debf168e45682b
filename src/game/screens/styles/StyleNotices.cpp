/*
 * Builds three small panels from their layouts and closes each by deleting its panel type from the
 * GUI manager. Clicks are bound to a label, while the way back and the right mouse button are
 * bound to the panel itself, so these work whichever control has the focus. Only the popup makes
 * list rows of its own.
 */
#include "game/screens/styles/StyleNotices.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/screens/CExplainedPanel.h"
#include "gui/controls/CGuiButton.h"

CPanelStyleTraining::CPanelStyleTraining(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("styletrain");
    InitControl(m_LabelText, "LabelText");
    StopLoadFromLayout();
    BindClick(m_LabelText, this, &CPanelStyleTraining::OnBack);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelStyleTraining::OnBack);
}

void CPanelStyleTraining::OnBack(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(Type);
}

CPanelStyleTrainingPopup::CPanelStyleTrainingPopup(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    constexpr uint32_t OptionTexts[] = {6621, 6622, 6623};
    constexpr int RowHeight = 25;
    StartLoadFromLayout("styletrainop");
    InitControl(m_LabelReturn, "LabelReturn");
    InitControl(m_ListBoxOptions, "ListBoxOptions");
    StopLoadFromLayout();
    BindClick(m_LabelReturn, this, &CPanelStyleTrainingPopup::OnBack);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelStyleTrainingPopup::OnBack);

    // Without a prototype the popup stays without rows, but it can still be closed, as the closing
    // events are bound by now.
    const CGuiButton* prototype = m_ListBoxOptions.GetProtoItem<CGuiButton>();
    if (!prototype)
        return;
    CGuiExtent extent = prototype->m_Extent;
    // The rows take their place and width from the prototype, but their height from RowHeight.
    extent.height = RowHeight;
    std::vector<CGuiControl*> rows;
    for (const uint32_t text : OptionTexts) {
        auto* row = new CGuiButton;
        row->Initialize(extent, prototype);
        row->m_Text.m_Params.SetStrRef(text);
        rows.push_back(row);
    }
    m_ListBoxOptions.AddControls(rows, {});
    // The first option is selected from the start, without a sound, so that the focus has a row to
    // move from.
    m_ListBoxOptions.SetSelectedControl(0, Silently);
    SetActiveControl(&m_ListBoxOptions, Silently);
}

void CPanelStyleTrainingPopup::OnBack(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(Type);
}

CPanelStyleInfo::CPanelStyleInfo(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("styleinfo");
    m_captions.Load(*this, {"lStyleName", "LabelPower", "LabelSpeed", "LabelDamage", "LabelMagic"});
    InitControl(m_LBDesc, "LBDesc");
    InitControl(m_LabelButtonB, "LabelButtonB");
    InitControl(m_LabelButtonBText, "LabelButtonBText");
    BindClick(m_LabelButtonBText, this, &CPanelStyleInfo::OnB);
    StopLoadFromLayout();
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelStyleInfo::OnB);
    // The scrolling is bound to the panel, since the active control is the button label and not
    // the description.
    m_LBDesc.BindScrolling(*this);
    SetActiveControl(&m_LabelButtonB, Silently);
    Gui().SetHelpBarText(BackHelpText);
}

// The value isn't looked at, so each event bound to this handler closes the panel.
void CPanelStyleInfo::OnB(CGuiControl*, long) {
    Gui().DeletePanel(Type);
}
