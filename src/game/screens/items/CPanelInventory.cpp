/*
 * Lists the hero's items of one category and describes the selected one. ApplyFilter is the
 * centre: it stores the category, sets the captions and rebuilds the rows, and both AddFilter and
 * the filter button go through it. The categories on offer are kept in the order in which they
 * were added, and the button steps through them in a ring. Selecting a row looks up its
 * description in the item table.
 */
#include "game/screens/items/CPanelInventory.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"

namespace {

using eFilter = CPanelInventory::eFilter;

constexpr uint32_t FilterHelp = 71768;

struct Category {
    // A category without a type shows nothing unless it is the one for all items, so a default
    // Category matches no item.
    bool Shows(ItemType item) const { return filter == eFilter::All || (type && item == *type); }

    eFilter filter{};
    std::optional<ItemType> type;
    uint32_t name = 0;
    uint32_t buttonText = GuiTextValues::NoStrRef; // names the category that comes next
};

constexpr Category Categories[] = {
    {eFilter::All, {}, 128066},
    {eFilter::Plot, ItemType::Plot, CPanelInventory::PlotItemsText},
    {eFilter::Improvements, ItemType::Improvement, 128068, 77647},
    {eFilter::MiniGameWeapons, ItemType::MiniGameWeapon, 118965, 98207},
};

// A filter that isn't in the table gives an empty category, with no type, and so an empty list.
Category CategoryOf(eFilter filter) {
    const auto found = std::ranges::find(Categories, filter, &Category::filter);
    return found != std::end(Categories) ? *found : Category{};
}

} // namespace

CPanelInventory::CPanelInventory(CManagerVorlings* manager)
    : CExplainedPanel(manager, BrowsingHelpText) {
    StartLoadFromLayout("wqk_coll_plot");
    InitButton(m_btnFilter, "ButtonFilter", FilterHelp, &CPanelInventory::OnA);
    InitButton(m_btnBack, "ButtonBack", BackHelpText, &CPanelInventory::OnB);
    InitControl(m_lblTitle, "LabelTitle");
    InitControl(m_lbDesc, "LBDesc");
    InitControl(m_lbItems, "ListBoxTitle");
    InitControl(m_lblA, "LabelA");
    InitControl(m_lblAText, "LabelAText");
    InitControl(m_lblB, "LabelB");
    InitControl(m_lblBText, "LabelBText");
    InitControl(m_lblFilter, "LabelFilter");
    InitControl(m_lblFilterBack, "Lfilterback");
    StopLoadFromLayout();

    m_lbItems.BindDirections(*this);
    m_lbDesc.BindScrolling(*this, DescriptionBox::PageKeys::ListsFirst);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelInventory::OnB);
    ShowHelpBar();
    // The current filter starts as None, so this call isn't taken for a repeat and does build the
    // list. It doesn't put All among the filters on offer.
    ApplyFilter(eFilter::All);
    CheckFilterButton();
}

void CPanelInventory::AddFilter(eFilter filter) {
    // Adding a kind twice would make the button stop at it twice in one round.
    if (std::ranges::count(m_aFilters, filter) > 0)
        return;
    m_aFilters.push_back(filter);
    // The first kind takes the place of the full list from the constructor. Later ones only join
    // the ring.
    if (m_aFilters.size() == 1)
        ApplyFilter(filter);
    CheckFilterButton();
}

eFilter CPanelInventory::GetNextFilter() const {
    if (m_aFilters.empty())
        return eFilter::All;
    // With Plot, Improvements and MiniGameWeapons on offer, Improvements is 2 from the end, so the
    // next one is taken. MiniGameWeapons is 1 from the end, and the ring starts again at Plot. A
    // current filter that isn't on offer gives 0, and also leads to the first.
    const auto current = std::ranges::find(m_aFilters, m_eCurrentFilter);
    return m_aFilters.end() - current > 1 ? *std::next(current) : m_aFilters.front();
}

