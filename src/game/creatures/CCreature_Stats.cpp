/*
 * Changes a creature's health, chi, focus, drunkenness and alignment, and turns health below 1
 * into a death. Relative changes enter by ModifyStat, where a shield or another protection may
 * take a loss, and what is left goes to the setter of the stat. The setters check whether a change
 * is allowed and keep most values within their base; callers who set a value directly pass the
 * shields by. SetHealth ends by starting the death, with an effect chosen from the style that
 * struck last. The current focus is held by m_cFocus, the other current values by the creature.
 */
#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CFocus.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/commands/CScriptEvent.h"
#include "game/creatures/CreatureCrust.h"
#include "game/creatures/CreatureCry.h"
#include "game/creatures/Surroundings.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/aspects/CGameObject_SoundSource.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"
#include "sound/CSoundCue.h"

#include <algorithm>

namespace {

// PlayLoopingSound takes an index into this table.
constexpr const char* g_pCreatureSounds[] = {"Heal"};

constexpr int HighestAlignment = 255;
constexpr int ChiExhaustedEvent = 1022; // user-defined

// Rows of RulesTable::Dying.
constexpr int PlainDeath = 1;
constexpr int Shattering = 4;

// A base can't fall below 0.
uint32_t Changed(uint32_t base, int delta) {
    // The sum is made in 64 bits, since an unsigned 32-bit base plus a negative delta would wrap.
    // A base of 10 changed by -15 gives 0, not a huge number.
    return static_cast<uint32_t>(std::clamp<int64_t>(int64_t{base} + delta, 0, INT32_MAX));
}

// An effect may shield several stats. It ends with the last of them.
bool IsSpent(const CCreature& creature, const CGameEffect& shield) {
    // The columns for the stats follow the order of the Stat enumeration, beginning at column 1.
    // To reorder the enumeration is to read the wrong columns.
    constexpr int FirstColumn = 1;
    const TableRow row(RulesTable::StatShields, shield.m_nRowIndex);
    return std::ranges::none_of(
        std::array{Stat::Health, Stat::Chi, Stat::Focus, Stat::Drunk}, [&](Stat stat) {
            // A stat keeps the effect alive only if the row shields it and the creature still has
            // the status for it.
            return row.Int(FirstColumn + static_cast<int>(stat)) > 0 && creature.GetStatus(ShieldOn(stat));
        });
}

// Gives what a shield leaves of a loss, or nothing when it takes it all.
std::optional<float> AbsorbByShield(CCreature& creature, Stat stat, float loss) {
    const Status shield = ShieldOn(stat);
    // The loss is negative, so this is a subtraction. A shield of 10 against a loss of -4 leaves 6
    // and absorbs it all; against -15 it leaves -5, which is handed back as the remaining loss.
    const int64_t left = int64_t{static_cast<int32_t>(creature.GetStatusFlag(shield))} + FloatToInt(loss);
    // The old amount goes before the rest is stored, because SetStatus adds a record for a new
    // value and doesn't look for an old one to change.
    creature.SetStatus(shield, false);
    if (left >= 1) {
        creature.SetStatus(shield, true, static_cast<uint32_t>(left));
        return std::nullopt;
    }
    // The status is gone by now, so IsSpent sees this stat as used up. An effect that still
    // shields another stat stays.
    for (CGameEffect* effect : creature.m_pEffects->GetEffects())
        if (effect->m_nType == EffectType::StatShield && IsSpent(creature, *effect))
            creature.m_pEffects->RemoveEffect(effect);
    return static_cast<float>(left);
}

// Gives what is left of a loss for the creature itself, or nothing when that is settled.
std::optional<float> AbsorbLoss(CCreature& creature, Stat stat, float loss) {
    // A shield comes first and is the only protection for chi, focus and drunkenness. Brittleness
    // and the battery below concern health alone, and count only while health has no shield.
    if (creature.GetStatus(ShieldOn(stat)))
        return AbsorbByShield(creature, stat, loss);
    if (stat != Stat::Health)
        return loss;
    // Any loss of health shatters a brittle creature, however small. The dying effect takes the
    // place of the loss, so nothing is left to subtract.
    if (creature.GetStatus(Status::Brittle)) {
        if (auto dying = CCampaign::Create2DAEffect(EffectRow::Dying, Shattering)) {
            dying->SetUnblockable();
            creature.ApplyEffect(std::move(dying));
        }
        return std::nullopt;
    }
    // The battery takes one loss whole, whatever its size, and is used up by it.
    if (creature.GetStatus(Status::StatBattery)) {
        creature.m_pEffects->RemoveEffect(creature.m_pEffects->FindEffect(EffectType::StatBattery));
        return std::nullopt;
    }
    return loss;
}

void CryForLowHealth(CCreature& creature) {
    CPlayerCreature* player = creature.AsCPlayerCreature();
    CCreature* follower = player ? SelectedFollower() : nullptr;
    // With a follower fit to speak, the odds are even between his remark and the player's own cry.
    // Without one, and for creatures other than the player, it is the creature's own cry.
    if (follower && !follower->IsDeadOrDying() && follower->IsActive() && rand_wincompatible() % 2 != 0)
        player->PlaySoundSetOnHenchman(CreatureCry::PlayerIsWeak);
    else
        creature.SoundSource_PlaySoundSet(CreatureCry::LowHealth);
}

void ChangeHealth(CCreature& creature, float value) {
    CPlayerCreature* player = creature.AsCPlayerCreature();
    // Taken before the change, so that the cry comes on crossing the limit and not again with
    // every further wound below it.
    const bool wasLow = creature.GetHealthRatio() < LowHealthRatio;

    value = std::max(static_cast<float>(creature.m_nMinimumHealth), value);
    // The player doesn't die of what is done in the menu, or of a change of body.
    if (player && (Gui().GetPanel(Panel::InGameLoop) || g_bInHenchmanPolymorph))
        value = std::max(value, 1.f);
    // The cap at the base comes last and so wins over both lower limits.
    creature.m_fHealth = std::min(value, static_cast<float>(creature.GetHealthBase()));

    if (!wasLow && creature.GetHealthRatio() < LowHealthRatio)
        CryForLowHealth(creature);
    if (player)
        player->UpdateHeartbeatFeedback();
}

// To lose what a gem had lent isn't a wound: no shield takes it, and nobody dies of it.
void LowerWithBase(CCreature& creature, float delta) {
    // Health of 30 lowered by 50 ends at 1. Who is below 1 already is left alone, or the limit
    // would lift him back to 1 in the middle of his death. SetHealth is called directly, because
    // the shields sit in ModifyStat.
    if (creature.m_fHealth >= 1)
        creature.SetHealth(std::max(creature.m_fHealth + delta, 1.f));
}

// The style that struck last may have a death of its own. To lose the head takes a hit on it.
std::unique_ptr<CGameEffect> MakeDyingEffect(const CCreature& creature) {
    const CStyleGroup* style = FindStyleGroup(creature.m_nLastDamagerStyle);
    const bool ownDeath =
        style && style->m_nDeathEffect >= 1 &&
        (style->m_nDeathEffect != EffectRow::Decapitation || creature.GetStatus(Status::HitOnHead));
    // Without a known style, without a death effect in it, or without the hit on the head that a
    // decapitation needs, the death is the plain one.
    return ownDeath ? CCampaign::Create2DAEffect(style->m_nDeathEffect, style->m_nDeathEffectParameter)
                    : CCampaign::Create2DAEffect(EffectRow::Dying, PlainDeath);
}

// Whom a script has brought to nothing dies also where a fight without the player spares him.
void StartDying(CCreature& creature, bool forced) {
    std::unique_ptr<CGameEffect> dying = MakeDyingEffect(creature);
    if (!dying)
        return;
    dying->SetUnblockable();
    // Set only where a change of stats is forbidden and was forced all the same.
    dying->m_bScripted = forced && !creature.IsStatChangeAllowed();
    // For a death this field carries the style that killed, not a row of the spell table.
    dying->m_nSpellId = static_cast<uint32_t>(creature.m_nLastDamagerStyle);
    dying->SetCreator(creature.m_oidLastDamager);
    dying->SetObjectID(1, creature.m_oidLastDamager);
    creature.ApplyEffect(std::move(dying));
}

bool IsSparedByCombatArea(const CCreature& creature) {
    constexpr bool ActiveOnly = true;
    // The creature must take part in the fight of an active area. An invulnerable area spares
    // nobody else, even if he stands in it.
    return std::ranges::any_of(creature.m_pTriggerList->GetCombatAreas(ActiveOnly),
                               [&](const CTrigger* trigger) {
                                   const CCombatAreaInfo& area = *trigger->GetCombatAreaInfo();
                                   return area.m_bInvulnerable && area.IsParticipant(creature.GetId());
                               });
}

} // namespace

