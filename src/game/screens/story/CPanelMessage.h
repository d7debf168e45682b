#pragma once

// The lines of conversation that the player has heard, the newest last. One that has a recording can be heard
// again.
//
// The journal opens it, and the GUI manager keeps it. No other panel but the help bar is drawn meanwhile.

#include "core/math/Vector.h"
#include "game/screens/BrowsedList.h"
#include "game/screens/CExplainedPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "sound/CSoundCue.h"

class CVOSoundBank;

class CPanelMessage : public CExplainedPanel {
public:
    explicit CPanelMessage(CManagerVorlings* manager);
    ~CPanelMessage() override;

    void OnPanelAdded() override;
    void OnPanelRemoved() override;

    CSoundCue m_VoiceCue;

private:
    void FillList(const CGuiButton& prototype);
    void StopVoice();

    void OnButtonEnter(CGuiControl* row, long value);
    void OnButtonExit(CGuiControl* row, long value);
    void OnSelectButton(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);
    void OnPageUp(CGuiControl*, long value) { TurnPage(GuiEvent::PageUp, value); }
    void OnPageDown(CGuiControl*, long value) { TurnPage(GuiEvent::PageDown, value); }
    void TurnPage(GuiEvent direction, long value);

    CGuiButton m_HearButton;
    CGuiButton m_BackButton;
    CGuiLabel m_Title;
    BrowsedList m_Lines;
    SafePointer<CVOSoundBank> m_pVoiceBank;
    Vector m_HilightColor{};
};
