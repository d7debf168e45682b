// How the combat camera keeps its view free: it stays in front of walls, and fades what else is in the way.

#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/cameras/CCameraCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"

#include <algorithm>

namespace {

constexpr float HitRadius = 0.35f;
constexpr float PlaceableClearance = 0.2f;
// Higher above the walk mesh than this, the camera is taken to be over another floor.
constexpr float OtherFloor = 6;
constexpr float GreatestAngleBehind = 85;

constexpr float FadeStep = 0.05f;
constexpr float FaintestPlaceable = 0.25f;
constexpr float FaintestCreature = 0.6f;
constexpr float FadeBackSeconds = 1;
constexpr float LargeCreatureSpace = 1;
constexpr float CreatureFadeRange = 2;

std::vector<CArtPlaceable*> AllPlaceables() {
    std::vector<CArtPlaceable*> placeables;
    if (!ActiveArea())
        return placeables;
    for (CGameObject* object : Objects().GetAll(ObjectType::ArtPlaceable))
        placeables.push_back(object->AsCArtPlaceable());
    return placeables;
}

// The large and the neutral creatures of the player's fights, unless a script has faded them.
std::vector<CCreature*> CreaturesThatMayFade(bool activeAreasOnly) {
    std::vector<CCreature*> creatures;
    if (!Player())
        return creatures;
    for (const CTrigger* area : Player()->m_pTriggerList->GetCombatAreas(activeAreasOnly)) {
        for (CCreature* creature : area->GetCombatAreaInfo()->GetCreatures()) {
            if (creature->GetBodyModel() && creature->m_fDestAlpha == 1 &&
                (creature->GetPersonalSpace() >= LargeCreatureSpace || creature->GetIsNeutral()))
                creatures.push_back(creature);
        }
    }
    return creatures;
}

// Marks the placeables between the target and the camera. True when there are any.
bool MarkPlaceablesBefore(CGameObject* target, const Vector& camera) {
    return target && !target->AsCArtPlaceable() &&
           FindPlaceableOnLine(CCombatMoveCamera::GetCameraHookPosition(target), camera, HitRadius, true);
}

} // namespace

// Straight behind the player, the camera would see nothing of a foe at arm's length. So it stands beside his
// back, and goes further round him only where a wall is at his back.
void CCameraCombat::ChooseAngleAside(const CPlayerCreature& player, Framing& framing) {
    const float usual = std::min(m_fAngleAside, ConstraintAngle(false));
    if (!m_bReset && !m_bAreaChoosesSide)
        TakeNearerSide(player, usual);
    const float room = FindPlaceBehind(player, framing, usual);
    // It comes back from before the player only for distinctly more room.
    const float enough = m_fMinDistance + (std::abs(GetBearing(player)) > GreatestAngleBehind ? 1 : 0);
    if (room < enough)
        FindPlaceBefore(player, framing);
}

// Takes the first angle with enough room, on the other side if there is none on this one, or else that with
// the most. Gives the room there.
float CCameraCombat::FindPlaceBehind(const CPlayerCreature& player, const Framing& framing, float usual) {
    constexpr float Step = 5, ShareOfDistance = 0.8f, AmpleRoom = 5, WorthWithoutFoe = 0.5f;
    const float enough = std::max(m_fMinDistance, std::min(framing.distance * ShareOfDistance, AmpleRoom));
    float mostRoom = 0;
    for (const float side : {m_fAngle, -m_fAngle}) {
        for (float angle = usual; angle <= std::max(usual, GreatestAngleBehind); angle += Step) {
            const float candidate = std::copysign(angle, side);
            const Vector place = GetReachablePlace(player, framing, candidate);
            float room = FlatDistance(place, player.GetPosition());
            if (room > mostRoom && !SeesBothFrom(place))
                room *= WorthWithoutFoe;
            if (room <= mostRoom)
                continue;
            mostRoom = room;
            m_fAngle = candidate;
            if (room >= enough)
                return room;
        }
    }
    return mostRoom;
}

// In a corner all the room is before the player. From there the camera shows both fighters, and so it has to
// stand further off than behind him. It takes the free place that is nearest to where it is now, if there is
// one.
void CCameraCombat::FindPlaceBefore(const CPlayerCreature& player, Framing& framing) {
    constexpr float Step = 5, Least = 90, Greatest = 140, BeyondFoe = 3, Nearest = 4.5f;
    const CGameObject* foe = GetOtherTarget();
    if (!foe)
        return;
    Framing wider = framing;
    wider.distance = std::max(framing.distance, DistanceBetween(player, *foe) + BeyondFoe);
    const float bearing = GetBearing(player);
    float shortestWay = 360;
    for (float angle = Least; angle <= Greatest; angle += Step) {
        for (const float candidate : {angle, -angle}) {
            const float way = std::abs(std::remainder(bearing - candidate, 360.0f));
            if (way >= shortestWay)
                continue;
            const Vector place = GetReachablePlace(player, wider, candidate);
            if (FlatDistance(place, player.GetPosition()) < Nearest ||
                FlatDistance(place, foe->GetPosition()) < Nearest || !SeesBothFrom(place))
                continue;
            shortestWay = way;
            m_fAngle = candidate;
            framing.distance = wider.distance;
        }
    }
}

