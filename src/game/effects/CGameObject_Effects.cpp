/*
 * Carries the effects of one object from their arrival to their destruction. ApplyEffect tests
 * resistance and admission, then parks the effect if it has a delay, or asks its handler, whose
 * answer decides whether Store keeps it. UpdateEffectList ends what has expired, pulses what is
 * due and sends delayed effects through ApplyEffect again. Removed effects wait in m_removed until
 * the next update, so pointers taken before a removal stay usable. Effects from a save wait in
 * m_pending until Activate.
 */
#include "game/effects/CGameObject_Effects.h"

#include "core/base/Log.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/app/CWorldTimer.h"
#include "game/creatures/CreatureCrust.h"
#include "game/creatures/CreatureCry.h"
#include "game/effects/CEffectListHandler.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/SavedFields.h"

#include <algorithm>

namespace {

constexpr uint32_t EffectStructId = 0;

// The integer of a knockback which tells that the hit could be blocked.
constexpr int KnockbackBlockable = 2;

// Effects apply other effects, and tables can make them do so in a circle. A chain that has grown too deep is
// broken off whole, since one that branches would otherwise take for ever to end.
class ChainOfEffects {
public:
    // The 129th nested application is the first to be refused. The depth grows even then, because
    // the destructor lowers it in every case. The flag also keeps the log to one line for each
    // broken chain.
    ChainOfEffects() {
        if (++s_depth <= Deepest || s_broken)
            return;
        s_broken = true;
        LogLine("Effects apply one another without end");
    }
    // The flag lasts until the outermost application ends, so branches that start further up the
    // chain are refused too.
    ~ChainOfEffects() {
        if (--s_depth == 0)
            s_broken = false;
    }

    bool IsBroken() const { return s_broken; }

private:
    static constexpr int Deepest = 128;

    // Shared by all objects, since a chain may pass from one object to another.
    static inline int s_depth = 0;
    static inline bool s_broken = false;
};

struct WorldTime {
    uint32_t day = 0;
    uint32_t milliseconds = 0;
};

// Reads the clock that the effect runs on, so m_bScripted must be settled before any time is
// computed. With 0 seconds it gives the present.
WorldTime SecondsFromNow(const CGameEffect& effect, float seconds) {
    const CWorldTimer& timer = effect.Timer();
    WorldTime time;
    timer.GetWorldTime(&time.day, &time.milliseconds);
    timer.AddWorldTimes(time.day, time.milliseconds, timer.GetCalendarDayFromSeconds(seconds),
                        timer.GetTimeOfDayFromSeconds(seconds), &time.day, &time.milliseconds);
    return time;
}

// A time equal to now hasn't passed yet. What is scheduled for this very moment falls due once the
// clock has moved on.
bool HasPassed(const CGameEffect& effect, WorldTime time) {
    const WorldTime now = SecondsFromNow(effect, 0);
    return effect.Timer().CompareWorldTimes(now.day, now.milliseconds, time.day, time.milliseconds) > 0;
}

void ScheduleHeartbeat(CGameEffect& effect, float seconds) {
    const WorldTime next = SecondsFromNow(effect, seconds);
    effect.SetNextHeartbeatTime(next.day, next.milliseconds);
}

// These types stay on a player creature when a new timed effect drives out the others.
bool IsFollowersAid(const CGameEffect& effect) {
    return effect.m_nType == EffectType::ModStatOverTime ||
           effect.m_nType == EffectType::ModStyleTypeDamage || effect.m_nType == EffectType::ReleasePowerUp;
}

CGameObject_Effects* EffectsOf(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object ? object->GetCGameObject_Effects() : nullptr;
}

auto FindOwned(auto& effects, const CGameEffect* effect) {
    return std::ranges::find(effects, effect, &std::unique_ptr<CGameEffect>::get);
}

} // namespace

// Both are defined here because destroying the owned effects needs the complete CGameEffect.
CGameObject_Effects::CGameObject_Effects() = default;
CGameObject_Effects::~CGameObject_Effects() = default;

// --- Applying.

