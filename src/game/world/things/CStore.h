#pragma once

// A merchant's goods and prices. The store screen does the trading.

#include "game/world/CGameObject.h"
#include "game/world/aspects/CGameObject_Inventory.h"
#include "game/world/aspects/CGameObject_Positional.h"

#include <map>

class CStore final : public CGameObject {
public:
    CStore() { SetParents(); }

    void CreateStaticCResObject() override;
    int Load(CResGFF* file, CResStruct* fields) override;
    int Save(CResGFF* file, CResStruct* fields) override;

    CStore* AsCStore() override { return this; }
    CGameObject_Positional* GetCGameObject_Positional() override { return &m_cPositional; }
    CGameObject_Inventory* GetCGameObject_Inventory() override { return &m_cInventory; }

    // The price of the item in a slot. False where the item has no cost; without such a slot the price is 0.
    bool GetBuyCost(int slot, int* price) const { return GetPrice(slot, m_fBuyMultiplier, price); }
    bool GetSellCost(int slot, int* price) const { return GetPrice(slot, m_fSellMultiplier, price); }

    // The first does nothing while a store screen is open, and the second while none is.
    void OpenStore();
    void CloseStore();
    // For a screen whose store is gone.
    static void CloseScreen();
    // Takes the other's place, prices and goods.
    void CopyStore(const CStore* other);

    float m_fBuyMultiplier = 1;
    float m_fSellMultiplier = 1;

private:
    void OnScriptEvent(const CScriptEvent& event, CObjectId caller) override;
    bool GetPrice(int slot, float multiplier, int* price) const;

    CGameObject_Positional m_cPositional;
    CGameObject_Inventory m_cInventory;
    std::map<uint16_t, int> m_prices; // by item; they take the place of cost and multiplier
};
