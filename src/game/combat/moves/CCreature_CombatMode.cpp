// How a creature enters and leaves a fight, and how one of a neutral faction behaves in it.

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CRules.h"
#include "game/world/triggers/CCombatAreaInfo.h"

#include <algorithm>

namespace {

// Each of the four switches is on at 0.
enum class NeutralColumn {
    Relaxed = 1,
    Invulnerable = 2,
    NoHitReactions = 3,
    Immune = 4,
    Stance = 5,
    Effect = 6,
    Parameter = 7
};

constexpr int SurrenderedFaction = 50;
// A fighter's head follows its animations alone, without the layers that turn it and move its face.
constexpr const char* HeadBone = "headbone";

void PrepareModels(CCreature& creature) {
    // The callbacks have to be in place before the ready animation starts, or early events of it
    // could be missed. In cutscenes and on large creatures the head bone keeps its other
    // controllers, while the forced animation applies to every model.
    creature.RegisterCombatCallbacks();
    const bool freezesHead = !IsCutsceneRunning() && !creature.IsLarge();
    for (Gob* model : creature.GetModels()) {
        if (freezesHead)
            model->EnableControllingFrom(HeadBone, false);
        model->SetForceAnimate(true);
    }
    CCombatAnimation& animations = *creature.m_pCombatAnimation;
    animations.Reset();
    animations.m_bSkipStuntRemoval = true;
    animations.PlayReadyAnimation();
}

// The other callbacks stay until the last animation of the fight is over.
void ReleaseModels(CCreature& creature) {
    Gob* body = creature.GetBodyModel();
    // The cast handle doubles as the mark that the combat callbacks are bound, so a second call
    // returns here. The exchange below nulls it, and a later Unbind finds nothing to take off
    // twice.
    if (!body || !creature.m_pCastCallBack)
        return;
    body->DeregisterStringCallback(std::exchange(creature.m_pCastCallBack, nullptr));
    body->EnableControllingFrom(HeadBone, true);
    if (creature.IsDeadOrDying())
        return;
    for (Gob* model : creature.GetModels()) {
        model->SetForceAnimate(false);
        model->EnableControllingFrom(HeadBone, true);
    }
}

void TakeUpStyle(CCreature& creature) {
    int& index = creature.m_nCurrentStyleIndex;
    // A negative index counts as the first style. If that one isn't valid, the first valid style
    // is taken: with index -1 and only styles 2 and 3 valid, the index goes from -1 to 0 to 2.
    // With no valid style at all, no switch is started.
    index = std::max(index, 0);
    if (!creature.GetValidStyleDescriptor()) {
        const auto valid = std::ranges::find_if(creature.m_lstStyles, &CStyleDescriptor::IsValid);
        if (valid == creature.m_lstStyles.end())
            return;
        index = static_cast<int>(valid - creature.m_lstStyles.begin());
    }
    creature.m_pCombatAnimation->StartStyleSwitchAnimations(creature.GetCurrentStyle(),
                                                            creature.GetCurrentStyleLevel(), index);
}

// The player, when the creature is the follower that he has chosen.
CPlayerCreature* LeaderOf(const CCreature& creature) {
    return Player() && Player()->IsCurrentlySelectedHenchman(&creature) ? Player() : nullptr;
}

} // namespace

void CCreature::StartCombatMode() {
    if (IsInCombatMode())
        return;
    // The counters are cleared before the second check, so they are reset even for a creature that
    // then isn't let into the fight.
    m_nRecoveryFramesLeft = 0;
    m_nBlockFramesLeft = m_nHealFramesLeft = m_nIdleFramesLeft = 0;
    if (!IsUpdateable() || IsDeadOrDying())
        return;

    SetStatus(Status::LeavingTemporaryStyle, false);
    m_nCombatStartTime = WorldTimer().GetSnapshotTime();
    SetCombatState(1);
    LookAt({});
    m_pAI->ClearAllActions();
    if (m_pAnimBase && m_pCombatAnimation) {
        PrepareModels(*this);
        TakeUpStyle(*this);
    }

    if (IsPlayer()) {
        m_pCombatAI->SetCreatureVariables(m_TargetingSystem->GetMainCombatTarget());
        m_pCombatAI->SetDamageRanges();
        m_pCombatAI->CleanMovementVariables();
    } else {
        m_pCombatAI->Initialize();
    }
    if (CPlayerCreature* leader = LeaderOf(*this))
        leader->ActivateHenchmenCombatMode(leader->m_nSelectedHenchman);
    if (GetIsNeutral())
        ActivateNeutralBehavior();
}

