// Which requests are queued, and how the queue is emptied.

#include "game/combat/moves/CCombatAnimation.h"

#include "core/base/Log.h"
#include "engine/animation/AnimRun.h"
#include "game/Game.h"
#include "game/animation/CAnimationContainer.h"
#include "game/animation/CAnimationController.h"
#include "game/app/CAppBase.h"
#include "game/combat/CCombat.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCrust.h"
#include "game/world/CRules.h"

#include <algorithm>

namespace {

using enum ElementKind;

// How presses are queued while a move plays.
namespace InputStyle {
enum : int {
    LimitMoves = 0x2,
    ReplaceLastMove = 0x4, // at the limit; otherwise the new one is refused
    KeepOnlyFirstMove = 0x10,
    RefuseRepeats = 0x20,
    TransitionBetweenMoves = 0x40,
};
}
// 47 is 0x2F, so LimitMoves, ReplaceLastMove and RefuseRepeats are on, while KeepOnlyFirstMove
// (0x10) and TransitionBetweenMoves (0x40) are off and their branches in ApplyInputRules aren't
// taken.
constexpr int combatinputstyle = 47;
constexpr int combatinputstylemaxmoves = 3;

constexpr bool InputStyleHas(int rule) {
    return (combatinputstyle & rule) != 0;
}

bool IsOneOf(ElementKind kind, std::initializer_list<ElementKind> kinds) {
    return std::ranges::find(kinds, kind) != kinds.end();
}

} // namespace

CCombatAnimation::CCombatAnimation(CCreature* creature)
    : m_pCreature(creature) {
    Reset(false, true);
}

bool CCombatAnimation::Has(Status status) const {
    return m_pCreature->GetStatus(status);
}

void CCombatAnimation::Set(Status status, bool on) const {
    m_pCreature->SetStatus(status, on);
}

// In a scripted fight, the script holds the button for him.
bool CCombatAnimation::PlayerHoldsBlock() const {
    // An equality and not a test of one bit: block held together with another button doesn't
    // count.
    return m_pCreature->IsPlayer() && (Combat().m_pCombatInput->m_nHeldButtons == MoveButton::Block ||
                                       Combat().m_pCutsceneMoveSystem->HasBlock(m_pCreature->GetId()));
}

void CCombatAnimation::EndPlayerCombo() const {
    if (m_pCreature->IsPlayer())
        Combat().m_pCombatStyles->m_nComboState = NoCombo;
}

int CCombatAnimation::QueuedBlockAnimation() const {
    const int slot = m_cQueue.GetTypeOnQueue(Block);
    return slot != -1 ? m_cQueue.m_aElements[slot].m_nAnimation : CombatAnim::None;
}

void CCombatAnimation::BlockWith(int animation) const {
    Combat().m_pCombatStyles->ActivateBlocking(animation, m_pCreature);
}

CCombatAnimationElement CCombatAnimation::MakeElement(int animation, ElementKind kind) const {
    return {.m_nAnimation = animation,
            .m_nStyle = m_pCreature->GetCurrentStyle(),
            .m_nStyleLevel = m_pCreature->GetCurrentStyleLevel(),
            .m_nKind = kind};
}

// The checks come first, then the element joins the ring, then it is started if nothing was
// playing, and its follow-ups go in last.
bool CCombatAnimation::QueueCombatAnimation(CCombatAnimationElement element, bool keepCutsceneMove) {
    if (!m_pCreature->IsInCombatMode() || element.IsEmpty())
        return false;
    if (element.IsMeta())
        return QueueMetaAnimation(element);

    if (!keepCutsceneMove && m_pCreature->m_nCutsceneMove != CCreature::NoCutsceneMove)
        Combat().m_pCutsceneMoveSystem->RemoveCutsceneMove(m_pCreature->m_nCutsceneMove, true, true);
    if (element.m_nKind == Knockback && !Has(Status::KnockedBack))
        m_pCreature->m_pKnockbackInfo->SetMoving(true);
    // The order matters: ApplyInputRules may take queued moves out, so only an eligible request
    // may get that far.
    if (!CheckEligibleForQueuing(element.m_nKind) || (element.m_bInputBased && !ApplyInputRules(element)))
        return false;

    // Asked after the checks, which may have emptied the queue, and before AddToQueue, after which
    // the element itself would count as playing.
    const bool waits = IsAnimationPlaying();
    if (waits && m_cQueue.Head().IsEmpty())
        m_cQueue.ResynchAnimQueue();
    // A block repeats until it is ended.
    if (element.m_nKind == Block || element.m_nKind == HeldReaction)
        element.m_nPlayFlags = 0;
    // For a block this leaves NeverReuse alone, the same flags that ReplaceHeadMove gives to a
    // block that it puts back.
    element.m_nPlayFlags |= AnimFlag::NeverReuse;
    m_cQueue.AddToQueue(element);

    if (!waits)
        PlayNextAnimationInQueue();
    else if (element.m_bCombo)
        CloseComboWindow();
    // By now the element may be over, or have given way to its fallback, which has its own follow-ups.
    const CCombatAnimationElement& head = m_cQueue.Head();
    // A transition carries the animation number of the move that it ends, so the number alone
    // couldn't tell whether the move itself is still the head.
    if (waits || (head.m_nAnimation == element.m_nAnimation && !head.m_bTransition))
        AddFollowUpAnimationsToQueue(element);
    return true;
}

