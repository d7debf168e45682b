#pragma once

#include "core/math/Scalars.h"

// A level from 0 to 255 raised to the gamma power, as ramps hold it: truncated, and cut to 8 bits.
inline uint8_t GammaLevel(int level, double power) {
    return static_cast<uint8_t>(FloatToInt(255 * std::pow(level / 255.0, power)));
}
