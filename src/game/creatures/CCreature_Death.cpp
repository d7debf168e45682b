/*
 * Takes a creature from the fatal blow to being dead, in two stages. DoDying strips it of its
 * roles and effects, starts the fall and applies what its row of the table of dying asks for.
 * DoDeath then swaps Dying for Dead and applies the death effect. Between them stands the end of
 * the death animation, reported by a callback, but DoDeath runs at once if there is nothing to
 * wait for. The value stored with the Dying status carries a forced death from the first stage to
 * the second.
 */
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimationController.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/EvasionInput.h"
#include "game/creatures/CreatureCrust.h"
#include "game/creatures/CreatureCry.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CRandomRewards.h"

#include <strings.h>

namespace {

void AnimEventDoDeath(CZypObject*, const char* event, void* creature, void*) {
    constexpr std::string_view Done = "done", DeathAnimation = "diebck2";
    // A resurrection cuts the fall short too.
    CCreature& dying = *static_cast<CCreature*>(creature);
    // The event is "done" in any case of letters, followed directly by the name of the animation,
    // as in "donediebck2". The name is looked at only once the first four letters match, so the
    // pointer stays within the string.
    if (strncasecmp(event, Done.data(), Done.size()) == 0 && event + Done.size() == DeathAnimation &&
        dying.GetStatus(Status::Dying))
        dying.DoDeath();
}

void StopWaitingForDeath(CCreature& creature) {
    // The handle is emptied as it is taken, so a second call does nothing.
    if (StringCallBack* handle = std::exchange(creature.m_pDeathCallBack, nullptr))
        creature.GetBodyModel()->DeregisterStringCallback(handle);
}

void LeaveCombatRoles(CCreature& creature) {
    if (CPlayerCreature* player = creature.AsCPlayerCreature()) {
        player->OverrideAllCombatAreas();
        // The cry of the henchman is for a fight only; a player who falls outside combat gets
        // none.
        if (player->IsInCombatMode())
            player->PlaySoundSetOnHenchman(CreatureCry::PlayerHasFallen);
    } else if (creature.GetIsSelectedHenchman()) {
        Player()->CleanHenchmenCombatMode(Player()->m_nSelectedHenchman, false);
    }
}

void StripEffects(CCreature& creature) {
    // The flag is cleared together with the crust, so that the glow can be started again if the
    // creature comes back to life.
    if (std::exchange(creature.m_bChiGlowShown, false))
        CreatureCrust::Finish(CreatureCrust::ChiGlow, creature.GetId());
    creature.ClearAllEffects();
    creature.m_cDurationStatusList.ClearAllStatuses();
}

void StartDeathCutscene(CPlayerCreature& player) {
    constexpr bool WithBands = true, FromScript = false;
    // Takes the player's movement away before the cutscene begins.
    Steer(player, 0, 0);
    Campaign()->StartCutscene({}, WithBands, FromScript);
}

void RemoveTargetMarker(const CCreature& creature) {
    const CPlayerCreature* player = Player();
    // The marker stays if the player is aiming at someone else.
    if (player && player->m_TargetingSystem->GetMainCombatTarget() == creature.GetId())
        CFloatyManager::KillElementManaged(player->m_nTargetMarker, creature.GetId());
}

// Such a creature dies where it lands, without an animation of its own.
bool IsBeingKnockedDown(const CCreature& creature) {
    const ElementKind kind = creature.m_pCombatAnimation->GetCurrentAnimationType();
    const auto push = static_cast<ElementKind>(creature.GetStatusFlag(Status::KnockedBack));
    // A short knockback counts only during a cutscene. A slide or a mere hit reaction doesn't
    // count, so such a creature still gets its death animation.
    return (!creature.m_pKnockbackInfo->UseShortKnockback() || IsCutsceneRunning()) &&
           (kind == ElementKind::KnockbackFront || kind == ElementKind::Knockback) &&
           push != ElementKind::KnockbackSlide && push != ElementKind::HitReaction;
}

void PlayDeathAnimation(CCreature& creature, const TableRow& way) {
    // In combat the combat animation sees to the fall, and no callback is registered here.
    if (creature.IsInCombatMode() && creature.m_pCombatAnimation) {
        if (!IsBeingKnockedDown(creature))
            creature.m_pCombatAnimation->PlayDeathAnimation(way.Int("Animation"));
        return;
    }
    // What waits for the end of a gesture or a leap would raise the dead.
    for (Gob* model : creature.GetModels())
        model->PlayAnimation(nullptr, 1, AnimFlag::RemoveQueued, 0, DefaultTransition, nullptr);
    // Without the animation, the event of its end would never come.
    const bool plays = creature.m_cAnimationController->SetAnimation(AnimationId::Die);
    Gob* body = creature.GetBodyModel();
    // A creature that is to vanish doesn't wait for its fall either.
    if (!plays || !body || way.Int("Deactivate") > 0) {
        creature.DoDeath();
        return;
    }
    // An earlier registration is dropped first, so that one fall has one callback.
    StopWaitingForDeath(creature);
    creature.m_pDeathCallBack =
        body->RegisterStringCallBack(AnimEventDoDeath, "*", &creature, UsualCallbackNumber, true);
}

void ShowDeath(CCreature& creature, const TableRow& way) {
    const CObjectId id = creature.GetId();
    if (const int effect = way.Int("AreaVisualEffect"); effect > 0 && ActiveArea())
        ActiveArea()->VisualEffect_CreateInArea(effect, creature.GetPosition());

    // Existing effects go before the crust of this death is started below, or they would take it
    // with them. A creature that is to vanish loses them at once, while others let them run out.
    if (way.Int("Deactivate") > 0) {
        creature.VisualEffect_DestroyAll();
        CCrustEffect::DestroyAllEffects(id);
    } else {
        CCrustEffect::FinishAllEffects(id);
    }

    const int crust = way.Int("CrustEffect");
    // PlayEndOnly ends a crust that is already there instead of starting one.
    if (crust > 0 && way.Int("PlayEndOnly") != 0) {
        CreatureCrust::Finish(crust, id);
    } else if (crust > 0) {
        // The crust keeps its own alpha, which matters because the model may be made fully
        // transparent below.
        constexpr bool InheritAlpha = false;
        CCrustEffect::Create(crust, id, EffectLodability::Unset, CCrustEffect::DurationOfAnimation,
                             InheritAlpha);
    }

    // PlayDeathAnimation may already have led to DoDeath and cost the creature its models, hence
    // the test.
    if (way.Int("Invisible") > 0 && creature.m_pAnimBase) {
        creature.SetModelAlpha(0);
        for (Gob* model : creature.GetModels())
            model->TurnOffShadows();
        creature.SetStatus(Status::DiedInvisibly, true);
    }
}

void ApplyWhileDying(CCreature& creature, std::unique_ptr<CGameEffect> effect) {
    // The flag is up only during this one call, which lets the effects list tell what death itself
    // brings from what comes from outside.
    creature.m_pEffects->m_bDeathsOwnEffects = true;
    creature.ApplyEffect(std::move(effect));
    creature.m_pEffects->m_bDeathsOwnEffects = false;
}

// The killer gains what the creature has left.
void TransferStats(CCreature& creature, const TableRow& way) {
    const int transfer = way.Int("StatTransfer");
    if (transfer <= 0)
        return;
    if (auto effect = CCampaign::Create2DAEffect(EffectRow::StatTransfer, transfer)) {
        // The last damager is entered as the creator, which is how the effect knows who gains.
        effect->SetCreator(creature.m_oidLastDamager);
        ApplyWhileDying(creature, std::move(effect));
    }
}

void ApplyDeathsEffect(CCreature& creature, const TableRow& way) {
    if (auto effect = CCampaign::Create2DAEffect(way.Int("Effect"), way.Int("EffectParam"))) {
        // Without a player the effect gets an empty id.
        effect->SetObjectID(1, Player() ? Player()->GetId() : CObjectId());
        ApplyWhileDying(creature, std::move(effect));
    }
}

void WithdrawSupport(CCreature& creature) {
    if (!creature.GetStatus(Status::Supporting) || !creature.GetIsSelectedHenchman())
        return;
    // The player loses the effects that the fallen henchman created and keeps those of others.
    Player()->m_pEffects->RemoveEffectByCreator(creature.GetId());
    CCrustEffect::Finish(creature.GetId(), CreatureCrust::Healing, true);
}

} // namespace

