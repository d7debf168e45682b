// Effects that put a creature into a state for as long as they last, and undo exactly that when they end.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimationController.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/combat/CCdFighter.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CFactions.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTriggerList.h"

namespace {

// Zero, a negative length or anything that comes to less than one millisecond means that the crust
// lasts as long as its animation. 2.5 seconds give 2500, and 0 gives DurationOfAnimation.
int CrustMilliseconds(float seconds) {
    const int milliseconds = FloatToInt(seconds * 1000);
    return milliseconds < 1 ? CCrustEffect::DurationOfAnimation : milliseconds;
}

// --- What debilitations and confusions share.

bool HasStatusOf(const CCreature& target, const TableRow& row) {
    // A negative Status column means that the row has no status to look for. The row index goes
    // along with the status, just as the apply handlers pass it to SetStatus.
    const int status = row.Int("Status");
    return status >= 0 && target.GetStatus(Status(status), row.Index());
}

// Both ailments ask this before they change anything, so a refusal leaves the target as it was.
// Plot creatures and the dead or dying refuse outright. Otherwise a second helping of the same row
// needs a Stackable column other than 0, and that column counts for nothing while Status is 0:
// such a row is taken if the target doesn't have it yet.
bool TakesAilment(const CCreature& target, const TableRow& row) {
    if (target.HasFlag(GameObjectFlag::Plot) || target.IsDeadOrDying())
        return false;
    const bool stackable = row.Int("Status") != 0 && row.Int("Stackable") != 0;
    return stackable || !HasStatusOf(target, row);
}

void StopStriking(CCreature& target) {
    if (target.m_pCdFighter)
        target.m_pCdFighter->SetIdle();
}

// Unhamper has to read the same columns under the same conditions, for the two undo each other. A
// TimeFactor of 0.5 is passed as 0.5 here and as 1 / 0.5 = 2 there. Zero or less leaves the speed
// alone in both, which also keeps the division there from meeting a zero.
void Hamper(CCreature& target, const TableRow& row) {
    if (const float factor = row.Float("TimeFactor"); factor > 0)
        target.SetTimeFactorOverall(factor);
    if (row.Int("DisableAI") > 0)
        target.m_bDisableCombatAIEngine = true;
    ShowVisualEffect(target, row.Int("ImpactVisualEffect"), EffectLodability::Lodable);
}

void Unhamper(CCreature& target, const TableRow& row) {
    if (const float factor = row.Float("TimeFactor"); factor > 0)
        target.SetTimeFactorOverall(1 / factor);
    if (row.Int("DisableAI") > 0)
        target.m_bDisableCombatAIEngine = false;
}

// --- Debilitation.

int DebilitationCrust(const CCreature& target, const TableRow& row) {
    // Applying and removing both choose the crust here, so that the one finished is the one that
    // was started.
    return row.Int(target.IsLarge() ? "LargeCrustEffect" : "DurationCrustEffect");
}

// A status may bring a stance of its own.
void TakeNewStance(CCreature& target) {
    if (!target.m_pCombatAnimation)
        return;
    // The name of the stance decides. Speed and blend are fetched because the call wants somewhere
    // to put them.
    CExoString stance;
    float speed, blend;
    target.m_pCombatAnimation->GetReadyAnimInfo(stance, &speed, &blend);
    // With the plain stance the current animation goes on undisturbed. Any other name cuts it
    // short and starts the ready animation, so the status has to be set before this function runs.
    if (stance == "ready")
        return;
    InterruptCombatAnimation(target);
    PlayReadyAnimation(target);
}

EffectResult OnApplyEffectDebilitation(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::Debilitations, effect.m_nRowIndex);
    if (!TakesAilment(target, row))
        return DELETE_EFFECT;
    const auto status = Status(row.Int("Status"));
    target.SetStatus(status, true, row.Index());
    // A brittle creature counts as debilitated too, so this status brings a second one, and the
    // removal has to clear both.
    if (status == Status::Brittle)
        target.SetStatus(Status::Debilitated, true, row.Index());
    StopStriking(target);
    TakeNewStance(target);
    Hamper(target, row);

