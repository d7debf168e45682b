// Whom a creature may fight, and where.

#include "game/Game.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"

#include <algorithm>

namespace {

// In degrees, beyond the arc in which the head turns.
constexpr float YawRangeMargin = 5;

bool IsFighting(const CCreature& creature) {
    return creature.IsActive() && !creature.IsDeadOrDying() && creature.IsInCombatMode();
}

// Height is dropped before normalising, so a target above or below counts by its direction on the
// ground alone.
Vector DirectionOnGround(const Vector& direction) {
    return normalize(Vector{direction.x, direction.y, 0});
}

} // namespace

bool CCreature::IsValidCombatTarget(CCreature* other) {
    return other && IsFighting(*this) && IsFighting(*other) &&
           m_TargetingSystem->GetCombatTargetValidity(other, true) == TargetValidity::Hostile;
}

bool CCreature::IsBossCreature() const {
    return m_pCombatAI && m_pCombatAI->m_nRankBoss != 0;
}

CObjectId CCreature::GetClosestTarget() {
    CObjectId closest;
    float least = INFINITY;
    for (const CTrigger* area : m_pTriggerList->GetCombatAreas(true)) {
        for (CCreature* other : area->GetCombatAreaInfo()->GetCreatures()) {
            const float distance = magnitude(other->GetPosition() - GetPosition());
            // The cheap tests come first and the validity check last. As the comparison is strict,
            // the first of two equally distant creatures wins, and one met again in a second area
            // changes nothing. With no valid target the id stays as default-constructed.
            if (other != this && distance < least && IsValidCombatTarget(other)) {
                closest = other->GetId();
                least = distance;
            }
        }
    }
    return closest;
}

bool CCreature::SameCombatArea(CCreature* other) {
    for (int index = 0; other && index < m_pTriggerList->GetCount(); ++index) {
        const CTrigger* area = m_pTriggerList->GetCombatArea(index, true);
        if (area && other->m_pTriggerList->Contains(area->GetId()))
            return true;
    }
    return false;
}

bool CCreature::SameCombatArea(CObjectId other) {
    CGameObject* object = FindObject(other);
    if (const CArtPlaceable* placeable = object ? object->AsCArtPlaceable() : nullptr) {
        // For a placeable any shared trigger will do, whereas for a creature it has to be a combat
        // area.
        return std::ranges::any_of(m_pTriggerList->m_triggers, [&](CObjectId trigger) {
            return placeable->m_triggerList.Contains(trigger);
        });
    }
    return object && SameCombatArea(object->AsCCreature());
}

bool CCreature::IsPointInActiveCombatAreas(Vector point) {
    if (!ActiveArea())
        return false;
    // The first list goes in as the triggers the creature is in now and is read afterwards as
    // those it would leave. Leaving and entering must both be allowed for this creature; a point
    // that crosses no border is accepted at once.
    std::vector<CObjectId> left = m_pTriggerList->m_triggers, entered;
    if (!ActiveArea()->ResolveSubAreaTransitions(point, left, entered))
        return true;
    return AllAllow(left, &CTrigger::IsExitable, GetId()) &&
           AllAllow(entered, &CTrigger::IsEnterable, GetId());
}

bool CCreature::IsTargetInYawRange(CGameObject* object, bool half) const {
    // The angle counts to either side of the facing: an arc of 70 gives 75 degrees, or 37.5 when
    // halved. A smaller angle has a larger cosine, hence the >= below.
    const float degrees = (m_fHeadArcH + YawRangeMargin) / (half ? 2 : 1);
    return object && dot(DirectionOnGround(object->GetPosition() - GetPosition()),
                         DirectionOnGround(GetOrientation())) >= std::cos(DegToRad(degrees));
}
