/*
 * Turns a creature's head towards something nearby by running a look-at animation on its body and
 * head models. LookAtNearestObject picks a sight and hands its id to LookAt, which tests the sight
 * and either starts the animation or has EndLookAt stop it on both models. The calls share
 * m_oidLookAtTarget: once it holds the creature's own id, LookAt refuses other targets until it is
 * called with an invalid id.
 */
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/combat/CTargetingSystem.h"
#include "game/creatures/Surroundings.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CRules.h"

namespace {

constexpr float GlanceRange = 4;
constexpr float ExtraYaw = 5; // in degrees, beyond the appearance's arc
constexpr float EaseSeconds = 0.25f;

bool AnimationForbidsLooking(CCreature& creature) {
    const AnimationId animation = creature.GetPlayingAnimation();
    return animation != AnimationId::None && g_pRules->m_animations.GetNoLookAt(animation, &creature);
}

// Cheap null and flag tests come first, since the later ones use the object and the appearance.
// Distances are compared squared: a range of 4 admits up to 16.
bool CanSee(const CCreature& creature, CGameObject* object, float range, bool halfArc) {
    return object && object->GetCGameObject_Positional() && creature.m_pAppearance && creature.m_bHeadTrack &&
           IsNearCamera(creature.GetPosition(), CCreature::LookAtCameraDistance) &&
           creature.IsTargetInYawRange(object, halfArc) &&
           magnitudesqr(object->GetPosition() - creature.GetPosition()) <= range * range;
}

CGameObject* FindNearestSight(const CCreature& creature, const CArea& area) {
    const Vector position = creature.GetPosition();
    // A creature other than the player is the nearest to itself.
    const unsigned nearestOther = creature.IsPlayer() ? 0 : 1;
    CCreature* other =
        FindCreature(area.GetNearest(position, ObjectType::Creature, GlanceRange, nearestOther));
    CGameObject* const candidates[] = {
        creature.IsPlayer() ? nullptr : Player(),
        other && other != &creature && !other->GetDead() ? other : nullptr,
        FindObject(area.GetNearest(position, ObjectType::ArtPlaceable, GlanceRange, 0)),
    };

    CGameObject* best = nullptr;
    float bestDistance = GlanceRange * GlanceRange;
    for (CGameObject* candidate : candidates) {
        // A missing candidate gets the best distance so far and so fails the strict comparison,
        // which keeps the yaw test from seeing null. On a tie the earlier candidate wins, the
        // player before other creatures.
        const float distance = candidate ? magnitudesqr(candidate->GetPosition() - position) : bestDistance;
        if (distance < bestDistance && creature.IsTargetInYawRange(candidate, false)) {
            best = candidate;
            bestDistance = distance;
        }
    }
    return best;
}

} // namespace

bool CCreature::LookAt(CObjectId target, float range, bool halfArc) {
    if (HasFlag(GameObjectFlag::Stunt) || (!GetBodyModel() && !GetHeadModel()))
        return false;
    // Passing the creature's own id is a way to lock the head: the id is stored, and the test
    // below then turns later targets away. An invalid id unlocks it again.
    if (!target.IsValid() || target == GetId()) {
        EndLookAt();
        m_oidLookAtTarget = target;
        return false;
    }
    if (m_oidLookAtTarget == GetId())
        return false;

    CGameObject* object = FindObject(target);
    const bool isCreature = object && object->AsCCreature();
    if (!CanSee(*this, object, range, halfArc) ||
        (isCreature ? !object->GetAnimBase() : !object->AsCArtPlaceable())) {
        EndLookAt();
        return false;
    }
    CZypObject* sight = object->GetAnimBase() ? object->GetAnimBase()->GetModel() : nullptr;
    if (!sight)
        return false;
    // The target passed its tests, so the answer is true although no head turns while this
    // animation plays.
    if (AnimationForbidsLooking(*this)) {
        EndLookAt();
        return true;
    }

    m_oidLookAtTarget = target;
    for (Gob* model : GetModels()) {
        // The animation gets a slightly wider arc than the appearance allows, for example 60 + 5 =
        // 65 degrees. Only a creature is looked at by its head part; a placeable has none to name.
        model->BeginLookAtAnimate(sight, isCreature ? m_sHeadTrackPart.CStr() : "", m_sHeadTrackPart.CStr(),
                                  m_fHeadArcH + ExtraYaw, m_fHeadArcV, EaseSeconds, range);
    }
    return true;
}

void CCreature::LookAtNearestObject() {
    if (GetDead()) {
        LookAt({});
        return;
    }
    const bool hasOpponent = m_TargetingSystem->GetMainCombatTarget().IsValid() ||
                             m_TargetingSystem->GetBackgroundCombatTarget().IsValid();
    // In a fight with an opponent the present look is left as it is, neither replaced nor ended.
    if ((IsInCombatMode() && hasOpponent) || !GetArea())
        return;
    if (const CGameObject* sight = FindNearestSight(*this, *GetArea()))
        LookAt(sight->GetId(), GlanceRange);
    else if (AnimationForbidsLooking(*this))
        LookAt({});
}

void CCreature::EndLookAt() {
    for (Gob* model : GetModels())
        model->EndLookAtAnimate();
}
