// Effects that work in pulses: poisons, batteries, a follower's aid. Each marks its target with a status, so
// that the same row doesn't run twice at once.

#include "engine/objects/Gob.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CGroundPile.h"

#include <algorithm>

namespace {

// The tables of damage over time and of regeneration are laid out alike.
enum class OverTimeColumn {
    // Regeneration takes its duration from here. Damage over time doesn't read this column and
    // leaves the effect's duration as it is.
    Duration = 1,
    Interval = 2,
    // The first of a run of columns with one amount per stat, which ForStat steps through. The run
    // ends before the crust in column 7, so it has room for four stats.
    FirstAmount = 3,
    Crust = 7,
    LargeCrust = 8,
    // Shown on the creature that gives the aid, at each pulse of regeneration that finds it.
    CreatorsCrust = 9,
    Animation = 11,
    Cry = 13,
    // A number of the Status enumeration, put on the target while the effect lasts; 0 or less
    // means none.
    Status = 14,
    Text = 15,
};

// Effect is the row of the effect that a pulse makes. Value is read as text and turned into an
// integer when the pulse is made.
enum class PeriodicColumn { Duration = 1, Interval = 2, Effect = 3, Factor = 4, Value = 5, PulseAtOnce = 7 };
// The battery's drained amounts begin at 5, one column per stat, and Payload is what the
// projectile brings to the receiver. Its other columns are read by their names.
enum class BatteryColumn { FirstAmount = 5, Payload = 10 };
enum class ReleaseColumn { Duration = 1, Interval = 2, Item = 3 };

// The integers in which an effect keeps its amount for each stat.
constexpr int FirstAmountSlot = 1;

// Crusts of a regeneration pulse get this length of their own, so no remove function has to finish
// them.
constexpr int PulseCrustMilliseconds = 1000;

// Health stands apart: its row is DrainHealth, while the other stats are counted from
// DamageHealth.
int DamageRow(Stat stat) {
    return stat == Stat::Health ? EffectRow::DrainHealth : ForStat<int>(EffectRow::DamageHealth, stat);
}

// Apply and remove both choose through this function, so the crust that is finished is the one
// that was started, provided the creature's size class hasn't changed.
int CrustFor(const CCreature& target, const TableRow& row) {
    return row.Int(target.IsLarge() ? OverTimeColumn::LargeCrust : OverTimeColumn::Crust);
}

void PlayCry(CCreature& target, const TableRow& row) {
    if (const int cry = row.Int(OverTimeColumn::Cry); cry > 0)
        target.SoundSource_PlaySoundSet(cry);
}

// The switch belongs to the whole status list, so it is off just for this one call. Its former
// value is put back rather than true, so a list that was already silent stays silent.
void SetStatusWithoutText(CCreature& target, Status status, uint32_t value) {
    const bool shown = std::exchange(target.m_cStatusList.m_bShowFloaties, false);
    target.SetStatus(status, true, value);
    target.m_cStatusList.m_bShowFloaties = shown;
}

// A pulse passes a block without breaking it.
std::unique_ptr<CGameEffect> MakePulse(int row, int amount, CObjectId creator) {
    auto pulse = MakeEffect(row, amount, creator);
    pulse->SetUnblockable();
    pulse->m_bKeepBlockEffect = true;
    return pulse;
}

// --- DamageOverTime.

float OpponentFactor(const CStyleDescriptor* style, Stat stat) {
    // The creator may have no style, and then the factor is 0.
    if (!style)
        return 0;
    // The order must match the Stat enumeration, whose value is the index. Body, Mind and Spirit
    // have no entry here, so they must not be passed.
    const float factors[] = {style->m_fStyleHealthOpp, style->m_fStyleChiOpp, style->m_fStyleFocusOpp,
                             style->m_fStyleDrunkOpp};
    return factors[static_cast<int>(stat)];
}

void Incapacitate(CCreature& target, Status status, int row) {
    target.SetStatus(status, true, row);
    // This second mark tells OnRemoveEffectDamageOverTime that the row has stopped the creature,
    // so that it can set the animation going again. The player gets no mark, and the remove
    // function asks for the player directly.
    if (!target.IsPlayer())
        SetStatusWithoutText(target, Status::DamageOverTimeRunning, row);
    target.RemoveSlamVisualEffect();
    PlayReadyAnimation(target);
}

EffectResult OnApplyEffectDamageOverTime(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::DamageOverTime, effect.m_nRowIndex);
    // The status is looked up together with the row, so a second effect of the same row is dropped
    // while a different row may run beside it. Rows below 1 are refused.
    if (row.Index() < 1 || target.GetStatus(Status::DamageOverTime, row.Index()))
        return DELETE_EFFECT;
    effect.m_fHeartbeatInterval = row.Float(OverTimeColumn::Interval);
    for (const Stat stat : CreatureStats) {
        const int amount = row.Int(ForStat(OverTimeColumn::FirstAmount, stat));
        if (amount <= 0)
            continue;
        // The amounts are copied into the effect's integers from 1 on, one for each stat. The
        // pulse and the remove function use them to tell which stats are affected, without asking
        // the table again.
        effect.SetInteger(ForStat(FirstAmountSlot, stat), amount);
        target.SetStatus(ForStat(Status::LosingHealth, stat), true, row.Index());
        effect.SetFloat(0, OpponentFactor(CreatorsStyle(effect), stat));
    }

