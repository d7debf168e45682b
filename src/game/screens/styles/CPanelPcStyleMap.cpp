/*
 * Shows the styles and the quick slots as two tables and changes a slot by two picks.
 * OnRowActivate records the row picked on one side and moves the focus to the other; the second
 * pick makes DoStyleRemap write the style into the player's mapping. MoveFocus and OnEnter lead to
 * FollowRow, which keeps the columns of a side on one row. The two Side records and m_lstStyles
 * are shared by all of this: a row number is an index into m_lstStyles among the styles and a slot
 * number among the slots.
 */
#include "game/screens/styles/CPanelPcStyleMap.h"

#include "core/base/Log.h"
#include "game/Game.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/styles/CPanelStyle.h"
#include "game/screens/styles/HeroStyles.h"

namespace {

// The button reads LeaveText while a pick is pending, since a press then takes the pick back, and
// DoneText otherwise.
constexpr uint32_t LeaveText = 121, DoneText = 299;
constexpr uint32_t DoneHelp = 130059, CancelHelp = 130060;

// What the help bar says of a row, by which side has been picked.
struct RowHelp {
    uint32_t thisSide, otherSide, neither;
};
constexpr RowHelp StyleHelp{130061, 130062, 130063};
constexpr RowHelp SlotHelp{130064, 130065, 130066};

} // namespace

CPanelPcStyleMap::CPanelPcStyleMap(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    using Self = CPanelPcStyleMap;
    StartLoadFromLayout("wqk_stylemap2");
    m_captions.Load(*this, {"LabelTitle", "LabelAvailable", "LabelMapped"});
    InitControl(m_lsStyleIcons, "ListStyleIcons");
    InitControl(m_lsStyleNames, "ListStyleNames");
    InitControl(m_lsQuickIcons, "ListQuickIcons");
    InitControl(m_lsQuickNames, "ListQuickNames");
    InitControl(m_lsQuickMaps, "ListQuickMaps");
    InitControl(m_btnDone, "ButtonDone");
    StopLoadFromLayout();

    AddEvent({GuiEvent::MenuBack, GuiEvent::Back, GuiEvent::RightButtonDown}, this, &Self::OnDoneButton);
    AddEvent(GuiEvent::Up, this, &Self::OnControlUp);
    AddEvent(GuiEvent::Down, this, &Self::OnControlDown);
    AddEvent({GuiEvent::Left, GuiEvent::Right}, this, &Self::OnControlSideways);
    m_btnDone.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Self::OnDoneButton);
    m_btnDone.AddEvent(GuiEvent::FocusIn, this, &Self::OnEnter);
    for (CGuiListBox* list : {&m_lsStyleIcons, &m_lsQuickMaps})
        list->AddEvent(GuiEvent::ValueChanged, this, &Self::OnListScroll);

    // The styles come first, because FillQuickLists looks up each slot's style in m_lstStyles and
    // gives up when that is empty.
    FillStyleLists();
    FillQuickLists();
    SetActiveControl(&m_lsStyleNames, Silently);
}

// --- The rows.

void CPanelPcStyleMap::FillList(CGuiListBox& list, int rows,
                                const std::function<void(CGuiButton&, int)>& dress) {
    const CGuiButton* prototype = list.GetProtoItem<CGuiButton>();
    std::vector<CGuiControl*> buttons;
    for (int row = 0; prototype && row < rows; ++row) {
        auto* button = new CGuiButton;
        button->Initialize(prototype->m_Extent, prototype);
        dress(*button, row);
        button->AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelPcStyleMap::OnRowActivate);
        button->AddEvent(GuiEvent::FocusIn, this, &CPanelPcStyleMap::OnEnter);
        buttons.push_back(button);
    }
    list.AddControls(buttons, {});
}

void CPanelPcStyleMap::FillStyleLists() {
    // Row n of both lists shows m_lstStyles[n], and DoStyleRemap uses the same index to turn a
    // picked row back into a style.
    m_lstStyles = ListedStyles();
    const int rows = static_cast<int>(m_lstStyles.size());
    FillList(m_lsStyleIcons, rows, [this](CGuiButton& button, int row) {
        ShowPicture(button, KnownStyle(m_lstStyles[row])->m_sIconRef);
    });
    FillList(m_lsStyleNames, rows, [this](CGuiButton& button, int row) {
        button.m_Text.m_Params.SetStrRef(KnownStyle(m_lstStyles[row])->m_nNameRef);
    });
}