bool CCombatAnimation::ApplyInputRules(const CCombatAnimationElement& element) {
    const int queued = m_cQueue.NumberOfInputBasedMovesOnQueue();
    // Without the test of the count, a request whose input is 0 would pass for a repeat on a queue
    // without presses, where the last input is 0 too.
    const bool repeats = queued > 0 && m_cQueue.GetInputOfLastInputBasedMove() == element.m_nInput;

    // Combo elements, blocks and evasions may repeat. Another press of the same buttons is refused
    // and also ends the player's combo.
    if (InputStyleHas(InputStyle::RefuseRepeats) && repeats && !element.m_bCombo &&
        !IsOneOf(element.m_nKind, {Block, Evasion})) {
        EndPlayerCombo();
        return false;
    }
    if (InputStyleHas(InputStyle::KeepOnlyFirstMove) && queued >= 2 && !repeats && !element.m_bCombo) {
        m_cQueue.RemoveAllButFirstInputBasedMoveAndFollowUp();
    } else if (InputStyleHas(InputStyle::LimitMoves) && queued >= combatinputstylemaxmoves) {
        if (!InputStyleHas(InputStyle::ReplaceLastMove))
            return false;
        RemoveLastInputBasedMoveAndFollowUp();
    }
    if (InputStyleHas(InputStyle::TransitionBetweenMoves) && queued > 0 && !element.m_bCombo)
        m_cQueue.AddTransitionAnimationsToEndOfQueue();
    return true;
}

float CCombatAnimation::UsualDeathSpeed() {
    constexpr float Hurried = 1.5f;
    return IsCutsceneRunning() ? 1 : Hurried;
}

// Queues what the style lists after this animation. Each element takes over the move row of the
// first but is marked as a follow-up, so PayForHead doesn't charge the move twice, and it isn't
// input-based, so it doesn't count as a press.
void CCombatAnimation::AddFollowUpAnimationsToQueue(const CCombatAnimationElement& first) {
    if (first.IsMeta())
        return;
    for (const int animation : Combat().m_pCombatStyles->GetFollowUps(first.m_nAnimation, first.m_nStyle)) {
        m_cQueue.AddToQueue({.m_nAnimation = animation,
                             .m_nMoveRow = first.m_nMoveRow,
                             .m_nStyle = first.m_nStyle,
                             .m_nStyleLevel = first.m_nStyleLevel,
                             .m_fSpeed = animation == CombatAnim::Die ? UsualDeathSpeed() : 1,
                             .m_nKind = first.m_nKind,
                             .m_bCombo = true,
                             .m_bFollowUp = true});
    }
}

// More than a question: on the way it may drop queued elements, start a meta element, and change
// statuses and m_bMoveDuringAnimation. An early return skips the tests after it, so their order
// decides which state wins.
bool CCombatAnimation::CheckEligibleForQueuing(ElementKind kind) {
    if (kind == Meta)
        return true;
    if (Has(Status::Debilitated) && kind != Death)
        return false;
    // While an effect reaction plays, a creature other than the player can only die. The player
    // breaks out of it with whatever he asks for, even if that request is refused further down.
    if (GetCurrentAnimationType() == EffectReaction) {
        if (kind != Death && !m_pCreature->IsPlayer())
            return false;
        ResetExcludingMeta(true);
        // ResetExcludingMeta can turn this off, so it is set afterwards. It lasts only if the
        // request is refused below, and the player may then walk.
        m_bMoveDuringAnimation = true;
    }
    if (kind == EffectReaction && !m_pCreature->IsDeadOrDying()) {
        ResetExcludingMeta(true);
        return true;
    }

    if (!IsAnimationPlaying())
        ClearStaleStatuses(kind);
    if (Has(Status::GettingUp) && kind != GetUp)
        return false;
    // When there was nothing to clear, the evasion goes on to IsFreeFor, which lets it pass while
    // the creature lives.
    if (kind == Evasion && !m_pCreature->IsDeadOrDying() && MakeRoomForEvasion())
        return true;
    if (!IsFreeFor(kind))
        return false;
    m_bMoveDuringAnimation = false;
    return true;
}

