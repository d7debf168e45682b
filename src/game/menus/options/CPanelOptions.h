#pragma once

// The list of the screens of settings. Its last entry quits the game, or in the front end shows the credits.
// It is a page of the in-game menu, and stands alone in the front end and in the minigame.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;

class CPanelOptions : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Options;

    explicit CPanelOptions(CManagerVorlings* manager);

    void SetToBeDeleted(RemovalTime time) override;

private:
    void FillList();
    void OnControlSelect(CGuiControl* control, long value);
    void OnListUp(CGuiControl*, long value) { MoveFocus(true, value); }
    void OnListDown(CGuiControl*, long value) { MoveFocus(false, value); }
    void MoveFocus(bool up, long value);
    void OnSelectButton(CGuiControl* control, long value);
    void AskToQuit();
    void OnQuitConfirmation(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);

    static inline int iLastKnownIndex = 0;

    CGuiButton m_back;
    CGuiLabel m_title;
    CGuiListBox m_entries;
    CGuiLabel m_description;
    CGuiLabel m_legend;
    CGuiLabel m_caption;
    CGamePause m_pause;
};
