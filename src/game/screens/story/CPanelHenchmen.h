#pragma once

// The followers' page of the in-game menu, on which the player chooses who comes along, and whether that one
// attacks or supports.
//
// The page knows a follower by an id: its slot, except that each form of the twofold follower has the id of
// the slot that stands for it.

#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/screens/CExplainedPanel.h"
#include "gui/controls/CGuiLabel.h"

#include <array>

class CSoundCue;

class CPanelHenchmen : public CExplainedPanel {
public:
    static constexpr Panel Type = Panel::Henchmen;

    // Without a player the page leaves at once.
    explicit CPanelHenchmen(CManagerVorlings* manager);

    // Plays what a chosen follower says, which may outlast the page.
    static CSoundCue& GetQuoteCue();

private:
    static constexpr int ButtonCount = 14;

    // Null for a follower that has no place on the page.
    CGuiButton* GetButton(int id);
    void InitButtons();
    void InitFollowerButtons();
    void BindEvents();
    void SetupPortraits();
    void SetDescription(int id);
    void UpdateSelectedLabel();
    void UpdateCombatModeLabel(int id);
    void TakeAlong(int id);

    void OnEnter(CGuiControl* control, long value);
    void OnSelect(CGuiControl* control, long value);
    void OnHenchModeChange(CGuiControl* control, long value);
    void OnWheelUp(CGuiControl*, long) { m_lbDesc.Scroll(true); }
    void OnWheelDown(CGuiControl*, long) { m_lbDesc.Scroll(false); }

    std::array<CGuiButton, ButtonCount> m_followerButtons; // each has its follower's id as its user data
    CGuiButton m_btnAttack;
    CGuiButton m_btnSupport;
    CGuiButton m_btnBack;
    CGuiLabel m_lSelect; // frames the follower who is along
    CGuiLabel m_lMode;
    DescriptionBox m_lbDesc;
    CGuiLabel m_lLegend;
    CGuiLabel m_lHen;
};
