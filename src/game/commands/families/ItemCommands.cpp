// Items, stores, doors and other placeables.

#include "game/Game.h"
#include "game/commands/families/Families.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/items/CPanelStore.h"
#include "game/world/CFSM.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/things/CStore.h"
#include "game/world/triggers/CTrigger.h"

namespace {

// --- Items. An inventory keeps an item in 16 bits and its count in 8, and scripts' numbers are cut to those.

CGameObject_Inventory* InventoryOf(CGameObject* object) {
    return object ? object->GetCGameObject_Inventory() : nullptr;
}

// Nothing when the object doesn't hold the item.
std::optional<int> FindSlot(CGameObject* object, int32_t item) {
    int index = 0;
    if (InventoryOf(object) && InventoryOf(object)->FindItem(static_cast<uint16_t>(item), &index))
        return index;
    return std::nullopt;
}

void ExecuteCommandCreateItem(CGameObject* owner, int32_t item, int32_t count) {
    if (CCreature* creature = owner ? owner->AsCCreature() : nullptr)
        creature->AcquireItem(static_cast<uint16_t>(item), static_cast<uint8_t>(count), false);
    else if (CGameObject_Inventory* items = InventoryOf(owner))
        items->AddItem(static_cast<uint16_t>(item), static_cast<uint8_t>(count), false);
}

void ExecuteCommandDestroyItem(CGameObject* owner, int32_t item, int32_t count) {
    if (CGameObject_Inventory* items = InventoryOf(owner))
        items->RemoveItem(static_cast<uint16_t>(item), static_cast<uint8_t>(count));
}

void ExecuteCommandTransferItem(CGameObject* source, CGameObject* target, int32_t item, int32_t count) {
    if (CGameObject_Inventory* items = InventoryOf(source))
        items->MoveItemTo(InventoryOf(target), static_cast<uint16_t>(item), static_cast<uint8_t>(count));
}

// Where the walk over an inventory stands. All scripts share it.
CObjectId oidGameObject = 0;
int nItemIndex = 0;

int32_t ItemOfWalk() {
    CGameObject* owner = FindObject(oidGameObject);
    if (!owner)
        return 0;
    const CInventorySlot* slot = InventoryOf(owner) ? InventoryOf(owner)->GetSlot(nItemIndex) : nullptr;
    return slot && slot->m_nCount != 0 ? slot->m_nItem : CGameObject_Inventory::NoItem;
}

int32_t ExecuteCommandGetFirstItem(CommandCall& call) {
    // A call that fails ends the old walk too.
    call.Take(oidGameObject);
    nItemIndex = 0;
    return ItemOfWalk();
}

int32_t ExecuteCommandGetNextItem() {
    ++nItemIndex;
    return ItemOfWalk();
}

int32_t ExecuteCommandGetItemCount(CGameObject* owner, int32_t item) {
    if (!owner)
        return 0;
    if (!owner->AsCPlayerCreature() && !FindSlot(owner, item))
        return -1;
    return InventoryOf(owner)->Count(static_cast<uint16_t>(item));
}

bool ExecuteCommandIsItemPossessedBy(CGameObject* owner, int32_t item) {
    return InventoryOf(owner) && InventoryOf(owner)->Count(static_cast<uint16_t>(item)) > 0;
}

int32_t ExecuteCommandGetItemAquired(CommandCall& call) {
    return call.SelfCreature() ? call.SelfCreature()->m_nAcquiredItem : 0;
}

// --- Stores

CStore* AsStore(CGameObject* object) {
    return object ? object->AsCStore() : nullptr;
}

template <bool (CStore::*GetCost)(int, int*) const>
int32_t ExecuteCommandGetItemPrice(CGameObject* object, int32_t item) {
    CStore* store = AsStore(object);
    if (!store)
        return 0;
    int price = -1;
    if (const std::optional<int> slot = FindSlot(store, item))
        (store->*GetCost)(*slot, &price);
    return price;
}

// A store's prices are those of its template. Neither of these two changes them.
void ExecuteCommandSetItemBuyPrice(CGameObject* object, int32_t item, int32_t) {
    if (auto* screen = Gui().Find<CPanelStore>(); screen && FindSlot(AsStore(object), item))
        screen->SetStoreItems();
}

void ExecuteCommandSetItemSellPrice(CObjectId, int32_t, int32_t) {}

// A percentage of 0 or less leaves the multiplier as it is.
void TakePercentage(float& multiplier, std::optional<int32_t> percentage) {
    constexpr int32_t Whole = 100;
    if (percentage.value_or(Whole) > 0)
        multiplier = static_cast<float>(percentage.value_or(Whole)) / Whole;
}

void ExecuteCommandOpenStore(CGameObject* object, std::optional<int32_t> buy, std::optional<int32_t> sell) {
    CStore* store = AsStore(object);
    if (!store)
        return;
    TakePercentage(store->m_fBuyMultiplier, buy);
    TakePercentage(store->m_fSellMultiplier, sell);
    store->OpenStore();
}

void ExecuteCommandAcquireHenchmanStore() {
    if (Player())
        CPlayerCreature::AcquireHenchmanStore();
}

// --- Doors and locks

bool ExecuteCommandGetIsDoorActionPossible(CommandCall& call, CArtPlaceable* door, int32_t action) {
    if (!call.Self() || !door)
        return false;
    if (action == DoorAction::Bash && door->HasFlag(GameObjectFlag::Plot))
        return false;
    if (action == DoorAction::Open && door->m_nLocked && !door->HasKey(call.Self()))
        return false;
    return door->CanUse(action);
}

bool ExecuteCommandGetIsOpen(CArtPlaceable* placeable) {
    return placeable && placeable->IsOpen();
}

int32_t ExecuteCommandGetLocked(CArtPlaceable* placeable) {
    return placeable ? placeable->m_nLocked : 0;
}

void ExecuteCommandSetLocked(CommandCall& call, CGameObject* object, int32_t locked) {
    if (!object)
        return;
    if (CArtPlaceable* placeable = object->AsCArtPlaceable())
        placeable->m_nLocked = locked;
    object->PostScriptEvent(locked ? ScriptEventType::Locked : ScriptEventType::Unlocked, call.SelfId());
}

int32_t ExecuteCommandGetLockInfo(CArtPlaceable* placeable) {
    return placeable ? placeable->m_nKeyName : 0;
}

CObjectId ExecuteCommandGetBlockingDoor(CommandCall& call) {
    return call.SelfCreature() ? call.SelfCreature()->m_oidBlockingObject : CObjectId();
}

// --- Who last did something to the running object

template <CObjectId CArtPlaceable::*Actor>
CObjectId ExecuteCommandGetLastActor(CommandCall& call) {
    CGameObject* self = call.Self();
    return self && self->AsCArtPlaceable() ? self->AsCArtPlaceable()->*Actor : CObjectId();
}

CObjectId ExecuteCommandGetLastDisarmed(CommandCall& call) {
    const CTrigger* trigger = FindTrigger(call.SelfId());
    return trigger ? trigger->m_oidLastDisarmer
                   : ExecuteCommandGetLastActor<&CArtPlaceable::m_oidLastDisarmer>(call);
}

// --- A placeable's state machine

bool ExecuteCommandArtPlaceableCanUse(CArtPlaceable* placeable, const CExoString& input) {
    return placeable && placeable->CanUse(input.CStr());
}

bool ExecuteCommandArtPlaceableUse(CArtPlaceable* placeable, const CExoString& input,
                                   std::optional<CObjectId> user) {
    return placeable && placeable->Use(input.CStr(), user.value_or(CObjectId()));
}

template <Walk Step>
CExoString ExecuteCommandArtPlaceableGetUse(CArtPlaceable* placeable) {
    return placeable ? placeable->GetUse(Step == Walk::First) : "";
}

CExoString ExecuteCommandArtPlaceableGetState(CArtPlaceable* placeable) {
    return placeable ? placeable->GetState() : "";
}

CExoString ExecuteCommandArtPlaceableGetPreviousState(CArtPlaceable* placeable) {
    return placeable ? placeable->GetPreviousState() : "";
}

int32_t ExecuteCommandGetArtPlaceableTransparent(CArtPlaceable* placeable) {
    return placeable ? placeable->m_nTransparent : 0;
}

bool ExecuteCommandSetArtPlaceableTransparent(CArtPlaceable* placeable, int32_t value) {
    if (placeable)
        placeable->m_nTransparent = value;
    return placeable != nullptr;
}

CObjectId ExecuteCommandGetOwner(CArtPlaceable* placeable) {
    return placeable ? placeable->m_oidOwner : CObjectId();
}

} // namespace

