#pragma once

// Shows what the hero carries, one kind of item at a time. It changes nothing in the game.
//
// Whoever opens it adds the kinds that it offers. Until then it shows all items.

#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/screens/BrowsedList.h"
#include "game/screens/CExplainedPanel.h"
#include "gui/controls/CGuiLabel.h"

class CPanelInventory : public CExplainedPanel {
public:
    static constexpr Panel Type = Panel::Inventory;
    static constexpr uint32_t PlotItemsText = 128067;

    enum class eFilter { None = 0, All = 1, Plot = 2, Improvements = 3, MiniGameWeapons = 4 };

    explicit CPanelInventory(CManagerVorlings* manager);

    // The first that is added is shown.
    void AddFilter(eFilter filter);
    void SetTitle(uint32_t strRef) { m_lblTitle.m_Text.m_Params.SetStrRef(strRef); }

private:
    eFilter GetNextFilter() const;
    void ApplyFilter(eFilter filter);
    void CheckFilterButton();
    void BuildItemList();
    // Null without a prototype.
    std::unique_ptr<CGuiControl> CreateListControl(uint16_t item);

    void OnItemSelect(CGuiControl* row, long value);
    void OnA(CGuiControl* control, long value);
    void OnB(CGuiControl* control, long value);

    eFilter m_eCurrentFilter = eFilter::None;
    std::vector<eFilter> m_aFilters;
    CGuiButton m_btnFilter;
    CGuiButton m_btnBack;
    BrowsedList m_lbItems;
    DescriptionBox m_lbDesc;
    CGuiLabel m_lblTitle;
    CGuiLabel m_lblFilter;
    CGuiLabel m_lblFilterBack;
    CGuiLabel m_lblA;
    CGuiLabel m_lblAText;
    CGuiLabel m_lblB;
    CGuiLabel m_lblBText;
};
