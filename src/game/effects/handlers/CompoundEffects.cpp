// Effects whose work is to apply other effects: several at once, to everyone around, later, at their own end,
// or once to each whom they infect.

#include "engine/animation/Random.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/commands/CScriptEvent.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"

#include <algorithm>

namespace {

// Slot 0 matters to Knockback: it reads the knocker from there when an effect's creator is its own
// target. A child without these ids could not name who pushed.
void CopyObjects(CGameEffect& child, const CGameEffect& parent) {
    child.SetObjectID(0, parent.GetObjectID(0));
    child.SetObjectID(1, parent.GetObjectID(1));
}

// These are the two integers that Knockback reads: slot 1 is the direction of the hit, slot 2
// whether a block counts. Slot 0 is left out because a countdown keeps the row of its child there.
void CopyHitIntegers(CGameEffect& child, const CGameEffect& parent) {
    child.SetInteger(1, parent.GetInteger(1));
    child.SetInteger(2, parent.GetInteger(2));
}

// Carries over the creator, spell, script flag and objects. Duration, unblockability and the hit
// integers are not carried, so a caller that needs them must set them itself. Creator and spell
// have to travel together, since CreatorsStyle needs both to find the style.
std::unique_ptr<CGameEffect> MakeChild(int row, int value, const CGameEffect& parent) {
    auto child = MakeEffect(row, value, parent.m_oidCreator);
    child->m_nSpellId = parent.m_nSpellId;
    child->m_bScripted = parent.m_bScripted;
    CopyObjects(*child, parent);
    return child;
}

// --- MultipleEffect. Each of its parts has three columns: the effect, its value and its duration.

constexpr int PartCount = 5;
constexpr int FirstPartColumn = 1;
constexpr int ColumnsOfPart = 3;

// Null for a slot that is empty.
std::unique_ptr<CGameEffect> MakePart(const TableRow& row, int slot, const CGameEffect& whole) {
    // Slot 0 reads columns 1, 2 and 3; slot 4, the last, reads 13, 14 and 15.
    const int column = FirstPartColumn + ColumnsOfPart * slot;
    // An empty slot doesn't end the list: the caller goes on to the next one, so a row may have
    // gaps.
    if (row.Int(column) <= 0)
        return nullptr;
    auto part = MakeChild(row.Int(column), row.Int(column + 1), whole);
    // A part's own duration goes into the override field. Without one it takes over the duration
    // of the whole.
    if (const float seconds = row.Float(column + 2); seconds > 0)
        part->m_fOverrideDuration = seconds;
    else
        part->m_fDuration = whole.m_fDuration;
    return part;
}

// A part may have been refused, or have prolonged one of its kind that has its own text.
bool IsTextKept(const CCreature& target, const CGameEffect& whole) {
    // The parts were given the id of the shared text, so a running effect with that id shows that
    // the text still has an owner. This is only meaningful once the parts have been applied.
    return std::ranges::any_of(target.m_pEffects->GetEffects(), [&](const CGameEffect* running) {
        return running->m_nManagedFloatyID == whole.m_nManagedFloatyID;
    });
}

// One text stands for all the parts, and goes with the first of them that ends.
EffectResult OnApplyEffectMultipleEffect(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::MultipleEffects, effect.m_nRowIndex);
    // A row without a text shows nothing. With one, it shows if the floaty manager allows it for
    // this pair of creator and target, or if the target is the selected follower.
    const bool show = row.Int("FloatyStrRef") > 0 &&
                      (CFloatyManager::ResolveFloatyDisplayed(effect.m_oidCreator, target.GetId()) ||
                       target.GetIsSelectedHenchman());
    // The text is made before the parts, because they copy the id that this call stores in the
    // effect.
    if (show)
        ShowStatusText(target, effect, row.Int("FloatyStrRef"));

    // The old value is kept rather than assumed to be false. A part may itself be a
    // MultipleEffect, and its end must not clear the flag while the outer one is still applying
    // parts.
    const bool nested = std::exchange(target.m_pEffects->m_bMultipleApplication, true);
    bool lasts = false;
    for (int slot = 0; slot < PartCount; ++slot) {
        auto part = MakePart(row, slot, effect);
        if (!part)
            continue;
        // The parts show no text of their own and share the id of the common one. The durations
        // are read here because the part is moved away just below.
        if (show) {
            part->m_bShowFloaties = false;
            part->m_nManagedFloatyID = effect.m_nManagedFloatyID;
            lasts |= part->m_fOverrideDuration > 0 || part->m_fDuration > 0;
        }
        target.ApplyEffect(std::move(part));
    }
    target.m_pEffects->m_bMultipleApplication = nested;

    // The text is taken down at once if no part has a duration, or if no running effect carries
    // its id. Otherwise it would stay with nothing left to remove it.
    if (show && !(lasts && IsTextKept(target, effect)))
        ClearStatusText(target, effect);
    // Only the parts live on; the whole is spent as soon as they are handed over.
    return DELETE_EFFECT;
}

// --- AreaEffect. It spreads from its target, the applier; its creator is the attacker.

