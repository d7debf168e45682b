#pragma once

// A small window for a list of a follower's modes. Nothing fills the list, so any answer only closes it. The
// modes are chosen on the followers' page.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;

class CPanelHenchmanMode : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::HenchmanMode;

    explicit CPanelHenchmanMode(CManagerVorlings* manager);

private:
    void OnAnswer(CGuiControl* control, long value);

    CGamePause m_pause;
    CGuiListBox m_lbModes;
    CGuiLabel m_lOk;
    CGuiLabel m_lOkText;
    CGuiLabel m_lCancel;
    CGuiLabel m_lCancelText;
    CGuiLabel m_lTitle;
};
