/*
 * Lets the player sort table rows between two lists, m_available and m_chosen, and starts the
 * flight with the chosen ones. SetMGData fills both through LoadWeapons, and ShowWeapons puts them
 * on the list box and the slots. OnAdd and OnRemove move a row, redraw both sides and then place
 * the focus; they rely on a control's index being the index in its vector. OnGo stores the choice
 * in the options, where LoadWeapons looks for it the next time. The other handlers move the focus
 * and keep the description in step with it.
 */
#include "game/minigame/panels/CPanelMGSpecialSelect.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/BrowsedList.h"
#include "game/world/TableRow.h"
#include "gui/CGuiMouseInfo.h"
#include "input/CActionTrigger.h"

#include <algorithm>

namespace {

using Self = CPanelMGSpecialSelect;
using WeaponList = std::array<int, CPlayerCreature::SpecialWeaponCount>;

constexpr uint32_t SlotsFullText = 117547;

bool Contains(std::span<const int> rows, int row) {
    return std::ranges::find(rows, row) != rows.end();
}

// The focus moves when a direction is let go. Gives 1 for up and right, -1 for down and left, or 0.
int DirectionReleased(long value) {
    return (value == ACTION_RELEASED) - (value == -ACTION_RELEASED);
}

// Going back adds count - 1 rather than subtracting 1, since an unsigned index can't go below 0:
// index 0 of 3 gives (0 + 2) % 3 = 2. The count must not be 0.
size_t Stepped(size_t index, int step, size_t count) {
    return (index + (step < 0 ? count - 1 : 1)) % count;
}

} // namespace

CPanelMGSpecialSelect::CPanelMGSpecialSelect(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_mgspsel");
    InitControl(m_ButtonBack, "ButtonBack");
    InitControl(m_ButtonStart, "ButtonStart");
    InitControl(m_LabelSelected, "LabelSelected");
    InitControl(m_LabelAvailable, "LabelAvailable");
    InitControl(m_ListAvailable, "ListAvailable");
    InitControl(m_TGuiLabel, "TGuiLabel");
    InitControl(m_LabelDesc, "LabelDescStr");
    InitControl(m_ListDesc, "ListDesc");
    for (size_t slot = 0; slot < SlotCount; ++slot) {
        InitControl(m_Slots[slot], "BtnSpecial" + CExoString(static_cast<int>(slot)));
        FixIconSize(m_Slots[slot]);
    }
    BindEvents();
    StopLoadFromLayout();
    m_LabelDesc.m_nFlags.visible = false;
    CGuiMouseInfo::ShowMouseCursor();
}

// Defined here because the header only declares C2DA, and the unique_ptr needs the whole type to
// delete it.
CPanelMGSpecialSelect::~CPanelMGSpecialSelect() = default;

void CPanelMGSpecialSelect::BindEvents() {
    AddEvent({GuiEvent::Accept, GuiEvent::DoubleClick}, this, &Self::OnMoveItem);
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this, &Self::OnBackButton);
    AddEvent({GuiEvent::Up, GuiEvent::Down}, this, &Self::OnChangeFocusSelected);
    AddEvent({GuiEvent::Left, GuiEvent::Right}, this, &Self::OnChangeFocus);
    AddEvent(GuiEvent::MouseMove, this, &Self::OnMouseMove);
    m_ButtonBack.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Self::OnBackButton);
    m_ButtonStart.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Self::OnGo);
    // The slots are named one by one here, as their rows are in OnGo, so another SlotCount means
    // changing both places.
    for (CGuiControl* control : std::initializer_list<CGuiControl*>{
             &m_ButtonBack, &m_ButtonStart, &m_ListAvailable, &m_Slots[0], &m_Slots[1], &m_Slots[2]})
        control->AddEvent(GuiEvent::FocusIn, this, &Self::OnEnter);
}

void CPanelMGSpecialSelect::SetMGData(int miniGame, const CExoString& returnArea,
                                      const CExoString& returnWaypoint, bool twoPlayers, int gamepad,
                                      bool fromMenu) {
    m_nMiniGame = miniGame;
    m_sReturnArea = returnArea;
    m_sReturnWaypoint = returnWaypoint;
    m_bTwoPlayers = twoPlayers;
    m_nGamepad = gamepad;
    // m_bFromMenu has to be set before LoadWeapons, which takes the weapons from a different
    // source depending on it.
    m_ButtonBack.m_nFlags.visible = m_bFromMenu = fromMenu;
    m_pause = fromMenu ? nullptr : std::make_unique<CGamePause>();
    LoadWeapons();
    ShowWeapons();
    m_ListAvailable.SetSelectedControl(0, Silently);
    // With nothing left to choose, an empty list would hide the focus.
    SetActiveControl(m_available.empty() ? static_cast<CGuiControl*>(&m_ButtonStart) : &m_ListAvailable,
                     Silently);
    UpdateDescription();
}