void CCreature::EndCombatMode(bool keepEffectsWhenDying) {
    if (!IsInCombatMode() || !IsActive())
        return;
    CPlayerCreature* player = AsCPlayerCreature();
    if (player) {
        player->m_cAmulet.ResolveCombatGems(false);
        Gui().DeletePanel(Panel::FreeTargetMode);
    }
    // Effects are kept in one case: the caller asked for it and the creature is dead or dying. A
    // living creature loses them whatever the argument.
    if (!keepEffectsWhenDying || !IsDeadOrDying())
        ClearAllEffects();
    VisualEffect_DestroyAll();
    SetStatus(Status::StyleMappingChanged, false);
    CountTimeSpentInStyle();

    if (player)
        m_TargetingSystem->SetMainCombatTarget({});
    m_TargetingSystem->Init(this);
    ReleaseModels(*this);

    m_nChargeTime = 0;
    if (GetValidStyleDescriptor())
        UnEquipWeapons();
    CleanTemporaryStyle(false);
    m_pCombatAI->SetCreatureVariables();
    m_pCombatAI->Reset();
    RemoveCombatStatus();

    FinishStyleCrusts(GetStyle(m_nCurrentStyleIndex), GetId());
    if (m_nCastCrust > 0)
        CreatureCrust::Finish(m_nCastCrust, GetId());
    RemoveSlamVisualEffect();
    if (GetIsNeutral())
        DeactivateNeutralBehavior();
    if (App().m_oidFocusCreature == GetId())
        App().DeactivateFocusMode();

    if (CPlayerCreature* leader = LeaderOf(*this); leader && !IsDeadOrDying())
        leader->CleanHenchmenCombatMode(leader->m_nSelectedHenchman, false);
    // The state drops to 0 only after the clean-up, so the steps above still run with the state of
    // a fight.
    SetCombatState(0);
    Combat().m_pCutsceneMoveSystem->RemoveMovesOf({GetId()});
}

void CCreature::RemoveCombatStatus() {
    if (GetDead())
        return;
    if (m_pCombatAnimation) {
        m_nBlockFramesLeft = 0;
        m_pCombatAnimation->RemoveAllOfType(ElementKind::Block, true);
        EndBlockEffects();
        RemoveSlamVisualEffect();
    }

    ClearChiStatuses();
    for (const Status status : {Status::KnockedBack, Status::UntilCombatEnds, Status::StyleSwitchPending,
                                Status::Evading, Status::SubCombatEnding})
        SetStatus(status, false);
    m_nPendingStyle = 0;
    m_pCombatAI->m_nTurnCounter = 0;
}

void CCreature::CancelCombat() {
    m_pAI->ClearAllActions();
    // A fighting player leaves through the application, anyone else directly, where EndCombatMode
    // returns at once if there is no fight. The target is cleared here as well because
    // EndCombatMode does that only for a player.
    if (IsInCombatMode() && IsPlayer())
        App().DeactivateCombatMode({});
    else
        EndCombatMode();
    m_TargetingSystem->SetMainCombatTarget({});
}

