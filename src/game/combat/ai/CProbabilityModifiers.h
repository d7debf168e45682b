#pragma once

// The table "CombatAIProb": how the situation of a fight shifts the odds of what a creature does next.
//
// The rows fall into groups, one for each kind of condition. Row k of group g is labelled (g + 1) * 1000 + k,
// and a group ends at the first label that is missing.

#include "game/combat/ai/CombatAIState.h"

#include <array>
#include <vector>

class C2DA;

// What the number of a row stands for.
enum class ModifierGroup { OwnStatus, TargetStatus, Aggressiveness, Health, Gap, TargetStyle };
inline constexpr int ModifierGroupCount = 6;

class CProbabilityModifiers {
public:
    // Without the table, every group is empty.
    void LoadProbabilityModifiers();

    int GetRowCount(ModifierGroup group) const;
    // A row of priority 0 overrules all rows before it. Both functions give 0 for a row that isn't there.
    int GetModifierPriority(ModifierGroup group, int row) const;
    // In percent. States with a negative modifier give up that share to those with a positive one.
    int GetModifierProbability(ModifierGroup group, CombatAIState state, int row) const;

private:
    struct Row {
        int priority = 0;
        PerState<int> modifiers{};
    };

    const Row* Find(ModifierGroup group, int row) const;

    std::array<std::vector<Row>, ModifierGroupCount> m_lModifierGroups;
};
