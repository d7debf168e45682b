/*
 * Keeps the plans as a stack and carries out at most one step per call.
 * SendNextElementToCombatAnimationSystem has the AI decide when nothing is planned or a status was
 * gained, waits until the creature is ready for the newest step, and may put a movement on top of
 * an attack that is out of reach. It then pops that step and hands it on by type, while a movement
 * becomes a destination for the AI to walk to. Queue and AI share state both ways: the queue sets
 * the AI's state, movement and line-of-sight flags, and the AI pushes the steps.
 */
#include "game/combat/ai/CCombatAIQueue.h"

#include "engine/animation/Random.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/AITables.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/ai/Probabilities.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"
#include "game/world/paths/CGrid.h"

#include <algorithm>

namespace {

constexpr size_t MostSteps = 10;
// An attack may start up to about 31 degrees off the direction to the target.
constexpr float CosineOfAttackAngle = 0.86f;

constexpr float BlindStep = 1;
// Half of all approaches go on by up to this much, so that a group doesn't stop in one ring.
constexpr float LongestOvershoot = 4;
// A gap that is too small by no more than this is put up with, which spares the creature tiny
// steps back.
constexpr float MinimumRangeSlack = 0.5f;
// Moves that reach further than this need a free way to the target.
constexpr float RangedMoveReach = 10;
constexpr float CrowdedRange = 1.5f;
constexpr float SidestepBeyondSpace = 0.5f;
constexpr float RollsAfterAreaAttackBeyond = 5;

constexpr int LeastHealing = 2;
// At any frame rate, foes think and count so often.
constexpr float ThoughtsPerSecond = 30;

constexpr float PathArrivalDistance = 10;
constexpr float PathForcedAfterSeconds = 10;
constexpr int UsualWalkAnimation = -1;
constexpr int PathCostLimit = 50;

} // namespace

void CCombatAIQueue::Push(const CCombatAIElement& step) {
    m_lstSteps.push_back(step);
    CleanCombatQueue();
}

void CCombatAIQueue::RemoveAllOfType(AIStepType type) {
    std::erase_if(m_lstSteps, [type](const CCombatAIElement& step) { return step.m_nType == type; });
}

// The newest step is at the back, so the surplus is cut from the front: with eleven steps, the one
// planned first is lost.
void CCombatAIQueue::CleanCombatQueue() {
    if (m_lstSteps.size() > MostSteps)
        m_lstSteps.erase(m_lstSteps.begin(), m_lstSteps.end() - MostSteps);
}

// More than a query: GetIsMoving(true) stops a creature that is being hit. The tests
// short-circuit, so that doesn't happen while recovery frames are left.
bool CCombatAIQueue::IsCreatureReady() {
    return m_creature.m_nRecoveryFramesLeft == 0 && !m_ai.GetIsMoving(true) &&
           !m_creature.GetStatus(Status::Blocking) && !m_ai.GetIdle() &&
           !m_creature.GetStatus(Status::Debilitated) && !m_creature.GetStatus(Status::Turning);
}

bool CCombatAIQueue::CanQueueMove() {
    // Taken before the decision, which comes even when the creature isn't ready. The new plans
    // then wait in the queue for a later call.
    const bool ready = IsCreatureReady();
    // During a style switch no decision is made, and m_bStatusChanged stays set until one is.
    if ((IsEmpty() || m_ai.m_bStatusChanged) && !m_creature.GetStatus(Status::SwitchingStyle)) {
        m_ai.TakeCombatDecision();
        m_ai.m_bStatusChanged = false;
    }
    // The decision may have planned nothing, so emptiness is tested again before Newest() is used.
    if (!ready || IsEmpty() || m_creature.m_pAI->GetCurrentActionId() != ActionId::None)
        return false;

    const bool animating = m_creature.m_pCombatAnimation->IsAnimationPlaying();
    switch (Newest().m_nType) {
    case AIStepType::Movement:
    case AIStepType::Idle:
        // A hit makes the planned step or pause pointless. This call still sends nothing, since
        // the animation is playing.
        if (animating && m_ai.IAmBeingDamaged())
            DropNewest();
        return !animating;
    case AIStepType::SpecialAnimation:
        return CanStartSpecialAnimation();
    case AIStepType::Heal:
        if (!m_creature.GetStatus(Status::HealingWithChi))
            return true;
        // The creature is healing already. If the step stayed on top, it would hold up those below
        // it.
        DropNewest();
        return false;
    case AIStepType::Attack:
        // The facing is tested last, because a failed test makes the creature turn, which mustn't
        // happen during an animation.
        return !animating && ValidOrientation();
    }
    return true;
}