    StartCrust(target, CrustFor(target, row));
    PlayCry(target, row);
    target.SetStatus(Status::DamageOverTime, true, row.Index());
    if (const int status = row.Int(OverTimeColumn::Status); status > 0)
        Incapacitate(target, Status(status), row.Index());

    // Text is shown if the target is the selected henchman or if the floaty manager accepts this
    // pair of creator and target. The effect itself can still forbid it.
    const bool concernsPlayer = target.GetIsSelectedHenchman() ||
                                CFloatyManager::ResolveFloatyDisplayed(effect.m_oidCreator, target.GetId());
    if (concernsPlayer && effect.GetShowFloaties(&target))
        ShowStatusText(target, effect, row.Int(OverTimeColumn::Text));
    return STORE_EFFECT;
}

// Sends one separate effect per affected stat, so each loss passes through the usual handling of
// effects instead of being written into the stat here.
EffectResult OnPulseEffectDamageOverTime(CCreature& target, CGameEffect& effect) {
    constexpr int Style = 4;
    constexpr int IsPulse = 5;
    for (const Stat stat : CreatureStats) {
        const int amount = effect.GetInteger(ForStat(FirstAmountSlot, stat));
        // Tested again for each stat, because the pulse for one stat can kill the target or start
        // the removal of this effect, and the remaining stats must then be left alone.
        if (amount <= 0 || target.IsDeadOrDying() || effect.m_bRemoving)
            continue;
        auto pulse = MakePulse(DamageRow(stat), amount, effect.m_oidCreator);
        pulse->SetInteger(0, amount);
        // The spell id stands for the style in the pulse's integers, and integer 5 marks it as
        // part of a damage over time.
        pulse->SetInteger(Style, static_cast<int32_t>(effect.m_nSpellId));
        pulse->SetInteger(IsPulse, 1);
        pulse->SetFloat(0, effect.GetFloat(0));
        target.ApplyEffect(std::move(pulse));
    }
    return STORE_EFFECT;
}

void OnRemoveEffectDamageOverTime(CCreature& target, CGameEffect& effect) {
    const TableRow row(RulesTable::DamageOverTime, effect.m_nRowIndex);
    // A slot above 0 means that apply set the matching status, so statuses of unaffected stats
    // aren't touched.
    for (const Stat stat : CreatureStats)
        if (effect.GetInteger(ForStat(FirstAmountSlot, stat)) > 0)
            target.SetStatus(ForStat(Status::LosingHealth, stat), false, row.Index());
    FinishCrust(target, CrustFor(target, row));
    target.SetStatus(Status::DamageOverTime, false, row.Index());
    if (const int status = row.Int(OverTimeColumn::Status); status > 0)
        target.SetStatus(Status(status), false, row.Index());
    // Asks for the mark before clearing it. A creature that this row didn't stop keeps its
    // animation, while the player's is always reset.
    if (target.GetStatus(Status::DamageOverTimeRunning, row.Index()) || target.IsPlayer()) {
        target.SetStatus(Status::DamageOverTimeRunning, false, row.Index());
        target.SetPauseAnimation();
    }
}

