/*
 * Moves a creature through its area, be it a step, a far jump or movement that comes from its
 * animation. AnimateGob compares the model's position with the creature's and, where they differ,
 * has SetPrecalculatedPosition try the way through the movement system. That ends in SetPosition,
 * which asks the triggers and may turn a shove over an edge into a ring-out. The creature's
 * position decides, and the model is set to it afterwards. SetPosition can refuse a step, while
 * SetPositionFar places the creature first and then brings the trigger list up to date.
 */
#include "engine/objects/PartCollision.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationSystem.h"
#include "game/animation/CMoveData.h"
#include "game/animation/CMovementSystem.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCdFighter.h"
#include "game/creatures/CCreature.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/world/CArea.h"
#include "game/world/CRules.h"
#include "game/world/ground/SurfaceMaterials.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

#include <algorithm>

namespace {

constexpr int FallOverEdge = 2; // the row of the table of ring-outs

// The room is the one the creature stands in now, and the target is looked up on that room's mesh.
// Without an active area or a room the answer is false, and the move goes on as an ordinary one.
bool IsPushedOverEdge(const CCreature& creature, const Vector& to) {
    if (creature.IsPlayer() ||
        (!creature.GetStatus(Status::KnockedBack) && !creature.GetStatus(Status::GettingUp)))
        return false;
    const CRoom* room = ActiveArea() ? ActiveArea()->GetRoom(creature.GetPosition()) : nullptr;
    return room && room->m_surfaceMesh.GetSurfaceMaterial(to) == RingOutSurface;
}

void Place(CGameObject_Positional& positional, const Vector& position, bool heightCheck) {
    if (heightCheck)
        positional.SetPositionWithHeightCheck(position, ActiveArea());
    else
        positional.SetPosition(position);
}

// The player moves only if a location was found that differs in x or y. A difference in height
// alone leaves him where he is.
void FreePlayer(CCreature& player, const CArea& area) {
    constexpr float Anywhere = 1000;
    const Vector position = player.GetPosition();
    Vector safe{};
    if (area.ComputeSafeLocation(position, Anywhere, &player.GetPathInfo(), false, &safe) == 1 &&
        (safe.x != position.x || safe.y != position.y))
        player.SetPosition(safe);
}

// The animation has moved the model. The creature follows as far as it may, and the model is put back there.
void FollowRootMotion(CCreature& creature) {
    CAnimBaseHead& models = *creature.m_pAnimBase;
    const CArea* area = creature.GetArea();
    // This is the way back: if the step ends where there is no ground, creature and model both
    // return here.
    const Vector before = creature.GetPosition();
    // The movement system would fetch a body that has sunk beyond an edge back to the ground.
    if (creature.IsDeadOrDying() && area && area->ComputeHeight(before) == NoHeight) {
        models.SetPosition(before);
        return;
    }
    const CAnimation* animation = Animations().GetCurrentAnimation(&creature);
    const bool staysPut =
        animation && g_pRules->m_animations.GetIgnoreWalkmesh(animation->m_nAnimationId, &creature);

    // Given a result pointer, SetPrecalculatedPosition tries the way without moving the creature,
    // so an animation that ignores the walkmesh leaves it in place. The point itself isn't used;
    // the model then differs from the creature and is put back below.
    Vector reachable{};
    const bool moved =
        creature.SetPrecalculatedPosition(models.GetPosition(), staysPut ? &reachable : nullptr);
    // A trigger or a fall may have taken the models away.
    if (creature.m_pAnimBase.get() != &models)
        return;
    // SetPrecalculatedPosition returns true even if SetPosition refused the step, so the positions
    // have to be compared as well.
    if (!moved || models.GetPosition() != creature.GetPosition()) {
        if (creature.IsPlayer() && area)
            FreePlayer(creature, *area);
        models.SetPosition(creature.GetPosition());
    }
    if (area && area->ComputeHeight(creature.GetPosition()) == NoHeight) {
        creature.SetPosition(before);
        models.SetPosition(before);
    }
}

} // namespace

// Returns true for a ring-out although only the effect is applied and the position stays. After an
// ordinary move the result tells whether there is a model, so a creature without one gets false
// though it has moved.
bool CCreature::SetPosition(const Vector& position, bool heightCheck) {
    // A creature already in ring-out passes by the triggers and the height check, and the effect
    // isn't applied a second time.
    if (GetStatus(Status::RingOut)) {
        heightCheck = false;
    } else if (IsPushedOverEdge(*this, position)) {
        ApplyEffect(CCampaign::Create2DAEffect(EffectRow::RingOut, FallOverEdge));
        return true;
    } else if ((GetStatus(Status::Debilitated) && !GetStatus(Status::KnockedBack)) ||
               !UpdateSubareasOnMoveTo(GetPosition(), position, false)) {
        return false;
    }
    Place(m_cPositional, position, heightCheck);
    // The height check may have changed the position, so the model takes GetPosition and not the
    // argument.
    if (m_pAnimBase)
        m_pAnimBase->SetPosition(GetPosition());
    return m_pAnimBase != nullptr;
}

