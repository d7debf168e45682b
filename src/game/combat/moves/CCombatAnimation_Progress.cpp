// Going on through the queue: the watch of each frame, and what follows when an animation is done.

#include "engine/FrameGlobals.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationController.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/combat/moves/CombatButtons.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/player/CPlayerCreature.h"
#include "platform/text/Ascii.h"

namespace {

using enum ElementKind;

// In seconds.
constexpr float HeadSettleTime = 0.05f;
// GoOnAfter hands this over each time, with a flag that is true only when a finished move gives
// way to an element that doesn't continue the combo.
constexpr float BlendBetweenMoves = 0.25f;
constexpr float BlendAfterTransition = 0.04f;

constexpr const char* BlockAnimations[] = {"blkl1", "blkr1"};
// NotifyAnimationDone cuts this many characters off the event name before it compares the rest
// with an animation's name. A shorter event name leaves an empty string instead of reading past
// its end.
constexpr size_t DonePrefixLength = 4;

// The values of the status LastQueuedAnimation.
enum LastMove : int {
    OtherMove = 0,
    FirstBlow = 1,
    SecondBlow = 2,
    ThirdBlow = 3,
    HeavyBlow = 4,
    AreaBlow = 5
};

// Both directions count as one state, so that a fall to the front followed by the other kind
// doesn't make FinishElement start the get-up in between.
bool IsKnockback(ElementKind kind) {
    return kind == KnockbackFront || kind == Knockback;
}

bool IsKnockdown(ElementKind kind) {
    return kind == KnockdownFront || kind == Knockdown;
}

void EndReadyToPause(CPlayerCreature& player) {
    if (CCamTransitionManager* cameras = player.m_pCamTransitionManager.get()) {
        cameras->CleanTransitionInput();
        cameras->m_bCombatEnding = false;
    }
    if (player.IsInCombatMode())
        player.EquipWeapons(false);
}

} // namespace

void CCombatAnimation::Update() {
    // The flag is cleared before the call, so a request that is raised while the next animation
    // starts is kept for the following frame.
    if (std::exchange(m_bPlayNextPending, false))
        PlayNextAnimationInQueue();
    // The second half of a switch waits until the images have loaded, no new form is awaited and
    // the switch itself isn't still at the head of the queue.
    if (Has(Status::SwitchingStyle) && CheckStyleLoadStatus() && !Has(Status::AwaitingNewForm) &&
        !m_cQueue.Head().IsMeta(MetaKind::StyleSwitch))
        FinishStyleSwitchAnimations(m_nSwitchToStyle);
    if (m_bComboWindow)
        CountDownDelay(false);

    if (!IsAnimationPlaying()) {
        if (!m_pCreature->IsInCombatMode() && m_pCreature->m_bCombatCallbacksRegistered &&
            !Has(Status::Dying))
            LeaveCombatAnimations();
    } else if (m_fHeadAge < HeadSettleTime) {
        // A new head gets a moment to start before it is watched, or it would be taken for one
        // that has stopped. With frames of 0.033 s, an age of 0 grows to 0.033 and then 0.066, and
        // the third frame calls WatchHead.
        m_fHeadAge += DeltaT;
    } else {
        WatchHead();
    }
}

// Not every animation ends with an event: another may have replaced it while the callbacks were away.
void CCombatAnimation::WatchHead() {
    // A copy, because the branches below change the queue.
    const CCombatAnimationElement head = m_cQueue.Head();
    if (head.IsEmpty()) {
        m_cQueue.Reset();
        m_fHeadAge = 0;
    } else if (head.IsMeta(MetaKind::ControllerAnimation)) {
        // This kind is played by the controller and not by the queue, so its end is found by
        // asking the animation base in each frame. NotifyAnimationDone can also end it, when the
        // event belongs to a turn.
        if (!m_pCreature->m_pAnimBase->IsAnimationPlaying(AnimationIdOf(head.m_nMoveRow)))
            FinishMetaElement();
    } else if (head.IsMeta()) {
        // It has come to the head without being started, as when the block before it was removed.
        if (head.IsMeta(MetaKind::StyleSwitch))
            Set(Status::SwitchingStyle, true);
        PlayMetaAnimation();
    } else if (!IsRunning(NameOf(head))) {
        // The animation has stopped without its event having moved the queue on. Without this
        // report the queue would keep waiting at this element.
        ReportDone(head);
    } else if (!head.m_bTransition) {
        EndBlockNoLongerHeld();
    }
}

