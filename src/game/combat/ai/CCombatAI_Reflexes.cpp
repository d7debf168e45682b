// What a creature does in each frame of a fight, before and above its plans.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/player/CPlayerCreature.h"

using enum CombatAIState;

namespace {

// A block is given up when the opponent is this far beyond the reach of his attacks.
constexpr float BlockPointlessBeyond = 3;
constexpr float BackgroundBlockPointlessBeyond = 1;
// Written again on each pass while the Block probability is exactly 1, so that such a block can't
// run out.
constexpr uint32_t EndlessBlock = 65535;
constexpr uint32_t LongBlock = 46;
constexpr float ChanceToLeaveLongBlock = 0.05f;

constexpr float TouchingGap = 0.5f;
constexpr float FurthestGap = 20;
// After so many frames of turning after its target, a creature moves out of the circle.
constexpr int DizzyFrames = 39;
constexpr float DizzyStep = 1;
constexpr float ChanceToStroll = 0.01f;

} // namespace

// A reaction to the target's combo replaces everything else in the frame. Otherwise SendNext runs
// before the choice and once more after it, except where a block simply goes on or an animation is
// missing.
void CCombatAI::HandleReflexiveTargetCombat() {
    const auto bothAnimated = [this] {
        return GetTarget() && GetTarget()->m_pCombatAnimation && m_pCreature->m_pCombatAnimation;
    };
    if (!bothAnimated() || ReactToTargetCombo())
        return;
    SendNext();
    // Asked again because SendNext has run in between, and the target is dereferenced further
    // down.
    if (!bothAnimated())
        return;

    if (DoQuickAttackToBreakSlam()) {
        // StopBlocking may reset the combat animation, so it has to come before the new attack and
        // not after it.
        if (HasStatus(Status::Blocking))
            StopBlocking();
        DoAttack(FavoredMove::Fast);
    } else if (UseSlamAttack()) {
        DoAttack(FavoredMove::Slam);
    } else if (!CheckAdvancedEvasionRules()) {
        // Even without the status, a counter of 2 or more still counts as a block, and the
        // creature doesn't rethink its position.
        if (!HasStatus(Status::Blocking) && m_pCreature->m_nBlockFramesLeft <= 1)
            ReconsiderPosition();
        else if (!ReconsiderBlock(*GetTarget()))
            return;
    }
    SendNext();
}

// False when the creature just goes on blocking.
bool CCombatAI::ReconsiderBlock(CCreature& target) {
    uint32_t& framesLeft = m_pCreature->m_nBlockFramesLeft;
    // A Block probability of exactly 1 outranks all the reasons for stopping below.
    if (m_afStateProb[Block] == 1) {
        framesLeft = EndlessBlock;
        return true;
    }
    // With an average range of 2 for the target, the block is dropped once the gap exceeds 5.
    if (m_fGap > target.m_pCombatAI->m_fAvgRange + BlockPointlessBeyond ||
        target.GetStatus(Status::Blocking) || target.GetStatus(Status::Debilitated) ||
        framesLeft > LongestBlock) {
        StopBlocking();
        return true;
    }
    // The coin is thrown only while at least 46 frames are left, so a block that is nearly over
    // isn't left by chance. At 0.05 that is one pass in twenty.
    if (IsEvader() && (target.GetStatus(Status::Evading) || target.GetStatus(Status::ProvokesEvasion) ||
                       (framesLeft >= LongBlock && ThrowCoin(ChanceToLeaveLongBlock)))) {
        StopBlocking();
        Sidestep();
        return true;
    }
    return false;
}