// --- EffectOverTime.

EffectResult OnApplyEffectEffectOverTime(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::PeriodicEffects, effect.m_nRowIndex);
    // Row 0 is allowed here, unlike in DamageOverTime. A row that already runs on the target isn't
    // started again.
    if (target.IsDeadOrDying() || row.Index() < 0 || target.GetStatus(Status::EffectOverTime, row.Index()))
        return DELETE_EFFECT;
    effect.m_fDuration = row.Float(PeriodicColumn::Duration);
    effect.m_fHeartbeatInterval = row.Float(PeriodicColumn::Interval);
    // Everything a pulse needs is copied into the effect, so the pulse doesn't read the table.
    effect.SetInteger(0, row.Int(PeriodicColumn::Effect));
    effect.SetFloat(0, row.Float(PeriodicColumn::Factor));
    effect.SetString(0, row.Text(PeriodicColumn::Value));
    // The flag is only ever raised here; a column of 0 leaves whatever the effect came with.
    if (row.Int(PeriodicColumn::PulseAtOnce) > 0)
        effect.m_bImmediatePulse = true;
    target.SetStatus(Status::EffectOverTime, true, row.Index());
    return STORE_EFFECT;
}

EffectResult OnPulseEffectEffectOverTime(CCreature& target, CGameEffect& effect) {
    // Without an effect row the pulse does nothing, but the effect stays and keeps its status
    // until it is removed.
    if (effect.GetInteger(0) > 0) {
        auto pulse = MakeEffect(effect.GetInteger(0), effect.GetString(0).AsINT(), effect.m_oidCreator);
        // The new effect carries the same spell id, so it can still be traced to the style behind
        // it.
        pulse->m_nSpellId = effect.m_nSpellId;
        target.ApplyEffect(std::move(pulse));
    }
    return STORE_EFFECT;
}

void OnRemoveEffectEffectOverTime(CCreature& target, CGameEffect& effect) {
    target.SetStatus(Status::EffectOverTime, false, effect.m_nRowIndex);
}

// --- A battery holds its victim still, and sends what it drains to its maker in projectiles.

constexpr int BatteryReceiver = 1; // among the objects of its pulse

EffectResult OnApplyEffectStatBattery(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::StatBatteries, effect.m_nRowIndex);
    // The status is checked without a row, so a creature bears one battery at a time, whichever
    // row it comes from.
    if (target.IsDeadOrDying() || row.Index() < 0 || target.GetStatus(Status::StatBattery))
        return DELETE_EFFECT;
    target.SetStatus(Status::StatBattery, true, row.Index());
    effect.m_fHeartbeatInterval = row.Float("Period");
    effect.m_bImmediatePulse = true;
    StartCrust(target, row.Int("DurationVFXCrust"));
    // The victim is held still for as long as the battery lasts. The status has no value and is
    // set silently, and the remove function clears it.
    SetStatusWithoutText(target, Status::Debilitated, CStatus::NoValue);
    // The present move is broken off first, so that it doesn't go on beneath the ready animation.
    InterruptCombatAnimation(target);
    PlayReadyAnimation(target);
    return STORE_EFFECT;
}

// The pulse drains nothing itself. It applies a second effect to the victim, with the battery's
// row and both creatures' ids, and OnApplyEffectStatBatteryProjectile does the draining and the
// sending.
EffectResult OnPulseEffectStatBattery(CCreature& target, CGameEffect& effect) {
    auto pulse = MakeEffect(EffectRow::BatteryProjectile, effect.m_nRowIndex, effect.m_oidCreator);
    pulse->SetObjectID(0, target.GetId());
    pulse->SetObjectID(BatteryReceiver, effect.m_oidCreator);
    target.ApplyEffect(std::move(pulse));
    return STORE_EFFECT;
}

void OnRemoveEffectStatBattery(CCreature& target, CGameEffect& effect) {
    FinishCrust(target, TableRow(RulesTable::StatBatteries, effect.m_nRowIndex).Int("DurationVFXCrust"));
    target.SetStatus(Status::StatBattery, false);
    target.SetStatus(Status::Debilitated, false);
    target.SetPauseAnimation();
}

