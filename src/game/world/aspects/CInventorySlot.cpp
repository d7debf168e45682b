/*
 * Looks up what the table of items says about an item, reading the row afresh on each call, so a
 * slot holds the row number and none of the table's own text or numbers.
 */
#include "game/world/aspects/CInventorySlot.h"

#include "game/world/TableRow.h"

#include <utility>

ItemType GetItemType(int item) {
    static constexpr std::pair<const char*, ItemType> Kinds[] = {
        {"gems", ItemType::Gem},
        {"morvs", ItemType::Morv},
        {"spirits", ItemType::Spirit},
        {"powerups", ItemType::PowerUp},
        {"weapons", ItemType::Weapon},
        {"plot_items", ItemType::Plot},
        {"mgweapons", ItemType::MiniGameWeapon},
        {"improve", ItemType::Improvement},
    };
    const CExoString kind = TableRow(RulesTable::Items, item).Text(ItemColumn::Kind);
    for (const auto& [name, type] : Kinds)
        if (kind.CompareNoCase(name))
            return type;
    return ItemType::None;
}

bool CInventorySlot::GetCost(int* cost) const {
    const TableRow row(RulesTable::Items, m_nItem);
    *cost = row.Int(ItemColumn::Cost);
    // The cost is written before this answer is known, so the caller's variable changes even when
    // the result is false.
    return row.Has(ItemColumn::Cost);
}

uint32_t CInventorySlot::GetNameStrRef() const {
    return TableRow(RulesTable::Items, m_nItem).Int(ItemColumn::Name);
}

uint32_t CInventorySlot::GetDescStrRef() const {
    return TableRow(RulesTable::Items, m_nItem).Int(ItemColumn::Description);
}
