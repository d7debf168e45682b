// Tests of straight lines against what stands in the area.

#include "game/Game.h"
#include "game/combat/Fighters.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CTrigger.h"

namespace {

// What lies lower than this above the ground is stepped over.
constexpr float AnkleHeight = 0.05f;
// A line passes over or under a creature whose feet are this far from it.
constexpr float CreatureHeight = 2.5f;
// Those whose heights differ by less than this are equally tall.
constexpr float SameHeight = 0.1f;
// Creatures that are nearer to each other than this may part in any direction.
constexpr float SameSpot = 0.01f;
// A sloping line is tested in pieces, each at its own height.
constexpr float PieceLength = 1;
constexpr int MostPieces = 64;
constexpr float StepAsideSpeed = 2;

// Keeps the nearer of two hits.
void Keep(const CWalkHitInfo& found, CObjectId object, CWalkHitInfo& nearest) {
    if (found.m_fDistance >= nearest.m_fDistance)
        return;
    nearest = found;
    nearest.m_oidHitObject = object;
}

// Nothing is found yet, and the question is that of `asked`.
CWalkHitInfo Question(const CWalkHitInfo* asked) {
    CWalkHitInfo question;
    if (asked) {
        question.m_nBlockingMask = asked->m_nBlockingMask;
        question.m_bTestTriggers = asked->m_bTestTriggers;
    }
    return question;
}

bool SweepMesh(const CCollisionMesh& mesh, const Vector& from, const Vector& to, float radius, HeightBand body,
               CWalkHitInfo& hit) {
    const float length = magnitude(Flat(to - from));
    const int pieces = std::clamp(FloatToInt(std::ceil(length / PieceLength)), 1, MostPieces);
    const Vector step = (to - from) / static_cast<float>(pieces);
    for (int piece = 0; piece < pieces; ++piece) {
        const Vector start = from + step * static_cast<float>(piece), end = start + step;
        const HeightBand band{std::min(start.z, end.z) + body.low, std::max(start.z, end.z) + body.high};
        if (mesh.SweepCircle(start, end, radius, band, hit)) {
            hit.m_fDistance += magnitude(Flat(start - from));
            return true;
        }
    }
    return false;
}

// `body` counts from the line.
void SweepPlaceables(const Vector& from, const Vector& to, float radius, HeightBand body, bool mark,
                     CObjectId ignore, CWalkHitInfo& nearest) {
    for (CGameObject* object : Objects().GetAll(ObjectType::ArtPlaceable)) {
        CArtPlaceable& placeable = *object->AsCArtPlaceable();
        const CCollisionMesh* mesh = placeable.GetBlockingMesh();
        CWalkHitInfo found = Question(&nearest);
        if (!mesh || placeable.GetId() == ignore || !SweepMesh(*mesh, from, to, radius, body, found))
            continue;
        if (mark && placeable.m_nTransparent)
            placeable.m_bTransparencyMark = true;
        Keep(found, placeable.GetId(), nearest);
    }
}

std::vector<CCreature*> SolidCreatures() {
    std::vector<CCreature*> creatures;
    for (CGameObject* object : Objects().GetAll(ObjectType::Creature))
        creatures.push_back(object->AsCCreature());
    if (CPlayerCreature* player = Player())
        creatures.push_back(player);
    std::erase_if(creatures, [](const CCreature* creature) {
        return !creature->IsActive() || creature->IsDeadOrDying() ||
               creature->HasFlag(GameObjectFlag::NoCollision);
    });
    return creatures;
}

bool Follows(const CCreature& creature, CObjectId leader) {
    return std::ranges::any_of(creature.m_pAI->GetActions(), [&](const CAIActionNode& action) {
        return (action.m_nActionId == ActionId::FollowCreature ||
                action.m_nActionId == ActionId::CheckFollowCreature) &&
               action.GetObjectID(0) == leader;
    });
}

// Whoever follows the player stops close behind him, and would shut him in at a door.
std::vector<CCreature*> CreaturesBefore(CObjectId mover) {
    std::vector<CCreature*> creatures = SolidCreatures();
    if (mover.GetType() == ObjectType::PlayerCreature)
        std::erase_if(creatures, [&](const CCreature* creature) { return Follows(*creature, mover); });
    return creatures;
}

// A creature counts as a round wall, so that a walker slides past it. One who overlaps it may go no closer.
bool SweepCreature(const CCreature& creature, const Vector& from, const Vector& to, float radius,
                   CWalkHitInfo& hit) {
    const float length = magnitude(Flat(to - from));
    const Vector centre = creature.GetPosition(), apart = Flat(from - centre);
    if (!(length > 0) || magnitude(apart) < SameSpot)
        return false;
    const MovingCircle circle{from, Flat(to - from) / length, radius + creature.GetPersonalSpace()};
    std::optional<MovingCircle::Contact> contact = circle.TouchPoint(centre);
    if (magnitude(apart) <= circle.radius && dot(apart, circle.direction) < 0)
        contact = {0, normalize(apart)};
    if (!contact || contact->distance > length)
        return false;
    const Vector there = from + (to - from) * (contact->distance / length);
    if (std::abs(there.z - centre.z) > CreatureHeight)
        return false;
    hit.m_eKind = WalkHitKind::Edge;
    hit.m_vNormal = contact->normal;
    hit.m_vHitPoint = there - contact->normal * radius;
    hit.m_fDistance = contact->distance;
    return true;
}

// A body that is raised above the ground passes over creatures and placeables that are no taller than that.
float HeightPassedOver(float raisedBy) {
    return raisedBy > SameHeight ? raisedBy + SameHeight : 0;
}

void SweepCreatures(const std::vector<CCreature*>& creatures, const Vector& from, const Vector& to, float radius,
                    float passedOver, CObjectId ignore, CObjectId alsoIgnore, CWalkHitInfo& nearest) {
    for (const CCreature* creature : creatures) {
        CWalkHitInfo found = Question(&nearest);
        if (creature->GetId() != ignore && creature->GetId() != alsoIgnore &&
            SweepCreature(*creature, from, to, radius, found) &&
            !(passedOver > 0 && StandingHeightOf(*creature) < passedOver))
            Keep(found, creature->GetId(), nearest);
    }
}

// The outline stops the body's centre, and is reported like a corner so that the body slides along it.
void SweepTriggers(const Vector& from, const Vector& to, CObjectId mover, CWalkHitInfo& nearest) {
    for (CGameObject* object : Objects().GetAll(ObjectType::Trigger)) {
        const CTrigger& trigger = *object->AsCTrigger();
        const CTriggerGeometry& outline = trigger.GetGeometry();
        const bool inside = outline.InTrigger(from);
        if (!trigger.IsActive() || inside == static_cast<bool>(outline.InTrigger(to)) ||
            (inside ? trigger.IsExitable(mover) : trigger.IsEnterable(mover)))
            continue;
        CWalkHitInfo found = Question(&nearest);
        outline.CalculateNearestPoint(found.m_vHitPoint, to);
        found.m_vHitPoint.z = from.z;
        found.m_eKind = WalkHitKind::Edge;
        found.m_bCorner = true;
        found.m_vNormal = normalize(Flat(found.m_vHitPoint - to));
        found.m_fDistance = magnitude(Flat(found.m_vHitPoint - from));
        Keep(found, trigger.GetId(), nearest);
    }
}

// A body that slides must know a corner from a face, whatever has the corner.
LineResult ResultOf(const CWalkHitInfo& hit, LineResult walls) {
    if (!hit.m_oidHitObject.IsValid())
        return walls;
    if (hit.m_bCorner)
        return Line_Corner;
    return hit.m_oidHitObject.GetType() == ObjectType::ArtPlaceable ? Line_Placeable : Line_Creature;
}

int Report(const CWalkHitInfo& nearest, CWalkHitInfo* hit) {
    const bool free = nearest.m_eKind == WalkHitKind::Nothing;
    if (hit && !free)
        *hit = nearest;
    return free;
}

} // namespace

