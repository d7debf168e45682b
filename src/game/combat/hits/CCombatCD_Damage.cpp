// What a hit does: its sound and sparks, and the effects that it puts on the two creatures.

#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/hits/HitSounds.h"
#include "game/combat/hits/MoveEffects.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/commands/CScriptEvent.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCry.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/world/CArea.h"
#include "game/world/TableRow.h"

#include <algorithm>

namespace {

// The integers of an effect of damage.
enum DamageParameter : int { Amount = 0, Collider = 1, FromFront = 2, MoveValue = 3, AttackersStyle = 4 };
// Those of a knockback.
enum KnockbackParameter : int { Direction = 1, Blockable = 2 };

// The blows of these factions pass through their friends.
constexpr int CarefulFactions[] = {0, 2, 4, 5, 7};
// Stands in integer 0 of the UserDefined event that CheckFactionValidity sends to a target whose
// friend has struck it.
constexpr int HitByFriendEvent = 1021;

// The columns of the table of retaliations hold these damages, from column 2 on.
constexpr int FirstRetaliationColumn = 2;
// The order follows the table's columns: index 0 reads column 2 and index 3 reads column 5. A new
// effect needs its column in the same place.
constexpr int RetaliationEffects[] = {EffectRow::DrainHealth, EffectRow::DamageChi, EffectRow::DamageFocus,
                                      EffectRow::DamageDrunk};
constexpr int NoRumble = 0;

// Does nothing without an active area. Callers must filter out -1 first, because the cast to 16
// bits would turn it into 65535.
void ShowInArea(int visualEffect, const Vector& point) {
    if (CArea* area = ActiveArea())
        area->GetCGameObject_VisualEffects()->CreateInArea(static_cast<uint16_t>(visualEffect),
                                                           CGameObject_VisualEffects::Instant,
                                                           EffectLodability::Lodable, point);
}

// Callers add this to an effect's duration; they don't multiply by it.
float ExtraDurationOf(const CCreature& creature) {
    return creature.GetCurrentStyleDescriptor()->m_fDurationMult;
}

// One hit, for the time that it takes to apply it.
class Impact {
public:
    // The row and the question of blocking are settled once here, so a script that changes a
    // creature halfway through can't alter them.
    Impact(const CombatHit& hit, CCreature& attacker, CCreature& target)
        : m_hit(hit)
        , m_attacker(attacker)
        , m_target(target)
        , m_move(StyleAnimation(hit.style, hit.move))
        , m_unblockable(IsUnblockable(attacker, m_move)) {}

    // The order matters: what can remove a creature is followed by a new check before the next
    // large step, and the damage comes last, after combos, knockback, retaliation and contagion.
    void Apply() {
        if (!CheckFactionValidity())
            return;
        m_target.m_oidLastAttacker = m_hit.attacker;
        // Read before the script and the move's effect can change it; the comparison further down
        // needs the state from before the hit.
        const bool wasHeld = m_target.GetStatus(Status::DamageOverTimeRunning);
        PlayAndShow();
        RunImpactScript();
        // The script may have removed either creature, and the steps below use the stored
        // references.
        if (!BothRemain())
            return;

        // A scripted move's effect takes the place of the one in the move's row, and also rules
        // out the row's knockback.
        const CCutsceneStyleMove* scripted = FindScriptedMoveWithEffect(m_attacker);
        ApplyMoveEffect(scripted ? CreateScriptedMoveEffect(*scripted) : CreateMoveEffect());
        // A finished harmonic combo replaces the rest of the hit, so no knockback, retaliation,
        // contagion or damage follows. The combo isn't tried if a creature is gone.
        if (!BothRemain() || m_attacker.ResolveHarmonicCombos(m_hit.target, m_hit.move, m_hit.style))
            return;
        if (!scripted)
            ResolveKnockbackEffect();
        Retaliate();
        Infect();
        if (!BothRemain())
            return;

        // A target that this hit has just set writhing doesn't flinch as well.
        const bool nowHeld = !wasHeld && m_target.GetStatus(Status::DamageOverTimeRunning);
        // The status is set only around the three damage steps. A target that was already held
        // before the hit has wasHeld true, so it goes through them without this.
        if (nowHeld)
            m_target.SetStatus(Status::TakingDamage, true);
        DealHealthDamage();
        DealChargedDamage();
        DealOtherDamage();
        if (nowHeld)
            m_target.SetStatus(Status::TakingDamage, false);
    }

private:
    // Looks both up again by id, since a reference to a removed creature can't be tested.
    bool BothRemain() const { return FindCreature(m_hit.attacker) && FindCreature(m_hit.target); }
    // A hit that deals no damage still sends its effects, with a base amount of 0 instead of the
    // row's.
    int Dealt(int amount) const { return m_hit.dealsDamage ? amount : 0; }

