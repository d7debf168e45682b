#pragma once

// A list of areas over the world map. Whoever opens it fills the list and sets the area.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;

class CPanelAreaSelect : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::AreaSelect;

    explicit CPanelAreaSelect(CManagerVorlings* manager);

    CGuiListBox m_ListAreas;
    int m_nArea = -1; // the world map goes back to this one when the list is called off

private:
    void OnA(CGuiControl* control, long value);
    void OnB(CGuiControl* control, long value);

    CGuiLabel m_LabelTitle;
    CGuiLabel m_LabelBtnA;
    CGuiLabel m_LabelBtnAText;
    CGuiLabel m_LabelBtnB;
    CGuiLabel m_LabelBtnBText;
};