void SendChi(const CCreature& victim, CObjectId receiver, int amount) {
    constexpr int ProjectileRow = 7;
    constexpr float Speed = 0.25f;
    constexpr float Range = 100;

    // Returns without a projectile if none can be created; the victim has lost its stats by then
    // all the same.
    CProjectile* projectile = Objects().CreateDynamicProjectile();
    if (!projectile)
        return;
    projectile->m_oidSource = victim.GetId();
    projectile->m_oidDesiredTarget = receiver;
    if (!projectile->ResolveBehaviors(ProjectileRow, victim.GetId(), receiver, Speed, Range)) {
        // The projectile is already registered with the object storage, so one that can't be set
        // up has to be deleted there.
        Objects().DeleteGameObject(projectile->GetId());
        return;
    }
    // The payload names the receiver as its own creator. It is attached before Activate, so the
    // projectile doesn't set off empty.
    projectile->m_pPayloadEffect = MakeEffect(EffectRow::ModChi, 0, receiver);
    projectile->m_pPayloadEffect->SetInteger(0, amount);
    projectile->Activate();
}

// Takes every amount above 0 from the victim and then sends chi to the maker. What arrives is the
// row's Payload, not the sum of what was drained: amounts of 5 and 3 with a Payload of 4 send 4.
EffectResult OnApplyEffectStatBatteryProjectile(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::StatBatteries, effect.m_nRowIndex);
    for (const Stat stat : CreatureStats) {
        const int amount = row.Int(ForStat(BatteryColumn::FirstAmount, stat));
        if (amount <= 0)
            continue;
        auto drain = MakeEffect(DamageRow(stat), 0, effect.m_oidCreator);
        drain->SetUnblockable();
        drain->SetInteger(0, amount);
        target.ApplyEffect(std::move(drain));
    }
    SendChi(target, effect.GetObjectID(BatteryReceiver), row.Int(BatteryColumn::Payload));
    // Lasts one period, the same time as the battery's interval, so each pulse renews the mark and
    // it fades after the last one.
    target.m_cDurationStatusList.AddStatus({Status::RecentlyDrained}, row.Float("Period"), WorldTimer());
    return DELETE_EFFECT;
}

// --- The aid of a follower who supports the player.

bool TakesAid(const CCreature& target, const CGameEffect& effect) {
    // The player accepts aid only from a follower, while other creatures accept it from anyone.
    // The dead and dying get none, and the row must be above 0.
    return (!target.IsPlayer() || IsMadeByFollower(effect)) && !target.IsDeadOrDying() &&
           effect.m_nRowIndex > 0;
}

void ShowSupport(CCreature& supporter) {
    // Checks for a running healing crust first, because this is called at every pulse and would
    // otherwise pile up crusts on the supporter.
    if (supporter.GetIsSelectedHenchman() &&
        !CCrustEffect::IsEffectActive(supporter.GetId(), CreatureCrust::Healing, true))
        StartCrust(supporter, CreatureCrust::Healing, EffectLodability::Unset);
}

void ReleaseSupporter(const CGameEffect& effect) {
    // The supporter may be gone before the aid ends, and then there is no animation to reset.
    if (CCreature* supporter = FindCreature(effect.m_oidCreator))
        ResetCombatAnimation(*supporter);
}

EffectResult OnApplyEffectModStatOverTime(CCreature& target, CGameEffect& effect, bool) {
    if (!TakesAid(target, effect))
        return DELETE_EFFECT;
    const TableRow row(RulesTable::Regeneration, effect.m_nRowIndex);
    effect.m_fDuration = row.Float(OverTimeColumn::Duration);
    effect.m_fHeartbeatInterval = row.Float(OverTimeColumn::Interval);
    // Amounts of 0 or less aren't stored, and the pulse skips such slots in the same way.
    for (const Stat stat : CreatureStats)
        if (const int amount = row.Int(ForStat(OverTimeColumn::FirstAmount, stat)); amount > 0)
            effect.SetInteger(ForStat(FirstAmountSlot, stat), amount);
    if (const int status = row.Int(OverTimeColumn::Status); status > 0)
        target.SetStatus(Status(status), true, row.Index());
    return STORE_EFFECT;
}

