/*
 * Fills the store's and the hero's lists, describes the row that is selected, and carries a deal
 * from the press of a button to the exchange of item and money. A row carries only its item
 * number, from which slot, price and counts are looked up again when they are needed. A press
 * stores the deal in m_nPendingItem; PurchaseItem or SellItem then takes it out, either at once or
 * after the confirmation that Ask opens. A finished deal refills both lists and the gold, because
 * counts, rows and blinking may all have changed.
 */
#include "game/screens/items/CPanelStore.h"

#include "core/base/FormatText.h"
#include "core/formats/C2DA.h"
#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"
#include "game/world/things/CStore.h"

#include <set>

namespace {

enum TradeText : uint32_t { AskToBuy = 3857, AskToSell = 3993, NotEnoughMoney = 102339, Plenty = 104766 };

constexpr const char* Infinity = "\u221E";

// An item that teaches the style which has this number and this name.
struct Lesson {
    int style;
    int styleName;
    uint16_t item;
};

constexpr Lesson Lessons[] = {{29, 129700, 367}, {49, 129720, 369}};

// The number and the name must both match, so a known style with the same number but another name
// does not count as this lesson.
bool HasLearned(const Lesson& lesson) {
    return std::ranges::any_of(Player()->m_lstStyles, [&](const auto& style) {
        return style->m_nStyleId == lesson.style && style->m_nNameRef == lesson.styleName;
    });
}

uint16_t ItemOf(const CGuiControl& row) {
    return static_cast<uint16_t>(row.m_nUserData);
}

// A gem has its texts and its price from here too.
TableRow RulesOf(uint16_t item) {
    return {RulesTable::Items, item};
}

// -1 when the owner has none.
int FindSlot(CGameObject& owner, uint16_t item) {
    int index = -1;
    owner.GetCGameObject_Inventory()->FindItem(item, &index);
    return index;
}

// A missing item reaches GetSlot as slot -1. The callers take a null result to mean that the owner
// has none.
const CInventorySlot* FindStock(CGameObject& owner, uint16_t item) {
    return owner.GetCGameObject_Inventory()->GetSlot(FindSlot(owner, item));
}

bool IsUnlimited(const CInventorySlot* stock) {
    return stock && stock->m_nCount == CInventorySlot::Unlimited;
}

// Looks for a stack in the inventory first, and counts the single gems of m_lstGems only when
// there is none. TakeFromPlayer searches in the same order.
int CountCarried(uint16_t item) {
    if (const CInventorySlot* stock = FindStock(*Player(), item))
        return stock->m_nCount;
    return static_cast<int>(std::ranges::count(Player()->m_lstGems, item, &CGem::m_nItemId));
}

// A cost of 100 and a multiplier of 0.5 give 50.
int SellPrice(const CStore& store, uint16_t item) {
    return FloatToInt(static_cast<float>(RulesOf(item).Int(ItemColumn::Cost)) * store.m_fSellMultiplier);
}

// Works in 64 bits so that neither a loss nor a gain can wrap around before the clamp. With 30
// coins, a change of -50 gives -20, which becomes 0.
void ChangeMoney(int64_t change, bool feedback) {
    const int64_t money = std::clamp<int64_t>(Player()->GetMoney() + change, 0, UINT32_MAX);
    Player()->SetMoney(static_cast<uint32_t>(money), feedback);
}

// False when he has none.
bool TakeFromPlayer(uint16_t item) {
    CPlayerCreature& player = *Player();
    if (!player.m_cInventory.FindItem(item))
        return player.RemoveGemFromRepository(
                   player.GetIndexOfFirstGemFromRepository(player.GetGemIdFromItemId(item))) != nullptr;
    player.m_cInventory.RemoveItem(item, 1);
    return true;
}

void Show(CGuiLabel& label, const CExoString& text) {
    label.m_Text.m_Params.SetText(text);
}

CExoString Number(int number) {
    return FormatText("%d", number);
}

} // namespace

void CPanelStore::SetStore(CStore* store) {
    if (!store || !Player())
        return;
    // Kept as an id and not as a pointer, so GetStore can give null once the store is gone.
    m_oidStore = store->GetId();
    for (const Lesson& lesson : Lessons)
        if (HasLearned(lesson))
            store->GetCGameObject_Inventory()->RemoveItem(lesson.item, 1);
}

// --- The lists.

