/*
 * Builds the rows of styles from the player's mapping and opens the screens that level up a style
 * or remap the slots. LoadPage is the centre: it sorts the styles, makes the cells of the four
 * lists and refreshes the points, and it runs again after a change to the mapping or to a style.
 * Focus on a cell reaches OnControlSelect, and FollowColumn then brings the other columns to the
 * same row. GetSelectedStyle reads the row through m_lstStyles, so that list and the rows must
 * keep the same order. While the hero is polymorphed, the page can only be looked at.
 */
#include "game/screens/styles/CPanelStyle.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/BrowsedList.h"
#include "game/screens/CExplainedPanel.h"
#include "game/screens/styles/CPanelStyleLevelUp.h"
#include "game/screens/styles/HeroStyles.h"

#include <algorithm>

namespace {

constexpr uint32_t ReminderText = 30195, SpendPointsText = 77512, DetailsText = 52422;
constexpr uint32_t SpendPointsHelp = 130132, DetailsHelp = 130133, RemapHelp = 130134;
constexpr int SortByQuickMapping = 0;
constexpr int CrossSlots = 4;

bool IsPolymorphed() {
    return Player() && Player()->m_bPolymorphed;
}

int UnspentPoints() {
    return Player() ? Player()->m_cStyleMapping.m_nAvailablePoints : 0;
}

void Disable(CGuiButton& button) {
    constexpr float Seconds = 0.5f;
    button.m_EventScheduler.AddEventFade(1, DisabledAlpha, FadeStep, Seconds, 0, GuiEventType::Append);
    button.IgnoreMouse();
}

} // namespace

CPanelStyle::CPanelStyle(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_stance");
    LoadButtons();
    // The panel hands these keys on to the Keys list, whose cells report their focus to
    // OnControlSelect, and the other columns follow from there.
    AddEvent(GuiEvent::Up, this, &CPanelStyle::PassToRows<GuiEvent::Up>);
    AddEvent(GuiEvent::Down, this, &CPanelStyle::PassToRows<GuiEvent::Down>);
    AddEvent(GuiEvent::PageUp, this, &CPanelStyle::PassToRows<GuiEvent::PageUp>);
    AddEvent(GuiEvent::PageDown, this, &CPanelStyle::PassToRows<GuiEvent::PageDown>);
    m_captions.Load(*this, {"lName", "lLevel", "lSchool", "Llegend", "Lsta"});
    InitControl(m_lPoints, "lPoints");
    InitControl(m_lAdvancementPoints, "lAdvancementPoints");
    InitControl(m_lbDesc, "ListBoxDesc");
    LoadColumns();
    StopLoadFromLayout();

    LoadPage();
    SetActiveControl(IsPolymorphed() ? &m_btnBack : &m_btnInfo, Silently);
}

void CPanelStyle::LoadButtons() {
    InitControl(m_btnInfo, "ButtonInfo");
    InitControl(m_btnRemap, "ButtonRemap");
    InitControl(m_btnBack, "ButtonBack");
    CPanelInGameLoop::BindBack(*this, m_btnBack);
    m_btnBack.AddEvent(GuiEvent::FocusIn, this, &CPanelStyle::OnControlSelect);
    // A polymorphed hero gets neither handlers nor mouse input on these two buttons. The back
    // button has been bound before, so he can still leave.
    if (IsPolymorphed()) {
        Disable(m_btnInfo);
        Disable(m_btnRemap);
        return;
    }
    m_btnInfo.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelStyle::OnActionButton);
    m_btnRemap.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelStyle::OnMapStyles);
    for (CGuiButton* button : {&m_btnInfo, &m_btnRemap})
        button->AddEvent(GuiEvent::FocusIn, this, &CPanelStyle::OnControlSelect);
}

void CPanelStyle::LoadColumns() {
    // The tags stand in the order of Column, so lsStanceIcons is the Keys list. A change to one
    // order needs the same change in the other.
    constexpr std::array Tags = {"lsStanceIcons", "lsStanceNames", "lsStanceSchools", "lsStanceLevels"};
    constexpr float RepeatSeconds = 0.3f;
    for (int column = 0; column < ColumnCount; ++column) {
        CGuiListBox& list = m_lsColumns[column];
        InitControl(list, Tags[column]);
        list.m_fRepeatInterval = list.m_fRepeatIntervalInit = RepeatSeconds;
        if (column != Keys && !IsPolymorphed())
            list.AddEvent(GuiEvent::DoubleClick, this, &CPanelStyle::OnActionButton);
        list.SetClickSelectItems(true);
    }
}