void CCombatAnimation::EndBlockNoLongerHeld() {
    // For other creatures the status alone keeps the block up. The player must have the status and
    // also hold the button.
    if (Has(Status::Blocking) && (!m_pCreature->IsPlayer() || PlayerHoldsBlock()))
        return;
    for (const char* name : BlockAnimations) {
        if (!IsRunning(name))
            continue;
        for (Gob* model : m_pCreature->GetModels())
            model->PlayAnimation(name, 1, AnimFlag::Stop, 0, UsualBlend, nullptr);
        m_pCreature->EndBlockEffects();
        // The next element isn't started here. Update does it in the next frame, and only if the
        // removal answered true or a start was already pending.
        m_bPlayNextPending |= RemoveAllOfType(Block, true);
    }
}

// The last animation of a fight is over, so the creature stands up straight and lets go of its style.
void CCombatAnimation::LeaveCombatAnimations() {
    CCreature& creature = *m_pCreature;
    // This makes the next FinishStyleSwitchAnimations skip its removal of the old style's
    // animations, once. RemoveStuntModel is called for the current style below.
    m_bSkipStuntRemoval = true;
    Reset();
    creature.DeregisterAnimationCallback();
    RemoveStuntModel(creature.GetCurrentStyle());

    // This comes after the style has gone, which may have had its own pause and would take that along.
    CAnimationController& controller = *creature.m_cAnimationController;
    if (!creature.GetDead()) {
        // A creature that is still on the ground gets up first, with the pause queued behind. One
        // that is already getting up from death is left alone, since a pause would cut that short.
        if (Has(Status::KnockedBack) || Has(Status::GettingUp)) {
            controller.SetAnimation(AnimationId::GetUpAfterCombat);
            controller.SetAnimation(AnimationId::PauseAfterCombat, 1, AnimFlag::Queued);
        } else if (controller.m_nCurrentAnimation != AnimationId::GetUpFromDeath) {
            creature.SetPauseAnimation();
        }
    }

    CPlayerCreature* player = Player();
    // The slot stays -1 for whoever isn't a henchman, and the level data is then not looked at.
    // The pending flag is cleared as it is read, so the data is loaded once for each time it is
    // set.
    const int slot = player && creature.GetIsHenchman() ? CPlayerCreature::GetHenchmanIndex(&creature) : -1;
    if (CHenchmanInfo* follower = slot != -1 ? player->GetHenchmanInfo(slot) : nullptr;
        follower && std::exchange(follower->m_bLevelDataPending, false))
        player->LoadHenchmanLevelData(slot, &creature, true);
}

void CCombatAnimation::CloseComboWindow() {
    m_bComboWindow = false;
    m_nComboWindowFrames = 0;
}

// Counts one frame off the combo window, or closes it at once when forced. DropWhatCameTooEarly
// sets the count to 1, so the next Update brings it to 0 and closes the window. The combo ends
// with it unless more than one animation is in the queue.
void CCombatAnimation::CountDownDelay(bool force) {
    if (!force && --m_nComboWindowFrames > 0)
        return;
    CloseComboWindow();
    if (m_cQueue.NumberOfAnimsPlaying() <= 1)
        EndPlayerCombo();
}

// The element is copied before the queue advances, since HandleLastAnimationOnQueue needs to know
// what has ended when nothing comes after it.
void CCombatAnimation::FinishMetaElement() {
    const CCombatAnimationElement finished = m_cQueue.Head();
    m_cQueue.AdvanceQueue();
    if (IsAnimationPlaying())
        PlayNextAnimationInQueue();
    else
        HandleLastAnimationOnQueue(finished, false);
}