void CPanelStore::FillList(BrowsedList& list, std::span<const uint16_t> items,
                           GuiHandlerOf<CPanelStore> onSelect) {
    // Empties the description first: if the new list has no rows, no selection follows that would
    // replace the old text.
    ClearItemInfo();
    // Read before SetRows replaces the rows, so that the selection can stay where it was.
    const int selected = list.m_nSelected;
    std::vector<CGuiControl*> rows;
    for (const uint16_t item : items) {
        if (auto row = list.NewItemRow(item)) {
            Resize(*row, row->m_Extent.width,
                   std::max(row->m_Extent.height, list.m_pProtoItem->m_Extent.height));
            row->AddEvent(GuiEvent::FocusIn, this, onSelect);
            // The row is given up here and goes to the list with SetRows.
            rows.push_back(row.release());
        }
    }
    list.SetRows(rows);
    // When the last of five rows is gone, index 4 becomes 3. An empty list gives -1, which is no
    // selection.
    list.SetSelectedControl(std::min(std::max(selected, 0), list.GetCount() - 1), Silently);
}

void CPanelStore::SetStoreItems() {
    CStore* store = GetStore();
    if (!store)
        return;
    const CGameObject_Inventory& goods = *store->GetCGameObject_Inventory();
    std::vector<uint16_t> items;
    for (int index = 0; index < goods.GetCount(); ++index)
        if (goods.GetItemActive(index))
            items.push_back(goods.GetSlot(index)->m_nItem);
    FillList(m_lbStoreItems, items, &CPanelStore::OnStoreItemSelect);
}

void CPanelStore::SetPlayerInventoryItems() {
    if (!GetStore())
        return;
    std::vector<uint16_t> items;
    for (const CInventorySlot& slot : Player()->m_cInventory.m_slots)
        if (slot.GetType() == ItemType::Gem)
            items.push_back(slot.m_nItem);
    // Gives one row to each kind of gem, going from the newest end of the list to the front. Gems
    // with the indices 4, 7, 4 give two rows, 4 and then 7.
    std::set<int> kinds;
    const auto& gems = Player()->m_lstGems;
    for (auto gem = gems.rbegin(); gem != gems.rend(); ++gem)
        if (kinds.insert((*gem)->m_nGemIndex).second)
            items.push_back(static_cast<uint16_t>((*gem)->m_nItemId));
    FillList(m_lbPlayerInventory, items, &CPanelStore::OnInvItemSelect);

    // FillList has made new rows, so the blinking has to be set again after it.
    for (CGuiControl* row : m_lbPlayerInventory.m_Items)
        row->AsButton()->m_Text.m_Params.m_bPulsing = std::ranges::count(m_aBoughtItems, ItemOf(*row)) > 0;
}

void CPanelStore::ClearItemInfo() {
    m_lbDesc.ClearItems();
    for (CGuiLabel* label : {&m_lblItemCost, &m_lblItemAvail, &m_lblItemInInv})
        Show(*label, CExoString());
}

void CPanelStore::OnStoreItemSelect(CGuiControl* row, long) {
    const uint16_t item = ItemOf(*row);
    CStore* store = GetStore();
    const CInventorySlot* stock = store ? FindStock(*store, item) : nullptr;
    if (!stock)
        return;
    // Stays 0 on the label if the store gives no price.
    int price = 0;
    store->GetBuyCost(FindSlot(*store, item), &price);
    m_lbDesc.Show(stock->GetDescStrRef());
    ShowNumber(m_lblItemCost, price);
    Show(m_lblItemAvail, IsUnlimited(stock) ? Infinity : Number(stock->m_nCount));
    ShowNumber(m_lblItemInInv, CountCarried(item));
}

void CPanelStore::OnInvItemSelect(CGuiControl* row, long) {
    const uint16_t item = ItemOf(*row);
    CStore* store = GetStore();
    if (!store)
        return;
    // May be null, as the hero can offer what the store does not stock; the store's count is then
    // 0. For the same reason the description comes from the rules and not from a slot.
    const CInventorySlot* stock = FindStock(*store, item);
    m_lbDesc.Show(static_cast<uint32_t>(RulesOf(item).Int(ItemColumn::Description)));
    ShowNumber(m_lblItemCost, SellPrice(*store, item));
    Show(m_lblItemAvail, IsUnlimited(FindStock(*Player(), item)) ? Infinity : Number(CountCarried(item)));
    Show(m_lblItemInInv, IsUnlimited(stock) ? FetchText(Plenty) : Number(stock ? stock->m_nCount : 0));
}

// --- Deals.

bool CPanelStore::NeedsConfirmation(int price) const {
    // The threshold itself still passes: with a MaxPrice of 500, a deal at 500 goes through at
    // once and one at 501 is asked about.
    return price > TableRow(m_pChapterPrices.get(), Campaign()->m_nChapter).Int("MaxPrice");
}