void CPanelStyle::PostCreation() {
    CGuiPanel::PostCreation();
    // The countdown comes last in the condition, so only openings with unspent points and no
    // polymorph count. It starts at 4 and is tested as 4, 3, 2 and 1, which brings the message on
    // the fourth such opening. If another message is open then, the counter isn't reset, and the
    // next opening tries again.
    if (UnspentPoints() > 0 && !IsPolymorphed() && m_nNumReminderCountdown-- <= 1)
        ReportStylePoints();
}

void CPanelStyle::ReportStylePoints() {
    if (Gui().GetPanel(Panel::Confirmation))
        return;
    CPanelConfirmation::Tell(FormatText(FetchText(ReminderText), UnspentPoints()));
    m_nNumReminderCountdown = OpeningsPerReminder;
}

// --- The rows.

CStyleDescriptor* CPanelStyle::GetSelectedStyle() const {
    const int row = m_lsColumns[Names].m_nSelected;
    return row >= 0 && row < std::ssize(m_lstStyles) ? KnownStyle(m_lstStyles[row]) : nullptr;
}

int CPanelStyle::LoadPage() {
    // The selection is read before the lists are cleared and m_lstStyles is sorted, because it is
    // a row number that means another style afterwards.
    const CStyleDescriptor* selected = GetSelectedStyle();
    for (CGuiListBox& list : m_lsColumns)
        list.ClearItems();
    // The styles are fetched only while the list is empty. Later calls drop those that are no
    // longer known and sort the rest again.
    if (m_lstStyles.empty())
        m_lstStyles = ListedStyles();
    std::erase_if(m_lstStyles, [](int style) { return !KnownStyle(style); });
    SortListByQuickMapping();
    m_lSortMode.m_Text.m_Params.SetStrRef(
        TableRow(RulesTable::StyleSchools, SortByQuickMapping).Int(SchoolColumn::SortCaption));
    if (Player())
        ShowPoints();
    if (m_lstStyles.empty() || !HasPrototypes())
        return 0;

    std::array<std::vector<CGuiControl*>, ColumnCount> cells;
    // If the style selected before is no longer listed, the first row is selected.
    int selectedRow = 0;
    for (int row = 0; row < std::ssize(m_lstStyles); ++row) {
        const CStyleDescriptor* style = KnownStyle(m_lstStyles[row]);
        if (style == selected)
            selectedRow = row;
        const Row made = CreateStyleRow(*style);
        for (int column = 0; column < ColumnCount; ++column)
            cells[column].push_back(made[column]);
    }
    for (int column = 0; column < ColumnCount; ++column)
        m_lsColumns[column].AddControls(cells[column], {});
    m_lsColumns[Keys].SetSelectedControl(selectedRow, Silently);
    return static_cast<int>(m_lstStyles.size());
}

// The styles of the cross come first, and the others follow by name.
void CPanelStyle::SortListByQuickMapping() {
    SortStylesByName(m_lstStyles);
    for (int slot = 0; slot < std::min<int>(CrossSlots, std::ssize(m_lstStyles)); ++slot) {
        const auto place = m_lstStyles.begin() + slot;
        // With the names sorted as A, B, C, D and slots holding C and A, slot 0 turns the list
        // into C, A, B, D, and slot 1 finds A already in place. The rotation keeps the others in
        // order of name. The search starts at the slot's own place, so a style that stands in two
        // slots isn't moved twice.
        if (const auto found = std::find(place, m_lstStyles.end(), StyleInSlot(slot));
            found != m_lstStyles.end())
            std::rotate(place, found, found + 1);
    }
}

void CPanelStyle::ShowPoints() {
    const int points = UnspentPoints();
    ShowNumber(m_lAdvancementPoints, points);
    m_lAdvancementPoints.m_Text.m_Params.m_bPulsing = m_lPoints.m_Text.m_Params.m_bPulsing = points > 0;
    m_btnInfo.m_Text.m_Params.SetStrRef(points != 0 ? SpendPointsText : DetailsText);
    // OnControlSelect chooses the help for this button by its pulsing flag, so the flag must be
    // set before the call below.
    m_btnInfo.m_Text.m_Params.m_bPulsing = points != 0;
    // A screen that lay over this one has left its own help behind.
    OnControlSelect(m_pActiveControl, GuiPress);
}

// CreateStyleRow and CreatePictureCell use these prototypes without a test of their own. Keys
// isn't asked, because its cells borrow the look of Names.
bool CPanelStyle::HasPrototypes() {
    return std::ranges::all_of(std::array{Names, Schools, Levels}, [this](Column column) {
        return m_lsColumns[column].GetProtoItem<CGuiButton>() != nullptr;
    });
}

