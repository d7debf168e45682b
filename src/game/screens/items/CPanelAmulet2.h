#pragma once

// The amulet's page of the in-game menu. Up and down browse the gems, and left and right the four buttons.

#include "game/screens/items/CPanelAmuletBase.h"

class CPanelAmulet2 : public CPanelAmuletBase {
public:
    static constexpr Panel Type = Panel::Amulet;

    explicit CPanelAmulet2(CManagerVorlings* manager);

private:
    void InitLabels(bool hasNothing);
    void InitButtons(bool usable);
    void FadeAmulet();
    void OnButtonLeftRight(CGuiControl* control, long value);

    CGuiButton m_btnSelect;
    CGuiButton m_btnStats;
    CGuiButton m_btnOrganize;
    CGuiButton m_btnBack;
    CGuiLabel m_lblLegend;
    CGuiLabel m_lblAmu;
    CGuiLabel m_lblNoAmulet;
    CGuiLabel m_lblGemList;
    CGuiLabel m_lblGemDsc;
};