void CCombatAnimation::NotifyAnimationDone(std::string_view eventName) {
    const std::string_view name = eventName.substr(std::min(DonePrefixLength, eventName.size()));
    const CCombatAnimationElement finished = m_cQueue.m_Current;
    if (finished.IsMeta()) {
        const bool turned = name.starts_with("cturnr") || name.starts_with("cturnl");
        // The head must be a skip, or a controller animation whose event names a turn to the right
        // or left. Other events that arrive during a meta element leave the queue as it is.
        if (m_cQueue.Head().IsMeta(MetaKind::Skip) ||
            (turned && m_cQueue.Head().IsMeta(MetaKind::ControllerAnimation)))
            FinishMetaElement();
        return;
    }
    // An event that comes late, from an animation that has since been replaced, must not end the
    // current one. Case makes no difference to the comparison.
    if (finished.IsEmpty() || !EqualsIgnoringCase(name, NameOf(finished).CStr()))
        return;

    CCreature& creature = *m_pCreature;
    Combat().m_pCombatCD->StopCollisionCheck(creature.GetId());
    RestoreCameraBehaviour();
    FinishCurrentCrustEffects();
    // FinishElement can start a new animation, such as getting up after a knockdown. A changed
    // count shows this, and the steps that follow would then advance the queue past the new
    // animation. The creature is asked for its animation object before the member is read, because
    // this object may be gone.
    const uint32_t start = m_nStarts;
    FinishElement(finished.m_nKind);
    // A death may have taken this object with it, and a creature that gets up may have begun already.
    if (creature.m_pCombatAnimation.get() != this || start != m_nStarts)
        return;

    if (!finished.m_bTransition)
        DropWhatCameTooEarly();
    // A follow-up belongs to the movement before it, so the creature keeps its running state and
    // its direction until an element without that mark ends.
    if (!finished.m_bFollowUp) {
        Set(Status::RunningInCombat, false);
        creature.ReorientToCombatTarget(nullptr, true, false);
    }
    if (start == m_nStarts)
        GoOnAfter(finished);
}

// Ends the state that the finished element has held, unless the next one goes on with it.
void CCombatAnimation::FinishElement(ElementKind kind) {
    CCreature& creature = *m_pCreature;
    // The queue hasn't advanced yet, so the finished element is still the head and its successor
    // is the one after it.
    const CCombatAnimationElement next = m_cQueue.AfterHead();
    const bool goesOn = next.m_nKind == kind;

    if (kind == Move) {
        m_bMoveDuringAnimation &= !next.IsEmpty();
        Set(Status::CombatAnimationQueued, false);
    } else if (kind == HitReaction && !goesOn) {
        Set(Status::ReactingToDamage, false);
        // A hit has broken into a switch of styles, and the switch is completed now that the last
        // reaction in the row is over.
        if (Has(Status::SwitchingStyle) && !Has(Status::Transforming))
            FinishStyleSwitchAnimations(m_nSwitchToStyle);
        creature.m_nRecoveryFramesLeft = static_cast<int16_t>(creature.m_pCombatAI->m_nRecoveryTime);
    } else if (kind == Block) {
        Set(Status::ReactingToDamage, false);
        creature.EndBlockEffects();
    } else if (kind == Death && !goesOn && Has(Status::Dying)) {
        // Death takes effect at the end of its animation, and only while the creature still counts
        // as dying.
        creature.DoDeath();
    } else if (IsKnockback(kind) && !IsKnockback(next.m_nKind)) {
        // The knockback's movement stops before the get-up is started, so that the creature
        // doesn't slide while it rises.
        creature.m_pKnockbackInfo->SetMoving(false);
        FinishKnockdownAnimation();
    } else if (IsKnockdown(kind) && !IsKnockdown(next.m_nKind)) {
        FinishKnockdownAnimation();
    } else if (kind == StyleSwitch) {
        m_bStyleSwitchAnimPlaying = false;
    } else if (kind == GetUp && !goesOn) {
        Set(Status::GettingUp, false);
        if (!creature.IsPlayer())
            creature.m_pCombatAI->AddTauntingAnimation();
    } else if (kind == ElementKind::Evasion && !goesOn) {
        Set(Status::Evading, false);
        Set(Status::EvadeEffect, false);
        Set(Status::RunningInCombat, false);
        creature.ReorientToCombatTarget(nullptr, true, true);
    } else if (kind == ReadyToPause && creature.IsPlayer()) {
        EndReadyToPause(*creature.AsCPlayerCreature());
    }
}

// A press during a move counts only when it continues the combo, or is a block or an evasion.
void CCombatAnimation::DropWhatCameTooEarly() {
    // Should the window open below, it lasts until the next Update.
    m_nComboWindowFrames = 1;
    if (m_cQueue.AfterHead().m_bCombo)
        return;
    if (!m_cQueue.AfterHead().IsMeta()) {
        // An evasion takes precedence over a block when both are waiting. With neither, what
        // remains is chosen by the last call. A meta element next in line keeps the whole queue
        // from being trimmed.
        if (m_cQueue.Holds(ElementKind::Evasion))
            m_cQueue.RemoveAllNotOfType(ElementKind::Evasion, false, false, true);
        else if (m_cQueue.Holds(Block))
            m_cQueue.RemoveAllNotOfType(Block, false, false, true);
        else
            m_cQueue.RemoveAllNonComboNonBlockExceptHead();
        EndPlayerCombo();
    }
    // The window opens only when nothing waits behind the head, after the trimming above.
    m_bComboWindow |= m_cQueue.AfterHead().IsEmpty();
}