bool CGameObject_Effects::ApplyEffect(std::unique_ptr<CGameEffect> effect, bool loading, bool radius) {
    // It lives until this call returns, so whatever the handler applies in turn counts as nested.
    // The result is true when the effect was delayed or reached its handler, even if the handler
    // didn't want it stored.
    const ChainOfEffects chain;
    if (!effect || chain.IsBroken())
        return false;
    effect->m_bSkipOnLoad = !effect->m_bExposed;
    const bool linkedInRadius = radius && effect->m_nType == EFFECT_LINK;

    const Resistance resistance = MeetResistance(*effect);
    // In a radius, a refused link effect gives no feedback. While the radius flag is still set, it
    // takes away the applied effects of its id instead, which is the id that links share.
    if (resistance.resisted || !Admits(*effect)) {
        if (linkedInRadius && m_bRadiusApplication)
            RemoveEffectById(effect->m_nId);
        else if (!linkedInRadius && resistance.showsFeedback)
            ShowResistance(*effect);
        return false;
    }
    // Resistance has been met already, and it is met again when the delay is over, as the owner
    // may have changed by then.
    if (effect->m_fDelay > 0) {
        DelayEffect(std::move(effect));
        return true;
    }

    // The effects of a save have stood side by side before.
    if (!loading)
        DriveOutTimedEffects(*effect);
    // The handler runs before the effect is in the list, so a search by the handler doesn't find
    // the newcomer. An effect that isn't stored is destroyed when this call returns.
    if (AIMaster().OnEffectApplied(m_pOwner, effect.get(), loading) == STORE_EFFECT)
        Store(std::move(effect));
    else if (linkedInRadius && m_bRadiusApplication)
        RemoveEffectById(effect->m_nId);
    return true;
}

// An unblockable effect that isn't resisted also breaks the owner's block.
CGameObject_Effects::Resistance CGameObject_Effects::MeetResistance(const CGameEffect& effect) {
    // An object never resists its own effects, nor do they break its block.
    if (effect.m_oidCreator == m_pOwner->GetId())
        return {};
    const bool unblockable = effect.IsUnblockable() || effect.m_bScripted;
    int blocked = 0;
    // With 64 bits, the comparison below holds for a negative resistance too, which would turn
    // huge as an unsigned number.
    const int64_t strength =
        m_pOwner->GetEffectResistance(effect.m_nSpellId, unblockable, effect.m_oidCreator, blocked);

    CCreature* creature = m_pOwner->AsCCreature();
    const bool blocking = creature && creature->GetStatus(Status::Blocking);
    const bool knockback = effect.m_nType == EffectType::Knockback;
    // A tie lets the effect through: a resistance of 50 doesn't stop a strength of 50, but 51
    // does. A creature shows feedback only if no block or knockback is involved.
    if (strength > effect.m_nEffectiveDamage)
        return {.resisted = true, .showsFeedback = !creature || !(blocked || blocking || knockback)};

    const bool keepsBlock = effect.m_bKeepBlockEffect || (knockback && effect.GetInteger(KnockbackBlockable));
    if (blocking && unblockable && !keepsBlock)
        creature->BreakBlock();
    return {};
}

// A dying creature takes only its death, a resurrection, and anything while m_bDeathsOwnEffects is
// set. An inactive object takes nothing at all.
bool CGameObject_Effects::Admits(const CGameEffect& effect) const {
    const CCreature* creature = m_pOwner->AsCCreature();
    if (creature && creature->GetStatus(Status::Dying) && !m_bDeathsOwnEffects &&
        effect.m_nType != EffectType::Death && effect.m_nType != EffectType::Resurrection)
        return false;
    return m_pOwner->IsActive();
}

void CGameObject_Effects::ShowResistance(const CGameEffect& effect) const {
    CCreature* creature = m_pOwner->AsCCreature();
    if (creature)
        CCrustEffect::Create(creature->IsLarge() ? CreatureCrust::LargeBossResists
                                                 : CreatureCrust::BossResists,
                             creature->GetId(), EffectLodability::Unset, CCrustEffect::DurationOfAnimation);
    CPlayerCreature* player = Player();
    // Without a player there is nobody to hear or read the rest. The sound needs a creature that
    // is the player's valid target and an effect of the player's making; the text needs only a
    // shared combat area.
    if (!player)
        return;
    if (creature && effect.m_oidCreator == player->GetId() && player->IsValidCombatTarget(creature))
        player->SoundSource_PlaySoundSet(CreatureCry::Resisted);
    if (player->SameCombatArea(m_pOwner->GetId()))
        CFloatyManager::ShowImmunity(m_pOwner);
}

