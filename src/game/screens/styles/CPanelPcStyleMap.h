#pragma once

// The screen on which the player puts styles into the ten quick slots. The styles stand on the left and the
// slots on the right. He picks one of each, in either order, and the second pick makes the change.

#include "game/hud/Captions.h"
#include "game/hud/Panel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiListBox.h"

#include <algorithm>
#include <functional>

class CManagerVorlings;

class CPanelPcStyleMap : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::StyleMap;

    explicit CPanelPcStyleMap(CManagerVorlings* manager);

private:
    // The lists that stand side by side as the columns of one table.
    struct Side {
        bool IsPicked() const { return picked != CGuiListBox::None; }
        bool Has(const CGuiControl* list) const { return std::ranges::count(lists, list) != 0; }
        CGuiListBox& Names() const { return *lists.back(); }
        void Deselect() const;

        std::vector<CGuiListBox*> lists;
        int picked = CGuiListBox::None; // the row that waits for a pick on the other side
    };

    void FillStyleLists();
    void FillQuickLists();
    void FillList(CGuiListBox& list, int rows, const std::function<void(CGuiButton&, int)>& dress);

    Side& SideOf(const CGuiControl* list) { return m_styles.Has(list) ? m_styles : m_slots; }
    Side& Opposite(const Side& side) { return &side == &m_styles ? m_slots : m_styles; }
    bool IsPickPending() const { return m_styles.IsPicked() || m_slots.IsPicked(); }
    void MoveFocus(Side& side, int row);
    void FollowRow(CGuiListBox& list);
    // Makes the change if both sides are picked. Either way no pick is pending afterwards.
    void DoStyleRemap();
    static void FadeList(CGuiListBox& list, bool restore);

    void OnRowActivate(CGuiControl* row, long value);
    void OnDoneButton(CGuiControl* control, long value);
    void OnEnter(CGuiControl* control, long value);
    void OnControlUp(CGuiControl* control, long value);
    void OnControlDown(CGuiControl* control, long value);
    void StepVertically(CGuiControl* control, bool up);
    void OnControlSideways(CGuiControl* control, long value);
    void OnListScroll(CGuiControl* control, long value);

    Captions m_captions;
    CGuiListBox m_lsStyleIcons;
    CGuiListBox m_lsStyleNames;
    CGuiListBox m_lsQuickIcons;
    CGuiListBox m_lsQuickNames;
    CGuiListBox m_lsQuickMaps;
    CGuiButton m_btnDone;
    Side m_styles{{&m_lsStyleIcons, &m_lsStyleNames}};
    Side m_slots{{&m_lsQuickMaps, &m_lsQuickIcons, &m_lsQuickNames}};
    std::vector<int> m_lstStyles; // in the order of the rows
    bool m_bInEnter = false;
};
