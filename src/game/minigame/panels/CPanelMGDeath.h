#pragma once

// After the last ship is lost: fly the level again, or leave it. The game is paused meanwhile.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

class CPanelMGDeath : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::MGDeath;
    explicit CPanelMGDeath(CManagerVorlings* manager);

private:
    void PlaceButtons();
    void OnRetry(CGuiControl* control, long value);
    void OnReturn(CGuiControl* control, long value);

    CGuiLabel m_text;
    CGuiButton m_retry;
    CGuiButton m_return;
    CGamePause m_pause;
};
