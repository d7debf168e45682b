#pragma once

// The arithmetic of the combat AI's odds, and its draws.

#include "game/combat/ai/CombatAIState.h"

#include <span>

inline constexpr float Percent = 100;

// Makes the sum 1. Values whose sum is next to nothing become equal.
void NormalizeProbabilities(std::span<float> values);

// Scales the positive and the negative percentages to sums of the same size. Where one of the two signs is
// missing nothing can be moved, and all become 0.
void NormalizeModifiers(std::span<float> modifiers);

// States with a negative modifier give up that percentage, which goes to those with a positive one.
void ApplyModifiers(PerState<float>& probabilities, PerState<float> modifiers);

// Draws an index with these probabilities. It is 0 when their sum falls short of the draw.
size_t SelectIndexUsingCDF(std::span<const float> probabilities);

// From `least` up to, but without, `least + count`.
int RandomInteger(int least, int count);