bool CCombatAIQueue::CanStartSpecialAnimation() {
    if (m_creature.GetStatus(Status::KnockedBack) || m_creature.GetStatus(Status::GettingUp)) {
        // A block or evasion planned before the fall is given up, not saved for afterwards.
        DropNewest();
        return false;
    }

    // An evasion breaks off the reaction to a hit, but waits for anything else.
    CCombatAnimation& animation = *m_creature.m_pCombatAnimation;
    if (Newest().IsEvasion() && animation.IsAnimationPlaying()) {
        if (!m_creature.GetStatus(Status::ReactingToDamage))
            return false;
        animation.Reset();
    }
    if (animation.m_bComboWindow)
        animation.CountDownDelay(true);
    return true;
}

// False leaves the attack queued and starts a turn, so a later call tries again. A target at 45
// degrees gives a dot product of about 0.71, below 0.86, and causes a turn. Against the player the
// angle isn't tested.
bool CCombatAIQueue::ValidOrientation() {
    CCreature* target = MainTargetOf(m_creature);
    if (!target || target->IsPlayer())
        return true;
    const Vector toTarget = normalize(target->GetPosition() - m_creature.GetPosition());
    if (dot(normalize(m_creature.GetOrientation()), toTarget) >= CosineOfAttackAngle)
        return true;
    m_creature.ReorientToCombatTarget(target, true, false);
    return false;
}

void CCombatAIQueue::SendNextElementToCombatAnimationSystem() {
    if (!m_creature.m_pCombatAnimation || !CanQueueMove() || IsEmpty())
        return;
    // The step stays in the queue until the camera has finished.
    if (m_creature.GetStatus(Status::CombatCameraTransition))
        return m_creature.m_pCombatAnimation->PlayReadyAnimation();

    // The exchange clears the flag, so each area attack that earned a roll gets just one.
    if (std::exchange(m_bClearEvasion, false))
        m_ai.DoEvasion(EvasiveMove::Roll);
    if (m_ai.m_nRankFocus != 0)
        m_ai.VerifyFocusMode();
    // This may lay a movement over the attack or empty the queue, so everything below must look at
    // the newest step afresh.
    VerifyNextMovePosition();
    if (IsEmpty())
        return;

    if (m_ai.m_nState == CombatAIState::Move && !NewestIs(AIStepType::Movement))
        m_ai.ResetCombatAnimation();
    // Must come before the step is popped, because it reads the newest one. Any other type of step
    // clears m_bMoving.
    m_ai.m_bMoving = CalculateDesiredPosition();
    if (m_ai.m_bMoving)
        m_ai.m_nState = CombatAIState::Move;

    // The step is used up first, because an animation that starts may change the plans.
    const CCombatAIElement step = Newest();
    // An attack with the value 3 is sent three times: the value goes to 2, then to 1, and the
    // third time the step is dropped. Between two of these, other steps may be pushed on top.
    if (step.m_nType == AIStepType::Attack && step.m_fValue >= 2)
        --m_lstSteps.back().m_fValue;
    else
        DropNewest();
    Send(step);
}

void CCombatAIQueue::Send(const CCombatAIElement& step) {
    switch (step.m_nType) {
    // CalculateDesiredPosition has already set the destination, so there is nothing to play.
    case AIStepType::Movement:
        return;
    case AIStepType::SpecialAnimation:
        return SendSpecialAnimation(step);
    case AIStepType::Idle:
        return SendIdle(step);
    case AIStepType::Heal:
        return SendHeal(step);
    case AIStepType::Attack:
        return SendAttack(step);
    }
}

void CCombatAIQueue::SendSpecialAnimation(const CCombatAIElement& step) {
    m_ai.m_nState = CombatAIState::Block;
    // Negative ids are values of EvasiveMove, not rows of the animation table.
    if (step.IsEvasion())
        return m_ai.QueueEvasion(static_cast<EvasiveMove>(step.m_nId));

    if (step.m_nId == CombatAnim::Block)
        m_creature.m_nBlockAnimation = CombatAnim::Block;
    m_ai.m_nBlockFrames = FloatToInt(step.m_fValue);
    CCombatAnimation& animation = *m_creature.m_pCombatAnimation;
    // When the animation isn't accepted, no block has begun, so its length goes back to 0.
    if (!animation.QueueCombatAnimation(animation.MakeElement(step.m_nId, ElementKind::Block)))
        m_ai.m_nBlockFrames = 0;
}

