/*
 * Keeps an object's items in slots, and for a player also reckons with the gems in his repository.
 * AddItem, RemoveItem and MoveItemTo change the stock and tell the player, while Take does the
 * bare removal, first from the slot and then from the gems. Count adds up both places, and
 * MoveItemTo relies on it to limit what it hands over. Save and Load deal with the slots alone.
 */
#include "game/world/aspects/CGameObject_Inventory.h"

#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CRules.h"
#include "game/world/SavedFields.h"

#include <algorithm>

namespace {

// A save holds the variable's index, and a template its name.
int ReadCondition(const SavedFields& fields) {
    // The name goes first. If it matches no global variable, the index is read, and if that is
    // missing too the slot has no condition.
    const auto name = fields.Value<CExoString>("ConditionName");
    if (const auto index = FindGlobalVariable(g_pRules->GetTable(RulesTable::Globals), name))
        return static_cast<int>(*index);
    return fields.Value("Condition", CInventorySlot::NoCondition);
}

// An improvement changes the player for good when he finds it. Given away and back, it would do so again.
bool IsGainedAnew(ItemType type) {
    return type == ItemType::Gem || type == ItemType::PowerUp || type == ItemType::Weapon ||
           type == ItemType::Plot || type == ItemType::MiniGameWeapon;
}

} // namespace

int CGameObject_Inventory::GetItemId(const CExoString& name) {
    // Labels are tried in the order of the rows, and the first match wins. An empty name ends the
    // loop at once, so that it can't match a row with an empty label.
    for (int item = 0; item < RowCount(RulesTable::Items) && !name.IsEmpty(); ++item)
        if (TableRow(RulesTable::Items, item).Text(ItemColumn::Label).CompareNoCase(name))
            return item;
    // No label fits, so the name is tried as that of a row.
    const C2DA* items = g_pRules->GetTable(RulesTable::Items);
    return items ? items->GetRowIndex(name) : NoItem;
}

void CGameObject_Inventory::AddItem(uint16_t item, uint8_t count, int silent) {
    if (count == 0)
        return;
    // The sum is made as an int and capped before it is narrowed: 250 + 10 is stored as 255, where
    // a uint8_t would wrap round to 4. A slot that reaches 255 this way counts as unlimited from
    // then on.
    if (int index = 0; FindItem(item, &index))
        m_slots[index].m_nCount =
            static_cast<uint8_t>(std::min<int>(m_slots[index].m_nCount + count, CInventorySlot::Unlimited));
    else
        m_slots.push_back({item, count});
    // One entry for each call, whatever the count.
    if (CPlayerCreature* player = OwningPlayer(); player && !silent)
        player->m_lstRewardItems.push_back(item);
}

void CGameObject_Inventory::RemoveItem(uint16_t item, uint8_t count) {
    if (Count(item) == 0)
        return;
    if (count != CInventorySlot::Unlimited)
        Take(item, count);
    if (CPlayerCreature* player = OwningPlayer())
        player->FeedbackLostItem(item, count);
}

// With 3 in the slot and a count of 5, the slot gives 3 and is erased, and the remaining 2 are
// sought among the player's gems. An unlimited slot ends the call before any gem is touched.
void CGameObject_Inventory::Take(uint16_t item, int count) {
    if (int index = 0; FindItem(item, &index)) {
        CInventorySlot& slot = m_slots[index];
        if (slot.m_nCount == CInventorySlot::Unlimited)
            return;
        const int taken = std::min<int>(count, slot.m_nCount);
        count -= taken;
        slot.m_nCount -= static_cast<uint8_t>(taken);
        // `slot` refers to the erased element after this, so it must not be used again.
        if (slot.m_nCount == 0)
            m_slots.erase(m_slots.begin() + index);
    }
    // Ends early when a gem can't be removed, so a count larger than the stock does no harm.
    if (CPlayerCreature* player = OwningPlayer())
        while (count-- > 0 && player->RemoveGemFromRepository(player->GetIndexOfFirstGemFromRepository(
                                  player->GetGemIdFromItemId(item))))
            ;
}

