/*
 * Runs a creature's fight in steps of one usual frame. UpdateFight checks the target, serves a
 * scripted animation, lets DoCombatAI choose what to do, counts down the recovery and looks for
 * power-ups, in that order. DoCombatAI puts a cutscene move before everything else and reaches
 * FightTargets just for creatures that are free to act. The frame counters are lowered once in a
 * step, so their speed doesn't depend on the drawing rate.
 */
#include "engine/FrameGlobals.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/combat/CCombat.h"
#include "game/combat/CFocus.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/things/CGroundPile.h"

namespace {

constexpr float PickUpDistance = 0.5f;
// The player gets this start on a creature that would like a power-up too.
constexpr int PowerUpWaitFrames = 165;

void SpendFocus(CCreature& creature) {
    if (creature.m_cFocus->m_fStatCur > 0)
        creature.m_cFocus->LowerTimeRemaining(DeltaT, true);
    else
        App().DeactivateFocusMode();
}

// The first call sets the counter to 165, the next 165 calls count it down, and the last of them
// sets the wish. While the wish stands, the count is not started again.
void WaitForPowerUp(CCreature& creature) {
    if (creature.m_nPowerUpWaitFrames > 0) {
        if (--creature.m_nPowerUpWaitFrames == 0)
            creature.m_bPowerUpWanted = true;
    } else if (!creature.m_bPowerUpWanted) {
        creature.m_nPowerUpWaitFrames = PowerUpWaitFrames;
    }
}

void FollowCutsceneMove(CCreature& creature) {
    CCutsceneMoveSystem& moves = *Combat().m_pCutsceneMoveSystem;
    CCutsceneStyleMove* move = moves.GetCutsceneMove(creature.m_nCutsceneMove);
    if (creature.m_pCombatAnimation->IsAnimationPlaying())
        return;
    // A move that is gone or no longer waiting is cleared away once its animation has ended. A
    // waiting one starts when the creature is idle; its mark is cleared first, so the same wait
    // can't start it twice.
    if (!move || !move->m_bWaiting) {
        moves.RemoveCutsceneMove(creature.m_nCutsceneMove, true, true);
    } else if (creature.m_pAI->GetCurrentActionId() == ActionId::None &&
               !creature.GetStatus(Status::KnockedBack) && !creature.m_bCutsceneMove) {
        move->m_bWaiting = false;
        moves.ExecuteNextCutsceneMove(creature.m_nCutsceneMove, true);
    }
}

// A hero who listens, or reads his replies, can't defend himself.
bool WaitsForTalk() {
    return Player() && Player()->IsInCombatMode() && Player()->m_pAI->IsInConversation();
}

void FightTargets(CCreature& creature) {
    if (creature.GetIsSelectedHenchman() && Player()->GetHenchmanFollowPlayer(Player()->m_nSelectedHenchman))
        return;
    CCreature* main = MainTargetOf(creature);
    CCreature* background = FindCreature(creature.m_TargetingSystem->GetBackgroundCombatTarget());
    if (!creature.SetCombatForceAnimate(main, background))
        return;

    // The main target goes first even when it is dead: the creature then takes its ready stance
    // and doesn't turn to the background target in this step.
    CCreature* target = main ? main : background;
    if (!target)
        creature.DoNonTargetAI();
    else if (target->IsDeadOrDying())
        creature.m_pCombatAnimation->PlayReadyAnimation();
    else if (main)
        creature.DoTargettedCombatAI(main);
    else
        creature.DoBackgroundCombatAI(background);
}

} // namespace

void CCreature::UpdateFight() {
    if (!IsInCombatMode())
        return;
    // A fighter does one thing in each usual frame, however many pictures a second are drawn.
    for (int left = g_usualFrames; left > 0 && IsInCombatMode() && IsActive(); --left) {
        // The loop asks again before each round whether the creature is fighting and active,
        // because a step can end the fight.
        m_TargetingSystem->VerifyTarget();
        CheckScriptedAnimation();
        DoCombatAI();
        m_nRecoveryFramesLeft = static_cast<int16_t>(std::max(m_nRecoveryFramesLeft - 1, 0));
        CheckPowerUps();
        // The last round leaves the turn out, so 3 usual frames give 2 turns here.
        if (left > 1)
            UpdateOrientation();
    }
    // Outside the loop because SpendFocus takes off the whole DeltaT, which covers all the steps.
    if (App().m_oidFocusCreature == GetId())
        SpendFocus(*this);
}

void CCreature::CheckScriptedAnimation() {
    if (m_nScriptedAnimationFrames == 0 || !m_pCombatAnimation)
        return;
    // At 1 the scripted animation is over, and the reset makes room for others.
    if (m_nScriptedAnimationFrames == 1) {
        m_nScriptedAnimationFrames = 0;
        m_pCombatAnimation->Reset();
        return;
    }
    if (GetCurrentAnimation() != m_cScriptedAnimation->m_nAnimation)
        m_pCombatAnimation->QueueCombatAnimation(*m_cScriptedAnimation);
    ReorientToCombatTarget(nullptr, true, false);
    // A negative count is never lowered, so such an animation goes on until something else changes
    // the count.
    if (m_nScriptedAnimationFrames > 0)
        --m_nScriptedAnimationFrames;
}

void CCreature::DoCombatAI() {
    if (!m_pAppearance || !m_pCombatAnimation || IsDeadOrDying())
        return;
    if (m_nCutsceneMove != NoCutsceneMove) {
        FollowCutsceneMove(*this);
    } else if (m_bDisableCombatAIEngine || m_bDisableCombatAI) {
        // A turn is animated too, and would never get far if it gave way to the stance.
        if (m_pCombatAnimation->IsAnimationPlaying() && !IsCutsceneRunning() && !GetStatus(Status::Turning))
            m_pCombatAnimation->PlayReadyAnimation();
    } else if (m_pAI->m_bCommandable && m_nScriptedAnimationFrames == 0 && !IsPlayer() &&
               !GetStatus(Status::DamageOverTimeRunning) && !WaitsForTalk()) {
        FightTargets(*this);
    }
}

void CCreature::CheckPowerUps() {
    const CArea* area = ActiveArea();
    if (!area || (!IsPlayer() && !m_bObtainPowerUp))
        return;
    bool tempted = false;
    for (const std::unique_ptr<CGroundPile>& pile : area->GetGroundPiles()) {
        if (!pile->m_bAvailable || (!IsPlayer() && !pile->m_bUseableByNPC))
            continue;
        if (magnitude(pile->m_vPosition - GetPosition()) < PickUpDistance) {
            pile->PickUp(this);
        } else if (!IsPlayer()) {
            WaitForPowerUp(*this);
            tempted = true;
        }
    }
    // With no pile left out of reach, the wish lapses and a later pile has to be waited for anew.
    if (!tempted)
        m_bPowerUpWanted = false;
}