// The first branch that applies is the only one taken in a frame, so their order is their
// priority: stopping a movement comes before starting one.
void CCombatAI::ReconsiderPosition() {
    const bool outOfChi = FloatToInt(m_pCreature->m_fChi) <= 0;
    if (WithinTargetRange()) {
        CleanMovementVariables();
    } else if (CheckLineOfSight()) {
        m_bCheckLineOfSight = false;
        CleanMovementVariables();
        // CleanMovementVariables spares a PushbackToPoint and clears no action when nothing was
        // moving. This call drops the actions in those cases too.
        m_pCreature->m_pAI->ClearAllActions();
    } else if (IsApproaching() && m_fGap < TouchingGap) {
        CleanMovementVariables();
    } else if (m_fGap > FurthestGap - m_pCreature->GetPersonalSpace() && !GetIsMoving(false) &&
               !HasStatus(Status::Evading) && ThrowCoin(m_afStateProb[Move])) {
        MoveCloser(m_fGap - FurthestGap);
    } else if (m_bHasFallbackMoves && outOfChi && m_pCreature->GetNumValidStyles() >= 2) {
        // A Meta element in the queue holds off a further switch, which would otherwise be asked
        // for in every frame that the chi stays at zero.
        if (!m_pCreature->m_pCombatAnimation->m_cQueue.Holds(ElementKind::Meta))
            DoSwitchStyle();
    } else if (m_nTurnCounter > DizzyFrames) {
        m_pCreature->SetStatus(Status::Turning, false);
        // Counting starts afresh, so this branch comes up again only when the counter has reached
        // 40.
        m_nTurnCounter = 0;
        if (ThrowPercent(m_nRankEvadeChance))
            Sidestep();
        else
            Rotate(DizzyStep, ThrowCoin(EvenChance));
    } else if (ShouldMoveToPowerUp()) {
        // m_bOwnFacing keeps TakeStep from turning the creature back to its target on the way.
        // Both flags last until ClearMovementFlags.
        m_bToPowerUp = m_bOwnFacing = true;
    }
}

// A follower has the last foe to itself as much as the player has.
bool CCombatAI::FightsAsTargeted() const {
    // A nonzero m_nRankHeal is enough by itself, and the test for followers below doesn't matter
    // then.
    if (m_nRankHeal != 0)
        return true;
    CPlayerCreature* player = Player();
    return player && m_pCreature->GetIsSelectedHenchman() &&
           player->m_TargetingSystem->GetMainCombatTarget() == m_oidTarget &&
           player->GetNumberOfHostilesInCombatArea() == 1;
}

// Each of the flags m_bFled, m_bSteppedBack and m_bApproached suspends the background reflexes
// after SendNext until ClearMovementFlags resets it. Without that, a creature already correcting
// its distance would plan a new movement in every frame.
void CCombatAI::HandleReflexiveBGCombat() {
    if (FightsAsTargeted())
        return HandleReflexiveTargetCombat();

    SendNext();
    CCreature* target = GetTarget();
    if (!target || m_bFled || m_bSteppedBack || m_bApproached)
        return;

    if (!HasStatus(Status::Blocking))
        KeepBackgroundDistance();
    else if (!ReconsiderBackgroundBlock(*target))
        return;
    SendNext();
}

// False when the creature just goes on blocking.
bool CCombatAI::ReconsiderBackgroundBlock(CCreature& target) {
    const bool outOfReach = m_fGap > target.m_pCombatAI->m_fAvgRange + BackgroundBlockPointlessBeyond;
    if (!outOfReach && !target.GetStatus(Status::Debilitated) && !target.GetStatus(Status::Blocking))
        return false;
    // Only the counter is set here. StopBlocking would also reset a queued block animation and end
    // the block effects.
    m_pCreature->m_nBlockFramesLeft = LastFrame;
    if (outOfReach) {
        DoMove();
        m_bApproached = true;
    }
    return true;
}

// Those who wait their turn stand a little outside the reach of their own attacks.
void CCombatAI::KeepBackgroundDistance() {
    constexpr float SlackOutward = 1, SlackInward = 0.5f;

    // With an m_fAvgRangePlus of 3, gaps from 2.5 to 4 are left as they are. A gap of 5 is too far
    // by 1.
    const float tooFarBy = m_fGap - (m_fAvgRangePlus + SlackOutward);
    if (tooFarBy > 0 && GetIdle()) {
        // An idle creature sets out without the coin throw that the others face further down.
        m_pCreature->m_nIdleFramesLeft = LastFrame;
        MoveCloser(tooFarBy);
        m_bApproached = true;
        return;
    }
    if (MoveAwayFromClosestCreature())
        return;

    if (tooFarBy > 0 && ThrowCoin(m_afStateProb[Move])) {
        MoveCloser(tooFarBy);
        m_bApproached = true;
        // Coming closer needn't mean attacking: when the throw fails, the attacks already queued
        // are taken out.
        if (!ThrowForAggressiveness())
            m_pQueue->RemoveAllOfType(AIStepType::Attack);
    } else if (m_fGap < m_fAvgRangePlus - SlackInward) {
        // Looking at the newest step first keeps attacks from piling up while the creature stays
        // too near.
        if (!m_pQueue->NewestIs(AIStepType::Attack) && m_afStateProb[Attack] > 0 &&
            ThrowForAggressiveness()) {
            DoAttack();
        } else if (ThrowCoin(m_afStateProb[Move])) {
            // A gap of 2 with an m_fAvgRangePlus of 3 gives a way of 1. It leads back to the full
            // range and not just to the edge at 2.5, where the next small shift would set it off
            // again.
            MoveAway(m_fAvgRangePlus - m_fGap);
            m_bSteppedBack = true;
        }
    }
}

