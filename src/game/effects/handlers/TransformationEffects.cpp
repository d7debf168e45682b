// A change of form takes three effects. Transformation starts it and stops the fight's time. Transform
// follows after a delay, changes the body and lets time run again. Transformed pays for the form, and ends it
// when the stat that it lives on runs out. Status::TransformedByStyle marks the way back, which takes the
// first two again.

#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CTransformationList.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/StatTexts.h"
#include "game/world/CArea.h"
#include "game/world/triggers/CTriggerList.h"

namespace {

// The integers of the first two effects.
enum TransformParameter { Appearance = 0, NewStyle = 1, OldStyle = 2, HasChanged = 7 };
// The integers of the third.
enum TransformedParameter { CostEffect = 0, Cost = 1 };

constexpr int OwnAppearance = -1;
constexpr int OwnHead = -1;
// The value of Status::TransformedByStyle when the form has run out.
constexpr uint32_t FormEnds = 1;

// The flag of FormExhausted is the number of the stat that ran out, put there by
// OnPulseEffectTransformed. It has to be read before the status is cleared, and clearing it makes
// sure that the player is told once.
void TellWhyFormEnded(CCreature& target) {
    if (!target.GetStatus(Status::FormExhausted))
        return;
    ShowLackOf(Stat(target.GetStatusFlag(Status::FormExhausted)), target);
    target.SetStatus(Status::FormExhausted, false);
}

// Undoes what OnApplyEffectTransformation did to the floaties and to the time of the combat areas.
// Transform calls it, or the end of Transformation if the body never changed.
void ResumeFight() {
    CFloatyManager::ShowAllElements(true, FloatyHiding::Transformation);
    CTriggerList::TimeStopAllCombatAreas(false);
}

// --- Transformation. These two give the appearance to take.

int LeaveForm(CCreature& target) {
    // Without a current transformation there is no record of what to return to, and OwnAppearance
    // is handed on instead.
    target.SetStatus(Status::Transformed, false);
    const CTemporaryStyle* form = target.m_cTransformationList->GetCurrentTransformation();
    return form ? form->GetInfo().returnAppearance : OwnAppearance;
}

int EnterForm(CCreature& target, const TableRow& row) {
    if (CPlayerCreature* player = target.AsCPlayerCreature())
        player->SetTargetLock(true);
    target.SetStatus(Status::Transformed, true);
    // The spawn crust has to be finished before the others are postponed. Otherwise it could be
    // put aside with them and come back after the form.
    if (target.m_pAppearance)
        CCrustEffect::Finish(target.GetId(), target.m_pAppearance->m_nSpawnCrust, true);
    CCrustEffect::PostponeAllEffects(target.GetId());
    return row.Int("Appearance");
}

// The row index is handed on because Transform later finds the Transformation that started it by
// type and row. The integers carry the appearance and both styles across the delay.
void ScheduleTransform(CCreature& target, const CGameEffect& effect, const TableRow& row, int appearance) {
    auto transform = MakeEffect(EffectRow::Transform, 0, target.GetId());
    transform->m_nRowIndex = row.Index();
    transform->m_fDelay = row.Float("Delay");
    transform->SetInteger(Appearance, appearance);
    transform->SetInteger(NewStyle, effect.GetInteger(NewStyle));
    transform->SetInteger(OldStyle, effect.GetInteger(OldStyle));
    transform->m_bScripted = true;
    target.ApplyEffect(std::move(transform));
}

EffectResult OnApplyEffectTransformation(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::Transformations, effect.m_nRowIndex);
    effect.m_fDuration = row.Float("Duration");
    effect.m_bScripted = true;
    // TransformedByStyle tells the way back from the way in. It stays set until the Transformation
    // is removed, since Transform and the removal ask for it as well.
    const int appearance =
        target.GetStatus(Status::TransformedByStyle) ? LeaveForm(target) : EnterForm(target, row);

    if (const int flash = row.Int("VisualEffect"); flash > 0 && ActiveArea())
        ActiveArea()->VisualEffect_CreateInArea(flash, target.GetPosition());
    if (const int flare = row.Int("StartFlareEffect"); flare > 0) {
        ShowVisualEffect(target, flare, EffectLodability::Exempt);
        CFloatyManager::ShowAllElements(false, FloatyHiding::Transformation);
    }
    target.SetStatus(Status::Transforming, true, appearance);
    // Has to be set before Transform is scheduled. Transform clears it, and that is how the last
    // lines here learn whether it has already run.
    target.SetStatus(Status::AwaitingNewForm, true, effect.GetInteger(NewStyle));
    ResetCombatAnimation(target);

    // Without a delay the body changes at once, and time has to stand before that lets it run again.
    CTriggerList::TimeStopAllCombatAreas(true);
    ScheduleTransform(target, effect, row, appearance);
    // With a Delay of 0, Transform has run inside the call above and cleared AwaitingNewForm, so
    // HasChanged becomes 1. With a Delay of 1.5 the status is still set, HasChanged is 0, and
    // Transform sets it to 1 when it arrives. If it never does, the 0 makes the removal resume the
    // fight.
    effect.SetInteger(HasChanged, !target.GetStatus(Status::AwaitingNewForm));
    return STORE_EFFECT;
}

void OnRemoveEffectTransformation(CCreature& target, CGameEffect& effect) {
    // On the way back the crusts that EnterForm postponed return. On the way in they stay put
    // aside.
    if (target.GetStatus(Status::TransformedByStyle)) {
        target.SetStatus(Status::TransformedByStyle, false);
        CCrustEffect::RestorePostponedEffects(target.GetId());
    }
    for (const Status status :
         {Status::Transforming, Status::Debilitated, Status::HealingWithChi, Status::StyleMappingChanged})
        target.SetStatus(status, false);
    // The second effect may have been refused or wiped.
    if (!effect.GetInteger(HasChanged))
        ResumeFight();
}

