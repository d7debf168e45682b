/*
 * Keeps a merchant's goods and prices and opens and closes the screen on which they are sold.
 * While the screen is open the rest of the HUD is hidden, so each way of closing must go through
 * CloseScreen to bring it back. Opening and closing post events to the store itself, and the
 * scripts run when these arrive in OnScriptEvent.
 */
#include "game/world/things/CStore.h"

#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/commands/CScriptEvent.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/screens/items/CPanelStore.h"
#include "game/world/ObjectTemplate.h"

namespace {

void ShowHud(bool show) {
    Gui().ShowAllInGameGUIs(show, HudHiding::Store);
    CFloatyManager::ShowAllElements(show, FloatyHiding::Store);
}

} // namespace

void CStore::CreateStaticCResObject() {
    m_pTemplate = std::make_unique<ObjectTemplate>(ObjectType::Store, m_cTemplateResRef);
}

int CStore::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    fields.Read("BuyMultiplier", m_fBuyMultiplier, 1);
    fields.Read("SellMultiplier", m_fSellMultiplier, 1);
    // Prices from before must not outlive a load.
    m_prices.clear();
    for (const SavedFields& entry : fields.GetList("Prices"))
        m_prices[entry.Value<uint16_t>("ItemID")] = entry.Value<int>("Price");
    return CGameObject::Load(file, owner);
}

int CStore::Save(CResGFF* file, CResStruct* owner) {
    SavedFields fields(file, owner);
    fields.Write("BuyMultiplier", m_fBuyMultiplier, 1);
    fields.Write("SellMultiplier", m_fSellMultiplier, 1);
    auto price = m_prices.begin();
    // The list is made as long as the map, so the iterator and the entries end together.
    for (SavedFields& entry : fields.AddList("Prices", m_prices.size(), 0)) {
        entry.Write("ItemID", price->first);
        entry.Write("Price", price->second);
        ++price;
    }
    return CGameObject::Save(file, owner);
}

bool CStore::GetPrice(int index, float multiplier, int* price) const {
    *price = 0;
    const CInventorySlot* slot = m_cInventory.GetSlot(index);
    if (!slot)
        return false;
    int cost = 0;
    const bool hasCost = slot->GetCost(&cost);
    // A price of its own beats the multiplier, for buying and selling alike. An item that costs 50
    // at a multiplier of 1.5 comes to 75, but with an own price of 60 it is 60 both ways. The
    // result still tells whether the slot has a cost.
    const auto own = m_prices.find(slot->m_nItem);
    *price = own != m_prices.end() ? own->second : FloatToInt(static_cast<float>(cost) * multiplier);
    return hasCost;
}

void CStore::OpenStore() {
    if (Gui().GetPanel(Panel::Store))
        return;
    auto* screen = Gui().Open<CPanelStore>();
    // If no screen could be opened, the HUD must stay visible, as nothing would bring it back.
    if (!screen)
        return;
    ShowHud(false);
    screen->SetStore(this);
    screen->SetPlayerInventoryItems();
    screen->SetStoreItems();
    PostScriptEvent(ScriptEventType::StoreOpened, GetId());
}

void CStore::CloseStore() {
    if (!Gui().GetPanel(Panel::Store))
        return;
    CloseScreen();
    PostScriptEvent(ScriptEventType::StoreClosed, GetId());
}

// Posts no event, since there may be no store left to receive it.
void CStore::CloseScreen() {
    Gui().DeletePanel(Panel::Store);
    ShowHud(true);
}

void CStore::CopyStore(const CStore* other) {
    m_fBuyMultiplier = other->m_fBuyMultiplier;
    m_fSellMultiplier = other->m_fSellMultiplier;
    m_cPositional = other->m_cPositional;
    m_prices = other->m_prices;
    // The goods are copied and the other store keeps its own, while whatever this one held is
    // replaced.
    m_cInventory.m_slots = other->m_cInventory.m_slots;
}

void CStore::OnScriptEvent(const CScriptEvent& event, CObjectId caller) {
    if (event.m_nType == ScriptEventType::StoreOpened)
        RunScript(ScriptSlot::OnStoreOpen);
    else if (event.m_nType == ScriptEventType::StoreClosed)
        RunScript(ScriptSlot::OnStoreClose);
    else
        CGameObject::OnScriptEvent(event, caller);
}