void CCombatAIQueue::SendIdle(const CCombatAIElement& step) {
    const float frames = step.m_fValue * DifficultyRow().Float(DifficultyColumn::IdleFactor, 1);
    // The counter is unsigned, so a negative number would turn into an enormous pause.
    m_creature.m_nIdleFramesLeft = static_cast<uint32_t>(std::max(FloatToInt(frames), 0));
    m_ai.m_nState = CombatAIState::Idle;

    CCombatAnimation& animation = *m_creature.m_pCombatAnimation;
    if (step.m_nId == CCombatAI::ReadyStance)
        animation.PlayReadyAnimation();
    else
        animation.QueueCombatAnimation(animation.MakeElement(step.m_nId, ElementKind::EffectReaction));
}

void CCombatAIQueue::SendHeal(const CCombatAIElement& step) {
    const auto base = static_cast<float>(m_creature.GetHealthBase());
    // Never more than what is missing. With a base of 100, a health of 80.5 and a step of 30, the
    // amount is 100 - 80 = 20. If the style restores a tenth of the base per second, that is a
    // third of a point per thought, and the healing lasts about 60 frames.
    const float amount = std::min(base - std::trunc(m_creature.m_fHealth), step.m_fValue);
    const CStyleDescriptor& style = *m_creature.GetCurrentStyleDescriptor();
    const float healthPerThought = style.m_fHealSpeed / Percent * base / ThoughtsPerSecond;
    // The step has been popped already, so a refused heal is simply lost. The test of
    // healthPerThought also guards the division below. The whole points of chi must exceed the
    // full price, not just equal it.
    if (!m_ai.m_bTargeted || amount < LeastHealing || healthPerThought <= 0 ||
        std::trunc(m_creature.m_fChi) <= amount * style.m_fChiHealCost)
        return;

    m_creature.SetStatus(Status::HealingWithChi, true);
    m_creature.m_nHealFramesLeft = static_cast<uint32_t>(FloatToInt(amount / healthPerThought));
    m_ai.m_nState = CombatAIState::Heal;
}

void CCombatAIQueue::SendAttack(const CCombatAIElement& step) {
    m_ai.m_nState = CombatAIState::Attack;
    // A move that the creature can't pay for is used up all the same, and the state remains
    // Attack.
    if (!m_ai.CanExecuteMove(step.m_nId))
        return;
    Combat().m_pCombatStyles->ExecuteMoveByLineNumber(step.m_nId, &m_creature);
    // With an attack made, VerifyNextMovePosition may step back for room once more.
    m_bAttackSent = true;
    m_bBackedOff = false;
    m_ai.m_bCheckLineOfSight = false;
    m_bClearEvasion = CheckClearEvasion(step.m_nId);
}

// The chance is drawn last, only for an attack with both buttons from a gap of more than 5.
bool CCombatAIQueue::CheckClearEvasion(int move) const {
    const CMoveStorage* row = FindStyleMove(m_creature.GetCurrentStyle(), move);
    return m_ai.m_fGap > RollsAfterAreaAttackBeyond && row && row->m_nButtons == MoveButton::BothAttacks &&
           CCombatAI::ThrowPercent(m_ai.m_nRankEvadeChance);
}

bool CCombatAIQueue::CalculateDesiredPosition() {
    if (!NewestIs(AIStepType::Movement))
        return false;
    const CCombatAIElement step = Newest();
    auto kind = static_cast<MoveKind>(step.m_nId);
    // Walking to a position is exempt from the minimum length, as its m_fValue isn't what sets the
    // goal.
    if (kind < MoveKind::ToPosition || kind > MoveKind::Right ||
        (kind != MoveKind::ToPosition && step.m_fValue < m_ai.GetMinimalStep()))
        return false;

    const Vector facing = normalize(m_creature.GetOrientation());
    // Captures `kind` by reference, so after the change to Left below it yields the end of the
    // leftward step.
    const auto stepEnd = [&] {
        return m_creature.GetPosition() + StepDirection(kind, facing) * step.m_fValue;
    };
    // A step back that would leave the combat areas becomes one of the same length to the left.
    if (kind == MoveKind::Away && !m_creature.IsPointInActiveCombatAreas(stepEnd()))
        kind = MoveKind::Left;
    if (kind == MoveKind::ToPosition)
        WalkPathTo(step.m_vPosition);

    // A zero vector means that no position was given, and the end follows from direction and
    // distance.
    m_ai.m_vDesiredPos = step.m_vPosition != Vector{} ? step.m_vPosition : stepEnd();
    m_ai.m_nMoveKind = kind;
    m_ai.m_vMoveFacing = facing;
    return true;
}