void CGameObject_Effects::DriveOutTimedEffects(const CGameEffect& newcomer) {
    if (!newcomer.IsExclusive() || m_bMultipleApplication || newcomer.m_nType == EffectType::AreaEffect)
        return;
    const bool keepsAid = m_pOwner->AsCPlayerCreature();
    // The loop runs over a copy of the list, since each removal changes the original. Removal goes
    // by id, so effects that share the id leave too, and the flag skips those already gone.
    for (const CGameEffect* effect : GetEffects())
        if (!effect->m_bRemoving && effect->IsExclusive() && !(keepsAid && IsFollowersAid(*effect)))
            RemoveEffectById(effect->m_nId);
}

void CGameObject_Effects::Store(std::unique_ptr<CGameEffect> effect) {
    // Once something is stored, a link effect refused later no longer takes back the effects of
    // its id.
    m_bRadiusApplication = false;
    if (effect->HasExpiryTime()) {
        // With a duration of 10 and an override of 3, the effect ends after 3 seconds.
        const float seconds =
            effect->m_fOverrideDuration > 0 ? effect->m_fOverrideDuration : effect->m_fDuration;
        const WorldTime expiry = SecondsFromNow(*effect, seconds);
        effect->SetExpiryTime(expiry.day, expiry.milliseconds);
    }
    if (effect->Pulses())
        ScheduleHeartbeat(*effect, effect->m_bImmediatePulse ? 0 : effect->m_fHeartbeatInterval);

    // The maker lists this object once, however many of its effects are here. RemoveEffectTarget
    // undoes this when the last one goes.
    if (CGameObject_Effects* maker = EffectsOf(effect->m_oidCreator))
        if (std::ranges::count(maker->m_targets, m_pOwner->GetId()) == 0)
            maker->m_targets.push_back(m_pOwner->GetId());

    // The list stays sorted by type, and a newcomer goes behind its equals, so a search from the
    // front meets the oldest of a type first. The type of a stored effect must therefore not
    // change.
    const auto place = std::ranges::upper_bound(m_applied, effect->m_nType, {}, &CGameEffect::m_nType);
    m_applied.insert(place, std::move(effect));
}

void CGameObject_Effects::DelayEffect(std::unique_ptr<CGameEffect> effect) {
    const WorldTime end = SecondsFromNow(*effect, effect->m_fDelay);
    effect->SetDelayTime(end.day, end.milliseconds);
    // With the delay at 0, the effect passes this stage when ApplyEffect gets it again; otherwise
    // it would be put off for ever.
    effect->m_fDelay = 0;
    m_delayed.push_back(std::move(effect));
}

// --- Removing.

bool CGameObject_Effects::Remove(CGameEffect* effect) {
    // The search compares addresses only and comes first, so a pointer that isn't in the list is
    // never followed.
    if (FindOwned(m_applied, effect) == m_applied.end() || effect->m_bRemoving)
        return false;
    // Set before the handler runs, so a handler that removes the same effect again gets false
    // instead of recursing. A refusal below lifts it.
    effect->m_bRemoving = true;
    if (AIMaster().OnEffectRemoved(m_pOwner, effect) != DELETE_EFFECT) {
        effect->m_bRemoving = false;
        return false;
    }

    // The handler may have changed the list.
    if (const auto place = FindOwned(m_applied, effect); place != m_applied.end()) {
        // The effect is kept alive because callers up the stack, such as UpdateEffectList, may
        // still hold its address.
        m_removed.push_back(std::move(*place));
        m_applied.erase(place);
    }
    // This must follow the move out of m_applied: the maker counts the effects left there, and
    // would otherwise still find this one.
    if (CGameObject_Effects* maker = EffectsOf(effect->m_oidCreator))
        maker->RemoveEffectTarget(m_pOwner->GetId());
    return true;
}

// It works on a copy of the list. An effect that an earlier removal took along is still alive for
// the test, and Remove then answers false for it.
bool CGameObject_Effects::RemoveEach(const std::function<bool(const CGameEffect&)>& matches) {
    bool removed = false;
    for (CGameEffect* effect : GetEffects())
        removed |= matches(*effect) && Remove(effect);
    return removed;
}

