// Damage and healing, and the other effects that change a creature's stats and their bases.

#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/commands/CScriptEvent.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/hud/floaties/CFloatyManager.h"

namespace {

// Carries out the effects that change a creature's stats, their bases and the shields over them,
// with a table row saying what changes and the effect's parameters saying how strongly. StatModify
// does damage and healing directly: it finds the attacker, scales the amount, lets the target's
// defences alter it, changes the stat, and then informs scripts and plays a reaction. StatTransfer
// and ModStatPercentageBased build smaller effects and apply those instead. These three are
// finished at once, while base changes and shields can be stored, and their remove functions read
// the same row to undo the statuses and crusts.
enum class StatChangeColumn { Scaled = 1, IsDamage = 2, FirstAmount = 3, Reaction = 8, TellScripts = 9 };

enum class BaseChangeColumn {
    Duration = 1,
    Scaled = 2,
    // Seven amounts fill columns 3 to 9, since Body, Mind and Spirit have bases to raise as well.
    // A new column can't be put among them.
    FirstAmount = 3,
    NoDamage = 10,
    FreeChi = 11,
    // Handed on to ModifyStatBase together with the amount.
    AlsoCurrent = 12,
    Floaty = 13,
    Crust = 14,
    Status = 15,
};

// The strengths of the shields stand in successive columns from here, one for each stat.
constexpr int FirstShieldColumn = 1;

// The integers of a change of stats. Its first float is a further factor, unless it is 0.
enum StatChangeParameter { Multiplier = 0, Collider = 1, FromFront = 2 };

constexpr int NoDamageText = 60210;
constexpr int FreeChiText = 60211;

// --- StatModify.

float ScaledAmount(const TableRow& row, const CGameEffect& effect, float amount) {
    // A row that isn't scaled ignores both the multiplier and the float. In a scaled row, an
    // amount of 10 with a multiplier of 3 gives 30, and a float of 0.5 brings it down to 15.
    if (row.Int(StatChangeColumn::Scaled) <= 0)
        return amount;
    amount *= static_cast<float>(effect.GetInteger(Multiplier));
    return effect.GetFloat(0) != 0 ? effect.GetFloat(0) * amount : amount;
}

float DamageTaken(CCreature& target, const CGameEffect& effect, Stat stat, float amount) {
    // The subtype is masked down to its class, so its other bits don't matter to whether this
    // counts as a hit.
    const bool isHit = (effect.m_nSubtype & CGameEffect::SubtypeClassMask) == CGameEffect::SubtypeClassDamage;
    bool fullyBlocked = false;
    return target.ModifyDamageTaken(stat, amount, effect.m_nSpellId, effect.m_oidCreator, isHit,
                                    effect.IsUnblockable(), fullyBlocked);
}

// A combination of two styles makes its target the creator of all that follows, and whoever ended the
// combination has done the damage.
CObjectId FindAttacker(const CCreature& target, const CGameEffect& effect) {
    // If nobody has damaged the creature before, it remains its own attacker.
    const bool byItself = effect.m_oidCreator == target.GetId() && target.m_oidLastDamager.IsValid();
    return byItself ? target.m_oidLastDamager : effect.m_oidCreator;
}

void TellOfDamage(const CCreature& target, CObjectId attacker) {
    CScriptEvent event(ScriptEventType::Damaged);
    event.SetObjectID(0, attacker);
    AIMaster().SignalEvent(attacker, target.GetId(), std::move(event));
}

// A move that a script has laid out brings its own reaction.
CCreature::HitReaction ChooseReaction(CCreature& target, const CGameEffect& effect, int amount) {
    // The creator may no longer exist, or may have no such move. Then the target works out a
    // reaction from the amount, the collider and the side of the blow.
    if (const CCreature* attacker = FindCreature(effect.m_oidCreator)) {
        CCutsceneStyleMove* move = Combat().m_pCutsceneMoveSystem->GetCutsceneMove(attacker->m_nCutsceneMove);
        if (move && move->m_nReaction > 0) {
            // Recorded as soon as the reaction is chosen, even if React then doesn't play it.
            move->m_bReactionDone = true;
            return {move->m_nReaction, ElementKind::HitReaction};
        }
    }
    return target.ResolveDamageAnimation(amount, effect.GetInteger(Collider), effect.GetInteger(FromFront));
}

void React(CCreature& target, const CGameEffect& effect, int amount) {
    const CCreature::HitReaction reaction = ChooseReaction(target, effect, amount);
    // A creature already taking damage isn't interrupted by a second reaction, and one without a
    // combat animation has nothing to play it with.
    if (target.GetStatus(Status::TakingDamage) || !target.m_pCombatAnimation)
        return;
    target.SetStatus(Status::ReactingToDamage, true);
    target.m_pCombatAnimation->PlayDamageAnimation(reaction.animation, reaction.kind, amount);
}

EffectResult OnApplyEffectStatModify(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::StatChanges, effect.m_nRowIndex);
    const bool isDamage = row.Int(StatChangeColumn::IsDamage) != 0;
    const CObjectId attacker = FindAttacker(target, effect);
    // Both flags are used up by the first stat that gets that far. A row that hurts health and chi
    // together sends one event and plays one reaction, not two.
    bool tellScripts = row.Int(StatChangeColumn::TellScripts) > 0;
    bool react = row.Int(StatChangeColumn::Reaction) > 0;

