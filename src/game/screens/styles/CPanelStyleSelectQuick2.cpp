/*
 * Lets the player put one of the hero's styles into a quick slot of the style cross. The
 * constructor gathers and sorts the style ids, builds one row for each and keeps the cross in
 * view; a row's m_nUserData carries its id to the handlers. A change of focus only sets
 * m_bResyncIcons, and the next Draw refills the icon and level labels. Accepting a row closes the
 * panel and writes the style to the slot in m_nDirection, which the constructor leaves at 0 for
 * the opener to set.
 */
#include "game/screens/styles/CPanelStyleSelectQuick2.h"

#include "core/base/FormatText.h"
#include "engine/backend/Zyphra.h"
#include "game/Game.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/styles/HeroStyles.h"

#include <algorithm>

CPanelStyleSelectQuick2::CPanelStyleSelectQuick2(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_stylequick");
    m_captions.Load(*this, "LabelTitle");
    InitControl(m_lbStyles, "ListBoxStyles");
    InitControl(m_btnCancel, "ButtonCancel");
    for (int row = 0; row < VisibleRows; ++row) {
        InitControl(m_lIcons[row], FormatText("LabelIcon%d", row + 1));
        InitControl(m_lLevels[row], FormatText("LabelLevel%d", row + 1));
    }
    StopLoadFromLayout();
    m_btnCancel.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelStyleSelectQuick2::OnB);
    AddEvent(GuiEvent::Back, this, &CPanelStyleSelectQuick2::OnB);
    AddEvent(GuiEvent::Up, this, &CPanelStyleSelectQuick2::OnUp);
    AddEvent(GuiEvent::Down, this, &CPanelStyleSelectQuick2::OnDown);

    // InitData has to come first, since LoadListBox makes its rows from m_lstData.
    InitData();
    LoadListBox();
    SetActiveControl(&m_lbStyles, Silently);
    HoldCross();
    CGuiMouseInfo::ShowMouseCursor();
}

// The cross stays in view for as long as the list is open.
void CPanelStyleSelectQuick2::HoldCross() {
    CPanelCombatStyleSelector1* cross = Gui().m_pStyleSelector;
    if (!cross)
        return;
    cross->ShowStyleName(false);
    // Pending events are taken as a fade that is due. Full alpha replaces it, and the flag tells
    // SetToBeDeleted to schedule it again.
    m_bCrossFadeCancelled = cross->m_EventScheduler.GetNumPendingEvents() > 0;
    if (m_bCrossFadeCancelled)
        SetAlphaAtOnce(cross->m_EventScheduler, 1);
}

void CPanelStyleSelectQuick2::SetToBeDeleted(RemovalTime time) {
    constexpr float FadeSeconds = 0.5f, SecondsShown = 5;
    if (CPanelCombatStyleSelector1* cross = Gui().m_pStyleSelector) {
        cross->ShowStyleName(true);
        // A cross that had nothing pending when the list opened gets no fade now.
        if (m_bCrossFadeCancelled)
            cross->m_EventScheduler.AddEventFade(1, 0, FadeStep, FadeSeconds, SecondsShown,
                                                 GuiEventType::Replace);
    }
    CGuiPanel::SetToBeDeleted(time);
}

// A style that wears out, such as that of a weapon which was picked up, gets no slot.
void CPanelStyleSelectQuick2::InitData() {
    m_lstData = ListedStyles();
    std::erase_if(m_lstData, [](int style) { return KnownStyle(style)->m_nDuration > 0; });
    SortStylesByName(m_lstData);
}

void CPanelStyleSelectQuick2::LoadListBox() {
    const CGuiButton* prototype = m_lbStyles.GetProtoItem<CGuiButton>();
    if (!prototype)
        return;
    std::vector<CGuiControl*> rows;
    for (const int style : m_lstData) {
        auto* row = new CGuiButton;
        row->Initialize(prototype->m_Extent, prototype);
        row->m_Text.m_Params.SetStrRef(KnownStyle(style)->m_nNameRef);
        // OnA and ResyncIcons read the style from here, so neither depends on the position of the
        // row.
        row->m_nUserData = style;
        row->AddEvent(GuiEvent::FocusIn, this, &CPanelStyleSelectQuick2::OnEnter);
        row->AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelStyleSelectQuick2::OnA);
        rows.push_back(row);
    }
    m_lbStyles.AddControls(rows, {});
}

