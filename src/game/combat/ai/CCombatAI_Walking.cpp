// Carrying a planned movement out, frame by frame.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/MoveDirection.h"
#include "game/combat/CCombat.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/ai/Probabilities.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CCreature.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>

namespace {

constexpr float UsualCombatSpeed = 2;
constexpr float RunsBeyond = 5;
// Lower than RunsBeyond on purpose of the comparison in GetCombatSpeed: a run begun at a way of 6
// goes on at 3, while a creature setting out at 3 walks.
constexpr float KeepsRunningBeyond = 0.5f;
constexpr float BulkySpace = 1;

// A walk starts this much faster than the style's speed and ends this much slower.
constexpr float TargetedSpeedSpread = 1.333f;
constexpr float BackgroundSpeedSpread = 1.5f;
constexpr float ShareOfWayPerStep = 0.05f;
constexpr float FurthestFromTarget = 21;
constexpr float StepTolerance = 0.01f;
// The cosine of 60 degrees.
constexpr float CosineOfLargestTurn = 0.5f;
// The cosine of about 14 degrees.
constexpr float CosineToSetOut = 0.97f;

// Obstacles are passed along a path only on long ways.
constexpr float LongWay = 4;
constexpr float FarTarget = 6;
constexpr float ChanceOfDetour = 0.95f;
constexpr int DetourKinds = 3;
// RandomInteger leaves out the upper end, so the detour is 0, 1 or 2 long before the personal
// space is added.
constexpr int DetourSpread = 3;

} // namespace

// With dropWhenHit this also ends the movement of a creature being damaged, unless the move is
// scripted. Pass false for a mere question.
bool CCombatAI::GetIsMoving(bool dropWhenHit) {
    if (dropWhenHit && IAmBeingDamaged() && !m_pCreature->m_bCutsceneMove)
        CleanMovementVariables();
    return m_bMoving || m_bWalking;
}

// m_bObstacleRetry is left out here: AvoidObstacle sets it just before cleaning up and needs it at
// the next obstacle.
void CCombatAI::ClearMovementFlags() {
    m_bOwnFacing = m_bMoving = m_bWalking = false;
    m_bToPowerUp = m_bFled = m_bSteppedBack = m_bApproached = false;
    m_vDesiredPos = {};
}

void CCombatAI::CleanMovementVariables() {
    // The flags decide whether the current action belongs to the movement, so this has to happen
    // before they are cleared. A pushback isn't the creature's own walking and runs to its end.
    const ActionId action = m_pCreature->m_pAI->GetCurrentActionId();
    if ((m_bMoving || m_bWalking) && action != ActionId::None && action != ActionId::PushbackToPoint &&
        !IsCutsceneRunning())
        m_pCreature->m_pAI->ClearAllActions();

    ClearMovementFlags();
    // Without this status, the next way must again exceed RunsBeyond before the creature runs.
    m_pCreature->SetStatus(Status::CombatWalkOff, false);
    m_nSpeedKind = SpeedKind::Automatic;
    if (std::exchange(m_pCreature->m_bCutsceneMove, false))
        PlayReadyAnimation();
}

// True when a step was taken, and also while the creature is held in place by turning for a
// scripted move or by being debilitated. False leaves the position untouched by a full step of
// this kind.
bool CCombatAI::UpdateCombatPosition(float seconds) {
    if (!m_pCreature->m_pCombatAnimation || !m_pCreature->m_pAppearance)
        return false;
    if (WaitForScriptedMoveReorientation() || HasStatus(Status::Debilitated))
        return true;

    const ActionId action = m_pCreature->m_pAI->GetCurrentActionId();
    const bool followsPath = action == ActionId::MoveToPoint || action == ActionId::PushbackToPoint;
    // An action that is running has precedence over planned steps. If it follows a path for a
    // planned movement, the creature counts as walking meanwhile.
    if (action != ActionId::None) {
        m_bWalking |= followsPath && m_bMoving;
        return false;
    }
    if (m_pCreature->m_pCombatAnimation->IsAnimationPlaying())
        return false;
    // No time passed means no step, which also keeps TakeStep from dividing by zero.
    if (seconds == 0 || !m_bMoving) {
        if (m_pCreature->IsInCombatMode() && m_pCreature->IsPlayingGait())
            PlayReadyAnimation();
        return false;
    }

    const std::optional<float> length = ChooseStepLength(seconds);
    if (!length) {
        CleanMovementVariables();
        return false;
    }
    return TakeStep(*length, seconds);
}