void CPanelInventory::ApplyFilter(eFilter filter) {
    // The new filter is stored and the old one compared in one step. Choosing the same filter
    // again leaves the rows and the selection alone, as happens when the ring has a single kind.
    if (std::exchange(m_eCurrentFilter, filter) == filter)
        return;
    const Category category = CategoryOf(filter);
    m_lblFilter.m_Text.m_Params.SetStrRef(category.name);
    if (category.buttonText != GuiTextValues::NoStrRef)
        m_btnFilter.m_Text.m_Params.SetStrRef(category.buttonText);
    BuildItemList();
}

// With a single category the lists take the room of the bar that names it.
void CPanelInventory::CheckFilterButton() {
    constexpr int Gap = 4;
    const bool hasChoice = m_aFilters.size() > 1;
    for (CGuiLabel* label : {&m_lblA, &m_lblAText, &m_lblFilter, &m_lblFilterBack})
        label->m_nFlags.visible = hasChoice;
    // The bottom edge stays where it is, and only the top moves, so this can run after every added
    // filter. If the bar ends at 100 and the list at 400, the lists start at 104 and are 296 high.
    const int top = Gap + (hasChoice ? m_lblFilterBack.m_Extent.Bottom() : m_lblFilter.m_Extent.top);
    const int height = m_lbItems.m_Extent.Bottom() - top;
    for (CGuiListBox* list : std::initializer_list<CGuiListBox*>{&m_lbItems, &m_lbDesc})
        list->SetExtent({list->m_Extent.left, top, list->m_Extent.width, height});
}

void CPanelInventory::BuildItemList() {
    if (m_eCurrentFilter == eFilter::Plot) {
        m_btnFilter.m_nFlags.visible = false;
        // The back button stands alone here, so it goes to the middle: 200 wide on a panel of 640,
        // it starts at 220.
        MoveTo(m_btnBack, (m_Extent.width - m_btnBack.m_Extent.width) / 2, m_btnBack.m_Extent.top);
    }
    std::vector<CGuiControl*> rows;
    // The rows are released from their pointers here, so the list has to take them over. Without a
    // player the list is empty.
    if (const CPlayerCreature* player = Player())
        for (const CInventorySlot& slot : player->m_cInventory.m_slots)
            if (CategoryOf(m_eCurrentFilter).Shows(slot.GetType()))
                rows.push_back(CreateListControl(slot.m_nItem).release());
    // The old description goes before the new rows come, so a category without items shows no text
    // from the one before.
    m_lbDesc.ClearItems();
    m_lbItems.SetRows(rows);
    SetActiveControl(&m_btnBack, Silently);
    m_lbItems.SetSelectedControl(0, Silently);
}

std::unique_ptr<CGuiControl> CPanelInventory::CreateListControl(uint16_t item) {
    constexpr int Spacing = 7;
    auto row = m_lbItems.NewItemRow(item);
    if (row) {
        // The added height is the gap between rows: a row of 30 takes up 37.
        Resize(*row, row->m_Extent.width, row->m_Extent.height + Spacing);
        row->AddEvent(GuiEvent::FocusIn, this, &CPanelInventory::OnItemSelect);
    }
    return row;
}

// The row's user data is the item's line in the item table. This needs a player, for the gender of
// the text; rows are built only when there is one.
void CPanelInventory::OnItemSelect(CGuiControl* row, long) {
    const TableRow item(RulesTable::Items, static_cast<int>(row->m_nUserData));
    const CExoLocString description(static_cast<uint32_t>(item.Int(ItemColumn::Description)));
    m_lbDesc.Show(description.GetString(Player()->m_nGender));
}

void CPanelInventory::OnA(CGuiControl*, long value) {
    if (IsPress(value))
        ApplyFilter(GetNextFilter());
}

void CPanelInventory::OnB(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(this);
}