    // Stamps the effect with its class, the hit's style and the attacker. The old class and the
    // unblockable bit are cleared first, or they would mix with the new ones; other bits of the
    // subtype stay.
    void Classify(CGameEffect& effect, uint16_t effectClass, bool unblockable) const {
        effect.m_nSubtype &= ~(CGameEffect::SubtypeClassMask | CGameEffect::SubtypeUnblockable);
        effect.m_nSubtype |= effectClass;
        if (unblockable)
            effect.SetUnblockable();
        effect.m_nSpellId = static_cast<uint32_t>(m_hit.style);
        effect.SetCreator(m_hit.attacker);
    }

    // Tells whether the hit goes on. A false result ends it before any sound, script or damage.
    bool CheckFactionValidity() {
        const TargetValidity rating = m_target.m_TargetingSystem->GetCombatTargetValidity(&m_attacker, false);
        // For a careful faction, a friend is passed through without any effect, and so is a
        // neutral creature if the attacker is the player. A neutral target of another careful
        // attacker is hit. A creature that hits itself skips this branch.
        if (&m_attacker != &m_target && std::ranges::count(CarefulFactions, FactionOf(m_attacker)))
            return rating != TargetValidity::Friendly &&
                   !(rating == TargetValidity::Neutral && m_attacker.IsPlayer());
        if (rating != TargetValidity::Friendly)
            return true;

        // Reached when a faction that isn't careful hits a friend, or when a creature hits itself
        // and is rated friendly: the target is pushed and told of it, but not hurt.
        ResolveKnockbackEffect();
        CScriptEvent event(ScriptEventType::UserDefined);
        event.SetInteger(0, HitByFriendEvent);
        AIMaster().SignalEvent(m_hit.attacker, m_hit.target, std::move(event));
        // Apply returns before its own assignment in this case, so the attacker is noted here.
        m_target.m_oidLastAttacker = m_hit.attacker;
        return false;
    }

    // The cry depends on damage being dealt; the sound of the blow, the sparks and the crust
    // don't.
    void PlayAndShow() {
        if (m_hit.dealsDamage)
            m_target.ResolveSound(CreatureCry::Hit);
        PlayBlockOrHitSound(m_target, m_attacker, m_hit.move, m_hit.style, m_unblockable);

        // The move's own effect comes first and the style's is the fallback. If both are -1,
        // nothing is shown.
        const int visualEffect = m_move.m_nImpactVisualEffect != -1
                                     ? m_move.m_nImpactVisualEffect
                                     : m_attacker.GetCurrentStyleDescriptor()->m_nImpactEffect;
        if (visualEffect != -1)
            ShowInArea(visualEffect, m_hit.point);
        if (m_move.m_nImpactCrust != -1)
            CCrustEffect::Create(m_move.m_nImpactCrust, m_hit.target, EffectLodability::Lodable,
                                 CCrustEffect::DurationOfAnimation, true, false, NoRumble);
    }

    // Runs the move's script, if its row names one, on the target. Apply must check both creatures
    // afterwards.
    void RunImpactScript() {
        // RunScript takes a pointer to the name, so it gets a copy and not the string of the
        // shared row.
        CExoString script = m_move.m_sResource;
        if (script.IsEmpty())
            return;
        // Set before the run, so that it already holds this hit's point while the script executes.
        m_target.m_vLastImpactPosition = m_hit.point;
        Scripts().RunScript(&script, m_hit.target, true);
    }

    // Gives null if the row names no effect or none can be made; ApplyMoveEffect accepts that.
    std::unique_ptr<CGameEffect> CreateMoveEffect() const {
        auto effect = m_move.m_nEffectRow > 0 ? CCampaign::Create2DAEffectByAnimation(m_hit.move, m_hit.style)
                                              : nullptr;
        if (effect)
            effect->m_fDuration += ExtraDurationOf(m_attacker);
        return effect;
    }