// The order matters. Old effects and statuses go before Dying is set, so that clearing them can't
// touch what death adds. The fall starts before ShowDeath, which may hide the models or put a
// crust on them.
void CCreature::DoDying(bool forced, int dyingRow) {
    const TableRow way(RulesTable::Dying, dyingRow);

    LeaveCombatRoles(*this);
    StripEffects(*this);
    SetStatus(Status::Dying, true, forced ? ForcedDying : CStatus::NoValue);
    SetHealth(0, true);
    if (CPlayerCreature* player = AsCPlayerCreature())
        StartDeathCutscene(*player);
    else
        RemoveTargetMarker(*this);

    // The fall must end also where nobody sees it.
    for (Gob* model : GetModels())
        model->SetForceAnimate(true);
    SoundSource_PlaySoundSet(CreatureCry::Dying);
    PostScriptEvent(ScriptEventType::Died, m_oidLastDamager);
    TransferStats(*this, way);

    PlayDeathAnimation(*this, way);
    ShowDeath(*this, way);
    // A row can switch the default death off but not on again.
    if (m_bUseDefaultDeath)
        m_bUseDefaultDeath = way.Int("UseDefaultDeathType") != 0;
    ApplyDeathsEffect(*this, way);
    m_cRandomRewards->DoRewardPass(this, 1);
    WithdrawSupport(*this);
}

void CCreature::DoDeath() {
    // Has to be read before Dying is cleared, as the value is stored with that status.
    const bool forced = GetStatus(Status::Dying, ForcedDying);
    StopWaitingForDeath(*this);
    SetStatus(Status::Dying, false);
    SetStatus(Status::Dead, true);
    // An inactive creature only changes its statuses. Its weapons stay and no death effect is
    // applied.
    if (!IsActive())
        return;
    UnEquipWeapons();
    if (auto death = CCampaign::Create2DAEffect(EffectRow::Death)) {
        death->m_bScripted = forced;
        ApplyEffect(std::move(death));
    }
}

void CCreature::RemoveDyingEffect() {
    m_pEffects->RemoveEffect(m_pEffects->FindEffect(EffectType::Dying));
}

void CCreature::RemoveDeathEffect() {
    m_pEffects->RemoveEffect(m_pEffects->FindEffect(EffectType::Death));
}
