/*
 * Carries out the actions that place a creature somewhere else: jumps to a point or an object, and
 * the slide of a knockback. Both jumps fill in a Jump and hand it to Perform, which looks for a
 * landing place, moves and turns the creature, and lets it wait. ForceMoveToPoint builds the same
 * action nodes itself and runs them at once. A pushback advances by one step in each call and
 * clears its statuses when it ends, whether it arrived or was blocked.
 */
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CForcedAction.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/app/CAppBase.h"
#include "game/combat/CFocus.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/Arrivals.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCrust.h"
#include "game/creatures/Surroundings.h"
#include "game/world/CArea.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

constexpr float WideSearch = 20;
constexpr int32_t SearchSafely = 1;

struct Jump {
    Vector point;
    std::optional<Vector> facing; // nothing: the way that the jump goes
    float searchRadius;
    bool reachable; // no wall may lie between the point and the place that is found
    bool checkCombatAreas;
};

bool IsMovingInFight(CCreature& creature) {
    return creature.IsInCombatMode() && creature.m_pCombatAI->GetIsMoving(false);
}

// Without the hex grid check the wanted point is taken as it is. With it, any result but 1 refuses
// the jump. A fighter must also land inside the active combat areas, or his combat animation is
// reset and he stays where he is.
std::optional<Vector> FindLanding(CCreature& creature, const CArea& area, const Jump& jump) {
    Vector landing = jump.point;
    if (creature.CheckHexGrid() &&
        area.ComputeSafeLocation(jump.point, jump.searchRadius, &creature.GetPathInfo(), jump.reachable,
                                 &landing) != 1) {
        OutputDebugStringA("Jumping To Point:Cannot find safe point\n");
        return std::nullopt;
    }
    if (jump.checkCombatAreas && creature.IsInCombatMode() && !creature.IsPointInActiveCombatAreas(landing)) {
        if (creature.m_pCombatAnimation)
            creature.m_pCombatAnimation->Reset();
        return std::nullopt;
    }
    return landing;
}

// The path is forgotten and the animation paused before a landing is sought, so a jump that fails
// has still stopped the creature.
ActionResult Perform(CCreature& creature, const Jump& jump, uint16_t group) {
    constexpr float SecondsToSettle = 0.75f;
    const CArea* area = creature.GetArea();
    if (!area)
        return ACTION_FAILED;
    creature.ForgetPath();
    creature.SetPauseAnimation();
    const std::optional<Vector> landing = FindLanding(creature, *area, jump);
    if (!landing)
        return ACTION_FAILED;

    // Worked out before the move: afterwards the creature stands on the landing place and the
    // difference would be zero.
    const Vector facing = jump.facing.value_or(*landing - creature.GetPosition());
    creature.SetPositionFar(*landing, true);
    if (IsMovingInFight(creature) && creature.m_pAnimBase)
        ShowTeleport(creature);
    creature.UpdateSubareasOnJumpPosition(*landing, area->GetId());
    creature.SetOrientation(facing, true);
    // The wait goes to the front of the queue under the jump's own group id.
    creature.m_pAI->AddActionToFront(ActionId::Wait, group, SecondsToSettle, CGameObject_AI::NoSignalLimit);
    return ACTION_COMPLETE;
}

void AimAtPlaceable(const CGameObject& placeable, Jump& jump) {
    constexpr float StepBack = 1.2f;
    const Vector position = placeable.GetPosition(), front = placeable.GetOrientation();
    Vector walkTo{};
    if (!placeable.GetActionPoint(position - front, walkTo))
        walkTo = position;
    // For a placeable at (10, 10) with the front (0, 1) and no action point, the creature is sent
    // to (10, 8.8). Its facing is (0, -1.2), which points away from the placeable.
    jump.point = walkTo - front * StepBack;
    jump.facing = jump.point - position;
}

// In focus mode the slide keeps pace with the slowed animation.
float SlideFactor(const CCreature& creature) {
    if (!App().IsInFocusMode())
        return 1;
    if (creature.GetStatus(Status::Debilitated))
        return creature.m_cFocus->m_fFocusTimeFactor;
    const char* name = nullptr;
    float time = 0, length = 0, speed = 0;
    int flags = 0;
    Gob* body = creature.GetBodyModel();
    return body && body->GetCurrentAnimationState(&name, &time, &length, &flags, &speed)
               ? speed * creature.m_fTimeFactor
               : 1;
}

ActionResult Slide(CCreature& creature, const Vector& goal, float speed) {
    constexpr float LeastShareOfStep = 0.85f, Arrival = 0.25f;
    CKnockbackInfo& push = *creature.m_pKnockbackInfo;
    // The end of the knockback animation ends the slide, even short of the goal.
    if (push.m_nAnimation != CKnockbackInfo::NoAnimation &&
        !creature.m_pCombatAnimation->IsAnimationPlaying())
        return ACTION_COMPLETE;

    const float step = speed * SecondsOfStep() * SlideFactor(creature);
    const Vector from = creature.GetPosition();
    const Vector next = from + normalize(goal - from) * step;
    if (push.RingOutAtEdge(next))
        return ACTION_COMPLETE;
    // A creature that gets less than 85 percent of its step has been blocked. With a step of 0.2,
    // moving 0.15 is below 0.17 and fails.
    if (!creature.SetPrecalculatedPosition(next) ||
        magnitude(creature.GetPosition() - from) < LeastShareOfStep * step)
        return ACTION_FAILED;
    const Vector rest = goal - creature.GetPosition();
    // Arrived within 0.25 of the goal, or already past it: then the rest of the way points against
    // the push.
    return magnitude(rest) <= Arrival || dot(push.m_vDirection, rest) < 0 ? ACTION_COMPLETE
                                                                          : ACTION_IN_PROGRESS;
}