// A status may have outlived its animation. That of the new request has just been set by the caller.
void CCombatAnimation::ClearStaleStatuses(ElementKind kind) {
    if (kind != HitReaction)
        Set(Status::ReactingToDamage, false);
    if (!IsOneOf(kind, {KnockbackFront, Knockback, KnockdownFront, Knockdown, KnockbackSlide}))
        Set(Status::KnockedBack, false);
    if (kind != Evasion) {
        Set(Status::Evading, false);
        Set(Status::EvadeEffect, false);
    }
    if (kind != GetUp)
        Set(Status::GettingUp, false);
}

// False when nothing was in the way.
bool CCombatAnimation::MakeRoomForEvasion() {
    if (Has(Status::EvadeEffect) && GetCurrentAnimationType() != Evasion) {
        Reset();
        return true;
    }
    if (!IsAnimationPlaying())
        return false;

    for (CCombatAnimationElement& element : m_cQueue.m_aElements) {
        // Meta elements survive the reset below. As a Skip this one keeps its slot, but sets no
        // animation on the controller when its turn comes.
        if (element.IsMeta(MetaKind::ControllerAnimation))
            element.m_nAnimation = static_cast<int>(MetaKind::Skip);
    }
    // What only waits for the next update would otherwise stand in the way without ever being played.
    const bool cutsShort =
        GetCurrentAnimationType() == Interruptible || m_cQueue.Head().m_bTransition || m_bPlayNextPending;
    // Either the head goes with its follow-ups and the next meta element starts, or the head plays
    // on with its follow-ups and the evasion waits behind them. A plain move that is playing gives
    // (false, true), the second case.
    ResetExcludingMeta(cutsShort, !cutsShort);
    return true;
}

// Judged by the statuses alone, and the first match decides. Someone who is knocked back, but not
// evading or reacting, takes a knockdown or another knockback, while a move reaches the last line
// and is refused.
bool CCombatAnimation::IsFreeFor(ElementKind kind) const {
    const bool knockdown = IsOneOf(kind, {KnockdownFront, Knockdown});
    if (m_pCreature->IsDeadOrDying())
        return knockdown || IsOneOf(kind, {Death, KnockbackFront, Knockback});
    // Stands before the test of Evading, so one evasion can follow another, and a creature that is
    // knocked back can be knocked back again even while it evades.
    if (kind == Evasion ||
        (Has(Status::KnockedBack) && IsOneOf(kind, {KnockbackFront, Knockback, KnockbackSlide})))
        return true;
    if (Has(Status::Evading))
        return false;
    if (Has(Status::ReactingToDamage))
        return knockdown || IsOneOf(kind, {HitReaction, Block, Death});
    return knockdown || !Has(Status::KnockedBack);
}

CCombatAnimationElement* CCombatAnimation::FindMeta(MetaKind instruction) {
    const auto found =
        std::ranges::find_if(m_cQueue.m_aElements, [&](const CCombatAnimationElement& element) {
            // Removal only marks a slot, so without IsLive a switch that was dropped could be
            // found and written to.
            return element.IsLive() && element.IsMeta(instruction);
        });
    return found != m_cQueue.m_aElements.end() ? &*found : nullptr;
}

bool CCombatAnimation::QueueMetaAnimation(const CCombatAnimationElement& element) {
    bool isFirst = false;
    switch (static_cast<MetaKind>(element.m_nAnimation)) {
    case MetaKind::EmptyQueue:
    case MetaKind::Reset:
        m_cQueue.AddToQueue(element);
        break;
    case MetaKind::ControllerAnimation:
        if (CCombatAnimationElement* queued = FindMeta(MetaKind::ControllerAnimation))
            queued->m_nMoveRow = element.m_nMoveRow;
        else
            m_cQueue.AddToQueue(element);
        break;
    case MetaKind::StyleSwitch:
        isFirst = QueueStyleSwitch(element);
        break;
    default:
        return false;
    }
    // A count of 1 means that there is no other element whose end would start this one. When a
    // start is pending already, the next update carries it out.
    if (!m_bPlayNextPending && !App().m_bPaused && (isFirst || m_cQueue.NumberOfAnimsPlaying() == 1))
        PlayNextAnimationInQueue();
    return true;
}