CPanelStyle::Row CPanelStyle::CreateStyleRow(const CStyleDescriptor& style) {
    const CGuiButton& look = *m_lsColumns[Names].GetProtoItem<CGuiButton>();
    auto* name = new CGuiIconTextButton;
    name->Initialize(look.m_Text, look.m_Border, look.m_Hilight, m_lsColumns[Names].m_InnerExtent.width,
                     cm_nStyleRowHeight, false);
    name->m_Text.m_Params.SetStrRef(style.m_nNameRef);
    name->InitializeIcon(style.m_sIconRef, style.m_sIconRef, false);
    FixIconSize(*name);
    name->AddEvent(GuiEvent::FocusIn, this, &CPanelStyle::OnControlSelect);

    const auto& slots = Player()->m_cStyleMapping.m_nStyles;
    CGuiButton* key = CreatePictureCell(Keys, Names);
    // The difference is the number of the first slot that holds the style. For a style in no slot,
    // find gives the end, and the number is one past the last slot.
    ShowSlotArrow(*key, static_cast<int>(std::ranges::find(slots, style.m_nStyleId) - slots.begin()));
    CGuiButton* school = CreatePictureCell(Schools, Schools);
    ShowPicture(*school, SchoolOfStyle(style.m_nStyleId).Text(SchoolColumn::Picture));
    CGuiButton* level = CreatePictureCell(Levels, Levels);
    ShowPicture(*level, PictureOfStyleLevel(style.m_nStyleLevel));
    // The order must be that of Column, since LoadPage deals the cells out to the lists by index.
    return {key, name, school, level};
}

CGuiButton* CPanelStyle::CreatePictureCell(Column column, Column lookOf) {
    CGuiExtent extent = m_lsColumns[column].m_InnerExtent;
    extent.height = cm_nStyleRowHeight;
    auto* cell = new CGuiButton;
    cell->Initialize(extent, m_lsColumns[lookOf].GetProtoItem<CGuiButton>());
    cell->m_Text.m_Params.SetText("");
    cell->AddEvent(GuiEvent::FocusIn, this, &CPanelStyle::OnControlSelect);
    return cell;
}

void CPanelStyle::FollowColumn(const CGuiListBox& leader) {
    // Selecting a row in another list can bring its own FocusIn back here. The flag ends that at
    // once, so the first leader stays the leader.
    if (std::exchange(m_followingColumn, true))
        return;
    for (CGuiListBox& list : m_lsColumns) {
        if (&list == &leader)
            continue;
        list.SetSelectedControl(leader.m_nSelected, Silently);
        list.SetTopVisible(leader.m_nTop, true);
    }
    m_followingColumn = false;
}

// --- Input.

void CPanelStyle::OnControlSelect(CGuiControl* control, long) {
    if (control == &m_btnInfo)
        Gui().SetHelpBarText(m_btnInfo.m_Text.m_Params.m_bPulsing ? SpendPointsHelp : DetailsHelp);
    else if (control == &m_btnRemap)
        Gui().SetHelpBarText(RemapHelp);
    else if (control == &m_btnBack)
        Gui().SetHelpBarText(LeaveMenuHelpText);
    else if (const CGuiListBox* list = ListOfRow(control))
        FollowColumn(*list);
}

void CPanelStyle::OnActionButton(CGuiControl*, long value) {
    const CStyleDescriptor* style = GetSelectedStyle();
    // The button and a double click on a row both lead here, and a screen held in m_pStyleLevelUp
    // keeps a second one from opening.
    if (!IsPress(value) || !style || Gui().m_pStyleLevelUp)
        return;
    auto* screen = Gui().Add<CPanelStyleLevelUp>(PanelFlag::Modal, *style);
    Gui().m_pStyleLevelUp = screen;
    screen->m_bGrabInput = true;
    screen->SetVisible(screen->GetVisible());
}

void CPanelStyle::OnMapStyles(CGuiControl*, long value) {
    if (IsPress(value) && Player())
        Gui().NewPanel(Panel::StyleMap);
}

void CPanelStyle::MapCurrentStyle(unsigned char slot) {
    const CStyleDescriptor* selected = GetSelectedStyle();
    if (!selected || slot >= CStyleMapping::SlotCount)
        return;
    CPlayerCreature& player = *Player();
    const int style = selected->m_nStyleId;

    // When the style in use loses its slot, the hero takes the new one, at once if he can.
    if (StyleInSlot(slot) == player.GetCurrentStyle()) {
        // A real switch is started only in combat, when the hero can afford it and doesn't have
        // the StyleMappingChanged status. In the other cases just the record of the current style
        // changes.
        if (player.IsInCombatMode() && player.CanAffordStyleSwitch(style, true) &&
            !player.GetStatus(Status::StyleMappingChanged))
            player.StartStyleSwitch(style, false, true);
        else
            player.m_cStyleMapping.m_nCurrent = style;
    }
    // The slot is overwritten only now, because the test above needs the style that it held
    // before.
    player.m_cStyleMapping.m_nStyles[slot] = style;
    LoadPage();
    RefreshStyleCross();
}