void CGameObject_Inventory::MoveItemTo(CGameObject_Inventory* target, uint16_t item, uint8_t count) {
    // Asked for 5 with 3 in stock, it moves 3. The cast loses nothing, as `count` itself is at
    // most 255.
    const auto moved = static_cast<uint8_t>(std::min<int>(count, Count(item)));
    if (!target || target == this || moved == 0)
        return;
    // Only a player receiving one of the listed types goes through AcquireItem; all else is simply
    // added.
    if (CPlayerCreature* receiver = target->OwningPlayer();
        receiver && IsGainedAnew(GetItemType(item)))
        receiver->AcquireItem(item, moved, false);
    else
        target->AddItem(item, moved, 0);
    RemoveItem(item, moved);
}

int CGameObject_Inventory::Count(uint16_t item) const {
    int index = 0;
    const int inSlot = FindItem(item, &index) ? m_slots[index].m_nCount : 0;
    const CPlayerCreature* player = OwningPlayer();
    return inSlot + (player ? player->CountGemsOfType(player->GetGemIdFromItemId(item)) : 0);
}

CPlayerCreature* CGameObject_Inventory::OwningPlayer() const {
    return m_pOwner ? m_pOwner->AsCPlayerCreature() : nullptr;
}

// `index` is written only on success, so a caller's starting value survives a miss.
bool CGameObject_Inventory::FindItem(uint16_t item, int* index) const {
    const auto slot = std::ranges::find(m_slots, item, &CInventorySlot::m_nItem);
    if (slot != m_slots.end() && index)
        *index = static_cast<int>(slot - m_slots.begin());
    return slot != m_slots.end();
}

// A negative condition means none. A slot with a condition is inactive while there is no campaign
// to ask.
bool CGameObject_Inventory::GetItemActive(int index) const {
    const CInventorySlot* slot = GetSlot(index);
    return slot && (slot->m_nCondition < 0 ||
                    (Campaign() && Campaign()->m_varTable.GetGlobalBoolean(slot->m_nCondition)));
}

const CInventorySlot* CGameObject_Inventory::GetSlot(int index) const {
    return index >= 0 && index < GetCount() ? &m_slots[index] : nullptr;
}

// The place in the walk is kept in the inventory itself, so two walks at the same time would
// disturb each other.
const CInventorySlot* CGameObject_Inventory::GetFirst() {
    m_nWalk = 0;
    return GetNext();
}

const CInventorySlot* CGameObject_Inventory::GetNext() {
    return m_nWalk < GetCount() ? &m_slots[m_nWalk++] : nullptr;
}

void CGameObject_Inventory::Save(SavedFields& fields) const {
    auto slot = m_slots.begin();
    for (SavedFields& element : fields.AddList("Items", m_slots.size(), 0)) {
        element.Write("ItemID", slot->m_nItem);
        element.Write("Count", slot->m_nCount);
        // The usual value has to be named here: 0 is the index of a variable, and with the default
        // it would be left out and read back as no condition.
        element.Write("Condition", slot->m_nCondition, CInventorySlot::NoCondition);
        ++slot;
    }
}

void CGameObject_Inventory::Load(const SavedFields& fields) {
    m_slots.clear();
    for (const SavedFields& element : fields.GetList("Items")) {
        const auto item = element.Value<uint16_t>("ItemID");
        // Silent, so that loading doesn't list the items as rewards. Entries for the same item are
        // merged into one slot, and the last one's condition holds.
        AddItem(item, element.Value<uint8_t>("Count"), 1);
        // A count of 0 adds no slot, so there may be nothing to give the condition to.
        if (int index = 0; FindItem(item, &index))
            m_slots[index].m_nCondition = ReadCondition(element);
    }
}