// Nothing can refuse this move: neither status nor edge is tested, and the answer of the triggers
// is dropped. The last position is the one asked for, before any correction of height.
void CCreature::SetPositionFar(const Vector& position, int heightCheck) {
    const Vector from = GetPosition(), asked = position;
    ForgetPath();
    Place(m_cPositional, asked, heightCheck != 0);
    if (m_pAnimBase)
        m_pAnimBase->SetPositionFar(GetPosition());
    m_vLastPosition = asked;
    UpdateSubareasOnMoveTo(from, GetPosition(), true);
}

// The return value tells whether the movement system found a move, which may end short of the
// goal. With a result pointer the end point is only handed back; without one the creature is sent
// there.
bool CCreature::SetPrecalculatedPosition(const Vector& goal, Vector* result) {
    constexpr float LineTestHeight = 0.5f;
    if (!GetArea())
        return false;
    CMoveData move(GetArea());
    move.m_pPathInfo = &GetPathInfo();
    move.m_fPersonalSpace = m_fPersonalSpace;
    move.m_fLineTestHeight = LineTestHeight;
    move.m_oidObject = GetId();
    move.m_vPosition = GetPosition();
    move.m_vTargetPosition = goal;
    move.SetBlockingMaterialMask(Blocking_NonDrivable);
    move.SetNonBlockingMaterialMask(Blocking_NoneWhileDriving);
    if (IsPlayer())
        move.SetTestTriggers(true);
    if (!CMovementSystem::Move(move))
        return false;
    if (result)
        *result = move.m_vPosition;
    else
        SetPosition(move.m_vPosition, false);
    return true;
}

// All or nothing: if one trigger refuses to be left or entered, the trigger list stays as it was
// and the caller must not move. With noIntersect only the end point counts, not the triggers
// crossed on the way.
bool CCreature::UpdateSubareasOnMoveTo(Vector from, Vector to, bool noIntersect) {
    const CArea* area = ActiveArea();
    if (!area)
        return false;
    std::vector<CObjectId> left = m_pTriggerList->m_triggers, entered;
    bool changed = area->ResolveSubAreaTransitions(to, left, entered);
    if (!noIntersect)
        changed |= area->ResolveSubAreaTransitionsIntersect(from, to, left, entered);
    if (!changed)
        return true;
    if (!AllAllow(left, &CTrigger::IsExitable, GetId()) ||
        !AllAllow(entered, &CTrigger::IsEnterable, GetId()))
        return false;
    m_pTriggerList->HandleSubAreaStateChanges(entered, left);
    return true;
}

// A jump doesn't ask the triggers for leave. An id that isn't an area gives an empty list of
// subareas.
bool CCreature::UpdateSubareasOnJumpPosition(Vector point, CObjectId area) {
    CGameObject* object = FindObject(area);
    const CArea* destination = object ? object->AsCArea() : nullptr;
    return m_pTriggerList->HandleSubAreaStateChanges(destination ? destination->InSubAreas(point)
                                                                 : std::vector<CObjectId>());
}

void CCreature::AnimateGob() {
    if (!GetBodyModel() || HasFlag(GameObjectFlag::Stunt))
        return;
    if (m_pAnimBase->GetPosition() != GetPosition())
        FollowRootMotion(*this);
    // Following the animation can take the model away, so it is asked for again.
    if (GetBodyModel())
        FollowModelsFacing();
}

// A foot is the far end of the shin's capsule. Without a fighter or such a capsule it is a point
// half an orientation ahead: from (10, 4) with orientation (1, 0) that is (10.5, 4).
Vector CCreature::GetFootPosition(ECreatureFootstep foot) const {
    constexpr float StepLength = 0.5f;
    if (m_pCdFighter && (foot == ECreatureFootstep::Left || foot == ECreatureFootstep::Right)) {
        const std::span<PartCollision* const> parts = m_pCdFighter->GetColliders();
        const int shin = foot == ECreatureFootstep::Left ? Limb::LeftShin : Limb::RightShin;
        if (const PartCollisionCapsule* capsule =
                shin < std::ssize(parts) ? parts[shin]->AsPartCollisionCapsule() : nullptr)
            return capsule->GetEnd2();
    }
    return GetPosition() + GetOrientation() * StepLength;
}
