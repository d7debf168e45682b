// A creature's answers to what its opponent does: counters, evasions, taunts and focus.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/combat/CFocus.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CombatButtons.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/player/CPlayerCreature.h"

using enum CombatAIState;

namespace {

// A higher value in the status flag isn't a combo stage, and ComboStageOf turns it into 0.
constexpr uint32_t LastComboStage = 3;
constexpr float NegligibleProbability = 0.05f;
constexpr int QuickReflex = 2;
constexpr float QuickestBreaksSlam = 0.9f;
constexpr float QuickBreaksSlam = 0.5f;

constexpr int AcrobaticEvader = 2;
constexpr float AcrobaticsWithin = 2;
constexpr float ChanceOfAcrobatics = 0.4f;
constexpr float ChanceOfBackFlip = 0.9f;
constexpr float RollsOverTargetWithin = 4.5f;

// From this gap up to AreaAttackSafeGap the creature backs off; nearer it has to evade, and
// farther away it just waits.
constexpr float AreaAttackReach = 5;
constexpr float AreaAttackSafeGap = 7;
constexpr float AreaAttackRetreat = 3;

constexpr float RangedOpponentReach = 10;
constexpr float TauntsBeyond = 5;
constexpr float ChanceToTaunt = 0.3f;
// The cosine of 30 degrees, so the opponent must be within 30 degrees of straight ahead.
constexpr float CosineOfTauntAngle = 0.866f;

constexpr float ChanceToLeaveFocusBeforeAttack = 0.1f;
constexpr float ChanceToMatchPlayersFocus = 0.3f;

// How many blows of a combo the creature has just made, or 0.
uint32_t ComboStageOf(const CCreature& creature) {
    const uint32_t stage = creature.GetStatusFlag(Status::LastQueuedAnimation);
    return stage <= LastComboStage ? stage : 0;
}

bool IsPlayingMove(const CCreature& creature) {
    return creature.m_pCombatAnimation->GetCurrentAnimationType() == ElementKind::Move;
}

} // namespace

// Needs a target. The cases are tried in order and the first that fits wins. True means that the
// combo has been dealt with, which includes deciding to wait, so the caller shouldn't plan
// anything else.
bool CCombatAI::ReactToTargetCombo() {
    const uint32_t stage = ComboStageOf(*GetTarget());
    if (m_afBaseProb[Attack] <= NegligibleProbability || m_afBaseProb[Block] <= NegligibleProbability ||
        stage == 0 || m_pCreature->IsDeadOrDying())
        return false;

    const bool unguarded = !HasStatus(Status::Blocking) && !HasStatus(Status::Evading);
    // The quick block was spent earlier and the guard is down again, so the last blow is met with
    // a plain block.
    if (m_bFastBlockUsed && stage == LastComboStage && unguarded) {
        Interrupt();
        DoBlock(false);
    } else if (IsBlockQueued() && DoFastAttack()) {
        StartFastAttack();
    } else if (IAmBeingDamaged() && !m_bFastBlockUsed && DoFastBlock()) {
        // A rank of 70 blocks in 70 percent of cases and strikes back in the rest.
        if (ThrowPercent(m_nRankFastBlockChance))
            StartFastBlock();
        else
            StartFastAttack();
    } else if (IsEvader() && IAmBeingDamaged() && unguarded) {
        Interrupt();
        m_pQueue->RemoveAll();
        if (ThrowCoin(EvenChance))
            DoBlock(false);
        else
            Sidestep();
    } else {
        // One who can't evade waits for the combo to end.
        return !IsEvader();
    }
    SendNext();
    return true;
}

// The quicker the creature, the earlier in a combo it answers.
bool CCombatAI::ComboProvokesReflex() const {
    const uint32_t stage = ComboStageOf(*GetTarget());
    const bool hasReflexes = m_nRankReflex == QuickestReflex || m_nRankReflex == QuickReflex;
    return stage == LastComboStage || (hasReflexes && static_cast<int>(stage) >= m_nRankReflex);
}

// Just answers the question; StartFastAttack does the work. A quick block already used rules out
// the quick attack, and DoFastBlock mirrors this, so the two don't follow each other while the
// flags stand.
bool CCombatAI::DoFastAttack() const {
    return !m_bFastBlockUsed && ComboProvokesReflex();
}

bool CCombatAI::DoFastBlock() const {
    return !m_bFastAttackUsed && ComboProvokesReflex();
}

