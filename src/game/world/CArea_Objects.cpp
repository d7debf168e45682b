// Questions about the objects around a point, and the ground piles.

#include "game/Game.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CGroundPile.h"
#include "game/world/triggers/CTrigger.h"

#include <algorithm>

namespace {

// The highest place that GetNearest answers. Places count from 0, so 31 objects can be reached,
// and place 31 gives an invalid id however many more were ranked.
constexpr unsigned LastRankedPlace = 30;

struct Candidate {
    CGameObject* object;
    Vector point; // to which the distance is taken
    // Already shortened by ReachOf and never below 0, so it can be less than the way to the point.
    float distance;
};

// The selected creature seems nearer than it is.
float ReachOf(CGameObject& object, CObjectId selected) {
    if (!object.AsCCreature())
        return 0;
    // Only what exceeds the usual space counts for an unselected creature. One with 0.2 more than
    // usual seems 0.2 nearer, and one with less than usual gets a negative reach and seems farther
    // away.
    return selected == object.GetId() ? 2 * object.GetPersonalSpace()
                                      : object.GetPersonalSpace() - CCreature::UsualPersonalSpace;
}

// The active objects of those types within the range, the nearest first.
std::vector<Candidate> Rank(const Vector& from, std::initializer_list<ObjectType> types, float range,
                            CObjectId selected = {}) {
    std::vector<Candidate> ranked;
    for (const ObjectType type : types) {
        for (CGameObject* object : Objects().GetAll(type)) {
            if (!object->IsActive())
                continue;
            // The position is the starting value for the call below. The distance is then taken to
            // whatever point that call leaves here.
            Vector point = object->GetPosition();
            object->GetActionPoint(from, point);
            // The range is compared after the reach is taken off. With a range of 5, a creature
            // 5.5 away with a reach of 1 counts as 4.5 away and is ranked. One that is 1.5 away
            // with a reach of 2 counts as 0, not as -0.5.
            if (const float distance = std::max(magnitude(point - from) - ReachOf(*object, selected), 0.0f);
                distance <= range)
                ranked.push_back({object, point, distance});
        }
    }
    // Several candidates can share the distance 0. A stable sort leaves them in the order of the
    // types and of the storage, so that repeated calls agree on who holds which place.
    std::ranges::stable_sort(ranked, {}, &Candidate::distance);
    return ranked;
}

bool Contains(const std::vector<CObjectId>& ids, CObjectId id) {
    return std::ranges::count(ids, id) > 0;
}

} // namespace

CObjectId CArea::GetNearest(const Vector& point, ObjectType type, float range, unsigned n) const {
    const CObjectId selected = Player() ? Player()->GetSelectedObjectId() : CObjectId();
    const std::vector<Candidate> ranked = Rank(point, {type}, range, selected);
    return n <= LastRankedPlace && n < ranked.size() ? ranked[n].object->GetId() : CObjectId();
}

CObjectId CArea::GetNearestSelectable(const Vector& point, float range, int& index, float eyeHeight,
                                      CObjectId ignore) const {
    // No selected creature is passed on, so the order doesn't shift as the selection moves from
    // one object to the next.
    std::vector<Candidate> ranked = Rank(point, {ObjectType::Creature, ObjectType::ArtPlaceable}, range);
    // This comes before the index is wrapped, so that the index counts only objects that can be
    // chosen.
    std::erase_if(ranked, [&](const Candidate& candidate) {
        const CGameObject& object = *candidate.object;
        return object.GetId() == ignore || object.HasFlag(GameObjectFlag::Unselectable) || object.GetDead() ||
               !ClearLineOfSight(point + zaxis * eyeHeight, candidate.point + zaxis * eyeHeight);
    });
    const auto count = static_cast<int>(ranked.size());
    // The remainder of a negative number is negative in C++, hence the second step. With 3
    // objects, -1 becomes 2 and 3 becomes 0. The caller gets the wrapped index back and can step
    // on from it in either direction.
    index = count > 0 ? (index % count + count) % count : 0;
    return count > 0 ? ranked[index].object->GetId() : CObjectId();
}

std::vector<CObjectId> CArea::GetAllInRange(const Vector& point, ObjectType type, float radius) const {
    return Objects().GetAllInRange(point, type, radius);
}

std::vector<CObjectId> CArea::InSubAreas(const Vector& point) const {
    std::vector<CObjectId> around;
    for (CGameObject* object : Objects().GetAll(ObjectType::Trigger))
        if (object->IsActive() && object->AsCTrigger()->GetGeometry().InTrigger(point))
            around.push_back(object->GetId());
    return around;
}

// A trigger that is switched off isn't entered, but nobody leaves it for that.
bool CArea::ResolveSubAreaTransitions(const Vector& point, std::vector<CObjectId>& left,
                                      std::vector<CObjectId>& entered) const {
    // On entry, left holds the triggers that the point was in before, while entered is
    // overwritten. With A and B in left and the point now in B and C, entered ends as C and left
    // as A.
    entered = InSubAreas(point);
    // This must run before left is thinned out. Otherwise B would be gone from left already, and
    // would be reported as entered again.
    std::erase_if(entered, [&](CObjectId id) { return Contains(left, id); });
    std::erase_if(left, [&](CObjectId id) {
        // A trigger that no longer exists isn't found, so its id stays in left and counts as left.
        const CTrigger* trigger = FindTrigger(id);
        return trigger && trigger->GetGeometry().InTrigger(point);
    });
    return !left.empty() || !entered.empty();
}

bool CArea::ResolveSubAreaTransitionsIntersect(const Vector& from, const Vector& to,
                                               std::vector<CObjectId>& left,
                                               std::vector<CObjectId>& entered) const {
    bool any = false;
    for (CGameObject* object : Objects().GetAll(ObjectType::Trigger)) {
        const CTriggerGeometry& outline = object->AsCTrigger()->GetGeometry();
        const CObjectId id = object->GetId();
        // Only a trigger that the move passes right through is wanted, with both ends outside. The
        // lists are added to and not cleared, so ids that they already hold are skipped.
        if (!object->IsActive() || Contains(left, id) || Contains(entered, id) || outline.InTrigger(from) ||
            outline.InTrigger(to) || !outline.IsCrossedBy(from, to))
            continue;
        // The trigger goes into both lists, since the move enters and leaves it in one step.
        entered.push_back(id);
        left.push_back(id);
        any = true;
    }
    return any;
}

CGroundPile& CArea::AddGroundPile() {
    // The area owns the pile. The reference stays good when the vector grows, because only the
    // pointers move.
    return *m_groundPiles.emplace_back(std::make_unique<CGroundPile>());
}

void CArea::ShowAllGroundPiles(int show) {
    for (const auto& pile : m_groundPiles)
        show ? pile->UnHide() : pile->Hide();
}