void CPanelPcStyleMap::FillQuickLists() {
    if (m_lstStyles.empty())
        return LogLine("FillQuickLists(): Style list is empty, call FillStyleLists() first.\n");
    // A slot whose style isn't among the listed ones counts as empty: it gets no picture, and
    // EmptySlotText for a name.
    const auto listedStyleIn = [this](int slot) -> const CStyleDescriptor* {
        return std::ranges::count(m_lstStyles, StyleInSlot(slot)) ? KnownStyle(StyleInSlot(slot)) : nullptr;
    };

    FillList(m_lsQuickMaps, CStyleMapping::SlotCount, [](CGuiButton& button, int slot) {
        button.m_Text.m_Params.SetText("");
        button.m_Hilight = button.m_Border;
        ShowSlotArrow(button, slot);
    });
    FillList(m_lsQuickIcons, CStyleMapping::SlotCount, [&](CGuiButton& button, int slot) {
        if (const CStyleDescriptor* style = listedStyleIn(slot))
            ShowPicture(button, style->m_sIconRef);
        else
            button.m_Hilight.m_Params.SetFillImage({});
    });
    FillList(m_lsQuickNames, CStyleMapping::SlotCount, [&](CGuiButton& button, int slot) {
        const CStyleDescriptor* style = listedStyleIn(slot);
        button.m_Text.m_Params.SetStrRef(style ? style->m_nNameRef : EmptySlotText);
    });
}

// --- Picking.

void CPanelPcStyleMap::OnRowActivate(CGuiControl* row, long value) {
    // Say style row 3 is activated first: m_styles.picked becomes 3, the style lists fade and the
    // focus goes to slot row 0. When slot row 5 is activated next, the other side is already
    // picked, so m_lstStyles[3] goes into slot 5. Starting with the slot works the same way.
    CGuiListBox* list = ListOfRow(row);
    if (!IsPress(value) || !list)
        return;
    Side& side = SideOf(list);
    const int index = row->m_nId;
    // The focus moves before the pick is recorded. Once the side counts as picked, FollowRow lets
    // the neighbouring column lead and would pull the names back to that column's old row.
    MoveFocus(side, index);
    side.picked = index;

    if (Opposite(side).IsPicked()) {
        // The remap makes the slot rows anew and clears both picks, so the focus is set again, and
        // FollowRow then deselects the other side.
        DoStyleRemap();
        MoveFocus(side, index);
        return;
    }
    for (CGuiListBox* column : side.lists)
        FadeList(*column, false);
    m_btnDone.m_Text.m_Params.SetStrRef(LeaveText);
    MoveFocus(Opposite(side), 0);
}

void CPanelPcStyleMap::DoStyleRemap() {
    // OnDoneButton also calls this with a single pick. Nothing is mapped then, and the pick is
    // merely cleared below.
    const CStyleDescriptor* style = m_styles.IsPicked() ? KnownStyle(m_lstStyles[m_styles.picked]) : nullptr;
    if (style && m_slots.IsPicked()) {
        LogLine("CPanelPcStyleMap: Style \"%s\" mapped to QuickSlot[%i]\n",
                FetchText(style->m_nNameRef).CStr(), m_slots.picked + 1);
        Player()->m_cStyleMapping.m_nStyles[m_slots.picked] = style->m_nStyleId;
        FillQuickLists();
    }
    for (Side* side : {&m_styles, &m_slots})
        if (std::exchange(side->picked, CGuiListBox::None) != CGuiListBox::None)
            for (CGuiListBox* list : side->lists)
                FadeList(*list, true);
    m_btnDone.m_Text.m_Params.SetStrRef(DoneText);
}

// The picked row pulses and the others are dimmed.
void CPanelPcStyleMap::FadeList(CGuiListBox& list, bool restore) {
    for (CGuiControl* item : list.m_Items) {
        CGuiButton& row = *item->AsButton();
        const bool pulses = !restore && item == list.GetSelectedControl();
        row.m_Text.m_Params.m_bPulsing = pulses;
        row.m_Hilight.m_Params.SetPulsingAlpha(pulses, pulses, pulses);
        ShowEnabled(row, restore || pulses);
    }
    // A side with a pick ignores the mouse until it is restored, so a click can't change the
    // waiting row.
    list.m_nFlags.ignoresMouse = !restore;
}

void CPanelPcStyleMap::OnDoneButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // With a pick pending, a press only cancels it and the screen stays; the next press closes it.
    if (IsPickPending()) {
        DoStyleRemap();
        // This clears the side that hasn't the focus, and brings the help up to date.
        if (m_pActiveControl)
            m_pActiveControl->HandleInputEvent(GuiEvent::FocusIn, GuiPress);
        return;
    }
    Gui().DeletePanel(this);
    // The page sorts its rows by the quick slots and shows their arrows, so it needs the new
    // mapping.
    if (auto* page = Gui().Find<CPanelStyle>())
        page->LoadPage();
    RefreshStyleCross();
}