// The stats are kept as floats and handed out as whole numbers. A stat not listed here reads as 0.
int CCreature::GetStat(Stat stat) const {
    switch (stat) {
    case Stat::Health:
        return FloatToInt(m_fHealth);
    case Stat::Chi:
        return FloatToInt(m_fChi);
    case Stat::Focus:
        return FloatToInt(m_cFocus->m_fStatCur);
    case Stat::Drunk:
        return FloatToInt(m_fDrunk);
    default:
        return 0;
    }
}

int CCreature::GetStatBase(Stat stat) const {
    switch (stat) {
    case Stat::Health:
        return static_cast<int>(GetHealthBase());
    case Stat::Chi:
        return static_cast<int>(GetChiBase());
    case Stat::Focus:
        return static_cast<int>(GetFocusBase());
    case Stat::Drunk:
        return static_cast<int>(GetDrunkBase());
    default:
        return 0;
    }
}

// Works on the whole number from GetStat, so the limit for low health is tested against the same
// figure that other callers of GetStat see.
float CCreature::GetHealthRatio() const {
    return StatRatio(static_cast<float>(GetStat(Stat::Health)), static_cast<float>(GetHealthBase()));
}

// The base changes before the current value, because the setters cap at the base. When health of
// 100 out of 100 gains 20 with alsoCurrent, the base is 120 first and the health can follow; the
// other way round it would stop at 100. A lowered health base takes LowerWithBase instead of
// ModifyStat.
void CCreature::ModifyStatBase(Stat stat, int delta, bool alsoCurrent) {
    switch (stat) {
    case Stat::Health:
        SetHealthBase(Changed(GetHealthBase(), delta));
        break;
    case Stat::Chi:
        SetChiBase(Changed(GetChiBase(), delta));
        break;
    case Stat::Drunk:
        SetDrunkBase(Changed(GetDrunkBase(), delta));
        break;
    case Stat::Focus:
        // Focus has its maximum in m_cFocus, so the delta is added there and doesn't pass through
        // Changed.
        m_cFocus->SetStat(m_cFocus->m_fStatMax + static_cast<float>(delta), true);
        break;
    default:
        break;
    }
    // The current focus has followed its maximum already.
    if (alsoCurrent && stat == Stat::Health && delta < 0)
        LowerWithBase(*this, static_cast<float>(delta));
    else if (alsoCurrent && stat != Stat::Focus)
        ModifyStat(stat, static_cast<float>(delta));
    if (auto* bars = Gui().Find<CPanelCombatHealth>())
        bars->UpdateStats();
}