void CPanelStore::Ask(uint32_t question, uint16_t item, GuiHandlerOf<CPanelStore> onAgreed) {
    // The item's name has to be in token 0 before the question is opened, so that its text can
    // include it.
    App().m_pTalkTable->SetCustomToken(0, FetchText(RulesOf(item).Int(ItemColumn::Name)));
    CPanelConfirmation::Ask(question).OnOk(this, onAgreed);
}

void CPanelStore::OnSelectStoreButton(CGuiControl*, long value) {
    const CGuiControl* row = m_lbStoreItems.GetSelectedControl();
    CStore* store = GetStore();
    if (!IsPress(value) || !row || !store)
        return;
    const int slot = FindSlot(*store, ItemOf(*row));
    int price = 0;
    // An item for which the store gives no price is refused like one that is too dear.
    // std::cmp_greater compares the values correctly even if one type is signed and the other is
    // not.
    if (!store->GetBuyCost(slot, &price) || std::cmp_greater(price, Player()->GetMoney())) {
        CPanelConfirmation::Tell(NotEnoughMoney);
        return;
    }
    // Has to be set before either branch, because PurchaseItem learns the slot only from here. If
    // the hero declines, the next press overwrites it.
    m_nPendingItem = slot;
    if (NeedsConfirmation(price))
        Ask(AskToBuy, ItemOf(*row), &CPanelStore::OnPurchaseConfirmation);
    else
        PurchaseItem();
}

void CPanelStore::OnPurchaseConfirmation(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    PurchaseItem();
    Gui().DeletePanel(Panel::Confirmation);
}

void CPanelStore::PurchaseItem() {
    // Taking the slot out leaves NoDeal behind, so one press cannot lead to two purchases.
    const int slot = std::exchange(m_nPendingItem, NoDeal);
    CStore* store = GetStore();
    int price = 0;
    if (!store || !store->GetBuyCost(slot, &price))
        return;
    CGameObject_Inventory& goods = *store->GetCGameObject_Inventory();
    // Copied before the removal, which may leave nothing in the slot.
    const uint16_t item = goods.GetSlot(slot)->m_nItem;
    goods.RemoveItem(item, 1);
    ChangeMoney(-int64_t{price}, true);
    Player()->AcquireItem(item, 1, true);
    // Has to come before the hero's list is filled, or the new item's row would not blink yet.
    m_aBoughtItems.push_back(item);
    SetPlayerInventoryItems();
    // The store's list comes last, so that the description stays with the goods the hero is buying
    // from. SellItem uses the opposite order.
    SetStoreItems();
    SetGold();
}

void CPanelStore::OnSelectInvButton(CGuiControl*, long value) {
    const CGuiControl* row = m_lbPlayerInventory.GetSelectedControl();
    const CStore* store = GetStore();
    if (!IsPress(value) || !row || !store)
        return;
    m_nPendingItem = ItemOf(*row);
    // The price is settled at the press and kept, so the hero is paid what was worked out before
    // he agreed.
    m_nPendingSellPrice = SellPrice(*store, ItemOf(*row));
    if (NeedsConfirmation(m_nPendingSellPrice))
        Ask(AskToSell, ItemOf(*row), &CPanelStore::OnSellConfirmation);
    else
        SellItem();
}

void CPanelStore::OnSellConfirmation(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    SellItem();
    Gui().DeletePanel(Panel::Confirmation);
}

void CPanelStore::SellItem() {
    CStore* store = GetStore();
    // Tested before the cast below, which would turn -1 into item 65535.
    if (m_nPendingItem == NoDeal || !store)
        return;
    const auto item = static_cast<uint16_t>(std::exchange(m_nPendingItem, NoDeal));
    // The item is taken before the store or the purse changes, so a failure here gives the hero
    // nothing for it.
    if (!TakeFromPlayer(item))
        return CExoDebug::Assert(__LINE__, __FILE__, "CPanelStore::SellItem - the player has no such gem");
    store->GetCGameObject_Inventory()->AddItem(item, 1, false);
    ChangeMoney(std::exchange(m_nPendingSellPrice, 0), false);
    // Removes one entry only: if he bought two and sells one back, the row goes on blinking.
    if (const auto bought = std::ranges::find(m_aBoughtItems, item); bought != m_aBoughtItems.end())
        m_aBoughtItems.erase(bought);
    SetStoreItems();
    SetPlayerInventoryItems();
    SetGold();
}