// Ends idling and walking but leaves the queue alone, so callers who want a fresh plan must empty
// it themselves.
void CCombatAI::Interrupt() {
    m_pCreature->m_nIdleFramesLeft = 0;
    CleanMovementVariables();
}

void CCombatAI::StartFastBlock() {
    Interrupt();
    m_pCreature->SetStatus(Status::Turning, false);
    // Has to come before DoBlock, which refuses to queue a block behind another special animation.
    m_pQueue->RemoveAll();
    DoBlock(false);
    m_bFastBlockUsed = true;
}

void CCombatAI::StartFastAttack() {
    m_pCreature->SetStatus(Status::Turning, false);
    // The guard has to come down before the attack, and old plans are dropped so that the attack
    // is the next thing to happen.
    StopBlocking();
    m_pQueue->RemoveAll();
    DoAttack(FavoredMove::Fast);
    m_bFastAttackUsed = true;
}

bool CCombatAI::DoQuickAttackToBreakSlam() const {
    const CCreature& target = *GetTarget();
    // The checks run in this order because the animation index can be looked up in the target's
    // style just while it is playing a move. An unblockable blow makes guarding pointless, so
    // striking first is the way out.
    if (m_nState == Attack || m_afBaseProb[Attack] <= 0 || !IsPlayingMove(target) ||
        !StyleAnimation(target.GetCurrentStyle(), target.m_pCombatAnimation->GetCurrentAnimationIndex())
             .m_bUnblockable)
        return false;
    return (m_nRankReflex == QuickestReflex && ThrowCoin(QuickestBreaksSlam)) ||
           (m_nRankReflex == QuickReflex && ThrowCoin(QuickBreaksSlam));
}

// Meant for an opponent behind his guard. The throw comes last, so the chance is rolled just when
// a slam would make sense.
bool CCombatAI::UseSlamAttack() const {
    return GetTarget()->GetStatus(Status::Blocking) && m_afBaseProb[Attack] > 0 && m_nState != Attack &&
           ThrowPercent(m_nRankSlamChance);
}

bool CCombatAI::CheckAdvancedEvasionRules() {
    // Uses the probabilities of the last decision and not the base ones, so a modifier that rules
    // out blocking rules out evasion as well.
    if (m_nRankEvadeChance <= 0 || m_afStateProb[Block] <= 0)
        return false;

    const CCombatAnimation& animation = *m_pCreature->m_pCombatAnimation;
    if (!HasStatus(Status::Evading) && GetTarget()->GetStatus(Status::Blocking) && !GetIsMoving(false) &&
        !animation.IsAnimationPlaying()) {
        // A failed throw ends the matter here; the cases below aren't tried.
        if (!ThrowPercent(m_nRankEvadeChance))
            return false;
        Sidestep();
        return true;
    }
    if (animation.GetCurrentAnimationType() == ElementKind::GetUp &&
        m_pCreature->m_pKnockbackInfo->m_bStoppedShort)
        return RollOutOfCorner();
    return EvadeAreaAttack();
}

bool CCombatAI::RollOutOfCorner() {
    if (!ThrowPercent(m_nRankEvadeChance)) {
        // Clearing the flag means one throw for this knockback. Otherwise the check would be
        // repeated for as long as the creature is getting up, and would succeed sooner or later.
        m_pCreature->m_pKnockbackInfo->m_bStoppedShort = false;
        return false;
    }
    m_pQueue->RemoveAll();
    // Getting up is broken off and its animation reset, to make room for the sidestep.
    m_pCreature->SetStatus(Status::GettingUp, false);
    m_pCreature->m_pCombatAnimation->Reset();
    Sidestep();
    return true;
}

bool CCombatAI::EvadeAreaAttack() {
    const CCreature& target = *GetTarget();
    const CMoveStorage* move =
        FindStyleMove(target.GetCurrentStyle(), target.m_pCombatAnimation->GetCurrentMoveIndex());
    // The move may be null when the target isn't making one, so it is tested before its buttons
    // are read.
    if (!IsPlayingMove(target) || !move || move->m_nButtons != MoveButton::BothAttacks ||
        !ThrowPercent(m_nRankEvadeChance))
        return false;

    if (m_fGap >= AreaAttackReach) {
        m_pQueue->RemoveAll();
        // At a gap of 6 it retreats by 3, to 9, which is beyond the safe gap.
        if (m_fGap < AreaAttackSafeGap)
            MoveAway(AreaAttackRetreat);
        else if (!GetIdle())
            DoIdle();
        return true;
    }
    // The second throw of the same rank: with 50 percent, a creature in reach evades in 25 percent
    // of cases.
    if (HasStatus(Status::Evading) || !ThrowPercent(m_nRankEvadeChance))
        return false;
    m_pQueue->RemoveAll();
    DoEvasion(EvasiveMove::Back);
    return true;
}

