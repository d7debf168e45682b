/*
 * Gathers the creatures and participants of a fight and answers questions about their state,
 * distance and reach for the targeting and AI code. The functions keep no state: they read the
 * object storage, the combat areas and the parts of a creature at each call. Ids are looked up
 * again every time, so objects that have gone are left out of the participants, and a main target
 * that has gone comes back as null.
 */
#include "game/combat/Fighters.h"

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/combat/CTargetingSystem.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

std::vector<CCreature*> CreaturesOfArea() {
    std::vector<CCreature*> creatures;
    for (CGameObject* object : Objects().GetAll(ObjectType::Creature))
        creatures.push_back(object->AsCCreature());
    return creatures;
}

std::vector<CGameObject*> FellowParticipants(const CCreature& creature) {
    std::vector<CGameObject*> participants;
    for (const CTrigger* area : creature.m_pTriggerList->GetCombatAreas(true))
        for (const CObjectId id : area->GetCombatAreaInfo()->GetParticipants())
            if (CGameObject* participant = FindObject(id); participant && participant != &creature)
                participants.push_back(participant);
    return participants;
}

int FactionOf(const CCreature& creature) {
    return creature.m_pAI->m_nFaction;
}

bool IsHelpless(const CCreature& creature) {
    return creature.GetStatus(Status::Debilitated) || creature.GetStatus(Status::DamageOverTimeRunning);
}

// Measured between the two positions, height included, without taking off the size of the bodies.
// CCombatAI's gap does take it off, so for the same pair the gap is the smaller number.
float DistanceBetween(const CGameObject& a, const CGameObject& b) {
    return magnitude(a.GetPosition() - b.GetPosition());
}

// A background target gives null here, because GetMainCombatTarget returns an empty id for it.
CCreature* MainTargetOf(const CCreature& creature) {
    return FindCreature(creature.m_TargetingSystem->GetMainCombatTarget());
}

float HeightOf(const CCreature& creature) {
    return creature.m_pAppearance ? creature.m_pAppearance->GetHeight() : 0;
}

float StandingHeightOf(const CCreature& creature) {
    return creature.m_pAppearance ? creature.m_pAppearance->GetHeadHeightOffset() : 0;
}

// A line that is blocked still counts as free if what it struck is the other object, since that is
// where the body wants to go. The creature's own id is handed over so that the test can tell it
// from obstacles. Without an active area the answer is false.
bool IsWayFreeTo(const CCreature& creature, const CGameObject& other, float raisedBy) {
    const Vector from = creature.GetPosition() + zaxis * raisedBy;
    const Vector to = other.GetPosition() + zaxis * raisedBy;
    const CArea* area = ActiveArea();
    CWalkHitInfo hit;
    return area && (area->TestDirectLine(from, to, creature.GetPersonalSpace(), HeightOf(creature), &hit,
                                         creature.GetId()) == Line_Free ||
                    hit.m_oidHitObject == other.GetId());
}