    // Takes either the row's effect or a scripted one, and gives both the same class, amount and
    // participants.
    void ApplyMoveEffect(std::unique_ptr<CGameEffect> effect) {
        if (!effect)
            return;
        Classify(*effect, CGameEffect::SubtypeClassMove, m_unblockable);
        effect->m_nEffectiveDamage =
            static_cast<uint32_t>(m_attacker.ModifyDamageEffectGiven(Dealt(m_move.m_nEffectAmount)));
        // Only an area effect gets these two. In other effects the same slots can mean something
        // else: a knockback keeps Direction and Blockable in 1 and 2.
        if (effect->m_nType == EffectType::AreaEffect) {
            effect->SetInteger(Collider, m_hit.collider);
            effect->SetInteger(FromFront, m_hit.fromFront);
        }
        // Object 0 is the target and object 1 the attacker, the same order as in CastOnSelf.
        effect->SetObjectID(0, m_hit.target);
        effect->SetObjectID(1, m_hit.attacker);
        m_target.ApplyEffect(std::move(effect));
    }

    // Used for a full hit and also for one on a friend, which gets nothing else. A row of 0 or
    // less means no knockback.
    void ResolveKnockbackEffect() {
        if (m_move.m_nKnockbackRow <= 0)
            return;
        auto effect = MakeEffect(EffectRow::Knockback, m_move.m_nKnockbackRow, m_hit.attacker);
        // The effect always gets past a block, and then chooses the knockback that a block leaves.
        Classify(*effect, CGameEffect::SubtypeClassMove, true);
        effect->SetInteger(Direction, static_cast<int>(HitDirection::AwayFromKnocker));
        // Passes on the move's real blockability, which the subtype set above no longer shows.
        effect->SetInteger(Blockable, !m_unblockable);
        m_target.ApplyEffect(std::move(effect));
    }

    // The target's armor strikes back at the attacker, but not while the target blocks.
    void Retaliate() {
        if (!m_target.GetStatus(Status::Armor) || m_hit.ranged || m_target.GetStatus(Status::Blocking))
            return;
        // The value stored with the status is the row of the table.
        const TableRow armor(RulesTable::Retaliation,
                             static_cast<int>(m_target.GetStatusFlag(Status::Armor)));
        for (size_t kind = 0; kind < std::size(RetaliationEffects); ++kind) {
            const int amount = armor.Int(FirstRetaliationColumn + kind);
            if (amount <= 0)
                continue;
            auto effect = MakeEffect(RetaliationEffects[kind], 0, m_hit.target);
            effect->SetInteger(Amount, amount);
            effect->SetUnblockable();
            // The armor's wearer is the source here, so the target's style lengthens the effect.
            effect->m_fDuration += ExtraDurationOf(m_target);
            m_attacker.ApplyEffect(std::move(effect));

            // Inside the loop, so it appears once for each kind of damage dealt back.
            if (const int visualEffect = armor.Int("ImpactVisualEffect"); visualEffect > 0)
                ShowInArea(visualEffect, m_hit.point);
            if (const int crust = armor.Int("ImpactCrustEffect"); crust > 0)
                CCrustEffect::Create(crust, m_hit.attacker, EffectLodability::Lodable,
                                     CCrustEffect::DurationOfAnimation);
        }
    }

    // An infected attacker passes the infection on with its blow. The status holds the row of the
    // contagion table, and 0 means that there is nothing to pass on.
    void Infect() {
        const auto row = static_cast<int>(m_attacker.GetStatusFlag(Status::Infected));
        if (row < 1)
            return;
        const TableRow contagion(RulesTable::Contagion, row);
        if (const int effectRow = contagion.Int("ContagiousEffect"); effectRow > 0) {
            auto effect = MakeEffect(effectRow, contagion.Int("ContagiousParameter"), m_hit.attacker);
            effect->m_fDuration += ExtraDurationOf(m_attacker);
            m_target.ApplyEffect(std::move(effect));
        }
    }