// --- Transform.

EffectResult OnApplyEffectTransform(CCreature& target, CGameEffect& effect, bool) {
    target.Transform(effect.GetInteger(Appearance), OwnHead);
    // Back in its own body, the creature needs its override materials put on again after the
    // change. A form goes without them.
    if (target.GetStatus(Status::TransformedByStyle)) {
        target.SetOverrideBodyMaterial(target.m_nOverrideBody);
        target.SetOverrideHeadMaterial(target.m_nOverrideHead);
    }
    target.StartStyleSwitch(effect.GetInteger(NewStyle), true, 1);
    ShowVisualEffect(target, TableRow(RulesTable::Transformations, effect.m_nRowIndex).Int("EndFlareEffect"),
                     EffectLodability::Exempt);

    target.SetStatus(Status::AwaitingNewForm, false);
    target.SetStatus(Status::TransformApplied, true, effect.m_nRowIndex);
    target.SetStatus(Status::Debilitated, false);
    Combat().m_pCombatInput->Reset();
    ResumeFight();
    // The starting effect may be gone, or not be found yet when there was no delay. In the latter
    // case OnApplyEffectTransformation sets the mark itself.
    if (CGameEffect* start = target.m_pEffects->FindEffect(EffectType::Transformation, effect.m_nRowIndex))
        start->SetInteger(HasChanged, 1);
    // Comes after ResumeFight, when the floaties are shown again.
    TellWhyFormEnded(target);
    return DELETE_EFFECT;
}

// --- Transformed.

EffectResult OnApplyEffectTransformed(CCreature&, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::TransformedStates, effect.m_nRowIndex);
    effect.m_fDuration = row.Float("Duration");
    effect.m_fHeartbeatInterval = row.Float("Period");
    // A row without a heartbeat effect leaves both integers alone. PayForForm asserts that there
    // is one, so such a row needs OnlyCheckForRemove or a fixed duration.
    if (const int cost = row.Int("HeartbeatEffect"); cost > 0) {
        effect.SetInteger(CostEffect, cost);
        effect.SetInteger(Cost, row.Int("HeartbeatParameter"));
    }
    return STORE_EFFECT;
}

void PayForForm(CCreature& target, const CGameEffect& effect) {
    if (effect.GetInteger(CostEffect) <= 0) {
        CExoDebug::Assert(__LINE__, __FILE__,
                          "Bad effect tag in CGameEffect passed to OnPulseEffectTransformed");
        return;
    }
    // The payment is an effect of its own on the creature. It takes the price as its first integer
    // and the chi modifier of the current style as its first float.
    auto cost = MakeEffect(effect.GetInteger(CostEffect), 0, target.GetId());
    cost->SetUnblockable();
    cost->m_bKeepBlockEffect = true;
    cost->SetInteger(0, effect.GetInteger(Cost));
    cost->SetFloat(0, target.GetCurrentStyleDescriptor()->m_fStyleChiMod);
    target.ApplyEffect(std::move(cost));
}

// A form with a fixed duration costs nothing.
EffectResult OnPulseEffectTransformed(CCreature& target, CGameEffect& effect) {
    if (effect.m_fDuration != CGameEffect::NeverExpires)
        return STORE_EFFECT;
    const TableRow row(RulesTable::TransformedStates, effect.m_nRowIndex);
    // A row can skip the payment and still have its stat watched below.
    if (row.Int("OnlyCheckForRemove") < 1)
        PayForForm(target, effect);

    const int stat = row.Int("Stat", -1);
    // A row without a Stat column reads as -1. It has nothing to live on, so its effect ends with
    // the first pulse that gets here.
    if (stat < 0 || effect.m_bRemoving)
        return DELETE_EFFECT;
    if (target.GetStat(Stat(stat)) > 0)
        return STORE_EFFECT;
    // OnRemoveEffectTransformed acts on just this value of the status, so it must be set before
    // the effect is given up. The stat is noted for TellWhyFormEnded.
    target.SetStatus(Status::TransformedByStyle, true, FormEnds);
    target.SetStatus(Status::FormExhausted, true, stat);
    return DELETE_EFFECT;
}

void OnRemoveEffectTransformed(CCreature& target, CGameEffect&) {
    CTemporaryStyle* form = target.m_cTransformationList->GetCurrentTransformation();
    // An effect that is removed for another reason than exhaustion leaves the form alone.
    if (!form || !target.GetStatus(Status::TransformedByStyle, FormEnds))
        return;
    form->m_bEnding = target.IsInCombatMode(); // Outside a fight it returns at once.
    // The switch may end the record.
    const bool changesBody = form->AsCTransformation();
    // After this call the record must not be touched, which is why the return style is passed in
    // it and the kind of form was asked before.
    target.StartStyleSwitch(form->m_nReturnStyle, false, 1);
    target.SetStatus(Status::TransformedByStyle, false);
    // A form that changes the body is followed by a Transform, which tells the reason when it is
    // done. Other forms have no such step, so it is told here.
    if (!changesBody)
        TellWhyFormEnded(target);
}

// Transform needs no remove handler because it deletes itself on applying. Only the third effect
// has a pulse, which is where the form is paid for.
constexpr EffectHandlers TransformationHandlers[] = {
    {EffectType::Transformation, OnApplyEffectTransformation, OnRemoveEffectTransformation},
    {EffectType::Transform, OnApplyEffectTransform},
    {EffectType::Transformed, OnApplyEffectTransformed, OnRemoveEffectTransformed, OnPulseEffectTransformed},
};

} // namespace

std::span<const EffectHandlers> TransformationEffects() {
    return TransformationHandlers;
}
