/*
 * Tabulates cosine and sine for evenly spaced directions, so that a lookup replaces the
 * computation.
 */
#pragma once

// The trigonometry of the texture controllers, which knows 32 directions.

#include "core/math/Scalars.h"

#include <array>

inline constexpr float FullTurn = 2 * HalfTurn;
inline constexpr int DirectionCount = 32;

template <class Function>
std::array<float, DirectionCount> TabulateDirections(Function function) {
    std::array<float, DirectionCount> table;
    for (int k = 0; k < DirectionCount; ++k)
        table[k] = function(FullTurn * k / DirectionCount);
    return table;
}

inline const auto cosLookUpTable = TabulateDirections([](float angle) { return std::cos(angle); });
inline const auto sinLookUpTable = TabulateDirections([](float angle) { return std::sin(angle); });

// DirectionCount must stay a power of two, because the mask does the wrapping: step 33 becomes 1,
// and step -1 becomes 31.
inline int NearestDirection(float angle) {
    return RoundToInt(angle / (FullTurn / DirectionCount)) & (DirectionCount - 1);
}

inline float QuickCosine(float angle) {
    return cosLookUpTable[NearestDirection(angle)];
}