    for (const Stat stat : CreatureStats) {
        float amount = row.Float(ForStat(StatChangeColumn::FirstAmount, stat));
        // Tested before scaling, so a stat that the row doesn't mention is passed over entirely
        // and the last damager isn't touched for it.
        if (amount == 0)
            continue;
        amount = ScaledAmount(row, effect, amount);
        if (isDamage) {
            amount = DamageTaken(target, effect, stat, amount);
            if (attacker.IsValid()) // The target may die of this, and has to know its killer by then.
                target.m_oidLastDamager = attacker;
        }
        // The table gives damage as a positive number and the sign is turned here: 25 in a damage
        // row takes 25 away, and in any other row adds 25.
        target.ModifyStat(stat, isDamage ? -amount : amount);
        // A dying creature gets no event and no reaction, but the loop goes on and the row's other
        // stats are still changed.
        if (target.GetStatus(Status::Dying))
            continue;

        if (isDamage) {
            // Recorded with the sign of the change, so 25 points of damage are kept as -25.
            target.SetLastDamageAmount(static_cast<int>(stat), FloatToInt(-amount));
            target.m_nLastDamagerStyle = static_cast<int32_t>(effect.m_nSpellId);
            if (std::exchange(tellScripts, false))
                TellOfDamage(target, attacker);
        }
        // Stands outside the damage branch, so a healing row can ask for a reaction as well.
        if (std::exchange(react, false))
            React(target, effect, FloatToInt(amount));
    }
    return DELETE_EFFECT;
}

// --- StatModifyBase.

void RaiseBases(CCreature& target, const CGameEffect& effect, const TableRow& row) {
    for (const Stat stat :
         {Stat::Health, Stat::Chi, Stat::Focus, Stat::Drunk, Stat::Body, Stat::Mind, Stat::Spirit}) {
        const int amount = row.Int(ForStat(BaseChangeColumn::FirstAmount, stat));
        if (amount <= 0)
            continue;
        // An unscaled row counts once. In a scaled one, 5 with a multiplier of 3 raises the base
        // by 15, and a multiplier of 0 raises it by nothing.
        const double factor = row.Int(BaseChangeColumn::Scaled) > 0 ? effect.GetInteger(Multiplier) : 1;
        // Other creatures keep their bases, and a warning is logged for each stat the row would
        // have raised.
        if (target.IsPlayer())
            target.ModifyStatBase(stat, FloatToInt(amount * factor), row.Int(BaseChangeColumn::AlsoCurrent));
        else
            CExoDebug::Warning(__LINE__, __FILE__,
                               "OnApplyEffectStatModifyBase : Can only modify a stat base for the PLAYER");
    }
}

EffectResult OnApplyEffectStatModifyBase(CCreature& target, CGameEffect& effect, bool loading) {
    const TableRow row(RulesTable::BaseStatChanges, effect.m_nRowIndex);
    // The row decides the duration, over whatever the effect came with. It is set before
    // HasExpiryTime is asked at the end.
    effect.m_fDuration = row.Float(BaseChangeColumn::Duration);
    // Bases are raised once, when the effect first arrives. The flag, the status and the crust
    // below are set again on loading too.
    if (!loading)
        RaiseBases(target, effect, row);

    // Shows a text if the row names a floaty and the floaty manager accepts this pair of creator
    // and target.
    const auto announce = [&, floaty = row.Int(BaseChangeColumn::Floaty)](int text) {
        if (floaty > 0 && CFloatyManager::ResolveFloatyDisplayed(effect.m_oidCreator, target.GetId()))
            CFloatyManager::CreateFloatyTextFireAndForget(&target, floaty, text);
    };
    if (row.Int(BaseChangeColumn::NoDamage) > 0) {
        // The Plot flag is what keeps damage away, and it is taken off when the effect is removed.
        target.SetFlag(GameObjectFlag::Plot, true);
        announce(NoDamageText);
    }
    if (row.Int(BaseChangeColumn::FreeChi) > 0)
        announce(FreeChiText);
    StartCrust(target, row.Int(BaseChangeColumn::Crust));
    if (const int status = row.Int(BaseChangeColumn::Status); status > 0)
        target.SetStatus(Status(status), true, effect.m_nRowIndex);
    // An effect that never expires isn't stored, so nothing here takes back its flag or status.
    return effect.HasExpiryTime() ? STORE_EFFECT : DELETE_EFFECT;
}