void CCreature::ModifyStat(Stat stat, float delta) {
    // Gains don't touch the shields. Only a loss is offered to AbsorbLoss, and an empty answer
    // means that the stat must stay as it is. With a chi shield of 10, a delta of -15 takes 5 from
    // the chi.
    if (delta < 0) {
        const std::optional<float> left = AbsorbLoss(*this, stat, delta);
        if (!left)
            return;
        delta = *left;
    }
    switch (stat) {
    case Stat::Health:
        SetHealth(m_fHealth + delta);
        break;
    case Stat::Chi:
        SetChi(m_fChi + delta);
        break;
    case Stat::Focus:
        m_cFocus->SetStatCur(m_cFocus->m_fStatCur + delta);
        break;
    case Stat::Drunk:
        SetDrunk(m_fDrunk + delta);
        break;
    default:
        break;
    }
}

// With force the value is set even on an invulnerable creature. The limits in ChangeHealth, such
// as m_nMinimumHealth, hold either way.
void CCreature::SetHealth(float value, bool force) {
    // The minimum health isn't asked for here, since ChangeHealth raises the value to it anyway.
    // Asking would refuse a healing too when the creature stands at its minimum.
    if (force || !IsInvulnerable(false))
        ChangeHealth(*this, value);
    // Anything under 1 is death, so 0.6 is not enough to live on. The second test keeps a creature
    // that is dying from getting another dying effect.
    if (m_fHealth < 1 && !IsDeadOrDying())
        StartDying(*this, force);
}

