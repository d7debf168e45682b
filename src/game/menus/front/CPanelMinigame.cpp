/*
 * Shows the missions of the minigame with their best scores and starts the chosen one.
 * LoadMGGroupData reads and sorts the missions, and FillLists makes a title and a score for each
 * in that same order, so one index serves the missions and both lists. The mission list leads:
 * OnChangeItem carries its selection over to the score list and the description. OnSelectButton
 * either starts the mission or first opens a panel for choosing weapons.
 */
#include "game/menus/front/CPanelMinigame.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/menus/front/FrontEnd.h"
#include "game/menus/options/SettingsScreen.h"
#include "game/minigame/panels/CPanelMGSpecialSelect.h"
#include "game/world/TableRow.h"
#include "input/CXbInput.h"

namespace {

constexpr uint32_t LockedTitle = 49245, LockedDescription = 113184, BackHelp = 130068, SelectHelp = 130069;
constexpr int MissionHeight = 25;
constexpr int NoScore = -1, NoWeapon = -1, AnyGamepad = -1;

// The list is one shorter than the table. This row is no mission, and the next takes its place.
constexpr int SkippedRow = 13;

CGuiButton* NewRow(const CGuiButton& prototype) {
    auto* row = new CGuiButton;
    CGuiExtent extent = prototype.m_Extent;
    extent.height = MissionHeight;
    row->Initialize(extent, &prototype);
    CGuiTextParams& text = row->m_Text.m_Params;
    text.SetAlignment((text.m_nAlignment & TextAlignment::HorizontalBits) | TextAlignment::Middle);
    return row;
}

} // namespace

// The lock belongs to the group, so missions that share one open together, while each keeps a
// score of its own.
bool CPanelMinigame::Mission::IsUnlocked() const {
    return Options().GetMGUnlocked(group);
}

CPanelMinigame::CPanelMinigame(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_minigames");
    InitControl(m_ButtonBack, "ButtonBack");
    InitControl(m_ButtonSelect, "ButtonSelect");
    InitControl(m_LabelTitle, "LabelTitle");
    InitControl(m_ListMissions, "ListBoxMiniGames");
    InitControl(m_LabelDesc, "OptionsDescLabel");
    InitControl(m_ListDesc, "ListDesc");
    InitControl(m_ListScore, "ListScore");
    InitControl(m_LabelHeading, "LabelHeading");
    InitControl(m_LabelHigh, "LabelHigh");
    StopLoadFromLayout();
    m_LabelDesc.m_nFlags.visible = false;
    m_ListMissions.SetClickSelectItems(true);

    AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this,
             &CPanelMinigame::OnBackButton);
    AddEvent(GuiEvent::Up, this, &CPanelMinigame::OnListUp);
    AddEvent(GuiEvent::Down, this, &CPanelMinigame::OnListDown);
    m_ListDesc.BindScrolling(*this);
    m_ButtonBack.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelMinigame::OnBackButton);
    m_ButtonSelect.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelMinigame::OnSelectButton);
    for (CGuiButton* button : {&m_ButtonBack, &m_ButtonSelect})
        button->AddEvent(GuiEvent::FocusIn, this, &CPanelMinigame::OnEnter);
    m_ListMissions.AddEvent({GuiEvent::Up, GuiEvent::Down}, this, &CPanelMinigame::OnChangeItem);

    // A help bar made here starts invisible, so that the fade below can bring it in. One that is
    // already open keeps its present alpha.
    if (!manager->GetPanel(Panel::HelpBar))
        manager->Open<CPanelHelpBar>()->m_fAlpha = 0;
    FadeHelpBar(true);
    // A minigame that the campaign still holds is removed before another can be chosen.
    if (Campaign() && Campaign()->GetMiniGame())
        Campaign()->DeleteMiniGame();
    // The missions must be loaded before the rows are made, and the rows before the first
    // description can be shown.
    LoadMGGroupData();
    FillLists();
    OnChangeItem(&m_ListMissions, 0);
    SetActiveControl(&m_ButtonSelect, Silently);
}

void CPanelMinigame::SetToBeDeleted(RemovalTime time) {
    FadeHelpBar(false);
    CGuiPanel::SetToBeDeleted(time);
}

void CPanelMinigame::LoadMGGroupData() {
    C2DA groups("mggroups");
    if (!groups.Load2DArray())
        return CExoDebug::Warning(__LINE__, __FILE__,
                                  "CPanelMinigame::CPanelMinigame(): Could not load mggroups.2da");
    // With 15 rows the entries run from 0 to 13. Entries 0 to 12 read their own rows, and entry 13
    // reads row 14.
    for (int entry = 0; entry < groups.GetNumRows() - 1; ++entry) {
        const int index = entry == SkippedRow ? entry + 1 : entry;
        const TableRow row(&groups, index);
        // The table's row number is stored because sorting changes the positions. Scores and the
        // start of a mission go by this number, not by the place in the list.
        m_pMissions.push_back({index, static_cast<uint32_t>(row.Int("TitleStrRef")),
                               static_cast<uint32_t>(row.Int("DescStrRef")), row.Int("Group"),
                               row.Int("GUISlot")});
    }
    // The sort is stable, so missions with the same slot keep the order of the table.
    std::ranges::stable_sort(m_pMissions, {}, &Mission::slot);
}