// The weapons of the last flight are chosen again.
void CPanelMGSpecialSelect::LoadWeapons() {
    // Cleared before anything can fail: after a warning both lists are empty, the slots show
    // nothing, and SetMGData puts the focus on the start button.
    m_available.clear();
    m_chosen.clear();
    m_pWeapons = std::make_unique<C2DA>("mgweapons");
    if (!m_pWeapons->Load2DArray())
        return CExoDebug::Warning(
            __LINE__, __FILE__, "CPanelMGSpecialSelect::LoadWeapons(): Couldn't open and load mgweapons.2da");
    if (!m_bFromMenu && !Player())
        return CExoDebug::Warning(
            __LINE__, __FILE__,
            "CPanelMGSpecialSelect::LoadWeapons(): No campaign, no player creature, no service.");

    WeaponList weapons = Options().m_aUnlockedWeapons;
    if (!m_bFromMenu)
        Player()->GetUnlockedSpecialWeapons(weapons);
    // The first NoRow ends the list, so the empty entries of m_aSpecials never match a weapon.
    for (size_t i = 0; i < weapons.size() && weapons[i] != NoRow; ++i) {
        // In a campaign only the first SlotCount unlocked weapons can return to the slots. A saved
        // weapon at index 4 goes to the list there, but from the menu it is chosen again.
        const bool wasChosen = Contains(Options().m_aSpecials, weapons[i]) && (m_bFromMenu || i < SlotCount);
        if (!wasChosen)
            m_available.push_back(weapons[i]);
        else if (m_chosen.size() < SlotCount)
            m_chosen.push_back(weapons[i]);
    }
}

void CPanelMGSpecialSelect::Dress(CGuiIconTextButton& button, int weapon) const {
    const TableRow row(m_pWeapons.get(), weapon);
    const CResRef icon = row.Text(MGWeaponColumn::Icon);
    // UpdateDescription reads the table row back from here, so the button needs no link to the
    // vectors.
    button.m_nUserData = weapon;
    button.m_Text.m_Params.SetText("");
    button.m_Text.m_Params.SetStrRef(static_cast<uint32_t>(row.Int(MGWeaponColumn::Name, NoRow)));
    button.InitializeIcon(icon, icon, false);
}

void CPanelMGSpecialSelect::ShowWeapons() {
    // Slots past the end of m_chosen are dressed with NoRow, which also wipes a weapon that has
    // just left them.
    for (size_t slot = 0; slot < SlotCount; ++slot)
        Dress(m_Slots[slot], slot < m_chosen.size() ? m_chosen[slot] : NoRow);

    const auto* prototype = m_ListAvailable.GetProtoItem<CGuiButton>();
    std::vector<CGuiControl*> buttons;
    // The buttons follow the order of m_available, which lets OnAdd use the selected index for
    // both. Without a prototype in the layout no rows are made.
    for (size_t i = 0; prototype && i < m_available.size(); ++i) {
        auto* button = new CGuiIconTextButton;
        button->Initialize(prototype->m_Text, prototype->m_Border, prototype->m_Hilight,
                           prototype->m_Extent.width, prototype->m_Extent.height, false);
        FixIconSize(*button);
        Dress(*button, m_available[i]);
        // These rows are created after BindEvents has run, so each must be given its focus handler
        // here.
        button->AddEvent(GuiEvent::FocusIn, this, &Self::OnEnter);
        buttons.push_back(button);
    }
    m_ListAvailable.AddControls(buttons, {});
}

// The two buttons describe row 0, the ship's plain gun.
void CPanelMGSpecialSelect::UpdateDescription() {
    CGuiControl* source = m_pActiveControl;
    // The list box itself stands for no weapon; its selected row does.
    if (source == &m_ListAvailable)
        source = m_ListAvailable.GetSelectedControl();
    // With no selected row, or a focus that isn't a button, the last description stays.
    if (!source || !source->AsButton())
        return;
    const TableRow row(m_pWeapons.get(), static_cast<int>(source->m_nUserData));
    m_LabelDesc.m_nFlags.visible = false;
    m_ListDesc.ShowIn(m_LabelDesc,
                      FetchText(static_cast<uint32_t>(row.Int(MGWeaponColumn::Description, NoRow))));
}

size_t CPanelMGSpecialSelect::SlotOf(const CGuiControl* control) const {
    size_t slot = 0;
    while (slot < SlotCount && control != &m_Slots[slot])
        ++slot;
    return slot;
}

void CPanelMGSpecialSelect::OnMoveItem(CGuiControl* control, long value) {
    const size_t slot = SlotOf(control);
    // Only a press on the focused control counts, and only on the list or a slot. Other events
    // return before ConsumeEvent and are left unconsumed.
    if (!IsPress(value) || control != m_pActiveControl || (control != &m_ListAvailable && slot == SlotCount))
        return;
    ConsumeEvent();
    if (control == &m_ListAvailable)
        OnAdd();
    else if (slot < m_chosen.size())
        OnRemove(slot);
    UpdateDescription();
}

