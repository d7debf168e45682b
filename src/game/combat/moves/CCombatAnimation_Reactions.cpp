// The animations that no move asks for: the ready stance, reactions to hits, dying, getting up and blocking.

#include "engine/animation/AnimRun.h"
#include "game/Game.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/combat/CCombat.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/player/CPlayerCreature.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

// The values are the column numbers by which GetReadyAnimInfo reads the table, so they must follow
// the order of its columns.
enum class ReadyColumn { Animation = 0, Speed = 1, Blend = 2, Fallback = 3 };

// Rows of the table of ready animations.
constexpr int PlainStance = 0;
// ChooseStance tests this one before the list below, because it also depends on the creature's
// size and appearance.
constexpr int WoundedStance = 1;
// The first of these that holds chooses the stance.
constexpr std::pair<Status, int> Stances[] = {
    {Status::Confused, 2},     {Status::Defenceless, 3},  {Status::Supporting, 4},
    {Status::ReadyStance5, 5}, {Status::ReadyStance7, 7}, {Status::ReadyStance8, 8},
};

// The one large appearance that has a wounded stance.
constexpr int LargeHumanAppearance = 55;
constexpr float BulkyPersonalSpace = 1;
constexpr float GetUpBlend = 0.4f;

// A wounded and confused creature of ordinary size gets row 1. A large one gets row 2, unless its
// appearance is 55, since the wounded stance is passed over for it.
int ChooseStance(const CCreature& creature) {
    if (creature.GetStatus(Status::Wounded) &&
        (!creature.IsLarge() || creature.GetAppearanceType() == LargeHumanAppearance))
        return WoundedStance;
    for (const auto& [status, row] : Stances) {
        if (creature.GetStatus(status))
            return row;
    }
    return PlainStance;
}

// The lowest bit of a random number picks between two animations. From the back, only human
// skeletons with a personal space below 1 have the choice, and a creature without an appearance
// counts as not human.
int ChooseGetUp(const CCreature& creature, bool front) {
    const auto oneOf = [](int first, int second) { return rand_wincompatible() & 1 ? second : first; };
    if (front)
        return oneOf(CombatAnim::GetUpFromFront, CombatAnim::GetUpFromFront2);
    const bool human =
        creature.m_pAppearance && creature.m_pAppearance->m_nSkeletonType == SkeletonType::Human;
    if (!human || creature.GetPersonalSpace() >= BulkyPersonalSpace)
        return CombatAnim::GetUpFromBack;
    return oneOf(CombatAnim::GetUpFromBack, CombatAnim::GetUpFromBack2);
}

} // namespace

// The block button may have changed while the player couldn't answer it.
void CCombatAnimation::FollowBlockButton() const {
    // Dropping a block needs both sources to say that the button is up, while raising one needs
    // PlayerHoldsBlock alone.
    const bool held = PlayerHoldsBlock() || (Combat().m_pCombatInput->m_nHeldButtons & MoveButton::Block);
    if (Has(Status::Blocking) && !held) {
        Combat().m_pCombatStyles->DeactivateBlocking(m_pCreature);
    } else if (!Has(Status::Blocking) && PlayerHoldsBlock()) {
        m_pCreature->m_nBlockAnimation = CombatAnim::Block;
        BlockWith(CombatAnim::Block);
    }
}

void CCombatAnimation::PlayReadyAnimation(float blend) {
    CCreature& creature = *m_pCreature;
    if (creature.IsPlayer()) {
        if (g_EndingCombat)
            return;
        FollowBlockButton();
    }
    // This is tested after FollowBlockButton, so that a block which has just begun there isn't
    // replaced by the stance.
    if (creature.IsDeadOrDying() || Has(Status::Blocking) || Has(Status::Evading) ||
        (Has(Status::Debilitated) && !Has(Status::ReadyStance5) && !Has(Status::Transforming)))
        return;
    // A meta element at the head doesn't prevent the stance, but any other running animation or a
    // cutscene move does.
    if (!m_cQueue.Head().IsMeta() && (creature.m_bCutsceneMove || IsAnimationPlaying()))
        return;

    creature.ToggleWeaponStreak(false);
    // A value of -1 means that there is no override. An override that is already the current
    // animation isn't started again.
    if (m_nOverrideStance != -1) {
        if (const AnimationId stance = AnimationIdOf(m_nOverrideStance);
            creature.m_cAnimationController->m_nCurrentAnimation != stance)
            creature.SetAnimation(stance);
        return;
    }

    CExoString name;
    float speed = 1, usualBlend = UsualBlend;
    GetReadyAnimInfo(name, &speed, &usualBlend);
    if (!creature.IsPlayer())
        speed *= creature.m_pCombatAI->m_fReadySpeed;
    // The caller's blend counts only when it differs from the usual one, as the 0.04 after a
    // transition does. Otherwise the table's blend is used.
    if (!name.IsEmpty())
        PlayAnimationSafe(name, speed, AnimFlag::NeverReuse, blend != UsualBlend ? blend : usualBlend);
}

