#include "engine/FrameGlobals.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartCollision.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationSystem.h"
#include "game/animation/CMoveData.h"
#include "game/animation/CMovementSystem.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCdFighter.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CCreature.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CRules.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

#include <algorithm>
#include <array>

namespace {

constexpr int RingOutMaterial = 22; // the row of the table of surface materials
constexpr int FallOverEdge = 2;     // the row of the table of ring-outs

// Of the collision tree.
constexpr size_t LeftShin = 5, RightShin = 7;

bool IsPushedOverEdge(const CCreature& creature, const Vector& to) {
    if (creature.IsPlayer() ||
        (!creature.GetStatus(Status::KnockedBack) && !creature.GetStatus(Status::GettingUp)))
        return false;
    const CRoom* room = ActiveArea() ? ActiveArea()->GetRoom(creature.GetPosition()) : nullptr;
    return room && room->m_surfaceMesh.GetSurfaceMaterial(to) == RingOutMaterial;
}

void Place(CGameObject_Positional& positional, const Vector& position, bool heightCheck) {
    if (heightCheck)
        positional.SetPositionWithHeightCheck(position, ActiveArea());
    else
        positional.SetPosition(position);
}

// Triggers that have gone refuse nothing.
bool AllAllow(const std::vector<CObjectId>& triggers, bool (CTrigger::*allows)(CObjectId) const,
              CObjectId mover) {
    return std::ranges::all_of(triggers, [&](CObjectId id) {
        CGameObject* object = FindObject(id);
        const CTrigger* trigger = object ? object->AsCTrigger() : nullptr;
        return !trigger || (trigger->*allows)(mover);
    });
}

void FreePlayer(CCreature& player, const CArea& area) {
    constexpr float Anywhere = 1000;
    const Vector position = player.GetPosition();
    Vector safe{};
    if (area.ComputeSafeLocation(position, Anywhere, &player.GetPathInfo(), false, &safe) == 1 &&
        (safe.x != position.x || safe.y != position.y))
        player.SetPosition(safe);
}

// The player, while the leap of an evasion carries him through a fight.
const CPlayerCreature* AsLeapingPlayer(CCreature& creature) {
    const CPlayerCreature* player = creature.AsCPlayerCreature();
    return player && player->m_pCombatAnimation &&
                   player->m_pCombatAnimation->GetCurrentAnimationType() == ElementKind::Evasion
               ? player
               : nullptr;
}

// The animation has moved the model. The creature follows as far as it may, and the model is put back there.
void FollowRootMotion(CCreature& creature) {
    CAnimBaseHead& models = *creature.m_pAnimBase;
    const CArea* area = creature.GetArea();
    const Vector before = creature.GetPosition();
    // The movement system would fetch a body that has sunk beyond an edge back to the ground.
    if (creature.IsDeadOrDying() && area && area->ComputeHeight(before) == NoHeight) {
        models.SetPosition(before);
        return;
    }
    const CPlayerCreature* leaper = AsLeapingPlayer(creature);
    const Vector animated = models.GetPosition();
    const Vector goal = leaper ? before + leaper->m_cEvasionCourse.Lead(animated - before) : animated;
    const CAnimation* animation = Animations().GetCurrentAnimation(&creature);
    const bool staysPut =
        animation && g_pRules->m_animations.GetIgnoreWalkmesh(animation->m_nAnimationId, &creature);

    Vector reachable{};
    const bool moved = creature.SetPrecalculatedPosition(goal, staysPut ? &reachable : nullptr);
    // A trigger or a fall may have taken the models away.
    if (creature.m_pAnimBase.get() != &models)
        return;
    if (!moved || models.GetPosition() != creature.GetPosition()) {
        // An evasion may lead closely past a foe, where no place counts as free.
        if (creature.IsPlayer() && area && !creature.GetStatus(Status::Evading))
            FreePlayer(creature, *area);
        models.SetPosition(creature.GetPosition());
    }
    if (area && area->ComputeHeight(creature.GetPosition()) == NoHeight) {
        creature.SetPosition(before);
        models.SetPosition(before);
    }
}

bool Falls(const CCreature& creature) {
    using enum ElementKind;
    constexpr std::array Kinds = {KnockbackFront, Knockback, KnockdownFront, Knockdown};
    return creature.IsDeadOrDying() ||
           (creature.m_pCombatAnimation &&
            std::ranges::find(Kinds, creature.m_pCombatAnimation->GetCurrentAnimationType()) != Kinds.end());
}

// A body is longer than it is wide: whoever falls against a wall slides off it, or his head and hat would
// lie in the wall.
void KeepHeadOutOfWalls(CCreature& creature) {
    constexpr float HatRadius = 0.3f, LineTestHeight = 0.5f, SlideSpeed = 3;
    const CArea* area = creature.GetArea();
    Gob* body = creature.GetBodyModel();
    Vector head{};
    if (!area || !body || !Falls(creature) || creature.GetStatus(Status::RingOut) ||
        creature.m_pAI->GetCurrentActionId() == ActionId::PushbackToPoint ||
        !body->GetPartPosition("headbone", &head, nullptr))
        return;

    const Vector from = creature.GetPosition();
    const Vector way{head.x - from.x, head.y - from.y, 0};
    const Vector crown = from + way + normalize(way) * HatRadius;
    CWalkHitInfo hit;
    hit.m_nBlockingMask = Blocking_NonDrivable;
    if (area->TestDirectLine(from, crown, 0, LineTestHeight, &hit, creature.GetId()) == Line_Free ||
        hit.m_eKind != WalkHitKind::Edge || FindCreature(hit.m_oidHitObject))
        return;
    const float depth = dot(hit.m_vHitPoint - crown, hit.m_vNormal);
    const Vector off = from + hit.m_vNormal * std::min(depth, SlideSpeed * DeltaT);
    // The dead slide also to the feet of the one who stands there.
    if (!creature.IsDeadOrDying())
        creature.SetPrecalculatedPosition(off);
    else if (area->ComputeHeight(off) != NoHeight)
        creature.SetPosition(off);
}

} // namespace

