/*
 * Answers questions about the hero's styles for the style screens and dresses their rows. The
 * lookups go through Player() afresh each time and fall back to null, an empty list or an empty
 * slot when there is no player. ListedStyles yields ids, which KnownStyle turns into descriptors
 * and SchoolOfStyle into rows of the school table.
 */
#include "game/screens/styles/HeroStyles.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "gui/controls/CGuiButton.h"

#include <algorithm>

TableRow SchoolOfStyle(int style) {
    const CStyleGroup* group = FindStyleGroup(style);
    // A style without a group asks for row -1.
    return TableRow(RulesTable::StyleSchools, group ? group->m_nSchool : -1);
}

CStyleDescriptor* KnownStyle(int style) {
    const int index = Player() && style >= 0 ? Player()->GetStyleIndex(style) : -1;
    // The player's list still owns the descriptor, so the pointer is good only while the style
    // stays in it.
    return index < 0 ? nullptr : Player()->m_lstStyles[index].get();
}

std::vector<int> ListedStyles() {
    std::vector<int> styles;
    if (Player())
        for (const auto& style : Player()->m_lstStyles)
            if (style->IsValid() && SchoolOfStyle(style->m_nStyleId).Int(SchoolColumn::Listed) != 0)
                styles.push_back(style->m_nStyleId);
    return styles;
}

void SortStylesByName(std::vector<int>& styles) {
    const auto nameOf = [](int style) {
        const CStyleDescriptor* known = KnownStyle(style);
        // An unknown style counts as having an empty name and so sorts to the front.
        return known ? FetchText(known->m_nNameRef) : CExoString();
    };
    std::ranges::stable_sort(styles, std::less<>(), nameOf);
}

int StyleInSlot(int slot) {
    const bool exists = Player() && slot >= 0 && slot < CStyleMapping::SlotCount;
    return exists ? Player()->m_cStyleMapping.m_nStyles[slot] : CStyleMapping::Empty;
}

void RefreshStyleCross() {
    if (CPanelCombatStyleSelector1* cross = Gui().m_pStyleSelector)
        cross->SetupIcons();
}

CResRef PictureOfStyleLevel(int level) {
    // Levels 0 and 1 both give ui_spoints_0, and level 4 gives ui_spoints_3.
    return FormatText("ui_spoints_%d", std::max(level, 1) - 1);
}

CGuiListBox* ListOfRow(CGuiControl* control) {
    return control && control->m_pParent ? control->m_pParent->AsCGuiListBox() : nullptr;
}

void ShowPicture(CGuiButton& row, const CResRef& picture) {
    row.m_Border.m_Params.SetFillImage(picture);
    row.m_Hilight.m_Params.SetFillImage(picture);
}

void ShowSlotArrow(CGuiButton& row, int slot) {
    // The picture points up.
    constexpr float Degrees[] = {90, -90, 0, 180};
    // Slots 0 to 3 have an angle. Any other slot clears the picture that the row may still show.
    if (slot < 0 || slot >= std::ssize(Degrees))
        return ShowPicture(row, {});
    ShowPicture(row, "ui_button_dup");
    for (CGuiBorder* border : {&row.m_Border, &row.m_Hilight}) {
        border->m_Params.m_fRotation = Degrees[slot];
        border->m_Params.m_keptShape = KeptShape::Fit;
    }
}
