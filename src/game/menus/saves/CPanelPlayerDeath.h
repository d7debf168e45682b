#pragma once

// What the player sees when his hero has died. It leads to the load screen, the latest save or the main menu.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

class CPanelPlayerDeath : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::PlayerDeath;

    explicit CPanelPlayerDeath(CManagerVorlings* manager);

private:
    void OnEnter(CGuiControl* control, long value);
    void OnSelectButton(CGuiControl* control, long value);
    void OnLoadMR(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);

    CGuiLabel m_hint;
    CGuiLabel m_title;
    CGuiButton m_load;
    CGuiButton m_reload;
    CGuiButton m_quit;
};
