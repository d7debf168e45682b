#pragma once

// A cover with a progress bar, for a short while in which a file is brought in. The game stands still.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

class CManagerVorlings;

class CPanelHideLoad : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::HideLoad;

    explicit CPanelHideLoad(CManagerVorlings* manager);

    // Fills the bar in that time. With `selfDelete` the cover goes a second later.
    void Run(float seconds, bool selfDelete);

private:
    CGuiProgressBar m_pbMain;
    CGuiLabel m_lLoading;
    CGamePause m_pause;
};
