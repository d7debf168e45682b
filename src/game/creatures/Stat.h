#pragma once

// The stats of a creature, as effects, tables and scripts number them.

#include <cstdint>

enum class Stat : int32_t {
    Health = 0,
    Chi = 1,
    Focus = 2,
    Drunk = 3,

    // Only the player has these.
    Body = 4,
    Mind = 5,
    Spirit = 6,
};

// The share of its base that a stat has. A base of 0 gives 0.
constexpr float StatRatio(float value, float base) {
    return base != 0 ? value / base : 0;
}

// Below this share of its health a creature counts as wounded.
constexpr float LowHealthRatio = 0.3f;
