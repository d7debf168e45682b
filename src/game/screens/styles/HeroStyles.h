#pragma once

// The hero's fighting styles as the screens show them. A style is named by its row of the style list. All of
// this may be called without a player.

#include "core/resources/CResRef.h"
#include "game/world/TableRow.h"

#include <vector>

class CGuiButton;
class CGuiControl;
class CGuiListBox;
class CStyleDescriptor;

inline constexpr uint32_t EmptySlotText = 130067;

// The positions in the table of schools.
enum class SchoolColumn {
    Name = 0,
    Listed = 2,           // the screens show the styles of this school
    SortCaption = 3,      // of the sort mode with this row's number
    FavouriteCaption = 4, // stands over the style of this school that the hero has used most
    Picture = 5,
};

TableRow SchoolOfStyle(int style);

// Null for a style that the hero doesn't have.
CStyleDescriptor* KnownStyle(int style);
// Those that the screens show, in the order in which he has learned them.
std::vector<int> ListedStyles();
// Byte by byte. Styles of equal names keep their order.
void SortStylesByName(std::vector<int>& styles);

// CStyleMapping::EMPTY also for a slot that there isn't.
int StyleInSlot(int slot);
// The style cross shows the quick slots anew.
void RefreshStyleCross();

CResRef PictureOfStyleLevel(int level);
// Null for a control that is no row of a list, and for null.
CGuiListBox* ListOfRow(CGuiControl* control);
// The row shows this picture, whether it is selected or not.
void ShowPicture(CGuiButton& row, const CResRef& picture);
// The row shows the direction of a slot of the style cross, and nothing for any other slot.
void ShowSlotArrow(CGuiButton& row, int slot);
