/*
 * Keeps the gems in two fixed arrays of owning pointers, where null is an empty slot, and passes
 * equip and unequip calls on to them for the owner. The flag m_bCombatGemsEquipped decides whether
 * gems that work only in a fight count as in effect. Saving and loading go slot by slot, so that
 * each gem comes back to its place.
 */
#include "game/player/gems/CAmulet.h"

#include "game/world/SavedFields.h"

#include <algorithm>
#include <span>

namespace {

constexpr uint32_t SlotStructId = 0;
// Indexed by the state: 1 opens 3 slots, 2 opens 5, and 3 to 5 open all 7.
constexpr int OpenSlotsByState[] = {0, 3, 5, 7, 7, 7};

// The limit is the size of the array, not what the state opens: slot 6 passes even in state 1.
bool IsOpenSlot(int slot) {
    return slot >= 0 && slot < CAmulet::OpenSlots;
}

// An empty slot is an element without fields.
void SaveSlots(SavedFields& amulet, GffLabel list, std::span<const std::unique_ptr<CGem>> slots) {
    // The iterator moves on for empty slots too, which keeps the positions: a lone gem in slot 2
    // is saved in the third element.
    auto slot = slots.begin();
    for (SavedFields& element : amulet.AddList(list, slots.size(), SlotStructId))
        if (const auto& gem = *slot++)
            gem->Save(element.File(), element.Struct());
}

void LoadSlots(const SavedFields& amulet, GffLabel list, std::span<std::unique_ptr<CGem>> slots) {
    std::vector<SavedFields> elements = amulet.GetList(list);
    for (size_t i = 0; i < slots.size(); ++i) {
        // A new gem is made to load into and dropped again if its element holds none or the list
        // is too short. Whatever was in the slot before is deleted.
        slots[i] = std::make_unique<CGem>();
        if (i >= elements.size() || !slots[i]->Load(elements[i].File(), elements[i].Struct()))
            slots[i] = nullptr;
    }
}

} // namespace

void CAmulet::SetState(int state) {
    m_nState = state;
    m_bActive = state != NoAmulet;
}

int CAmulet::GetMaxNumOpenSlots() const {
    return m_nState >= 0 && m_nState < std::ssize(OpenSlotsByState) ? OpenSlotsByState[m_nState] : 0;
}

int CAmulet::GetNumEmptySlots() const {
    // Only the slots that the state opens are counted: in state 1 with one gem in slot 0 the
    // result is 2.
    return static_cast<int>(std::count(m_openGems.begin(), m_openGems.begin() + GetMaxNumOpenSlots(), nullptr));
}

void CAmulet::SetGem(std::unique_ptr<CGem> gem, int slot) {
    if (gem && gem->GetIsPermanent()) {
        if (const auto free = std::find(m_permanentGems.begin(), m_permanentGems.end(), nullptr);
            free != m_permanentGems.end())
            *free = std::move(gem);
    } else if (IsOpenSlot(slot)) {
        m_openGems[slot] = std::move(gem);
    }
}

CGem* CAmulet::GetGem(int slot) const {
    return IsOpenSlot(slot) ? m_openGems[slot].get() : nullptr;
}

std::unique_ptr<CGem> CAmulet::TakeGem(int slot) {
    return IsOpenSlot(slot) ? std::move(m_openGems[slot]) : nullptr;
}

std::vector<const CGem*> CAmulet::GetAllGems() const {
    std::vector<const CGem*> gems;
    using Slots = std::span<const std::unique_ptr<CGem>>;
    // The pointers are borrowed, so they hold only until a gem is replaced or taken out.
    for (const Slots slots : {Slots(m_permanentGems), Slots(m_openGems)})
        for (const auto& gem : slots)
            if (gem)
                gems.push_back(gem.get());
    return gems;
}

int CAmulet::GetGemCount(int gemIndex) const {
    return static_cast<int>(std::ranges::count(GetAllGems(), gemIndex, &CGem::m_nGemIndex));
}

void CAmulet::ResolveCombatGems(bool equip) {
    // The new flag is stored and the old one compared in one step, so a repeated call can't apply
    // or undo the effects twice.
    if (std::exchange(m_bCombatGemsEquipped, equip) == equip)
        return;
    for (const CGem* gem : GetAllGems())
        if (gem->IsCombatOnly())
            equip ? gem->OnEquip(m_pOwner) : gem->OnUnequip(m_pOwner);
}

void CAmulet::ResolveGemsInEffect(bool equip) {
    // There is no such guard here: each call applies or undoes again, so the caller has to pair
    // them. Which gems take part depends on the combat flag at the time of the call.
    for (const CGem* gem : GetAllGems())
        if (IsInEffect(*gem))
            equip ? gem->OnEquip(m_pOwner) : gem->OnUnequip(m_pOwner);
}

int CAmulet::Save(CResGFF* file, CResStruct* amulet) const {
    SavedFields fields(file, amulet);
    fields.Write("State", m_nState);
    fields.Write("Active", m_bActive);
    fields.Write("InCombat", m_bCombatGemsEquipped);
    SaveSlots(fields, "Fixed", m_permanentGems);
    SaveSlots(fields, "Open", m_openGems);
    return 1;
}

int CAmulet::Load(CResGFF* file, CResStruct* amulet) {
    const SavedFields fields(file, amulet);
    // Loading restores the state, the flags and the gems, but calls no OnEquip.
    fields.Read("State", m_nState);
    fields.Read("Active", m_bActive);
    fields.Read("InCombat", m_bCombatGemsEquipped);
    LoadSlots(fields, "Fixed", m_permanentGems);
    LoadSlots(fields, "Open", m_openGems);
    return 1;
}
