#pragma once

// The items that a creature, a placeable or a store holds: one slot for each kind, in the order of their
// arrival. Pointers to slots and their indices last until the next change.

#include "game/world/aspects/CInventorySlot.h"

#include <vector>

class CExoString;
class CGameObject;
class CPlayerCreature;
class SavedFields;

class CGameObject_Inventory {
public:
    static constexpr int NoItem = -1;

    // The item whose label that is, in any case, or NoItem.
    static int GetItemId(const CExoString& name);

    // A slot's count stops at 255. The player is told of the new item, unless `silent` is set.
    void AddItem(uint16_t item, uint8_t count, int silent);
    // A count of 255 takes nothing, and a slot of 255 loses nothing. The player is told of the loss.
    void RemoveItem(uint16_t item, uint8_t count);
    // Hands over that many, or as many as there are. The player gets them as if he had found them, but an
    // improvement has no effect.
    void MoveItemTo(CGameObject_Inventory* target, uint16_t item, uint8_t count);

    // With the player's gems, which have no slots.
    int Count(uint16_t item) const;
    // `index` may be null.
    bool FindItem(uint16_t item, int* index = nullptr) const;
    // Whether the slot's condition holds, or it has none.
    bool GetItemActive(int index) const;
    int GetCount() const { return static_cast<int>(m_slots.size()); }
    // Null outside the list.
    const CInventorySlot* GetSlot(int index) const;
    // A walk over the slots, which ends with null.
    const CInventorySlot* GetFirst();
    const CInventorySlot* GetNext();

    void Save(SavedFields& fields) const;
    void Load(const SavedFields& fields);

    CGameObject* m_pOwner = nullptr;
    std::vector<CInventorySlot> m_slots;

private:
    void Take(uint16_t item, int count);
    CPlayerCreature* OwningPlayer() const; // or null

    int m_nWalk = 0;
};
