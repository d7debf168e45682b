#pragma once

// Some items of one kind. An item is a row of the table of items.

#include <cstdint>

enum class ItemColumn {
    Label = 0,
    Kind = 1,
    Row = 2,
    Cost = 3,
    Model = 4,
    Icon = 5,
    Name = 6,
    Description = 7,
    Script = 8, // runs on whoever gets the item
    Sound = 9,  // a row of the table of the sounds of gains
};

enum class ItemType : uint8_t {
    None = 0,
    Gem = 1,
    Morv = 2,
    Spirit = 3,
    PowerUp = 4,
    Weapon = 5,
    Plot = 6,
    MiniGameWeapon = 7,
    Improvement = 8,
};

// By the table's column Kind. None for an item that isn't there.
ItemType GetItemType(int item);

struct CInventorySlot {
    // A slot with this count never runs out.
    static constexpr uint8_t Unlimited = 255;
    static constexpr int NoCondition = -1;

    // False, and a cost of 0, where the table has none.
    bool GetCost(int* cost) const;
    // Both give 0 where the table has none.
    uint32_t GetNameStrRef() const;
    uint32_t GetDescStrRef() const;
    ItemType GetType() const { return GetItemType(m_nItem); }

    uint16_t m_nItem = 0;
    uint8_t m_nCount = 0;
    int m_nCondition = NoCondition; // the global boolean that must be set for the item to be offered
};
