// How the combat camera keeps its view free: it stays in front of walls, and fades what else is in the way.

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/cameras/CCameraCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"

#include <algorithm>
#include <cfloat>

namespace {

constexpr float PlaceableClearance = 0.2f;
// Higher above the walk mesh than this, the camera is taken to be over another floor.
constexpr float OtherFloor = 6;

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
           FindPlaceableOnLine(CCombatMoveCamera::GetCameraHookPosition(target), camera,
                               CCameraCombat::HitRadius, true);
}

// What the camera runs into has to fade sooner than what is only in the way, and wholly: it is right before the
// lens.
void FadeBesideCamera(const Vector& camera, const Vector& next) {
    constexpr float Near = 0.7f, QuickStep = 0.15f;
    if (!FindPlaceableOnLine(camera, next, Near, true))
        return;
    for (const CArtPlaceable* placeable : AllPlaceables()) {
        Gob* model = placeable->GetBodyModel();
        if (model && placeable->m_bTransparencyMark)
            model->SetModAlpha(std::max(model->GetModAlpha() - QuickStep, 0.0f));
    }
}

} // namespace

// What juts out above a fighter's head, or only brushes the line beside him, doesn't hide him. And right at his
// head the camera would see nothing.
std::optional<Vector> CCameraCombat::FindWallFrom(const Vector& fighter, const Vector& to, float radius) {
    constexpr float Beside = 1.3f, AboveHead = 2;
    const std::optional<Vector> wall = FindWallOnLine(fighter, to, radius);
    const float length = FlatDistance(fighter, to);
    if (!wall || FlatDistance(*wall, fighter) > Beside || length <= Beside)
        return wall;
    const Vector next = fighter + Flat(to - fighter) * (Beside / length);
    const float height = FindGroundUnder(fighter).value_or(fighter.z) + AboveHead;
    const bool standsAtWall =
        FindWallOnLine(Flat(fighter) + zaxis * height, Flat(next) + zaxis * height, 0).has_value();
    return standsAtWall ? next : FindWallOnLine(next, to, radius);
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

// The spring lags behind a player who evades towards the camera or past the corner of a wall. The camera then gives
// way towards him, or aside if that leaves too little room and he stays in the picture there. It doesn't for what is
// lower than the reference.
Vector CCameraCombat::KeepClear(const Vector& position, const Vector& reference) const {
    constexpr float LeastDistance = 3, Thin = 0.1f, Step = 5;
    const std::optional<Vector> wall = FindWallFrom(reference, position, Thin);
    if (!wall)
        return position;
    const float halfWidth = GetHalfWidthForPlayer();
    const Vector arm = Flat(position - reference);
    Vector best = *wall;
    float shortest = FLT_MAX;
    if (FlatDistance(best, reference) < LeastDistance) {
        for (float aside = -halfWidth; aside <= halfWidth; aside += Step) {
            const Vector place =
                reference - Quaternion(zaxis, DegToRad(m_fView + aside)) * yaxis * magnitude(arm);
            const Vector free = FindWallFrom(reference, place, Thin).value_or(place);
            if (FlatDistance(free, reference) < LeastDistance)
                continue;
            if (const float way = FlatDistance(free, m_pObject->GetPosition()); way < shortest) {
                shortest = way;
                best = free;
            }
        }
    }
    return Flat(best) + zaxis * position.z;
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
    const std::optional<Vector> wall = FindWallFrom(from, to);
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
    constexpr float Ahead = 0.2f;      // in seconds
    constexpr float BeforeLens = 0.7f; // in metres
    CleanPlaceableTransparencyFlag();
    // As it goes round the player, the camera is soon there.
    Vector next = camera;
    if (const CPlayerCreature* player = GetPlayerTarget())
        next = player->GetPosition() +
               Quaternion(zaxis, DegToRad(m_fTurning * Ahead)) * (camera - player->GetPosition());
    FadeBesideCamera(m_pObject->GetPosition(), next + FlatDirection(m_vSmoothedLookAt - next) * BeforeLens);
    const bool playerIsFirst = GetTarget1() && GetTarget1()->AsCPlayerCreature();
    const bool firstHidden = MarkPlaceablesBefore(GetTarget1(), camera);
    const bool hidden = (firstHidden && playerIsFirst) || MarkPlaceablesBefore(GetTarget2(), camera);
    // What will be in the way has faded when the camera gets there.
    for (const Vector& place : {next, m_vGoal.value_or(next)}) {
        MarkPlaceablesBefore(GetTarget1(), place);
        MarkPlaceablesBefore(GetTarget2(), place);
    }
    if (SetPlaceableTransparency() || !hidden || !playerIsFirst)
        return SightBlocker::Nothing;
    const std::optional<Vector> placeable = FindPlaceableOnLine(m_vSmoothedLookAt, camera, HitRadius, true);
    if (!placeable)
        return SightBlocker::Nothing;
    hit = *placeable;
    return SightBlocker::Placeable;
}

// Fades every placeable by one step toward what its mark asks for, but never brings back what a script has
// faded. True when any is marked.
bool CCameraCombat::SetPlaceableTransparency() {
    bool anyMarked = false;
    for (const CArtPlaceable* placeable : AllPlaceables()) {
        Gob* model = placeable->GetBodyModel();
        if (!model)
            continue;
        const float alpha = model->GetModAlpha();
        const float next = placeable->m_bTransparencyMark
                               ? std::min(alpha, std::max(alpha - FadeStep, FaintestPlaceable))
                               : std::max(alpha, std::min(alpha + FadeStep, placeable->m_fStoredAlpha));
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

// Fades the creatures that stand near the camera by one step, and the others back.
void CCameraCombat::CreatureHitCheck(const Vector& camera) const {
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
    }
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