class Spread {
public:
    // The centre lies ahead of the applier: an Offset of 2 moves it two units along the facing,
    // and a negative Offset counts as 0.
    Spread(CCreature& applier, const CGameEffect& effect)
        : m_applier(applier)
        , m_effect(effect)
        , m_row(RulesTable::AreaEffects, effect.m_nRowIndex)
        , m_centre(applier.GetPosition() + std::max(m_row.Float("Offset"), 0.f) * applier.GetOrientation())
        , m_radius(m_row.Float("Radius")) {
        if (const CStyleDescriptor* style = CreatorsStyle(effect)) {
            // The style's radius value is a factor, but its duration value is used as seconds to
            // add: with 2, an effect of 5 seconds lasts 7. An effect without an expiry gets no
            // extra seconds.
            m_radius *= style->m_fAOEMult;
            m_extraSeconds = effect.HasExpiryTime() ? style->m_fDurationMult : 0;
        }
    }

    void Run() const {
        if (m_row.Index() < 1 || m_row.Int("Effect") < 1)
            return;
        // The ids are gathered before the first hit and each is looked up again when its turn
        // comes, since earlier hits may have changed who exists. Reaches is asked just as late, so
        // it sees what those hits did.
        for (const CObjectId id : FindCandidates())
            if (CCreature* candidate = FindCreature(id); candidate && Reaches(*candidate))
                Hit(*candidate);
    }

private:
    std::vector<CObjectId> FindCandidates() const {
        std::vector<CObjectId> candidates = Objects().GetAllInRange(m_centre, ObjectType::Creature, m_radius);
        // The player is added separately, if strictly inside the radius; comparing squares saves a
        // root. A player who made the effect is added only with IncludeApplier, and Reaches then
        // still asks for IncludeCaster.
        const CPlayerCreature* player = Player();
        if (player && (m_row.Int("IncludeApplier") || m_effect.m_oidCreator != player->GetId()) &&
            magnitudesqr(player->GetPosition() - m_centre) < m_radius * m_radius)
            candidates.push_back(player->GetId());
        return candidates;
    }

    bool Reaches(CCreature& candidate) const {
        // The creator, the dead and the applier are each left out unless their column lets them
        // in. One creature can be both creator and applier, and then needs both columns.
        if ((candidate.GetId() == m_effect.m_oidCreator && !m_row.Int("IncludeCaster")) ||
            (candidate.IsDeadOrDying() && !m_row.Int("ApplyToCorpses")) ||
            (&candidate == &m_applier && !m_row.Int("IncludeApplier")) ||
            (m_row.Int("CombatAreaOnly") >= 1 && !m_applier.SameCombatArea(&candidate)))
            return false;
        // The question is put to the candidate's targeting system, about the creator and not the
        // applier.
        const TargetValidity validity =
            candidate.m_TargetingSystem->GetCombatTargetValidity(FindCreature(m_effect.m_oidCreator), false);
        // Friends are spared whoever the applier is; neutrals are spared only when the applier is
        // the player.
        return validity != TargetValidity::Friendly &&
               !(validity == TargetValidity::Neutral && m_applier.IsPlayer());
    }

    float DelayFor(const CCreature& candidate) const {
        // A speed makes the effect travel outwards: a candidate 6 units away with Speed 3 is hit
        // after 2 seconds. It takes precedence over the random delay, which needs a MaxDelay above
        // 0; MinDelay by itself does nothing.
        if (const float speed = m_row.Float("Speed"); speed > 0)
            return magnitude(candidate.GetPosition() - m_centre) / speed;
        const float longest = m_row.Float("MaxDelay");
        return longest > 0 ? std::lerp(m_row.Float("MinDelay"), longest, RandomUpToOne()) : 0;
    }

    void Hit(CCreature& candidate) const {
        // The child's creator is the applier, not the attacker. The attacker's part is carried by
        // the damage, spell and objects copied below.
        auto child = MakeEffect(m_row.Int("Effect"), m_row.Int("Parameter"), m_applier.GetId());
        child->m_nEffectiveDamage = m_effect.m_nEffectiveDamage;
        child->m_nSpellId = m_effect.m_nSpellId;
        child->m_nSubtype |= CGameEffect::SubtypeClassMove;
        if (m_effect.IsUnblockable())
            child->SetUnblockable();
        if (m_effect.HasExpiryTime())
            child->m_fDuration = m_extraSeconds + m_effect.m_fDuration;
        child->m_bShowFloaties = m_effect.GetShowFloaties(&candidate);
        // Only Knockback gets the hit integers; another effect may read those slots differently.
        if (m_row.Int("Effect") == EffectRow::Knockback)
            CopyHitIntegers(*child, m_effect);
        CopyObjects(*child, m_effect);
        child->m_fDelay = DelayFor(candidate);
        candidate.ApplyEffect(std::move(child));

        // The daze doesn't wait for DelayFor, so it is applied without that delay even when the
        // main effect is still on its way. It does get the style's extra seconds.
        if (const float seconds = m_row.Float("DisableAI"); seconds > 0) {
            auto daze = MakeEffect(EffectRow::DisableAI, 0, m_applier.GetId());
            daze->m_fDuration = m_extraSeconds + seconds;
            candidate.ApplyEffect(std::move(daze));
        }
    }