EffectResult OnPulseEffectModStatOverTime(CCreature& target, CGameEffect& effect) {
    // Outside combat a pulse gives nothing, but the effect is kept, so the aid resumes if combat
    // does before it runs out.
    if (!target.IsInCombatMode())
        return STORE_EFFECT;
    for (const Stat stat : CreatureStats)
        if (const int amount = effect.GetInteger(ForStat(FirstAmountSlot, stat)); amount > 0)
            target.ApplyEffect(
                MakePulse(ForStat<int>(EffectRow::ModHealth, stat), amount, effect.m_oidCreator));

    const TableRow row(RulesTable::Regeneration, effect.m_nRowIndex);
    StartCrust(target, CrustFor(target, row), EffectLodability::Lodable, PulseCrustMilliseconds);
    QueueEffectReaction(target, row.Int(OverTimeColumn::Animation));
    PlayCry(target, row);
    // The target gets its share even if the supporter no longer exists; just the supporter's show
    // is left out.
    if (CCreature* supporter = FindCreature(effect.m_oidCreator)) {
        PlayReadyAnimation(*supporter);
        StartCrust(*supporter, row.Int(OverTimeColumn::CreatorsCrust), EffectLodability::Lodable,
                   PulseCrustMilliseconds);
        ShowSupport(*supporter);
    }
    return STORE_EFFECT;
}

// The stats that were given stay. The row's status and the supporter's pose are what has to be
// undone.
void OnRemoveEffectModStatOverTime(CCreature& target, CGameEffect& effect) {
    const TableRow row(RulesTable::Regeneration, effect.m_nRowIndex);
    if (const int status = row.Int(OverTimeColumn::Status); status > 0)
        target.SetStatus(Status(status), false, row.Index());
    ReleaseSupporter(effect);
}

EffectResult OnApplyEffectReleasePowerUp(CCreature& target, CGameEffect& effect, bool) {
    if (!TakesAid(target, effect))
        return DELETE_EFFECT;
    const TableRow row(RulesTable::PowerUpReleases, effect.m_nRowIndex);
    // The first item comes at once instead of after a whole interval.
    effect.m_bImmediatePulse = true;
    effect.m_fDuration = row.Float(ReleaseColumn::Duration);
    effect.m_fHeartbeatInterval = row.Float(ReleaseColumn::Interval);
    return STORE_EFFECT;
}

EffectResult OnPulseEffectReleasePowerUp(CCreature& target, CGameEffect& effect) {
    constexpr float ThrowingDistance = 1.5f;
    CCreature* supporter = FindCreature(effect.m_oidCreator);
    // The item is thrown from the supporter's place, so without a supporter there is no pile. The
    // effect is kept and tries again at its next pulse.
    if (!supporter || !target.IsInCombatMode())
        return STORE_EFFECT;

    // The pile lands 1.5 along the supporter's facing: from (10, 4, 0) with a facing of (0, 1, 0)
    // it lies at (10, 5.5, 0). It takes over that facing too.
    const Vector facing = supporter->GetOrientation();
    CGroundPile& pile = ActiveArea()->AddGroundPile();
    pile.Init(TableRow(RulesTable::PowerUpReleases, effect.m_nRowIndex).Int(ReleaseColumn::Item), 1,
              supporter->GetPosition() + ThrowingDistance * facing, facing);
    pile.Activate();
    PlayReadyAnimation(*supporter);
    ShowSupport(*supporter);
    return STORE_EFFECT;
}

void OnRemoveEffectReleasePowerUp(CCreature&, CGameEffect& effect) {
    ReleaseSupporter(effect);
}

// --- ScaleObject shrinks the body away. Its first float is the present scale.

EffectResult OnApplyEffectScaleObject(CCreature&, CGameEffect& effect, bool) {
    constexpr float Seconds = 10;
    constexpr float OneFrame = 0.033f;
    // The shrinking is done long before this. The remaining time holds the body at its smallest
    // size.
    effect.m_fDuration = Seconds;
    effect.m_fHeartbeatInterval = OneFrame;
    effect.SetFloat(0, 1);
    return STORE_EFFECT;
}

