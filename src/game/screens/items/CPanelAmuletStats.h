#pragma once

// Shows the amulet beside the hero's attributes, as they are when the screen opens.

#include "game/screens/items/CPanelAmuletBase.h"

#include <deque>

class CPanelAmuletStats : public CPanelAmuletBase {
public:
    static constexpr Panel Type = Panel::AmuletStats;

    explicit CPanelAmuletStats(CManagerVorlings* manager);

private:
    CGuiLabel& AddLabel(const char* tag);
    // While the layout is being loaded.
    void DisplayStats();
    void OnBackButton(CGuiControl* control, long value);

    CGuiButton m_btnBack;
    std::deque<CGuiLabel> m_labels;
};