// The bases stay as they have become.
void OnRemoveEffectStatModifyBase(CCreature& target, CGameEffect& effect) {
    const TableRow row(RulesTable::BaseStatChanges, effect.m_nRowIndex);
    if (row.Int(BaseChangeColumn::NoDamage) > 0)
        target.SetFlag(GameObjectFlag::Plot, false);
    if (row.Int(BaseChangeColumn::FreeChi) > 0) {
        // Both chi statuses end together with the free chi, though apply doesn't set them itself.
        target.SetStatus(Status::ChiFrozen, false);
        target.SetStatus(Status::ChiPowered, false);
    }
    if (const int status = row.Int(BaseChangeColumn::Status); status > 0)
        target.SetStatus(Status(status), false);
    FinishCrust(target, row.Int(BaseChangeColumn::Crust));
}

// --- Changes that are made of other changes.

EffectResult OnApplyEffectStatTransfer(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::StatTransfers, effect.m_nRowIndex);
    CCreature* attacker = FindCreature(effect.m_oidCreator);
    // A row without this column gives -1, which means that no stat has to be checked. Otherwise
    // the target must have something left of that stat, or the transfer is dropped for both sides.
    const int stat = row.Int("StatToCheck", -1);
    if (!attacker || (stat >= 0 && target.GetStat(Stat(stat)) <= 0))
        return DELETE_EFFECT;

    // Builds one half of the transfer as a stat change of its own, with the row from the given
    // column and the style's spell id. Both halves keep the original creator, the one applied to
    // the attacker included.
    const auto change = [&](CCreature& creature, const char* column, float factor) {
        auto part = MakeEffect(EffectRow::StatChange, row.Int(column), effect.m_oidCreator);
        part->m_nSpellId = effect.m_nSpellId;
        part->SetInteger(Multiplier, row.Int("Compound") >= 1 ? effect.GetInteger(Multiplier) : 0);
        part->SetFloat(0, factor);
        creature.ApplyEffect(std::move(part));
    };
    // The effect's first float scales the target's half and its second the attacker's.
    change(target, "TargetEffect", effect.GetFloat(0));
    change(*attacker, "AttackerEffect", effect.GetFloat(1));
    return DELETE_EFFECT;
}

EffectResult OnApplyEffectModStatPercentageBased(CCreature& target, CGameEffect& effect, bool) {
    if (target.IsDeadOrDying())
        return DELETE_EFFECT;
    const TableRow row(RulesTable::StatChanges, effect.m_nRowIndex);
    const double percent = effect.GetInteger(0);
    for (const Stat stat : CreatureStats) {
        // The row serves just to pick the stats: any amount other than 0 selects one, and its size
        // isn't used.
        if (row.Float(ForStat(StatChangeColumn::FirstAmount, stat)) == 0)
            continue;
        // The percentage is taken of the base, not of the present value: 25 percent of a base of
        // 120 gives 30, however much the creature has left.
        auto change = MakeEffect(ForStat<int>(EffectRow::ModHealth, stat),
                                 FloatToInt(percent * target.GetStatBase(stat) / 100), effect.m_oidCreator);
        change->SetUnblockable();
        target.ApplyEffect(std::move(change));
    }
    return DELETE_EFFECT;
}

// --- StatShield.

EffectResult OnApplyEffectStatShield(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::StatShields, effect.m_nRowIndex);
    // The strength becomes the value of the status. A stat with 0 in its column gets no shield,
    // and the remove function passes over it by the same test.
    for (const Stat stat : CreatureStats)
        if (const int strength = row.Int(ForStat(FirstShieldColumn, stat)); strength > 0)
            target.SetStatus(ShieldOn(stat), true, strength);
    StartCrust(target, row.Int("DurationCrust"));
    return STORE_EFFECT;
}

// A shield wears down, so its status goes whatever its value.
void OnRemoveEffectStatShield(CCreature& target, CGameEffect& effect) {
    const TableRow row(RulesTable::StatShields, effect.m_nRowIndex);
    for (const Stat stat : CreatureStats)
        if (row.Int(ForStat(FirstShieldColumn, stat)) > 0)
            target.SetStatus(ShieldOn(stat), false);
    FinishCrust(target, row.Int("DurationCrust"));
}

// Entries without a third member finish their work in apply and leave nothing to undo.
constexpr EffectHandlers StatHandlers[] = {
    {EffectType::StatModify, OnApplyEffectStatModify},
    {EffectType::StatModifyBase, OnApplyEffectStatModifyBase, OnRemoveEffectStatModifyBase},
    {EffectType::StatTransfer, OnApplyEffectStatTransfer},
    {EffectType::ModStatPercentageBased, OnApplyEffectModStatPercentageBased},
    {EffectType::StatShield, OnApplyEffectStatShield, OnRemoveEffectStatShield},
};

} // namespace

// The table has static storage, so the span doesn't go stale.
std::span<const EffectHandlers> StatEffects() {
    return StatHandlers;
}
