/*
 * Loads a small window from the "henchmode" layout and gives it one handler for accept, back and
 * both mouse buttons.
 */
#include "game/screens/story/CPanelHenchmanMode.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"

CPanelHenchmanMode::CPanelHenchmanMode(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("henchmode");
    InitControl(m_lbModes, "lbModes");
    InitControl(m_lOk, "lOk");
    InitControl(m_lOkText, "lOkText");
    InitControl(m_lCancel, "lCancel");
    InitControl(m_lCancelText, "lCancelText");
    InitControl(m_lTitle, "lTitle");
    StopLoadFromLayout();
    AddEvent({GuiEvent::Accept, GuiEvent::LeftButtonDown, GuiEvent::Back, GuiEvent::RightButtonDown}, this,
             &CPanelHenchmanMode::OnAnswer);
    SetActiveControl(&m_lbModes, Silently);
}

void CPanelHenchmanMode::OnAnswer(CGuiControl*, long value) {
    // The sender is ignored, so Ok, Cancel and a click anywhere have the same effect, and no
    // choice is stored.
    if (IsPress(value))
        Gui().DeletePanel(this);
}
