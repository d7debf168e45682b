#pragma once

// The handlers of the types of effect, in a source file for each family, and the steps that they share.
//
// An effect's `m_nRowIndex` is a row of its type's own table, or the value of a simple type. A handler that
// applies another effect may thereby kill or deactivate its target and end its own effect, so the steps below
// all do nothing where a creature has lost its models.

#include "game/creatures/CCreature.h"
#include "game/effects/CEffectListHandler.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/visual/CCrustEffect.h"

#include <span>

struct EffectHandlers {
    EffectType type;
    // With `loading` the effect comes from a save, which already holds what it did to saved values.
    EffectResult (*apply)(CCreature& target, CGameEffect& effect, bool loading);
    // These two may be null. A removal is always accepted.
    void (*remove)(CCreature& target, CGameEffect& effect) = nullptr;
    EffectResult (*pulse)(CCreature& target, CGameEffect& effect) = nullptr;
};

std::span<const EffectHandlers> StatEffects();
std::span<const EffectHandlers> ModifierEffects();
std::span<const EffectHandlers> PulsingEffects();
std::span<const EffectHandlers> StatusEffects();
std::span<const EffectHandlers> LifeEffects();
std::span<const EffectHandlers> ImpactEffects();
std::span<const EffectHandlers> TransformationEffects();
std::span<const EffectHandlers> CompoundEffects();

// The stats that every creature has. Tables have a column for each, in this order.
inline constexpr Stat CreatureStats[] = {Stat::Health, Stat::Chi, Stat::Focus, Stat::Drunk};

// Of a run of columns, rows or statuses with one for each stat, that of this stat.
template <class First>
constexpr First ForStat(First first, Stat stat) {
    return static_cast<First>(static_cast<int>(first) + static_cast<int>(stat));
}

// An effect from a row of the table of effects. Never null: row 0 or less gives one that does nothing.
std::unique_ptr<CGameEffect> MakeEffect(int row, int value, CObjectId creator);

// The descriptor of the style with which the creator made the effect, or null.
const CStyleDescriptor* CreatorsStyle(const CGameEffect& effect);
bool IsMadeByFollower(const CGameEffect& effect);

// These pass over a row of 0 or less.
void StartCrust(const CCreature& creature, int row, EffectLodability lodability = EffectLodability::Lodable,
                int milliseconds = CCrustEffect::UntilFinished);
void FinishCrust(const CCreature& creature, int row);
void ShowVisualEffect(CCreature& creature, int row, EffectLodability lodability);

// The name of an ailment: over the creature, or in the panel of the follower. The effect remembers it.
void ShowStatusText(CCreature& creature, CGameEffect& effect, int text);
void ClearStatusText(CCreature& creature, const CGameEffect& effect);

void PlayReadyAnimation(CCreature& creature);
void ResetCombatAnimation(CCreature& creature);
// Drops what the creature was doing, but for a switch of style that it has queued.
void InterruptCombatAnimation(CCreature& creature);
// Passes over an animation of 0 or less.
void QueueEffectReaction(CCreature& creature, int animation);
