/*
 * Keeps the AI state of a game object: resets it, saves and loads it, and tells a creature when
 * the player comes into its view or is lost from it. Save and Load must use the same field names,
 * and each queued action writes and reads its own part. AIUpdate compares what holds now with the
 * m_bPlayerSeen of the last call, so its events mark changes. The look-at target is what gets
 * saved, and Load sets the orientation lock from it.
 */
#include "game/ai/CGameObject_AI.h"

#include "game/Game.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CFactions.h"
#include "game/world/SavedFields.h"

CGameObject_AI* FindAI(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object ? object->GetCGameObject_AI() : nullptr;
}

CGameObject_AI::CGameObject_AI() = default;
CGameObject_AI::~CGameObject_AI() = default;

void CGameObject_AI::Clean() {
    // Starting values come from the members' initializers, so a new field is reset without a line
    // here; one that must survive has to be copied over.
    CGameObject_AI fresh;
    fresh.m_pObject = m_pObject;
    fresh.m_nAILevel = m_nAILevel;
    // The object may be cleaned by a script that its own action runs.
    fresh.m_pRunningAction = m_pRunningAction;
    // RunActions holds the running node outside the queue and reads this flag afterwards. Without
    // it, an unfinished action would be put back into the emptied queue.
    fresh.m_bRunningActionCancelled = true;
    *this = std::move(fresh);
}

// The first three fields are written even with the usual value, because the template may have another.
int CGameObject_AI::Save(CResGFF* file, CResStruct* owner) const {
    SavedFields fields(file, owner);
    SavedFields state = fields.AddStruct("AI", 0);
    // The complement differs from the number itself in every bit, so the two can't match: level 3
    // is compared with -4 and gets written.
    state.Write("AILevel", m_nAILevel, ~m_nAILevel);
    state.Write("Faction", m_nFaction, ~m_nFaction);
    state.Write("PriorActivation", m_nPriorActivation, ~m_nPriorActivation);
    state.Write("DelayedConver", m_bDelayedConversation);
    state.Write("Commandable", m_bCommandable, true);
    state.Write("PlayerSeen", m_bPlayerSeen);
    state.Write("WaitSignals", m_nWaitSignalCount);
    state.Write("NextGroup", m_nNextGroup);
    state.Write("LastGroup", m_nLastGroup);
    // Those who talk to each other look at each other only until the talk ends.
    if (!IsInConversation())
        state.Write("LookAt", m_oidLookAtTarget, CObjectId());
    if (!m_lstActions.empty()) {
        auto action = m_lstActions.begin();
        for (const SavedFields& saved : fields.AddList("Actions", m_lstActions.size(), 0))
            action++->Save(saved, Scripts());
    }
    return 1;
}

int CGameObject_AI::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    const SavedFields state = fields.GetStruct("AI");
    state.Read("AILevel", m_nAILevel, m_nAILevel);
    state.Read("Faction", m_nFaction, m_nFaction);
    state.Read("PriorActivation", m_nPriorActivation, m_nPriorActivation);
    state.Read("DelayedConver", m_bDelayedConversation);
    state.Read("Commandable", m_bCommandable, m_bCommandable);
    state.Read("PlayerSeen", m_bPlayerSeen);
    state.Read("WaitSignals", m_nWaitSignalCount);
    state.Read("NextGroup", m_nNextGroup);
    state.Read("LastGroup", m_nLastGroup);
    // Save leaves this out during a conversation, and then both the target and the lock come back
    // empty.
    state.Read("LookAt", m_oidLookAtTarget, CObjectId());
    m_oidLockOrientationToObject = m_oidLookAtTarget;
    // Save writes no list for an empty queue, so the old actions must go even when none is found.
    m_lstActions.clear();
    for (const SavedFields& saved : fields.GetList("Actions"))
        if (auto action = CAIActionNode::Load(saved, Scripts()))
            m_lstActions.push_back(std::move(*action));
    return 1;
}

static bool CanSee(const CArea& area, const CCreature& looker, const CCreature& target) {
    // A line along the ground would graze it.
    constexpr Vector Eyes{0, 0, 1.5f};
    return area.ClearLineOfSight(looker.GetPosition() + Eyes, target.GetPosition() + Eyes);
}

void CGameObject_AI::AIUpdate() {
    CCreature* creature = m_pObject->AsCCreature();
    if (!creature || creature->IsPlayer() || creature->GetDead())
        return;
    const CPlayerCreature* player = Player();
    const CArea* area = creature->GetArea();
    const bool together = player && area && area == player->GetArea();
    // Once seen, the player stays seen while both are in the same area; the line of sight is
    // tested only until then. `together` must come first, because it guards both pointers.
    const bool seen = together && (m_bPlayerSeen || CanSee(*area, *creature, *player));
    if (std::exchange(m_bPlayerSeen, seen) != seen)
        creature->PostScriptEvent(seen ? ScriptEventType::Perceived : ScriptEventType::LostSight,
                                  player ? player->GetId() : CObjectId());
}

void CGameObject_AI::UpdateObjectState(int oldFaction, int newFaction) {
    CCreature* creature = m_pObject->AsCCreature();
    if (!creature || !creature->IsInCombatMode())
        return;
    if (Faction::IsNeutral(oldFaction))
        creature->DeactivateNeutralBehavior();
    if (Faction::IsNeutral(newFaction))
        creature->ActivateNeutralBehavior();
}

void CGameObject_AI::SetLockOrientationToObject(CObjectId id) {
    constexpr float AnyDistance = 1000;
    // Stored before any check, so an empty id releases the lock although the method then returns
    // early.
    m_oidLockOrientationToObject = m_oidLookAtTarget = id;
    CGameObject* target = FindObject(id);
    CGameObject_Positional* place = m_pObject->GetCGameObject_Positional();
    if (!target || !target->GetCGameObject_Positional() || !place)
        return;
    CCreature* creature = m_pObject->AsCCreature();
    if (creature && creature->LookAt(id, AnyDistance))
        return;
    Vector direction = target->GetPosition() - place->m_vPosition;
    // Only the heading counts. A target straight above or below leaves a zero vector, which can't
    // be normalized.
    direction.z = 0;
    if (direction == Vector{})
        return;
    if (creature)
        creature->SetOrientation(normalize(direction), false);
    else
        place->SetOrientation(normalize(direction));
}
