/*
 * Passes up and down events from a panel to a list that lacks the focus, and builds item rows
 * whose height follows their text.
 */
#include "game/screens/BrowsedList.h"

#include "game/hud/GuiHelpers.h"
#include "game/world/TableRow.h"
#include "game/world/aspects/CInventorySlot.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"

void BrowsedList::BindDirections(CGuiPanel& panel) {
    panel.AddEvent(GuiEvent::Up, this, &BrowsedList::OnListUp);
    panel.AddEvent(GuiEvent::Down, this, &BrowsedList::OnListDown);
}

void BrowsedList::Browse(GuiEvent direction, long value) {
    if (const CGuiPanel* panel = FindPanel(); panel && panel->m_pActiveControl != this)
        HandleInputEvent(direction, value);
}

std::unique_ptr<CGuiIconTextButton> BrowsedList::NewItemRow(uint16_t item) {
    constexpr int IconHeight = 25;
    const auto* prototype = GetProtoItem<CGuiButton>();
    if (!prototype)
        return nullptr;
    const int width = RowWidth(*this);
    auto row = std::make_unique<CGuiIconTextButton>();
    // The row starts at the icon's height, and FixIconSize runs at that size. Only afterwards does
    // the row grow to fit its text.
    row->Initialize(prototype->m_Text, prototype->m_Border, prototype->m_Hilight, width, IconHeight, false);
    FixIconSize(*row);

    const TableRow rules(RulesTable::Items, item);
    const CResRef icon = rules.Text(ItemColumn::Icon);
    row->InitializeIcon(icon, icon, false);
    row->m_Text.m_Params.SetStrRef(rules.Int(ItemColumn::Name));
    // The text must be set by now, because the height is measured from it.
    Resize(*row, width, HeightOfText(row->m_Text));
    row->m_nUserData = item;
    return row;
}

void FixIconSize(CGuiIconTextButton& row) {
    UnstretchDrawable(Centred, row.m_Icon);
    row.m_bFixedIconSize = true;
    row.SetExtent(row.m_Extent);
}

int RowWidth(const CGuiListBox& list) {
    // The padding comes off both sides: an inner width of 300 with a padding of 4 leaves 292.
    return list.m_InnerExtent.width - 2 * list.m_nPadding;
}