// Where a wall lets the camera go at this view angle.
Vector CCameraCombat::GetReachablePlace(const CPlayerCreature& player, const Framing& framing, float angle) {
    const Vector place = GetPlaceAround(player, framing, angle);
    return FindWallOnLine(framing.clipFrom, place, HitRadius).value_or(place);
}

// The view angle at which the camera is now.
float CCameraCombat::GetBearing(const CPlayerCreature& player) const {
    return std::remainder(Yaw(player.GetPosition() - m_pObject->GetPosition()) - Yaw(player.GetOrientation()),
                          360.0f);
}

// A place that has a free view of the player may still have the corner of a wall before his foe. What is low
// hides nobody from the camera's height, and the wall that holds the camera is behind it.
bool CCameraCombat::SeesBothFrom(const Vector& place) const {
    if (!GetTarget1() || !GetTarget2())
        return true;
    const float apart = Yaw(GetTarget1()->GetPosition() - place) - Yaw(GetTarget2()->GetPosition() - place);
    if (std::abs(std::remainder(apart, 360.0f)) > 2 * GetHalfWidth())
        return false;
    const std::optional<Vector> wall =
        FindWallOnLine(Flat(GetOtherTarget()->GetPosition()) + zaxis * place.z, place, HitRadius);
    return !wall || FlatDistance(*wall, place) <= 2 * HitRadius;
}

// In degrees, of what even a narrow screen shows well inside its edges.
float CCameraCombat::GetHalfWidth() const {
    constexpr float NarrowScreen = 4.0f / 3, Inside = 0.8f;
    const float halfHeight = DegToRad(m_pObject->AsCZypCamera()->GetViewAngle() / 2);
    return std::atan(std::tan(halfHeight) * NarrowScreen) * DegreesPerRadian * Inside;
}

// A camera that a wall holds close to the player would look past him to the middle of the fight. It turns
// away from there as far as the foe needs it, and then the player.
Vector CCameraCombat::KeepInView(const Vector& camera, Vector lookAt) const {
    constexpr float HalfHeightShare = 0.35f;
    const float halfWidth = GetHalfWidth();
    for (CGameObject* target : {GetOtherTarget(), static_cast<CGameObject*>(GetPlayerTarget())}) {
        if (!target)
            continue;
        const float aside =
            std::remainder(Yaw(target->GetPosition() - camera) - Yaw(lookAt - camera), 360.0f);
        const float turn = aside - std::clamp(aside, -halfWidth, halfWidth);
        lookAt = camera + Quaternion(zaxis, DegToRad(turn)) * (lookAt - camera);
    }
    if (CPlayerCreature* player = GetPlayerTarget()) {
        const Vector hook = CCombatMoveCamera::GetCameraHookPosition(player);
        const float lowest = std::atan2(hook.z - camera.z, FlatDistance(hook, camera)) +
                             DegToRad(m_pObject->AsCZypCamera()->GetViewAngle() * HalfHeightShare);
        lookAt.z = std::min(lookAt.z, camera.z + std::tan(lowest) * FlatDistance(lookAt, camera));
    }
    return lookAt;
}

// A player who has turned round is not to have the camera pass through him.
void CCameraCombat::TakeNearerSide(const CPlayerCreature& player, float angle) {
    constexpr float Margin = 20;
    const float bearing = GetBearing(player);
    const auto way = [&](float side) {
        return std::abs(std::remainder(bearing - std::copysign(angle, side), 360.0f));
    };
    if (way(-m_fAngle) + Margin < way(m_fAngle))
        m_fAngle = -m_fAngle;
}

Vector CCameraCombat::ClipCamera(const Vector& camera, const Vector& reference) {
    if (!GetTarget1() && !GetTarget2())
        return camera;
    Vector position = camera, hit;
    if (const SightBlocker blocker = CameraHitCheck(reference, camera, hit);
        blocker != SightBlocker::Nothing) {
        const float pull =
            magnitude(hit - camera) + (blocker == SightBlocker::Placeable ? PlaceableClearance : 0);
        position -= normalize(camera - reference) * pull;
        NoteClip(position);
    } else {
        NoteFreeView();
    }
    const std::optional<float> ground = FindGroundUnder(position);
    position.z = !ground || position.z > *ground + OtherFloor ? camera.z : std::max(position.z, *ground);
    position.z = CheckHeight(position);
    return position;
}

void CCameraCombat::NoteClip(const Vector& position) {
    const CPlayerCreature* player = GetPlayerTarget();
    m_bClipped = true;
    m_bPushedIn = player && FlatDistance(position, player->GetPosition()) < m_fMinDistance;
    m_vLastClip = m_bPushedIn ? std::optional(position) : std::nullopt;
}