// A scale below 0 would turn the model inside out and let it grow again.
EffectResult OnPulseEffectScaleObject(CCreature& target, CGameEffect& effect) {
    constexpr float Step = 0.025f;
    constexpr float Smallest = 0.001f;
    if (Gob* body = target.GetBodyModel()) {
        // From 1 in steps of 0.025 the scale reaches its floor at the 40th pulse, about 1.3
        // seconds at this interval. Later pulses set the floor again.
        effect.SetFloat(0, std::max(effect.GetFloat(0) - Step, Smallest));
        body->SetObjectScale(effect.GetFloat(0), true);
    }
    return STORE_EFFECT;
}

// --- DEBUGShowDuration shows the time that another effect has left. Its first integer may name a type.

EffectResult OnApplyEffectDEBUGShowDuration(CCreature&, CGameEffect&, bool) {
    // Storing the effect is all that is needed here, since the pulse does the work.
    return STORE_EFFECT;
}

void PostTimeLeft(const CGameEffect& effect) {
    constexpr int Column = 5;
    constexpr int Line = 5;
    constexpr float SecondsShown = 0.5f;

    uint32_t day, now, expiry;
    WorldTimer().GetWorldTime(&day, &now);
    effect.GetExpiryTime(&day, &expiry);
    CExoString text;
    // The expiry becomes a double before the subtraction, so a time already past shows as negative
    // instead of wrapping round to a huge number. An expiry of 12500 and a present time of 10000
    // show 2.5.
    text.Format("Effect %d Row %d Time %f", static_cast<int>(effect.m_nType), effect.m_nRowIndex,
                (static_cast<double>(expiry) - now) / CWorldTimer::MILLISECONDS_IN_SECOND);
    ZypPostString(text.CStr(), Column, Line, SecondsShown);
}

EffectResult OnPulseEffectDEBUGShowDuration(CCreature& target, CGameEffect& effect) {
    const std::vector<CGameEffect*> effects = target.m_pEffects->GetEffects();
    // Takes the first effect in the list that has the named type or is exclusive, so an exclusive
    // effect can come before the named one.
    const auto shown = std::ranges::find_if(effects, [&](const CGameEffect* other) {
        return static_cast<int>(other->m_nType) == effect.GetInteger(0) || other->IsExclusive();
    });
    if (shown != effects.end())
        PostTimeLeft(**shown);
    return STORE_EFFECT;
}

// The members are type, apply, remove and pulse, in that order. An effect with a pulse but nothing
// to undo needs the nullptr, or its pulse function would land in the place of remove.
constexpr EffectHandlers PulsingHandlers[] = {
    {EffectType::DamageOverTime, OnApplyEffectDamageOverTime, OnRemoveEffectDamageOverTime,
     OnPulseEffectDamageOverTime},
    {EffectType::EffectOverTime, OnApplyEffectEffectOverTime, OnRemoveEffectEffectOverTime,
     OnPulseEffectEffectOverTime},
    {EffectType::StatBattery, OnApplyEffectStatBattery, OnRemoveEffectStatBattery, OnPulseEffectStatBattery},
    {EffectType::StatBatteryProjectile, OnApplyEffectStatBatteryProjectile},
    {EffectType::ModStatOverTime, OnApplyEffectModStatOverTime, OnRemoveEffectModStatOverTime,
     OnPulseEffectModStatOverTime},
    {EffectType::ReleasePowerUp, OnApplyEffectReleasePowerUp, OnRemoveEffectReleasePowerUp,
     OnPulseEffectReleasePowerUp},
    {EffectType::ScaleObject, OnApplyEffectScaleObject, nullptr, OnPulseEffectScaleObject},
    {EffectType::DEBUGShowDuration, OnApplyEffectDEBUGShowDuration, nullptr, OnPulseEffectDEBUGShowDuration},
};

} // namespace

// The table has static storage, so the caller may keep the span.
std::span<const EffectHandlers> PulsingEffects() {
    return PulsingHandlers;
}