// --- The focus.

void CPanelPcStyleMap::Side::Deselect() const {
    for (CGuiListBox* list : lists)
        list->SetSelectedControl(CGuiListBox::None, Silently);
}

void CPanelPcStyleMap::MoveFocus(Side& side, int row) {
    CGuiListBox& names = side.Names();
    // The row is clamped to the list: row 12 in a list of 10 becomes row 9, and a negative row
    // becomes 0. In an empty list the result is -1.
    names.SetSelectedControl(std::min(std::max(row, 0), names.GetCount() - 1), Silently);
    SetActiveControl(&names, Silently);
    OnEnter(names.GetSelectedControl(), GuiPress);
}

void CPanelPcStyleMap::OnEnter(CGuiControl* control, long) {
    // FollowRow moves the selection and the focus itself, and the flag turns away any FocusIn that
    // this raises in the meantime.
    if (std::exchange(m_bInEnter, true))
        return;
    if (control == &m_btnDone) {
        Gui().SetHelpBarText(IsPickPending() ? CancelHelp : DoneHelp);
        for (const Side* side : {&m_styles, &m_slots})
            if (!side->IsPicked())
                side->Deselect();
    } else if (CGuiListBox* list = ListOfRow(control)) {
        FollowRow(*list);
    }
    m_bInEnter = false;
}

void CPanelPcStyleMap::FollowRow(CGuiListBox& list) {
    const Side& side = SideOf(&list);
    const Side& other = Opposite(side);
    SetActiveControl(&list, Silently);

    // A side that has been picked stays on its row, so there the list follows its neighbour.
    const CGuiListBox& neighbour = &list == side.lists.front() ? *side.lists[1] : *side.lists.front();
    // If the icons and names are picked on row 4 and the focus enters the names at row 6, the
    // icons lead and the names go back to row 4.
    const CGuiListBox& leader = side.IsPicked() ? neighbour : list;
    for (CGuiListBox* column : side.lists) {
        if (column == &leader)
            continue;
        column->SetSelectedControl(leader.m_nSelected, Silently);
        column->SetTopVisible(leader.m_nTop, true);
    }

    const RowHelp& help = &side == &m_styles ? StyleHelp : SlotHelp;
    Gui().SetHelpBarText(side.IsPicked() ? help.thisSide : other.IsPicked() ? help.otherSide : help.neither);
    if (!IsPickPending())
        other.Deselect();
}

void CPanelPcStyleMap::OnControlUp(CGuiControl* control, long value) {
    if (value == GuiPress)
        StepVertically(control, true);
}

void CPanelPcStyleMap::OnControlDown(CGuiControl* control, long value) {
    if (value == -GuiPress)
        StepVertically(control, false);
}

// The button lies between the last row and the first.
void CPanelPcStyleMap::StepVertically(CGuiControl* control, bool up) {
    CGuiListBox* list = control ? control->AsListBox() : nullptr;
    if (control == &m_btnDone) {
        // From the button the cursor enters the side that still needs a pick, or the styles when
        // nothing is picked.
        Side& side = m_styles.IsPicked() ? m_slots : m_styles;
        MoveFocus(side, up ? side.Names().GetCount() - 1 : 0);
        Gui().PlayGuiSound(GuiSound::Move);
    } else if (list && (list->GetCount() == 0 || list->m_nSelected == (up ? 0 : list->GetCount() - 1))) {
        // Only a step past either end, or any step in an empty list, leads to the button. Other
        // steps aren't consumed here.
        SetActiveControl(&m_btnDone, WithSound);
        ConsumeEvent();
    }
}

void CPanelPcStyleMap::OnControlSideways(CGuiControl* control, long value) {
    const CGuiListBox* list = control ? control->AsListBox() : nullptr;
    if (!IsStep(value) || !list)
        return;
    ConsumeEvent();
    if (IsPickPending())
        return;
    // The focus keeps its row number across the sides, and MoveFocus clamps it when the other side
    // is shorter. While a pick is pending, the focus can't cross this way at all.
    MoveFocus(Opposite(SideOf(list)), list->m_nSelected);
    Gui().PlayGuiSound(GuiSound::Move);
}

void CPanelPcStyleMap::OnListScroll(CGuiControl* control, long) {
    CGuiListBox& list = *control->AsListBox();
    list.SetSelectedControl(list.m_nTop, Silently);
    SetActiveControl(&list, Silently);
}
