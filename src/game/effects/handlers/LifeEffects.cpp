// The effects that end and restore a creature's life. A dying creature carries a Dying effect, and a dead one
// a Death effect until it is resurrected.

#include "engine/animation/AnimRun.h"
#include "engine/animation/Random.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CreatureCry.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CRules.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTriggerList.h"

namespace {

// LayOutCorpse plays it, while LiesDead and IsInCorpseAnimation look for it by name, so all three
// must go by the same name.
constexpr const char* CorpseAnimation = "deadbck2";

// The integer of a Dying effect that is set when a resurrection calls the death off.
constexpr int CalledOff = 7;

// Forcing a death overrules only the ban on changing stats. A creature with the Plot flag is
// spared even then.
bool CanDie(const CCreature& target, bool forced) {
    return (forced || target.IsStatChangeAllowed()) && !target.HasFlag(GameObjectFlag::Plot);
}

// --- Dying.

void RewardKill(CPlayerCreature& player, CCreature& victim, CObjectId killer) {
    // The reputation is that of the victim's faction towards the player's. The killer isn't asked
    // about, so the player gains experience for an enemy whoever killed it.
    if (g_pRules->m_factions.GetReputation(victim.m_pAI->m_nFaction, player.m_pAI->m_nFaction) ==
        Reputation::Enemy) {
        player.m_cPlayerStats.IncrementDeathCounter(victim.m_pAppearance ? victim.m_pAppearance->m_nAppearance
                                                                         : -1);
        player.AddCurrentExperience(victim.GetExperienceValue(), CombatLogRow::KillExperience);
        if (!victim.IsPlayer())
            victim.m_pTriggerList->DoCombatAreaRewards(&victim, true);
    }
    // The test for validity keeps two empty ids from counting as a match when nobody is named as
    // the killer.
    if (killer.IsValid() && killer == player.GetCurrentHenchmenObjectId())
        player.PlaySoundSetOnHenchman(CreatureCry::OwnKill);
    if (killer == player.GetId() && victim.IsBossCreature()) {
        rand_wincompatible(); // The draw chooses nothing, but later chances follow from it.
        player.PlaySoundSetOnHenchman(CreatureCry::PlayersFeat);
    }
}

EffectResult OnApplyEffectDying(CCreature& target, CGameEffect& effect, bool loading) {
    // A minimum health of 1 or more prevents death even when a script forces it. The last test
    // keeps a second Dying effect from running the scripts and giving the rewards again.
    if (!CanDie(target, effect.m_bScripted) || target.m_nMinimumHealth >= 1 || target.IsDeadOrDying())
        return DELETE_EFFECT;
    // Its scripts have run and its rewards were given before the save. Its first update lays it out.
    if (loading) {
        target.SetStatus(Status::Dead, true);
        return DELETE_EFFECT;
    }
    const int row = target.VerifyDyingIndex(effect);
    // The delay becomes the effect's duration, so when it runs out the removal handler below
    // finishes the death.
    effect.m_fDuration = TableRow(RulesTable::Dying, row).Float("DeactivateDelay");
    target.DoDying(effect.m_bScripted, row);

    if (Player())
        RewardKill(*Player(), target, effect.m_oidCreator);
    // Focus mode can't outlast either of the two it concerns: the player and the creature in
    // focus.
    if (target.IsPlayer() || target.GetId() == App().m_oidFocusCreature)
        App().DeactivateFocusMode();
    return STORE_EFFECT;
}

// Does nothing if the row doesn't ask for it, if the creature is already dead, or if a
// resurrection has set the CalledOff integer.
void OnRemoveEffectDying(CCreature& target, CGameEffect& effect) {
    if (TableRow(RulesTable::Dying, effect.m_nRowIndex).Int("Deactivate") <= 0 || target.GetDead() ||
        effect.GetInteger(CalledOff))
        return;
    target.DoDeath();
    target.Deactivate(0);
}

// --- Death.

bool LiesDead(Gob* body) {
    // The time starts at -1, so a body for which no time is written doesn't count as lying dead.
    float time = -1, length = 0;
    return body && body->GetAnimation(CorpseAnimation, &time, &length) && time >= 0;
}

// Who is still falling, because a script has killed him as it made him, doesn't die again at the end of his fall.
void LayOutCorpse(CCreature& target) {
    target.SetStatus(Status::Dying, false);
    target.SetStatus(Status::Dead, true);
    // A body already in the pose is left alone, so that the animation doesn't start again.
    if (LiesDead(target.GetBodyModel()))
        return;
    for (Gob* model : target.GetModels()) {
        model->SetForceAnimate(true);
        model->PlayAnimation(CorpseAnimation, 1, 0, 0, -1, nullptr);
    }
}

void Fall(CCreature& target) {
    target.SetStatus(Status::Dead, true);
    // The flag is raised only if the player's main target is a placeable; with a creature or
    // nothing as target it stays as it was.
    CGameObject* playersTarget =
        Player() ? FindObject(Player()->m_TargetingSystem->GetMainCombatTarget()) : nullptr;
    if (playersTarget && playersTarget->AsCArtPlaceable())
        Combat().m_bCheckRemainingTargets = true;
}

EffectResult OnApplyEffectDeath(CCreature& target, CGameEffect& effect, bool loading) {
    // Loading counts as forced, since the death was accepted before the save. A second Death
    // effect is refused, so the steps below run once for each death.
    if (!target.IsActive() || target.m_pEffects->FindEffect(EffectType::Death) ||
        !CanDie(target, loading || effect.m_bScripted))
        return DELETE_EFFECT;
    target.m_pTriggerList->RemoveFromCombatAreas(false);
    for (Gob* model : target.GetModels())
        model->TurnOffShadows();
    // Has to come before LayOutCorpse, which clears the Dying status that is read here.
    if (loading) // The body of one who is still falling goes like any other.
        target.SetStatus(Status::KilledByDeathEffect, !target.GetStatus(Status::Dying));
    target.PostScriptEvent(ScriptEventType::Dead, target.m_oidLastDamager);

    if (target.IsPlayer()) {
        // A dead player is neither laid out nor given the Dead status here: the player's target is
        // dropped and a timer is started instead.
        target.m_TargetingSystem->SetMainCombatTarget({});
        Campaign()->StartPlayerIsDeadTimer();
    } else if (loading) {
        LayOutCorpse(target);
    } else {
        Fall(target);
    }
    target.SetEmotion(ECreatureEmotions::All);
    if (target.GetIsSelectedHenchman())
        Player()->GetHenchmanInfo(Player()->m_nSelectedHenchman)->m_bDied = true;
    target.SetStatus(Status::HarmonicCombo, false);
    return STORE_EFFECT;
}

// Undoes the forced animation that LayOutCorpse set; after an ordinary fall there is nothing to
// undo.
void OnRemoveEffectDeath(CCreature& target, CGameEffect&) {
    for (Gob* model : target.GetModels())
        model->SetForceAnimate(false);
}

// --- Resurrection.

bool IsInCorpseAnimation(Gob* body) {
    const char* name = nullptr;
    float time, length, speed;
    int flags;
    return body && body->GetCurrentAnimationState(&name, &time, &length, &flags, &speed) &&
           CExoString(name).CompareNoCase(CorpseAnimation);
}

// In combat the queue plays the rise, as it runs the creature's animations there. Elsewhere the
// choice depends on whether the body is in the corpse pose.
void GetUp(CCreature& target) {
    if (target.IsInCombatMode() && target.m_pCombatAnimation)
        target.m_pCombatAnimation->PlayGetUpAnimation(false, CombatAnim::None);
    else if (IsInCorpseAnimation(target.GetBodyModel()))
        target.SetAnimation(AnimationId::GetUpFromDeath, 1, AnimFlag::NeverReuse);
    else
        target.SetAnimation(AnimationId::GetUp);
}

// With its first integer set, the creature takes part in the fight again.
EffectResult OnApplyEffectResurrection(CCreature& target, CGameEffect& effect, bool) {
    // The scripts' slowing effect has the same number, but comes from no table.
    if (effect.m_n2DA < 0)
        return DELETE_EFFECT;
    // The end of a Dying effect may have deactivated the creature, so it is made active before
    // anything else is restored.
    if (!target.IsActive())
        target.Activate();

    // This must be set before RemoveDyingEffect: the removal handler would otherwise go through
    // with the death and deactivate the creature in the middle of its return.
    if (CGameEffect* dying = target.m_pEffects->FindEffect(EffectType::Dying))
        dying->SetInteger(CalledOff, 1);
    target.RemoveDyingEffect();
    target.RemoveDeathEffect();
    target.m_bDeathFade = false;
    target.m_cStatusList.ClearAllStatuses();
    if (effect.GetInteger(0) != 0)
        target.m_pTriggerList->AddToCombatAreas(false);
    // Outside the fight that it died in, its health may not change otherwise.
    target.SetHealth(static_cast<float>(target.GetHealthBase()), true);
    // The mark that the player has fallen is cleared in every combat area, not only in the one
    // where it happened.
    if (target.IsPlayer())
        for (CCombatAreaInfo* area : AllCombatAreas())
            area->SetPlayerHasFallen(false);

    GetUp(target);
    // Gives back the shadows that the Death effect turned off and makes the models fully opaque
    // again.
    for (Gob* model : target.GetModels()) {
        model->TurnOnFullShadows();
        model->SetModAlpha(1);
    }
    return DELETE_EFFECT;
}

// --- Decapitation.

constexpr int UsualDyingRow = 1;

// The head is lost in about four cases of five: a draw of 0.5 takes it, one of 0.1 leaves it. The
// neck is compared first, so a creature of another type uses up no draw.
bool LosesHead(const CCreature& target, const TableRow& row) {
    constexpr float ChanceToKeepIt = 0.2f;
    return target.GetAppearanceRow().Int("NeckSocketType") == row.Int("NeckSocket") &&
           RandomUpToOne() > ChanceToKeepIt;
}

EffectResult OnApplyEffectDecapitation(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::Decapitations, effect.m_nRowIndex);
    int dyingRow = UsualDyingRow;
    if (LosesHead(target, row)) {
        // Only the change of head depends on the gore option. The row's own way of dying is taken
        // either way.
        if (const int head = row.Int("ReplacementHead");
            head > 0 && Options().m_bGore && target.m_pAppearance) {
            target.m_nHeadType = head;
            target.m_pAppearance->CreateHeadAppearance(head, false);
        }
        dyingRow = row.Int("DyingEffect", UsualDyingRow);
    }
    // A row can name 0 to cause no death at all; a row that leaves the column out falls back on
    // row 1.
    if (dyingRow < 1)
        return DELETE_EFFECT;

    // The target is named as the creator, so RewardKill gets the victim's own id as that of the
    // killer.
    auto dying = MakeEffect(EffectRow::Dying, dyingRow, target.GetId());
    dying->SetUnblockable();
    dying->m_nSpellId = effect.m_nSpellId;
    // Without this, a death that a script ordered would no longer count as forced in CanDie.
    dying->m_bScripted = effect.m_bScripted;
    target.ApplyEffect(std::move(dying));
    return DELETE_EFFECT;
}

constexpr EffectHandlers LifeHandlers[] = {
    {EffectType::Dying, OnApplyEffectDying, OnRemoveEffectDying},
    {EffectType::Death, OnApplyEffectDeath, OnRemoveEffectDeath},
    {EffectType::Resurrection, OnApplyEffectResurrection},
    {EffectType::Decapitation, OnApplyEffectDecapitation},
};

} // namespace

std::span<const EffectHandlers> LifeEffects() {
    return LifeHandlers;
}
