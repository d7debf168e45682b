#pragma once

// The small list that opens over the style cross while a direction is held. The style that is picked goes
// into that direction's quick slot, and in a fight the hero switches to it. The game stands still meanwhile.

#include "game/app/CGamePause.h"
#include "game/hud/Captions.h"
#include "game/hud/Panel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;

class CPanelStyleSelectQuick2 : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::StyleSelectQuick;

    explicit CPanelStyleSelectQuick2(CManagerVorlings* manager);

    // Selects the row of that style, if there is one.
    void SetCurrentStyleID(int style);
    // The list rises from the lower left corner of this place on the screen.
    void SetOriginExtent(CGuiExtent origin);

    void Draw(float dt) override;
    void SetToBeDeleted(RemovalTime time) override;

    int m_nDirection = 0; // the quick slot that is filled

private:
    static constexpr int VisibleRows = 4;

    void InitData();
    void LoadListBox();
    void ResyncIcons();
    void HoldCross();
    void StepVertically(bool up);

    void OnA(CGuiControl* row, long value);
    void OnB(CGuiControl* control, long value);
    void OnEnter(CGuiControl* row, long value);
    void OnUp(CGuiControl* control, long value);
    void OnDown(CGuiControl* control, long value);

    Captions m_captions;
    CGuiListBox m_lbStyles;
    std::array<CGuiLabel, VisibleRows> m_lIcons;
    std::array<CGuiLabel, VisibleRows> m_lLevels;
    CGuiButton m_btnCancel;
    CGamePause m_Pause;
    std::vector<int> m_lstData; // the styles, in the order of the rows
    bool m_bResyncIcons = true;
    bool m_bCrossFadeCancelled = false;
};
