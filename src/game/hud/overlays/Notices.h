#pragma once

// Notices that interrupt the game.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

// The controller is gone. The game stands still until the player answers.
class CGuiInputPanic : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::InputPanic;
    explicit CGuiInputPanic(CManagerVorlings* manager);

private:
    void OnButton(CGuiControl* control, long value);
    void ResizeToFit();

    CGuiLabel m_lPanic;
    CGamePause m_pause;
};

// Saves the game once it has been seen, and stays for some seconds.
class CPanelSaveInProgress : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::SaveInProgress;
    explicit CPanelSaveInProgress(CManagerVorlings* manager);

    void Draw(float dt) override;

    CExoString m_sSaveName;

private:
    CGuiLabel m_lNotice;
    int m_nFramesDrawn = 0;
    bool m_bSaved = false;
    float m_fTimeLeft = 3;
};
