#pragma once

#include <algorithm>

// From 0 to 1 within the given seconds from the start on, without a jerk at either end.
inline float Ease(double seconds, double start, double duration) {
    const double t = std::clamp((seconds - start) / duration, 0.0, 1.0);
    return static_cast<float>(t * t * t * (t * (6 * t - 15) + 10));
}