void CCombatAI::Sidestep() {
    DoEvasion(ThrowCoin(EvenChance) ? EvasiveMove::Left : EvasiveMove::Right);
}

// Settles Any by calling itself with a definite move, so Any doesn't get into the queue. Within 2
// of the target, a creature of rank 2 flips back in 36 percent of cases, rolls in 4 and sidesteps
// in 60.
void CCombatAI::DoEvasion(EvasiveMove evasion) {
    if (evasion != EvasiveMove::Any)
        m_pQueue->Push({static_cast<int>(evasion), AIStepType::SpecialAnimation});
    else if (m_fGap < AcrobaticsWithin && ThrowCoin(ChanceOfAcrobatics) && m_nRankEvade == AcrobaticEvader)
        DoEvasion(ThrowCoin(ChanceOfBackFlip) ? EvasiveMove::Back : EvasiveMove::Roll);
    else
        Sidestep();
}

void CCombatAI::QueueEvasion(EvasiveMove evasion) {
    // The default is a roll, which goes over the target when near enough; the other evasions
    // replace it below.
    int animation = m_fGap < RollsOverTargetWithin ? CombatAnim::EvadeOverTarget : CombatAnim::EvadeForward;
    if (evasion == EvasiveMove::Back)
        animation = CombatAnim::EvadeBack;
    else if (evasion == EvasiveMove::Left)
        animation = CombatAnim::EvadeLeft;
    else if (evasion == EvasiveMove::Right)
        animation = CombatAnim::EvadeRight;

    // An attacker keeps up with a sidestep, but can lose one who rolls.
    const bool rolls = evasion == EvasiveMove::Roll || evasion == EvasiveMove::Back;
    m_pCreature->SetStatus(Status::Evading, false);
    m_pCreature->SetStatus(Status::Evading, true, rolls ? EvadingLengthways : EvadingSideways);
    CCombatAnimation& animations = *m_pCreature->m_pCombatAnimation;
    // If the animation can't be queued the status is taken back. Left on, it would keep the
    // creature from further evasions such as the one in EvadeAreaAttack.
    if (!animations.QueueCombatAnimation(animations.MakeElement(animation, ElementKind::Evasion)))
        m_pCreature->SetStatus(Status::Evading, false);
}

void CCombatAI::AddTauntingAnimation() {
    const CCreature* target = GetTarget();
    // Opponents who fight from afar aren't taunted, and a gap of more than 5 leaves room for the
    // animation.
    if (IsCutsceneRunning() || !m_bTargeted || !target ||
        target->m_pCombatAI->m_fAvgRange >= RangedOpponentReach || m_fGap <= TauntsBeyond ||
        !ThrowCoin(ChanceToTaunt))
        return;
    const Vector toTarget = normalize(target->GetPosition() - m_pCreature->GetPosition());
    if (dot(normalize(m_pCreature->GetOrientation()), toTarget) < CosineOfTauntAngle)
        return;

    CCombatAnimation& animations = *m_pCreature->m_pCombatAnimation;
    CCombatAnimationElement taunt = animations.MakeElement(CombatAnim::Taunt, ElementKind::Move);
    taunt.m_bCombo = true;
    animations.QueueCombatAnimation(taunt);
}

// A creature in focus stays there while its newest plan is an attack, apart from a 10 percent
// chance to leave. Otherwise it may join when the player is the one in focus and it has focus
// points left. If a third creature holds the focus, nothing changes.
void CCombatAI::VerifyFocusMode() {
    const CObjectId focused = App().m_oidFocusCreature;
    if (focused == m_pCreature->GetId()) {
        if (!m_pQueue->NewestIs(AIStepType::Attack) || ThrowCoin(ChanceToLeaveFocusBeforeAttack))
            App().DeactivateFocusMode();
    } else if (m_pCreature->m_cFocus->m_fStatCur > 0 && Player() && focused == Player()->GetId() &&
               ThrowCoin(ChanceToMatchPlayersFocus)) {
        App().ActivateFocusMode(m_pCreature->GetId());
    }
}