void CPanelMinigame::FillLists() {
    const auto* titlePrototype = m_ListMissions.GetProtoItem<CGuiButton>();
    const auto* scorePrototype = m_ListScore.GetProtoItem<CGuiButton>();
    // Both prototypes are needed, since titles without scores would break the pairing. Without
    // them the lists stay empty.
    if (!titlePrototype || !scorePrototype)
        return;
    std::vector<CGuiControl*> titles, scores;
    for (const Mission& mission : m_pMissions) {
        CGuiButton* title = NewRow(*titlePrototype);
        title->m_Text.m_Params.SetStrRef(mission.IsUnlocked() ? mission.title : LockedTitle);
        // A locked mission is dimmed but can still be selected, so that the player can read why it
        // is closed.
        if (!mission.IsUnlocked())
            SetAlphaAtOnce(title->m_EventScheduler, DisabledAlpha);
        title->AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::DoubleClick}, this,
                        &CPanelMinigame::OnSelectButton);
        title->AddEvent(GuiEvent::FocusIn, this, &CPanelMinigame::OnChangeItem);
        titles.push_back(title);

        CGuiButton* score = NewRow(*scorePrototype);
        // A locked mission isn't asked for its score. A score of -1 appears as dashes, while 0 is
        // a real result and appears as a number.
        const int best = mission.IsUnlocked() ? Options().GetMGHighScore(mission.row) : NoScore;
        score->m_Text.m_Params.SetText(best == NoScore ? CExoString("---") : CExoString(best));
        scores.push_back(score);
    }
    m_ListScore.AddControls(scores, {});
    // The score list only follows the mission list. A click of its own would let the two
    // selections drift apart.
    m_ListScore.IgnoreMouse();
    m_ListMissions.AddControls(titles, {});
    m_ListMissions.SetSelectedControl(0, Silently);
}

const CPanelMinigame::Mission* CPanelMinigame::SelectedMission() const {
    const int index = m_ListMissions.m_nSelected;
    // An empty list, or one with nothing selected, gives null, which the callers take as nothing
    // to do.
    return index >= 0 && index < std::ssize(m_pMissions) ? &m_pMissions[index] : nullptr;
}

void CPanelMinigame::OnChangeItem(CGuiControl*, long) {
    const Mission* mission = SelectedMission();
    // The score list's selection tells which mission is already described, so events that don't
    // change the selection end here. It must therefore be updated only after this test.
    if (!mission || m_ListScore.m_nSelected == m_ListMissions.m_nSelected)
        return;
    m_ListDesc.ShowIn(m_LabelDesc,
                      FetchText(mission->IsUnlocked() ? mission->description : LockedDescription));
    m_ListScore.SetSelectedControl(m_ListMissions.m_nSelected, Silently);
    // Gives the score list the same arrangement as the mission list, so that each score stays
    // beside its title.
    m_ListScore.SetOrganizationInfo(m_ListMissions.GetOrganizationInfo());
}

// The list moves while one of the buttons has the focus.
void CPanelMinigame::PassToList(GuiEvent direction, long value) {
    // When the list has the focus it gets the direction itself, and passing it on again would be a
    // second step.
    if (m_pActiveControl != &m_ListMissions)
        m_ListMissions.HandleInputEvent(direction, value);
}

void CPanelMinigame::OnEnter(CGuiControl* control, long) {
    Gui().SetHelpBarText(control == &m_ButtonBack ? BackHelp : SelectHelp);
}

// Serves the select button as well as the rows, so it goes by the selected mission and ignores
// which control was pressed.
void CPanelMinigame::OnSelectButton(CGuiControl*, long value) {
    const Mission* mission = SelectedMission();
    if (!IsPress(value) || !mission)
        return;
    if (!mission->IsUnlocked())
        return Gui().PlayGuiSound(GuiSound::Refused);
    Gui().DeletePanel(this);
    // Gives control to the pad of the player's own port before the mission starts.
    App().m_pInput->SetActiveGamepad(App().m_nControllerPort, 0);

    constexpr bool TwoPlayers = false, FromMenu = true;
    const auto& weapons = Options().m_aUnlockedWeapons;
    // There is a choice to make only when the first three slots are all filled. Slots of 4, 6 and
    // 7 open the weapon panel; 4, 6 and -1 start the mission at once with those values, the empty
    // slot included.
    if (weapons[0] != NoWeapon && weapons[1] != NoWeapon && weapons[2] != NoWeapon)
        Gui().Open<CPanelMGSpecialSelect>()->SetMGData(mission->row, "", "", TwoPlayers, AnyGamepad,
                                                       FromMenu);
    else
        CCampaign::ActivateMiniGame(mission->row, "", "", TwoPlayers, AnyGamepad, FromMenu, weapons[0],
                                    weapons[1], weapons[2]);
}

void CPanelMinigame::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(this);
    // A menu that is made now, after a flight, doesn't begin with the start-up sequence.
    constexpr int AfterMiniGame = 1;
    // The argument becomes the menu's afterMiniGame, which its PostCreation reads if no menu has
    // been shown in this process yet.
    Gui().NewPanel(Panel::Menu, AfterMiniGame);
    ReturnToMainMenu();
}