bool CCombatAI::WaitForScriptedMoveReorientation() {
    if (!m_pCreature->m_bCutsceneMove)
        return false;
    // After a target that keeps moving it never stops turning. So it sets out before, and goes where it looks.
    if (HasStatus(Status::Turning) && !m_bMoving &&
        dot(m_pCreature->GetOrientation(), m_pCreature->m_vDesiredOrientation) < CosineToSetOut)
        return true;

    CCutsceneMoveSystem& cutsceneMoves = *Combat().m_pCutsceneMoveSystem;
    const Vector place = m_pCreature->GetPosition();
    // A hit ends the scripted move. Otherwise it is started, or its goal is brought up to date:
    // for Closer, a goal 3 away is laid 3 ahead in the direction the creature now faces.
    if (IAmBeingDamaged())
        CleanMovementVariables();
    else if (!m_bMoving)
        cutsceneMoves.StartCreatureMovement(m_pCreature);
    else if (m_nMoveKind == MoveKind::Left || m_nMoveKind == MoveKind::Right)
        cutsceneMoves.CalculateNewPosition(m_pCreature, static_cast<int>(m_nMoveKind), m_vDesiredPos);
    else if (m_nMoveKind == MoveKind::Closer && !m_bOwnFacing)
        m_vDesiredPos =
            place + FlatDirection(m_pCreature->GetOrientation()) * FlatDistance(m_vDesiredPos, place);
    return false;
}

// Nothing when the movement is over.
std::optional<float> CCombatAI::ChooseStepLength(float seconds) {
    const CCreature* target = GetTarget();
    if (IAmBeingDamaged() || m_nMoveKind == MoveKind::ToPosition || (target && target->IsDeadOrDying()))
        return std::nullopt;

    const bool scripted = m_pCreature->m_bCutsceneMove;
    // GetCombatSpeed has to be called before the status is read below, since it sets or clears
    // CombatWalkOff itself.
    const float usualStep = GetCombatSpeed() * seconds;
    float spread = m_bTargeted ? TargetedSpeedSpread : BackgroundSpeedSpread;
    if (scripted || HasStatus(Status::CombatWalkOff))
        spread = 1;

    float way = magnitude(Flat(m_vDesiredPos - m_pCreature->GetPosition()));
    if (!scripted) {
        // The way plus the gap is the furthest the creature could end up from its target. At a gap
        // of 18, a way of 4 makes 22 and the movement is over.
        if (!CheckOrientation() || (m_nMoveKind != MoveKind::Closer && way + m_fGap > FurthestFromTarget))
            return std::nullopt;
        if (m_nMoveKind == MoveKind::Closer)
            way = std::min(way, m_fGap);
    }

    // From here on the way is positive, so neither the division by the share nor the normalizing
    // in TakeStep meets a zero.
    const float shortest = usualStep / spread;
    if (way <= shortest || shortest <= 0)
        return std::nullopt;
    // The step is a whole number of twentieths of the remaining way, so it shrinks as the goal
    // comes near. With a usual step of 0.1 and a spread of 1.333, it is 0.133 at a way of 4, 0.1
    // at 1 and 0.08 at 0.4. A spread of 1 always gives the usual step.
    const float share = way * ShareOfWayPerStep;
    return std::min(std::ceil(shortest / share) * share, usualStep * spread);
}

