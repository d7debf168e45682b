/*
 * Moves gems between the hero's amulet and his loose ones, and keeps the list, the sockets and the
 * counts in step. Each row holds a key that says where its gem is, and the handlers look the gem
 * up through the selected row. Every move or sort changes what keys mean, so Refresh has to
 * rebuild the rows afterwards. A derived page binds the controls and makes the first calls that
 * fill them.
 */
#include "game/screens/items/CPanelAmuletBase.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/player/CPlayerCreature.h"

namespace {

enum Text : uint32_t {
    NoAmulet = 34425,
    AlreadySorted = 111127,
    OneOfTheSet = 114377,
    TotalGems = 119400,
    NoFreeSlot = 129163,
    UsedSlots = 129401,
    AskToSort = 129406,
    NotInCombat = 129681,
    RestingHelp = 130138,
};

// The last state keeps the picture of the layout.
constexpr int LastStateWithPicture = 4;

// A row's key tells where its gem is: the slots of the amulet count up from 1, and the places in the
// player's list down from 0.
bool IsEquipped(const CGuiControl& row) {
    return row.m_nUserData > 0;
}

// Undoes the 1 that LoadGemList adds: key 1 is slot 0, and key 3 is slot 2. Only for rows that
// pass IsEquipped.
int SlotOf(const CGuiControl& row) {
    return static_cast<int>(row.m_nUserData) - 1;
}

// Key 0 is the first loose gem, and key -4 the one at index 4. Only for rows that fail IsEquipped.
int ListIndexOf(const CGuiControl& row) {
    return -static_cast<int>(row.m_nUserData);
}

// Without a player this is 0, so loops over the slots end before they would use him.
int UsableSlots() {
    return Player() ? Player()->m_cAmulet.GetMaxNumOpenSlots() : 0;
}

// Finds the lowest slot that fits. The condition is given null for an empty slot and has to allow
// for it.
template <class Condition>
std::optional<int> FindSlot(Condition holds) {
    for (int slot = 0; slot < UsableSlots(); ++slot)
        if (holds(Player()->m_cAmulet.GetGem(slot)))
            return slot;
    return {};
}

std::optional<int> FindEmptySlot() {
    return FindSlot([](const CGem* gem) { return !gem; });
}

// The text that tells why a loose gem can't be set in now.
std::optional<uint32_t> FindObstacle(const CGem& gem) {
    // The first obstacle found is the one told, so a hero without an amulet hears of that even in
    // combat. The caller needs a player.
    const CPlayerCreature& player = *Player();
    if (player.m_cAmulet.GetState() == CAmulet::NoAmulet)
        return NoAmulet;
    if (player.IsInCombatMode())
        return NotInCombat;
    if (!player.CanEquipGem(gem.m_nGemIndex))
        return player.GetGemAlignmentStrRef(gem.m_nGemIndex);
    const auto isOfTheSet = [&](const CGem* other) {
        return other && other->m_nUniqueSet == gem.m_nUniqueSet;
    };
    // Set 0 means no set, so such gems don't exclude each other. A gem of set 7 is refused while
    // another of set 7 is in the amulet.
    if (gem.m_nUniqueSet != 0 && FindSlot(isOfTheSet))
        return OneOfTheSet;
    // Equip relies on this test: if no obstacle is returned, there is an empty slot.
    if (!FindEmptySlot())
        return NoFreeSlot;
    return {};
}

} // namespace

// The number of sockets is fixed here, from the slots that are usable when the panel is made.
CPanelAmuletBase::CPanelAmuletBase(CManagerVorlings* manager)
    : CExplainedPanel(manager, RestingHelp)
    , m_pSlotButtons(UsableSlots()) {
    m_lbDescription.BindScrolling(*this);
}

int CPanelAmuletBase::GetAmuletState() {
    return Player() ? Player()->m_cAmulet.GetState() : CAmulet::NoAmulet;
}

void CPanelAmuletBase::HandleInputEvent(GuiEvent id, long value) {
    // Only the Delete event is dropped, and only while there is no amulet.
    if (id != GuiEvent::Delete || GetAmuletState() != CAmulet::NoAmulet)
        CGuiPanel::HandleInputEvent(id, value);
}

// --- The amulet.

void CPanelAmuletBase::InitSlotButtons() {
    int number = 0;
    for (CFlashingGem& button : m_pSlotButtons) {
        // The layout counts from 1, so the first socket is "LabelSlot_1".
        InitControl(button, FormatText("LabelSlot_%d", ++number));
        button.PlaceFlash();
    }
}