    // The crust isn't timed by the effect. It stays until OnRemoveEffectDebilitation finishes it.
    if (const int crust = DebilitationCrust(target, row); crust > 0)
        CCrustEffect::Create(crust, target.GetId(), EffectLodability::Lodable, CCrustEffect::UntilFinished,
                             /*inheritAlpha=*/false);
    if (const int texture = row.Int("TextureReplace"); texture > 0)
        target.ResolveTextureReplace(texture);
    if (effect.GetShowFloaties(&target) && !IsCutsceneRunning())
        ShowStatusText(target, effect, row.Int("FloatyStrRef"));
    return STORE_EFFECT;
}

void OnRemoveEffectDebilitation(CCreature& target, CGameEffect& effect) {
    const TableRow row(RulesTable::Debilitations, effect.m_nRowIndex);
    // The status may have been cleared by something else in the meantime, as
    // OnApplyEffectTransform does with Debilitated. Then it is left alone, but speed, AI, crust
    // and texture below are still given back, since the apply handler changed them regardless.
    if (HasStatusOf(target, row)) {
        const auto status = Status(row.Int("Status"));
        target.SetStatus(status, false, row.Index());
        if (status == Status::Brittle)
            target.SetStatus(Status::Debilitated, false);
    }
    Unhamper(target, row);
    FinishCrust(target, DebilitationCrust(target, row));
    if (row.Int("Animation") > 0)
        target.SetPauseAnimation(); // which is the stance in a fight only
    // Zero takes the replacement back, which is why the apply handler accepts just numbers above
    // zero.
    if (row.Int("TextureReplace") > 0)
        target.ResolveTextureReplace(0);
}

// --- Confusion.

// The effect remembers in these integers what the creature was, so that they are saved with it.
enum ConfusionParameter { OwnFaction = 0, OwnAggressiveness = 1 };

// The confusion of this row lays a creature on the ground.
constexpr int CollapseRow = 5;
constexpr int GetUpFromCollapse = 180;
constexpr int AppearanceWithoutCollapse = 55;

// The type has to be tested first. A row index belongs to the table of its own effect type, and
// RememberSide passes in whatever effects the creature has.
bool ChangesFaction(const CGameEffect& effect) {
    return effect.m_nType == EffectType::Confusion &&
           TableRow(RulesTable::Confusions, effect.m_nRowIndex).Int("ChangeFaction") != 0;
}

void SetSide(CCreature& target, int faction, int aggressiveness) {
    // The call needs both the old and the new faction, so it must come before the field is
    // overwritten.
    target.m_pAI->UpdateObjectState(target.m_pAI->m_nFaction, faction);
    target.m_pAI->m_nFaction = faction;
    target.m_pCombatAI->m_nAggressiveness = aggressiveness;
}

// A creature that is confused already has its own side in the earlier effect.
void RememberSide(const CCreature& target, CGameEffect& effect) {
    // The current side is stored first and replaced if an earlier confusion knows better. Say a
    // neutral creature of aggressiveness 2 is confused twice. The first effect stores neutral and
    // 2 and makes it hostile. The second finds it hostile and copies neutral and 2 from the first,
    // instead of taking the confusion for its nature. A creature that is hostile without any such
    // effect keeps Hostile as its own side.
    effect.SetInteger(OwnFaction, target.m_pAI->m_nFaction);
    effect.SetInteger(OwnAggressiveness, target.m_pCombatAI->m_nAggressiveness);
    if (target.m_pAI->m_nFaction != Faction::Hostile)
        return;
    for (const CGameEffect* earlier : target.m_pEffects->GetEffects())
        if (ChangesFaction(*earlier))
            for (const int index : {OwnFaction, OwnAggressiveness})
                effect.SetInteger(index, earlier->GetInteger(index));
}

void PlayConfusedAnimation(CCreature& target, AnimationId animation) {
    if (!target.m_pCombatAnimation)
        return;
    // A creature that is being knocked back finishes that movement, and the confusion shows no
    // animation of its own.
    const ElementKind playing = target.m_pCombatAnimation->GetCurrentAnimationType();
    if (playing == ElementKind::KnockbackFront || playing == ElementKind::Knockback)
        return;
    if (target.IsInCombatMode())
        InterruptCombatAnimation(target);
    // One appearance gets another animation in place of the collapse. The swap is made last, so
    // that it affects just what is played and not the row.
    if (animation == AnimationId::Collapse && target.GetAppearanceType() == AppearanceWithoutCollapse)
        animation = AnimationId::CollapseAlternate;
    target.SetAnimation(animation);
}