void CCombatAnimation::GoOnAfter(const CCombatAnimationElement& finished) {
    if (m_cQueue.NumberOfAnimsPlaying() <= 1) {
        HandleLastAnimationOnQueue(finished, ModelsKnow(NameOf(finished)));
        return;
    }
    m_cQueue.AdvanceQueue();
    if (finished.m_nKind == ElementKind::Evasion && m_cQueue.Head().m_nKind != ElementKind::Evasion)
        ResetExcludingMeta(false);
    PlayNextAnimationInQueue(finished.m_nKind == Move && !m_cQueue.Head().m_bCombo, BlendBetweenMoves);
}

// The element is taken by value, as the queue is reset below while its fields are still needed. A
// finished move comes through here twice: first it queues its own animation again as a transition,
// then the end of that transition leads on to the block or the ready stance.
void CCombatAnimation::HandleLastAnimationOnQueue(CCombatAnimationElement finished, bool modelHasAnimation) {
    if (m_pCreature->IsDeadOrDying()) {
        PlayDeadAnimation();
        return;
    }
    m_cQueue.Reset();
    EndPlayerCombo();

    if (!finished.m_bTransition && finished.m_nKind != Block && finished.m_nKind != ElementKind::Evasion &&
        !finished.IsMeta()) {
        // Elements without a move row, such as reactions, leave the recorded last move unchanged.
        if (finished.m_nMoveRow != -1) {
            const int type = GetMoveType(finished.m_nMoveRow, finished.m_nAnimation, finished.m_nStyle);
            m_pCreature->SetStatus(Status::LastQueuedAnimation, true, type);
        }
        m_cQueue.AddToQueue({.m_nAnimation = finished.m_nAnimation,
                             .m_nStyle = finished.m_nStyle,
                             .m_nStyleLevel = finished.m_nStyleLevel,
                             .m_bTransition = true});
        PlayNextAnimationInQueue();
        return;
    }

    Set(Status::LastQueuedAnimation, false);
    // A hit during an evasion gets no reaction whose end would clear this.
    Set(Status::ReactingToDamage, false);
    if (CCreature* target = MainTargetOf(*m_pCreature))
        target->m_pCombatAI->EndExchange();
    if (PlayerHoldsBlock()) {
        m_pCreature->m_nBlockAnimation = CombatAnim::Block;
        BlockWith(CombatAnim::Block);
        return;
    }
    if (!finished.IsMeta())
        EndCutsceneMoveWith(finished.m_nAnimation);
    // The short blend is used only after a transition that the models really have. Otherwise there
    // is no matching pose to go on from, and the usual blend applies.
    PlayReadyAnimation(finished.m_bTransition && modelHasAnimation ? BlendAfterTransition : UsualBlend);
}

// The cutscene move is removed only by the animation that is entered as its finish, so its earlier
// animations leave it running.
void CCombatAnimation::EndCutsceneMoveWith(int animation) const {
    CCutsceneMoveSystem& scene = *Combat().m_pCutsceneMoveSystem;
    const int index = m_pCreature->m_nCutsceneMove;
    if (const CCutsceneStyleMove* move = scene.GetCutsceneMove(index);
        move && move->m_nFinishAnimation == animation)
        scene.RemoveCutsceneMove(index, false, true);
}

// The button field must match exactly. The heavy and area attacks are known by their buttons
// alone, while the first attack is split by animation name: "m2b" gives SecondBlow, which is 2. A
// move that isn't found counts as having no buttons and gives OtherMove.
int CCombatAnimation::GetMoveType(int moveRow, int animation, int style) {
    const CMoveStorage* move = FindStyleMove(style, moveRow);
    switch (move ? move->m_nButtons : 0) {
    case MoveButton::SecondAttack:
        return HeavyBlow;
    case MoveButton::BothAttacks:
        return AreaBlow;
    case MoveButton::FirstAttack:
        break;
    default:
        return OtherMove;
    }
    const CExoString& name = StyleAnimation(style, animation).m_sAnimName;
    if (name == "m1" || name == "m2")
        return FirstBlow;
    if (name == "m1b" || name == "m2b")
        return SecondBlow;
    return name == "m1c" || name == "m2c" ? ThirdBlow : OtherMove;
}