bool CCombatAI::TakeStep(float length, float seconds) {
    const Vector from = m_pCreature->GetPosition();
    const float step = length * m_pCreature->m_fTimeFactor;
    const bool accepted =
        m_pCreature->SetPrecalculatedPosition(from + normalize(Flat(m_vDesiredPos - from)) * step);
    // Measured from where the creature really ended up, since an accepted position may still fall
    // short of the one asked for. More than 0.01 missing counts as an obstacle.
    const float moved = magnitude(Flat(m_pCreature->GetPosition() - from));
    if (!accepted || moved < step - StepTolerance) {
        AvoidObstacle();
        return false;
    }

    if (!m_bOwnFacing)
        m_pCreature->ReorientToCombatTarget(GetTarget(), true, false);
    // The animation follows the distance really covered and not the one planned, so that the feet
    // match the ground.
    m_pCreature->m_fSpeed = moved / seconds;
    // The cast relies on MoveKind and MoveDirection using the same numbers.
    m_pCreature->PlayAnimationBySpeed(static_cast<MoveDirection>(m_nMoveKind), 0);
    m_bWalking = true;
    return true;
}

// A speed kind that was set explicitly decides by itself. Automatic picks between running and the
// style's speed, and records the choice in CombatWalkOff, which the next call reads.
float CCombatAI::GetCombatSpeed() {
    const CCreatureAppearance& appearance = *m_pCreature->m_pAppearance;
    switch (m_nSpeedKind) {
    case SpeedKind::Automatic:
        break;
    case SpeedKind::Sneak:
        return appearance.m_fDriveAnimSneak;
    case SpeedKind::Walk:
        return appearance.m_fDriveAnimWalk;
    case SpeedKind::Jog:
        return appearance.m_fDriveAnimJog;
    default:
        return appearance.m_fDriveAnimRun;
    }

    const float way = magnitude(Flat(m_vDesiredPos - m_pCreature->GetPosition()));
    const bool nimble =
        appearance.m_nSkeletonType == SkeletonType::Human && m_pCreature->GetPersonalSpace() < BulkySpace;
    const bool runs = m_nMoveKind == MoveKind::Closer && m_bTargeted && nimble &&
                      way > (HasStatus(Status::CombatWalkOff) ? KeepsRunningBeyond : RunsBeyond);
    m_pCreature->SetStatus(Status::CombatWalkOff, runs);
    if (runs)
        return appearance.m_fDriveAnimRun;
    // A missing style, or one without a positive speed, falls back to UsualCombatSpeed.
    const CStyleGroup* style = FindStyleGroup(m_pCreature->GetCurrentStyle());
    return style && style->m_fMoveSpeed > 0 ? style->m_fMoveSpeed : UsualCombatSpeed;
}

// A step is planned relative to the facing, and makes no sense once the target has led that far round.
bool CCombatAI::CheckOrientation() const {
    return dot(normalize(m_pCreature->GetOrientation()), m_vMoveFacing) >= CosineOfLargestTurn;
}

void CCombatAI::AvoidObstacle() {
    const CCreature* target = GetTarget();
    if (!target || m_pCreature->m_bCutsceneMove) {
        CleanMovementVariables();
        return PlayReadyAnimation();
    }

    const bool longWay = magnitude(m_vDesiredPos - m_pCreature->GetPosition()) > LongWay &&
                         DistanceBetween(*m_pCreature, *target) > FarTarget;
    // The exchange stands first so that the retry is used up even when the way is short.
    if (std::exchange(m_bObstacleRetry, false) && longWay) {
        // If the goal can't be stood on, the target's own position is aimed at instead.
        const bool standable = m_pCreature->IsPointInActiveCombatAreas(m_vDesiredPos) &&
                               m_pCreature->SafePoint(m_vDesiredPos, true);
        MoveToPosition(standable ? m_vDesiredPos : target->GetPosition(), MoveKind::ToPosition);
        return CleanMovementVariables();
    }

    m_bObstacleRetry = m_nMoveKind == MoveKind::Closer;
    MoveKind detour = m_nMoveKind;
    // Drawn until it differs from the movement that has just failed. Closer comes up in one throw
    // out of twenty, the kinds 1 to 3 in the others.
    while (detour == m_nMoveKind)
        detour = ThrowCoin(ChanceOfDetour) ? static_cast<MoveKind>(RandomInteger(1, DetourKinds))
                                           : MoveKind::Closer;
    PushMovement(detour,
                 static_cast<float>(RandomInteger(0, DetourSpread)) + m_pCreature->GetPersonalSpace());
    CleanMovementVariables();
}
