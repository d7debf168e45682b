#pragma once

// Begins a new game with the hero of one that was played to its end. The choice of heroes stays open behind
// it, and shows the one whose save is selected.

#include "game/hud/Panel.h"
#include "game/menus/newgame/NewGameScreen.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

class SavedFields;

class CPanelMaster : public NewGameScreen {
public:
    static constexpr Panel Type = Panel::Master;

    explicit CPanelMaster(CManagerVorlings* manager);

    void PostCreation() override;

private:
    void FillGamesList();
    // False when the save has no hero.
    bool ShowHero(const SavedFields& hero);
    void OnControlUp(CGuiControl*, long value) { MoveInList(GuiEvent::Up, value); }
    void OnControlDown(CGuiControl*, long value) { MoveInList(GuiEvent::Down, value); }
    void MoveInList(GuiEvent direction, long value);
    void OnGameChange(CGuiControl* control, long value);
    void OnEnter(CGuiControl* control, long value);
    void OnAccept(CGuiControl* control, long value);
    void OnAcceptConfirm(CGuiControl* control, long value);
    void OnCancel(CGuiControl* control, long value);

    CGuiListBox m_games;
    CGuiButton m_accept;
    CGuiButton m_cancel;
    CGuiButton m_styles;
    std::array<CGuiLabel, StatCount> m_statNumbers;
    std::array<CGuiLabel, StatCount> m_poolNumbers;
    CGuiLabel m_alignment;
    CGuiLabel m_money;
    int32_t m_nSelectIndex = -1; // the hero who was shown before
};
