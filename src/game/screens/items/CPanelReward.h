#pragma once

// The pop-up that lists what the hero has just gained and lost. The game stands still until it is closed, by
// accepting or by a click anywhere.
//
// Whoever opens it adds the rows. It fits itself to them when it is next drawn, and rows that the screen has
// no room for scroll.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;

class CPanelReward : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Reward;

    explicit CPanelReward(CManagerVorlings* manager);

    void AddRewardXP(int experience);
    void AddRewardSilver(int amount);
    // Some items also earn an achievement.
    void AddRewardItem(int item);
    // A temporary style gets no row.
    void AddRewardStyle(uint32_t style);
    // The icon may be empty.
    void AddText(uint32_t strRef, const CExoString& icon);
    void AddDescLabel(const CExoString& text, const CExoString& icon);
    // Adds a row to the list of losses.
    void RemoveItem(int item);

    void Draw(float dt) override;

    CExoString m_sDoneScript; // runs on the player when the pop-up is closed

private:
    using Rows = std::vector<std::unique_ptr<CGuiControl>>;

    void AddButtonToArray(const CExoString& text, const CExoString& icon, Rows& rows);
    // False when the list shows all these rows already.
    static bool Refill(CGuiListBox& list, const Rows& rows);
    void ResizeForCurrentControls();
    void OnPointer(CGuiControl* control, long value);
    void OnUp(CGuiControl* control, long value);
    void OnDown(CGuiControl* control, long value);
    void OnDone(CGuiControl* control, long value);

    CGamePause m_pause;
    CGuiListBox m_lbText;
    CGuiListBox m_lbRemoved;
    CGuiButton m_btnDone;
    CGuiLabel m_lblHeader;
    CGuiLabel m_lblRemoved;
    Rows m_aRewardRows;
    Rows m_aRemovedRows;
};