// Removes every applied effect of the id, and looks among the delayed ones only if none was
// removed. A delayed effect has never met its handler, so it is just erased, and the result stays
// false.
bool CGameObject_Effects::RemoveEffectById(uint64_t id, bool appliedOnly) {
    if (RemoveEach([id](const CGameEffect& effect) { return effect.m_nId == id; }))
        return true;
    if (const auto delayed = std::ranges::find(m_delayed, id, &CGameEffect::m_nId);
        !appliedOnly && delayed != m_delayed.end())
        m_delayed.erase(delayed);
    return false;
}

void CGameObject_Effects::RemoveEffect(CGameEffect* effect) {
    Remove(effect);
}

void CGameObject_Effects::RemoveEffectByCreator(CObjectId creator) {
    RemoveEach([creator](const CGameEffect& effect) { return effect.m_oidCreator == creator; });
}

// Called on the maker. The target stays listed while it still carries another effect of this
// maker.
void CGameObject_Effects::RemoveEffectTarget(CObjectId target) {
    const CGameObject_Effects* theirs = EffectsOf(target);
    if (theirs && std::ranges::count(theirs->m_applied, m_pOwner->GetId(), &CGameEffect::m_oidCreator) == 0)
        std::erase(m_targets, target);
}

void CGameObject_Effects::DiscardDelayedEffects() {
    m_delayed.clear();
}

// --- Time.

void CGameObject_Effects::UpdateEffectList() {
    // Effects removed since the last update are destroyed here, before new pointers are collected.
    m_removed.clear();

    const std::vector<CGameEffect*> effects = GetEffects();
    for (auto next = effects.rbegin(); next != effects.rend(); ++next) {
        CGameEffect& effect = **next;
        if (effect.m_bRemoving || !effect.HasExpiryTime())
            continue;
        // Expiry is tested before the pulse, so an effect that ends in this update doesn't pulse
        // once more. Removing by id takes its applied links along.
        if (HasEffectExpired(effect))
            RemoveEffectById(effect.m_nId);
        else if (UpdateHeartbeatEffect(effect))
            PulseHeartbeatEffect(effect);
    }
    // Coming last, the released effects aren't pulsed or expired in the same update.
    ReleaseDelayedEffects();
}

bool CGameObject_Effects::HasEffectExpired(const CGameEffect& effect) {
    WorldTime expiry;
    effect.GetExpiryTime(&expiry.day, &expiry.milliseconds);
    return effect.m_fDuration != CGameEffect::NeverExpires && HasPassed(effect, expiry);
}

bool CGameObject_Effects::HasDelayExpired(const CGameEffect& effect) {
    WorldTime end;
    effect.GetDelayTime(&end.day, &end.milliseconds);
    return HasPassed(effect, end);
}

// A true answer also sets the next pulse, so a second call in the same update would say false.
bool CGameObject_Effects::UpdateHeartbeatEffect(CGameEffect& effect) {
    WorldTime next;
    effect.GetNextHeartbeatTime(&next.day, &next.milliseconds);
    if (!effect.Pulses() || !HasPassed(effect, next))
        return false;
    // The interval counts from now, not from the missed time. If an update comes 5 seconds late
    // with an interval of 2, there is one pulse and the next is due in 2 seconds.
    ScheduleHeartbeat(effect, effect.m_fHeartbeatInterval);
    return true;
}

// The handler may have removed the effect itself; it is then still alive in m_removed, and Remove
// does nothing.
void CGameObject_Effects::PulseHeartbeatEffect(CGameEffect& effect) {
    if (AIMaster().OnEffectPulsed(m_pOwner, &effect) == DELETE_EFFECT)
        Remove(&effect);
}

// The newest goes first. Each application may change the list, so the search starts anew; what it delays
// isn't due in this frame.
void CGameObject_Effects::ReleaseDelayedEffects() {
    const auto isDue = [](const auto& effect) { return HasDelayExpired(*effect); };
    for (;;) {
        const auto due = std::find_if(m_delayed.rbegin(), m_delayed.rend(), isDue);
        if (due == m_delayed.rend())
            return;
        std::unique_ptr<CGameEffect> effect = std::move(*due);
        // The effect leaves the list before it is applied, as applying can grow the list and
        // invalidate the iterator. A reverse iterator's base lies one past its element, hence the
        // step back.
        m_delayed.erase(std::prev(due.base()));
        ApplyEffect(std::move(effect));
    }
}

