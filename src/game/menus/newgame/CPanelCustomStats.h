#pragma once

// The first step in making a hero of one's own: the player shares ten points out among body, mind and spirit.

#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/menus/newgame/NewGameScreen.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

class CPanelCustomStats : public NewGameScreen {
public:
    static constexpr Panel Type = Panel::CustomStats;

    explicit CPanelCustomStats(CManagerVorlings* manager);

    // The screen starts from these stats, and writes its result there.
    void SetCustomData(std::shared_ptr<CCustomizeData> data);

private:
    struct StatRow {
        CGuiProgressBar bar; // its value is the stat
        CGuiButton selector;
        CGuiLabel number;
        CGuiLabel pool;
    };

    void InitRow(size_t stat);
    void BindEvents();
    // Null when the control is no selector.
    StatRow* RowOf(const CGuiControl* selector);
    int PointsLeft() const;
    bool MoveStat(int delta);
    void Refresh();
    void PlaceArrows(const CGuiControl* selector);

    void OnLeft(CGuiControl* control, long value);
    void OnRight(CGuiControl* control, long value);
    void OnArrowClick(CGuiControl* control, long value);
    void OnMouseWheel(CGuiControl* control, long value);
    void OnEnter(CGuiControl* control, long value);
    void OnHelp(CGuiControl* control, long value);
    void OnA(CGuiControl* control, long value);
    void OnB(CGuiControl* control, long value);

    std::array<StatRow, StatCount> m_rows;
    CGuiLabel m_points;
    DescriptionBox m_description;
    CGuiButton m_less;
    CGuiButton m_more;
    CGuiButton m_accept;
    CGuiButton m_back;
    CGuiButton m_help;
    std::shared_ptr<CCustomizeData> m_pCustomData;
};