// The creature has flown into something, and drops there.
void StopShort(CCreature& creature) {
    constexpr float Near = 1.5f, ShortPush = 1, ShareOfShortPush = 0.2f;
    CKnockbackInfo& push = *creature.m_pKnockbackInfo;
    const float flown = magnitude(creature.GetPosition() - push.m_vStart);
    // A push of 3 counts as stopped short if it ended within 1.5. For a push of 1 or less that
    // would always hold, so the limit there is a fifth of its length: 0.1 for a push of 0.5.
    if (flown <= Near && (push.m_fDistance > ShortPush || flown <= ShareOfShortPush * push.m_fDistance))
        push.m_bStoppedShort = true;

    CCrustEffect::Create(CreatureCrust::SlideDust, creature.GetId(), EffectLodability::Lodable,
                         CCrustEffect::DurationOfAnimation);
    creature.m_pCombatAnimation->ResetExcludingMeta(true);
    push.SetMoving(false);
    creature.m_pCombatAnimation->FinishKnockdownAnimation();
}

} // namespace

ActionResult CCreature::AIActionJumpToPoint(CAIActionNode& node) {
    // These are places in the node's list of parameters. The point takes up 0 to 2, so the area
    // follows at 3 and the rest run from 4 to 9. ForceMoveToPoint fills its node in the same
    // order.
    enum { Point = 0, Area = 3, SafeSearch, Radius, FacingX, FacingY, StrictPlacement, CheckCombatAreas };
    constexpr float UsualRadius = 3;

    const Vector facing{node.GetFloat(FacingX, GetOrientation().x),
                        node.GetFloat(FacingY, GetOrientation().y), 0};
    // One component with the special value is enough to give up the facing. A node without any
    // facing keeps the creature's present one.
    const bool facesTheJump = facing.x == FaceTheJump || facing.y == FaceTheJump;
    const Jump jump{
        .point = node.GetVector(Point),
        .facing = facesTheJump ? std::nullopt : std::optional(facing),
        .searchRadius = node.GetFloat(Radius, UsualRadius),
        .reachable = node.GetInteger(SafeSearch, SearchSafely) != 0 ||
                     (IsPlayer() && node.GetInteger(StrictPlacement) != 0),
        .checkCombatAreas = node.GetInteger(CheckCombatAreas) != 0,
    };
    return Perform(*this, jump, node.m_nGroupId);
}

ActionResult CCreature::AIActionJumpToObject(CAIActionNode& node) {
    enum { Object, SafeSearch };
    CGameObject* object = FindObject(node.GetObjectID(Object));
    if (!object || !object->GetArea() || !object->GetCGameObject_Positional())
        return ACTION_FAILED;

    // A waypoint lends its own orientation; for other objects the creature keeps its facing,
    // unless AimAtPlaceable replaces it below.
    Jump jump{
        .point = object->GetPosition(),
        .facing = object->AsCWaypoint() ? object->GetOrientation() : GetOrientation(),
        .searchRadius = WideSearch,
        .reachable = node.GetInteger(SafeSearch, SearchSafely) != 0,
        .checkCombatAreas = IsMovingInFight(*this),
    };
    if (object->AsCArtPlaceable())
        AimAtPlaceable(*object, jump);
    const ActionResult result = Perform(*this, jump, node.m_nGroupId);
    if (result == ACTION_COMPLETE) {
        CExoString line;
        line.Format("Jumping To Point:Found safe point at %f %f\n", GetPosition().x, GetPosition().y);
        OutputDebugStringA(line.CStr());
    }
    return result;
}

// A valid target object wins, and the target point is then ignored. The result of the jump is not
// passed on, so a caller can't tell whether it succeeded.
void CCreature::ForceMoveToPoint(const CForcedAction& action) {
    if (action.m_oidTargetObject.IsValid()) {
        CAIActionNode jump(ActionId::JumpToObject, action.m_nGroupId, action.m_oidTargetObject, SearchSafely);
        AIActionJumpToObject(jump);
    } else {
        CAIActionNode jump(ActionId::JumpToPoint, action.m_nGroupId, action.m_vTarget, action.m_oidTargetArea,
                           SearchSafely, WideSearch);
        AIActionJumpToPoint(jump);
    }
}

ActionResult CCreature::AIActionPushbackToPoint(CAIActionNode& node) {
    enum { Point = 0, Speed = 3 };
    const auto kind = m_pKnockbackInfo->m_nKind;
    const bool flies = kind == ElementKind::Knockback || kind == ElementKind::KnockbackFront;

    ActionResult result = ACTION_COMPLETE;
    // A dead or dying creature is still carried on by the two flying kinds. For other kinds the
    // result stays ACTION_COMPLETE and the push ends at once.
    if (m_pCombatAnimation && (flies || !IsDeadOrDying()))
        result = Slide(*this, node.GetVector(Point), node.GetFloat(Speed));
    if (result == ACTION_IN_PROGRESS)
        return result;

    // Just a blocked Knockback of a creature with at least 1 health left is broken off here. The
    // action still reports that it failed.
    if (result == ACTION_FAILED && kind == ElementKind::Knockback && m_pCombatAnimation && !IsDeadOrDying() &&
        m_fHealth >= 1)
        StopShort(*this);
    // Reached once the push is over, however it ended. While it is in progress the statuses stay,
    // and KnockedBack keeps MayTurnToTarget from turning the creature.
    SetStatus(Status::KnockedBack, false);
    SetStatus(Status::ReactingToDamage, false);
    if (kind == ElementKind::KnockbackSlide)
        CreatureCrust::Finish(CreatureCrust::SlideDust, GetId());
    ForgetPath();
    return result;
}