void CPanelStyleSelectQuick2::SetCurrentStyleID(int style) {
    // The rows stand in the order of m_lstData, so an index in one is valid in the other. A style
    // that isn't listed leaves the selection as it was.
    if (const auto found = std::ranges::find(m_lstData, style); found != m_lstData.end())
        m_lbStyles.SetSelectedControl(static_cast<int>(found - m_lstData.begin()), Silently);
}

void CPanelStyleSelectQuick2::SetOriginExtent(CGuiExtent origin) {
    constexpr int Overhang = 2;
    // With origin.left 100, origin.Bottom() 364 and a panel 200 high, the panel moves to 98, 166,
    // which puts its lower edge at 366.
    MoveTo(*this, origin.left - Overhang, origin.Bottom() + Overhang - m_Extent.height);
}

void CPanelStyleSelectQuick2::Draw(float dt) {
    if (std::exchange(m_bResyncIcons, false)) {
        ResyncIcons();
        ZypMakeCurrent();
    }
    CGuiPanel::Draw(dt);
}

// The icons and levels are labels of the panel, which stay in place while the rows scroll.
void CPanelStyleSelectQuick2::ResyncIcons() {
    int place = 0;
    for (const CGuiControl* row : m_lbStyles.m_Items) {
        const CStyleDescriptor* style = KnownStyle(static_cast<int>(row->m_nUserData));
        // Rows that have scrolled out above the top are passed over without using up a place, so
        // the first row in view gets label 0. Rows beyond the fourth place get no label.
        if (!style || row->m_Extent.Bottom() < 1 || place == VisibleRows)
            continue;
        m_lIcons[place].m_Border.m_Params.SetFillImage(style->m_sIconRef);
        ShowNumber(m_lLevels[place], style->m_nStyleLevel - 1);
        ++place;
    }
}

void CPanelStyleSelectQuick2::OnEnter(CGuiControl*, long) {
    SetActiveControl(&m_lbStyles, Silently);
    m_bResyncIcons = true;
}

void CPanelStyleSelectQuick2::OnUp(CGuiControl*, long value) {
    if (value == GuiPress)
        StepVertically(true);
}

void CPanelStyleSelectQuick2::OnDown(CGuiControl*, long value) {
    if (value == -GuiPress)
        StepVertically(false);
}

// The button lies between the last row and the first.
void CPanelStyleSelectQuick2::StepVertically(bool up) {
    // With five rows, last is 4: down on row 4 goes to the button, and down again to row 0. A step
    // between two rows is neither handled nor consumed here. An empty list gives -1, and the focus
    // goes to the button.
    const int last = m_lbStyles.GetCount() - 1;
    if (m_pActiveControl == &m_btnCancel) {
        m_lbStyles.SetSelectedControl(up ? last : 0, WithSound);
        SetActiveControl(&m_lbStyles, Silently);
        ConsumeEvent();
    } else if (last < 0 || m_lbStyles.m_nSelected == (up ? 0 : last)) {
        SetActiveControl(&m_btnCancel, WithSound);
        ConsumeEvent();
    }
}

void CPanelStyleSelectQuick2::OnB(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(Type);
}

void CPanelStyleSelectQuick2::OnA(CGuiControl* row, long value) {
    if (!IsPress(value))
        return;
    // The panel and the row must outlive this call, because m_nDirection and m_nUserData are still
    // read below.
    Gui().DeletePanel(Type);
    CPlayerCreature* player = Player();
    if (!player || m_nDirection < 0 || m_nDirection >= CStyleMapping::SlotCount)
        return;
    const int style = static_cast<int>(row->m_nUserData);
    player->m_cStyleMapping.m_nStyles[m_nDirection] = style;

    CPanelCombatStyleSelector1* cross = Gui().m_pStyleSelector;
    if (!cross)
        return;
    cross->SetupIcons();
    // In combat the cross carries out the switch through the slot that was just filled. Otherwise
    // the style simply becomes the current one.
    if (player->IsInCombatMode())
        cross->PerformAction(static_cast<unsigned char>(m_nDirection));
    else
        player->m_cStyleMapping.m_nCurrent = style;
}