void CCreature::SurrenderToEnemies() {
    CancelCombat();
    // CancelCombat may have left effects in place: EndCombatMode returns before clearing them when
    // the creature isn't fighting.
    ClearAllEffects();
    CPlayerCreature* player = Player();
    // The player is pulled out of the fight as well if the two factions stand at Indifferent or
    // below. This has to be asked before the faction changes further down, or it would compare the
    // new one.
    if (player && player != this &&
        g_pRules->m_factions.GetReputation(m_pAI->m_nFaction, player->m_pAI->m_nFaction) <=
            Reputation::Indifferent) {
        player->CancelCombat();
        player->ClearAllEffects();
    }
    // The exchange stores the new faction and hands over the old one, so UpdateObjectState is
    // called with the change already made.
    m_pAI->UpdateObjectState(std::exchange(m_pAI->m_nFaction, SurrenderedFaction), SurrenderedFaction);
    ReconsiderFights(GetId());
}

bool CCreature::GetIsNeutral() const {
    return Faction::IsNeutral(m_pAI->m_nFaction);
}

bool CCreature::GetNeutralCombatWalk() const {
    return !GetIsNeutral() || !m_pCombatAI->GetNeutralStatus(NeutralStatus::Relaxed);
}

// These two don't ask for the faction, since they are also called while it changes.
void CCreature::ActivateNeutralBehavior() {
    const TableRow row(RulesTable::NeutralBehaviours, m_nNeutralBehavior);
    CCombatAI& ai = *m_pCombatAI;

    if (row.Int(NeutralColumn::Relaxed) == 0) {
        // A stance below 1 in the table gives way to the row of the Pause animation. The same
        // number goes to the animations and, as the flag of the status, to the AI.
        const int stance =
            row.Int(NeutralColumn::Stance) >= 1 ? row.Int(NeutralColumn::Stance) : RowOf(AnimationId::Pause);
        if (m_pCombatAnimation)
            m_pCombatAnimation->m_nOverrideStance = stance;
        ai.SetNeutralStatus(NeutralStatus::Relaxed, true, stance);
    }
    if (row.Int(NeutralColumn::Invulnerable) == 0)
        ai.SetNeutralStatus(NeutralStatus::Invulnerable, true);
    if (row.Int(NeutralColumn::NoHitReactions) == 0)
        ai.SetNeutralStatus(NeutralStatus::NoHitReactions, true);
    if (auto effect =
            CCampaign::Create2DAEffect(row.Int(NeutralColumn::Effect), row.Int(NeutralColumn::Parameter))) {
        // The id has to be read before the move, which empties the pointer. It is kept as the
        // status's flag only if the effect was applied, so that DeactivateNeutralBehavior has an
        // id to remove only then.
        const auto id = static_cast<uint32_t>(effect->m_nId);
        if (ApplyEffect(std::move(effect)))
            ai.SetNeutralStatus(NeutralStatus::HasEffect, true, id);
    }
    // This comes last, or it would refuse the behaviour's own effect.
    if (row.Int(NeutralColumn::Immune) == 0)
        ai.SetNeutralStatus(NeutralStatus::ImmuneToEffects, true);
}

void CCreature::DeactivateNeutralBehavior() {
    // The effect's id lives in the status, so it has to be used before RemoveAllNeutralStatus
    // wipes it.
    if (m_pCombatAI->GetNeutralStatus(NeutralStatus::HasEffect))
        m_pEffects->RemoveEffectById(m_pCombatAI->GetNeutralStatusFlag(NeutralStatus::HasEffect));
    m_pCombatAI->RemoveAllNeutralStatus();
    if (m_pCombatAnimation)
        m_pCombatAnimation->m_nOverrideStance = -1;
}

// In a fight, the old row's behaviour is taken off before the number changes and the new one put
// on after it; otherwise statuses set by the old row would linger, since activation only adds.
// Outside a fight just the number is stored, for the next StartCombatMode.
void CCreature::SetCombatNeutralBehavior(int row) {
    if (IsInCombatMode() && GetIsNeutral())
        DeactivateNeutralBehavior();
    m_nNeutralBehavior = row;
    if (IsInCombatMode() && GetIsNeutral())
        ActivateNeutralBehavior();
}
