#pragma once

#include <cstdint>

// Whether an effect may be stripped when too many are shown at once (CEffectLodManager).
enum class EffectLodability : int32_t {
    Exempt = 0,
    Lodable = 1,
    UsuallyLodable = 2, // becomes Lodable, except for a few crusts that the player must see
    Unset = 3,          // becomes Exempt
};