// True when the switch has gone before a block, which would never have ended by itself.
bool CCombatAnimation::QueueStyleSwitch(const CCombatAnimationElement& element) {
    // Read before the reset, which removes the block. The block is asked for again once the switch
    // is queued.
    const int block = QueuedBlockAnimation();
    if (block != CombatAnim::None)
        ResetExcludingMeta(true);
    if (m_pCreature->IsPlayer() && m_cQueue.Holds(Evasion) && Has(Status::Debilitated) &&
        Has(Status::Evading) && m_pCreature->ResolveTransformation(element.m_nStyle, true) > 0) {
        LogLine(
            "****\n*\nQueueMetaAnimation STYLESWITCH RESET during Evade/Paralyzed so we can Transform SWITCH "
            "NOW\n*\n****\n");
        ResetExcludingMeta(true);
    }
    // Has to follow the resets, because SoftReset turns the flag off, and to precede the queuing,
    // after which the switch itself would count as playing.
    if (App().m_bPaused && !IsAnimationPlaying())
        m_bPlayNextPending = true;

    if (CCombatAnimationElement* queued = FindMeta(MetaKind::StyleSwitch))
        *queued = element;
    else
        m_cQueue.AddToQueue(element);
    if (block != CombatAnim::None)
        BlockWith(block);
    return block != CombatAnim::None && m_cQueue.Head().IsMeta();
}

int CCombatAnimation::GetCurrentAnimationIndex() const {
    return IsAnimationPlaying() ? m_cQueue.Head().m_nAnimation : CombatAnim::None;
}

int CCombatAnimation::GetCurrentMoveIndex() const {
    return IsAnimationPlaying() ? m_cQueue.Head().m_nMoveRow : CCombatStyles::NoMove;
}

ElementKind CCombatAnimation::GetCurrentAnimationType() const {
    return IsAnimationPlaying() ? m_cQueue.Head().m_nKind : None;
}

bool CCombatAnimation::IsMovementAllowed() {
    if (m_pCreature->IsInCombatMode()) {
        // The question has a side effect: with nothing playing, statuses that were left over are
        // taken off here, which is why the method isn't const.
        if (!IsAnimationPlaying())
            ClearStaleStatuses(None);
        return m_bMoveDuringAnimation || !IsAnimationPlaying();
    }
    const AnimationId playing = m_pCreature->m_cAnimationController->m_nCurrentAnimation;
    return !m_pCreature->IsPlayer() || playing == AnimationId::None ||
           g_pRules->m_animations.GetMoveSpeedFactor(playing, m_pCreature) != 0;
}

void CCombatAnimation::Reset(bool evenIfDead, bool force) {
    if (!force && !evenIfDead && m_pCreature->IsDeadOrDying())
        return;
    m_cQueue.Reset();
    Combat().m_pCombatCD->StopCollisionCheck(m_pCreature->GetId());
    SoftReset();
}

void CCombatAnimation::SoftReset() {
    m_bStyleSwitchAnimPlaying = m_bMoveDuringAnimation = m_bPlayNextPending = false;
    m_fHeadAge = 0;
    CloseComboWindow();
    Set(Status::ReactingToDamage, false);
    EndPlayerCombo();
    m_pCreature->ToggleWeaponStreak(false);
    FinishCurrentCrustEffects();
    // FinishCurrentCrustEffects does this only when a crust is noted, so a slam effect without one
    // is removed here.
    m_pCreature->RemoveSlamVisualEffect();
}

void CCombatAnimation::ResetExcludingMeta(bool playNext, bool keepFollowUps) {
    if (m_pCreature->IsDeadOrDying())
        return;
    m_cQueue.RemoveAllNotOfType(Meta, playNext, keepFollowUps, true);
    // Comes before the next element starts, or it would undo what that start sets up.
    SoftReset();
    if (playNext)
        PlayNextAnimationInQueue();
}

bool CCombatAnimation::RemoveAllOfType(ElementKind kind, bool advance) {
    m_cQueue.RemoveAllOfTypeButHead(kind);
    if (!IsAnimationPlaying() || m_cQueue.Head().m_nKind != kind)
        return false;
    if (advance)
        m_cQueue.AdvanceQueue();
    else
        ReportDone(m_cQueue.Head());
    return true;
}

void CCombatAnimation::ResetAndRemoveAllOfType(ElementKind kind) {
    if (m_pCreature->IsDeadOrDying())
        return;
    const bool removedHead = RemoveAllOfType(kind, true);
    SoftReset();
    if (removedHead)
        PlayNextAnimationInQueue();
}

bool CCombatAnimation::RemoveLastInputBasedMoveAndFollowUp() {
    return IsAnimationPlaying() && m_cQueue.RemoveLastInputBasedMoveAndFollowUpButNotHead();
}

void CCombatAnimation::FinishCurrentCrustEffects() {
    // The row is cleared before the crust is finished, so a second call finds 0 and leaves that
    // crust alone.
    if (const int crust = std::exchange(m_nMoveCrust, 0); crust > 0) {
        m_pCreature->RemoveSlamVisualEffect();
        CreatureCrust::Finish(crust, m_pCreature->GetId());
    }
    // This crust isn't noted in m_nMoveCrust, so it is finished on each call, whether or not it
    // was started.
    CreatureCrust::Finish(CreatureCrust::Unblockable, m_pCreature->GetId());
}
