#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

inline constexpr float RadiansPerDegree = 0.017453292f;
inline constexpr float DegreesPerRadian = 57.295776f;
inline constexpr float HalfTurn = 3.1415927f;

constexpr float DegToRad(float degrees) {
    return degrees * RadiansPerDegree;
}
inline double fastsqrt(double value) {
    return std::sqrt(value);
}
inline bool IsNan(float value) {
    return std::isnan(value);
}

// The nearest multiple of the step, halves upwards.
inline float Round(float value, float step) {
    return std::floor(value / step + 0.5f) * step;
}

// Whether factors such as 0.3 and 3.333, multiplied with one another, have undone one another.
inline bool IsAboutOne(float product) {
    constexpr float RoundingInScripts = 0.001f;
    return std::abs(product - 1) < RoundingInScripts;
}

// Toward zero. A number too large for an int gives the nearest int, and NaN gives 0.
constexpr int32_t FloatToInt(double value) {
    constexpr auto least = std::numeric_limits<int32_t>::min();
    constexpr auto most = std::numeric_limits<int32_t>::max();
    if (value != value)
        return 0;
    return value <= least ? least : value >= most ? most : static_cast<int32_t>(value);
}

// The nearest int, halves away from zero, with the same limits.
inline int32_t RoundToInt(float value) {
    return FloatToInt(std::round(value));
}
