/*
 * Shifts the odds between states and draws from them. ApplyModifiers balances its copy of the
 * modifiers, moves probability from the losing states to the gaining ones and brings the sum back
 * to 1. SelectIndexUsingCDF expects odds prepared in this way.
 */
#include "game/combat/ai/Probabilities.h"

#include "engine/animation/Random.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr float SumTolerance = 0.001f;
constexpr float NegligibleSum = 0.0001f;

// The size to which the sums of both signs are brought.
float CommonMagnitude(float gains, float losses) {
    // Gains of 60 and losses of 30 both become 60, 150 and 40 become 40, 150 and 120 become 100.
    if (gains > Percent && losses > Percent)
        return Percent;
    return gains > Percent || losses > Percent ? std::min(gains, losses) : std::max(gains, losses);
}

} // namespace

void NormalizeProbabilities(std::span<float> values) {
    const float sum = std::accumulate(values.begin(), values.end(), 0.f);
    if (std::abs(sum - 1) <= SumTolerance)
        return;
    for (float& value : values)
        value = sum <= NegligibleSum ? 1.f / static_cast<float>(values.size()) : value / sum;
}

void NormalizeModifiers(std::span<float> modifiers) {
    float gains = 0, losses = 0;
    for (const float modifier : modifiers)
        (modifier > 0 ? gains : losses) += std::abs(modifier);
    if (gains == 0 || losses == 0) {
        std::ranges::fill(modifiers, 0.f);
    } else if (gains != losses) {
        const float magnitude = CommonMagnitude(gains, losses);
        for (float& modifier : modifiers)
            modifier *= magnitude / (modifier > 0 ? gains : losses);
    }
}

// From odds of 0.5 each, modifiers of +30 and -60 become +60 and -60. The loser gives up 0.3, the
// winner gets 60% of that, and 0.68 and 0.2 are normalized to about 0.77 and 0.23.
void ApplyModifiers(PerState<float>& probabilities, PerState<float> modifiers) {
    NormalizeModifiers(modifiers);

    float givenUp = 0;
    for (size_t state = 0; state < CombatAiStateCount; ++state)
        if (modifiers[state] < 0) {
            // Equal sums aren't scaled, even above 100, so the cap keeps a probability from
            // falling below 0.
            const float share = probabilities[state] * std::min(-modifiers[state] / Percent, 1.f);
            probabilities[state] -= share;
            givenUp += share;
        }
    for (size_t state = 0; state < CombatAiStateCount; ++state)
        if (modifiers[state] > 0)
            probabilities[state] += givenUp * modifiers[state] / Percent;
    NormalizeProbabilities(probabilities);
}

size_t SelectIndexUsingCDF(std::span<const float> probabilities) {
    // A draw of 0 would choose the first index even when that has no probability.
    float draw = 0;
    while (draw == 0)
        draw = RandomUpToOne();

    // With odds of 0.2, 0.5 and 0.3, a draw of 0.6 passes 0.2 and stops at 0.7, which is index 1.
    float sum = 0;
    for (size_t index = 0; index < probabilities.size(); ++index) {
        sum += probabilities[index];
        if (draw <= sum)
            return index;
    }
    return 0;
}

// The count must not be 0, as it is a divisor.
int RandomInteger(int least, int count) {
    return least + rand_wincompatible() % count;
}
