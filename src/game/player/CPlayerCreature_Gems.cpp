/*
 * Keeps the player's loose gems and moves them into and out of the amulet. A gem belongs either to
 * the list or to a slot, and each move hands over its unique_ptr and switches its effect on or
 * off. Lookups take the first match, as the list may hold several gems of one id.
 */
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

CExoString NameOf(const CGem& gem) {
    return CExoLocString(static_cast<uint32_t>(gem.m_nNameStrRef)).GetString(Gender::Male);
}

// Within one price the names run backwards.
bool ComesBefore(const std::unique_ptr<CGem>& a, const std::unique_ptr<CGem>& b) {
    // Read from the back, the list gives the dearest gem first and the names forwards.
    return a->m_nCost != b->m_nCost ? a->m_nCost < b->m_nCost : NameOf(*a) > NameOf(*b);
}

} // namespace

int CPlayerCreature::CountGemsOfType(int gemId) const {
    return static_cast<int>(std::ranges::count(m_lstGems, gemId, &CGem::m_nGemIndex));
}

int CPlayerCreature::GetGemIdFromItemId(int itemId) const {
    const auto gem = std::ranges::find(m_lstGems, itemId, &CGem::m_nItemId);
    return gem != m_lstGems.end() ? (*gem)->m_nGemIndex : CGem::NoGem;
}

int CPlayerCreature::GetIndexOfFirstGemFromRepository(int gemId) const {
    const auto gem = std::ranges::find(m_lstGems, gemId, &CGem::m_nGemIndex);
    return gem != m_lstGems.end() ? static_cast<int>(gem - m_lstGems.begin()) : -1;
}

CGem* CPlayerCreature::GetGemFromRepository(int gemId) const {
    const int index = GetIndexOfFirstGemFromRepository(gemId);
    // The list still owns the gem, so the pointer is good only until the gem is removed.
    return index >= 0 ? m_lstGems[index].get() : nullptr;
}

int CPlayerCreature::GetGemAlignmentStrRef(int gemId) const {
    const CGem* gem = GetGemFromRepository(gemId);
    return gem ? gem->m_nAlignmentStrRef : 0;
}

bool CPlayerCreature::CanEquipGem(int gemId) const {
    const CGem* gem = GetGemFromRepository(gemId);
    // Both limits belong to the allowed range.
    return gem && gem->m_nMinAlignment <= m_nAlignment && m_nAlignment <= gem->m_nMaxAlignment;
}

std::unique_ptr<CGem> CPlayerCreature::RemoveGemFromRepository(int index) {
    if (index < 0 || index >= std::ssize(m_lstGems))
        return nullptr;
    // The gem is moved out first, because erase would destroy it. Gems behind it move up by one
    // index.
    std::unique_ptr<CGem> gem = std::move(m_lstGems[index]);
    m_lstGems.erase(m_lstGems.begin() + index);
    return gem;
}

void CPlayerCreature::SortGemRepositoryByPrice() {
    std::ranges::stable_sort(m_lstGems, ComesBefore);
}

bool CPlayerCreature::IsGemRepositorySortedByPrice() const {
    return std::ranges::is_sorted(m_lstGems, ComesBefore);
}

bool CPlayerCreature::MoveGemFromInventoryToAmulet(int index, int slot) {
    // The slot is checked first, or a bad one would cost the player the gem.
    std::unique_ptr<CGem> gem =
        slot >= 0 && slot < CAmulet::OpenSlots ? RemoveGemFromRepository(index) : nullptr;
    if (!gem)
        return false;
    // The slot's old gem goes back first, so that its effect ends before the new one begins.
    MoveGemFromAmuletToInventory(slot);
    if (m_cAmulet.IsInEffect(*gem))
        gem->OnEquip(this);
    m_cAmulet.SetGem(std::move(gem), slot);
    return true;
}

bool CPlayerCreature::MoveGemFromAmuletToInventory(int slot) {
    std::unique_ptr<CGem> gem = m_cAmulet.TakeGem(slot);
    if (!gem)
        return true;
    if (m_cAmulet.IsInEffect(*gem))
        gem->OnUnequip(this);
    // A used gem isn't put back and is destroyed on return. An empty slot counts as success.
    if (!gem->CheckIsUsed())
        m_lstGems.push_back(std::move(gem));
    return true;
}