// A point outside the grid counts as blocked.
void CCombatAIQueue::WalkPathTo(const Vector& point) {
    const CGrid& grid = ActiveArea()->GetGrid();
    if (grid.GetCost(grid.GetCellAtPoint(point.x, point.y)) >= Cost_Blocked)
        return;

    // A wandering creature walks right up to the point and has no target; otherwise the path ends
    // at PathArrivalDistance. Neutral creatures get no time limit.
    const bool wandering = m_creature.GetStatus(Status::MovingToWait);
    m_creature.AddMoveToPointAction(
        NewActionGroup, point, wandering ? CObjectId() : m_creature.m_TargetingSystem->m_oidTarget,
        MoveMode::Run, wandering ? 0 : PathArrivalDistance,
        m_creature.GetIsNeutral() ? 0 : PathForcedAfterSeconds, UsualWalkAnimation, PathCostLimit);
}

// Puts a movement before an attack that can't be made from where the creature stands.
void CCombatAIQueue::VerifyNextMovePosition() {
    // After stepping back, the creature attacks from where it is, even if still too near. Without
    // this it could back off again and again and never strike.
    if (!NewestIs(AIStepType::Attack) || m_ai.GetIsMoving(false) || (m_bBackedOff && !m_bAttackSent))
        return;

    const int style = m_creature.GetCurrentStyle();
    const CStyleStorage* moves = FindStyleMoves(style);
    const int animation = moves ? moves->GetAnimationOfMove(Newest().m_nId) : -1;
    if (animation < 0) {
        // Without an animation there is no reach to compare, so all plans go and a short approach
        // replaces them.
        RemoveAll();
        return m_ai.MoveCloser(BlindStep);
    }

    const float gap = m_ai.m_fGap;
    const float furthest = m_ai.GetMoveMaxRange(animation, style);
    const float nearest = m_ai.GetMoveMinRange(animation, style);
    // With a gap of 8 and a reach of 5 the approach is 3 long, plus up to 4 in half of the cases.
    // The attack stays underneath and is checked again afterwards.
    if (gap > furthest) {
        const float overshoot =
            CCombatAI::ThrowCoin(CCombatAI::EvenChance) ? RandomUpToOne() * LongestOvershoot : 0;
        return m_ai.MoveCloser(gap - furthest + overshoot);
    }
    // For a nearest range of 3, a gap of 2.7 is accepted, while at 2.4 the creature backs off by
    // 0.6.
    if (gap < nearest - MinimumRangeSlack) {
        m_bBackedOff = true;
        m_bAttackSent = false;
        return m_ai.MoveAway(nearest - gap);
    }

    const CCreature* target = m_ai.GetTarget();
    if (furthest > RangedMoveReach && target && !IsWayFreeTo(m_creature, *target)) {
        // Plans the approach as far as the nearest range, but the flag lets it end as soon as the
        // target is in sight.
        m_ai.MoveCloser(gap - nearest);
        m_ai.m_bCheckLineOfSight = true;
    }
    if (!m_ai.m_bCheckLineOfSight && !m_ai.m_bFled)
        MakeRoomForAttack();
}

// Friends and neutral creatures that stand too close are avoided; enemies don't count. The step
// goes on top of the attack, which follows it.
void CCombatAIQueue::MakeRoomForAttack() {
    CCreature* other = m_ai.GetClosestCreature(CrowdedRange);
    const TargetValidity rating = m_creature.m_TargetingSystem->GetCombatTargetValidity(other, false);
    if (!other || (rating != TargetValidity::Friendly && rating != TargetValidity::Neutral))
        return;

    // In the background, half of the crowded attacks are given up instead.
    if (!m_ai.m_bTargeted && CCombatAI::ThrowCoin(CCombatAI::EvenChance))
        return DropNewest();
    // With a personal space of 0.5, the other 1.2 away and a draw of 0.5, the step is 0.5 + 0.5 +
    // 0.6 = 1.6 long.
    m_ai.Rotate(m_creature.GetPersonalSpace() + SidestepBeyondSpace +
                    DistanceBetween(m_creature, *other) * RandomUpToOne(),
                m_ai.SideAwayFrom(*other) == MoveKind::Left);
    // While this is set, VerifyNextMovePosition doesn't ask for room again.
    m_ai.m_bFled = true;
}
