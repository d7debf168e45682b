#pragma once

// The triggers in which a creature or a placeable stands, in the order in which it entered them.

#include "game/world/CObjectId.h"

#include <vector>

class CGameObject;
class CTrigger;

class CTriggerList {
public:
    int GetCount() const { return static_cast<int>(m_triggers.size()); }
    // No object outside the list.
    CObjectId GetTriggerAtIndex(int index) const;
    bool Contains(CObjectId trigger) const;

    // Brings the list up to date, posts the events of entering and leaving, and joins and leaves combat
    // areas. A trigger in both lists was passed right through. True when anything changed.
    bool HandleSubAreaStateChanges(const std::vector<CObjectId>& entered, const std::vector<CObjectId>& left);
    // The same, from all the triggers in which the owner stands now.
    bool HandleSubAreaStateChanges(const std::vector<CObjectId>& now);

    // --- Combat areas. With `activeOnly`, those in which no fight is switched on don't count.

    // The entry at the index, when that is a combat area. Otherwise null.
    CTrigger* GetCombatArea(int index, int activeOnly) const;
    std::vector<CTrigger*> GetCombatAreas(int activeOnly) const;
    int GetCombatAreaCount(int activeOnly) const {
        return static_cast<int>(GetCombatAreas(activeOnly).size());
    }
    CTrigger* GetFirstCombatArea(int activeOnly) const;
    bool IsInCombatArea(int activeOnly) const { return GetFirstCombatArea(activeOnly); }
    bool IsInCombatAreaCutsceneMode(int activeOnly) const;
    // The active areas that still hold a hostile pair or have their override set.
    unsigned GetCombatActiveAreaCount(CObjectId except = {}) const;

    // The owner joins by an event, so it is a participant from the next frame on. It leaves at once.
    void AddToCombatAreas(int activeOnly) const;
    void RemoveFromCombatAreas(int activeOnly) const;
    // Gives a pass of each area's rewards for a defeated foe.
    void DoCombatAreaRewards(CGameObject* victim, int activeOnly) const;
    // All but stops the time of every creature and of the scene, or lets it run again.
    static void TimeStopAllCombatAreas(int stop);

    CObjectId m_oidOwner;
    std::vector<CObjectId> m_triggers;

private:
    void Enter(CObjectId trigger);
    void Leave(CObjectId trigger);
};
