// The frame of a fighter that the player doesn't steer, and the switches of its combat AI.

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/player/CPlayerCreature.h"

namespace {

// A block, a healing or a pause lasts while its countdown is above 1. At 0 it has none, and must not run.
bool HasRunOut(uint32_t framesLeft, bool running) {
    // A count of 1 has run out whether or not the thing still runs, and 0 only if it does. So 5
    // goes on, and 0 with nothing running calls for no end.
    return framesLeft == 1 || (framesLeft == 0 && running);
}

// True when the countdown has moved.
bool CountDown(uint32_t& framesLeft, bool running) {
    // The count stops at 1, not at 0: 3 becomes 2, then 1, and HasRunOut acts on that 1 at its
    // next check.
    if (framesLeft < 2 || !running)
        return false;
    --framesLeft;
    return true;
}

bool IsIdle(const CCreature& creature) {
    return creature.m_pCombatAI->m_nState == CombatAIState::Idle;
}

void EndBlockThatRanOut(CCreature& creature) {
    if (HasRunOut(creature.m_nBlockFramesLeft, creature.GetStatus(Status::Blocking)))
        creature.m_pCombatAI->StopBlocking();
}

void EndPauseThatRanOut(CCreature& creature, bool evenWhenHit) {
    if (!HasRunOut(creature.m_nIdleFramesLeft, IsIdle(creature)))
        return;
    // Cleared even when the reset below is held back. As long as the state stays Idle, 0 counts as
    // run out again, so the reset is tried anew until he is up and, where it matters, no longer
    // being hit.
    creature.m_nIdleFramesLeft = 0;
    // One who has been thrown meanwhile gets up first, and would otherwise count as getting up for good.
    if (!creature.GetStatus(Status::GettingUp) && (evenWhenHit || !creature.m_pCombatAI->IAmBeingDamaged()))
        creature.m_pCombatAnimation->Reset();
}

void AnswerAISwitch(CCreature& creature, bool off) {
    if (!creature.IsInCombatMode() || !creature.m_pCombatAnimation)
        return;
    if (off) {
        creature.m_pCombatAI->StopBlocking();
        creature.m_pCombatAI->Reset();
        creature.m_pCombatAnimation->PlayReadyAnimation();
    } else {
        creature.m_pCombatAI->Initialize();
    }
}

} // namespace

bool CCreature::SetCombatForceAnimate(CCreature* mainTarget, CCreature* backgroundTarget) {
    if (IsDeadOrDying())
        return true;
    const Gob* body = GetBodyModel();
    // A creature without a body model counts as seen, so its other models keep animating.
    const bool seen =
        !body || (body->IsInViewVolume() && body->GetLODAlpha() != 0) || GetIsSelectedHenchman();
    const CCreature* target = mainTarget ? mainTarget : backgroundTarget;
    const bool animates =
        seen ||
        (target && (target->IsPlayer() || target->GetIsSelectedHenchman() || target->IsDeadOrDying()));
    for (Gob* model : GetModels())
        model->SetForceAnimate(animates);
    return animates;
}

// What has run out is ended before the counts go down, so a count that reaches 1 here is acted on
// in the next call. The queue is served last, after an expired block or pause has been dealt with.
void CCreature::DoTargettedCombatAI(CCreature* target) {
    if (!target)
        return;
    m_pCombatAI->SetCreatureVariables(target->GetId(), true);
    m_pCombatAI->HandleReflexiveTargetCombat();

    EndBlockThatRanOut(*this);
    if (HasRunOut(m_nHealFramesLeft, GetStatus(Status::HealingWithChi))) {
        m_nHealFramesLeft = 0;
        SetStatus(Status::HealingWithChi, false);
    }
    EndPauseThatRanOut(*this, false);

    if (CountDown(m_nBlockFramesLeft, GetStatus(Status::Blocking)))
        ReorientToCombatTarget(target, true, false);
    CountDown(m_nHealFramesLeft, GetStatus(Status::HealingWithChi));
    if (CountDown(m_nIdleFramesLeft, IsIdle(*this)))
        ReorientToCombatTarget(target, true, false);
    m_pCombatAI->m_pQueue->SendNextElementToCombatAnimationSystem();
}

// Unlike in DoTargettedCombatAI, a pause ends here even while he is being hit, healing isn't
// counted down, and the queue sends nothing to the animation system.
void CCreature::DoBackgroundCombatAI(CCreature* target) {
    if (!target)
        return;
    m_pCombatAI->SetCreatureVariables(target->GetId(), false);
    m_pCombatAI->HandleReflexiveBGCombat();

    EndBlockThatRanOut(*this);
    EndPauseThatRanOut(*this, true);
    if (CountDown(m_nBlockFramesLeft, GetStatus(Status::Blocking)))
        ReorientToCombatTarget(target, false, false);
    if (CountDown(m_nIdleFramesLeft, IsIdle(*this)))
        ReorientToCombatTarget(target, true, false);
}

void CCreature::DoNonTargetAI() {
    m_pCombatAI->SetCreatureVariables();
    m_pCombatAI->HandleReflexiveNonTargetCombat();
    CPlayerCreature* player = Player();
    // One who is on the move is not turned, so the facing below applies only to a fighter who
    // stands still.
    if (m_pCombatAI->GetIsMoving(false) || !player)
        return;
    if (GetStatus(Status::Supporting)) {
        ReorientToCombatTarget(player, true, false);
        m_pCombatAnimation->PlayReadyAnimation();
    } else if (CCreature* foe = MainTargetOf(*player)) {
        ReorientToCombatTarget(foe, true, false);
    }
}

bool CCreature::UpdateCombatPosition(float seconds) {
    if ((IsPlayer() && !m_bCutsceneMove) || IsDeadOrDying() || !m_pAppearance || !m_pCombatAnimation)
        return false;
    // A cut-scene move passes over both switches and the commandable flag. SendWithinReach relies
    // on this to bring up a fighter whose AI is off.
    if (!m_bCutsceneMove && (m_bDisableCombatAIEngine || m_bDisableCombatAI || !m_pAI->m_bCommandable))
        return false;
    m_pCombatAI->UpdateCombatPosition(seconds);
    return true;
}

// This switch and the one for scripts are separate flags, so neither overwrites the other, and
// either is enough to stop UpdateCombatPosition. Outside combat mode only the flag changes.
void CCreature::DisableCreatureCombatAI(bool off) {
    m_bDisableCombatAIEngine = off;
    AnswerAISwitch(*this, off);
}

void CCreature::DisableCreatureCombatAIFromScripting(bool off) {
    m_bDisableCombatAI = off;
    AnswerAISwitch(*this, off);
}

// A state outside the array gives 0 instead of reading past its ends.
float CCreature::GetCombatProbabilities(int state) const {
    return state >= 0 && state < std::ssize(m_fCombatProbabilities) ? m_fCombatProbabilities[state] : 0;
}

void CCreature::SetCombatTemplate(uint16_t row) {
    // The new row is stored and compared in one step. Setting the same row again returns here, so
    // the initial probabilities are not set a second time.
    if (std::exchange(m_nCombatTemplate, row) == row)
        return;
    m_pCombatAI->SetCreatureVariables();
    m_pCombatAI->SetInitialProbabilities();
}