void AddItemCommands(CommandTable& table) {
    table.Add(174, ExecuteCommandCreateItem);
    table.Add(175, ExecuteCommandDestroyItem);
    table.Add(176, ExecuteCommandTransferItem);
    table.Add(339, ExecuteCommandGetFirstItem);
    table.Add(340, ExecuteCommandGetNextItem);
    table.Add(475, ExecuteCommandGetItemCount);
    table.Add(30, ExecuteCommandIsItemPossessedBy);
    table.Add(419, ExecuteCommandGetItemAquired);

    table.Add(381, ExecuteCommandGetItemPrice<&CStore::GetBuyCost>);
    table.Add(387, ExecuteCommandGetItemPrice<&CStore::GetSellCost>);
    table.Add(379, ExecuteCommandSetItemBuyPrice);
    table.Add(380, ExecuteCommandSetItemSellPrice);
    table.Add(378, ExecuteCommandOpenStore);
    table.Add(261, ExecuteCommandAcquireHenchmanStore);

    table.Add({337, 546}, ExecuteCommandGetIsDoorActionPossible);
    table.Add(443, ExecuteCommandGetIsOpen);
    table.Add(325, ExecuteCommandGetLocked);
    table.Add(324, ExecuteCommandSetLocked);
    table.Add({537, 538}, ExecuteCommandGetLockInfo);
    table.Add(336, ExecuteCommandGetBlockingDoor);

    table.Add(330, ExecuteCommandGetLastActor<&CArtPlaceable::m_oidLastUser>);
    table.Add(376, ExecuteCommandGetLastActor<&CArtPlaceable::m_oidLastUser>);
    table.Add(349, ExecuteCommandGetLastActor<&CArtPlaceable::m_oidLastLocker>);
    table.Add(350, ExecuteCommandGetLastActor<&CArtPlaceable::m_oidLastUnlocker>);
    table.Add(347, ExecuteCommandGetLastDisarmed);

    table.Add(15, ExecuteCommandArtPlaceableCanUse);
    table.Add(29, ExecuteCommandArtPlaceableUse);
    table.Add(31, ExecuteCommandArtPlaceableGetUse<Walk::First>);
    table.Add(32, ExecuteCommandArtPlaceableGetUse<Walk::Next>);
    table.Add(33, ExecuteCommandArtPlaceableGetState);
    table.Add(126, ExecuteCommandArtPlaceableGetPreviousState);
    table.Add(928, ExecuteCommandGetArtPlaceableTransparent);
    table.Add(929, ExecuteCommandSetArtPlaceableTransparent);
    table.Add(260, ExecuteCommandGetOwner);
}