void CCombatAI::HandleReflexiveNonTargetCombat() {
    if (!HasStatus(Status::MovingToWait)) {
        // At 0.01 a frame, a stroll begins about once in a hundred frames.
        if (!m_pCreature->GetIsNeutral() && ThrowCoin(ChanceToStroll))
            DoMove();
        return;
    }
    if (GetIsMoving(false))
        return;

    DoMove();
    if (m_pQueue->IsEmpty()) {
        PlayReadyAnimation();
    } else {
        // The position has to be worked out before the queue is emptied, as it comes from the
        // queued steps. These are then dropped, and m_bMoving alone carries the movement on.
        m_bMoving = m_pQueue->CalculateDesiredPosition();
        m_pQueue->RemoveAll();
    }
}

bool CCombatAI::IAmBeingDamaged() const {
    return HasStatus(Status::ReactingToDamage) || HasStatus(Status::KnockedBack);
}

// More than a query: a hit ends the idling for good by moving the state on to Attack, and the
// answer is then false.
bool CCombatAI::GetIdle() {
    if (m_nState == Idle && IAmBeingDamaged()) {
        m_pCreature->m_nIdleFramesLeft = 0;
        m_nState = Attack;
    }
    return m_nState == Idle && m_pCreature->m_nIdleFramesLeft > 0;
}

void CCombatAI::StopBlocking() {
    m_pCreature->m_nBlockFramesLeft = 0;
    // The animation is reset only if it holds a block or a block reaction, so that a different
    // move in progress isn't cut off.
    if (IsBlockQueued())
        m_pCreature->m_pCombatAnimation->Reset();
    m_pCreature->EndBlockEffects();
}

bool CCombatAI::IsBlockQueued() const {
    const CCombatAnimation* animation = m_pCreature->m_pCombatAnimation.get();
    return animation && (animation->m_cQueue.Holds(ElementKind::Block) ||
                         animation->m_cQueue.Holds(ElementKind::BlockReaction));
}

// Plans made for the old opponent are void, so the queue goes first. Of block, idling and healing,
// only the first that applies is wound up. The dead and dying are left as they are.
void CCombatAI::OpponentChanged() {
    if (m_pCreature->IsDeadOrDying())
        return;
    m_pQueue->RemoveAll();
    // A scripted move isn't tied to the choice of opponent and runs on.
    if (!m_pCreature->m_bCutsceneMove)
        CleanMovementVariables();

    if (HasStatus(Status::Blocking)) {
        m_pCreature->m_nBlockFramesLeft = LastFrame;
        PlayReadyAnimation();
    } else if (GetIdle()) {
        m_pCreature->m_nIdleFramesLeft = LastFrame;
        PlayReadyAnimation();
    } else if (HasStatus(Status::HealingWithChi)) {
        m_pCreature->m_nHealFramesLeft = 0;
        m_pCreature->SetStatus(Status::HealingWithChi, false);
    }
}

void CCombatAI::ResetCombatAnimation() {
    if (!HasStatus(Status::KnockedBack))
        PlayReadyAnimation();
}

// Does nothing without a combat animation, so callers needn't check for one.
void CCombatAI::PlayReadyAnimation() {
    if (m_pCreature->m_pCombatAnimation)
        m_pCreature->m_pCombatAnimation->PlayReadyAnimation();
}