// Force overrides a cutscene, but not frozen chi.
void CCreature::SetChi(float value, bool force) {
    if ((!force && !IsStatChangeAllowed()) || GetStatus(Status::ChiFrozen))
        return;
    m_fChi = std::min(std::max(0.f, value), static_cast<float>(GetChiBase()));
    // Charged chi is a part of the chi and can't be more than what is left of it.
    m_fChargedChi = std::min(m_fChargedChi, m_fChi);
    // The creature sends the event to itself, so its own script can react. It is sent whenever a
    // call ends at 0, also if the chi was 0 before.
    if (m_fChi == 0) {
        CScriptEvent exhausted(ScriptEventType::UserDefined);
        exhausted.SetInteger(0, ChiExhaustedEvent);
        AIMaster().SignalEvent(GetId(), GetId(), std::move(exhausted));
    }
}

void CCreature::SetDrunk(float value) {
    // The base is asked for only with a template, and a creature without one takes the value
    // uncapped.
    if (IsStatChangeAllowed())
        m_fDrunk = m_pTemplate ? std::min(value, static_cast<float>(GetDrunkBase())) : value;
}

void CCreature::SetFocus(float value) {
    // The same call by which ModifyStatBase moves the maximum and takes the current focus along.
    // ModifyStat uses SetStatCur for the current focus alone.
    if (IsStatChangeAllowed())
        m_cFocus->SetStat(value, true);
}

void CCreature::SetAlignment(int alignment) {
    if (alignment == m_nAlignment)
        return;
    // The direction must be read off before m_nAlignment is overwritten below.
    if (IsPlayer())
        SetStatus(alignment > m_nAlignment ? Status::AlignmentRose : Status::AlignmentFell, true);
    SetStatus(Status::StatsChanged, true);
    m_nAlignment = std::clamp(alignment, 0, HighestAlignment);
}

// With checkMinimumHealth a creature also counts as invulnerable once its health is down to its
// minimum, because no wound can lower it further.
bool CCreature::IsInvulnerable(bool checkMinimumHealth) const {
    if (!IsStatChangeAllowed() || m_pCombatAI->GetNeutralStatus(NeutralStatus::Invulnerable) ||
        HasFlag(GameObjectFlag::Plot) || IsSparedByCombatArea(*this))
        return true;
    if (checkMinimumHealth && m_nMinimumHealth >= GetStat(Stat::Health))
        return true;
    // While the player's fight is ending, he and the selected follower can't be hurt any more. The
    // follower needs health of at least 1 for this; one who has fallen isn't covered.
    return (IsPlayer() || (GetIsSelectedHenchman() && m_fHealth >= 1)) && Player() &&
           Player()->IsCombatEnding();
}

bool CCreature::IsStatChangeAllowed() const {
    return !m_pTriggerList->IsInCombatAreaCutsceneMode(true);
}

bool CCreature::GetIsSelectedHenchman() const {
    return Player() && GetId() == Player()->GetCurrentHenchmenObjectId();
}

void CCreature::UpdateHenchmanHealth(float amount) {
    // Does nothing unless called on the player, who must be alive himself, as must the follower.
    CCreature* follower = IsPlayer() ? SelectedFollower() : nullptr;
    if (!follower || follower->IsDeadOrDying() || m_fHealth < 1)
        return;
    const int health = follower->GetStat(Stat::Health);
    // An amount of 0 or less is the way to stop. Full health stops the healing effect too.
    if (amount <= 0 || health >= follower->GetStatBase(Stat::Health)) {
        CreatureCrust::Finish(CreatureCrust::Healing, follower->GetId());
        return;
    }
    follower->SetStatus(Status::HealingWithChi, false);
    // Forced, so that the healing also reaches a follower who is invulnerable at the moment.
    // ChangeHealth caps it at his base.
    follower->SetHealth(static_cast<float>(health) + amount, true);
    // Healing comes in many small amounts, and the crust must not be started anew for each.
    if (!CreatureCrust::IsRunning(CreatureCrust::Healing, follower->GetId()))
        CreatureCrust::StartHealing(follower->GetId());
}

void CCreature::PlayLoopingSound(unsigned index, bool on) {
    // The index is checked before the table is read. A sound that is playing already goes on
    // without a restart.
    if (index >= std::size(g_pCreatureSounds))
        CExoDebug::Assert(__LINE__, __FILE__, "CCreature::PlayLoopingSound(): There is no such sound");
    else if (!on)
        m_pLoopingSoundCue->Stop(true);
    else if (!m_pLoopingSoundCue->IsPlaying())
        m_pSoundSource->PlayCue(m_pLoopingSoundCue.get(), g_pCreatureSounds[index]);
}