// --- Finding.

CGameEffect* CGameObject_Effects::GetEffect(int index) const {
    return index >= 0 && index < GetEffectCount() ? m_applied[index].get() : nullptr;
}

// The copy lets callers walk the effects while handlers add or remove some.
std::vector<CGameEffect*> CGameObject_Effects::GetEffects() const {
    std::vector<CGameEffect*> effects(m_applied.size());
    std::ranges::transform(m_applied, effects.begin(), &std::unique_ptr<CGameEffect>::get);
    return effects;
}

CGameEffect* CGameObject_Effects::FindEffect(EffectType type, int rowIndex) const {
    for (const auto& effect : m_applied)
        if (effect->m_nType == type && (rowIndex == AnyRow || effect->m_nRowIndex == rowIndex))
            return effect.get();
    return nullptr;
}

// A rule with a "Row" above 0 marks its effects with that row and keeps the value in the first
// integer; otherwise the value is the row index itself. For the value 2, a "Row" of 4 looks for
// row index 4 and integer 2, and a "Row" of 0 for row index 2.
CGameEffect* CGameObject_Effects::Find2DAEffect(int effectsRow, int value) const {
    const TableRow rule(RulesTable::Effects, effectsRow);
    const auto type = static_cast<EffectType>(rule.Int("EffectID"));
    const int ownRow = rule.Int("Row");
    if (ownRow <= 0)
        return FindEffect(type, value);
    for (const auto& effect : m_applied)
        if (effect->m_nType == type && effect->m_nRowIndex == ownRow && effect->GetInteger(0) == value)
            return effect.get();
    return nullptr;
}

bool CGameObject_Effects::HasSpellEffectApplied(uint32_t spellId) const {
    // Effects without a spell all carry NoSpell, so asking for it must not match them.
    return spellId != CGameEffect::NoSpell &&
           std::ranges::count(m_applied, spellId, &CGameEffect::m_nSpellId);
}

// --- Saves.

// An object that hasn't been active since it was loaded still has its effects in the pending list.
int CGameObject_Effects::Save(CResGFF* file, CResStruct* owner) const {
    SavedFields fields(file, owner);
    fields.Write("EffectListPosition", m_nEffectListPosition);
    // The applied effects come first, then the pending ones. Delayed effects aren't written.
    auto elements = fields.AddList("EffectList", m_applied.size() + m_pending.size(), EffectStructId);
    auto element = elements.begin();
    for (const Effects* list : {&m_applied, &m_pending})
        for (const auto& effect : *list)
            if (element != elements.end())
                effect->SaveGameEffect(file, (element++)->Struct());
    return 1;
}

int CGameObject_Effects::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    fields.Read("EffectListPosition", m_nEffectListPosition);
    // Loaded effects only queue here. They are made without an id because theirs comes from the
    // file.
    for (SavedFields& element : fields.GetList("EffectList"))
        m_pending.emplace_back(std::make_unique<CGameEffect>(CGameEffect::NoId))
            ->LoadGameEffect(file, element.Struct());
    return 1;
}

void CGameObject_Effects::Activate() {
    // The owner must be active by now: the queue is emptied before the loop, and Admits would turn
    // away each effect for good. The loading flag keeps them from driving one another out.
    for (auto& effect : std::exchange(m_pending, {}))
        ApplyEffect(std::move(effect), true);
}

void CGameObject_Effects::Clean() {
    // The owner is asked to clear only if something is applied. The pending and delayed effects
    // are dropped without a handler.
    if (!m_applied.empty())
        m_pOwner->ClearAllEffects();
    m_targets.clear();
    m_pending.clear();
    m_delayed.clear();
}

void CGameObject_Effects::Reset() {
    // The applied effects go without their handlers being asked, and Clean then finds an empty
    // list and doesn't call on the owner. The effects stay alive until the next update, flagged so
    // that Remove and the update loop pass them over.
    for (auto& effect : std::exchange(m_applied, {})) {
        effect->m_bRemoving = true;
        m_removed.push_back(std::move(effect));
    }
    Clean();
    m_nEffectListPosition = 0;
}