LineResult CArea::TestDirectLine(const Vector& from, const Vector& to, float radius, float height,
                                 CWalkHitInfo* hit, CObjectId mover) const {
    const CCreature* creature = FindCreature(mover);
    if (creature && creature->GetStatus(Status::EvadeEffect))
        return Line_Free;
    CWalkHitInfo nearest = Question(hit);
    const LineResult walls = m_pRooms->TestWalls(from, to, radius, height, &nearest);

    const auto onGround = [&](const Vector& point, float otherwise) {
        const float ground = ComputeHeight(point);
        return Vector{point.x, point.y, ground == NoHeight ? otherwise : ground};
    };
    const Vector start = onGround(from, from.z), end = onGround({to.x, to.y, from.z}, start.z);
    const float passedOver = HeightPassedOver(from.z - start.z), lowest = std::max(AnkleHeight, passedOver);
    SweepPlaceables(start, end, radius, {lowest, std::max(height, lowest)}, false, mover, nearest);
    if (!creature || !creature->HasFlag(GameObjectFlag::NoCollision))
        SweepCreatures(CreaturesBefore(mover), start, end, radius, passedOver, mover, {}, nearest);
    if (nearest.m_bTestTriggers)
        SweepTriggers(start, end, mover, nearest);
    Report(nearest, hit);
    return ResultOf(nearest, walls);
}

int CArea::NoPlaceablesOnLine(const Vector& from, const Vector& to, float radius, CWalkHitInfo* hit, int mark,
                              CObjectId ignore) const {
    CWalkHitInfo nearest = Question(hit);
    SweepPlaceables(from, to, radius, {-radius, radius}, mark, ignore, nearest);
    return Report(nearest, hit);
}

int CArea::NoCreaturesOnLine(const Vector& from, const Vector& to, float radius, CWalkHitInfo* hit,
                             CObjectId ignore, CObjectId alsoIgnore) const {
    CWalkHitInfo nearest = Question(hit);
    SweepCreatures(SolidCreatures(), from, to, radius, 0, ignore, alsoIgnore, nearest);
    return Report(nearest, hit);
}

// Only creatures that stand idle are pushed: one that walks or fights finds its own way.
void CArea::ClearCreaturesFromPath(CGameObject* mover, const Vector& from, const Vector& to, float radius) {
    if (Flat(to - from) == Vector{})
        return;
    const Vector along = normalize(Flat(to - from)), left{-along.y, along.x, 0};
    for (CCreature* creature : SolidCreatures()) {
        const Vector position = creature->GetPosition();
        const float room = radius + creature->GetPersonalSpace();
        if (creature == mover || creature->IsPlayer() || creature->IsInCombatMode() ||
            creature->m_pAI->GetCurrentActionId() != ActionId::None || creature->m_pAI->IsInConversation() ||
            FlatDistance(position, from, to) >= room || std::abs(position.z - from.z) > CreatureHeight)
            continue;
        const float offset = dot(position - from, left), side = offset >= 0 ? 1 : -1;
        const Vector aside = position + left * (side * room - offset);
        if (m_pRooms->TestWalls(position, aside, creature->GetPersonalSpace(), CreatureHeight, nullptr) ==
            Line_Free)
            creature->m_pAI->AddActionToFront(ActionId::PushbackToPoint, NewActionGroup, aside,
                                              StepAsideSpeed);
    }
}
