/*
 * Declares the legend panel, which holds an icon and a name for each kind of note.
 */
#pragma once

// Tells what the icons on the maps mean.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

class CPanelMapLegend : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::MapLegend;

    explicit CPanelMapLegend(CManagerVorlings* manager);

private:
    // Also the range of rows read from the table: the layout needs lIcon0 to lIcon6 and lName0 to
    // lName6.
    static constexpr int Rows = 7;

    void OnBackButton(CGuiControl* control, long value);

    CGuiLabel m_Title;
    std::array<CGuiLabel, Rows> m_Icons;
    std::array<CGuiLabel, Rows> m_Names;
    CGuiButton m_BackButton;
};
