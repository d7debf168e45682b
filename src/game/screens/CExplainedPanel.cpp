/*
 * Lets focus events drive the help bar: a control that gains the focus shows the text in its user
 * data, and one that loses it brings back the resting text.
 */
#include "game/screens/CExplainedPanel.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/boxes/TeachingPanels.h"

#include <algorithm>

CExplainedPanel::CExplainedPanel(CManagerVorlings* manager, std::optional<uint32_t> restingText)
    : CGuiPanel(manager)
    , m_restingText(restingText) {
    // Read here, before a control of this screen can change the bar. Without a bar the saved text
    // stays empty.
    if (const auto* bar = manager->Find<CPanelHelpBar>())
        m_helpBelow = bar->m_lHelp.m_Text.m_Params.m_sText;
}

void CExplainedPanel::SetToBeDeleted(RemovalTime time) {
    // Only a panel in the modal stack puts the old text back, and it asks for its place before the
    // base class handles the removal.
    if (m_pManager->GetPosInModalStack(this) >= 0)
        Gui().SetHelpBarText(m_helpBelow);
    CGuiPanel::SetToBeDeleted(time);
}

void CExplainedPanel::Explain(CGuiControl& control, uint32_t helpText) {
    control.m_nUserData = helpText;
    control.AddEvent(GuiEvent::FocusIn, this, &CExplainedPanel::OnEnter);
    control.AddEvent(GuiEvent::FocusOut, this, &CExplainedPanel::OnExit);
}

void CExplainedPanel::ShowHelpBar() {
    if (CGuiPanel* bar = Gui().GetHelpBar())
        bar->SetVisible(true);
}

void CExplainedPanel::MoveFocusInRing(std::initializer_list<CGuiControl*> ring, long value) {
    const auto count = std::ssize(ring);
    const auto active = std::ranges::find(ring, m_pActiveControl.Get()) - ring.begin();
    // In a ring of three, a step left from place 0 gives (0 + 2) % 3 = 2. The ring must not be
    // empty.
    const auto next = active == count ? 0 : (active + (value > 0 ? 1 : count - 1)) % count;
    SetActiveControl(ring.begin()[next], WithSound);
}

void CExplainedPanel::OnEnter(CGuiControl* control, long) {
    Gui().SetHelpBarText(static_cast<uint32_t>(control->m_nUserData));
}

void CExplainedPanel::OnExit(CGuiControl*, long) {
    if (m_restingText)
        Gui().SetHelpBarText(*m_restingText);
    else
        Gui().SetHelpBarText(CExoString());
}
