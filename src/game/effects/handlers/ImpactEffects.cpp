// What a hit sets going and then leaves to itself: a push, a fall out of the ring, a floating text, the mark
// that begins a harmonic combo. None of these effects is kept.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/app/Editions.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/hits/CRingOutInfo.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CreatureCry.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"

namespace {

// --- Knockback.

enum class KnockbackColumn {
    Moves = 1,
    Distance = 2,
    Speed = 3,
    Animation = 4,
    Kind = 5,
    Direction = 6,
    PlayerIsImmune = 7,
    GetUpAnimation = 8,
};

// These number the integers of the effect, not columns of the table. CopyHitIntegers passes on
// these same two slots, so they must change together.
enum KnockbackParameter { DirectionOfHit = 1, Blockable = 2 };

// In the Animation column 0 means that the direction of the hit chooses the animation. That
// differs from NoAnimation, which makes the target slide.
constexpr int AnimationByDirection = 0;
// Replaces the row's Speed for a debilitated target; the row's Distance still holds.
constexpr float HelplessSlideSpeed = 10;
constexpr float BulkyPersonalSpace = 1;

// Being debilitated isn't enough to stand firm; the target must be taking damage over time as
// well. The dead can still be pushed if their personal space is below 1.
bool StandsFirm(const CCreature& target) {
    return target.GetStatus(Status::Transforming) || target.GetStatus(Status::Transformed) ||
           !target.m_pAppearance || !target.m_pAppearance->m_bPlayDamageAnimations ||
           target.GetStatus(Status::NoReactionAnimations) ||
           (target.GetStatus(Status::Debilitated) && target.GetStatus(Status::DamageOverTime)) ||
           (target.IsDeadOrDying() && target.GetPersonalSpace() >= BulkyPersonalSpace);
}

// The test for None comes first, so that the style is never asked about an animation that isn't
// there.
bool IsInUninterruptibleMove(const CCreature& target) {
    const int animation = target.GetCurrentAnimation();
    return animation != CombatAnim::None &&
           StyleAnimation(target.GetCurrentStyle(), animation).m_bIgnoresDamageAnim;
}

// There are three outcomes: a slide without animation for the helpless or a row that names none,
// the row's own animation and kind, or one resolved from the hit. The direction is handled apart
// from this, so a slide can also follow the hit.
void ChooseKnockbackAnimation(CKnockbackInfo& push, const TableRow& row, bool helpless, HitDirection hit) {
    const int animation = row.Int(KnockbackColumn::Animation, CKnockbackInfo::NoAnimation);
    // Set first, because the slide below changes only the kind and relies on this.
    push.m_nAnimation = CKnockbackInfo::NoAnimation;
    push.m_nDirectionType = PushDirection(row.Int(KnockbackColumn::Direction));
    if (helpless || animation == CKnockbackInfo::NoAnimation) {
        push.m_nKind = ElementKind::KnockbackSlide;
    } else if (animation != AnimationByDirection) {
        push.m_nAnimation = animation;
        push.m_nKind = ElementKind(row.Int(KnockbackColumn::Kind, static_cast<int>(ElementKind::Knockback)));
    } else {
        push.ResolveKnockbackAnimation(hit);
    }
    if (push.m_nDirectionType == PushDirection::FromHit)
        push.ResolveKnockbackDirection(hit);
}

EffectResult OnApplyEffectKnockback(CCreature& target, CGameEffect& effect, bool) {
    if (StandsFirm(target) || IsInUninterruptibleMove(target))
        return DELETE_EFFECT;
    target.ResolveSound(CreatureCry::KnockedBack);
    // A block counts only if the effect says so in its integer. A fixed row then replaces the
    // effect's own, so a blocked push takes its distance and animation from there.
    const bool blocked = effect.GetInteger(Blockable) && target.GetStatus(Status::Blocking);
    const TableRow row(RulesTable::Knockback, blocked ? CKnockbackInfo::BlockedRow : effect.m_nRowIndex);
    if (row.Index() < 1 || !row.Exists())
        return DELETE_EFFECT;

    // The creature has one such record and reuses it, so what the last push left must be cleaned
    // out first.
    CKnockbackInfo& push = *target.m_pKnockbackInfo;
    push.Clean();
    // An area effect that hits its own applier has the target as its creator; object 0 then tells
    // who is behind it. This is stored before the test for an immune player, and RingOut reads it
    // later.
    push.m_oidKnocker = effect.m_oidCreator == target.GetId() ? effect.GetObjectID(0) : effect.m_oidCreator;
    if (target.IsPlayer() && row.Int(KnockbackColumn::PlayerIsImmune))
        return DELETE_EFFECT;

    const bool helpless = target.GetStatus(Status::Debilitated);
    ChooseKnockbackAnimation(push, row, helpless, HitDirection(effect.GetInteger(DirectionOfHit)));
    push.m_bMoves = row.Int(KnockbackColumn::Moves);
    // A push that doesn't move leaves distance and speed as Clean set them.
    if (push.m_bMoves) {
        push.m_fDistance = row.Float(KnockbackColumn::Distance);
        push.m_fSpeed = helpless ? HelplessSlideSpeed : row.Float(KnockbackColumn::Speed);
    }
    push.m_vStart = target.GetPosition();
    push.m_nKnockbackRow = row.Index();
    push.m_nGetUpAnimation = row.Int(KnockbackColumn::GetUpAnimation, CKnockbackInfo::NoAnimation);
    // Comes last, once the record is complete. The effect itself can go, since the push is carried
    // on from the record.
    push.SetMoving(true);
    return DELETE_EFFECT;
}

// --- RingOut. Its table is the one that the effect names.

enum class RingOutColumn { Animation = 1, CameraBehavior = 2, VisualEffect = 3, SinkLimit = 4 };

constexpr int RingOutPlayFlags = 65;

// Who has to survive would stay down there for ever, out of everybody's reach.
bool CanBeRungOut(CCreature& target, const CCreature* knocker) {
    // Without a knocker there is no fall. The selected follower can be rung out only when the
    // knocker is the player.
    return knocker && !target.IsDeadOrDying() && !target.IsInvulnerable(true) &&
           target.m_nMinimumHealth < 1 && (knocker->IsPlayer() || !target.GetIsSelectedHenchman());
}

void QueueFall(CCreature& target, int animation) {
    CCombatAnimation* queue = target.m_pCombatAnimation.get();
    if (!queue || animation == CombatAnim::None)
        return;
    // The element is a local copy, so its flags have to be set before it is queued.
    CCombatAnimationElement fall = queue->MakeElement(animation, ElementKind::HitReaction);
    fall.m_nPlayFlags = RingOutPlayFlags;
    queue->QueueCombatAnimation(fall);
}

// Called only when the player is the knocker. The target's mark and its floaty are taken away, and
// the Default behaviour leaves the camera as it is.
void WatchFall(CPlayerCreature& player, CCreature& target, CombatCameraBehavior camera) {
    target.VisualEffect_Destroy(CGameObject_VisualEffects::TargetMark);
    CFloatyManager::KillElementManaged(player.m_nTargetMarker, {});
    if (camera != CombatCameraBehavior::Default)
        player.SetCombatCameraBehavior(camera);
}

EffectResult OnApplyEffectRingOut(CCreature& target, CGameEffect& effect, bool) {
    // The knocker is read from the last push, not from this effect's creator, so a Knockback has
    // to have recorded one beforehand.
    CCreature* knocker = FindCreature(target.m_pKnockbackInfo->m_oidKnocker);
    if (!CanBeRungOut(target, knocker))
        return DELETE_EFFECT;
    // The fall replaces the push and any reaction to damage, so those statuses and the pending
    // actions go before RingOut is set. HarmonicStart looks for this status and leaves such a
    // target alone.
    target.SetStatus(Status::KnockedBack, false);
    target.SetStatus(Status::ReactingToDamage, false);
    target.m_pAI->ClearAllActions();
    target.SetStatus(Status::RingOut, true);

    // The effect supplies both the table and the row, so different tables can share this handler.
    const TableRow row(RulesTable(effect.m_n2DA), effect.m_nRowIndex);
    const auto camera = CombatCameraBehavior(row.Int(RingOutColumn::CameraBehavior));
    QueueFall(target, row.Int(RingOutColumn::Animation));
    if (CPlayerCreature* player = knocker->AsCPlayerCreature())
        WatchFall(*player, target, camera);
    ShowVisualEffect(target, row.Int(RingOutColumn::VisualEffect), EffectLodability::Exempt);

    CRingOutInfo& fall = *target.m_pRingOutInfo;
    fall.m_nAnimation = row.Int(RingOutColumn::Animation);
    fall.m_oidKnocker = knocker->GetId();
    fall.m_nCameraBehavior = row.Int(RingOutColumn::CameraBehavior);
    fall.m_fSinkLimit = row.Float(RingOutColumn::SinkLimit);
    fall.m_nRingOutRow = row.Index();
    fall.m_nVisualEffect = row.Int(RingOutColumn::VisualEffect);
    // The record is reused for each fall, so its progress must go back to the start; otherwise a
    // second fall would go on from where the first had stopped.
    fall.m_fSunk = 0;
    fall.m_nStep = 0;
    return DELETE_EFFECT;
}

// --- Floaty.

EffectResult OnApplyEffectFloaty(CCreature& target, CGameEffect& effect, bool) {
    constexpr int TypeWithText = 1;
    // Nothing is shown where the target's stats may not change or while a cutscene runs.
    if (!target.IsStatChangeAllowed() || IsCutsceneRunning())
        return DELETE_EFFECT;
    const TableRow row(RulesTable::Floaties, effect.m_nRowIndex);
    CFloatyText floaty = CFloatyManager::CreateFloatyText(
        &target, row.Index(), row.Int("FloatyType") == TypeWithText ? effect.GetString(0) : CExoString());
    // A managed text has no time limit of its own, and returns before the override below, which
    // therefore has no effect on it.
    if (row.Int("Managed")) {
        floaty.m_fDuration = 0;
        floaty.m_bTimed = false;
        CFloatyManager::AddElementManaged(floaty);
        return DELETE_EFFECT;
    }
    if (effect.m_fOverrideDuration > 0)
        floaty.m_fDuration = effect.m_fOverrideDuration;
    CFloatyManager::AddElementFireAndForget(floaty);
    return DELETE_EFFECT;
}

// --- HarmonicStart. Its row is the status that marks the target.

EffectResult OnApplyEffectHarmonicStart(CCreature& target, CGameEffect& effect, bool) {
    // The square of 5.61: the player must be within 5.61 units of the target. At 5 units the
    // square is 25 and the mark is set; at 6 it is 36 and it isn't.
    constexpr float ReachSquared = 31.4721f;
    constexpr float MarkSeconds = 5;
    // Has to agree with MarkSeconds, so that the crust is seen for as long as the status lasts.
    constexpr int MarkMilliseconds = 5000;
    constexpr int MarkCrust = 241;
    constexpr uint32_t KioskHint = 117112;

    CPlayerCreature* player = Player();
    // A corpse would lose the status that keeps it dead, and who falls out of the ring would hang in the air.
    if (!player || target.GetDead() || target.GetStatus(Status::RingOut) ||
        magnitudesqr(player->GetPosition() - target.GetPosition()) > ReachSquared)
        return DELETE_EFFECT;
    // All ordinary statuses go first. The mark itself is put in the timed list, which ends it
    // after 5 seconds.
    target.m_cStatusList.ClearAllStatuses();
    target.m_cDurationStatusList.AddStatus({Status(effect.m_nRowIndex)}, MarkSeconds, WorldTimer());
    // The crust of an earlier mark is finished first, so that a repeated mark starts a new one for
    // its full time.
    CCrustEffect::Finish(target.GetId(), MarkCrust, true);
    StartCrust(target, MarkCrust, EffectLodability::Exempt, MarkMilliseconds);
    if (Kiosk)
        player->m_pAI->DisplayFloatingText(CExoLocString(KioskHint), target.GetId(), player->m_nGender);
    return DELETE_EFFECT;
}

constexpr EffectHandlers ImpactHandlers[] = {
    {EffectType::Knockback, OnApplyEffectKnockback},
    {EffectType::RingOut, OnApplyEffectRingOut},
    {EffectType::Floaty, OnApplyEffectFloaty},
    {EffectType::HarmonicStart, OnApplyEffectHarmonicStart},
};

} // namespace

// None of these handlers has a removal or a pulse, since each one deletes its effect at once.
std::span<const EffectHandlers> ImpactEffects() {
    return ImpactHandlers;
}