void CPanelAmuletBase::ShowAmuletPicture() {
    if (const int state = GetAmuletState(); state > CAmulet::NoAmulet && state <= LastStateWithPicture)
        m_lblAmulet.m_Border.m_Params.SetFillImage(FormatText("ui_amulet_%d", state));
}

void CPanelAmuletBase::LoadAmulet() {
    int slot = 0;
    for (CFlashingGem& button : m_pSlotButtons) {
        // The player needs no test here: without one the panel was made with no sockets, and the
        // loop doesn't run.
        const CGem* gem = Player()->m_cAmulet.GetGem(slot++);
        // A slot without a gem gets an empty picture, which replaces that of a gem taken out.
        button.m_Border.m_Params.SetFillImage(gem ? gem->m_Icon : CResRef());
    }
}

void CPanelAmuletBase::SetUsedSlotsText() {
    // Five usable slots with two empty ones give 3. The lower bound keeps the count from falling
    // below 0.
    const int used = Player() ? std::max(UsableSlots() - Player()->m_cAmulet.GetNumEmptySlots(), 0) : 0;
    m_lblUsedText.m_Text.m_Params.SetText(FormatText(FetchText(UsedSlots), used, UsableSlots()));
}

// --- The list.

std::unique_ptr<CGuiEquipableGemButton> CPanelAmuletBase::CreateGemControl(const CGem& gem, bool equipped) {
    // The list's prototype lends each row its look and least height. Without one no row is made,
    // and LoadGemList passes over the gem.
    const auto* prototype = m_lbGems.GetProtoItem<CGuiButton>();
    if (!prototype)
        return nullptr;
    const int height = prototype->m_Extent.height;
    // A strip as wide as the row is high is left for the icon: a row of 300 by 40 gives the button
    // 260.
    const int width = RowWidth(m_lbGems) - height;
    auto row = std::make_unique<CGuiEquipableGemButton>();
    row->Initialize(prototype->m_Text, prototype->m_Border, prototype->m_Hilight, width, height, false);
    row->InitializeIcon(gem.m_Icon, CExoString(gem.m_Icon.GetResRefStr()) + "h", "i_amulet_on", true,
                        FillStyle::Stretch);
    FixIconSize(*row);

    CGuiTextParams& caption = row->m_Text.m_Params;
    caption.SetStrRef(gem.m_nNameStrRef);
    // The prototype's horizontal alignment is kept, and only the vertical one is replaced.
    caption.SetAlignment((caption.m_nAlignment & TextAlignment::HorizontalBits) | TextAlignment::Middle);
    // Measured after the caption is set, since a long name may need more height: a text of 55 in a
    // row of 40 makes it 55, while one of 20 leaves it at 40.
    Resize(*row, width, std::max(height, HeightOfText(row->m_Text)));
    if (equipped) {
        row->m_equippedMarker.m_Params.SetFillImage("ui_amuicon");
        // The marker covers the icon, and takes its extent only after the row has been resized.
        row->m_equippedMarker.SetExtent(row->m_Icon.m_Extent);
    }
    row->AddEvent(GuiEvent::FocusIn, this, &CPanelAmuletBase::OnSelectGem);
    row->m_nSound = GuiSound::None;
    return row;
}

void CPanelAmuletBase::LoadGemList() {
    std::vector<CGuiControl*> rows;
    // Null stands for an empty slot and adds no row, so the keys of equipped gems may have gaps.
    const auto add = [&](const CGem* gem, int key) {
        if (auto row = gem ? CreateGemControl(*gem, key > 0) : nullptr) {
            row->m_nUserData = key;
            rows.push_back(row.release());
        }
    };
    if (const CPlayerCreature* player = Player()) {
        // Equipped gems come first, in the order of their slots. The loose ones follow from the
        // last to the first: three of them get the keys -2, -1 and 0.
        for (int slot = 0; slot < UsableSlots(); ++slot)
            add(player->m_cAmulet.GetGem(slot), slot + 1);
        for (int index = static_cast<int>(player->m_lstGems.size()) - 1; index >= 0; --index)
            add(player->m_lstGems[index].get(), -index);
    }
    m_lbGems.SetRows(rows);
}

// The caller needs a player. An index past the end of the loose gems gives null, which the callers
// test.
CGem* CPanelAmuletBase::GetGemFromListboxControl(const CGuiControl& row) {
    const CPlayerCreature& player = *Player();
    if (IsEquipped(row))
        return player.m_cAmulet.GetGem(SlotOf(row));
    return ListIndexOf(row) < std::ssize(player.m_lstGems) ? player.m_lstGems[ListIndexOf(row)].get()
                                                           : nullptr;
}

