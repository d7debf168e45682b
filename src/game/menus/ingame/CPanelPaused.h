#pragma once

// The banner of a game that the player has paused. It also shows the pages of help (input/HelpScreens.h),
// which a tap turns.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

// The picture of the page of help that is to be shown.
CResRef GetCurHelpScreen();

class CPanelPaused : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Paused;

    explicit CPanelPaused(CManagerVorlings* manager);

    // The banner has no picture of the controller.
    void ShowController() {}

    void HandleInputEvent(GuiEvent id, long value) override;
    void Draw(float dt) override;
    // Fades in each time, so that it never stands on the page of the menu that is just closing.
    void SetVisible(bool visible) override;
    void OnPanelRemoved() override;

    CGuiLabel m_help;

private:
    void FadeIn();
    void ResizeHorizontally();
    void SetHelpScreen() { m_help.m_Border.m_Params.SetFillImage(GetCurHelpScreen()); }
    void TurnPage();

    CGuiLabel m_banner;
    CGamePause m_pause;
    float m_fShownTime = 0;
};