void EndConfusedAnimation(CCreature& target, const TableRow& row) {
    // Rows other than the collapse need no getting up: the creature goes to its pause animation,
    // and a player is left as he is.
    if (row.Index() != CollapseRow) {
        if (!target.IsPlayer())
            target.SetPauseAnimation();
    } else if (!target.IsInCombatMode()) {
        // Outside a fight the plain animation is enough. In a fight the combat animation has to do
        // it, unless a knockback has hold of the creature.
        target.SetAnimation(AnimationId::GetUp);
    } else if (!target.GetStatus(Status::KnockedBack) && target.m_pCombatAnimation) {
        // Getting up makes sense if the creature still plays the animation of the row. If
        // something else has replaced it, the creature goes straight to its stance.
        if (target.m_cAnimationController->m_nCurrentAnimation == AnimationIdOf(row.Int("Animation")))
            target.m_pCombatAnimation->PlayGetUpAnimation(false, GetUpFromCollapse);
        else
            PlayReadyAnimation(target);
    }
}

EffectResult OnApplyEffectConfusion(CCreature& target, CGameEffect& effect, bool loading) {
    const TableRow row(RulesTable::Confusions, effect.m_nRowIndex);
    if (!TakesAilment(target, row))
        return DELETE_EFFECT;
    if (const int animation = row.Int("Animation"); animation > 0)
        PlayConfusedAnimation(target, AnimationIdOf(animation));
    target.SetStatus(Status(row.Int("Status")), true, row.Index());
    StopStriking(target);
    Hamper(target, row);
    // Unlike the crust of a debilitation, this one runs on its own clock. A confusion of 3 seconds
    // gives it 3000 milliseconds, and the removal finishes it if it is still there.
    StartCrust(target, row.Int("DurationCrustEffect"), EffectLodability::Lodable,
               CrustMilliseconds(effect.m_fDuration));

    if (ChangesFaction(effect)) {
        // On loading, the integers come back with the effect. Remembering again would overwrite
        // them with the side that the creature has now, which may be the confused one.
        if (!loading)
            RememberSide(target, effect);
        // A fresh confusion leaves a creature that is hostile already as it is, aggressiveness
        // included. After loading the side is set in any case.
        if (loading || target.m_pAI->m_nFaction != Faction::Hostile)
            SetSide(target, Faction::Hostile, CCombatAI::MaxAggressiveness);
        // Whoever it was fighting was chosen by its former side, so the choice is dropped.
        target.m_TargetingSystem->SetMainCombatTarget({});
    }
    if (effect.GetShowFloaties(&target) && effect.m_fDuration > 0)
        ShowStatusText(target, effect, row.Int("FloatyStrRef"));
    return STORE_EFFECT;
}

void OnRemoveEffectConfusion(CCreature& target, CGameEffect& effect) {
    const TableRow row(RulesTable::Confusions, effect.m_nRowIndex);
    target.SetStatus(Status(row.Int("Status")), false, row.Index());
    Unhamper(target, row);
    if (row.Int("Animation") > 0)
        EndConfusedAnimation(target, row);
    FinishCrust(target, row.Int("DurationCrustEffect"));
    if (ChangesFaction(effect)) {
        // The old side has to be back before the fights are reconsidered, since they are to be
        // judged by it. The creator becomes the main target after that, so that the reconsidering
        // can't replace him.
        SetSide(target, effect.GetInteger(OwnFaction), effect.GetInteger(OwnAggressiveness));
        ReconsiderFights(target.GetId());
        if (effect.m_oidCreator.IsValid())
            target.m_TargetingSystem->SetMainCombatTarget(effect.m_oidCreator);
    }
}

// --- Stealth.

