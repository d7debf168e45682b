#pragma once

// A list that the player browses while the focus stays on the buttons of its screen: up and down move the
// selection, and a click selects a row. The layout's prototype must be a button.

#include "gui/controls/CGuiListBox.h"

#include <memory>

class CGuiIconTextButton;

class BrowsedList : public CGuiListBox {
public:
    BrowsedList() { SetClickSelectItems(true); }

    void BindDirections(CGuiPanel& panel);
    // A list that has the focus gets the event from its panel, and so ignores it here.
    void OnListUp(CGuiControl*, long value) { Browse(GuiEvent::Up, value); }
    void OnListDown(CGuiControl*, long value) { Browse(GuiEvent::Down, value); }

    // A row with the icon and the name of an item, as high as that name, and with the item as its key. Null
    // without a prototype.
    std::unique_ptr<CGuiIconTextButton> NewItemRow(uint16_t item);
    // The list owns the rows, and each keeps its height.
    void SetRows(std::span<CGuiControl* const> rows) { AddControls(rows, {.unequal = true, .prune = true}); }

private:
    void Browse(GuiEvent direction, long value);
};

// The icon keeps its shape on a wide screen, and its size when the row grows.
void FixIconSize(CGuiIconTextButton& row);
// The width that the list will give its rows, and at which their texts are therefore measured.
int RowWidth(const CGuiListBox& list);