void CPanelAmuletBase::Refresh(bool afterEquip) {
    // Read before LoadGemList replaces the rows that it describes.
    CGuiListBox::COrganizationInfo place = m_lbGems.GetOrganizationInfo();
    LoadGemList();
    LoadAmulet();
    SetDescription(0);
    // With no earlier selection, as when the page is first filled, the first row is taken.
    if (place.selected == CGuiListBox::None)
        return m_lbGems.SetSelectedControl(0, Silently);
    // A gem that is used up vanishes when it is taken out.
    place.selected = std::min(place.selected, m_lbGems.GetCount() - 1);
    m_lbGems.SetOrganizationInfo(place);
    // A gem set in moves up among the equipped ones, and the rows it passes shift down by one. The
    // row below it keeps its number: after the gem of row 3 the selection goes on to row 4. If
    // there is no such row, the selection stays.
    if (afterEquip && m_lbGems.GetControl(place.selected + 1))
        m_lbGems.SetSelectedControl(place.selected + 1, Silently);
}

void CPanelAmuletBase::SetTotalGemsText() {
    // The rows include the equipped gems, so setting one in doesn't change this total.
    m_lblTotalText.m_Text.m_Params.SetText(FormatText(FetchText(TotalGems), m_lbGems.GetCount()));
}

// The number 0 empties the description.
void CPanelAmuletBase::SetDescription(uint32_t strRef) {
    m_lbDescription.Show(strRef != 0 ? FetchText(strRef) : CExoString());
}

// A click on the selected row gives it the focus once more, and that sets its gem in or takes it out.
void CPanelAmuletBase::OnSelectGem(CGuiControl* row, long value) {
    if (value != GuiPress)
        return;
    // The sender may be null, because OnEquipButtonPress works from the list's selection and
    // ignores it.
    if (m_pLastSelectedGem == row)
        return OnEquipButtonPress(nullptr, value);
    m_pLastSelectedGem = row;
    if (const CGem* gem = GetGemFromListboxControl(*row))
        SetDescription(gem->m_nDescStrRef);
    else
        CExoDebug::Assert(__LINE__, __FILE__, "CPanelAmuletBase::OnSelectGem - the row has no gem");
}

// --- The buttons.

void CPanelAmuletBase::OnEquipButtonPress(CGuiControl*, long value) {
    const CGuiControl* row = m_lbGems.GetSelectedControl();
    if (!IsPress(value) || !row)
        return;
    const CGem* gem = GetGemFromListboxControl(*row);
    if (!gem)
        CExoDebug::Assert(__LINE__, __FILE__, "CPanelAmuletBase::OnEquipButtonPress - the row has no gem");
    else if (IsEquipped(*row))
        Unequip(SlotOf(*row));
    else
        Equip(*gem, ListIndexOf(*row));
}

void CPanelAmuletBase::Equip(const CGem& gem, int index) {
    if (const auto obstacle = FindObstacle(gem)) {
        CPanelConfirmation::Tell(*obstacle);
        return;
    }
    // FindObstacle has made sure of the empty slot. The gem isn't used after this line, since the
    // move changes the list that holds it.
    Player()->MoveGemFromInventoryToAmulet(index, *FindEmptySlot());
    m_pManager->PlayGuiSound(GuiSound::EquipGem);
    Refresh(true);
    SetUsedSlotsText();
}

void CPanelAmuletBase::Unequip(int slot) {
    // Combat is the only obstacle to taking a gem out.
    if (Player()->IsInCombatMode()) {
        CPanelConfirmation::Tell(NotInCombat);
        return;
    }
    Player()->MoveGemFromAmuletToInventory(slot);
    m_pManager->PlayGuiSound(GuiSound::UnequipGem);
    Refresh(false);
    SetUsedSlotsText();
    // The gem may be used up by being taken out, so the total is renewed here, unlike in Equip.
    SetTotalGemsText();
}

void CPanelAmuletBase::OnReorderButtonPress(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // This needs a player. CPanelAmulet2 binds the handler only if there is an amulet or a gem,
    // which takes one.
    if (Player()->IsGemRepositorySortedByPrice())
        CPanelConfirmation::Tell(AlreadySorted);
    else
        CPanelConfirmation::Ask(AskToSort).OnOk(this, &CPanelAmuletBase::OnReorderConfirmed);
}

void CPanelAmuletBase::OnReorderConfirmed(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Player()->SortGemRepositoryByPrice();
    // Sorting changes the places that the loose rows' keys refer to, so the rows must be built
    // anew.
    Refresh(false);
    Gui().DeletePanel(Panel::Confirmation);
}

void CPanelAmuletBase::OnGoToCharStats(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().NewPanel(Panel::AmuletStats);
}