bool CCreature::SetPosition(const Vector& position, bool heightCheck) {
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
    if (m_pAnimBase)
        m_pAnimBase->SetPosition(GetPosition());
    return m_pAnimBase != nullptr;
}

void CCreature::SetPositionFar(const Vector& position, int heightCheck) {
    const Vector from = GetPosition(), asked = position;
    Place(m_cPositional, asked, heightCheck != 0);
    if (m_pAnimBase)
        m_pAnimBase->SetPositionFar(GetPosition());
    m_vLastPosition = asked;
    UpdateSubareasOnMoveTo(from, GetPosition(), true);
}

std::optional<Vector> CCreature::FindReachable(const Vector& from, const Vector& goal) {
    constexpr float LineTestHeight = 0.5f, SpacesDuringLeap = 0.5f;
    if (!GetArea())
        return std::nullopt;
    CMoveData move(GetArea());
    move.m_pPathInfo = &GetPathInfo();
    move.m_fPersonalSpace = m_fPersonalSpace;
    move.m_fLineTestHeight = LineTestHeight;
    move.m_oidObject = GetId();
    move.m_vPosition = from;
    move.m_vTargetPosition = goal;
    move.SetBlockingMaterialMask(Blocking_NonDrivable);
    move.SetNonBlockingMaterialMask(Blocking_NoneWhileDriving);
    if (IsPlayer())
        move.SetTestTriggers(true);
    // A leap leads closer past others than anybody may stay.
    if (AsLeapingPlayer(*this))
        move.m_fShareOfSpaces = SpacesDuringLeap;
    return CMovementSystem::Move(move) ? std::optional(move.m_vPosition) : std::nullopt;
}

bool CCreature::SetPrecalculatedPosition(const Vector& goal, Vector* result) {
    const std::optional<Vector> reachable = FindReachable(GetPosition(), goal);
    if (!reachable)
        return false;
    if (result)
        *result = *reachable;
    else
        SetPosition(*reachable, false);
    return true;
}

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
    if (GetBodyModel())
        FollowModelsFacing();
    KeepHeadOutOfWalls(*this);
}

Vector CCreature::GetFootPosition(ECreatureFootstep foot) const {
    constexpr float StepLength = 0.5f;
    if (m_pCdFighter && (foot == ECreatureFootstep::Left || foot == ECreatureFootstep::Right)) {
        const std::span<PartCollision* const> parts = m_pCdFighter->GetColliders();
        const size_t shin = foot == ECreatureFootstep::Left ? LeftShin : RightShin;
        if (const PartCollisionCapsule* capsule =
                shin < parts.size() ? parts[shin]->AsPartCollisionCapsule() : nullptr)
            return capsule->GetEnd2();
    }
    return GetPosition() + GetOrientation() * StepLength;
}