    CCreature& m_applier;
    const CGameEffect& m_effect;
    // Has to be declared before the centre and the radius: members are initialised in order of
    // declaration, and those two read the row.
    TableRow m_row;
    Vector m_centre;
    float m_radius;
    float m_extraSeconds = 0;
};

EffectResult OnApplyEffectAreaEffect(CCreature& target, CGameEffect& effect, bool) {
    Spread(target, effect).Run();
    return DELETE_EFFECT;
}

// --- DelayedEffect.

EffectResult OnApplyEffectDelayedEffect(CCreature& target, CGameEffect& effect, bool) {
    const TableRow row(RulesTable::DelayedEffects, effect.m_nRowIndex);
    auto child = MakeChild(row.Int("Effect"), row.Int("EffectParam"), effect);
    // The waiting is left to the child's own delay, so this effect can be deleted right away.
    child->m_fDelay = row.Float("Delay");
    child->m_fDuration = effect.m_fDuration;
    if (effect.IsUnblockable())
        child->SetUnblockable();
    target.ApplyEffect(std::move(child));
    return DELETE_EFFECT;
}

// --- ViralEffect.

// The status comes first: the host effect may infect a neighbour, who would infect this creature again. A
// save holds the host effect by itself.
EffectResult OnApplyEffectViralEffect(CCreature& target, CGameEffect& effect, bool loading) {
    const TableRow row(RulesTable::Contagion, effect.m_nRowIndex);
    // The status is kept per row, so different contagions can run side by side, but the same one
    // can't be caught twice at once.
    if (row.Index() < 1 || target.GetStatus(Status::Infected, row.Index()) || row.Int("HostEffect") < 1)
        return DELETE_EFFECT;
    target.SetStatus(Status::Infected, true, row.Index());
    if (!loading)
        target.ApplyEffect(MakeEffect(row.Int("HostEffect"), row.Int("HostParameter"), target.GetId()));
    return STORE_EFFECT;
}

// Frees the creature to be infected by this row again. The host effect is a separate effect and
// isn't touched here.
void OnRemoveEffectViralEffect(CCreature& target, CGameEffect& effect) {
    target.SetStatus(Status::Infected, false, effect.m_nRowIndex);
}

// --- CountdownEffect.

EffectResult OnApplyEffectCountdownEffect(CCreature&, CGameEffect&, bool) {
    // Being stored is all it does while it runs; the work is done when it is removed.
    return STORE_EFFECT;
}

// The row of the child is the countdown's first integer, or else its own row. Its first text is the value.
void OnRemoveEffectCountdownEffect(CCreature& target, CGameEffect& effect) {
    // With its own row 7 and integer 0 unset, the child is made from row 7. With integer 0 at 12,
    // it is made from row 12 and 7 becomes the child's own row index. With neither set, nothing
    // happens.
    const bool rowInInteger = effect.m_nRowIndex < 1 || effect.GetInteger(0) != 0;
    const int row = rowInInteger ? effect.GetInteger(0) : effect.m_nRowIndex;
    if (row <= 0)
        return;
    const int value = effect.GetString(0).AsINT();
    auto child = MakeEffect(row, value, {});
    if (rowInInteger)
        child->m_nRowIndex = effect.m_nRowIndex;
    child->m_nSpellId = effect.m_nSpellId;
    // The value was already used to make the child, and is also put in slot 0 for a handler that
    // reads it there. Slots 1 and 2 come from the countdown.
    child->SetInteger(0, value);
    CopyHitIntegers(*child, effect);
    child->m_bScripted = effect.m_bScripted;
    target.ApplyEffect(std::move(child));
}

// --- SignalEvent tells the creator's script that the effect has landed.

EffectResult OnApplyEffectSignalEvent(CCreature&, CGameEffect& effect, bool) {
    // The creator is passed for both ids, so the event doesn't name the creature that was hit. The
    // row index in integer 0 lets the script tell one signal from another.
    CScriptEvent event(ScriptEventType::UserDefined);
    event.SetInteger(0, effect.m_nRowIndex);
    AIMaster().SignalEvent(effect.m_oidCreator, effect.m_oidCreator, std::move(event));
    return DELETE_EFFECT;
}

constexpr EffectHandlers CompoundHandlers[] = {
    {EffectType::MultipleEffect, OnApplyEffectMultipleEffect},
    {EffectType::AreaEffect, OnApplyEffectAreaEffect},
    {EffectType::DelayedEffect, OnApplyEffectDelayedEffect},
    {EffectType::ViralEffect, OnApplyEffectViralEffect, OnRemoveEffectViralEffect},
    {EffectType::CountdownEffect, OnApplyEffectCountdownEffect, OnRemoveEffectCountdownEffect},
    {EffectType::SignalEvent, OnApplyEffectSignalEvent},
};

} // namespace

// The span refers to a table that lasts as long as the program, so it may be kept.
std::span<const EffectHandlers> CompoundEffects() {
    return CompoundHandlers;
}