// After an orbit the camera counts as pushed in until the player has left the wall that last held it.
void CCameraCombat::NoteFreeView() {
    m_bPushedIn = false;
    if (m_fOrbitFactor == 1) {
        CPlayerCreature* player = GetPlayerTarget();
        m_bClipped = m_bPushedIn =
            player && m_vLastClip &&
            FlatDistance(*m_vLastClip, CCombatMoveCamera::GetCameraHookPosition(player)) < m_fMinDistance;
    }
    if (!m_bPushedIn)
        m_vLastClip.reset();
}

SightBlocker CCameraCombat::CameraHitCheck(const Vector& from, const Vector& to, Vector& hit) {
    const std::optional<Vector> wall = FindWallOnLine(from, to, HitRadius);
    // What hides a fighter stands between him and the place that the wall leaves to the camera.
    if (const SightBlocker blocker = PlaceableHitCheck(wall.value_or(to), hit);
        blocker != SightBlocker::Nothing)
        return blocker;
    if (!wall)
        return SightBlocker::Nothing;
    hit = *wall;
    return SightBlocker::Wall;
}

// A placeable moves the camera only when it can't be faded.
SightBlocker CCameraCombat::PlaceableHitCheck(const Vector& camera, Vector& hit) {
    CleanPlaceableTransparencyFlag();
    const bool playerIsFirst = GetTarget1() && GetTarget1()->AsCPlayerCreature();
    const bool firstHidden = MarkPlaceablesBefore(GetTarget1(), camera);
    const bool hidden = (firstHidden && playerIsFirst) || MarkPlaceablesBefore(GetTarget2(), camera);
    if (SetPlaceableTransparency() || !hidden || !playerIsFirst)
        return SightBlocker::Nothing;
    const std::optional<Vector> placeable = FindPlaceableOnLine(m_vLookAtCopy, camera, HitRadius, true);
    if (!placeable)
        return SightBlocker::Nothing;
    hit = *placeable;
    return SightBlocker::Placeable;
}

// Fades every placeable by one step toward what its mark asks for. True when any is marked.
bool CCameraCombat::SetPlaceableTransparency() {
    bool anyMarked = false;
    for (const CArtPlaceable* placeable : AllPlaceables()) {
        Gob* model = placeable->GetBodyModel();
        if (!model)
            continue;
        const float alpha = model->GetModAlpha();
        const float next = placeable->m_bTransparencyMark
                               ? std::max(alpha - FadeStep, FaintestPlaceable)
                               : std::min(alpha + FadeStep, placeable->m_fStoredAlpha);
        if (next != alpha)
            model->SetModAlpha(next);
        anyMarked |= placeable->m_bTransparencyMark;
    }
    return anyMarked;
}

void CCameraCombat::CleanPlaceableTransparencyFlag() {
    for (CArtPlaceable* placeable : AllPlaceables())
        placeable->m_bTransparencyMark = false;
}

void CCameraCombat::StorePlaceableAlphas() {
    for (CArtPlaceable* placeable : AllPlaceables())
        placeable->StoreAlpha();
}

// Fades the creatures that stand near the camera by one step, and the others back. True when any is near.
bool CCameraCombat::CreatureHitCheck(const Vector& camera) const {
    bool anyNear = false;
    for (CCreature* creature : CreaturesThatMayFade(true)) {
        const bool attacksPlayer = creature->m_TargetingSystem->GetMainCombatTarget() == Player()->GetId();
        if (creature->GetDead() || !creature->IsActive() || (m_bPushedIn && attacksPlayer)) {
            creature->m_pAnimBase->FadeAlpha(1, FadeBackSeconds);
            continue;
        }
        const bool isNear =
            FlatDistance(camera, creature->GetPosition()) < creature->GetPersonalSpace() + CreatureFadeRange;
        const float alpha = creature->GetBodyModel()->GetModAlpha();
        const float next = std::clamp(alpha + (isNear ? -FadeStep : FadeStep), FaintestCreature, 1.0f);
        if (next != alpha) {
            for (Gob* model : creature->GetModels())
                model->SetModAlpha(next);
        }
        anyNear |= isNear;
    }
    return anyNear;
}

void CCameraCombat::ResetAlpha() {
    CleanPlaceableTransparencyFlag();
    for (CArtPlaceable* placeable : AllPlaceables()) {
        if (placeable->GetBodyModel())
            placeable->GetAnimBase()->FadeAlpha(placeable->m_fStoredAlpha, FadeBackSeconds);
    }
    for (CCreature* creature : CreaturesThatMayFade(false)) {
        if (creature->IsActive() && !creature->IsDeadOrDying() && creature->GetBodyModel()->GetModAlpha() < 1)
            creature->m_pAnimBase->FadeAlpha(1, FadeBackSeconds);
    }
}