void CPanelMGSpecialSelect::OnAdd() {
    // Read before ShowWeapons builds the rows again. The check for a selected control below must
    // come before the index is used.
    const int index = m_ListAvailable.m_nSelected;
    if (m_chosen.size() == SlotCount) {
        CPanelConfirmation::Tell(SlotsFullText);
        return;
    }
    if (!m_ListAvailable.GetSelectedControl())
        return;
    m_chosen.push_back(m_available[index]);
    m_available.erase(m_available.begin() + index);
    ShowWeapons();
    // The same row number stays selected, or the new last one: taking index 3 of 4 leaves 3 rows
    // and selects min(3, 2) = 2. An empty list can't show the focus, so it goes to the first slot.
    if (m_available.empty())
        SetActiveControl(&m_Slots.front(), WithSound);
    else
        m_ListAvailable.SetSelectedControl(std::min(index, m_ListAvailable.GetCount() - 1), WithSound);
}

void CPanelMGSpecialSelect::OnRemove(size_t slot) {
    // The weapon joins the end of the list, not its former place. Erasing moves later weapons up,
    // so the filled slots are always the first ones.
    m_available.push_back(m_chosen[slot]);
    m_chosen.erase(m_chosen.begin() + static_cast<ptrdiff_t>(slot));
    ShowWeapons();
    if (m_chosen.empty())
        SetActiveControl(&m_ListAvailable, WithSound);
    else
        SetActiveControl(&m_Slots[std::min(slot, m_chosen.size() - 1)], WithSound);
}

void CPanelMGSpecialSelect::OnGo(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    MGSpecialRows& specials = Options().m_aSpecials;
    // The copy overwrites only as many entries as were chosen. With one weapon, entries 1 and 2
    // must already be NoRow or they would keep the last flight's choice.
    specials.fill(NoRow);
    std::ranges::copy(m_chosen, specials.begin());
    // Saved first, because the flight begins with a reboot.
    Options().SaveToDisk();
    CCampaign::ActivateMiniGame(m_nMiniGame, m_sReturnArea, m_sReturnWaypoint, m_bTwoPlayers, m_nGamepad,
                                m_bFromMenu, specials[0], specials[1], specials[2]);
}

void CPanelMGSpecialSelect::OnBackButton(CGuiControl*, long value) {
    // The panel's back events arrive here too, so hiding the button isn't enough to keep a
    // campaign player from leaving.
    if (!m_bFromMenu || !IsPress(value))
        return;
    // The panel asks for its own deletion, so nothing after this may use its members. The choice
    // is not saved on this way out.
    Gui().DeletePanel(this);
    Gui().NewPanel(Panel::Minigame);
}

void CPanelMGSpecialSelect::OnEnter(CGuiControl* control, long) {
    // Anything that is neither a button nor a slot counts as the list, which covers its single
    // rows. When a row gets the focus, the panel's focus goes to the list as a whole.
    const bool inList = control != &m_ButtonBack && control != &m_ButtonStart && SlotOf(control) == SlotCount;
    if (inList && m_pActiveControl != &m_ListAvailable)
        SetActiveControl(&m_ListAvailable, Silently);
    if (control == &m_ListAvailable && !m_ListAvailable.GetSelectedControl())
        m_ListAvailable.SetSelectedControl(0, Silently);
    // The selected row stays selected while the focus is elsewhere, but is active only while it is
    // in the list.
    if (CGuiControl* row = m_ListAvailable.GetSelectedControl())
        row->m_nFlags.active = inList;
    UpdateDescription();
}

// The focus goes round a ring, which leaves out what is hidden or empty.
void CPanelMGSpecialSelect::OnChangeFocus(CGuiControl*, long value) {
    const int step = DirectionReleased(value);
    if (step == 0)
        return;
    std::vector<CGuiControl*> ring = {&m_ButtonStart};
    if (!m_available.empty())
        ring.push_back(&m_ListAvailable);
    if (!m_chosen.empty())
        ring.push_back(&m_Slots.front());
    if (m_bFromMenu)
        ring.push_back(&m_ButtonBack);

    // All slots share one place in the ring; OnChangeFocusSelected moves between them.
    CGuiControl* now = SlotOf(m_pActiveControl) < SlotCount ? &m_Slots.front() : m_pActiveControl.Get();
    // With all four in the ring, left from the start button gives (0 + 3) % 4 = 3, the back
    // button. A focus outside the ring, such as a slot while nothing is chosen, gives index
    // ring.size(), which Stepped still brings into range.
    const auto index = static_cast<size_t>(std::ranges::find(ring, now) - ring.begin());
    SetActiveControl(ring[Stepped(index, step, ring.size())], WithSound);
    UpdateDescription();
}

void CPanelMGSpecialSelect::OnChangeFocusSelected(CGuiControl*, long value) {
    const size_t slot = SlotOf(m_pActiveControl);
    // Negated because up counts as 1 but leads to a lower slot number.
    const int step = -DirectionReleased(value);
    if (slot == SlotCount || step == 0 || m_chosen.empty())
        return;
    // Counting by m_chosen.size() skips the empty slots: with two weapons, down from slot 1 gives
    // (1 + 1) % 2 = 0.
    SetActiveControl(&m_Slots[Stepped(slot, step, m_chosen.size())], WithSound);
    UpdateDescription();
}

void CPanelMGSpecialSelect::OnMouseMove(CGuiControl*, long) {
    CGuiMouseInfo::ShowMouseCursor();
}
