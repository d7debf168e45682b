#pragma once

// The six things between which a creature chooses in a fight. Tables and scripts know them by these numbers.

#include <array>
#include <cstddef>

enum class CombatAIState { Attack = 0, Block = 1, Heal = 2, Move = 3, SwitchStyle = 4, Idle = 5 };

inline constexpr size_t CombatAiStateCount = 6;

// One value for each state.
template <class T>
struct PerState : std::array<T, CombatAiStateCount> {
    using Values = std::array<T, CombatAiStateCount>;
    using Values::operator[];

    T& operator[](CombatAIState state) { return (*this)[static_cast<size_t>(state)]; }
    const T& operator[](CombatAIState state) const { return (*this)[static_cast<size_t>(state)]; }
};