// The row's animation is replaced by its fallback until the models know one or there is no further
// fallback. The number of rows limits the steps, so two rows that name each other still come to an
// end. Speed and blend may be null when the caller doesn't need them.
void CCombatAnimation::GetReadyAnimInfo(CExoString& name, float* speed, float* blend) const {
    TableRow row(RulesTable::ReadyAnimations, ChooseStance(*m_pCreature));
    // Fallbacks may lead in a circle.
    for (int steps = RowCount(RulesTable::ReadyAnimations); steps > 0; --steps) {
        const int fallback = row.Int(ReadyColumn::Fallback, -1);
        if (fallback == -1 || ModelsKnow(row.Text(ReadyColumn::Animation)))
            break;
        row = TableRow(RulesTable::ReadyAnimations, fallback);
    }
    name = row.Text(ReadyColumn::Animation);
    if (speed)
        *speed = row.Float(ReadyColumn::Speed, 1);
    if (blend)
        *blend = row.Float(ReadyColumn::Blend, UsualBlend);
}

// The creature, its appearance and the animation at the head can each suppress reactions. A meta
// element has no style animation to ask, so it doesn't suppress them.
bool CCombatAnimation::ShowsHitReactions() const {
    const CCreature& creature = *m_pCreature;
    const CCombatAnimationElement& head = m_cQueue.Head();
    return !creature.m_pCombatAI->GetNeutralStatus(NeutralStatus::NoHitReactions) && creature.m_pAppearance &&
           creature.m_pAppearance->m_bPlayDamageAnimations && !Has(Status::NoReactionAnimations) &&
           (head.IsMeta() || !StyleAnimation(head.m_nStyle, head.m_nAnimation).m_bIgnoresDamageAnim);
}

void CCombatAnimation::PlayDamageAnimation(int animation, ElementKind kind, int damage,
                                           bool keepReactingOff) {
    if (!ShowsHitReactions()) {
        // Whoever strikes on through a hit, or just stands there, isn't in a reaction. The status would let his
        // next blow pass through everybody, and keep him from ever striking one.
        if (!IsAnimationPlaying() || GetCurrentAnimationType() == ElementKind::Move)
            Set(Status::ReactingToDamage, false);
        return;
    }
    CCreature& creature = *m_pCreature;
    // This must be read before QueueHitReaction, which may clear the block from the queue.
    const int block = QueuedBlockAnimation();
    // A block holds only against a hit without damage. With 5 points of damage it is broken:
    // neither effect call below is made, the reaction is queued and the block isn't taken up
    // again.
    const bool blockHolds = block != CombatAnim::None && damage <= 0;
    if (blockHolds)
        creature.ResolveBlockHitVisualEffect();
    else if (block == CombatAnim::None)
        creature.RemoveSlamVisualEffect();

    const bool thrown =
        Has(Status::KnockedBack) && creature.m_pKnockbackInfo->m_nKnockbackRow != CKnockbackInfo::BlockedRow;
    if (!thrown && !Has(Status::GettingUp) && !Has(Status::Debilitated)) {
        // A held block swallows an ordinary reaction and is simply renewed. A block reaction is
        // played first, with the block queued again after it, and doesn't count as reacting to
        // damage.
        if (!blockHolds || kind == ElementKind::BlockReaction) {
            QueueHitReaction(animation, kind);
            keepReactingOff |= blockHolds;
        }
        if (blockHolds)
            BlockWith(block);
    }
    // This comes last because QueueHitReaction has set the status to true, which has to be undone
    // for a block reaction.
    Set(Status::ReactingToDamage, !keepReactingOff);
}

