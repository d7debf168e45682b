#pragma once

// The player's amulet, which owns the gems set in it. Its state tells how many of the open slots can be used.
// The amulet only holds the gems: the player applies and undoes their effects as he moves them.

#include "game/player/gems/CGem.h"

#include <array>
#include <memory>

class CAmulet {
public:
    static constexpr int PermanentSlots = 5;
    static constexpr int OpenSlots = 7;
    static constexpr int NoAmulet = 0; // as a state; the others are 1 to 5

    void SetOwner(CPlayerCreature* owner) { m_pOwner = owner; }

    void SetState(int state);
    int GetState() const { return m_nState; }
    bool IsActive() const { return m_bActive; }
    int GetMaxNumOpenSlots() const;
    int GetNumEmptySlots() const;

    // A permanent gem goes into the first free permanent slot, whatever `slot` says. The gem that was in an
    // open slot is deleted, and so is one for which there is no slot.
    void SetGem(std::unique_ptr<CGem> gem, int slot);
    // Both give null for an open slot that is empty or isn't there.
    CGem* GetGem(int slot) const;
    std::unique_ptr<CGem> TakeGem(int slot);
    int GetGemCount(int gemIndex) const;

    // Applies or undoes the effects of the gems that work only in a fight.
    void ResolveCombatGems(bool equip);
    // The same for all gems that work at present.
    void ResolveGemsInEffect(bool equip);
    // Whether the gem's effects are on the player while it is set.
    bool IsInEffect(const CGem& gem) const { return m_bCombatGemsEquipped || !gem.IsCombatOnly(); }
    // Gems work through effects, so the amulet itself takes nothing off a blow.
    float AdjustDamage(float damage, unsigned char kind) const { return damage; }

    int Save(CResGFF* file, CResStruct* amulet) const;
    int Load(CResGFF* file, CResStruct* amulet);

private:
    std::vector<const CGem*> GetAllGems() const;

    CPlayerCreature* m_pOwner = nullptr;
    int32_t m_nState = NoAmulet;
    bool m_bActive = false;
    bool m_bCombatGemsEquipped = false;
    std::array<std::unique_ptr<CGem>, PermanentSlots> m_permanentGems;
    std::array<std::unique_ptr<CGem>, OpenSlots> m_openGems;
};
