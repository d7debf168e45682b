// Questions about the objects around a point, and the ground piles.

#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/cameras/SightLine.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/things/CGroundPile.h"
#include "game/world/triggers/CTrigger.h"

#include <algorithm>
#include <array>

namespace {

constexpr unsigned LastRankedPlace = 30;

struct Candidate {
    CGameObject* object;
    Vector point; // to which the distance is taken
    float distance;
};

// The selected creature seems nearer than it is, so that its name doesn't flicker at the edge of the range.
float ReachOf(CGameObject& object) {
    if (!object.AsCCreature())
        return 0;
    const bool selected = Player() && Player()->GetSelectedObjectId() == object.GetId();
    return selected ? 2 * object.GetPersonalSpace()
                    : object.GetPersonalSpace() - CCreature::USUAL_PERSONAL_SPACE;
}

// The active objects of those types within the range, the nearest first.
std::vector<Candidate> Rank(const Vector& from, std::initializer_list<ObjectType> types, float range) {
    std::vector<Candidate> ranked;
    for (const ObjectType type : types) {
        for (CGameObject* object : Objects().GetAll(type)) {
            if (!object->IsActive())
                continue;
            Vector point = object->GetPosition();
            object->GetActionPoint(from, point);
            if (const float distance = std::max(magnitude(point - from) - ReachOf(*object), 0.0f);
                distance <= range)
                ranked.push_back({object, point, distance});
        }
    }
    std::ranges::stable_sort(ranked, {}, &Candidate::distance);
    return ranked;
}

// The player means what the view shows ahead of the hero. What lies beside him seems up to six times as far as it
// is, and what lies behind him up to eleven times. What is selected seems a little nearer, but never so near that it
// stays selected behind his back.
float SeemingDistance(const Candidate& candidate, const Vector& from) {
    constexpr float FartherAside = 5, WhenSelected = 0.75f;
    const Vector way = candidate.point - from;
    if (!Player() || magnitudesqr(way) == 0)
        return candidate.distance;
    const float ahead = dot(normalize(way), Player()->GetHeading());
    const bool selected = Player()->GetSelectedObjectId() == candidate.object->GetId();
    return magnitude(way) * (1 + FartherAside * (1 - ahead)) * (selected ? WhenSelected : 1);
}

// Nobody means what stands some steps off and isn't in the picture.
bool IsOutOfMind(const Candidate& candidate) {
    constexpr float WithinReach = 2.5f;
    return Player() && candidate.distance >= WithinReach && !IsInPicture(candidate.point);
}

// From the main camera, at least so far beside its middle.
bool IsSeen(const CArea& area, const Vector& head, float halfWidth) {
    if (!Player() || !MainCamera())
        return false;
    const Vector camera = MainCamera()->GetPosition();
    const Vector aside = normalize(cross(head - camera, zaxis)) * halfWidth;
    return std::ranges::any_of(std::array{head, head - aside, head + aside},
                               [&](const Vector& point) { return area.ClearLineOfSight(camera, point); });
}

// What is broad at its foot hides more from the hero's eyes than from the player, who also sees whoever looks
// out beside it.
bool IsInSight(const CArea& area, const Vector& eyes, const Vector& head) {
    constexpr float HalfHidden = 0.7f;
    return area.ClearLineOfSight(eyes, head) || IsSeen(area, head, HalfHidden);
}

// How far from the middle of the picture the player sees it. Whoever is hidden behind something isn't in the picture.
float PlaceInPicture(const CArea& area, const Vector& point, float eyeHeight) {
    constexpr float HalfAFace = 0.1f;
    return IsSeen(area, point + zaxis * eyeHeight, HalfAFace) ? FromMiddleOfPicture(point) : OutOfPicture;
}

bool Contains(const std::vector<CObjectId>& ids, CObjectId id) {
    return std::ranges::count(ids, id) > 0;
}

} // namespace

CObjectId CArea::GetNearest(const Vector& point, ObjectType type, float range, unsigned n) const {
    const std::vector<Candidate> ranked = Rank(point, {type}, range);
    return n <= LastRankedPlace && n < ranked.size() ? ranked[n].object->GetId() : CObjectId();
}

std::vector<CObjectId> CArea::GetSelectable(const Vector& point, float range, float eyeHeight,
                                            CObjectId ignore, bool everybody) const {
    std::vector<Candidate> ranked = Rank(point, {ObjectType::Creature, ObjectType::ArtPlaceable}, range);
    std::erase_if(ranked, [&](const Candidate& candidate) {
        const CGameObject& object = *candidate.object;
        return object.GetId() == ignore || object.HasFlag(GameObjectFlag::Unselectable) || object.GetDead() ||
               (!everybody && IsOutOfMind(candidate)) ||
               !IsInSight(*this, point + zaxis * eyeHeight, candidate.point + zaxis * eyeHeight);
    });
    std::ranges::stable_sort(ranked, {},
                             [&](const Candidate& candidate) { return SeemingDistance(candidate, point); });
    if (everybody)
        std::ranges::stable_sort(ranked, {}, [&](const Candidate& candidate) {
            return PlaceInPicture(*this, candidate.point, eyeHeight);
        });
    std::vector<CObjectId> ids;
    for (const Candidate& candidate : ranked)
        ids.push_back(candidate.object->GetId());
    return ids;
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
    entered = InSubAreas(point);
    std::erase_if(entered, [&](CObjectId id) { return Contains(left, id); });
    std::erase_if(left, [&](CObjectId id) {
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
        if (!object->IsActive() || Contains(left, id) || Contains(entered, id) || outline.InTrigger(from) ||
            outline.InTrigger(to) || !outline.IsCrossedBy(from, to))
            continue;
        entered.push_back(id);
        left.push_back(id);
        any = true;
    }
    return any;
}

CGroundPile& CArea::AddGroundPile() {
    return *m_groundPiles.emplace_back(std::make_unique<CGroundPile>());
}

void CArea::ShowAllGroundPiles(int show) {
    for (const auto& pile : m_groundPiles)
        show ? pile->UnHide() : pile->Hide();
}