void CCombatAnimation::QueueHitReaction(int animation, ElementKind kind) {
    // During an evasion the queue is kept, so the evasion isn't cut off by the hit.
    if (!Has(Status::Evading))
        ResetExcludingMeta(true);
    EndPlayerCombo();
    Set(Status::ReactingToDamage, true);
    CCombatAnimationElement reaction = MakeElement(animation, kind);
    // The mark keeps the reaction in the queue when the animation before it ends, as
    // DropWhatCameTooEarly leaves everything alone if the next element has it.
    reaction.m_bCombo = true;
    QueueCombatAnimation(reaction);
}

// An animation of 0 or less asks for the usual death, and only then is the speed adjusted, and not
// for large creatures. The two statuses tell PlayDeadAnimation later which pose matches the fall.
bool CCombatAnimation::PlayDeathAnimation(int animation) {
    Reset(true);
    Set(Status::SwitchingStyle, false);
    CCombatAnimationElement death =
        MakeElement(animation > 0 ? animation : CombatAnim::Die, ElementKind::Death);
    if (animation <= 0 && !m_pCreature->IsLarge())
        death.m_fSpeed = UsualDeathSpeed();
    if (animation == CombatAnim::DieOnFront3)
        Set(Status::DeadFront3, true);
    if (animation == CombatAnim::DieOnFront2)
        Set(Status::DeadFront2, true);
    return QueueCombatAnimation(death);
}

void CCombatAnimation::PlayDeadAnimation() {
    m_cQueue.RemoveElement(m_cQueue.m_nHead);
    m_cQueue.RemoveElement(CCombatAdvAnimQueue::Size);
    m_pCreature->ToggleWeaponStreak(false);

    const char* pose = "deadbck2";
    if (Has(Status::DeadFront2)) {
        pose = "deadfnt2";
        // The status has served its purpose once the pose is chosen. Left set, it would give a
        // later death on the back the wrong pose.
        Set(Status::DeadFront2, false);
    } else if (Has(Status::DeadFront3)) {
        pose = "deadfnt3";
        Set(Status::DeadFront3, false);
    }
    PlayAnimationSafe(pose, 1, AnimFlag::NeverReuse, UsualBlend);
}

void CCombatAnimation::PlayGetUpAnimation(bool front, int animation) {
    Set(Status::ReactingToDamage, false);
    Set(Status::KnockedBack, false);
    Set(Status::GettingUp, true);
    // The block is remembered before the reset and queued again behind the get-up, so a player who
    // holds it through the fall comes up blocking.
    const int block = QueuedBlockAnimation();
    ResetExcludingMeta(block != CombatAnim::None);

    // Any value below 1 leaves the choice to ChooseGetUp.
    CCombatAnimationElement getUp =
        MakeElement(animation >= 1 ? animation : ChooseGetUp(*m_pCreature, front), ElementKind::GetUp);
    getUp.m_bCombo = true;
    getUp.m_fBlendTime = GetUpBlend;
    QueueCombatAnimation(getUp);
    if (block != CombatAnim::None)
        BlockWith(block);
}

void CCombatAnimation::FinishKnockdownAnimation() {
    if (Has(Status::Dying)) {
        m_pCreature->DoDeath();
        return;
    }
    // The kind of fall is read now, because finishing the style switch resets the queue, and the
    // side to get up from depends on it.
    const ElementKind fall = m_cQueue.m_Current.m_nKind;
    if (Has(Status::SwitchingStyle))
        FinishStyleSwitchAnimations(m_nSwitchToStyle);
    // The dead, and those who are debilitated on the ground, stay down.
    if (Has(Status::Dead) || m_pCreature->GetStatus(Status::Debilitated, DebilitatedOnGround))
        return;
    PlayGetUpAnimation(fall == ElementKind::KnockbackFront || fall == ElementKind::KnockdownFront,
                       m_pCreature->m_pKnockbackInfo->m_nGetUpAnimation);
}

void CCombatAnimation::PlayBlockingAnimation(const CCombatAnimationElement& block) {
    // The get-up has to be played to its end, so here it is kept and the block waits behind it.
    // Otherwise the creature first turns to its target.
    if (Has(Status::GettingUp)) {
        m_cQueue.RemoveAllNotOfType(ElementKind::GetUp, false, false, true);
    } else {
        m_pCreature->ReorientToCombatTarget(nullptr, true, true);
        m_cQueue.RemoveAllExceptHeadAndFollowUps(false);
    }
    QueueCombatAnimation(block);
}