// The player fades as he nears the camera, and never back beyond this.
void SetStealthAlpha(CCreature& target, float alpha) {
    target.SetModelAlpha(alpha);
    if (CPlayerCreature* player = target.AsCPlayerCreature(); player && player->m_pCamTransitionManager)
        player->m_pCamTransitionManager->m_fPlayerAlphaCeiling = alpha;
}

EffectResult OnApplyEffectStealth(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::Stealth, effect.m_nRowIndex);
    // The fading applies to every row, but the stealth itself hangs on the crust: without a
    // CrustEffect above 0, neither m_bStealthed nor Status::Stealth is set.
    SetStealthAlpha(target, row.Float("Alpha"));
    if (const int crust = row.Int("CrustEffect"); crust > 0) {
        // An effect without a duration of its own lends the crust its override duration: 0 and 10
        // give 10000 milliseconds. If neither is above zero, the crust lasts as long as its
        // animation.
        const float seconds = effect.m_fDuration > 0 ? effect.m_fDuration : effect.m_fOverrideDuration;
        StartCrust(target, crust, EffectLodability::Exempt, CrustMilliseconds(seconds));
        target.m_TargetingSystem->m_bStealthed = true;
        target.SetStatus(Status::Stealth, true);
    }
    return STORE_EFFECT;
}

void OnRemoveEffectStealth(CCreature& target, CGameEffect& effect) {
    // Everything is reset whether or not the row had a crust. The creature enters the combat areas
    // last, when it no longer counts as stealthed.
    SetStealthAlpha(target, 1);
    FinishCrust(target, TableRow(RulesTable::Stealth, effect.m_nRowIndex).Int("CrustEffect"));
    target.m_TargetingSystem->m_bStealthed = false;
    target.SetStatus(Status::Stealth, false);
    target.m_pTriggerList->AddToCombatAreas(true);
}

// --- Evade. The effect's first object is what the creature dodges. Its first integer tells that it has dodged.

constexpr int HasDodged = 0;

EffectResult OnApplyEffectEvade(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::Evasions, effect.m_nRowIndex);
    // Whatever duration the effect came with is replaced by that of the row.
    effect.SetDurationType(CGameEffect::DURATION_TYPE_TEMPORARY);
    effect.m_fDuration = row.Float("Duration");
    effect.SetInteger(HasDodged, 0); // A save may tell of a dodge before it.
    const CGameObject* threat = FindObject(effect.GetObjectID(0));
    CCombatAnimation* queue = target.m_pCombatAnimation.get();
    // A style that forbids it, a transformed body, a vanished threat or a missing animation queue
    // prevents the dodge. The effect is stored all the same and runs out with HasDodged at 0,
    // which tells the removal to do nothing.
    if (TableRow(RulesTable::Styles, target.GetCurrentStyle()).Int("EvasionAllowed") < 1 ||
        target.GetStatus(Status::Transformed) || !threat || !queue)
        return STORE_EFFECT;

    target.SetOrientation(normalize(threat->GetPosition() - target.GetPosition()), true);
    queue->Reset();
    // The statuses and the mark depend on the queue taking the animation. If it refuses, the
    // creature has turned and its queue is empty, but it hasn't dodged.
    if (queue->QueueCombatAnimation(queue->MakeElement(row.Int("Animation"), ElementKind::Evasion))) {
        target.SetStatus(Status::Evading, true);
        target.SetStatus(Status::EvadeEffect, true);
        effect.SetInteger(HasDodged, 1);
    }
    return STORE_EFFECT;
}

// Whoever has dodged too far away comes back.
void OnRemoveEffectEvade(CCreature& target, CGameEffect& effect) {
    if (!effect.GetInteger(HasDodged))
        return;
    // While EvadeEffect is still set, clearing it is all there is to do. The distance is checked
    // just when something else has cleared it before the effect ends.
    if (target.GetStatus(Status::EvadeEffect)) {
        target.SetStatus(Status::EvadeEffect, false);
        return;
    }
    const CGameObject* threat = FindObject(effect.GetObjectID(0));
    const float farthest = TableRow(RulesTable::Evasions, effect.m_nRowIndex).Float("TeleportDistance");
    // With a TeleportDistance of 10, a creature 12 away is put at the threat's position, and one
    // 10 or 8 away stays where it is.
    if (threat && !IsCutsceneRunning() && magnitude(threat->GetPosition() - target.GetPosition()) > farthest)
        target.SetPositionFar(threat->GetPosition(), true);
}