    // Shared by health, chi, focus and drunk damage. The amount must already have gone through the
    // attacker's modifiers, as nothing here scales it.
    std::unique_ptr<CGameEffect> CreateDamage(int row, int amount) const {
        auto effect = MakeEffect(row, 0, m_hit.attacker);
        Classify(*effect, CGameEffect::SubtypeClassDamage, m_unblockable);
        effect->SetInteger(Amount, amount);
        effect->SetInteger(MoveValue, m_hit.value);
        return effect;
    }

    void DealHealthDamage() {
        if (m_move.m_nHealth <= 0)
            return;
        // Noted before the effect is applied, because the effect can kill the target. A move
        // without health damage leaves the last damager as it was.
        m_target.m_oidLastDamager = m_hit.attacker;
        m_target.m_nLastDamagerStyle = m_attacker.GetCurrentStyle();

        auto effect = CreateDamage(EffectRow::DamageHealth,
                                   m_attacker.ModifyDamageHealthGiven(Dealt(m_move.m_nHealth)));
        effect->SetInteger(Collider, m_hit.collider);
        effect->SetInteger(FromFront, m_hit.fromFront);
        // This is the style that the attacker is in now, while m_nSpellId carries the style of the
        // move that hit.
        effect->SetInteger(AttackersStyle, m_attacker.GetCurrentStyle());
        m_target.ApplyEffect(std::move(effect));
    }

    // An attacker who is powered by chi pays some of it for a second damage.
    void DealChargedDamage() {
        // The cost belongs to the hit's style, but the factor to the attacker's current one. Moves
        // from the base animation table, numbered below BaseAnimationCount(), are never charged.
        const CStyleGroup* style = FindStyleGroup(m_hit.style);
        if (!m_attacker.GetStatus(Status::ChiPowered) || m_hit.move < BaseAnimationCount() || !style ||
            style->m_nChiLevelCost < 1 || m_attacker.m_fChi < 1)
            return;
        const float factor = m_attacker.GetCurrentStyleDescriptor()->m_fChiChMult;

        // What is paid is also what is dealt: at a cost of 10 the attacker gets -10 chi and the
        // target 10 health damage, both with the same factor in float 0.
        auto cost = MakeEffect(EffectRow::ModChi, -style->m_nChiLevelCost, m_hit.attacker);
        cost->SetUnblockable();
        cost->SetFloat(0, factor);
        m_attacker.ApplyEffect(std::move(cost));

        auto damage = MakeEffect(EffectRow::DamageHealth, style->m_nChiLevelCost, m_hit.attacker);
        damage->m_nSpellId = static_cast<uint32_t>(m_attacker.GetCurrentStyle());
        damage->SetFloat(0, factor);
        damage->SetInteger(AttackersStyle, m_attacker.GetCurrentStyle());
        m_target.ApplyEffect(std::move(damage));
    }

    // Each positive column sends an effect of its own, so one move can drain all three.
    void DealOtherDamage() {
        if (m_move.m_nChi > 0)
            m_target.ApplyEffect(
                CreateDamage(EffectRow::DamageChi, m_attacker.ModifyDamageChiGiven(Dealt(m_move.m_nChi))));
        if (m_move.m_nFocus > 0)
            m_target.ApplyEffect(CreateDamage(EffectRow::DamageFocus,
                                              m_attacker.ModifyDamageFocusGiven(Dealt(m_move.m_nFocus))));
        if (m_move.m_nDrunk > 0)
            m_target.ApplyEffect(CreateDamage(EffectRow::DamageDrunk,
                                              m_attacker.ModifyDamageDrunkGiven(Dealt(m_move.m_nDrunk))));
    }

    // A copy, so the hit outlives whatever the caller does with its own.
    const CombatHit m_hit;
    CCreature& m_attacker;
    CCreature& m_target;
    const CAnimMoveStorage& m_move;
    // Must stay declared after m_move: members are initialized in this order, and IsUnblockable
    // reads the row through m_move.
    const bool m_unblockable;
};

} // namespace

// The entry for blows and spells alike. If either id finds no creature, as when a spell has no
// target, nothing happens.
void CCombatCD::ApplyAllDamageEffectsWork(const CombatHit& hit) {
    CCreature* attacker = FindCreature(hit.attacker);
    CCreature* target = FindCreature(hit.target);
    if (attacker && target)
        Impact(hit, *attacker, *target).Apply();
}
