/*
 * Keeps track of the triggers in which an object stands, and tells them when that changes. Both
 * forms of HandleSubAreaStateChanges end in Enter and Leave, which change the list and post the
 * events; Leave also gives up the owner's place in a fight. The queries about combat areas build
 * on GetCombatArea, which looks the id up anew each time, so a trigger that has gone drops out of
 * the results.
 */
#include "game/world/triggers/CTriggerList.h"

#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/commands/CScriptEvent.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"

#include <algorithm>

namespace {

void Tell(const CTrigger& trigger, ScriptEventType type, CObjectId object) {
    CScriptEvent event(type);
    event.SetObjectID(0, object);
    AIMaster().SignalEvent(object, trigger.GetId(), std::move(event));
}

} // namespace

CObjectId CTriggerList::GetTriggerAtIndex(int index) const {
    return index >= 0 && index < GetCount() ? m_triggers[index] : CObjectId();
}

bool CTriggerList::Contains(CObjectId trigger) const {
    return std::ranges::count(m_triggers, trigger) > 0;
}

bool CTriggerList::HandleSubAreaStateChanges(const std::vector<CObjectId>& entered,
                                             const std::vector<CObjectId>& left) {
    // Entering comes first, so a trigger that was passed right through is added, removed again and
    // sent both events. The other way round, it would stay in the list.
    for (const CObjectId trigger : entered)
        Enter(trigger);
    for (const CObjectId trigger : left)
        Leave(trigger);
    return !entered.empty() || !left.empty();
}

bool CTriggerList::HandleSubAreaStateChanges(const std::vector<CObjectId>& now) {
    // Both are copies, since Enter and Leave change m_triggers. With {A, B} in the list and {B, C}
    // now, C is entered and A is left.
    std::vector<CObjectId> entered = now, left = m_triggers;
    std::erase_if(entered, [&](CObjectId trigger) { return Contains(trigger); });
    // Whether the owner is still in a trigger that is switched off shows with its next step.
    std::erase_if(left, [&](CObjectId id) {
        const CTrigger* trigger = FindTrigger(id);
        return std::ranges::count(now, id) || (trigger && !trigger->IsActive());
    });
    return HandleSubAreaStateChanges(entered, left);
}

void CTriggerList::Enter(CObjectId id) {
    const CTrigger* trigger = FindTrigger(id);
    if (!trigger || Contains(id))
        return;
    // The list has to change before the join event is handled, because OnJoin turns away a
    // creature whose list lacks the trigger.
    m_triggers.push_back(id);
    Tell(*trigger, ScriptEventType::TriggerEntered, m_oidOwner);
    if (trigger->GetCombatAreaInfo())
        Tell(*trigger, ScriptEventType::JoinCombatArea, m_oidOwner);
}

void CTriggerList::Leave(CObjectId id) {
    CTrigger* trigger = FindTrigger(id);
    // The erasing comes first in the test, so the id of a trigger that has gone is dropped too,
    // though nobody is left to tell.
    if (!std::erase(m_triggers, id) || !trigger)
        return;
    if (trigger->IsActive())
        Tell(*trigger, ScriptEventType::TriggerExited, m_oidOwner);
    else if (m_oidOwner.GetType() == ObjectType::PlayerCreature)
        trigger->m_bArrivedIn = false; // One that a scene has switched off hears of nobody who leaves it.
    // Unlike the exit event, this is done at once, and also for a trigger that is switched off.
    if (CCombatAreaInfo* area = trigger->GetCombatAreaInfo())
        area->RemoveParticipant(m_oidOwner);
}

CTrigger* CTriggerList::GetCombatArea(int index, int activeOnly) const {
    // The index counts all triggers in the list, not just combat areas: with a plain trigger at 0
    // and a combat area at 1, index 0 gives null.
    CTrigger* trigger = FindTrigger(GetTriggerAtIndex(index));
    const CCombatAreaInfo* area = trigger ? trigger->GetCombatAreaInfo() : nullptr;
    return area && (!activeOnly || area->IsActive()) ? trigger : nullptr;
}

std::vector<CTrigger*> CTriggerList::GetCombatAreas(int activeOnly) const {
    std::vector<CTrigger*> areas;
    for (int index = 0; index < GetCount(); ++index)
        if (CTrigger* trigger = GetCombatArea(index, activeOnly))
            areas.push_back(trigger);
    return areas;
}

CTrigger* CTriggerList::GetFirstCombatArea(int activeOnly) const {
    const std::vector<CTrigger*> areas = GetCombatAreas(activeOnly);
    return areas.empty() ? nullptr : areas.front();
}

bool CTriggerList::IsInCombatAreaCutsceneMode(int activeOnly) const {
    return std::ranges::any_of(GetCombatAreas(activeOnly), [](const CTrigger* trigger) {
        return trigger->GetCombatAreaInfo()->m_bCutsceneMode;
    });
}

unsigned CTriggerList::GetCombatActiveAreaCount(CObjectId except) const {
    return static_cast<unsigned>(std::ranges::count_if(GetCombatAreas(1), [&](const CTrigger* trigger) {
        return trigger->GetId() != except && trigger->GetCombatAreaInfo()->ShouldFight();
    }));
}

void CTriggerList::AddToCombatAreas(int activeOnly) const {
    for (const CTrigger* trigger : GetCombatAreas(activeOnly))
        Tell(*trigger, ScriptEventType::JoinCombatArea, m_oidOwner);
}

// A script may have added the owner to the fight of an area in which it doesn't stand.
void CTriggerList::RemoveFromCombatAreas(int activeOnly) const {
    for (CCombatAreaInfo* area : AllCombatAreas())
        if (!activeOnly || area->IsActive())
            area->RemoveParticipant(m_oidOwner);
}

void CTriggerList::DoCombatAreaRewards(CGameObject* victim, int activeOnly) const {
    // GetRandomRewards can't give null here, since GetCombatAreas returns only triggers that have
    // a combat area.
    for (const CTrigger* trigger : GetCombatAreas(activeOnly))
        trigger->GetRandomRewards()->DoRewardPass(victim, 1);
}

void CTriggerList::TimeStopAllCombatAreas(int stop) {
    // Either the area or the player may be missing, and the other still gets the change.
    if (CArea* area = ActiveArea())
        area->StopTime(stop);
    if (CPlayerCreature* player = Player())
        player->SetStatus(Status::TimeStop, stop);
}