// --- Unblockable.

EffectResult OnApplyEffectUnblockable(CCreature& target, CGameEffect&, bool) {
    target.SetStatus(Status::Unblockable, true);
    // A crust that is already finishing is passed over, so it isn't told to end a second time.
    if (CCrustEffect::IsEffectActive(target.GetId(), CreatureCrust::Unblockable, true))
        FinishCrust(target, CreatureCrust::Unblockable);
    StartCrust(target, CreatureCrust::UnblockableEffect, EffectLodability::Exempt);
    return STORE_EFFECT;
}

void OnRemoveEffectUnblockable(CCreature& target, CGameEffect&) {
    target.SetStatus(Status::Unblockable, false);
    FinishCrust(target, CreatureCrust::UnblockableEffect);
}

// --- TimeStop. With its first integer set, the creature's projectiles fly on.

float TimeStopFactor(const CGameEffect& effect) {
    // The factor comes from the table of debilitations, which this effect shares.
    return TableRow(RulesTable::Debilitations, effect.m_nRowIndex).Float("TimeFactor");
}

// Applying and removing both come through here, so the first integer must not change while the
// effect lasts. Otherwise the projectiles would get one factor without its counterpart.
void ScaleTime(CCreature& target, const CGameEffect& effect, float factor) {
    target.SetTimeFactorOverall(factor);
    if (effect.GetInteger(0) == 0)
        target.SetTimeFactorProjectiles(factor);
}

EffectResult OnApplyEffectTimeStop(CCreature& target, CGameEffect& effect, bool) {
    // Zero and less are refused because the removal divides by the factor. 0.25 is undone by 1 /
    // 0.25 = 4.
    if (TimeStopFactor(effect) <= 0)
        return DELETE_EFFECT;
    ScaleTime(target, effect, TimeStopFactor(effect));
    target.SetStatus(Status::TimeStop, true);
    return STORE_EFFECT;
}

void OnRemoveEffectTimeStop(CCreature& target, CGameEffect& effect) {
    ScaleTime(target, effect, 1 / TimeStopFactor(effect));
    target.SetStatus(Status::TimeStop, false);
}

// --- Looks.

EffectResult OnApplyEffectTextureReplace(CCreature& target, CGameEffect& effect, bool) {
    // The row index is itself the number of the texture. If it can't be resolved, there is nothing
    // to keep and the effect goes at once.
    return target.ResolveTextureReplace(effect.m_nRowIndex) ? STORE_EFFECT : DELETE_EFFECT;
}

void OnRemoveEffectTextureReplace(CCreature& target, CGameEffect&) {
    target.ResolveTextureReplace(0);
}

EffectResult OnApplyEffectCrustEffect(CCreature& target, CGameEffect& effect, bool) {
    // The effect is just the messenger. The crust lives on by itself for the length of its
    // animation, so the effect is dropped and its entry in StatusHandlers has no remove handler.
    StartCrust(target, effect.m_nRowIndex, EffectLodability::Unset, CCrustEffect::DurationOfAnimation);
    return DELETE_EFFECT;
}

constexpr EffectHandlers StatusHandlers[] = {
    {EffectType::Debilitation, OnApplyEffectDebilitation, OnRemoveEffectDebilitation},
    {EffectType::Confusion, OnApplyEffectConfusion, OnRemoveEffectConfusion},
    {EffectType::Stealth, OnApplyEffectStealth, OnRemoveEffectStealth},
    {EffectType::Evade, OnApplyEffectEvade, OnRemoveEffectEvade},
    {EffectType::Unblockable, OnApplyEffectUnblockable, OnRemoveEffectUnblockable},
    {EffectType::TimeStop, OnApplyEffectTimeStop, OnRemoveEffectTimeStop},
    {EffectType::TextureReplace, OnApplyEffectTextureReplace, OnRemoveEffectTextureReplace},
    {EffectType::CrustEffect, OnApplyEffectCrustEffect},
};

} // namespace

std::span<const EffectHandlers> StatusEffects() {
    return StatusHandlers;
}
